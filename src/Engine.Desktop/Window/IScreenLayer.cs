using SkiaSharp;

namespace Toybox.Desktop;

public enum PointerAction { Down, Move, Up, Leave }

/// <summary>
/// The interface in front of the 3D world. Positions are in canvas pixels from the upper left corner. All members are called on the game's
/// thread, in its context.
/// </summary>
public interface IScreenLayer
{
    /// <summary>Nothing of the world can be seen, so it need not be drawn.</summary>
    bool CoversWorld { get; }

    /// <summary>The world is only seen faintly, so it can be drawn coarsely.</summary>
    bool DimsWorld => false;

    /// <summary>Where the player types, if a text field has the focus.</summary>
    SKRect? Typing { get; }

    /// <summary>
    /// Called before each painting. Finds out whether the world is covered, and returns how many elements are new in this frame.
    /// </summary>
    int Prepare(float scale) => 0;

    /// <summary>Called once while the first screen is idle, to prepare things that would slow down a later frame.</summary>
    void WarmUp(float scale) { }

    /// <summary>
    /// Draws the changes since the last call, and returns their rectangles in pixels. The canvas is scaled to canvas pixels and keeps its
    /// content. If isNew is true, after a change of size, everything must be drawn.
    /// </summary>
    IReadOnlyList<SKRectI> Paint(SKCanvas canvas, bool isNew);

    void Pointer(PointerAction action, float x, float y, int button);
    void Wheel(float x, float y, float steps);

    /// <param name="key">The name of the key, such as "Return", "Backspace", "Left", "A".</param>
    void Key(string key, bool isDown, bool withControl, bool withShift);

    void Text(string typed);

    /// <summary>The unfinished text of the input method; empty when it has ended.</summary>
    void Composing(string text);
}
