using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Steps that work on a shape of their own inside the outer one.</summary>
internal sealed class InnerStep : DrawStep
{
    private readonly Measure[] inset;
    private readonly Measure[]? box;
    private readonly Measure turn;
    private readonly Outline outline;
    private readonly bool clip;
    private readonly IReadOnlyList<DrawStep> steps;

    public InnerStep(AttributeReader reader, Theme theme)
    {
        inset = reader.Measures("inset", 4, "0");
        box = reader.Text("box") == null ? null : reader.Measures("box", 4, "0");
        turn = reader.Measure("turn", "0");
        clip = reader.Text("clip") == "yes";
        outline = new(reader);
        steps = theme.ReadSteps(reader.Element, reader.Scope);
    }

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        var inner = Make(shape);
        int saved = canvas.Save();
        if (shape.At(turn) is not 0 and var degrees) canvas.RotateDegrees(degrees, inner.Box.MidX, inner.Box.MidY);
        if (clip) canvas.ClipPath(inner.Path, SKClipOperation.Intersect, true);
        foreach (var step in steps) step.Draw(canvas, inner);
        canvas.RestoreToCount(saved);
        inner.Path.Dispose();
    }

    public override SKRect Bounds(Shape shape)
    {
        var inner = Make(shape);
        var bounds = inner.Extent;
        if (!clip) foreach (var step in steps) bounds.Union(step.Bounds(inner));
        return shape.At(turn) is not 0 and var degrees
            ? SKMatrix.CreateRotationDegrees(degrees, inner.Box.MidX, inner.Box.MidY).MapRect(bounds)
            : bounds;
    }

    private Shape Make(Shape shape)
    {
        var outer = shape.Box;
        var place = box == null
            ? new SKRect(outer.Left + shape.At(inset[0]), outer.Top + shape.At(inset[1]), outer.Right - shape.At(inset[2]),
                outer.Bottom - shape.At(inset[3]))
            : SKRect.Create(outer.Left + shape.At(box[0]), outer.Top + shape.At(box[1]), shape.At(box[2]), shape.At(box[3]));
        return outline.Make(place, shape.Input, shape.Param);
    }
}

/// <summary>The same steps for copies side by side; they know the number of their copy as i.</summary>
internal sealed class RepeatStep(AttributeReader reader, Theme theme) : DrawStep
{
    private readonly Measure first = reader.Measure("first", "0"), count = reader.Measure("count");
    private readonly IReadOnlyList<DrawStep> steps = theme.ReadSteps(reader.Element, reader.Scope);

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        foreach (var copy in Copies(shape))
            foreach (var step in steps)
                step.Draw(canvas, copy);
    }

    public override SKRect Bounds(Shape shape)
    {
        var bounds = shape.Box;
        foreach (var copy in Copies(shape))
            foreach (var step in steps)
                bounds.Union(step.Bounds(copy));
        return bounds;
    }

    private IEnumerable<Shape> Copies(Shape shape)
    {
        int end = (int)Math.Min(shape.At(count), 50);
        for (int i = (int)shape.At(first); i < end; i++) yield return shape with { Input = shape.Input with { Copy = i } };
    }
}

/// <summary>Another frame, drawn into the box of this shape.</summary>
internal sealed class UseStep : DrawStep
{
    private readonly Recipe? recipe;

    public UseStep(AttributeReader reader, Theme theme)
    {
        string name = reader.Text("style") ?? "";
        var state = reader.Choice("state", FrameState.Normal);
        try
        {
            if (theme.HasFrame(name)) recipe = theme.Frame(name).Recipe(state);
            else reader.Report($"there is no frame \"{name}\"");
        }
        catch (FormulaException e)
        {
            reader.Report(e.Message);
        }
        reader.Scope.UsesParam |= recipe?.Layers.Any(layer => layer.UsesParam) == true;
    }

    public override void Draw(SKCanvas canvas, Shape shape) => recipe?.Draw(canvas, shape.Box, ArgumentsOf(shape));

    public override SKRect Bounds(Shape shape) => recipe?.Bounds(shape.Box, ArgumentsOf(shape)) ?? shape.Box;

    private static FrameArguments ArgumentsOf(Shape shape) =>
        new(shape.Param, shape.Input.Value, shape.Input.Second) { TextWidth = shape.Input.Text };
}
