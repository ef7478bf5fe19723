/*
 * Passes the window's painting and input on to the current UiStage, and answers its questions
 * about what the interface shows. It keeps no state of its own: the stage and the root are looked
 * up at each use. The stage learns its size only from a Paint call with isNew set.
 */
using SkiaSharp;
using Toybox.Desktop;
using Toybox.UiKit;

namespace Toybox.Game;

/// <summary>The interface of the running game, as the window sees it.</summary>
internal sealed class StageLayer : IScreenLayer
{
    /// <summary>
    /// Mouse is the touch id shared by press, move and release, so the stage sees them as one
    /// touch; the other two are compared with the button number.
    /// </summary>
    private const int Mouse = 0, LeftButton = 1, RightButton = 3;

    /// <summary>
    /// The lookup is case-sensitive, and a key name that is missing here is ignored by Key.
    /// </summary>
    private static readonly Dictionary<string, UiKey> Keys = new()
    {
        ["Left"] = UiKey.Left, ["Right"] = UiKey.Right, ["Up"] = UiKey.Up, ["Down"] = UiKey.Down, ["Home"] = UiKey.Home, ["End"] = UiKey.End,
        ["Backspace"] = UiKey.Backspace, ["Delete"] = UiKey.Delete, ["Return"] = UiKey.Enter, ["Keypad Enter"] = UiKey.Enter,
        ["Escape"] = UiKey.Escape, ["Tab"] = UiKey.Tab, ["A"] = UiKey.A, ["C"] = UiKey.C, ["V"] = UiKey.V, ["X"] = UiKey.X,
    };

    private static UiStage Stage => UiStage.Current;

    /// <summary>
    /// True only if a backdrop view hides the world completely: one that is still fading in, say at
    /// alpha 0.5, or is scaled doesn't count, nor does a dialog's.
    /// </summary>
    public bool CoversWorld
    {
        get
        {
            var root = UiRoot.Ins;
            for (int i = root.numChildren - 1; i >= 0; i--)
                if (root.GetChildAt(i) is UiComponent { visible: true, alpha: 1, scaleX: 1 } view && view.style.StartsWith("backdrop.", StringComparison.Ordinal)
                    && view.style != "backdrop.dialog" && view.height >= root.height) return true;
            return false;
        }
    }

    /// <summary>
    /// The caret's box, with two opposite corners converted from the input's own coordinates to
    /// global ones; null without a focused input.
    /// </summary>
    public SKRect? Typing
    {
        get
        {
            if (Stage.Focus is not { } input) return null;
            var caret = input.CaretBox;
            var (from, to) = (input.LocalToGlobal(new(caret.Left, caret.Top)), input.LocalToGlobal(new(caret.Right, caret.Bottom)));
            return new(from.X, from.Y, to.X, to.Y);
        }
    }

    public bool Paint(SKCanvas canvas, bool isNew)
    {
        if (isNew) Stage.Resize(canvas.DeviceClipBounds.Width, canvas.DeviceClipBounds.Height);
        // The stage scales by itself, so that it can tell whole pixels.
        canvas.SetMatrix(SKMatrix.Identity);
        // True if the stage reports at least one painted area.
        return Stage.Paint(canvas).Count > 0;
    }

    public void Pointer(PointerAction action, float x, float y, int button)
    {
        var at = new System.Numerics.Vector2(x, y);
        switch (action)
        {
            case PointerAction.Down when button == LeftButton: Stage.TouchBegin(Mouse, at); break;
            case PointerAction.Up when button == LeftButton: Stage.TouchEnd(Mouse, at); break;
            // A right click counts on release; its press matches no case and is dropped.
            case PointerAction.Up when button == RightButton: Stage.RightClick(at); break;
            case PointerAction.Move: Stage.TouchMove(Mouse, at); break;
        }
    }

    public void Wheel(float x, float y, float steps) => Stage.Wheel(new(x, y), steps);

    public void Key(string key, bool isDown, bool withControl, bool withShift)
    {
        // PressKey takes shift before control, the reverse of this method's order, and the
        // compiler wouldn't notice two swapped bools.
        if (isDown && Keys.TryGetValue(key, out var known)) Stage.PressKey(known, withShift, withControl);
    }

    public void Text(string typed) => Stage.TypeText(typed);
}
