using SkiaSharp;

namespace Toybox.UiKit;

// Content fades out at edges behind which there is more.
public sealed partial class ScrollPane
{
    /// <summary>So far the content may reach beyond the view, so that the ink and rings of the first row aren't cut.</summary>
    internal const float Overhang = 8;

    internal (bool Left, bool Top, bool Right, bool Bottom) FadingEdges()
    {
        var most = Most;
        return (position.X > 1, position.Y > 1, position.X < most.X - 1, position.Y < most.Y - 1);
    }

    internal void DrawFade(SKCanvas canvas, (bool Left, bool Top, bool Right, bool Bottom) edges)
    {
        float w = owner.width + Overhang, h = owner.height + Overhang, start = -Overhang;
        if (edges.Top) Fade(canvas, new(start, start, w, fade), new(0, start), new(0, fade));
        if (edges.Bottom) Fade(canvas, new(start, h - Overhang - fade, w, h), new(0, h), new(0, h - Overhang - fade));
        if (edges.Left) Fade(canvas, new(start, start, fade, h), new(start, 0), new(fade, 0));
        if (edges.Right) Fade(canvas, new(w - Overhang - fade, start, w, h), new(w, 0), new(w - Overhang - fade, 0));
    }

    private static void Fade(SKCanvas canvas, SKRect box, SKPoint from, SKPoint to)
    {
        using var shader = SKShader.CreateLinearGradient(from, to, [SKColors.Transparent, SKColors.Black], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, BlendMode = SKBlendMode.DstIn };
        canvas.DrawRect(box, paint);
    }
}
