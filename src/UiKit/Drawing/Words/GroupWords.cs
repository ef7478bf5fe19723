/*
 * Builds drawing steps out of nested words or a whole other frame. The constructors read
 * attributes and nested words once, while Draw and Cover work out the measures again for each
 * shape they get. Both go through the same helper or recipe, so the reported area follows what is
 * drawn.
 */
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Words that work on a shape of their own inside the outer one.</summary>
internal sealed class InnerWord : Word
{
    private readonly Measure[] inset;
    private readonly Measure[]? box;
    private readonly Measure turn;
    private readonly Outline outline;
    private readonly bool clip;
    private readonly IReadOnlyList<Word> words;

    public InnerWord(WordReader reader, Theme theme)
    {
        inset = reader.Measures("inset", 4, "0");
        box = reader.Text("box") == null ? null : reader.Measures("box", 4, "0");
        turn = reader.Measure("turn", "0");
        clip = reader.Text("clip") == "yes";
        outline = new(reader);
        words = theme.ReadWords(reader.Element, reader.Scope);
    }

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        var inner = Make(shape);
        int saved = canvas.Save();
        // The turn comes before the clip, so that the clipping edge turns with the words.
        // Restoring the canvas ends both.
        if (shape.At(turn) is not 0 and var degrees) canvas.RotateDegrees(degrees, inner.Box.MidX, inner.Box.MidY);
        if (clip) canvas.ClipPath(inner.Path, SKClipOperation.Intersect, true);
        foreach (var word in words) word.Draw(canvas, inner);
        canvas.RestoreToCount(saved);
        inner.Path.Dispose();
    }

    public override SKRect Cover(Shape shape)
    {
        var inner = Make(shape);
        var cover = inner.Extent;
        // Clipped words can't paint outside the inner shape, so only unclipped ones widen the
        // area.
        if (!clip) foreach (var word in words) cover.Union(word.Cover(inner));
        // The result is the upright box around the turned one: 100 by 20 turned by 90 degrees
        // covers 20 by 100.
        return shape.At(turn) is not 0 and var degrees ? SKMatrix.CreateRotationDegrees(degrees, inner.Box.MidX, inner.Box.MidY).MapRect(cover) : cover;
    }

    /// <summary>
    /// In an outer box from 0, 0 to 100, 40, insets of 10, 5, 10, 5 give 10, 5 to 90, 35. The same
    /// numbers as a box give an area 10 wide and 5 high at 10, 5, and the insets are ignored.
    /// </summary>
    private Shape Make(Shape shape)
    {
        var outer = shape.Box;
        var place = box == null
            ? new SKRect(outer.Left + shape.At(inset[0]), outer.Top + shape.At(inset[1]), outer.Right - shape.At(inset[2]), outer.Bottom - shape.At(inset[3]))
            : SKRect.Create(outer.Left + shape.At(box[0]), outer.Top + shape.At(box[1]), shape.At(box[2]), shape.At(box[3]));
        return outline.Make(place, shape.Room, shape.Param);
    }
}

/// <summary>The same words for copies side by side; they know the number of their copy as i.</summary>
internal sealed class RepeatWord(WordReader reader, Theme theme) : Word
{
    private readonly Measure first = reader.Measure("first", "0"), count = reader.Measure("count");
    private readonly IReadOnlyList<Word> words = theme.ReadWords(reader.Element, reader.Scope);

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        foreach (var copy in Copies(shape))
            foreach (var word in words)
                word.Draw(canvas, copy);
    }

    public override SKRect Cover(Shape shape)
    {
        var cover = shape.Box;
        foreach (var copy in Copies(shape))
            foreach (var word in words)
                cover.Union(word.Cover(copy));
        return cover;
    }

    private IEnumerable<Shape> Copies(Shape shape)
    {
        // The count is where the numbers end: first 2 and count 5 give copies 2, 3 and 4, and none
        // reaches 50. Copies share one box, so only words that use i differ.
        int end = (int)Math.Min(shape.At(count), 50);
        for (int i = (int)shape.At(first); i < end; i++) yield return shape with { Room = shape.Room with { Copy = i } };
    }
}

/// <summary>Another frame, drawn into the box of this shape.</summary>
internal sealed class UseWord : Word
{
    private readonly Recipe? recipe;

    public UseWord(WordReader reader, Theme theme)
    {
        string name = reader.Text("style") ?? "";
        var state = reader.Choice("state", FrameState.Normal);
        try
        {
            // Theme.Frame would return a magenta frame for an unknown name, so the name is checked
            // first. Without a recipe, nothing is drawn and the cover is the plain box.
            if (theme.HasFrame(name)) recipe = theme.Frame(name).Recipe(state);
            else reader.Report($"there is no frame \"{name}\"");
        }
        catch (FormulaException e)
        {
            reader.Report(e.Message);
        }
        // If a layer of the used frame depends on the param, so does the frame around it.
        reader.Scope.UsesParam |= recipe?.Layers.Any(layer => layer.UsesParam) == true;
    }

    public override void Draw(SKCanvas canvas, Shape shape) => recipe?.Draw(canvas, shape.Box, Given(shape));

    public override SKRect Cover(Shape shape) => recipe?.Cover(shape.Box, Given(shape)) ?? shape.Box;

    private static Given Given(Shape shape) => new(shape.Param, shape.Room.Value, shape.Room.Second) { TextWidth = shape.Room.Text };
}
