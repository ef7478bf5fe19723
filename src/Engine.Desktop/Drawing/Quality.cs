namespace Toybox.Desktop.Drawing;

/// <summary>How finely things are drawn. A computer without a graphics card gets the same look with fewer corners and pixels.</summary>
/// <param name="MaxWorldScale">The resolution of the 3D picture, as a multiple of the window's.</param>
/// <param name="MaxWorldPixels">Limits the resolution of the 3D picture besides.</param>
/// <param name="Samples">More than 1 smooths the edges of models in screens.</param>
internal sealed record Quality(float MaxWorldScale, int MaxWorldPixels, int Samples, float FigureDetail, float SceneryDetail, float PortraitDetail)
{
    /// <summary>For the world, when the player has asked for smooth edges.</summary>
    public const int SmoothSamples = 4;

    // In a small window the 3D picture has more pixels than are shown. They cost no more than those of a large one, and faces stay clear.
    public static readonly Quality Software = new(1.5f, 540 * 960, 1, .34f, .6f, .7f);
    public static readonly Quality Gpu = new(1, int.MaxValue, 4, .7f, 1, 1);

    /// <summary>For pictures that may take their time.</summary>
    public static readonly Quality Best = new(2, int.MaxValue, 1, 1, 1, 1);

    /// <summary>The size of the 3D picture that is shown in so many pixels.</summary>
    public (int Width, int Height) WorldSize(int width, int height)
    {
        float scale = Math.Min(MaxWorldScale, MathF.Sqrt(MaxWorldPixels / ((float)width * height)));
        // Scaling by a little blurs more than it saves.
        if (Math.Abs(scale - 1) < .08f) scale = 1;
        return ((int)(width * scale), (int)(height * scale));
    }
}
