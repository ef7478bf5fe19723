using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>
/// The short motions that all screens share. An animation only changes how an element is drawn: its place, scale and alpha
/// stay, so it can't disturb a layout or a tap, and needs no cleaning up.
/// </summary>
public enum UiAnimation
{
    None,
    /// <summary>A backdrop or a screen fades in.</summary>
    Fade,
    /// <summary>The parts of a dialog grow out of the middle of their component.</summary>
    Dialog,
    /// <summary>A bottom sheet rises.</summary>
    Sheet,
    /// <summary>A row of a list rises and fades in.</summary>
    Row,
    /// <summary>The content of a tab slides in.</summary>
    Page,
    /// <summary>A cell or a dot grows out of nothing.</summary>
    Pop,
    /// <summary>A ribbon drops into its place.</summary>
    Drop,
    /// <summary>A number or an icon is larger for a moment.</summary>
    Swell,
    Hop,
    /// <summary>Shakes an element sideways to say no, for example when it is locked.</summary>
    Shake,
}

/// <summary>The changes that an animation makes to its element at one moment.</summary>
internal readonly record struct AnimationFrame(float X = 0, float Y = 0, float Scale = 1, float Alpha = 1)
{
    public static double Seconds(UiAnimation kind) => kind switch
    {
        UiAnimation.Fade or UiAnimation.Page => .15,
        UiAnimation.Row => .18,
        UiAnimation.Dialog => .2,
        UiAnimation.Sheet => .22,
        _ => .25,
    };

    /// <param name="share">How much of its time has passed, 0 to 1.</param>
    public static AnimationFrame Of(UiAnimation kind, float share)
    {
        float slowing = 1 - MathF.Pow(1 - share, 3);
        float overshooting = (float)Eases.At(Ease.BackOut, share);
        float thereAndBack = MathF.Sin(share * MathF.PI);
        return kind switch
        {
            UiAnimation.Fade => new(0, Alpha: share),
            UiAnimation.Dialog => new(0, Scale: .5f + .5f * overshooting, Alpha: slowing),
            UiAnimation.Sheet => new(0, 60 * (1 - slowing)),
            UiAnimation.Row => new(0, 20 * (1 - slowing), Alpha: share),
            UiAnimation.Page => new(24 * (1 - slowing), Alpha: share),
            UiAnimation.Pop => new(0, Scale: overshooting, Alpha: share > 0 ? 1 : 0),
            UiAnimation.Drop => new(0, -140 * (1 - overshooting), Alpha: slowing),
            UiAnimation.Swell => new(0, Scale: 1 + .13f * thereAndBack),
            UiAnimation.Hop => new(0, -6 * thereAndBack),
            _ => new(6 * MathF.Sin(share * 6 * MathF.PI)),
        };
    }

    public SKMatrix About(SKPoint middle) => SKMatrix.CreateScale(Scale, Scale, middle.X, middle.Y).PostConcat(SKMatrix.CreateTranslation(X, Y));
}

public partial class UiObject
{
    internal UiAnimation Animation;
    internal double AnimationStart;

    /// <summary>
    /// Plays an animation and replaces one that is still running. An element that is about to appear is invisible during the delay.
    /// </summary>
    public void Play(UiAnimation kind, double delay = 0)
    {
        Animation = kind;
        AnimationStart = GameClock.Current.UnscaledTime + delay;
        Invalidate();
    }
}
