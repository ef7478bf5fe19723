using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Caches the paints for texts, because creating one takes longer than drawing a short text.</summary>
internal sealed class TextPaints
{
    private const int MaxCached = 500;

    private readonly Dictionary<(SKColor Color, float Stroke), SKPaint> plain = [];
    private readonly Dictionary<(SKColor Top, SKColor Bottom, float Stroke, float FontSize, float LineHeight), SKPaint> gradients = [];

    public static TextPaints Current => GameContext.Current.Get<TextPaints>();

    /// <summary>A paint of one colour. The stroke makes the letters heavier by this width.</summary>
    public SKPaint Plain(SKColor color, float stroke)
    {
        if (plain.TryGetValue((color, stroke), out var paint)) return paint;
        if (plain.Count >= MaxCached) plain.Clear();
        return plain[(color, stroke)] = Create(stroke, color);
    }

    /// <summary>A gradient over the height of the letters that starts again on each line.</summary>
    public SKPaint Gradient(SKColor top, SKColor bottom, float stroke, float fontSize, float lineHeight)
    {
        if (gradients.TryGetValue((top, bottom, stroke, fontSize, lineHeight), out var paint)) return paint;
        if (gradients.Count >= MaxCached) gradients.Clear();
        paint = Create(stroke, SKColors.White);
        // The letters are in the middle of the line. Above and below them, the colour doesn't change.
        float halfLetters = Math.Min(fontSize * .48f, lineHeight / 2) / lineHeight;
        paint.Shader = SKShader.CreateLinearGradient(new(0, 0), new(0, lineHeight), [top, top, bottom, bottom],
            [0, .5f - halfLetters, .5f + halfLetters, 1], SKShaderTileMode.Repeat);
        return gradients[(top, bottom, stroke, fontSize, lineHeight)] = paint;
    }

    private static SKPaint Create(float stroke, SKColor color) => new()
    {
        IsAntialias = true,
        Color = color,
        Style = stroke > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill,
        StrokeWidth = stroke,
        StrokeJoin = SKStrokeJoin.Round,
    };
}
