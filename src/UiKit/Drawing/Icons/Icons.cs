using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>
/// The pictures of the interface that are drawn from shapes, by name: the icons and glyphs of ui/icons.xml, and the named pictures of the
/// theme. A glyph is a flat sign that gets its colour when it is drawn.
/// </summary>
public static class Icons
{
    // Icons and glyphs are defined in a box of this size.
    private const float BoxSize = 100, GlyphLineWidth = 15;

    public static IEnumerable<string> Names => IconSet.Current.IconNames.Concat(IconSet.Current.GlyphNames).Concat(Theme.Current.PictureNames);

    public static bool Has(string name) =>
        IconSet.Current.HasIcon(name) || Theme.Current.Picture(name) != null || IconSet.Current.HasGlyph(name);

    /// <summary>The size at which a picture is meant to be shown.</summary>
    public static SKSize SizeOf(string name) => Theme.Current.Picture(name)?.Size ?? new(BoxSize, BoxSize);

    /// <summary>Draws a picture into a box. Glyphs are white and get their colour from the tint.</summary>
    /// <param name="tint">Multiplied with the picture's colours; null for no change.</param>
    /// <param name="grey">Draws the picture in grey, for locked or disabled elements.</param>
    public static void Draw(SKCanvas canvas, string name, SKRect box, SKColor? tint = null, bool grey = false)
    {
        if (box.Width <= 0 || box.Height <= 0) return;
        using var paint = CreatePaint(tint, grey);
        var icons = IconSet.Current;
        if (icons.Find(name) is { } icon)
            GetCached(icon, box, target => icon.Draw(target, SKRect.Create(box.Size))).Draw(canvas, box, paint);
        else if (Theme.Current.Picture(name) is { } picture)
        {
            if (picture.Icon != null) Draw(canvas, picture.Icon, box, tint, grey || picture.Grey);
            else if (picture.Style != null) DrawFrame(canvas, picture.Style, picture.Param, box, paint);
        }
        else if (icons.FindGlyph(name) is { } glyph)
            GetCached(glyph, box, target => DrawGlyph(target, glyph, box.Size)).Draw(canvas, box, paint);
    }

    private static void DrawFrame(SKCanvas canvas, string style, string? param, SKRect box, SKPaint? paint)
    {
        int saved = paint == null ? canvas.Save() : canvas.SaveLayer(paint);
        Theme.Current.Frame(style).Draw(canvas, box, FrameState.Normal, param);
        canvas.RestoreToCount(saved);
    }

    private static CachedPicture GetCached(object owner, SKRect box, Action<SKCanvas> draw) =>
        PictureCache.Current.Get(new(owner, box.Width, box.Height, Theme.Current.PixelScale, Param: ""), () => SKRect.Create(box.Size), draw);

    private static void DrawGlyph(SKCanvas canvas, SKPath glyph, SKSize size)
    {
        using var paint = new SKPaint
        {
            IsAntialias = true,
            Style = SKPaintStyle.Stroke,
            StrokeWidth = GlyphLineWidth,
            StrokeCap = SKStrokeCap.Round,
            StrokeJoin = SKStrokeJoin.Round,
            Color = SKColors.White,
        };
        canvas.Scale(size.Width / BoxSize, size.Height / BoxSize);
        canvas.DrawPath(glyph, paint);
    }

    private static SKPaint? CreatePaint(SKColor? tint, bool grey)
    {
        // Multiplying with white changes nothing.
        if (tint == SKColors.White) tint = null;
        if (!grey && tint == null) return null;
        if (tint == null) return new() { ColorFilter = Greyscale.Filter };
        var tintFilter = SKColorFilter.CreateBlendMode(tint.Value, SKBlendMode.Modulate);
        // The second filter of a pair is applied first: the picture becomes grey, and then gets the tint.
        return new() { ColorFilter = grey ? SKColorFilter.CreateCompose(tintFilter, Greyscale.Filter) : tintFilter };
    }
}
