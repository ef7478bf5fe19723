using SkiaSharp;
using Toybox.Desktop.Gl;

namespace Toybox.Desktop.Drawing;

/// <summary>Paints what has changed, and gives the rectangles of it. After a change of size the canvas is new.</summary>
internal delegate IReadOnlyList<SKRectI> Painter(SKCanvas canvas, bool isNew);

/// <summary>Where the 2D library draws: a picture that stays from frame to frame.</summary>
internal interface IScreenCanvas : IDisposable
{
    /// <summary>With its top row first; null before anything was painted.</summary>
    Picture? Painted { get; }

    /// <summary>False when nothing was painted.</summary>
    bool Paint(int width, int height, Painter paint);

    /// <summary>A picture that is drawn once.</summary>
    Picture Draw(int width, int height, Action<SKCanvas> paint);

    /// <summary>Makes a finished picture an image of the 2D library, to which it belongs from now on.</summary>
    SKImage Adopt(Picture drawn);

    /// <summary>The upper left part of a picture that changes in every frame. The image is good until the next is borrowed.</summary>
    SKImage Borrow(Picture drawn, SKSizeI part);

    /// <summary>Does a little of what would otherwise hold up a later frame.</summary>
    void Rehearse() { }

    /// <summary>Frees what hasn't been used for so long.</summary>
    void Tidy(TimeSpan unused) { }
}
