using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

/// <summary>What happens if a text doesn't fit into its box.</summary>
public enum TextFit { Shrink, Grow, Cut, None }

/// <summary>
/// A text that is shown exactly as it is, so use it for texts that players typed. Without a size, it is as large as needed. With a width,
/// it wraps its lines. With a height as well, it becomes slightly smaller before it is cut off.
/// </summary>
public class UiText : UiObject, IColored, IStyled
{
    private string _text = "", _style = "text.body";
    private SKColor? _color;
    private float _fontSize, _maxWidth;
    private float alignX, alignY = -1;
    private bool? _wrap;
    private TextFit _fit;
    private bool fixedWidth, fixedHeight, isMeasured;
    private TextStyle? resolved, caption, greyCaption;
    private TextBlock? block, greyBlock;
    private Dictionary<string, string>? vars;

    public override string text
    {
        get => _text;
        set
        {
            value ??= "";
            if (_text == value) return;
            _text = value;
            PageStates?.Remember(ElementProperty.Text);
            InvalidateLayout();
        }
    }

    public string Style { get => _style; set { _style = value; PageStates?.Remember(ElementProperty.Style); Restyle(); } }
    /// <summary>Replaces the colour of the style; null = the style's colour.</summary>
    public SKColor? Color { get => _color; set { _color = value; PageStates?.Remember(ElementProperty.Color); Restyle(); } }
    /// <summary>Replaces the font size of the style; 0 = the style's size.</summary>
    public float FontSize
    {
        get => _fontSize > 0 ? _fontSize : TextStyle.Size;
        set
        {
            _fontSize = value;
            PageStates?.Remember(ElementProperty.FontSize);
            Restyle();
        }
    }
    /// <summary>0 = left, .5 = middle, 1 = right.</summary>
    public float Align { get => alignX; set { alignX = value; InvalidateLayout(); } }
    /// <summary>0 = top, .5 = middle, 1 = bottom. By default, a single line is centred and several lines start at the top.</summary>
    public float VerticalAlign { get => alignY >= 0 ? alignY : Wraps ? 0 : .5f; set { alignY = value; InvalidateLayout(); } }
    /// <summary>Whether long lines are wrapped. By default, they are wrapped if there is space for several lines.</summary>
    public bool? WrapsLines { get => _wrap; set { _wrap = value; InvalidateLayout(); } }
    public TextFit Fit { get => _fit; set { _fit = value; InvalidateLayout(); } }

    /// <summary>The maximum width of a text without a fixed width; 0 = no limit.</summary>
    public float MaxWidth { get => _maxWidth; set { _maxWidth = value; InvalidateLayout(); } }

    public float TextWidth => Block.Size.Width;
    public float TextHeight => Block.Size.Height;
    /// <summary>The text didn't fit and ends in "…".</summary>
    public bool IsCut => Block.IsCut;

    /// <summary>The size that the text would take without any limit.</summary>
    public Vector2 NaturalSize
    {
        get
        {
            var size = TextBlock.Make(_text, TextStyle, new() { Rich = IsRich }).Size;
            return new(size.Width, size.Height);
        }
    }

    /// <summary>Fills a "{name}" of the text; <see cref="ApplyVariables"/> then shows it.</summary>
    public UiText SetVariable(string name, string value)
    {
        vars ??= new() { [""] = _text };
        vars[name] = value;
        return this;
    }

    public void ApplyVariables()
    {
        if (vars == null) return;
        var filled = new System.Text.StringBuilder();
        string template = vars[""];
        for (int at = 0; at < template.Length;)
        {
            int open = template.IndexOf('{', at), end = open < 0 ? -1 : template.IndexOf('}', open);
            if (end < 0)
            {
                filled.Append(template, at, template.Length - at);
                break;
            }
            filled.Append(template, at, open - at)
                .Append(vars.TryGetValue(template[(open + 1)..end], out string? value) ? value : template[open..(end + 1)]);
            at = end + 1;
        }
        text = filled.ToString();
    }

