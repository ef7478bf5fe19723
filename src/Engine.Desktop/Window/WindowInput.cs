using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Toybox.Desktop;

/// <summary>
/// Brings the interface everything that the player does, in order. Every press and every release is an event of its own,
/// so no click is too quick.
/// </summary>
internal sealed unsafe class WindowInput(SdlWindow window)
{
    private const int Mouse = 0;

    private static readonly Dictionary<SDL_Keycode, UiKey> Keys = new()
    {
        [SDL_Keycode.SDLK_LEFT] = UiKey.Left, [SDL_Keycode.SDLK_RIGHT] = UiKey.Right, [SDL_Keycode.SDLK_UP] = UiKey.Up, [SDL_Keycode.SDLK_DOWN] = UiKey.Down,
        [SDL_Keycode.SDLK_HOME] = UiKey.Home, [SDL_Keycode.SDLK_END] = UiKey.End, [SDL_Keycode.SDLK_BACKSPACE] = UiKey.Backspace, [SDL_Keycode.SDLK_DELETE] = UiKey.Delete,
        [SDL_Keycode.SDLK_RETURN] = UiKey.Enter, [SDL_Keycode.SDLK_KP_ENTER] = UiKey.Enter, [SDL_Keycode.SDLK_ESCAPE] = UiKey.Escape, [SDL_Keycode.SDLK_TAB] = UiKey.Tab,
        [SDL_Keycode.SDLK_A] = UiKey.A, [SDL_Keycode.SDLK_C] = UiKey.C, [SDL_Keycode.SDLK_V] = UiKey.V, [SDL_Keycode.SDLK_X] = UiKey.X,
    };

    /// <summary>True when the window shall close.</summary>
    public bool Deliver(UiStage stage)
    {
        bool close = false;
        SDL_Event next;
        while (SDL_PollEvent(&next))
        {
            var e = next;
            if (e.Type == SDL_EventType.SDL_EVENT_QUIT) close = true;
            else Guard.Run("input " + e.Type, () => Pass(e, stage));
        }
        FollowCaret(stage);
        return close;
    }

    private void Pass(SDL_Event e, UiStage stage)
    {
        Vector2 At(float x, float y) => stage.ToCanvas(new Vector2(x, y) * window.PixelDensity);
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when e.button.Button == SDLButton.SDL_BUTTON_LEFT:
                // Outside the window the button is followed too, so that a drag ends where it is let go.
                SDL_CaptureMouse(true);
                stage.TouchBegin(Mouse, At(e.button.x, e.button.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when e.button.Button == SDLButton.SDL_BUTTON_LEFT:
                SDL_CaptureMouse(false);
                stage.TouchEnd(Mouse, At(e.button.x, e.button.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when e.button.Button == SDLButton.SDL_BUTTON_RIGHT:
                stage.RightClick(At(e.button.x, e.button.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                stage.TouchMove(Mouse, At(e.motion.x, e.motion.y));
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                stage.TouchCancel(Mouse);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                stage.Wheel(At(e.wheel.mouse_x, e.wheel.mouse_y), e.wheel.y);
                break;
            case SDL_EventType.SDL_EVENT_KEY_DOWN when Keys.TryGetValue(e.key.key, out var key):
                const SDL_Keymod Control = SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_GUI;
                stage.PressKey(key, (e.key.mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0, (e.key.mod & Control) != 0);
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                stage.TypeText(e.text.GetText() ?? "");
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                stage.Compose(e.edit.GetText() ?? "");
                break;
        }
    }

    // The candidates of the input method open beside the caret.
    private void FollowCaret(UiStage stage)
    {
        if (stage.Focus is not { } field)
        {
            window.StopTyping();
            return;
        }
        var caret = field.CaretBox;
        float units = stage.Scale / window.PixelDensity;
        var corner = (new Vector2(caret.Left, caret.Top) * stage.Scale + stage.Offset) / window.PixelDensity;
        window.TypeAt((int)corner.X, (int)corner.Y, Math.Max(1, (int)(caret.Width * units)), (int)(caret.Height * units));
    }
}

/// <summary>The clipboard of the desktop.</summary>
internal sealed class DesktopClipboard : IClipboard
{
    public string Text
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }
}
