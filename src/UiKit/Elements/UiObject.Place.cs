using SkiaSharp;

namespace Toybox.UiKit;

public partial class UiObject
{
    private float _x, _y, _width, _height, _scaleX = 1, _scaleY = 1, _rotation;
    private Vector2 _pivot;
    private bool hasTweens, placing;

    /// <summary>The position of the upper left corner in the parent, or of the pivot if <see cref="PlacedByPivot"/> is set.</summary>
    public float x { get { EnsureLayout(); return _x; } set => SetPosition(value, y); }
    public float y { get { EnsureLayout(); return _y; } set => SetPosition(x, value); }
    public float width { get { EnsureLayout(); return _width; } set => SetSize(value, height); }
    public float height { get { EnsureLayout(); return _height; } set => SetSize(width, value); }

    public Vector2 Position { get => new(x, y); set => SetPosition(value.X, value.Y); }
    public Vector2 Size { get => new(width, height); set => SetSize(value.X, value.Y); }

    /// <summary>The point, as shares of width and height, about which the element turns and grows.</summary>
    public Vector2 pivot { get => _pivot; set { _pivot = value; Invalidate(); } }
    public bool PlacedByPivot { get; set; }

    public float ScaleX { get => _scaleX; set => SetScale(value, _scaleY); }
    public float ScaleY { get => _scaleY; set => SetScale(_scaleX, value); }
    public Vector2 scale { get => new(_scaleX, _scaleY); set => SetScale(value.X, value.Y); }

    /// <summary>Degrees, clockwise.</summary>
    public float Rotation
    {
        get => _rotation;
        set
        {
            if (_rotation == value || float.IsNaN(value)) return;
            _rotation = value;
            PageStates?.Remember(ElementProperty.Turn);
            Invalidate();
        }
    }

    /// <summary>How the element is moved and resized when its parent is resized.</summary>
    public Anchor Anchor { get; set; }

    public void SetPosition(float x, float y)
    {
        float dx = x - _x, dy = y - _y;
        if (dx == 0 && dy == 0 || float.IsNaN(dx + dy)) return;
        (_x, _y) = (x, y);
        if (this is UiGroup itself) itself.MoveMembers(dx, dy);
        PageStates?.Remember(ElementProperty.Place);
        if (Parent is { scrollPane: not null } pane) pane.scrollPane.ContentChanged();
        if (!placing) _group?.MemberChanged();
        Invalidate();
    }

    public void SetSize(float width, float height)
    {
        (width, height) = (Math.Max(0, width), Math.Max(0, height));
        float dw = width - _width, dh = height - _height;
        if (dw == 0 && dh == 0 || float.IsNaN(dw + dh)) return;
        (_width, _height) = (width, height);
        SizeChanged(dw, dh);
        PageStates?.Remember(ElementProperty.Size);
        if (!placing) _group?.MemberChanged();
        Parent?.ChildResized();
        EventOrNull(EventKind.Size)?.Raise();
        Invalidate();
    }

    public void SetScale(float x, float y)
    {
        if (_scaleX == x && _scaleY == y || float.IsNaN(x + y)) return;
        (_scaleX, _scaleY) = (x, y);
        PageStates?.Remember(ElementProperty.Scale);
        Invalidate();
    }

    /// <summary>Centres the element in its parent, or on the canvas if it has none yet, and keeps it centred.</summary>
    public void Center()
    {
        Anchor = Anchor.Center | Anchor.Middle;
        var room = Parent?.Size ?? UiRoot.Ins.Size;
        SetPosition(MathF.Round((room.X - width) / 2), MathF.Round((room.Y - height) / 2));
    }

    /// <summary>Covers the whole canvas, even after it is resized.</summary>
    public void CoverCanvas()
    {
        SetPosition(0, 0);
        SetSize(UiRoot.Ins.width, UiRoot.Ins.height);
        Anchor = Anchor.All;
    }

    // ---- points: local, of the parent, of the canvas ----

    /// <summary>A point of this element in pixels of the canvas, which are also pixels of the root.</summary>
    public Vector2 ToCanvas(Vector2 point) => Map(CanvasMatrix, point);
    public Vector2 FromCanvas(Vector2 point) => CanvasMatrix.TryInvert(out var back) ? Map(back, point) : Vector2.Zero;

    /// <summary>The box that the element covers on the canvas.</summary>
    public SKRect CanvasBox => CanvasMatrix.MapRect(new(0, 0, width, height));

    private static Vector2 Map(SKMatrix matrix, Vector2 point)
    {
        var mapped = matrix.MapPoint(point.X, point.Y);
        return new(mapped.X, mapped.Y);
    }

    internal SKMatrix CanvasMatrix
    {
        get
        {
            var matrix = LocalMatrix;
            for (var up = Parent; up != null; up = up.Parent)
            {
                var offset = up.ContentOffset;
                matrix = matrix.PostConcat(SKMatrix.CreateTranslation(offset.X, offset.Y)).PostConcat(up.LocalMatrix);
            }
            return matrix;
        }
    }

