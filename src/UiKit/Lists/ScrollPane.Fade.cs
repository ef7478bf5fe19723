using SkiaSharp;

namespace Toybox.UiKit;

// Fades out the content at edges where there is more to scroll to.
public sealed partial class ScrollPane
{
    /// <summary>How far the content may reach beyond the view, so that the ink and rings of the first row aren't cut.</summary>
    internal const float Overhang = 8;

    /// <summary>
    /// Cached pictures of the background under each edge, by the edge's position. They are valid while the background doesn't change.
    /// </summary>
    internal readonly Dictionary<SKRect, (int Key, SKImage Picture)> GroundPictures = [];

    internal void ForgetGround()
    {
        foreach (var (_, picture) in GroundPictures.Values) picture.Dispose();
        GroundPictures.Clear();
    }

    internal List<FadingStrip> FadingStrips()
    {
        var most = MaxScroll;
        float w = owner.width + Overhang, h = owner.height + Overhang, start = -Overhang, wide = FadeLength + Overhang;
        var strips = new List<FadingStrip>();
        if (position.Y > 1) strips.Add(new(new(start, start, w, start + wide), new(0, start), new(0, start + wide)));
        if (position.Y < most.Y - 1) strips.Add(new(new(start, h - wide, w, h), new(0, h), new(0, h - wide)));
        if (position.X > 1) strips.Add(new(new(start, start, start + wide, h), new(start, 0), new(start + wide, 0)));
        if (position.X < most.X - 1) strips.Add(new(new(w - wide, start, w, h), new(w, 0), new(w - wide, 0)));
        return strips;
    }
}

/// <summary>The strip at an edge where the content fades: invisible at Nothing, fully visible at All.</summary>
internal readonly record struct FadingStrip(SKRect Box, SKPoint Nothing, SKPoint All)
{
    /// <summary>Makes the content drawn in this strip more transparent towards the edge. For the background it is the other way round.</summary>
    public void Fade(SKCanvas canvas, bool isGround = false)
    {
        using var shader = SKShader.CreateLinearGradient(Nothing, All, [SKColors.Transparent, SKColors.Black], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, BlendMode = isGround ? SKBlendMode.DstOut : SKBlendMode.DstIn };
        // Pixels at the edges are only partly inside the box, so the rectangle is made slightly larger to cover them.
        canvas.DrawRect(SKRect.Inflate(Box, 2, 2), paint);
    }
}
