using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

// A component may stand on a frame of the theme, which also decides how its caption looks.
public partial class UiComponent
{
    private UiFrame? background;
    private UiGroup? captionRow;

    /// <summary>The theme's frame behind the children.</summary>
    public string style
    {
        get => background?.style ?? "";
        set
        {
            if (background == null)
            {
                if (value.Length == 0) return;
                // Not among the children: it doesn't scroll, and children keep their numbers.
                background = new UiFrame { parent = this };
                background.SetSize(width, height);
                background.SetStage(stage);
            }
            background.visible = value.Length > 0;
            background.style = value;
            gears?.Remember(Look.Style);
        }
    }

    internal UiFrame? Background => background is { visible: true } ? background : null;

    /// <summary>The frame that decides about captions: that of <see cref="style"/>, or the first one of the layout.</summary>
    public UiFrame? frame => Background ?? children.Find(static child => child is UiFrame) as UiFrame;

    /// <summary>The text of the child named "title".</summary>
    public virtual string title
    {
        get => GetChild("title")?.text ?? "";
        set
        {
            if (value.Length > 0 && GetChild("title") == null && MakesCaption) MakeCaption();
            if (GetChild("title") is { } child) child.text = value;
            gears?.Remember(Look.Title);
        }
    }

    public override string text { get => title; set => title = value; }

    /// <summary>The picture of the child named "icon".</summary>
    public override string icon
    {
        get => GetChild("icon")?.icon ?? "";
        set
        {
            if (value.Length > 0 && GetChild("icon") == null && MakesCaption) MakeCaption();
            if (GetChild("icon") is { } child)
            {
                child.icon = value;
                if (captionRow != null) child.visible = value.Length > 0;
            }
            gears?.Remember(Look.Icon);
        }
    }

    /// <summary>Whether a title and an icon appear by themselves in a layout that has no elements for them.</summary>
    internal virtual bool MakesCaption => false;

    /// <summary>The size of such a title; 0 = by the height of the component.</summary>
    public float titleSize
    {
        get => _titleSize;
        set
        {
            _titleSize = value;
            ArrangeCaption();
        }
    }
    private float _titleSize;

    /// <summary>Room on the face of the frame that the title and icon leave to other elements: left, top, right, bottom.</summary>
    public SKRect captionPad
    {
        get => _captionPad;
        set
        {
            _captionPad = value;
            ArrangeCaption();
        }
    }
    private SKRect _captionPad;

    /// <summary>How far a pressed frame takes along what stands on it.</summary>
    internal SKPoint ContentShift { get; private set; }

    internal void FrameMoved(UiFrame moved)
    {
        if (moved == frame) ContentShift = moved.FaceShift;
    }

    internal void FrameChanged(UiFrame changed)
    {
        if (changed != frame) return;
        var look = changed.Frame;
        ContentShift = changed.FaceShift;
        foreach (var child in children)
            if (child is UiText { IsCaption: true } caption) caption.SetCaption(look.Caption(changed.state), look.Caption(FrameState.Off));
    }

    private void MakeCaption()
    {
        captionRow = new UiGroup { flow = GroupFlow.Row, align = .5f };
        var picture = (UiLoader?)GetChild("icon") ?? new UiLoader { name = "icon", visible = false };
        var words = GetChild("title") as UiText ?? new UiText { name = "title", style = "caption" };
        foreach (var child in new UiObject[] { picture, words, captionRow })
        {
            AddChild(child);
            if (child != captionRow) child.group = captionRow;
        }
        if (frame is { } around) FrameChanged(around);
        ArrangeCaption();
    }

    private void ArrangeCaption()
    {
        if (captionRow == null || GetChild("title") is not UiText words) return;
        var face = frame?.Frame.Padding ?? default;
        var room = new SKRect(face.Left + _captionPad.Left, face.Top + _captionPad.Top, face.Right + _captionPad.Right,
            face.Bottom + _captionPad.Bottom);
        float high = height - room.Top - room.Bottom;
        // Small buttons in rows, buttons of dialogs, main buttons.
        words.fontSize = _titleSize > 0 ? _titleSize : height < 72 ? Math.Min(28, high * .75f) : height < 90 ? 32 : 38;
        float side = MathF.Min(high, words.fontSize * 1.45f);
        if (GetChild("icon") is { } picture) picture.SetSize(side, side);
        words.maxWidth = Math.Max(20, width - room.Left - room.Right - (icon.Length > 0 ? side + 8 : 0));
        captionRow.gap = 8;
        captionRow.SetXY(room.Left, room.Top);
        captionRow.SetSize(width - room.Left - room.Right, high);
    }
}
