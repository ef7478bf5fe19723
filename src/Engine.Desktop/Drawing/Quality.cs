namespace Toybox.Desktop.Drawing;

/// <summary>
/// The quality of the 3D graphics. On a computer without a graphics card everything looks the same, but with fewer vertices and pixels.
/// </summary>
/// <param name="MaxWorldScale">The highest resolution of the 3D picture, as a multiple of the window's.</param>
/// <param name="MaxWorldPixels">The highest number of pixels in the 3D picture.</param>
/// <param name="Samples">Samples per pixel for the models in screens. Above 1, their edges are antialiased.</param>
/// <param name="FigureDetail">The share of their vertices that figures in the world have; 1 for all.</param>
/// <param name="SceneryDetail">The same for the world around the figures.</param>
/// <param name="PortraitDetail">The same for the models in screens.</param>
internal sealed record Quality(float MaxWorldScale, int MaxWorldPixels, int Samples, float FigureDetail, float SceneryDetail, float PortraitDetail)
{
    /// <summary>Samples per pixel for the 3D world, if the player has enabled antialiasing.</summary>
    public const int SmoothSamples = 4;

    // In a small window the 3D picture is larger than what is shown, so that faces stay clear. It costs no more than in a large window.
    public static readonly Quality Software = new(MaxWorldScale: 1.5f, MaxWorldPixels: 540 * 960, Samples: 1,
        FigureDetail: .34f, SceneryDetail: .6f, PortraitDetail: .7f);
    public static readonly Quality Gpu = new(MaxWorldScale: 1, MaxWorldPixels: int.MaxValue, Samples: 4,
        FigureDetail: .7f, SceneryDetail: 1, PortraitDetail: 1);

    /// <summary>For pictures that don't need to be rendered fast. The double resolution already smooths the edges, so one sample is enough.</summary>
    public static readonly Quality Best = new(MaxWorldScale: 2, MaxWorldPixels: int.MaxValue, Samples: 1,
        FigureDetail: 1, SceneryDetail: 1, PortraitDetail: 1);

    /// <summary>The size of the 3D picture for a window of this size.</summary>
    public (int Width, int Height) WorldSize(int width, int height)
    {
        float scale = Math.Min(MaxWorldScale, MathF.Sqrt(MaxWorldPixels / ((float)width * height)));
        // Scaling by a small factor makes the picture blurry and saves little, so it isn't scaled.
        if (Math.Abs(scale - 1) < .08f) scale = 1;
        return ((int)(width * scale), (int)(height * scale));
    }
}
