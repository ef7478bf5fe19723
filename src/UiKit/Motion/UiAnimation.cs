using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>
/// The short animations that all screens share. An animation only changes how an element is drawn, not its position, scale and alpha. So it
/// doesn't affect the layout or taps, and leaves nothing behind if it is interrupted.
/// </summary>
public enum UiAnimation
{
    None,
    /// <summary>A backdrop or a screen fades in.</summary>
    Fade,
    /// <summary>The parts of a dialog grow from the middle of their component.</summary>
    Dialog,
    /// <summary>A bottom sheet rises.</summary>
    Sheet,
    /// <summary>A row of a list rises and fades in.</summary>
    Row,
    /// <summary>The content of a tab slides in.</summary>
    Page,
    /// <summary>A cell or a dot grows from nothing.</summary>
    Pop,
    /// <summary>A ribbon drops into its place.</summary>
    Drop,
    /// <summary>A number or an icon is larger for a moment.</summary>
    Swell,
    /// <summary>An element jumps up a little.</summary>
    Hop,
    /// <summary>An element shakes sideways to refuse a tap, for example because it is locked.</summary>
    Shake,
}

/// <summary>How an animation changes the drawing of its element at one moment. X and Y move it, in canvas pixels.</summary>
internal readonly record struct AnimationFrame(float X = 0, float Y = 0, float Scale = 1, float Alpha = 1)
{
    /// <summary>The duration of an animation.</summary>
    public static double Seconds(UiAnimation kind) => kind switch
    {
        UiAnimation.Fade or UiAnimation.Page => .15,
        UiAnimation.Row => .18,
        UiAnimation.Dialog => .2,
        UiAnimation.Sheet => .22,
        _ => .25,
    };

    /// <param name="progress">How much of its time has passed, from 0 to 1.</param>
    public static AnimationFrame Of(UiAnimation kind, float progress)
    {
        // These go from 0 to 1, the second one beyond it and back. The last one goes from 0 to 1 and back to 0.
        float slowing = 1 - MathF.Pow(1 - progress, 3);
        float overshooting = (float)Eases.At(Ease.BackOut, progress);
        float thereAndBack = MathF.Sin(progress * MathF.PI);
        return kind switch
        {
            UiAnimation.Fade => new(Alpha: progress),
            UiAnimation.Dialog => new(Scale: .5f + .5f * overshooting, Alpha: slowing),
            UiAnimation.Sheet => new(Y: 60 * (1 - slowing)),
            UiAnimation.Row => new(Y: 20 * (1 - slowing), Alpha: progress),
            UiAnimation.Page => new(X: 24 * (1 - slowing), Alpha: progress),
            // Before it begins, the size is 0. With an alpha of 0, the stage doesn't try to draw it.
            UiAnimation.Pop => new(Scale: overshooting, Alpha: progress > 0 ? 1 : 0),
            UiAnimation.Drop => new(Y: -140 * (1 - overshooting), Alpha: slowing),
            UiAnimation.Swell => new(Scale: 1 + .13f * thereAndBack),
            UiAnimation.Hop => new(Y: -6 * thereAndBack),
            // Shake: three times to each side.
            _ => new(X: 6 * MathF.Sin(progress * 3 * 2 * MathF.PI)),
        };
    }

    /// <summary>The matrix for an element that grows from this point.</summary>
    public SKMatrix ToMatrix(SKPoint middle) =>
        SKMatrix.CreateScale(Scale, Scale, middle.X, middle.Y).PostConcat(SKMatrix.CreateTranslation(X, Y));
}

public partial class UiObject
{
    internal UiAnimation Animation;
    /// <summary>In seconds of unscaled time.</summary>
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
