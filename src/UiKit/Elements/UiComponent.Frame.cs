using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

// A component can have a frame from the theme as its background, which also defines the style of its caption.
public partial class UiComponent
{
    private UiFrame? background;
    private UiGroup? captionRow;

    /// <summary>The theme's frame behind the children.</summary>
    public string Style
    {
        get => background?.Style ?? "";
        set
        {
            if (background == null)
            {
                if (value.Length == 0) return;
                // Not among the children: it doesn't scroll, and children keep their numbers.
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

    /// <summary>The frame that decides about captions: that of <see cref="Style"/>, or the first one of the layout.</summary>
    public UiFrame? Frame => Background ?? children.Find(static child => child is UiFrame) as UiFrame;

    /// <summary>The text of the child named "title".</summary>
    public virtual string title
    {
        get => FindChild("title")?.text ?? "";
        set
        {
            if (value.Length > 0 && FindChild("title") == null && MakesCaption) MakeCaption();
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
            if (value.Length > 0 && FindChild("icon") == null && MakesCaption) MakeCaption();
            if (FindChild("icon") is { } child)
            {
                child.icon = value;
                if (captionRow != null) child.visible = value.Length > 0;
            }
            PageStates?.Remember(ElementProperty.Icon);
        }
    }

    /// <summary>Whether a title and an icon appear by themselves in a layout that has no elements for them.</summary>
    internal virtual bool MakesCaption => false;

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

    /// <summary>The space that the title and icon leave free for other elements: left, top, right, bottom.</summary>
    public SKRect CaptionPadding
    {
        get => _captionPad;
        set
        {
            _captionPad = value;
            ArrangeCaption();
        }
    }
    private SKRect _captionPad;

    /// <summary>How far the content moves together with a pressed frame.</summary>
    internal SKPoint ContentShift { get; private set; }

    internal void FrameMoved(UiFrame moved)
    {
        if (moved == Frame) ContentShift = moved.FaceShift;
    }

    internal void FrameChanged(UiFrame changed)
    {
        if (changed != Frame) return;
        var look = changed.Frame;
        ContentShift = changed.FaceShift;
        foreach (var child in children)
            if (child is UiText { IsCaption: true } caption) caption.SetCaption(look.Caption(changed.State), look.Caption(FrameState.Off));
    }

    private void MakeCaption()
    {
        captionRow = new UiGroup { Flow = GroupFlow.Row, Align = .5f };
        var picture = (UiLoader?)FindChild("icon") ?? new UiLoader { Name = "icon", visible = false };
        var words = FindChild("title") as UiText ?? new UiText { Name = "title", Style = "caption" };
        foreach (var child in new UiObject[] { picture, words, captionRow })
        {
            AddChild(child);
            if (child != captionRow) child.Group = captionRow;
        }
        if (Frame is { } around) FrameChanged(around);
        ArrangeCaption();
    }

    private void ArrangeCaption()
    {
        if (captionRow == null || FindChild("title") is not UiText words) return;
        var face = Frame?.Frame.Padding ?? default;
        var room = new SKRect(face.Left + _captionPad.Left, face.Top + _captionPad.Top, face.Right + _captionPad.Right,
            face.Bottom + _captionPad.Bottom);
        float high = height - room.Top - room.Bottom;
        // Small buttons in rows, buttons of dialogs, main buttons.
        words.FontSize = _titleSize > 0 ? _titleSize : height < 72 ? Math.Min(28, high * .75f) : height < 90 ? 32 : 38;
        float side = MathF.Min(high, words.FontSize * 1.45f);
        if (FindChild("icon") is { } picture) picture.SetSize(side, side);
        words.MaxWidth = Math.Max(20, width - room.Left - room.Right - (icon.Length > 0 ? side + 8 : 0));
        captionRow.Gap = 8;
        captionRow.SetPosition(room.Left, room.Top);
        captionRow.SetSize(width - room.Left - room.Right, high);
    }
}
