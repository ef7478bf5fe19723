using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>An icon of ui/icons.xml around a point.</summary>
internal sealed class IconStep(AttributeReader reader) : DrawStep
{
    private readonly Func<string, string> name = reader.Content("name");
    private readonly Position at = reader.Position();
    private readonly Measure size = reader.Measure("size");
    private readonly bool grey = reader.Text("grey") == "yes";

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        if (IconSet.Current.Find(name(shape.Param)) is { } icon) icon.Draw(canvas, IconBox(shape), grey);
    }

    public override SKRect Bounds(Shape shape) => IconBox(shape);

    private SKRect IconBox(Shape shape) => SKRect.Create(shape.Evaluate(at), SKSize.Empty).Grown(shape.Evaluate(size) / 2);
}

/// <summary>A glyph of ui/icons.xml around a point: a flat sign of round strokes, with an outline if "edge" sets its colour.</summary>
internal sealed class GlyphStep(AttributeReader reader) : DrawStep
{
    // Glyphs are drawn in a box of this size and then scaled.
    private const float GlyphSize = 100;

    private readonly Func<string, string> name = reader.Content("name");
    private readonly Position at = reader.Position();
    private readonly Measure size = reader.Measure("size"), line = reader.Measure("line", "15"), outline = reader.Measure("outline", "7");
    private readonly SKColor color = reader.Color("color");
    private readonly SKColor? edge = reader.Text("edge") is null or "none" ? null : reader.Color("edge");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        if (IconSet.Current.FindGlyph(name(shape.Param)) is not { } path) return;
        float scale = shape.Evaluate(size) / GlyphSize, lineWidth = shape.Evaluate(line);
        var center = shape.Evaluate(at);
        int saved = canvas.Save();
        canvas.Translate(center.X - scale * GlyphSize / 2, center.Y - scale * GlyphSize / 2);
        canvas.Scale(scale);
        if (edge is { } edgeColor)
        {
            using var edgePaint = Stroke(edgeColor, lineWidth + shape.Evaluate(outline) * 2);
            canvas.DrawPath(path, edgePaint);
        }
        using var paint = Stroke(color, lineWidth);
        canvas.DrawPath(path, paint);
        canvas.RestoreToCount(saved);
    }

    // Slightly more than half the size on each side, because the strokes reach beyond their path.
    public override SKRect Bounds(Shape shape) => SKRect.Create(shape.Evaluate(at), SKSize.Empty).Grown(shape.Evaluate(size) * .65f);
}

/// <summary>A short text that belongs to the frame.</summary>
internal sealed class LabelStep(AttributeReader reader, Theme theme) : DrawStep
{
    private readonly Func<string, string> text = reader.Content("text");
    private readonly Position at = reader.Position();
    private readonly TextAlign align = reader.Choice("align", TextAlign.Center);
    private readonly TextStyle style = TextStyles.Read(reader, theme);
    /// <summary>The style has read this attribute as well, but it doesn't know the size of the frame, on which a measure may depend.</summary>
    private readonly Measure? size = reader.Text("size") == null ? null : reader.Measure("size");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        var block = CreateBlock(shape);
        var box = TextBox(shape, block);
        block.Draw(canvas, box.Left, box.Top);
    }

    public override SKRect Bounds(Shape shape)
    {
        var block = CreateBlock(shape);
        return TextBox(shape, block).Grown(block.Reach);
    }

    private TextBlock CreateBlock(Shape shape) =>
        TextBlock.Make(text(shape.Param), size == null ? style : style with { Size = shape.Evaluate(size) });

    /// <summary>The position is that of the text's left end, middle or right end, and of the middle of its height.</summary>
    private SKRect TextBox(Shape shape, TextBlock block)
    {
        var position = shape.Evaluate(at);
        float alignment = align switch { TextAlign.Center => .5f, TextAlign.Right => 1, _ => 0 };
        return SKRect.Create(position.X - block.Size.Width * alignment, position.Y - block.Size.Height / 2, block.Size.Width, block.Size.Height);
    }
}
