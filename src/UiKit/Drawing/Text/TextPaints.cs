using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Paints for texts, kept because making them costs more than drawing a short text.</summary>
internal sealed class TextPaints
{
    private const int Kept = 500;

    private readonly Dictionary<(SKColor Color, float Stroke), SKPaint> plain = [];
    private readonly Dictionary<(SKColor Top, SKColor Bottom, float Stroke, float Size, float Line), SKPaint> gradients = [];

    public static TextPaints Current => GameContext.Current.Get<TextPaints>();

    public SKPaint Plain(SKColor color, float stroke)
    {
        if (plain.TryGetValue((color, stroke), out var paint)) return paint;
        if (plain.Count >= Kept) plain.Clear();
        return plain[(color, stroke)] = Make(stroke, color);
    }

    /// <summary>A gradient over the height of the letters that starts again on each line.</summary>
    public SKPaint Gradient(SKColor top, SKColor bottom, float stroke, float size, float line)
    {
        if (gradients.TryGetValue((top, bottom, stroke, size, line), out var paint)) return paint;
        if (gradients.Count >= Kept) gradients.Clear();
        paint = Make(stroke, SKColors.White);
        float reach = Math.Min(size * .48f, line / 2) / line;
        paint.Shader = SKShader.CreateLinearGradient(new(0, 0), new(0, line), [top, top, bottom, bottom],
            [0, .5f - reach, .5f + reach, 1], SKShaderTileMode.Repeat);
        return gradients[(top, bottom, stroke, size, line)] = paint;
    }

    private static SKPaint Make(float stroke, SKColor color) => new()
    {
        IsAntialias = true,
        Color = color,
        Style = stroke > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill,
        StrokeWidth = stroke,
        StrokeJoin = SKStrokeJoin.Round,
    };
}
