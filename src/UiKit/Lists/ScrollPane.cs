using SkiaSharp;

namespace Toybox.UiKit;

[Flags]
public enum ScrollDirection { None = 0, Vertical = 1, Horizontal = 2, Both = 3 }

/// <summary>
/// Makes a component scrollable: its content can be larger than the component, and can be moved by finger, wheel and code.
/// </summary>
public sealed partial class ScrollPane
{
    private readonly UiComponent owner;
    /// <summary>How far the content has been scrolled: (0, 0) = at its beginning.</summary>
    private Vector2 position;
    private Vector2 contentSize;
    /// <summary>The owner sets the size itself instead of having it measured.</summary>
    private bool isSizeSetByOwner;
    private bool needsMeasuring = true;

    internal ScrollPane(UiComponent owner)
    {
        this.owner = owner;
        Scrolled = new(owner);
        ScrollEnded = new(owner);
    }

    internal UiComponent Owner => owner;
    public UiEvent Scrolled { get; }
    public UiEvent ScrollEnded { get; }

    public ScrollDirection Direction { get; set; } = ScrollDirection.Vertical;
    /// <summary>Whether fingers can move the content; wheel and code always can.</summary>
    public bool IsDraggable { get; set; } = true;
    /// <summary>Whether scrolling only stops at whole pages.</summary>
    public bool StopsAtPages { get; set; }
    /// <summary>How many pixels a step of the mouse wheel scrolls.</summary>
    public float StepLength { get; set; } = 90;
    /// <summary>The length in pixels over which the content fades out at an edge with more content behind it.</summary>
    public float FadeLength { get; set; }
    /// <summary>Empty space around the content: left, top, right, bottom.</summary>
    public SKRect Padding { get; set; }

    public float ViewWidth => owner.width - Padding.Left - Padding.Right;
    public float ViewHeight => owner.height - Padding.Top - Padding.Bottom;
    public float ContentWidth { get { Measure(); return contentSize.X; } }
    public float ContentHeight { get { Measure(); return contentSize.Y; } }

    public float ScrollX { get => position.X; set => ScrollTo(new(value, position.Y)); }
    public float ScrollY { get => position.Y; set => ScrollTo(new(position.X, value)); }

    /// <summary>How far the content has been scrolled sideways: 0 = beginning, 1 = end.</summary>
    public float HorizontalShare { get => MaxScroll.X <= 0 ? 0 : position.X / MaxScroll.X; set => ScrollX = MaxScroll.X * value; }
    /// <summary>How far it has been scrolled down: 0 = top, 1 = bottom.</summary>
    public float percY { get => MaxScroll.Y <= 0 ? 0 : position.Y / MaxScroll.Y; set => ScrollY = MaxScroll.Y * value; }

    /// <summary>The index of the page that is mostly visible, if the content scrolls sideways page by page. Setting it glides there.</summary>
    public int CurrentPage
    {
        get => ViewWidth <= 0 ? 0 : (int)MathF.Floor(position.X / ViewWidth + .5f);
        set => ScrollTo(new(value * ViewWidth, position.Y), animated: true);
    }

    public void ScrollTo(Vector2 target, bool animated = false)
    {
        var max = MaxScroll;
        target = Vector2.Clamp(target, Vector2.Zero, max);
        if (animated && owner.IsOnStage)
        {
            Glide(target, .3);
            return;
        }
        Stop();
        Move(target);
        // The last rows of a virtual list may be higher than estimated. They are only measured when they are visible, so it needs several tries.
        bool isToEnd = target.Y > 0 && target.Y >= max.Y;
        const int MaxTries = 8;
        for (int i = 0; i < MaxTries && isToEnd && MaxScroll.Y != position.Y; i++) Move(new(position.X, MaxScroll.Y));
    }

    public void ScrollToTop(bool animated = false) => ScrollTo(new(position.X, 0), animated);
    public void ScrollToBottom(bool animated = false) => ScrollTo(new(position.X, MaxScroll.Y), animated);
    public void ScrollUp(float steps = 1, bool animated = true) => ScrollTo(ScrollTarget - new Vector2(0, steps * StepLength), animated);
    public void ScrollDown(float steps = 1, bool animated = true) => ScrollUp(-steps, animated);

    /// <summary>Scrolls just far enough to make a child visible or, with "first", until it is at the start of the view.</summary>
    public void ScrollIntoView(UiObject child, bool animated = false, bool first = false) =>
        ScrollIntoView(SKRect.Create(child.x, child.y, child.width, child.height), animated, first);

    public void ScrollIntoView(SKRect box, bool animated = false, bool first = false)
    {
        float x = PositionThatShows(box.Left, box.Right, ScrollTarget.X, ViewWidth, first);
        float y = PositionThatShows(box.Top, box.Bottom, ScrollTarget.Y, ViewHeight, first);
        ScrollTo(new(x, y), animated);
    }

    private static float PositionThatShows(float start, float end, float current, float viewLength, bool first)
    {
        bool isTooLong = end - start > viewLength;
        if (first || isTooLong || start < current) return start;
        return end > current + viewLength ? end - viewLength : current;
    }

    /// <summary>Where the content will be when it stops moving.</summary>
    private Vector2 ScrollTarget => IsMoving ? to : position;

    private Vector2 MaxScroll
    {
        get
        {
            Measure();
            return new(Direction.HasFlag(ScrollDirection.Horizontal) ? Math.Max(0, contentSize.X - ViewWidth) : 0,
                Direction.HasFlag(ScrollDirection.Vertical) ? Math.Max(0, contentSize.Y - ViewHeight) : 0);
        }
    }

    // ---- for the component ----

    /// <summary>How far the children are moved from their positions.</summary>
    internal SKPoint Offset => new(Padding.Left - MathF.Round(position.X), Padding.Top - MathF.Round(position.Y));

    internal void ContentChanged() => needsMeasuring = true;

    internal void SizeChanged()
    {
        needsMeasuring = true;
        // While it is dragged or glides back, the content may be beyond its ends.
        if (!IsDragging && !IsMoving) Move(Vector2.Clamp(position, Vector2.Zero, MaxScroll));
    }

    /// <summary>Called by lists, which know the size of their content even if not all rows exist.</summary>
    internal void SetContentSize(float width, float height)
    {
        isSizeSetByOwner = true;
        contentSize = new(width, height);
        if (!IsDragging && !IsMoving) Move(Vector2.Clamp(position, Vector2.Zero, MaxScroll));
    }

    private void Measure()
    {
        if (owner.NeedsArrange) owner.Arrange();
        if (!needsMeasuring || isSizeSetByOwner) return;
        needsMeasuring = false;
        float right = 0, bottom = 0;
        foreach (var child in owner._children)
        {
            if (!child.IsShown || child is UiGroup) continue;
            right = Math.Max(right, child.x + child.width);
            bottom = Math.Max(bottom, child.y + child.height);
        }
        contentSize = new(right, bottom);
    }

    private void Move(Vector2 newPosition)
    {
        if (newPosition == position) return;
        position = newPosition;
        // A virtual list creates its newly visible rows here, before the handlers look for them.
        owner.Scrolled();
        owner.Invalidate();
        Scrolled.Raise();
    }
}
