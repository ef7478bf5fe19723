using SkiaSharp;

namespace Toybox.UiKit;

[Flags]
public enum ScrollWay { None = 0, Vertical = 1, Horizontal = 2, Both = 3 }

/// <summary>Lets the content of a component be larger than the component, and be moved by finger, wheel and code.</summary>
public sealed partial class ScrollPane
{
    private readonly UiComponent owner;
    private Vector2 position, content;
    private bool isOld = true, isFixedContent;

    internal ScrollPane(UiComponent owner)
    {
        this.owner = owner;
        onScroll = new(owner);
        onScrollEnd = new(owner);
    }

    internal UiComponent Owner => owner;
    public UiEvent onScroll { get; }
    public UiEvent onScrollEnd { get; }

    public ScrollWay way { get; set; } = ScrollWay.Vertical;
    /// <summary>Whether fingers can move the content; wheel and code always can.</summary>
    public bool touchEffect { get; set; } = true;
    public bool bounces { get; set; } = true;
    /// <summary>Stops only at whole views.</summary>
    public bool pageMode { get; set; }
    /// <summary>Stops only at the beginning of an item.</summary>
    public bool snapToItem { get; set; }
    public float scrollStep { get; set; } = 90;
    /// <summary>Over how many pixels the content fades out at edges behind which there is more.</summary>
    public float fade { get; set; }
    /// <summary>Free room around the content: left, top, right, bottom.</summary>
    public SKRect pad { get; set; }

    public float viewWidth => owner.width - pad.Left - pad.Right;
    public float viewHeight => owner.height - pad.Top - pad.Bottom;
    public float contentWidth { get { Measure(); return content.X; } }
    public float contentHeight { get { Measure(); return content.Y; } }

    public float posX { get => position.X; set => SetPos(new(value, position.Y)); }
    public float posY { get => position.Y; set => SetPos(new(position.X, value)); }

    /// <summary>0 = beginning, 1 = end.</summary>
    public float percX { get => Most.X <= 0 ? 0 : position.X / Most.X; set => posX = Most.X * value; }
    public float percY { get => Most.Y <= 0 ? 0 : position.Y / Most.Y; set => posY = Most.Y * value; }

    public int currentPageX { get => Page(position.X, viewWidth); set => SetPos(new(value * viewWidth, position.Y), true); }

    public void SetPos(Vector2 wanted, bool animated = false)
    {
        var most = Most;
        wanted = Vector2.Clamp(wanted, Vector2.Zero, most);
        if (animated && owner.onStage)
        {
            Glide(wanted, .3);
            return;
        }
        Stop();
        Move(wanted);
        // The last rows of a virtual list may turn out higher than thought.
        bool toEnd = wanted.Y > 0 && wanted.Y >= most.Y;
        for (int i = 0; i < 8 && toEnd && Most.Y != position.Y; i++) Move(new(position.X, Most.Y));
    }

    public void ScrollTop(bool animated = false) => SetPos(new(position.X, 0), animated);
    public void ScrollBottom(bool animated = false) => SetPos(new(position.X, Most.Y), animated);
    public void ScrollUp(float steps = 1, bool animated = true) => SetPos(Goal - new Vector2(0, steps * scrollStep), animated);
    public void ScrollDown(float steps = 1, bool animated = true) => ScrollUp(-steps, animated);

    /// <summary>Scrolls as little as needed to see a child or box, or until it stands first.</summary>
    public void ScrollToView(UiObject child, bool animated = false, bool first = false) =>
        ScrollToView(SKRect.Create(child.x, child.y, child.width, child.height), animated, first);

    public void ScrollToView(SKRect box, bool animated = false, bool first = false) =>
        SetPos(new(Reach(Goal.X, viewWidth, box.Left, box.Right, first), Reach(Goal.Y, viewHeight, box.Top, box.Bottom, first)), animated);

    private static float Reach(float now, float view, float start, float end, bool first) =>
        first || start < now || end - start > view ? start : end > now + view ? end - view : now;

    private static int Page(float position, float view) => view <= 0 ? 0 : (int)MathF.Floor(position / view + .5f);

    private Vector2 Goal => isMoving ? to : position;

    private Vector2 Most
    {
        get
        {
            Measure();
            return new(way.HasFlag(ScrollWay.Horizontal) ? Math.Max(0, content.X - viewWidth) : 0,
                way.HasFlag(ScrollWay.Vertical) ? Math.Max(0, content.Y - viewHeight) : 0);
        }
    }

    // ---- for the component ----

    internal SKPoint Offset => new(pad.Left - MathF.Round(position.X), pad.Top - MathF.Round(position.Y));

    internal void ContentChanged() => isOld = true;

    internal void SizeChanged()
    {
        isOld = true;
        if (!isDragging && !isMoving) Move(Vector2.Clamp(position, Vector2.Zero, Most));
    }

    /// <summary>The owner knows how large its content is, though not all of it may exist.</summary>
    internal void SetContent(float width, float height)
    {
        isFixedContent = true;
        content = new(width, height);
        if (!isDragging && !isMoving) Move(Vector2.Clamp(position, Vector2.Zero, Most));
    }

    private void Measure()
    {
        if (owner.needsArrange) owner.Arrange();
        if (!isOld || isFixedContent) return;
        isOld = false;
        float right = 0, bottom = 0;
        foreach (var child in owner._children)
        {
            if (!child.isShown || child is UiGroup) continue;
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
        owner.Changed();
        onScroll.Call();
    }
}
