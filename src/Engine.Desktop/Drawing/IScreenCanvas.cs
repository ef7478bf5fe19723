using SkiaSharp;
using Toybox.Desktop.Gl;

namespace Toybox.Desktop.Drawing;

/// <summary>Paints what has changed, and gives the rectangles of it. After a change of size the canvas is new.</summary>
internal delegate IReadOnlyList<SKRectI> Painter(SKCanvas canvas, bool isNew);

/// <summary>Where the 2D library draws the interface. The picture stays from frame to frame, so only changes are painted.</summary>
internal interface IScreenCanvas : IDisposable
{
    /// <summary>What has been painted, with the top row first; null before the first time.</summary>
    RenderTarget? Target { get; }

    /// <summary>False when nothing was painted.</summary>
    bool Paint(int width, int height, Painter paint);

    /// <summary>Draws something that stays as it is into a target of its own.</summary>
    RenderTarget DrawOnce(int width, int height, Action<SKCanvas> paint);

    /// <summary>Turns a finished target into an image of the 2D library, and disposes the target.</summary>
    SKImage ToImage(RenderTarget drawn);

    /// <summary>The upper left part of a target that changes in every frame. The image is valid until the next call.</summary>
    SKImage ToTemporaryImage(RenderTarget drawn, SKSizeI part);

    /// <summary>Prepares one thing that would otherwise make a later frame slow. Called once in each frame.</summary>
    void WarmUp() { }

    /// <summary>Frees cached textures that haven't been used for so long.</summary>
    void FreeUnused(TimeSpan unused) { }
}
