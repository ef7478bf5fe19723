namespace Toybox.Desktop.Drawing;

/// <summary>How finely things are drawn. A computer without a graphics card gets the same look with fewer corners and pixels.</summary>
/// <param name="WorldScale">Size of the 3D picture by that of the window.</param>
/// <param name="Samples">More than 1 smooths the edges of models in screens.</param>
internal sealed record Quality(float WorldScale, int Samples, float FigureDetail, float SceneryDetail, float PortraitDetail)
{
    /// <summary>For the world, when the player has asked for smooth edges.</summary>
    public const int SmoothSamples = 4;

    public static readonly Quality Software = new(.75f, 1, .34f, .6f, .7f);
    public static readonly Quality Card = new(1, 4, .7f, 1, 1);

    /// <summary>For pictures that may take their time.</summary>
    public static readonly Quality Print = new(2, 1, 1, 1, 1);
}
