using System.Diagnostics;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Toybox.Desktop;

/// <summary>
/// Passes all input of the player to the interface, in order. Every press and every release is a separate event, so no click is too fast.
/// </summary>
internal sealed unsafe class WindowInput(SdlWindow window)
{
    private long lastAt;
    private bool isExposed;

    /// <summary>Since the player last did something with the pointer in this window.</summary>
    public double SecondsSinceLast => Stopwatch.GetElapsedTime(lastAt).TotalSeconds;

    /// <summary>Sleeps until the time is over or an event arrives for a window; returns true in the second case.</summary>
    public static bool WaitForEvent(TimeSpan longest) => SDL_WaitEventTimeout(null, (int)longest.TotalMilliseconds);

    /// <summary>Whether the desktop has discarded the window's picture since the last call.</summary>
    public bool TakeExposed()
    {
        bool was = isExposed;
        isExposed = false;
        return was;
    }

    /// <summary>Returns true when the window should close.</summary>
    public bool Deliver(IScreenLayer? layer, SKRectI frame, float scale)
    {
        bool close = false;
        SDL_Event next;
        while (SDL_PollEvent(&next))
        {
            var e = next;
            if (e.Type is >= SDL_EventType.SDL_EVENT_MOUSE_MOTION and <= SDL_EventType.SDL_EVENT_MOUSE_WHEEL) lastAt = Stopwatch.GetTimestamp();
            if (e.Type == SDL_EventType.SDL_EVENT_QUIT) close = true;
            else if (e.Type is SDL_EventType.SDL_EVENT_WINDOW_EXPOSED or SDL_EventType.SDL_EVENT_WINDOW_RESTORED) isExposed = true;
            else if (layer != null) Guard.Run("input " + e.Type, () => Pass(e, layer, frame, scale));
        }
        if (layer?.Typing is { } field)
        {
            float units = scale / window.PixelDensity;
            window.StartTextInput((int)(frame.Left / window.PixelDensity + field.Left * units),
                (int)(frame.Top / window.PixelDensity + field.Top * units),
                (int)(field.Width * units), (int)(field.Height * units));
        }
        else window.StopTextInput();
        return close;
    }

    private void Pass(SDL_Event e, IScreenLayer layer, SKRectI frame, float scale)
    {
        (float, float) At(float x, float y) => ((x * window.PixelDensity - frame.Left) / scale, (y * window.PixelDensity - frame.Top) / scale);
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP:
                var (x, y) = At(e.button.x, e.button.y);
                layer.Pointer(e.Type == SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN ? PointerAction.Down : PointerAction.Up, x, y,
                    (int)e.button.Button);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                (x, y) = At(e.motion.x, e.motion.y);
                layer.Pointer(PointerAction.Move, x, y, 0);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_LEAVE:
                layer.Pointer(PointerAction.Leave, 0, 0, 0);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                (x, y) = At(e.wheel.mouse_x, e.wheel.mouse_y);
                layer.Wheel(x, y, e.wheel.y);
                break;
            case SDL_EventType.SDL_EVENT_KEY_DOWN or SDL_EventType.SDL_EVENT_KEY_UP:
                const SDL_Keymod Control = SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_GUI;
                layer.Key(SDL_GetKeyName(e.key.key) ?? "", e.Type == SDL_EventType.SDL_EVENT_KEY_DOWN,
                    (e.key.mod & Control) != 0, (e.key.mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0);
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                if (e.text.GetText() is { Length: > 0 } typed) layer.Text(typed);
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                layer.Composing(e.edit.GetText() ?? "");
                break;
        }
    }
}
