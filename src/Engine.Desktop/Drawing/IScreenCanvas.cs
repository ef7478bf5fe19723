using SkiaSharp;
using Toybox.Desktop.Gl;

namespace Toybox.Desktop.Drawing;

/// <summary>Draws what has changed, and returns those rectangles. After a change of size the canvas is new and empty.</summary>
internal delegate IReadOnlyList<SKRectI> Painter(SKCanvas canvas, bool isNew);

/// <summary>Where the 2D library draws the interface. The picture stays from frame to frame, so only changes are painted.</summary>
internal interface IScreenCanvas : IDisposable
{
    /// <summary>The drawn picture, with the top row first; null before the first drawing.</summary>
    RenderTarget? Target { get; }

    /// <summary>False when nothing was painted.</summary>
    bool Paint(int width, int height, Painter paint);

    /// <summary>Draws a picture that doesn't change into a separate target, with the lowest row first, like pictures of the world.</summary>
    RenderTarget DrawOnce(int width, int height, Action<SKCanvas> paint);

    /// <summary>Turns a finished target into an image of the 2D library, and disposes the target.</summary>
    SKImage ToImage(RenderTarget drawn);

    /// <summary>The upper left part of a target that changes in every frame. The image is valid until the next call.</summary>
    SKImage ToTemporaryImage(RenderTarget drawn, SKSizeI part);

    /// <summary>Does one piece of preparation that would otherwise slow down a later frame. Called once per frame.</summary>
    void WarmUp() { }

    /// <summary>Frees cached textures that haven't been used for the given time.</summary>
    void FreeUnused(TimeSpan unused) { }

    /// <summary>Forgets everything that the graphics card has drawn.</summary>
    void Forget() { }
}
