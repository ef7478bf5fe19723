using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

/// <summary>
/// A field to type into, with selection and clipboard. It also supports input methods, with which a player types Chinese: they first show an
/// unfinished text, and then insert the chosen characters.
/// </summary>
public sealed partial class UiInput : UiObject, IStyled
{
    private const float CaretWidth = 3, MarginAtCaret = 4, FrameLineWidth = 2;

    private string _text = "", _prompt = "", _style = "input";
    /// <summary>The unfinished text of the input method. It is shown at the caret.</summary>
    private string composed = "";
    /// <summary>The index in the text at which the caret is, and the one at which the selection began; equal without a selection.</summary>
    private int caret, selectionStart;
    private float _align;
    private bool _password, _multiline;
    private TextBlock? block, promptBlock;
    /// <summary>How far the text has been scrolled to keep the caret visible.</summary>
    private SKPoint scroll;
    /// <summary>When the caret last moved. It starts blinking from there, in seconds of real time.</summary>
    private double caretMovedAt;

    public UiInput()
    {
        TextEdited = new(this);
        Submitted = new(this);
        FocusGained = new(this);
        FocusLost = new(this);
        TouchStarted.Add(PlaceCaret);
        TouchMoved.Add(ExtendSelection);
    }

    /// <summary>Raised when the player has changed the text, but not when code sets it.</summary>
    public UiEvent TextEdited { get; }
    /// <summary>Raised when Enter was pressed in a field with a single line.</summary>
    public UiEvent Submitted { get; }
    public UiEvent FocusGained { get; }
    public UiEvent FocusLost { get; }

    /// <summary>Makes Enter tap this button. The field loses the focus, as with a real tap, so holding Enter down taps only once.</summary>
    public void SubmitBy(UiObject button) => Submitted.Set(() =>
    {
        Stage?.SetFocus(null);
        button.SimulateClick();
    });

    public override string text
    {
        get => _text;
        set
        {
            value = LimitLength(value ?? "");
            if (_text == value) return;
            _text = value;
            caret = selectionStart = value.Length;
            PageStates?.Remember(ElementProperty.Text);
            InvalidateLayout();
        }
    }

    /// <summary>Shown while there is no text.</summary>
    public string Prompt { get => _prompt; set { _prompt = value; promptBlock = null; Redraw(); } }
    public string Style { get => _style; set { _style = value; Redraw(); } }
    /// <summary>0 = left, .5 = middle, 1 = right.</summary>
    public float Align { get => _align; set { _align = value; InvalidateLayout(); } }
    public bool IsPassword { get => _password; set { _password = value; InvalidateLayout(); } }
    public bool SingleLine { get => !_multiline; set { _multiline = !value; InvalidateLayout(); } }
    public bool IsEditable { get; set; } = true;
    /// <summary>The maximum number of characters; 0 = no limit.</summary>
    public int MaxLength { get; set; }
    public bool OnlyDigits { get; set; }

    public bool HasFocus => Stage?.Focus == this;
    public string SelectedText => _text[SelectionFrom..SelectionTo];

    private int SelectionFrom => Math.Min(caret, selectionStart);
    private int SelectionTo => Math.Max(caret, selectionStart);

    public void TakeFocus() => UiStage.Current.SetFocus(this);

    public void SelectRange(int start, int length)
    {
        selectionStart = Math.Clamp(start, 0, _text.Length);
        caret = Math.Clamp(start + length, 0, _text.Length);
        CaretMoved();
    }

    /// <summary>Where the caret is on the canvas, so that the input method can open its window there.</summary>
    public SKRect CaretBox => CanvasMatrix.MapRect(LocalCaretBox);

    // ---- drawing; all boxes and points use the element's own coordinates ----

    private FrameStyle Frame => Theme.Current.Frame(_style);
    private static TextStyle LetterStyle => Theme.Current.Text("text.input");

    /// <summary>The area inside the frame in which the text is shown.</summary>
    private SKRect TextArea
    {
        get
        {
            const float MinTopOfLines = 12;
            var padding = Frame.Padding;
            float top = Math.Max(padding.Top, _multiline ? MinTopOfLines : 0);
            return new(padding.Left, top, RawBox.Width - padding.Right, RawBox.Height - padding.Bottom);
        }
    }

    /// <summary>The visible text, including the unfinished text of the input method.</summary>
    private string VisibleText => (_password ? new string('●', _text.Length) : _text).Insert(caret, composed);

