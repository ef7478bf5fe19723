using SkiaSharp;

namespace Toybox.UiKit;

// Position, size, scale and rotation.
public partial class UiObject
{
    private float _x, _y, _width, _height, _scaleX = 1, _scaleY = 1, _rotation;
    private Vector2 _pivot;
    private bool hasTweens, isPlacedByGroup;

    /// <summary>The position of the upper left corner in the parent, or of the pivot if <see cref="PlacedByPivot"/> is set.</summary>
    public float x { get { EnsureLayout(); return _x; } set => SetPosition(value, y); }
    public float y { get { EnsureLayout(); return _y; } set => SetPosition(x, value); }
    public float width { get { EnsureLayout(); return _width; } set => SetSize(value, height); }
    public float height { get { EnsureLayout(); return _height; } set => SetSize(width, value); }

    public Vector2 Position { get => new(x, y); set => SetPosition(value.X, value.Y); }
    public Vector2 Size { get => new(width, height); set => SetSize(value.X, value.Y); }

    /// <summary>The centre for rotation and scaling, relative to the size: (0, 0) = upper left corner, (.5, .5) = middle.</summary>
    public Vector2 pivot { get => _pivot; set { _pivot = value; Invalidate(); } }
    /// <summary>Whether the position is that of the pivot instead of the upper left corner.</summary>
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
        // Ignores NaN, the result of a wrong calculation, because the element could never be moved away from there.
        if (dx == 0 && dy == 0 || float.IsNaN(dx + dy)) return;
        (_x, _y) = (x, y);
        if (this is UiGroup group) group.MoveMembers(dx, dy);
        PageStates?.Remember(ElementProperty.Place);
        Parent?.scrollPane?.ContentChanged();
        if (!isPlacedByGroup) _group?.MemberChanged();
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
        if (!isPlacedByGroup) _group?.MemberChanged();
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
        var space = Parent?.Size ?? UiRoot.Ins.Size;
        SetPosition(MathF.Round((space.X - width) / 2), MathF.Round((space.Y - height) / 2));
    }

    /// <summary>Covers the whole canvas, even after it is resized.</summary>
    public void CoverCanvas()
    {
        SetPosition(0, 0);
        SetSize(UiRoot.Ins.width, UiRoot.Ins.height);
        Anchor = Anchor.All;
    }

    // ---- conversion between the element's own coordinates and those of the canvas ----

    /// <summary>Converts a point from the element's own coordinates to those of the canvas.</summary>
    public Vector2 ToCanvas(Vector2 point) => Map(CanvasMatrix, point);
    public Vector2 FromCanvas(Vector2 point) => CanvasMatrix.TryInvert(out var fromCanvas) ? Map(fromCanvas, point) : Vector2.Zero;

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
            for (var parent = Parent; parent != null; parent = parent.Parent)
            {
                var scrolled = parent.ContentOffset;
                matrix = matrix.PostConcat(SKMatrix.CreateTranslation(scrolled.X, scrolled.Y)).PostConcat(parent.LocalMatrix);
            }
            return matrix;
        }
    }

    /// <summary>Converts the element's own coordinates to those of its parent.</summary>
    internal SKMatrix LocalMatrix
    {
        get
        {
            EnsureLayout();
            float pivotX = _pivot.X * _width, pivotY = _pivot.Y * _height;
            float left = PlacedByPivot ? _x - pivotX : _x, top = PlacedByPivot ? _y - pivotY : _y;
            if (_scaleX == 1 && _scaleY == 1 && _rotation == 0) return SKMatrix.CreateTranslation(left, top);
            return SKMatrix.CreateScale(_scaleX, _scaleY, pivotX, pivotY)
                .PostConcat(SKMatrix.CreateRotationDegrees(_rotation, pivotX, pivotY))
                .PostConcat(SKMatrix.CreateTranslation(left, top));
        }
    }

    // ---- for the toolkit ----

    /// <summary>
    /// An additional scale around the middle, which makes a pressed button smaller. It only affects drawing: otherwise a finger at the edge
    /// would no longer be on the button.
    /// </summary>
    internal float PressScale { get; private set; } = 1;

    internal void SetPressScale(float value)
    {
        PressScale = value;
        Invalidate();
    }

    /// <summary>Called before the position or size is read, so that an element can calculate its size.</summary>
    protected virtual void EnsureSize() { }

    /// <summary>Calculates the position and size, if the element itself, its list or its group determines them.</summary>
    private void EnsureLayout()
    {
        EnsureSize();
        if (Parent is { NeedsArrange: true } list) list.Arrange();
        _group?.Arrange();
    }

    /// <summary>Called after the width and height have changed by these amounts.</summary>
    protected virtual void SizeChanged(float dw, float dh) { }

    /// <summary>The point that stays in place when the calculated size changes: 0 = left or top, .5 = middle, 1 = right or bottom.</summary>
    internal Vector2 FixedPoint;

    /// <summary>Sets the size that the element has calculated. Pages don't remember it, and groups aren't told.</summary>
    internal void SetCalculatedSize(float width, float height)
    {
        if (_width == width && _height == height) return;
        _x -= (width - _width) * FixedPoint.X;
        _y -= (height - _height) * FixedPoint.Y;
        (_width, _height) = (width, height);
        Parent?.ChildResized();
        EventOrNull(EventKind.Size)?.Raise();
        Invalidate();
    }

    /// <summary>The last known position and size. Unlike <see cref="x"/> and <see cref="width"/>, it never calculates them.</summary>
    internal SKRect RawBox => SKRect.Create(_x, _y, _width, _height);

    /// <summary>Called by the element's group, which isn't told about the change again.</summary>
    internal void PlaceInGroup(float x, float y)
    {
        isPlacedByGroup = true;
        Shift(x - _x, y - _y);
        isPlacedByGroup = false;
    }

    /// <summary>Moves and resizes the element as its <see cref="Anchor"/> says, after the parent's size has changed by these amounts.</summary>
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

    /// <summary>Moves and resizes the element on all pages of its controllers, not only on the current ones.</summary>
    internal void Shift(float dx, float dy, float growX = 0, float growY = 0)
    {
        if (PageStates != null)
        {
            PageStates.ShiftAllPages(dx, dy, growX, growY);
            // That has already changed the remembered values of the current page.
            PageStates.IsApplying = true;
        }
        if (dx != 0 || dy != 0) SetPosition(x + dx, y + dy);
        if (growX != 0 || growY != 0) SetSize(width + growX, height + growY);
        if (PageStates != null) PageStates.IsApplying = false;
    }

    // ---- animations of a single property; the returned tween can be configured, awaited and killed ----

    public Tween AnimatePosition(Vector2 to, double seconds)
    {
        var from = Position;
        return Animate(0, 1, seconds, progress => Position = Vector2.Lerp(from, to, progress));
    }

    public Tween AnimateY(float to, double seconds) => Animate(y, to, seconds, value => y = value);
    public Tween AnimateAlpha(float to, double seconds) => Animate(alpha, to, seconds, value => alpha = value);

    public Tween AnimateScale(Vector2 to, double seconds)
    {
        var from = scale;
        return Animate(0, 1, seconds, progress => scale = from + (to - from) * progress);
    }

    private Tween Animate(float from, float to, double seconds, Action<float> setValue)
    {
        hasTweens = true;
        return Tween.Run(from, to, seconds, setValue).On(this);
    }
}

/// <summary>
/// The sides of the parent to which an element keeps its distance when the parent is resized. With two opposite sides, it grows with the
/// parent.
/// </summary>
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
