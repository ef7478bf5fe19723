using SkiaSharp;

namespace Toybox.Desktop;

public enum PointerAction { Down, Move, Up, Leave }

/// <summary>
/// The interface in front of the 3D world. Positions are in canvas pixels from the upper left corner. All members are called on the game's
/// thread, in its context.
/// </summary>
public interface IScreenLayer
{
    /// <summary>Whether the interface hides the whole world, so that the world need not be drawn.</summary>
    bool CoversWorld { get; }

    /// <summary>Whether the world is darkened so much that it can be drawn with fewer pixels.</summary>
    bool DimsWorld => false;

    /// <summary>The position of the text cursor, if a text field has the focus.</summary>
    SKRect? Typing { get; }

    /// <summary>Whether that field is for a password.</summary>
    bool IsTypingPassword => false;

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

    /// <param name="button">1 is the left button, 3 the right one; 0 if no button was pressed or released.</param>
    void Pointer(PointerAction action, float x, float y, int button);

    /// <param name="steps">Above 0 when the wheel is turned away from the player.</param>
    void Wheel(float x, float y, float steps);

    /// <param name="key">The name of the key, such as "Return", "Backspace", "Left", "A".</param>
    void Key(string key, bool isDown, bool withControl, bool withShift);

    /// <summary>The player has typed this text.</summary>
    void Text(string typed);

    /// <summary>The unfinished text of the input method; empty when it has ended.</summary>
    void Composing(string text);
}
