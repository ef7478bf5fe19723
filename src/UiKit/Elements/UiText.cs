using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

/// <summary>What happens if a text doesn't fit into its box.</summary>
public enum TextFit
{
    /// <summary>The text becomes slightly smaller, and then ends in "…".</summary>
    Shrink,
    /// <summary>The box becomes higher.</summary>
    Grow,
    /// <summary>What is outside the box isn't drawn.</summary>
    Cut,
    /// <summary>The text continues outside the box.</summary>
    None,
}

/// <summary>
/// A text that is shown exactly as it is, so use it for texts that players typed. Without a size, it is as large as needed. With a width,
/// it wraps its lines. With a height as well, it becomes slightly smaller before it is cut off.
/// </summary>
public class UiText : UiObject, IColored, IStyled
{
    private string _text = "", _style = "text.body";
    private SKColor? _color;
    private float _fontSize, _maxWidth;
    // A negative vertical alignment stands for the default.
    private float alignX, alignY = -1;
    private bool? _wrap;
    private TextFit _fit;
    // True once the width or height was set from outside. Until then, the element is as large as its text.
    private bool hasFixedWidth, hasFixedHeight;
    private bool isMeasured;
    private TextStyle? textStyle, captionStyle, greyedCaptionStyle;
    private TextBlock? block, greyedBlock;
    /// <summary>The text with its "{name}", before values replace them.</summary>
    private string template = "";
    private Dictionary<string, string>? variables;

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
    /// <summary>Whether the text didn't fit and ends in "…".</summary>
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

    /// <summary>
    /// Sets the value for a "{name}" in the text that the element had at the first call. The shown text only changes with
    /// <see cref="ApplyVariables"/>.
    /// </summary>
    public UiText SetVariable(string name, string value)
    {
        if (variables == null) (template, variables) = (_text, []);
        variables[name] = value;
        return this;
    }

    public void ApplyVariables()
    {
        if (variables == null) return;
        var filled = new System.Text.StringBuilder();
        int position = 0;
        while (position < template.Length)
        {
            int open = template.IndexOf('{', position), close = open < 0 ? -1 : template.IndexOf('}', open);
            if (close < 0) break;
            filled.Append(template, position, open - position);
            // Unknown names stay as they are.
            string name = template[(open + 1)..close];
            filled.Append(variables.TryGetValue(name, out string? value) ? value : "{" + name + "}");
            position = close + 1;
        }
        filled.Append(template, position, template.Length - position);
        text = filled.ToString();
    }

    protected virtual bool IsRich => false;

    /// <summary>Sets the style that the surrounding frame defines for its caption.</summary>
    internal void SetCaptionStyle(TextStyle? style, TextStyle? greyedStyle)
    {
        (greyedCaptionStyle, greyedBlock) = (greyedStyle, null);
        if (captionStyle == style) return;
        captionStyle = style;
        Restyle();
    }

    internal bool IsCaption => _style == "caption";

    protected TextStyle TextStyle
    {
        get
        {
            if (textStyle != null) return textStyle;
            // Not every frame defines a style for its caption.
            textStyle = IsCaption ? captionStyle ?? Theme.Current.Text("text.button") : Theme.Current.Text(_style);
            if (_fontSize > 0) textStyle = textStyle with { Size = _fontSize };
            if (_color is { } color) textStyle = textStyle with { Color = color, ColorBelow = null };
            return textStyle;
        }
    }

    private bool Wraps => _wrap ?? (hasFixedWidth && (!hasFixedHeight || HasSpaceForTwoLines));

    // Slightly less than two lines is enough, because a text may shrink.
    private bool HasSpaceForTwoLines => RawBox.Height >= TextStyle.Size * TextStyle.LineHeight * 1.9f;

    private TextBlock Block => block ??= TextBlock.Make(_text, TextStyle, Options());

    private TextOptions Options() => new()
    {
        Rich = IsRich,
        Align = alignX < .25f ? TextAlign.Left : alignX > .75f ? TextAlign.Right : TextAlign.Center,
        MaxWidth = MaxLineWidth,
        MaxHeight = hasFixedHeight && _fit == TextFit.Shrink ? RawBox.Height : float.PositiveInfinity,
        Wrap = Wraps,
        Shrink = _fit == TextFit.Shrink && (hasFixedWidth || _maxWidth > 0) && (hasFixedHeight || !Wraps),
        DrawImage = IsRich ? Pictures.DrawInline : null,
    };

    private float MaxLineWidth
    {
        get
        {
            if (_fit == TextFit.None) return float.PositiveInfinity;
            if (hasFixedWidth) return RawBox.Width;
            return _maxWidth > 0 ? _maxWidth : float.PositiveInfinity;
        }
    }

    protected override void EnsureSize()
    {
        if (isMeasured) return;
        isMeasured = true;
        bool keepsHeight = hasFixedHeight && _fit != TextFit.Grow;
        if (hasFixedWidth && keepsHeight) return;
        var textSize = Block.Size;
        SetCalculatedSize(hasFixedWidth ? RawBox.Width : textSize.Width, keepsHeight ? RawBox.Height : textSize.Height);
    }

    protected override void SizeChanged(float dw, float dh)
    {
        hasFixedWidth |= dw != 0;
        hasFixedHeight |= dh != 0 && _fit != TextFit.Grow;
        InvalidateLayout();
    }

    private void Restyle()
    {
        textStyle = null;
        InvalidateLayout();
    }

    private void InvalidateLayout()
    {
        block = greyedBlock = null;
        isMeasured = false;
        Group?.MemberChanged();
        Redraw();
    }

    protected internal override Padding Reach
    {
        get
        {
            // Some letters extend slightly beyond their own width.
            const float LetterOverhang = 2;
            float reach = Block.Reach + LetterOverhang;
            // A text without limits may be larger than its box. Depending on its alignment, it continues on either side.
            float extraWidth = Math.Max(0, Block.Size.Width - RawBox.Width), extraHeight = Math.Max(0, Block.Size.Height - RawBox.Height);
            return new(reach + extraWidth, reach + extraHeight, reach + extraWidth, reach + extraHeight);
        }
    }

    protected internal override void Draw(in DrawContext context)
    {
        var (box, size) = (RawBox, Block.Size);
        if (_fit == TextFit.Cut) context.Canvas.ClipRect(new(0, 0, box.Width, box.Height));
        var shownBlock = Block;
        if (context.Greyed && greyedCaptionStyle != null)
            shownBlock = greyedBlock ??= TextBlock.Make(_text, greyedCaptionStyle with { Size = TextStyle.Size }, Options());
        // The block has already aligned its lines within the maximum width, if there is one.
        float maxWidth = MaxLineWidth;
        float blockWidth = float.IsFinite(maxWidth) ? maxWidth : size.Width;
        shownBlock.Draw(context.Canvas, (box.Width - blockWidth) * alignX, (box.Height - size.Height) * VerticalAlign);
    }
}

/// <summary>A text with markup: [color=#RRGGBB]…[/color] and &lt;img src='…'/&gt;. Never use it for texts that players typed.</summary>
public sealed class UiRichText : UiText
{
    protected override bool IsRich => true;
}
