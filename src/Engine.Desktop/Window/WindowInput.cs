using System.Diagnostics;
using System.Text;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Toybox.Desktop;

/// <summary>
/// Passes all input of the player to the interface, in order. Every press and every release is a separate event, so even a very fast click isn't
/// lost.
/// </summary>
internal sealed unsafe class WindowInput(SdlWindow window)
{
    // A time stamp of Stopwatch.
    private long lastPointerEvent;
    private bool isExposed;

    /// <summary>The time since the player last moved the pointer, pressed a button or turned the wheel in this window.</summary>
    public double SecondsSinceLast => Stopwatch.GetElapsedTime(lastPointerEvent).TotalSeconds;

    /// <summary>Sleeps until the time is over or an event arrives. Returns whether an event has arrived, which stays in the queue.</summary>
    public static bool WaitForEvent(TimeSpan longest) => SDL_WaitEventTimeout(null, (int)longest.TotalMilliseconds);

    /// <summary>Whether the desktop has discarded the window's picture since the last call.</summary>
    public bool TakeExposed()
    {
        bool was = isExposed;
        isExposed = false;
        return was;
    }

    /// <summary>Passes on all events since the last call. Returns true when the window should close.</summary>
    /// <param name="frame">The part of the window that shows the game, in pixels.</param>
    /// <param name="scale">Pixels of the window per canvas pixel.</param>
    public bool Deliver(IScreenLayer? layer, SKRectI frame, float scale)
    {
        bool mustClose = false;
        SDL_Event next;
        while (SDL_PollEvent(&next))
        {
            // A copy, because a lambda can't use a variable whose address is taken.
            var e = next;
            bool isPointerEvent = e.Type is >= SDL_EventType.SDL_EVENT_MOUSE_MOTION and <= SDL_EventType.SDL_EVENT_MOUSE_WHEEL;
            if (isPointerEvent) lastPointerEvent = Stopwatch.GetTimestamp();
            if (e.Type == SDL_EventType.SDL_EVENT_QUIT) mustClose = true;
            else if (e.Type is SDL_EventType.SDL_EVENT_WINDOW_EXPOSED or SDL_EventType.SDL_EVENT_WINDOW_RESTORED) isExposed = true;
            else if (layer != null) Guard.Run("input " + e.Type, () => Pass(e, layer, frame, scale));
        }
        if (layer?.Typing is { } field)
        {
            // From canvas pixels to the units in which the operating system measures windows.
            float unitsPerCanvasPixel = scale / window.PixelDensity;
            window.StartTextInput((int)(frame.Left / window.PixelDensity + field.Left * unitsPerCanvasPixel),
                (int)(frame.Top / window.PixelDensity + field.Top * unitsPerCanvasPixel),
                (int)(field.Width * unitsPerCanvasPixel), (int)(field.Height * unitsPerCanvasPixel), layer.IsTypingPassword);
        }
        else window.StopTextInput();
        return mustClose;
    }

    private void Pass(SDL_Event e, IScreenLayer layer, SKRectI frame, float scale)
    {
        (float, float) ToCanvas(float x, float y) =>
            ((x * window.PixelDensity - frame.Left) / scale, (y * window.PixelDensity - frame.Top) / scale);

        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP:
                var (x, y) = ToCanvas(e.button.x, e.button.y);
                var action = e.Type == SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN ? PointerAction.Down : PointerAction.Up;
                layer.Pointer(action, x, y, (int)e.button.Button);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                (x, y) = ToCanvas(e.motion.x, e.motion.y);
                layer.Pointer(PointerAction.Move, x, y, button: 0);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_LEAVE:
                layer.Pointer(PointerAction.Leave, x: 0, y: 0, button: 0);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                (x, y) = ToCanvas(e.wheel.mouse_x, e.wheel.mouse_y);
                layer.Wheel(x, y, e.wheel.y);
                break;
            case SDL_EventType.SDL_EVENT_KEY_DOWN or SDL_EventType.SDL_EVENT_KEY_UP:
                // The GUI key is Command on a Mac, which takes the place of Control there.
                const SDL_Keymod Control = SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_GUI;
                bool isDown = e.Type == SDL_EventType.SDL_EVENT_KEY_DOWN, withControl = (e.key.mod & Control) != 0;
                // Asked before the key is passed on, because Tab moves to another field.
                bool isLetterMissing = isDown && !withControl && layer.IsTypingPassword && !window.IsTextInputOn;
                layer.Key(SDL_GetKeyName(e.key.key) ?? "", isDown, withControl, (e.key.mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0);
                // Without text input, no event brings the letter.
                if (isLetterMissing && LetterOf(e.key) is { Length: > 0 } letter) layer.Text(letter);
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                if (e.text.GetText() is { Length: > 0 } typed) layer.Text(typed);
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                layer.Composing(e.edit.GetText() ?? "");
                break;
        }
    }

    /// <summary>The letter, digit or sign that a key types on the player's keyboard; empty for other keys.</summary>
    private static string LetterOf(SDL_KeyboardEvent key)
    {
        var code = SDL_GetKeyFromScancode(key.scancode, key.mod, key_event: false);
        // The keys of the keypad have no letter as their code, but names like "Keypad 1".
        if (!Rune.IsValid((uint)code)) return SDL_GetKeyName(code) is ['K', 'e', 'y', 'p', 'a', 'd', ' ', var sign] ? sign.ToString() : "";
        var letter = new Rune((uint)code);
        // SDL doesn't know everything that Caps Lock does on X11: Shift types small letters again, and a French é becomes É.
        if ((key.mod & SDL_Keymod.SDL_KMOD_CAPS) != 0)
            letter = (key.mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0 ? Rune.ToLowerInvariant(letter) : Rune.ToUpperInvariant(letter);
        return Rune.IsControl(letter) ? "" : letter.ToString();
    }
}
