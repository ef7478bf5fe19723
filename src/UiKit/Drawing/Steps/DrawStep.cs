/*
 * Turns the tags of a theme into drawing steps and defines what each step offers. Read picks a
 * constructor by the tag's name, and the constructor reads the attributes once. Draw and Bounds
 * then work from the finished step and the shape they are given, so one step can serve many
 * shapes.
 */
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>
/// One drawing step of a frame, as it is written in the theme. The fields of a step have the names of its attributes there; the text after a
/// name is the attribute's default.
/// </summary>
internal abstract class DrawStep
{
    // By tag.
    private static readonly Dictionary<string, Func<AttributeReader, Theme, DrawStep>> constructors = new()
    {
        ["soft"] = (reader, _) => new SoftStep(reader),
        ["ink"] = (reader, _) => new InkStep(reader),
        ["drop"] = (reader, _) => new DropStep(reader),
        ["fill"] = (reader, _) => new FillStep(reader),
        ["line"] = (reader, _) => new LineStep(reader),
        ["rim"] = (reader, _) => new RimStep(reader, isAtTop: true),
        ["shade"] = (reader, _) => new RimStep(reader, isAtTop: false),
        ["glint"] = (reader, _) => new GlintStep(reader),
        ["clouds"] = (reader, _) => new CloudsStep(reader),
        ["bead"] = (reader, _) => new BeadStep(reader),
        ["rays"] = (reader, _) => new RaysStep(reader),
        ["sparks"] = (reader, _) => new SparksStep(reader),
        ["glow"] = (reader, _) => new GlowStep(reader),
        ["icon"] = (reader, _) => new IconStep(reader),
        ["glyph"] = (reader, _) => new GlyphStep(reader),
        ["label"] = (reader, theme) => new LabelStep(reader, theme),
        ["inner"] = (reader, theme) => new InnerStep(reader, theme),
        ["repeat"] = (reader, theme) => new RepeatStep(reader, theme),
        ["use"] = (reader, theme) => new UseStep(reader, theme),
    };

    public abstract void Draw(SKCanvas canvas, Shape shape);

    /// <summary>The area in which the step can draw something.</summary>
    public virtual SKRect Bounds(Shape shape) => shape.Extent;

    /// <summary>
    /// Reports an unknown tag and returns null, so callers have to expect a missing step. A
    /// FormulaException from a constructor isn't caught here and goes on to the caller.
    /// </summary>
    public static DrawStep? Read(AttributeReader reader, Theme theme)
    {
        if (!constructors.TryGetValue(reader.Element.Name.LocalName, out var create))
        {
            reader.Report($"there is no such drawing step; there are {string.Join(", ", constructors.Keys)}");
            return null;
        }
        var step = create(reader, theme);
        // Has to follow the constructor, which is what asks for the attributes that the tag knows.
        reader.ReportUnknown();
        return step;
    }

    protected static SKPaint Fill(SKColor color) => new() { IsAntialias = true, Color = color };

    /// <summary>
    /// Half the width lies on each side of the path, and the round caps reach as far beyond open
    /// ends: a width of 15 adds 7.5. The caller owns the new paint and has to dispose of it.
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
