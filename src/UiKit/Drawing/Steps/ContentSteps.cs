using SkiaSharp;

namespace Toybox.UiKit.Drawing;

internal sealed class IconStep(AttributeReader reader) : DrawStep
{
    private readonly Func<string, string> name = reader.Content("name");
    private readonly Measure[] at = reader.Measures("at", 2, "w/2 h/2");
    private readonly Measure size = reader.Measure("size");
    private readonly bool grey = reader.Text("grey") == "yes";

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        if (IconSet.Current.Find(name(shape.Param)) is { } icon) icon.Draw(canvas, Place(shape), grey);
    }

    public override SKRect Bounds(Shape shape) => Place(shape);

    private SKRect Place(Shape shape) =>
        SKRect.Create(shape.Box.Left + shape.At(at[0]), shape.Box.Top + shape.At(at[1]), 0, 0).Grown(shape.At(size) / 2);
}

/// <summary>A flat sign of round strokes.</summary>
internal sealed class GlyphStep(AttributeReader reader) : DrawStep
{
    private readonly Func<string, string> name = reader.Content("name");
    private readonly Measure[] at = reader.Measures("at", 2, "w/2 h/2");
    private readonly Measure size = reader.Measure("size"), line = reader.Measure("line", "15"), outline = reader.Measure("outline", "7");
    private readonly SKColor color = reader.Color("color");
    private readonly SKColor? edge = reader.Text("edge") is null or "none" ? null : reader.Color("edge");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        if (IconSet.Current.FindGlyph(name(shape.Param)) is not { } path) return;
        float scale = shape.At(size) / 100, width = shape.At(line);
        int saved = canvas.Save();
        canvas.Translate(shape.Box.Left + shape.At(at[0]) - scale * 50, shape.Box.Top + shape.At(at[1]) - scale * 50);
        canvas.Scale(scale);
        if (edge is { } dark)
        {
            using var around = Stroke(dark, width + shape.At(outline) * 2);
            canvas.DrawPath(path, around);
        }
        using var paint = Stroke(color, width);
        canvas.DrawPath(path, paint);
        canvas.RestoreToCount(saved);
    }

    public override SKRect Bounds(Shape shape) =>
        SKRect.Create(shape.Box.Left + shape.At(at[0]), shape.Box.Top + shape.At(at[1]), 0, 0).Grown(shape.At(size) * .65f);
}

/// <summary>A short text that belongs to the frame.</summary>
internal sealed class LabelStep(AttributeReader reader, Theme theme) : DrawStep
{
    private readonly Func<string, string> text = reader.Content("text");
    private readonly Measure[] at = reader.Measures("at", 2, "w/2 h/2");
    private readonly TextAlign align = reader.Choice("align", TextAlign.Center);
    private readonly TextStyle style = TextStyles.Read(reader, theme);
    private readonly Measure? size = reader.Text("size") == null ? null : reader.Measure("size");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        var block = Make(shape);
        var place = Place(shape, block);
        block.Draw(canvas, place.Left, place.Top);
    }

    public override SKRect Bounds(Shape shape)
    {
        var block = Make(shape);
        return Place(shape, block).Grown(block.Reach);
    }

    private TextBlock Make(Shape shape) => TextBlock.Make(text(shape.Param), size == null ? style : style with { Size = shape.At(size) });

    private SKRect Place(Shape shape, TextBlock block)
    {
        float share = align switch { TextAlign.Center => .5f, TextAlign.Right => 1, _ => 0 };
        return SKRect.Create(shape.Box.Left + shape.At(at[0]) - block.Size.Width * share, shape.Box.Top + shape.At(at[1]) - block.Size.Height / 2,
            block.Size.Width, block.Size.Height);
    }
}
