using SkiaSharp;

namespace Toybox.UiKit;

// Keyboard input, and dragging objects from one element to another.
public sealed partial class UiStage
{
    private (UiLoader Picture, object? Data)? dragged;

    /// <summary>The field that gets what is typed.</summary>
    public UiInput? Focus { get; private set; }

    public IClipboard Clipboard { get; set; } = new OwnClipboard();

    public void SetFocus(UiInput? input)
    {
        if (Focus == input) return;
        var before = Focus;
        Focus = input;
        before?.FocusChanged(false);
        input?.FocusChanged(true);
    }

    /// <summary>Finished text from the keyboard or the input method.</summary>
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
        var next = fields[(fields.IndexOf(field) + fields.Count + (backwards ? -1 : 1)) % fields.Count];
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

    /// <summary>Starts dragging a picture with the finger. The element where it is dropped gets the event ItemDropped with the data.</summary>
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
        if (dragged is { } thing) thing.Picture.Position = LastTouchPosition - thing.Picture.Size / 2;
    }

    private void Drop(Touch touch)
    {
        if (dragged is not { } thing) return;
        dragged = null;
        Root.TouchMoved.Remove(FollowFinger);
        thing.Picture.Dispose();
        var context = touch.ToEventArgs();
        context.Data = thing.Data;
        Bubble(UiObject.EventKind.Drop, HitTest(touch.Position), context);
    }

    private sealed class OwnClipboard : IClipboard
    {
        public string Text { get; set; } = "";
    }
}
