using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>The base class of all interface elements.</summary>
public partial class UiObject : IDisposable, ISubscriber
{
    // By EventKind.
    private UiEvent?[]? events;
    private float _alpha = 1;
    private bool _visible = true, _touchable = true, _greyed;
    private int _drawOrder;
    private UiGroup? _group;

    public string Name { get; set; } = "";
    /// <summary>Any data that the owner wants to store with the element.</summary>
    public object? data { get; set; }
    /// <summary>The text from the layout's attribute data="...".</summary>
    public string baseUserData { get; set; } = "";

    public UiComponent? Parent { get; internal set; }
    public bool IsDisposed { get; private set; }
    /// <summary>Null until the element is added to the canvas, itself or with a parent. Invisible elements have a stage too.</summary>
    public UiStage? Stage { get; private set; }
    public bool IsOnStage => Stage != null;

    public UiEvent onClick => Event(EventKind.Click);
    public UiEvent TouchStarted => Event(EventKind.TouchStart);
    public UiEvent TouchMoved => Event(EventKind.TouchMove);
    public UiEvent TouchEnded => Event(EventKind.TouchEnd);
    /// <summary>Raised when something was dragged here and dropped; the event's data is the dropped object.</summary>
    public UiEvent ItemDropped => Event(EventKind.Drop);
    public UiEvent WheelTurned => Event(EventKind.Wheel);
    public UiEvent Resized => Event(EventKind.Size);
    public UiEvent EnteredStage => Event(EventKind.Enter);
    public UiEvent LeftStage => Event(EventKind.Leave);
    /// <summary>Raised when the element was disposed.</summary>
    public UiEvent Disposed => Event(EventKind.Disposed);

    public float alpha
    {
        get => _alpha;
        set
        {
            if (_alpha == value || float.IsNaN(value)) return;
            _alpha = Math.Clamp(value, 0, 1);
            PageStates?.Remember(ElementProperty.Alpha);
            Invalidate();
        }
    }

    /// <summary>An invisible element receives no touches. Pages and groups can hide it as well; see <see cref="IsShown"/>.</summary>
    public bool visible
    {
        get => _visible;
        set
        {
            if (_visible == value) return;
            _visible = value;
            VisibilityChanged();
        }
    }

    /// <summary>False if the element itself, a page of a controller, or its group hides it. Its parents don't matter.</summary>
    public bool IsShown => IsShownInGroup && (_group == null || _group.IsShown);

    /// <summary>The same without regard to the group, which uses it to arrange its members.</summary>
    internal bool IsShownInGroup => _visible && (PageStates == null || PageStates.IsShown);

    /// <summary>Whether the element receives touches. If not, they go to the elements below it.</summary>
    public bool touchable
    {
        get => _touchable;
        set
        {
            if (_touchable == value) return;
            _touchable = value;
            PageStates?.Remember(ElementProperty.Touchable);
        }
    }

    /// <summary>Draws the element and its children as disabled. It still receives touches.</summary>
    public bool greyed
    {
        get => _greyed;
        set
        {
            if (_greyed == value) return;
            _greyed = value;
            PageStates?.Remember(ElementProperty.Greyed);
            GreyChanged();
            Invalidate();
        }
    }

    /// <summary>Neither greyed nor untouchable.</summary>
    public bool IsEnabled
    {
        get => !_greyed && _touchable;
        set
        {
            greyed = !value;
            touchable = value;
        }
    }

    /// <summary>Elements with an order other than 0 are above all others of the same parent, the highest on top.</summary>
    public int DrawOrder
    {
        get => _drawOrder;
        set
        {
            if (_drawOrder == value) return;
            int oldOrder = _drawOrder;
            _drawOrder = value;
            Parent?.SortChild(this, oldOrder);
        }
    }

    public UiGroup? Group
    {
        get => _group;
        set
        {
            if (_group == value) return;
            _group?.Members.Remove(this);
            _group = value;
            value?.Members.Add(this);
            value?.MemberChanged();
            Invalidate();
        }
    }

    /// <summary>The element's text, if it has one.</summary>
    public virtual string text { get => ""; set { } }
    /// <summary>The name or address of the element's picture, if it has one.</summary>
    public virtual string icon { get => ""; set { } }

