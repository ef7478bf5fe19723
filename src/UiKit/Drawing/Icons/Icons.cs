using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>The drawn pictures of the interface by name: icons and flat signs of the icon file, and the named pictures of the theme.</summary>
public static class Icons
{
    private const float SignLine = 15;

    public static IEnumerable<string> Names => IconSet.Current.IconNames.Concat(IconSet.Current.GlyphNames).Concat(Theme.Current.PictureNames);

    public static bool Has(string name) =>
        IconSet.Current.HasIcon(name) || Theme.Current.Picture(name) != null || IconSet.Current.HasGlyph(name);

    /// <summary>The size at which a picture is meant to be shown.</summary>
    public static SKSize SizeOf(string name) => Theme.Current.Picture(name)?.Size ?? new(100, 100);

    /// <summary>Draws a picture into a box. Flat signs are white and get their colour from the tint.</summary>
    /// <param name="tint">Multiplied with the picture's colours; null for no change.</param>
    /// <param name="grey">Draws the picture in grey, for locked or disabled elements.</param>
    public static void Draw(SKCanvas canvas, string name, SKRect rect, SKColor? tint = null, bool grey = false)
    {
        if (rect.Width <= 0 || rect.Height <= 0) return;
        using var paint = Paint(tint, grey);
        var icons = IconSet.Current;
        if (icons.Find(name) is { } icon) Cached(icon, rect, to => icon.Draw(to, SKRect.Create(rect.Size))).Draw(canvas, rect, paint);
        else if (Theme.Current.Picture(name) is { Icon: { } other } same) Draw(canvas, other, rect, tint, grey || same.Grey);
        else if (Theme.Current.Picture(name) is { Style: { } style } picture)
        {
            int saved = paint == null ? canvas.Save() : canvas.SaveLayer(paint);
            Theme.Current.Frame(style).Draw(canvas, rect, FrameState.Normal, picture.Param);
            canvas.RestoreToCount(saved);
        }
        else if (icons.FindGlyph(name) is { } sign) Cached(sign, rect, to => DrawSign(to, sign, rect.Size)).Draw(canvas, rect, paint);
    }

    private static CachedPicture Cached(object owner, SKRect rect, Action<SKCanvas> draw) =>
        PictureCache.Current.Get(new(owner, rect.Width, rect.Height, Theme.Current.PixelScale, ""), () => SKRect.Create(rect.Size), draw);

    private static void DrawSign(SKCanvas canvas, SKPath sign, SKSize size)
    {
        using var paint = new SKPaint
        {
            IsAntialias = true,
            Style = SKPaintStyle.Stroke,
            StrokeWidth = SignLine,
            StrokeCap = SKStrokeCap.Round,
            StrokeJoin = SKStrokeJoin.Round,
            Color = SKColors.White,
        };
        canvas.Scale(size.Width / 100, size.Height / 100);
        canvas.DrawPath(sign, paint);
    }

    private static SKPaint? Paint(SKColor? tint, bool grey)
    {
        if (tint == SKColors.White) tint = null;
        if (!grey && tint == null) return null;
        var colored = tint is { } color ? SKColorFilter.CreateBlendMode(color, SKBlendMode.Modulate) : null;
        var greyed = colored == null ? Greyscale.Filter : SKColorFilter.CreateCompose(colored, Greyscale.Filter);
        return new() { ColorFilter = grey ? greyed : colored };
    }
}
