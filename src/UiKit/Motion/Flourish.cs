using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>
/// The short motions that all screens share. A flourish only changes how an element is drawn: its place, scale and alpha
/// stay, so it can't disturb a layout or a tap, and needs no cleaning up.
/// </summary>
public enum Flourish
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
    /// <summary>No: what is locked shakes its head.</summary>
    Shake,
}

/// <summary>What a flourish makes of its element at one moment.</summary>
internal readonly record struct Pose(float X = 0, float Y = 0, float Scale = 1, float Alpha = 1)
{
    public static double Seconds(Flourish kind) => kind switch
    {
        Flourish.Fade or Flourish.Page => .15,
        Flourish.Row => .18,
        Flourish.Dialog => .2,
        Flourish.Sheet => .22,
        _ => .25,
    };

    /// <param name="share">How much of its time has passed, 0 to 1.</param>
    public static Pose Of(Flourish kind, float share)
    {
        float slowing = 1 - MathF.Pow(1 - share, 3);
        float overshooting = (float)Eases.At(Ease.BackOut, share);
        float thereAndBack = MathF.Sin(share * MathF.PI);
        return kind switch
        {
            Flourish.Fade => new(0, Alpha: share),
            Flourish.Dialog => new(0, Scale: .5f + .5f * overshooting, Alpha: slowing),
            Flourish.Sheet => new(0, 60 * (1 - slowing)),
            Flourish.Row => new(0, 20 * (1 - slowing), Alpha: share),
            Flourish.Page => new(24 * (1 - slowing), Alpha: share),
            Flourish.Pop => new(0, Scale: overshooting, Alpha: share > 0 ? 1 : 0),
            Flourish.Drop => new(0, -140 * (1 - overshooting), Alpha: slowing),
            Flourish.Swell => new(0, Scale: 1 + .13f * thereAndBack),
            Flourish.Hop => new(0, -6 * thereAndBack),
            _ => new(6 * MathF.Sin(share * 6 * MathF.PI)),
        };
    }

    public SKMatrix About(SKPoint middle) => SKMatrix.CreateScale(Scale, Scale, middle.X, middle.Y).PostConcat(SKMatrix.CreateTranslation(X, Y));
}

public partial class UiObject
{
    internal Flourish flourish;
    internal double flourishStart;

    /// <summary>Plays a flourish, in place of one that still runs. What comes in is unseen during the delay.</summary>
    public void Play(Flourish kind, double delay = 0)
    {
        flourish = kind;
        flourishStart = GameClock.Current.UnscaledTime + delay;
        Changed();
    }
}
