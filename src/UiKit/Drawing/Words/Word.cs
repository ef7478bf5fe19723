/*
 * Turns a tag of the theme into an object that can draw itself and tell which area it may paint.
 * Read looks up the tag's name in a table of constructors, and the chosen word takes its
 * attributes from the reader. Drawing happens later, with a shape passed in each time, so one word
 * serves shapes of different sizes.
 */
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>One drawing step of a frame, as it is written in the theme.</summary>
internal abstract class Word
{
    /// <summary>
    /// Names must match exactly, including case. "rim" and "shade" share a class and differ only in
    /// direction.
    /// </summary>
    private static readonly Dictionary<string, Func<WordReader, Theme, Word>> all = new()
    {
        ["soft"] = (reader, _) => new SoftWord(reader),
        ["ink"] = (reader, _) => new InkWord(reader),
        ["drop"] = (reader, _) => new DropWord(reader),
        ["fill"] = (reader, _) => new FillWord(reader),
        ["line"] = (reader, _) => new LineWord(reader),
        ["rim"] = (reader, _) => new RimWord(reader, down: true),
        ["shade"] = (reader, _) => new RimWord(reader, down: false),
        ["glint"] = (reader, _) => new GlintWord(reader),
        ["clouds"] = (reader, _) => new CloudsWord(reader),
        ["bead"] = (reader, _) => new BeadWord(reader),
        ["rays"] = (reader, _) => new RaysWord(reader),
        ["sparks"] = (reader, _) => new SparksWord(reader),
        ["glow"] = (reader, _) => new GlowWord(reader),
        ["icon"] = (reader, _) => new IconWord(reader),
        ["glyph"] = (reader, _) => new GlyphWord(reader),
        ["label"] = (reader, theme) => new LabelWord(reader, theme),
        ["inner"] = (reader, theme) => new InnerWord(reader, theme),
        ["repeat"] = (reader, theme) => new RepeatWord(reader, theme),
        ["use"] = (reader, theme) => new UseWord(reader, theme),
    };

    /// <summary>
    /// InnerWord disposes its shape's path once its words have drawn, so an override mustn't keep
    /// the shape.
    /// </summary>
    public abstract void Draw(SKCanvas canvas, Shape shape);

    /// <summary>Everything that may be painted.</summary>
    public virtual SKRect Cover(Shape shape) => shape.Extent;

    public static Word? Read(WordReader reader, Theme theme)
    {
        if (!all.TryGetValue(reader.Element.Name.LocalName, out var make))
        {
            reader.Report($"no drawing word is called so; there are {string.Join(", ", all.Keys)}");
            return null;
        }
        var word = make(reader, theme);
        // This must follow the constructor, because an attribute counts as known only once it has
        // been read.
        reader.ReportUnknown();
        return word;
    }

    protected static SKPaint Solid(SKColor color) => new() { IsAntialias = true, Color = color };

    /// <summary>
    /// The stroke is centred on the path, so a width of 4 reaches 2 to either side. Each call
    /// creates a paint that the caller owns.
    /// </summary>
    protected static SKPaint Stroke(SKColor color, float width, SKPaintStyle style = SKPaintStyle.Stroke) => new()
    {
        IsAntialias = true,
        Color = color,
        Style = style,
        StrokeWidth = width,
        StrokeJoin = SKStrokeJoin.Round,
        StrokeCap = SKStrokeCap.Round,
    };
}
