using System.Globalization;

namespace Toybox.UiKit;

/// <summary>The keys that a text field reacts to.</summary>
public enum UiKey { Left, Right, Up, Down, Home, End, Backspace, Delete, Enter, Escape, Tab, A, C, V, X }

/// <summary>The clipboard of the desktop. The window sets it; a headless game has one of its own.</summary>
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
        if (focused && !_multiline && caret == mark) caret = mark = _text.Length;
        InvalidateLayout();
        (focused ? FocusGained : FocusLost).Raise();
    }

    internal void Type(string typed)
    {
        if (!IsEditable) return;
        composed = "";
        Replace(Math.Min(caret, mark), Math.Max(caret, mark), typed);
    }

    /// <summary>Shows the unfinished text of the input method at the caret. It isn't part of the field's text yet.</summary>
    internal void Compose(string text)
    {
        if (!IsEditable || composed == text) return;
        if (text.Length > 0 && caret != mark) Type("");
        composed = text;
        InvalidateLayout();
    }

    internal void Press(UiKey key, bool shift, bool control, IClipboard clipboard)
    {
        if (composed.Length > 0) return;
        int low = Math.Min(caret, mark), high = Math.Max(caret, mark);
        switch (key)
        {
            case UiKey.Left: Go(low != high && !shift ? low : control ? 0 : Before(caret), shift); break;
            case UiKey.Right: Go(low != high && !shift ? high : control ? _text.Length : After(caret), shift); break;
            case UiKey.Up: GoLine(-1, shift); break;
            case UiKey.Down: GoLine(1, shift); break;
            case UiKey.Home: Go(0, shift); break;
            case UiKey.End: Go(_text.Length, shift); break;
            case UiKey.Backspace when IsEditable: Replace(low == high ? Before(low) : low, high, ""); break;
            case UiKey.Delete when IsEditable: Replace(low, low == high ? After(high) : high, ""); break;
            case UiKey.Enter when _multiline: Type("\n"); break;
            case UiKey.Enter: Submitted.Raise(_text); break;
            case UiKey.Tab: Stage?.FocusBeside(this, backwards: shift); break;
            case UiKey.Escape: Stage?.SetFocus(null); break;
            case UiKey.A when control: SelectRange(0, _text.Length); break;
            case UiKey.C when control && low != high && !_password: clipboard.Text = SelectedText; break;
            case UiKey.X when control && low != high && !_password && IsEditable:
                clipboard.Text = SelectedText;
                Replace(low, high, "");
                break;
            case UiKey.V when control: Type(clipboard.Text); break;
        }
    }

    private void Go(int index, bool keepMark)
    {
        caret = index;
        if (!keepMark) mark = index;
        Moved();
    }

    private void GoLine(int lines, bool keepMark)
    {
        var at = Block.CaretAt(caret);
        Go(Block.IndexAt(new(at.Left, at.MidY + lines * at.Height)), keepMark);
    }

    private void Replace(int from, int to, string typed)
    {
        string before = _text;
        string head = _text[..from], tail = _text[to..];
        typed = Clean(typed);
        if (MaxLength > 0) typed = Cut(typed, Math.Max(0, MaxLength - Length(head) - Length(tail)));
        _text = head + typed + tail;
        caret = mark = from + typed.Length;
        InvalidateLayout();
        if (_text != before) TextEdited.Raise(_text);
    }

    private string Fit(string value) => MaxLength > 0 ? Cut(value, MaxLength) : value;

    private string Clean(string typed)
    {
        typed = typed.Replace("\r\n", "\n").Replace('\r', '\n');
        if (!_multiline) typed = typed.Replace('\n', ' ');
        return string.Concat(typed.Where(c => (c == '\n' || !char.IsControl(c)) && (!OnlyDigits || char.IsAsciiDigit(c))));
    }

    // Counted as players do: an emoji is one character.
    private static int Length(string text) => new StringInfo(text).LengthInTextElements;
    private static string Cut(string text, int length) =>
        Length(text) <= length ? text : length <= 0 ? "" : new StringInfo(text).SubstringByTextElements(0, length);

    private int After(int index) => index >= _text.Length ? index : index + StringInfo.GetNextTextElementLength(_text, index);

    private int Before(int index)
    {
        int at = 0;
        for (int next = 0; next < index; next = After(next)) at = next;
        return at;
    }

    private void BeginTouch(UiEventArgs args)
    {
        args.FollowTouch();
        args.SkipDefaultAction();
        TakeFocus();
        Go(IndexAt(args), false);
    }

    private void Select(UiEventArgs args)
    {
        if (HasFocus && args.Touch is { IsDown: true }) Go(IndexAt(args), true);
    }

    private int IndexAt(UiEventArgs args)
    {
        var at = FromCanvas(args.Position);
        return Math.Min(_text.Length, Block.IndexAt(new(at.X - Origin.X, at.Y - Origin.Y)));
    }
}
