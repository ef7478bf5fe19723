using System.Globalization;

namespace Toybox.UiKit;

/// <summary>The keys that a text field reacts to.</summary>
public enum UiKey { Left, Right, Up, Down, Home, End, Backspace, Delete, Enter, Escape, Tab, A, C, V, X }

/// <summary>The clipboard of the desktop. The window sets it; a game without a window has its own.</summary>
public interface IClipboard
{
    string Text { get; set; }
}

// How keys and touches edit the text.
public sealed partial class UiInput
{
    internal void FocusChanged(bool focused)
    {
        composed = "";
        // A player who returns to a short text usually continues it. A touch moves the caret afterwards.
        if (focused && !_multiline && caret == selectionStart) caret = selectionStart = _text.Length;
        InvalidateLayout();
        (focused ? FocusGained : FocusLost).Raise();
    }

    internal void Type(string typed)
    {
        if (!IsEditable) return;
        composed = "";
        Replace(SelectionFrom, SelectionTo, typed);
    }

    /// <summary>Shows the unfinished text of the input method at the caret. It isn't part of the field's text yet.</summary>
    internal void Compose(string text)
    {
        if (!IsEditable || composed == text) return;
        // It replaces the selection, like every typed text.
        if (text.Length > 0 && caret != selectionStart) Type("");
        composed = text;
        InvalidateLayout();
    }

    internal void Press(UiKey key, bool shift, bool control, IClipboard clipboard)
    {
        // While a text is unfinished, the keys belong to the input method.
        if (composed.Length > 0) return;
        int from = SelectionFrom, to = SelectionTo;
        bool hasSelection = from != to;
        switch (key)
        {
            case UiKey.Left when hasSelection && !shift: MoveCaret(from); break;
            case UiKey.Right when hasSelection && !shift: MoveCaret(to); break;
            case UiKey.Left: MoveCaret(control ? 0 : IndexBefore(caret), keepsSelection: shift); break;
            case UiKey.Right: MoveCaret(control ? _text.Length : IndexAfter(caret), keepsSelection: shift); break;
            case UiKey.Up: MoveCaretByLines(-1, keepsSelection: shift); break;
            case UiKey.Down: MoveCaretByLines(1, keepsSelection: shift); break;
            case UiKey.Home: MoveCaret(0, keepsSelection: shift); break;
            case UiKey.End: MoveCaret(_text.Length, keepsSelection: shift); break;
            case UiKey.Backspace when IsEditable: Replace(hasSelection ? from : IndexBefore(from), to, ""); break;
            case UiKey.Delete when IsEditable: Replace(from, hasSelection ? to : IndexAfter(to), ""); break;
            case UiKey.Enter when _multiline: Type("\n"); break;
            case UiKey.Enter: Submitted.Raise(_text); break;
            case UiKey.Tab: Stage?.FocusBeside(this, backwards: shift); break;
            case UiKey.Escape: Stage?.SetFocus(null); break;
            case UiKey.A when control: SelectRange(0, _text.Length); break;
            case UiKey.C when control && hasSelection && !_password: clipboard.Text = SelectedText; break;
            case UiKey.X when control && hasSelection && !_password && IsEditable:
                clipboard.Text = SelectedText;
                Replace(from, to, "");
                break;
            case UiKey.V when control: Type(clipboard.Text); break;
        }
    }

    /// <summary>Moves the caret to an index in the text. With keepsSelection, the text that it passes is selected.</summary>
    private void MoveCaret(int index, bool keepsSelection = false)
    {
        caret = index;
        if (!keepsSelection) selectionStart = index;
        CaretMoved();
    }

    private void MoveCaretByLines(int lines, bool keepsSelection)
    {
        var caretBox = Block.CaretAt(caret);
        MoveCaret(Block.IndexAt(new(caretBox.Left, caretBox.MidY + lines * caretBox.Height)), keepsSelection);
    }

    private void Replace(int from, int to, string typed)
    {
        string oldText = _text;
        string head = _text[..from], tail = _text[to..];
        typed = RemoveInvalidCharacters(typed);
        if (MaxLength > 0) typed = Cut(typed, Math.Max(0, MaxLength - Length(head) - Length(tail)));
        _text = head + typed + tail;
        caret = selectionStart = from + typed.Length;
        InvalidateLayout();
        if (_text != oldText) TextEdited.Raise(_text);
    }

    private string LimitLength(string value) => MaxLength > 0 ? Cut(value, MaxLength) : value;

    private string RemoveInvalidCharacters(string typed)
    {
        typed = typed.Replace("\r\n", "\n").Replace('\r', '\n');
        if (!_multiline) typed = typed.Replace('\n', ' ');
        return string.Concat(typed.Where(c => (c == '\n' || !char.IsControl(c)) && (!OnlyDigits || char.IsAsciiDigit(c))));
    }

    // A character is what a player sees as one. An emoji, for example, consists of several chars of the string.
    private static int Length(string text) => new StringInfo(text).LengthInTextElements;

    private static string Cut(string text, int length)
    {
        if (Length(text) <= length) return text;
        return length <= 0 ? "" : new StringInfo(text).SubstringByTextElements(0, length);
    }

    /// <summary>The index of the next character after the one at this index.</summary>
    private int IndexAfter(int index) => index >= _text.Length ? index : index + StringInfo.GetNextTextElementLength(_text, index);

    /// <summary>The index of the character before this index. It must be counted from the start, as characters have different lengths.</summary>
    private int IndexBefore(int index)
    {
        int before = 0;
        for (int next = 0; next < index; next = IndexAfter(next)) before = next;
        return before;
    }

    private void PlaceCaret(UiEventArgs args)
    {
        args.FollowTouch();
        // Without this, dragging would scroll the list around the field instead of selecting text.
        args.SkipDefaultAction();
        TakeFocus();
        MoveCaret(IndexAt(args));
    }

    private void ExtendSelection(UiEventArgs args)
    {
        if (HasFocus && args.Touch is { IsDown: true }) MoveCaret(IndexAt(args), keepsSelection: true);
    }

    /// <summary>The index in the text under the finger.</summary>
    private int IndexAt(UiEventArgs args)
    {
        var finger = FromCanvas(args.Position);
        return Math.Min(_text.Length, Block.IndexAt(new(finger.X - TextOrigin.X, finger.Y - TextOrigin.Y)));
    }
}
