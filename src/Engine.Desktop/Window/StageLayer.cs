using SDL;
using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.Desktop;

/// <summary>Connects the game's interface, the <see cref="UiStage"/>, with the window.</summary>
public sealed class StageLayer : IScreenLayer
{
    private const int LeftButton = 1, RightButton = 3;

    // The interface knows touches by the number of the finger. The mouse counts as a single finger.
    private const int Finger = 0;
    private bool isLeftDown;

    public StageLayer() => Stage.Clipboard = new DesktopClipboard();

    private static UiStage Stage => UiStage.Current;

    public bool CoversWorld => Stage.CoversWorld;
    public bool DimsWorld => Stage.DimsWorld;
    public SKRect? Typing => Stage.Focus?.CaretBox;
    public bool IsTypingPassword => Stage.Focus is { IsPassword: true };

    public int Prepare(float scale) => Stage.Prepare(scale);

    public void WarmUp(float scale)
    {
        // Read here, because other threads don't know the current game.
        var cache = PictureCache.Current;
        Task.Run(() => cache.ReservePixels(scale));
    }

    public IReadOnlyList<SKRectI> Paint(SKCanvas canvas, bool isNew) => Stage.Paint(canvas, isNew);

    public void Pointer(PointerAction action, float x, float y, int button)
    {
        // PointerAction.Leave is ignored: if the mouse leaves the window while dragging, it continues to drag.
        var at = new Vector2(x, y);
        if (action == PointerAction.Down && button == LeftButton)
        {
            isLeftDown = true;
            Stage.StartTouch(Finger, at);
        }
        else if (action == PointerAction.Up && button == LeftButton)
        {
            isLeftDown = false;
            Stage.EndTouch(Finger, at);
        }
        else if (action == PointerAction.Up && button == RightButton) Stage.RightClick(at);
        else if (action == PointerAction.Move && isLeftDown) Stage.MoveTouch(Finger, at);
    }

    public void Wheel(float x, float y, float steps) => Stage.Wheel(new(x, y), steps);

    public void Key(string key, bool isDown, bool withControl, bool withShift)
    {
        if (!isDown) return;
        if (key is "Return" or "Keypad Enter") key = nameof(UiKey.Enter);
        // Enum.Parse would also accept the digit keys, as numeric values, so they are excluded.
        if (Enum.IsDefined(typeof(UiKey), key)) Stage.PressKey(Enum.Parse<UiKey>(key), withShift, withControl);
    }

    public void Text(string typed) => Stage.TypeText(typed);
    public void Composing(string text) => Stage.Compose(text);

    private sealed class DesktopClipboard : IClipboard
    {
        public string Text
        {
            get => SDL3.SDL_GetClipboardText() ?? "";
            set => SDL3.SDL_SetClipboardText(value);
        }
    }
}
