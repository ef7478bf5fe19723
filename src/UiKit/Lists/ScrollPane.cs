using SkiaSharp;

namespace Toybox.UiKit;

[Flags]
public enum ScrollDirection { None = 0, Vertical = 1, Horizontal = 2, Both = 3 }

/// <summary>Lets the content of a component be larger than the component, and be moved by finger, wheel and code.</summary>
public sealed partial class ScrollPane
{
    private readonly UiComponent owner;
    private Vector2 position, content;
    private bool needsLayout = true, isFixedContent;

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
    public float StepLength { get; set; } = 90;
    /// <summary>The length in pixels over which the content fades out at an edge with more content behind it.</summary>
    public float FadeLength { get; set; }
    /// <summary>Empty space around the content: left, top, right, bottom.</summary>
    public SKRect Padding { get; set; }

    public float ViewWidth => owner.width - Padding.Left - Padding.Right;
    public float ViewHeight => owner.height - Padding.Top - Padding.Bottom;
    public float ContentWidth { get { Measure(); return content.X; } }
    public float ContentHeight { get { Measure(); return content.Y; } }

    public float ScrollX { get => position.X; set => ScrollTo(new(value, position.Y)); }
    public float ScrollY { get => position.Y; set => ScrollTo(new(position.X, value)); }

    /// <summary>0 = beginning, 1 = end.</summary>
    public float HorizontalShare { get => MaxScroll.X <= 0 ? 0 : position.X / MaxScroll.X; set => ScrollX = MaxScroll.X * value; }
    public float percY { get => MaxScroll.Y <= 0 ? 0 : position.Y / MaxScroll.Y; set => ScrollY = MaxScroll.Y * value; }

    public int CurrentPage { get => Page(position.X, ViewWidth); set => ScrollTo(new(value * ViewWidth, position.Y), true); }

    public void ScrollTo(Vector2 wanted, bool animated = false)
    {
        var most = MaxScroll;
        wanted = Vector2.Clamp(wanted, Vector2.Zero, most);
        if (animated && owner.IsOnStage)
        {
            Glide(wanted, .3);
            return;
        }
        Stop();
        Move(wanted);
        // The last rows of a virtual list may be higher than estimated, so it repeats until the end is reached.
        bool toEnd = wanted.Y > 0 && wanted.Y >= most.Y;
        for (int i = 0; i < 8 && toEnd && MaxScroll.Y != position.Y; i++) Move(new(position.X, MaxScroll.Y));
    }

    public void ScrollToTop(bool animated = false) => ScrollTo(new(position.X, 0), animated);
    public void ScrollToBottom(bool animated = false) => ScrollTo(new(position.X, MaxScroll.Y), animated);
    public void ScrollUp(float steps = 1, bool animated = true) => ScrollTo(ScrollTarget - new Vector2(0, steps * StepLength), animated);
    public void ScrollDown(float steps = 1, bool animated = true) => ScrollUp(-steps, animated);

    /// <summary>Scrolls just far enough to make a child or box visible, or until it is the first visible one.</summary>
    public void ScrollIntoView(UiObject child, bool animated = false, bool first = false) =>
        ScrollIntoView(SKRect.Create(child.x, child.y, child.width, child.height), animated, first);

    public void ScrollIntoView(SKRect box, bool animated = false, bool first = false) =>
        ScrollTo(new(Reach(ScrollTarget.X, ViewWidth, box.Left, box.Right, first), Reach(ScrollTarget.Y, ViewHeight, box.Top, box.Bottom, first)), animated);

    private static float Reach(float now, float view, float start, float end, bool first) =>
        first || start < now || end - start > view ? start : end > now + view ? end - view : now;

    private static int Page(float position, float view) => view <= 0 ? 0 : (int)MathF.Floor(position / view + .5f);

    private Vector2 ScrollTarget => IsMoving ? to : position;

    private Vector2 MaxScroll
    {
        get
        {
            Measure();
            return new(Direction.HasFlag(ScrollDirection.Horizontal) ? Math.Max(0, content.X - ViewWidth) : 0,
                Direction.HasFlag(ScrollDirection.Vertical) ? Math.Max(0, content.Y - ViewHeight) : 0);
        }
    }

    // ---- for the component ----

    internal SKPoint Offset => new(Padding.Left - MathF.Round(position.X), Padding.Top - MathF.Round(position.Y));

    internal void ContentChanged() => needsLayout = true;

    internal void SizeChanged()
    {
        needsLayout = true;
        if (!IsDragging && !IsMoving) Move(Vector2.Clamp(position, Vector2.Zero, MaxScroll));
    }

    /// <summary>Sets the size of the content. For owners that know it although not all of the content exists.</summary>
    internal void SetContent(float width, float height)
    {
        isFixedContent = true;
        content = new(width, height);
        if (!IsDragging && !IsMoving) Move(Vector2.Clamp(position, Vector2.Zero, MaxScroll));
    }

    private void Measure()
    {
        if (owner.NeedsArrange) owner.Arrange();
        if (!needsLayout || isFixedContent) return;
        needsLayout = false;
        float right = 0, bottom = 0;
        foreach (var child in owner._children)
        {
            if (!child.IsShown || child is UiGroup) continue;
            right = Math.Max(right, child.x + child.width);
            bottom = Math.Max(bottom, child.y + child.height);
        }
        content = new(right, bottom);
    }

    private void Move(Vector2 wanted)
    {
        if (wanted == position) return;
        position = wanted;
        owner.Scrolled();
        owner.Invalidate();
        Scrolled.Raise();
    }
}
