/*
 * Combines drawing steps into groups: a group changes the shape or the input, then passes the
 * canvas on to its content. Inner and repeated steps are read in the constructor with the group's
 * own scope, so a formula in them that uses the argument also marks the enclosing layer. A used
 * frame brings a finished recipe with a scope of its own instead. Bounds follows the same path as
 * Draw, so a change to one usually needs the same change in the other.
 */
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Draws its own steps on another shape inside the outer one.</summary>
internal sealed class InnerStep : DrawStep
{
    /// <summary>The distances to the outer shape: left, top, right, bottom.</summary>
    private readonly Measure[] inset;
    /// <summary>Replaces the inset if it is set: x, y, width, height.</summary>
    private readonly Measure[]? box;
    /// <summary>In degrees.</summary>
    private readonly Measure turn;
    private readonly Outline outline;
    private readonly bool clip;
    private readonly IReadOnlyList<DrawStep> steps;

    public InnerStep(AttributeReader reader, Theme theme)
    {
        inset = reader.Measures("inset", count: 4, "0");
        box = reader.Text("box") == null ? null : reader.Measures("box", count: 4, "0");
        turn = reader.Measure("turn", "0");
        clip = reader.Text("clip") == "yes";
        outline = new(reader);
        steps = theme.ReadSteps(reader.Element, reader.Scope);
    }

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        var inner = CreateInnerShape(shape);
        int saved = canvas.Save();
        float degrees = shape.Evaluate(turn);
        // Turns the canvas before clipping, so that the clip turns together with the steps.
        if (degrees != 0) canvas.RotateDegrees(degrees, inner.Box.MidX, inner.Box.MidY);
        if (clip) canvas.ClipPath(inner.Path, SKClipOperation.Intersect, antialias: true);
        foreach (var step in steps) step.Draw(canvas, inner);
        canvas.RestoreToCount(saved);
        inner.Path.Dispose();
    }

    public override SKRect Bounds(Shape shape)
    {
        var inner = CreateInnerShape(shape);
        var bounds = inner.Extent;
        // With a clip, steps can't show outside the inner shape, so its extent is enough.
        if (!clip)
            foreach (var step in steps) bounds.Union(step.Bounds(inner));
        float degrees = shape.Evaluate(turn);
        // The result is the upright rectangle around the turned one: 100 x 20 turned by 90 degrees
        // becomes 20 x 100 around the same centre.
        return degrees == 0 ? bounds : SKMatrix.CreateRotationDegrees(degrees, inner.Box.MidX, inner.Box.MidY).MapRect(bounds);
    }

    private Shape CreateInnerShape(Shape shape)
    {
        var outer = shape.Box;
        // Measures here refer to the outer shape. In an outer box from 0, 0 to 100, 40, the inset
        // 10, 5, 10, 5 gives 10, 5 to 90, 35, while the box 10, 5, 30, 20 gives 10, 5 to 40, 25.
        var innerBox = box == null
            ? new SKRect(outer.Left + shape.Evaluate(inset[0]), outer.Top + shape.Evaluate(inset[1]),
                outer.Right - shape.Evaluate(inset[2]), outer.Bottom - shape.Evaluate(inset[3]))
            : SKRect.Create(outer.Left + shape.Evaluate(box[0]), outer.Top + shape.Evaluate(box[1]),
                shape.Evaluate(box[2]), shape.Evaluate(box[3]));
        return outline.CreateShape(innerBox, shape.Input, shape.Param);
    }
}

/// <summary>Draws its steps several times. Their measures can use the index of the copy, "i", for example to place copies side by side.</summary>
internal sealed class RepeatStep(AttributeReader reader, Theme theme) : DrawStep
{
    // Protects against a wrong formula or argument.
    private const int MaxCount = 50;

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
        // The count is the index at which to stop, not a number added to the first: first 2 and
        // count 5 give the copies 2, 3 and 4. The limit applies before the cast, so a huge count
        // can't overflow; fractions are cut off.
        int end = (int)Math.Min(shape.Evaluate(count), MaxCount);
        // Only the input differs between copies. They share the path of the given shape, so it
        // mustn't be disposed of per copy.
        for (int i = (int)shape.Evaluate(first); i < end; i++) yield return shape with { Input = shape.Input with { Copy = i } };
    }
}

/// <summary>Draws another frame in the box of this shape.</summary>
internal sealed class UseStep : DrawStep
{
    /// <summary>
    /// Stays null if the frame doesn't exist or can't be read; the step then draws nothing and its
    /// bounds are the shape's box.
    /// </summary>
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
        // If the other frame depends on the argument, the picture of this one does too.
        reader.Scope.UsesParam |= recipe?.Layers.Any(layer => layer.UsesParam) == true;
    }

    public override void Draw(SKCanvas canvas, Shape shape) => recipe?.Draw(canvas, shape.Box, ArgumentsOf(shape));

    public override SKRect Bounds(Shape shape) => recipe?.Bounds(shape.Box, ArgumentsOf(shape)) ?? shape.Box;

    /// <summary>
    /// Hands on the text and numbers only. The recipe calculates frame size and scale anew from the
    /// box, and "i" is 0 in the other frame, even inside a repetition.
    /// </summary>
    private static FrameArguments ArgumentsOf(Shape shape) =>
        new(shape.Param, shape.Input.Value, shape.Input.Second) { TextWidth = shape.Input.TextWidth };
}