    private TextBlock Block =>
        block ??= TextBlock.Make(VisibleText, LetterStyle,
            new() { MaxWidth = _multiline ? TextArea.Width : float.PositiveInfinity, Wrap = _multiline, SingleLine = !_multiline });

    /// <summary>Where the text begins. It can be outside the text area, if the text was scrolled.</summary>
    private SKPoint TextOrigin
    {
        get
        {
            var area = TextArea;
            float freeWidth = Math.Max(0, area.Width - Block.Size.Width);
            float top = _multiline ? area.Top - scroll.Y : area.MidY - Block.Size.Height / 2;
            return new(area.Left + freeWidth * _align - scroll.X, top);
        }
    }

    private SKRect LocalCaretBox
    {
        get
        {
            var (origin, line) = (TextOrigin, Block.CaretAt(caret + composed.Length));
            float caretHeight = LetterStyle.Size * 1.2f, middle = origin.Y + line.MidY;
            return SKRect.Create(origin.X + line.Left, middle - caretHeight / 2, CaretWidth, caretHeight);
        }
    }

    // Because of the blinking caret.
    internal override bool IsLive => HasFocus;
    protected internal override Padding Reach => Frame.Reach;
    protected internal override UiObject? HitTest(SKPoint at) => Contains(at) ? this : null;

    protected internal override void Draw(in DrawContext context)
    {
        var canvas = context.Canvas;
        Frame.Draw(canvas, new(0, 0, RawBox.Width, RawBox.Height),
            context.Greyed ? FrameState.Off : HasFocus ? FrameState.Selected : FrameState.Normal);
        var area = TextArea;
        canvas.ClipRect(new(area.Left - MarginAtCaret, FrameLineWidth, area.Right + MarginAtCaret, RawBox.Height - FrameLineWidth));
        var origin = TextOrigin;
        if (VisibleText.Length == 0 && _prompt.Length > 0)
        {
            promptBlock ??= TextBlock.Make(_prompt, Theme.Current.Text("text.placeholder") with { Size = LetterStyle.Size },
                new() { MaxWidth = area.Width, SingleLine = true, Shrink = true });
            promptBlock.Draw(canvas, area.Left + (area.Width - promptBlock.Size.Width) * _align,
                _multiline ? area.Top : area.MidY - promptBlock.Size.Height / 2);
        }
        if (HasFocus && caret != selectionStart)
            foreach (var box in Block.Range(SelectionFrom, SelectionTo))
                Theme.Current.Frame("input.marked").Draw(canvas, SKRect.Create(origin.X + box.Left, origin.Y + box.Top, box.Width, box.Height));
        Block.Draw(canvas, origin.X, origin.Y);
        if (!HasFocus) return;
        if (composed.Length > 0)
            foreach (var box in Block.Range(caret, caret + composed.Length))
            {
                const float AboveLineEnd = 4, Thickness = 2;
                var underline = SKRect.Create(origin.X + box.Left, origin.Y + box.Bottom - AboveLineEnd, box.Width, Thickness);
                Theme.Current.Frame("input.caret").Draw(canvas, underline);
            }
        // The caret blinks once per second.
        bool showsCaret = (GameClock.Current.RealTime - caretMovedAt) % 1 < .55;
        if (showsCaret) Theme.Current.Frame("input.caret").Draw(canvas, LocalCaretBox);
    }

    protected override void SizeChanged(float dw, float dh) => InvalidateLayout();

    private void InvalidateLayout()
    {
        block = null;
        promptBlock = null;
        CaretMoved();
    }

    /// <summary>Scrolls the text just far enough that the caret is visible.</summary>
    private void CaretMoved()
    {
        caretMovedAt = GameClock.Current.RealTime;
        if (RawBox.Width > 0)
        {
            var (area, caretBox) = (TextArea, Block.CaretAt(caret + composed.Length));
            float minX = caretBox.Left - area.Width + MarginAtCaret, maxX = Math.Max(0, caretBox.Left - MarginAtCaret);
            float minY = Math.Max(0, caretBox.Bottom - area.Height), maxY = Math.Max(0, caretBox.Top);
            bool fits = Block.Size.Width <= area.Width;
            scroll = new(fits ? 0 : Math.Max(0, Math.Clamp(scroll.X, minX, maxX)), _multiline ? Math.Clamp(scroll.Y, minY, maxY) : 0);
        }
        Redraw();
    }
}
