using SkiaSharp;

namespace Toybox.Desktop;

public enum PointerAction { Down, Move, Up, Leave }

/// <summary>
/// What lies over the 3D world: the interface. Places are canvas pixels from the upper left corner. All is called on the
/// game's thread, inside its context.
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

    /// <summary>Called once, while the first screen stands still: time to prepare what would make a later frame slow.</summary>
    void WarmUp(float scale) { }

    /// <summary>Draws what has changed since the last time, and gives its rectangles in pixels. The canvas keeps its picture; it is
    /// scaled to canvas pixels and new (all of it must be drawn) after a change of size.</summary>
    IReadOnlyList<SKRectI> Paint(SKCanvas canvas, bool isNew);

    void Pointer(PointerAction action, float x, float y, int button);
    void Wheel(float x, float y, float steps);

    /// <param name="key">Its name, like "Return", "Backspace", "Left", "A".</param>
    void Key(string key, bool isDown, bool withControl, bool withShift);

    void Text(string typed);

    /// <summary>What the input method has so far; empty when it has ended.</summary>
    void Composing(string text);
}
