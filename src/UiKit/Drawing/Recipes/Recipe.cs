using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>
/// Steps that are drawn together and cached as one picture. From and To limit the part of the frame, from left to right, in which they are
/// visible; null = everywhere. UsesParam: the picture depends on the frame's argument.
/// </summary>
internal sealed record Layer(IReadOnlyList<DrawStep> Steps, Measure? From, Measure? To, bool UsesParam);

/// <summary>The argument given when a frame is drawn: a text, or up to two numbers such as "0.62 0.7" for a bar.</summary>
internal readonly record struct FrameArguments(string Text, float Value, float Second)
{
    /// <summary>Only set for frames that depend on it.</summary>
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
/// <param name="designWidth">If set, the frame is designed for this width, and scaled for all others.</param>
/// <param name="caption">The style of the text given when drawing, if measures depend on its width; null otherwise.</param>
internal sealed class Recipe(Outline outline, IReadOnlyList<Layer> layers, float? designWidth, TextStyle? caption)
{
    // An outline, a shadow or a glow reaches at most this far above and below the frame.
    private const float MaxReach = 50;

    public IReadOnlyList<Layer> Layers => layers;

    public FrameArguments ReadArguments(string? param)
    {
        var arguments = FrameArguments.Read(param);
        return caption == null ? arguments : arguments with { TextWidth = TextBlock.Make(arguments.Text, caption).Size.Width };
    }

    /// <summary>Draws all layers step by step, without the picture cache.</summary>
    public void Draw(SKCanvas canvas, SKRect box, FrameArguments arguments)
    {
        foreach (var layer in layers)
        {
            int saved = canvas.Save();
            if (VisiblePart(layer, box, arguments) is { } visible) canvas.ClipRect(visible, SKClipOperation.Intersect, antialias: true);
            Draw(canvas, layer, box, arguments);
            canvas.RestoreToCount(saved);
        }
    }

    public void Draw(SKCanvas canvas, Layer layer, SKRect box, FrameArguments arguments)
    {
        int saved = canvas.Save();
        float scale = Scale(box);
        canvas.Translate(box.Left, box.Top);
        canvas.Scale(scale);
        var shape = CreateShape(box, scale, arguments);
        foreach (var step in layer.Steps) step.Draw(canvas, shape);
        shape.Path.Dispose();
        canvas.RestoreToCount(saved);
    }

    /// <summary>The area that the frame can cover if it is drawn for this box, with its outline and shadow.</summary>
    public SKRect Bounds(SKRect box, FrameArguments arguments)
    {
        float scale = Scale(box);
        var shape = CreateShape(box, scale, arguments);
        var bounds = shape.Box;
        foreach (var layer in layers)
            foreach (var step in layer.Steps)
                bounds.Union(step.Bounds(shape));
        shape.Path.Dispose();
        return new(box.Left + bounds.Left * scale, box.Top + bounds.Top * scale, box.Left + bounds.Right * scale, box.Top + bounds.Bottom * scale);
    }

    /// <summary>The part of the frame in which a layer is visible; null = everywhere.</summary>
    public SKRect? VisiblePart(Layer layer, SKRect box, FrameArguments arguments)
    {
        if (layer.To == null) return null;
        float scale = Scale(box);
        var input = InputFor(box, scale, arguments) with { Width = box.Width / scale, Height = box.Height / scale };
        float from = layer.From?.Invoke(input) ?? 0, to = layer.To(input);
        return new(box.Left + from * scale, box.Top - MaxReach, box.Left + Math.Max(from, to) * scale, box.Bottom + MaxReach);
    }

    private float Scale(SKRect box) => designWidth is { } width ? Math.Max(box.Width, 1) / width : 1;

    private Shape CreateShape(SKRect box, float scale, FrameArguments arguments) =>
        outline.CreateShape(new(0, 0, box.Width / scale, box.Height / scale), InputFor(box, scale, arguments), arguments.Text);

    /// <summary>The input for measures. Each shape in the frame sets the width and height to its own size.</summary>
    private static MeasureInput InputFor(SKRect box, float scale, FrameArguments arguments) =>
        new(Width: 0, Height: 0, scale, arguments.Value, arguments.Second)
        {
            Frame = new(box.Width / scale, box.Height / scale),
            TextWidth = arguments.TextWidth,
        };
}
