using SkiaSharp;

namespace Toybox.UiKit;

// Content fades out at edges behind which there is more.
public sealed partial class ScrollPane
{
    /// <summary>How far the content may reach beyond the view, so that the ink and rings of the first row aren't cut.</summary>
    internal const float Overhang = 8;

    /// <summary>The ground under each edge, by the edge's place, kept as long as nothing changes there.</summary>
    internal readonly Dictionary<SKRect, (int Key, SKImage Picture)> GroundPictures = [];

    internal void ForgetGround()
    {
        foreach (var (_, picture) in GroundPictures.Values) picture.Dispose();
        GroundPictures.Clear();
    }

    internal List<FadingStrip> FadingStrips()
    {
        var most = Most;
        float w = owner.width + Overhang, h = owner.height + Overhang, start = -Overhang, wide = FadeLength + Overhang;
        var strips = new List<FadingStrip>();
        if (position.Y > 1) strips.Add(new(new(start, start, w, start + wide), new(0, start), new(0, start + wide)));
        if (position.Y < most.Y - 1) strips.Add(new(new(start, h - wide, w, h), new(0, h), new(0, h - wide)));
        if (position.X > 1) strips.Add(new(new(start, start, start + wide, h), new(start, 0), new(start + wide, 0)));
        if (position.X < most.X - 1) strips.Add(new(new(w - wide, start, w, h), new(w, 0), new(w - wide, 0)));
        return strips;
    }
}

/// <summary>An edge of a scrolled content: nothing is seen at one end, all at the other.</summary>
internal readonly record struct FadingStrip(SKRect Box, SKPoint Nothing, SKPoint All)
{
    /// <summary>Makes what has been drawn here see-through towards the edge; the other way round for the ground below.</summary>
    public void Fade(SKCanvas canvas, bool isGround = false)
    {
        using var shader = SKShader.CreateLinearGradient(Nothing, All, [SKColors.Transparent, SKColors.Black], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, BlendMode = isGround ? SKBlendMode.DstOut : SKBlendMode.DstIn };
        // The pixels at the edges lie only partly in the box; one more row on each side covers them whole.
        canvas.DrawRect(SKRect.Inflate(Box, 2, 2), paint);
    }
}