    /// <summary>Describes in messages which element it is: "ShopUI.m_shopList.ShopNode[2]".</summary>
    public string Path
    {
        get
        {
            string layoutName = (this as UiComponent)?.LayoutName ?? "";
            string typeName = layoutName.Length > 0 ? layoutName : GetType().Name;
            if (Parent is null or UiRoot) return layoutName.Length == 0 && Name.Length > 0 ? Name : typeName;
            return Parent.Path + "." + (Name.Length > 0 ? "m_" + Name : $"{typeName}[{Parent.IndexOfChild(this)}]");
        }
    }

    /// <summary>Taps the element by code, even if a player couldn't reach it.</summary>
    public void SimulateClick() => UiStage.Current.Click(this, new UiEventArgs { Position = ToCanvas(new(width / 2, height / 2)) });

    /// <summary>
    /// Call this when a tap on the element now does something different. If the player is in the middle of a double tap, its second tap is
    /// then ignored.
    /// </summary>
    public void MarkAsNew()
    {
        if (Stage != null) NewSince = Stage.Now;
    }

    public void RemoveFromParent() => Parent?.RemoveChild(this);

    public virtual void Dispose()
    {
        if (IsDisposed) return;
        IsDisposed = true;
        RemoveFromParent();
        Group = null;
        if (hasTweens) Tween.KillAll(this);
        subscriptions?.EndAll();
        EventOrNull(EventKind.Disposed)?.Raise();
        GC.SuppressFinalize(this);
    }

    private Subscriptions? subscriptions;

    /// <summary>Event subscriptions that end when the element is disposed; for a view, also when it is closed or opened again.</summary>
    public Subscriptions Subscriptions => subscriptions ??= new();

    // ---- for the toolkit ----

    /// <summary>When the element was added to the stage or last marked as new, in unscaled time.</summary>
    internal double NewSince;

    internal enum EventKind { Click, TouchStart, TouchMove, TouchEnd, Drop, Wheel, Size, Enter, Leave, Disposed }

    private const int EventKindCount = (int)EventKind.Disposed + 1;

    /// <summary>Null if nothing has used the event yet. Most elements never need most of the events.</summary>
    internal UiEvent? EventOrNull(EventKind kind) => events?[(int)kind];

    private UiEvent Event(EventKind kind)
    {
        events ??= new UiEvent?[EventKindCount];
        return events[(int)kind] ??= new(this);
    }

    private bool HasHandler(EventKind kind) => events?[(int)kind] is { Count: > 0 };

    /// <summary>
    /// An element with such handlers receives touches, even if its kind usually lets them through. Handlers of moves don't count: they only
    /// follow touches that began for another reason.
    /// </summary>
    internal bool HasTouchHandler => events != null
        && (HasHandler(EventKind.Click) || HasHandler(EventKind.TouchStart) || HasHandler(EventKind.TouchEnd) || HasHandler(EventKind.Drop));

    /// <summary>Marks the screen as outdated, so that it is drawn again.</summary>
    internal void Invalidate() => Stage?.Repaint();

    internal void VisibilityChanged()
    {
        _group?.MemberChanged();
        Invalidate();
    }

    internal void SetStage(UiStage? value)
    {
        if (Stage == value) return;
        var oldStage = Stage;
        Stage = value;
        MarkAsNew();
        if (value != null)
        {
            OnEnterStage(value);
            EventOrNull(EventKind.Enter)?.Raise();
        }
        else
        {
            OnLeaveStage(oldStage!);
            EventOrNull(EventKind.Leave)?.Raise();
        }
    }

    /// <summary>The element's built-in reaction to a tap, before the handlers run.</summary>
    internal virtual void Clicked(UiEventArgs args) { }

    internal virtual void GreyChanged() { }

    protected virtual void OnEnterStage(UiStage stage) { }
    protected virtual void OnLeaveStage(UiStage stage) { }

    /// <summary>The innermost element that receives a touch at this point, given in own coordinates; null if the touch goes through.</summary>
    protected internal virtual UiObject? HitTest(SKPoint at) => HasTouchHandler && Contains(at) ? this : null;

    protected bool Contains(SKPoint at) => at.X >= 0 && at.Y >= 0 && at.X < width && at.Y < height;
}
