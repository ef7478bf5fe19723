namespace Toybox.Desktop.Drawing;

/// <summary>
/// The quality of the 3D graphics. On a computer without a graphics card everything looks the same, but with fewer vertices and pixels.
/// </summary>
/// <param name="MaxWorldScale">The highest resolution of the 3D picture, as a multiple of the window's.</param>
/// <param name="MaxWorldPixels">The highest number of pixels in the 3D picture.</param>
/// <param name="Samples">Above 1, the edges of models in screens are antialiased.</param>
internal sealed record Quality(float MaxWorldScale, int MaxWorldPixels, int Samples, float FigureDetail, float SceneryDetail, float PortraitDetail)
{
    /// <summary>For the 3D world, if the player has enabled antialiasing.</summary>
    public const int SmoothSamples = 4;

    // In a small window the 3D picture is larger than what is shown, so that faces stay clear. It costs no more than in a large window.
    public static readonly Quality Software = new(1.5f, 540 * 960, 1, .34f, .6f, .7f);
    public static readonly Quality Gpu = new(1, int.MaxValue, 4, .7f, 1, 1);

    /// <summary>For pictures that don't need to be rendered fast.</summary>
    public static readonly Quality Best = new(2, int.MaxValue, 1, 1, 1, 1);

    /// <summary>The size of the 3D picture for a window of this size.</summary>
    public (int Width, int Height) WorldSize(int width, int height)
    {
        float scale = Math.Min(MaxWorldScale, MathF.Sqrt(MaxWorldPixels / ((float)width * height)));
        // Scaling by a small factor makes the picture blurry and saves little, so it isn't scaled.
        if (Math.Abs(scale - 1) < .08f) scale = 1;
        return ((int)(width * scale), (int)(height * scale));
    }
}
