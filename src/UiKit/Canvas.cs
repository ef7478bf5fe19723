namespace Toybox.UiKit;

/// <summary>The measures of the canvas on which every screen is drawn, whatever the size of the window.</summary>
public static class Canvas
{
    public const int Width = 720;
    public const int LowestHeight = 1280;
    public const int HighestHeight = 1660;
}
