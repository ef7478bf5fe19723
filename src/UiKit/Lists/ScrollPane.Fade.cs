using SkiaSharp;

namespace Toybox.UiKit;

// Content fades out at edges behind which there is more.
public sealed partial class ScrollPane
{
    internal (bool Left, bool Top, bool Right, bool Bottom) FadingEdges()
    {
        var most = Most;
        return (position.X > 1, position.Y > 1, position.X < most.X - 1, position.Y < most.Y - 1);
    }

    internal void DrawFade(SKCanvas canvas, (bool Left, bool Top, bool Right, bool Bottom) edges)
    {
        float w = owner.width, h = owner.height;
        if (edges.Top) Fade(canvas, new(0, 0, w, fade), default, new(0, fade));
        if (edges.Bottom) Fade(canvas, new(0, h - fade, w, h), new(0, h), new(0, h - fade));
        if (edges.Left) Fade(canvas, new(0, 0, fade, h), default, new(fade, 0));
        if (edges.Right) Fade(canvas, new(w - fade, 0, w, h), new(w, 0), new(w - fade, 0));
    }

    private static void Fade(SKCanvas canvas, SKRect box, SKPoint from, SKPoint to)
    {
        using var shader = SKShader.CreateLinearGradient(from, to, [SKColors.Transparent, SKColors.Black], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, BlendMode = SKBlendMode.DstIn };
        canvas.DrawRect(box, paint);
    }
}
