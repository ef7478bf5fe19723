using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Steps that are drawn together. From and To limit the horizontal part of the frame in which they are visible.</summary>
internal sealed record Layer(IReadOnlyList<DrawStep> Steps, Measure? From, Measure? To, bool UsesParam);

/// <summary>The arguments given when a frame is drawn: "0.62 0.7" for a bar, a name for a round button, ...</summary>
internal readonly record struct FrameArguments(string Text, float Value, float Second)
{
    public float TextWidth { get; init; }

    public static FrameArguments Read(string? param)
    {
        if (string.IsNullOrEmpty(param)) return new("", 0, 0);
        var parts = param.Split(' ', '/');
        return new(param, Number(parts[0]), parts.Length > 1 ? Number(parts[1]) : 0);
    }

    private static float Number(string text) =>
        float.TryParse(text, System.Globalization.NumberStyles.Float, System.Globalization.CultureInfo.InvariantCulture, out float value) ? value : 0;
}

/// <summary>How a frame is drawn in one state.</summary>
/// <param name="caption">The style of the given text, where measures depend on its width.</param>
internal sealed class Recipe(Outline outline, IReadOnlyList<Layer> layers, float? design, TextStyle? caption)
{
    public IReadOnlyList<Layer> Layers => layers;

    public FrameArguments Read(string? param)
    {
        var given = FrameArguments.Read(param);
        return caption == null ? given : given with { TextWidth = TextBlock.Make(given.Text, caption).Size.Width };
    }

    /// <summary>Draws everything by its steps, without the picture cache.</summary>
    public void Draw(SKCanvas canvas, SKRect box, FrameArguments given)
    {
        foreach (var layer in layers)
        {
            int saved = canvas.Save();
            if (VisiblePart(layer, box, given) is { } window) canvas.ClipRect(window, SKClipOperation.Intersect, true);
            Draw(canvas, layer, box, given);
            canvas.RestoreToCount(saved);
        }
    }

    public void Draw(SKCanvas canvas, Layer layer, SKRect box, FrameArguments given)
    {
        int saved = canvas.Save();
        float scale = Scale(box);
        canvas.Translate(box.Left, box.Top);
        canvas.Scale(scale);
        var shape = Make(box, scale, given);
        foreach (var step in layer.Steps) step.Draw(canvas, shape);
        shape.Path.Dispose();
        canvas.RestoreToCount(saved);
    }

    /// <summary>Everything that may be painted for a frame in this box.</summary>
    public SKRect Bounds(SKRect box, FrameArguments given)
    {
        float scale = Scale(box);
        var shape = Make(box, scale, given);
        var bounds = shape.Box;
        foreach (var layer in layers)
            foreach (var step in layer.Steps)
                bounds.Union(step.Bounds(shape));
        shape.Path.Dispose();
        return new(box.Left + bounds.Left * scale, box.Top + bounds.Top * scale, box.Left + bounds.Right * scale, box.Top + bounds.Bottom * scale);
    }

    /// <summary>The part of the frame in which a layer is shown; null when that is everywhere.</summary>
    public SKRect? VisiblePart(Layer layer, SKRect box, FrameArguments given)
    {
        if (layer.To == null) return null;
        float scale = Scale(box);
        var room = RoomOf(box, scale, given) with { Width = box.Width / scale, Height = box.Height / scale };
        float from = layer.From?.Invoke(room) ?? 0, to = layer.To(room);
        return new(box.Left + from * scale, box.Top - 50, box.Left + Math.Max(from, to) * scale, box.Bottom + 50);
    }

    private float Scale(SKRect box) => design is { } width ? Math.Max(box.Width, 1) / width : 1;

    private Shape Make(SKRect box, float scale, FrameArguments given) =>
        outline.Make(new(0, 0, box.Width / scale, box.Height / scale), RoomOf(box, scale, given), given.Text);

    private static MeasureInput RoomOf(SKRect box, float scale, FrameArguments given) =>
        new(0, 0, scale, given.Value, given.Second) { Frame = new(box.Width / scale, box.Height / scale), Text = given.TextWidth };
}
