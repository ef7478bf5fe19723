using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

// A component can have a frame from the theme as its background, which also defines the style of its caption.
public partial class UiComponent
{
    private UiFrame? background;
    /// <summary>Arranges an automatically created icon and title side by side.</summary>
    private UiGroup? captionRow;

    /// <summary>The name of the theme's frame behind the children; empty = none.</summary>
    public string Style
    {
        get => background?.Style ?? "";
        set
        {
            if (background == null)
            {
                if (value.Length == 0) return;
                // It isn't one of the children, so it doesn't scroll or change their indexes.
                background = new UiFrame { Parent = this };
                background.SetSize(width, height);
                background.SetStage(Stage);
            }
            background.visible = value.Length > 0;
            background.Style = value;
            PageStates?.Remember(ElementProperty.Style);
        }
    }

    internal UiFrame? Background => background is { visible: true } ? background : null;

    /// <summary>The frame that defines the style of captions: that of <see cref="Style"/>, or the first one in the layout.</summary>
    public UiFrame? Frame => Background ?? children.Find(static child => child is UiFrame) as UiFrame;

    /// <summary>The text of the child named "title".</summary>
    public virtual string title
    {
        get => FindChild("title")?.text ?? "";
        set
        {
            if (value.Length > 0 && FindChild("title") == null && CreatesCaption) CreateCaption();
            if (FindChild("title") is { } child) child.text = value;
            PageStates?.Remember(ElementProperty.Title);
        }
    }

    public override string text { get => title; set => title = value; }

    /// <summary>The picture of the child named "icon".</summary>
    public override string icon
    {
        get => FindChild("icon")?.icon ?? "";
        set
        {
            if (value.Length > 0 && FindChild("icon") == null && CreatesCaption) CreateCaption();
            if (FindChild("icon") is { } child)
            {
                child.icon = value;
                if (captionRow != null) child.visible = value.Length > 0;
            }
            PageStates?.Remember(ElementProperty.Icon);
        }
    }

    /// <summary>Whether elements for the title and the icon are created automatically if the layout has none.</summary>
    internal virtual bool CreatesCaption => false;

    /// <summary>The font size of an automatically created title; 0 = depends on the component's height.</summary>
    public float TitleSize
    {
        get => _titleSize;
        set
        {
            _titleSize = value;
            ArrangeCaption();
        }
    }
    private float _titleSize;

    /// <summary>The space that an automatically created caption leaves free for other elements: left, top, right, bottom.</summary>
    public SKRect CaptionPadding
    {
        get => _captionPadding;
        set
        {
            _captionPadding = value;
            ArrangeCaption();
        }
    }
    private SKRect _captionPadding;

    /// <summary>How far the children move together with a pressed frame.</summary>
    internal SKPoint ContentShift { get; private set; }

    /// <summary>Called by a frame of this component that is being pressed or released.</summary>
    internal void FrameMoved(UiFrame frame)
    {
        if (frame == Frame) ContentShift = frame.ContentShift;
    }

    /// <summary>Called by a frame of this component that has a new style or state.</summary>
    internal void FrameChanged(UiFrame frame)
    {
        if (frame != Frame) return;
        ContentShift = frame.ContentShift;
        foreach (var child in children)
            if (child is UiText { IsCaption: true } caption)
                caption.SetCaptionStyle(frame.Look.Caption(frame.State), greyedStyle: frame.Look.Caption(FrameState.Off));
    }

    private void CreateCaption()
    {
        captionRow = new UiGroup { Flow = GroupFlow.Row, Align = .5f };
        var iconLoader = (UiLoader?)FindChild("icon") ?? new UiLoader { Name = "icon", visible = false };
        var titleText = FindChild("title") as UiText ?? new UiText { Name = "title", Style = "caption" };
        foreach (var child in new UiObject[] { iconLoader, titleText, captionRow })
        {
            AddChild(child);
            if (child != captionRow) child.Group = captionRow;
        }
        if (Frame is { } frame) FrameChanged(frame);
        ArrangeCaption();
    }

    private void ArrangeCaption()
    {
        if (captionRow == null || FindChild("title") is not UiText titleText) return;
        const float Gap = 8, MinTitleWidth = 20;
        var framePadding = Frame?.Look.Padding ?? default;
        float left = framePadding.Left + _captionPadding.Left, top = framePadding.Top + _captionPadding.Top;
        float availableWidth = width - left - framePadding.Right - _captionPadding.Right;
        float availableHeight = height - top - framePadding.Bottom - _captionPadding.Bottom;
        titleText.FontSize = _titleSize > 0 ? _titleSize : height switch
        {
            // Small buttons in rows, buttons of dialogs, main buttons.
            < 72 => Math.Min(28, availableHeight * .75f),
            < 90 => 32,
            _ => 38,
        };
        float iconSize = MathF.Min(availableHeight, titleText.FontSize * 1.45f);
        if (FindChild("icon") is { } iconLoader) iconLoader.SetSize(iconSize, iconSize);
        titleText.MaxWidth = Math.Max(MinTitleWidth, availableWidth - (icon.Length > 0 ? iconSize + Gap : 0));
        captionRow.Gap = Gap;
        captionRow.SetPosition(left, top);
        captionRow.SetSize(availableWidth, availableHeight);
    }
}
