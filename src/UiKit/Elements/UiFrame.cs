using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

/// <summary>The animation that a frame plays all the time.</summary>
internal enum IdleMotion
{
    None, Pulse, Turn,
    /// <summary>A highlight moves across it from time to time.</summary>
    Sheen,
}

/// <summary>Draws a frame of the theme: a panel, a button, a row, a bar, a red dot, ...</summary>
public sealed class UiFrame : UiObject, IStyled
{
    // Buttons at least this high are the main buttons of a screen. Those in rows are lower.
    private const float MainButtonHeight = 88;
    private const float SheenWidth = 80;

    private float _sheen;
    /// <summary>Null until the button around the frame is pressed for the first time.</summary>
    private float? _pressDepth;
    private string _style = "", _param = "";
    private FrameState _state;
    private FrameStyle? _look;

    /// <summary>The name of the frame in the theme. Some names also decide what the frame does, as the properties below show.</summary>
    public string Style
    {
        get => _style;
        set
        {
            if (_style == value) return;
            (_style, _look) = (value, null);
            PageStates?.Remember(ElementProperty.Style);
            Parent?.FrameChanged(this);
            Redraw();
        }
    }

    /// <summary>A value that some frames show, such as how full a bar is, or the character on a seal.</summary>
    public string Param
    {
        get => _param;
        set
        {
            if (_param == value) return;
            _param = value;
            PageStates?.Remember(ElementProperty.Param);
            Redraw();
        }
    }

    public FrameState State
    {
        get => _state;
        set
        {
            if (_state == value) return;
            _state = value;
            PageStates?.Remember(ElementProperty.State);
            Parent?.FrameChanged(this);
            Redraw();
        }
    }

    /// <summary>The background of a full screen, which is completely opaque.</summary>
    public bool IsBackdrop => _style.StartsWith("backdrop.", StringComparison.Ordinal) && _style != "backdrop.dialog";

    /// <summary>
    /// From this distance to its edges on, the frame is completely opaque, so nothing under it needs to be drawn; -1 = nowhere. The distances
    /// must be large enough for the round corners of these frames in the theme.
    /// </summary>
    internal float OpaqueInset => IsBackdrop ? 0 : _style switch { "panel" => 20, "panel.inner" => 7, _ => -1 };

    internal IdleMotion IdleMotion => _style switch
    {
        "mark.red" => IdleMotion.Pulse,
        "rays.reward" or "glow.chest" => IdleMotion.Turn,
        "button.primary" when height >= MainButtonHeight => IdleMotion.Sheen,
        _ => IdleMotion.None,
    };

    /// <summary>The number of the last painted frame in which it was visible.</summary>
    internal long ShownInRound;

    /// <summary>How far the moving highlight has crossed the button, from 0 to 1; 0 = not visible.</summary>
    internal float Sheen
    {
        set
        {
            if (_sheen == value) return;
            _sheen = value;
            Redraw();
        }
    }

    /// <summary>How far the button's surface is pressed down, from 0 to 1; slightly below 0 while it springs back.</summary>
    internal float PressDepth
    {
        set
        {
            if (_pressDepth == value) return;
            _pressDepth = value;
            Parent?.FrameMoved(this);
            Redraw();
        }
    }

    /// <summary>How far the button's surface and its content are moved from their normal position.</summary>
    internal SKPoint ContentShift =>
        _pressDepth is { } depth ? new(0, Look.Shift(FrameState.Pressed).Y * depth) : Look.Shift(_state);

    /// <summary>Whether the frame shows the state of the button that contains it. False when the layout sets a state.</summary>
    internal bool FollowsButton = true;

    internal FrameStyle Look => _look ??= Theme.Current.Frame(_style);

    protected internal override Padding Reach => Look.Reach;

    // A panel blocks touches, but a mark on the corner of an element doesn't.
    protected internal override UiObject? HitTest(SKPoint at) =>
        Contains(at) && (HasTouchHandler || !_style.StartsWith("mark.", StringComparison.Ordinal)) ? this : null;

    protected internal override void Draw(in DrawContext context)
    {
        var shown = context.Greyed ? FrameState.Off : _state;
        if (_pressDepth != null) Squash(context.Canvas, Look.Shift(shown).Y);
        Look.Draw(context.Canvas, new(0, 0, RawBox.Width, RawBox.Height), shown, _param.Length > 0 ? _param : null);
        if (_sheen > 0 && IdleMotion == IdleMotion.Sheen) DrawSheen(context.Canvas);
    }

    internal override bool TryDrawFaded(in DrawContext context, float alpha) =>
        _sheen == 0 && _pressDepth is null or 0 && _param.Length == 0
            && Look.TryDrawFaded(context.Canvas, new(0, 0, RawBox.Width, RawBox.Height), context.Greyed ? FrameState.Off : _state, alpha);

    // There are only pictures for pressed and not pressed. In between, one of them is compressed or stretched to the right height.
    private void Squash(SKCanvas canvas, float pictureTop)
    {
        float bottom = RawBox.Height, top = ContentShift.Y;
        if (top != pictureTop) canvas.Scale(1, (bottom - top) / (bottom - pictureTop), 0, bottom);
    }

    private void DrawSheen(SKCanvas canvas)
    {
        // The button's surface, without the visible side below it.
        const float SideHeight = 8, CornerRadius = 24;
        var surface = new SKRect(0, 0, RawBox.Width, RawBox.Height - SideHeight);
        using var rounded = new SKRoundRect(surface, CornerRadius);
        canvas.ClipRoundRect(rounded, antialias: true);
        canvas.Translate(float.Lerp(-SheenWidth, surface.Width, _sheen), 0);
        Theme.Current.Frame("sweep").Draw(canvas, new(0, 0, SheenWidth, surface.Height));
    }
}
