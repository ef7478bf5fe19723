using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Turns a picture into greys with a touch of violet, for what is locked or switched off.</summary>
public static class Greyscale
{
    public static readonly SKColorFilter Filter = SKColorFilter.CreateColorMatrix(
    [
        .25f, .5f, .12f, 0, .10f,
        .25f, .5f, .12f, 0, .09f,
        .25f, .5f, .12f, 0, .13f,
        0, 0, 0, 1, 0,
    ]);
}
