using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Turns an image grey with a touch of violet, for locked or disabled elements.</summary>
public static class Greyscale
{
    public static readonly SKColorFilter Filter = SKColorFilter.CreateColorMatrix(
    [
        // The new red, green, blue and alpha, each from the old red, green, blue and alpha and a constant.
        .25f, .5f, .12f, 0, .10f,
        .25f, .5f, .12f, 0, .09f,
        .25f, .5f, .12f, 0, .13f,
        0, 0, 0, 1, 0,
    ]);
}
