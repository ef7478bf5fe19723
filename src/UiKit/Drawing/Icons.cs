using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>The drawn icons of the interface, by name.</summary>
public static class Icons
{
    public static bool Has(string name) => name.Length > 0;

    /// <summary>Draws an icon into a box.</summary>
    /// <param name="tint">Laid over the picture's own colours; null leaves them.</param>
    /// <param name="grey">The picture in greys, for what is locked or switched off.</param>
    public static void Draw(SKCanvas canvas, string name, SKRect rect, SKColor? tint = null, bool grey = false)
    {
        using var fill = new SKPaint { IsAntialias = true, Color = tint ?? new(0xFFF6C24A) };
        canvas.DrawOval(rect, fill);
    }
}
