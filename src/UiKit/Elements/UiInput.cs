using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

/// <summary>A field to type into, with selection, clipboard and the unfinished text of an input method.</summary>
public sealed partial class UiInput : UiObject, IStyled
{
    private string _text = "", _prompt = "", _style = "input", composed = "";
    private int caret, mark;
    private float _align;
    private bool _password, _multiline;
    private TextBlock? block, promptBlock;
    private SKPoint scroll;
    private double focusedAt;

    public UiInput()
    {
        TextEdited = new(this);
        Submitted = new(this);
        FocusGained = new(this);
        FocusLost = new(this);
        TouchStarted.Add(BeginTouch);
        TouchMoved.Add(Select);
    }

    /// <summary>The player has changed the text.</summary>
    public UiEvent TextEdited { get; }
    /// <summary>Enter was pressed in a field of one line.</summary>
    public UiEvent Submitted { get; }
    public UiEvent FocusGained { get; }
    public UiEvent FocusLost { get; }

    /// <summary>Makes Enter tap this button. The field loses the focus, as with a real tap, so holding the key down taps only once.</summary>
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
            value = Fit(value ?? "");
            if (_text == value) return;
            _text = value;
            caret = mark = value.Length;
            PageStates?.Remember(ElementProperty.Text);
            InvalidateLayout();
        }
    }

    /// <summary>Shown while there is no text.</summary>
    public string Prompt { get => _prompt; set { _prompt = value; promptBlock = null; Redraw(); } }
    public string Style { get => _style; set { _style = value; Redraw(); } }
    public float Align { get => _align; set { _align = value; InvalidateLayout(); } }
    public bool IsPassword { get => _password; set { _password = value; InvalidateLayout(); } }
    public bool SingleLine { get => !_multiline; set { _multiline = !value; InvalidateLayout(); } }
    public bool IsEditable { get; set; } = true;
    /// <summary>The maximum number of characters; 0 = no limit.</summary>
    public int MaxLength { get; set; }
    public bool OnlyDigits { get; set; }

    public bool HasFocus => Stage?.Focus == this;
    public string SelectedText => _text[Math.Min(caret, mark)..Math.Max(caret, mark)];

    public void TakeFocus() => UiStage.Current.SetFocus(this);

    public void SelectRange(int start, int length)
    {
        mark = Math.Clamp(start, 0, _text.Length);
        caret = Math.Clamp(start + length, 0, _text.Length);
        Moved();
    }

    /// <summary>Where the caret stands on the canvas, so that the input method can open its window there.</summary>
    public SKRect CaretBox
    {
        get
        {
            var at = CaretPlace;
            return CanvasMatrix.MapRect(at);
        }
    }

    // ---- drawing ----

    private FrameStyle Frame => Theme.Current.Frame(_style);
    private static TextStyle Letters => Theme.Current.Text("text.input");

    private SKRect Room
    {
        get
        {
            var pad = Frame.Padding;
            return new(pad.Left, Math.Max(pad.Top, _multiline ? 12 : 0), RawBox.Width - pad.Right, RawBox.Height - pad.Bottom);
        }
    }

    /// <summary>The visible text, including the unfinished text of the input method.</summary>
    private string Shown => (_password ? new string('●', _text.Length) : _text).Insert(caret, composed);

    private TextBlock Block =>
        block ??= TextBlock.Make(Shown, Letters,
            new() { MaxWidth = _multiline ? Room.Width : float.PositiveInfinity, Wrap = _multiline, SingleLine = !_multiline });

    private SKPoint Origin
    {
        get
        {
            var room = Room;
            float spare = Math.Max(0, room.Width - Block.Size.Width);
            return new(room.Left + spare * _align - scroll.X, _multiline ? room.Top - scroll.Y : room.MidY - Block.Size.Height / 2);
        }
    }

    private SKRect CaretPlace
    {
        get
        {
            var (origin, line) = (Origin, Block.CaretAt(caret + composed.Length));
            float high = Letters.Size * 1.2f, middle = origin.Y + line.MidY;
            return SKRect.Create(origin.X + line.Left, middle - high / 2, 3, high);
        }
    }

    internal override bool IsLive => HasFocus;
    protected internal override Padding Reach => Frame.Reach;
    protected internal override UiObject? HitTest(SKPoint at) => Contains(at) ? this : null;

    protected internal override void Draw(in DrawContext context)
    {
        var canvas = context.Canvas;
        Frame.Draw(canvas, new(0, 0, RawBox.Width, RawBox.Height),
            context.Greyed ? FrameState.Off : HasFocus ? FrameState.Selected : FrameState.Normal);
        var room = Room;
        canvas.ClipRect(new(room.Left - 4, 2, room.Right + 4, RawBox.Height - 2));
        var origin = Origin;
        if (Shown.Length == 0 && _prompt.Length > 0)
        {
            promptBlock ??= TextBlock.Make(_prompt, Theme.Current.Text("text.placeholder") with { Size = Letters.Size },
                new() { MaxWidth = room.Width, SingleLine = true, Shrink = true });
            promptBlock.Draw(canvas, room.Left + (room.Width - promptBlock.Size.Width) * _align,
                _multiline ? room.Top : room.MidY - promptBlock.Size.Height / 2);
        }
        if (HasFocus && caret != mark)
            foreach (var box in Block.Range(Math.Min(caret, mark), Math.Max(caret, mark)))
                Theme.Current.Frame("input.marked").Draw(canvas, Moved(box, origin));
        Block.Draw(canvas, origin.X, origin.Y);
        if (!HasFocus) return;
        if (composed.Length > 0)
            foreach (var box in Block.Range(caret, caret + composed.Length))
                Theme.Current.Frame("input.caret").Draw(canvas, SKRect.Create(origin.X + box.Left, origin.Y + box.Bottom - 4, box.Width, 2));
        if ((GameClock.Current.RealTime - focusedAt) % 1 < .55) Theme.Current.Frame("input.caret").Draw(canvas, CaretPlace);
    }

    private static SKRect Moved(SKRect box, SKPoint by) => SKRect.Create(box.Left + by.X, box.Top + by.Y, box.Width, box.Height);

    protected override void SizeChanged(float dw, float dh) => InvalidateLayout();

    private void InvalidateLayout()
    {
        block = null;
        promptBlock = null;
        Moved();
    }

    /// <summary>The caret has moved: keep it in sight.</summary>
    private void Moved()
    {
        focusedAt = GameClock.Current.RealTime;
        if (RawBox.Width > 0)
        {
            var (room, at) = (Room, Block.CaretAt(caret + composed.Length));
            float x = Math.Clamp(scroll.X, at.Left - room.Width + 4, Math.Max(0, at.Left - 4));
            float y = _multiline ? Math.Clamp(scroll.Y, Math.Max(0, at.Bottom - room.Height), Math.Max(0, at.Top)) : 0;
            scroll = new(Block.Size.Width <= room.Width ? 0 : Math.Max(0, x), y);
        }
        Redraw();
    }
}
