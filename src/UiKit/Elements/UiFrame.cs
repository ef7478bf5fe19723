using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

/// <summary>The animation that a frame plays all the time.</summary>
internal enum IdleMotion { None, Pulse, Turn, Sheen }

/// <summary>A frame of the theme: panel, plate, row, bar, mark.</summary>
public sealed class UiFrame : UiObject, IStyled
{
    // The buttons of rows are lower than the main button of a screen.
    private const float MainButtonHeight = 88, SheenWidth = 80;

    private float _sheen;
    private float? _sunk;
    private string _style = "", _param = "";
    private FrameState _state;
    private FrameStyle? resolved;

    public string Style
    {
        get => _style;
        set
        {
            if (_style == value) return;
            (_style, resolved) = (value, null);
            PageStates?.Remember(ElementProperty.Style);
            Parent?.FrameChanged(this);
            Redraw();
        }
    }

    /// <summary>An argument that some frames need: how full a bar is, the character on a seal.</summary>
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

    /// <summary>The distance from the edges at which the frame is completely opaque; negative for frames that are not.</summary>
    internal float SolidInset => IsBackdrop ? 0 : _style switch { "panel" => 20, "panel.inner" => 7, _ => -1 };

    internal IdleMotion IdleMotion => _style switch
    {
        "mark.red" => IdleMotion.Pulse,
        "rays.reward" or "glow.chest" => IdleMotion.Turn,
        "button.primary" when height >= MainButtonHeight => IdleMotion.Sheen,
        _ => IdleMotion.None,
    };

    /// <summary>The last round of drawing in which it was not hidden.</summary>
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

    /// <summary>How far the face is pressed down, from 0 to 1; a little below 0 as it springs back.</summary>
    internal float PressDepth
    {
        set
        {
            if (_sunk == value) return;
            _sunk = value;
            Parent?.FrameMoved(this);
            Redraw();
        }
    }

    /// <summary>How far the button's surface and its content are moved from their normal position.</summary>
    internal SKPoint FaceShift => _sunk is { } share ? new(0, Frame.Shift(FrameState.Pressed).Y * share) : Frame.Shift(_state);

    /// <summary>Whether the frame shows the state of the button that contains it. False when the layout sets a state.</summary>
    internal bool FollowsButton = true;

    internal FrameStyle Frame => resolved ??= Theme.Current.Frame(_style);

    protected internal override Padding Reach => Frame.Reach;

    // A panel blocks touches, but a mark on the corner of an element doesn't.
    protected internal override UiObject? HitTest(SKPoint at) =>
        Contains(at) && (HasTouchHandler || !_style.StartsWith("mark.", StringComparison.Ordinal)) ? this : null;

    protected internal override void Draw(in DrawContext context)
    {
        var shown = context.Greyed ? FrameState.Off : _state;
        if (_sunk != null) Squash(context.Canvas, Frame.Shift(shown).Y);
        Frame.Draw(context.Canvas, new(0, 0, RawBox.Width, RawBox.Height), shown, _param.Length > 0 ? _param : null);
        if (_sheen > 0 && IdleMotion == IdleMotion.Sheen) DrawSheen(context.Canvas);
    }

    internal override bool TryDrawFaded(in DrawContext context, float alpha) =>
        _sheen == 0 && _sunk is null or 0 && _param.Length == 0
            && Frame.TryDrawFaded(context.Canvas, new(0, 0, RawBox.Width, RawBox.Height), context.Greyed ? FrameState.Off : _state, alpha);

    // There are only pictures for pressed and not pressed. In between, one of them is compressed to the right height.
    private void Squash(SKCanvas canvas, float pictureTop)
    {
        float bottom = RawBox.Height, faceTop = FaceShift.Y;
        if (faceTop != pictureTop) canvas.Scale(1, (bottom - faceTop) / (bottom - pictureTop), 0, bottom);
    }

    private void DrawSheen(SKCanvas canvas)
    {
        const float Lip = 8, Radius = 24;
        var face = new SKRect(0, 0, RawBox.Width, RawBox.Height - Lip);
        using var rounded = new SKRoundRect(face, Radius);
        canvas.ClipRoundRect(rounded, antialias: true);
        canvas.Translate(float.Lerp(-SheenWidth, face.Width, _sheen), 0);
        Theme.Current.Frame("sweep").Draw(canvas, new(0, 0, SheenWidth, face.Height));
    }
}
