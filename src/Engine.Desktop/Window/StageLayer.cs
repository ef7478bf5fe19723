using SDL;
using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.Desktop;

/// <summary>The game's interface as the layer of a window.</summary>
public sealed class StageLayer : IScreenLayer
{
    private const int LeftButton = 1, RightButton = 3;
    private bool isDown;

    public StageLayer() => Stage.Clipboard = new DesktopClipboard();

    private static UiStage Stage => UiStage.Current;

    public bool CoversWorld => Stage.CoversWorld;
    public bool DimsWorld => Stage.DimsWorld;
    public SKRect? Typing => Stage.Focus?.CaretBox;

    public int Prepare(float scale) => Stage.Prepare(scale);

    public void WarmUp(float scale)
    {
        var kept = PictureCache.Current;
        Task.Run(() => kept.ReservePixels(scale));
    }

    public IReadOnlyList<SKRectI> Paint(SKCanvas canvas, bool isNew) => Stage.Paint(canvas, isNew);

    public void Pointer(PointerAction action, float x, float y, int button)
    {
        // The mouse is treated as a single finger. If it leaves the window while dragging, it continues to drag.
        var at = new Vector2(x, y);
        if (action == PointerAction.Down && button == LeftButton)
        {
            isDown = true;
            Stage.StartTouch(0, at);
        }
        else if (action == PointerAction.Up && button == LeftButton)
        {
            isDown = false;
            Stage.EndTouch(0, at);
        }
        else if (action == PointerAction.Up && button == RightButton) Stage.RightClick(at);
        else if (action == PointerAction.Move && isDown) Stage.MoveTouch(0, at);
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
