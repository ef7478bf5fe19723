using SkiaSharp;

namespace Toybox.UiKit;

// Fades out the content at edges where there is more to scroll to.
public sealed partial class ScrollPane
{
    /// <summary>How far content is still drawn outside the view, so that the outlines of the first row aren't cut.</summary>
    internal const float Overhang = 8;

    /// <summary>
    /// Cached pictures of the background under each fading strip, by the strip's box. The key is a hash of what the background shows: when it
    /// changes, the picture is outdated.
    /// </summary>
    internal readonly Dictionary<SKRect, (int Key, SKImage Picture)> GroundPictures = [];

    internal void ForgetGroundPictures()
    {
        foreach (var (_, picture) in GroundPictures.Values) picture.Dispose();
        GroundPictures.Clear();
    }

    internal List<FadingStrip> FadingStrips()
    {
        var max = MaxScroll;
        float left = -Overhang, top = -Overhang, right = owner.width + Overhang, bottom = owner.height + Overhang;
        float length = FadeLength + Overhang;
        var strips = new List<FadingStrip>();
        // Where at most one pixel is hidden, there is nothing to scroll to.
        if (position.Y > 1) strips.Add(new(new(left, top, right, top + length), new(0, top), new(0, top + length)));
        if (position.Y < max.Y - 1) strips.Add(new(new(left, bottom - length, right, bottom), new(0, bottom), new(0, bottom - length)));
        if (position.X > 1) strips.Add(new(new(left, top, left + length, bottom), new(left, 0), new(left + length, 0)));
        if (position.X < max.X - 1) strips.Add(new(new(right - length, top, right, bottom), new(right, 0), new(right - length, 0)));
        return strips;
    }
}

/// <summary>The strip at an edge in which the content fades, from invisible at the edge to fully visible at the inner side.</summary>
internal readonly record struct FadingStrip(SKRect Box, SKPoint Edge, SKPoint InnerSide)
{
    /// <summary>
    /// Makes what is drawn in this strip more transparent: the content towards the edge or, with isGround, a picture of the background towards
    /// the inner side. That picture is then drawn over the content, which looks the same.
    /// </summary>
    public void Fade(SKCanvas canvas, bool isGround = false)
    {
        using var shader = SKShader.CreateLinearGradient(Edge, InnerSide, [SKColors.Transparent, SKColors.Black], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, BlendMode = isGround ? SKBlendMode.DstOut : SKBlendMode.DstIn };
        // Pixels at the edges are only partly inside the box, so the rectangle is made slightly larger to cover them.
        canvas.DrawRect(SKRect.Inflate(Box, 2, 2), paint);
    }
}
