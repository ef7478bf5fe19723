namespace Toybox.UiKit;

/// <summary>
/// The size, in its own pixels, of the canvas on which every screen is drawn. The canvas is scaled to the window; only its height depends on
/// the window's shape.
/// </summary>
public static class Canvas
{
    public const int Width = 720;
    public const int LowestHeight = 1280;
    public const int HighestHeight = 1660;
}