    /// <summary>From this element's own space into that of its parent.</summary>
    internal SKMatrix LocalMatrix
    {
        get
        {
            EnsureLayout();
            float px = _pivot.X * _width, py = _pivot.Y * _height;
            float left = PlacedByPivot ? _x - px : _x, top = PlacedByPivot ? _y - py : _y;
            if (_scaleX == 1 && _scaleY == 1 && _rotation == 0) return SKMatrix.CreateTranslation(left, top);
            return SKMatrix.CreateScale(_scaleX, _scaleY, px, py)
                .PostConcat(SKMatrix.CreateRotationDegrees(_rotation, px, py))
                .PostConcat(SKMatrix.CreateTranslation(left, top));
        }
    }

    // ---- for the toolkit ----

    /// <summary>
    /// A second scale around the middle, which shows that the element is pressed. It only affects drawing: otherwise a tap on the edge
    /// would miss the element that has become smaller.
    /// </summary>
    internal float PressScale { get; private set; } = 1;

    internal void SetPressScale(float value)
    {
        PressScale = value;
        Invalidate();
    }

    /// <summary>Elements that calculate their own size do so here, before their position or size is read.</summary>
    protected virtual void EnsureSize() { }

    private void EnsureLayout()
    {
        EnsureSize();
        if (Parent is { NeedsArrange: true } list) list.Arrange();
        _group?.Arrange();
    }

    protected virtual void SizeChanged(float dw, float dh) { }

    /// <summary>The point that stays in place when the element's measured size changes: 0 = left or top, .5 = middle, 1 = right or bottom.</summary>
    internal Vector2 FixedPoint;

    /// <summary>Sets a measured size, without the effects of a size that is set from outside.</summary>
    internal void SetMeasured(float width, float height)
    {
        if (_width == width && _height == height) return;
        _x -= (width - _width) * FixedPoint.X;
        _y -= (height - _height) * FixedPoint.Y;
        (_width, _height) = (width, height);
        Parent?.ChildResized();
        EventOrNull(EventKind.Size)?.Raise();
        Invalidate();
    }

    /// <summary>Place and size without measuring anything.</summary>
    internal SKRect RawBox => SKRect.Create(_x, _y, _width, _height);

    /// <summary>Moves the element as its group wants it, without telling the group again.</summary>
    internal void PlaceInGroup(float x, float y)
    {
        placing = true;
        Shift(x - _x, y - _y);
        placing = false;
    }

    /// <summary>Called when the parent's size has changed by this much.</summary>
    internal void FollowParent(float dw, float dh)
    {
        if (Anchor == Anchor.None) return;
        float dx = 0, dy = 0, growX = 0, growY = 0;
        if (Anchor.HasFlag(Anchor.Left | Anchor.Right)) growX = dw;
        else if (Anchor.HasFlag(Anchor.Right)) dx = dw;
        else if (Anchor.HasFlag(Anchor.Center)) dx = dw / 2;
        if (Anchor.HasFlag(Anchor.Top | Anchor.Bottom)) growY = dh;
        else if (Anchor.HasFlag(Anchor.Bottom)) dy = dh;
        else if (Anchor.HasFlag(Anchor.Middle)) dy = dh / 2;
        Shift(dx, dy, growX, growY);
    }

    /// <summary>Moves and grows the element on all pages of its controllers, not only on those that are shown.</summary>
    internal void Shift(float dx, float dy, float growX = 0, float growY = 0)
    {
        PageStates?.MoveAll(dx, dy, growX, growY);
        if (dx != 0 || dy != 0) SetPosition(x + dx, y + dy);
        if (growX != 0 || growY != 0) SetSize(width + growX, height + growY);
        if (PageStates != null) PageStates.IsApplying = false;
    }

    // ---- short motions ----

    /// <summary>Moves the element there; the result can be configured, awaited and killed.</summary>
    public Tween AnimatePosition(Vector2 to, double seconds)
    {
        var from = Position;
        return Motion(seconds, t => Position = Vector2.Lerp(from, to, t));
    }

    public Tween AnimateY(float to, double seconds) => Motion(y, to, seconds, value => y = value);
    public Tween AnimateAlpha(float to, double seconds) => Motion(alpha, to, seconds, value => alpha = value);

    public Tween AnimateScale(Vector2 to, double seconds)
    {
        var from = scale;
        return Motion(seconds, t => scale = from + (to - from) * t);
    }

    private Tween Motion(double seconds, Action<float> step) => Motion(0, 1, seconds, step);

    private Tween Motion(float from, float to, double seconds, Action<float> step)
    {
        hasTweens = true;
        return Tween.Run(from, to, seconds, step).On(this);
    }
}

/// <summary>The sides to which an element keeps its distance. Two opposite sides: it grows with the component.</summary>
[Flags]
public enum Anchor
{
    None = 0, Left = 1, Right = 2, Top = 4, Bottom = 8,
    /// <summary>Keeps its horizontal distance to the middle.</summary>
    Center = 16,
    /// <summary>Keeps its vertical distance to the middle.</summary>
    Middle = 32,
    All = Left | Right | Top | Bottom,
}
