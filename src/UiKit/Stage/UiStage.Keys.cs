using SkiaSharp;

namespace Toybox.UiKit;

// Keyboard input, and dragging objects from one element to another.
public sealed partial class UiStage
{
    /// <summary>The object that the player is dragging, and the picture that represents it under the finger.</summary>
    private (UiLoader Picture, object? Data)? dragged;

    /// <summary>The text field that receives what the player types.</summary>
    public UiInput? Focus { get; private set; }

    public IClipboard Clipboard { get; set; } = new OwnClipboard();

    public void SetFocus(UiInput? input)
    {
        if (Focus == input) return;
        var oldFocus = Focus;
        Focus = input;
        oldFocus?.FocusChanged(focused: false);
        input?.FocusChanged(focused: true);
    }

    /// <summary>Inserts finished text from the keyboard or the input method.</summary>
    public void TypeText(string text) => Focus?.Type(text);

    /// <summary>Shows the unfinished text of the input method; an empty text ends it.</summary>
    public void Compose(string text) => Focus?.Compose(text);

    public void PressKey(UiKey key, bool shift = false, bool control = false) => Focus?.Press(key, shift, control, Clipboard);

    /// <summary>Moves the focus to the next or the previous text field in the same view, and selects its text.</summary>
    internal void FocusBeside(UiInput field, bool backwards)
    {
        UiObject view = field;
        while (view.Parent is { } parent && parent != Root) view = parent;
        var fields = FieldsIn(view).ToList();
        if (fields.Count == 0) return;
        // Adding the count keeps the index positive.
        int nextIndex = (fields.IndexOf(field) + (backwards ? -1 : 1) + fields.Count) % fields.Count;
        var next = fields[nextIndex];
        if (next == field) return;
        SetFocus(next);
        next.SelectRange(0, next.text.Length);
    }

    private static IEnumerable<UiInput> FieldsIn(UiObject element) => element switch
    {
        { IsShown: false } or { touchable: false } => [],
        UiInput { IsEditable: true } field => [field],
        UiComponent component => component._children.SelectMany(FieldsIn),
        _ => [],
    };

    /// <summary>
    /// Starts dragging an object, shown as a picture under the finger. The element on which it is dropped raises
    /// <see cref="UiObject.ItemDropped"/> with the object.
    /// </summary>
    public void StartDrag(string icon, object? data, float size = 100)
    {
        var picture = new UiLoader { Url = icon, touchable = false, DrawOrder = int.MaxValue };
        picture.SetSize(size, size);
        picture.Position = LastTouchPosition - picture.Size / 2;
        Root.AddChild(picture);
        Root.TouchMoved.Add(FollowFinger);
        dragged = (picture, data);
    }

    private void FollowFinger()
    {
        if (dragged?.Picture is { } picture) picture.Position = LastTouchPosition - picture.Size / 2;
    }

    private void Drop(Touch touch)
    {
        if (dragged == null) return;
        var (picture, data) = dragged.Value;
        dragged = null;
        Root.TouchMoved.Remove(FollowFinger);
        picture.Dispose();
        var args = touch.ToEventArgs();
        args.Data = data;
        Bubble(UiObject.EventKind.Drop, HitTest(touch.Position), args);
    }

    private sealed class OwnClipboard : IClipboard
    {
        public string Text { get; set; } = "";
    }
}