    protected virtual bool IsRich => false;

    /// <summary>Sets the style that the surrounding frame defines for its caption.</summary>
    internal void SetCaption(TextStyle? look, TextStyle? greyLook)
    {
        (greyCaption, greyBlock) = (greyLook, null);
        if (caption == look) return;
        caption = look;
        Restyle();
    }

    internal bool IsCaption => _style == "caption";

    protected TextStyle TextStyle
    {
        get
        {
            if (resolved != null) return resolved;
            resolved = IsCaption ? caption ?? Theme.Current.Text("text.button") : Theme.Current.Text(_style);
            if (_fontSize > 0) resolved = resolved with { Size = _fontSize };
            if (_color is { } own) resolved = resolved with { Color = own, ColorBelow = null };
            return resolved;
        }
    }

    private bool Wraps => _wrap ?? (fixedWidth && (!fixedHeight || RawBox.Height >= TextStyle.Size * TextStyle.LineHeight * 1.9f));

    private TextBlock Block => block ??= TextBlock.Make(_text, TextStyle, Options());

    private TextOptions Options()
    {
        var box = RawBox;
        return new()
        {
            Rich = IsRich,
            Align = alignX < .25f ? TextAlign.Left : alignX > .75f ? TextAlign.Right : TextAlign.Center,
            MaxWidth = _fit == TextFit.None ? float.PositiveInfinity : fixedWidth ? box.Width : _maxWidth > 0 ? _maxWidth : float.PositiveInfinity,
            MaxHeight = fixedHeight && _fit == TextFit.Shrink ? box.Height : float.PositiveInfinity,
            Wrap = Wraps,
            Shrink = _fit == TextFit.Shrink && (fixedWidth || _maxWidth > 0) && (fixedHeight || !Wraps),
            DrawImage = IsRich ? Pictures.DrawInline : null,
        };
    }

    protected override void EnsureSize()
    {
        if (isMeasured) return;
        isMeasured = true;
        if (fixedWidth && fixedHeight && _fit != TextFit.Grow) return;
        var old = RawBox;
        var measured = Block.Size;
        SetMeasured(fixedWidth ? old.Width : measured.Width, fixedHeight && _fit != TextFit.Grow ? old.Height : measured.Height);
    }

    protected override void SizeChanged(float dw, float dh)
    {
        fixedWidth |= dw != 0;
        fixedHeight |= dh != 0 && _fit != TextFit.Grow;
        InvalidateLayout();
    }

    private void Restyle()
    {
        resolved = null;
        InvalidateLayout();
    }

    private void InvalidateLayout()
    {
        block = greyBlock = null;
        isMeasured = false;
        Group?.MemberChanged();
        Redraw();
    }

    protected internal override Padding Reach
    {
        get
        {
            float reach = Block.Reach + 2;
            // A text without limits may be larger than its box.
            float wider = Math.Max(0, Block.Size.Width - RawBox.Width), higher = Math.Max(0, Block.Size.Height - RawBox.Height);
            return new(reach + wider, reach + higher, reach + wider, reach + higher);
        }
    }

    protected internal override void Draw(in DrawContext context)
    {
        var (box, size) = (RawBox, Block.Size);
        if (_fit == TextFit.Cut) context.Canvas.ClipRect(new(0, 0, box.Width, box.Height));
        var shown = Block;
        if (context.Greyed && greyCaption != null) shown = greyBlock ??= TextBlock.Make(_text, greyCaption with { Size = TextStyle.Size }, Options());
        // The lines have been aligned within the width that they were given.
        float room = Options().MaxWidth is var most && float.IsFinite(most) ? most : size.Width;
        shown.Draw(context.Canvas, (box.Width - room) * alignX, (box.Height - size.Height) * VerticalAlign);
    }
}

/// <summary>A text with markup: [color=#RRGGBB]…[/color] and &lt;img src='…'/&gt;. Never use it for texts that players typed.</summary>
public sealed class UiRichText : UiText
{
    protected override bool IsRich => true;
}
