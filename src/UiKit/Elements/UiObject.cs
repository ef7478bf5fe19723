using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>The base class of all interface elements.</summary>
public partial class UiObject : IDisposable, ISubscriber
{
    private UiEvent?[]? events;
    private float _alpha = 1;
    private bool _visible = true, _touchable = true, _greyed;
    private int _sortingOrder;
    private UiGroup? _group;

    public string Name { get; set; } = "";
    /// <summary>Any data that the owner wants to store with the element.</summary>
    public object? data { get; set; }
    /// <summary>The text from the layout's attribute data="...".</summary>
    public string baseUserData { get; set; } = "";

    public UiComponent? Parent { get; internal set; }
    public bool IsDisposed { get; private set; }
    /// <summary>The stage that the element hangs on, seen or not.</summary>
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

    /// <summary>True if neither the element itself, nor the pages of controllers, nor its group hides it.</summary>
    public bool IsShown => _visible && (PageStates == null || PageStates.Shows) && (_group == null || _group.IsShown);

    internal bool IsShownInGroup => _visible && (PageStates == null || PageStates.Shows);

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

    /// <summary>Elements with an order other than 0 stand above all others, the highest on top.</summary>
    public int DrawOrder
    {
        get => _sortingOrder;
        set
        {
            if (_sortingOrder == value) return;
            int before = _sortingOrder;
            _sortingOrder = value;
            Parent?.SortChild(this, before);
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
    /// <summary>A picture by its name or address.</summary>
    public virtual string icon { get => ""; set { } }

    /// <summary>Where the element hangs, for messages: "ShopUI.m_shopList[2]".</summary>
    public string Path
    {
        get
        {
            string own = this is UiComponent { LayoutName.Length: > 0 } component ? component.LayoutName : Name.Length > 0 ? Name : GetType().Name;
            return Parent == null || Parent is UiRoot
                ? own
                : $"{Parent.Path}.{(Name.Length > 0 ? "m_" + Name : $"{own}[{Parent.IndexOfChild(this)}]")}";
        }
    }

    /// <summary>Taps the element by code, as a player would.</summary>
    public void SimulateClick() => UiStage.Current.Click(this, new UiEventArgs { Position = ToCanvas(new(width / 2, height / 2)) });

    /// <summary>
    /// Call this when the element gets a new meaning but looks the same: the second tap of a double tap that has already begun is then
    /// ignored.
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

    internal const int EventKinds = 10;

    internal enum EventKind { Click, TouchStart, TouchMove, TouchEnd, Drop, Wheel, Size, Enter, Leave, Disposed }

    internal UiEvent? EventOrNull(EventKind kind) => events?[(int)kind];
    private UiEvent Event(EventKind kind) => (events ??= new UiEvent?[EventKinds])[(int)kind] ??= new(this);
    private bool HasHandler(EventKind kind) => events?[(int)kind] is { Count: > 0 };

    /// <summary>The element has handlers for touches, so they don't go through it.</summary>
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
        var left = Stage;
        Stage = value;
        MarkAsNew();
        if (value != null)
        {
            OnEnterStage(value);
            EventOrNull(EventKind.Enter)?.Raise();
        }
        else
        {
            OnLeaveStage(left!);
            EventOrNull(EventKind.Leave)?.Raise();
        }
    }

    /// <summary>The toolkit's own reaction to a tap, before the handlers run.</summary>
    internal virtual void Clicked(UiEventArgs args) { }

    internal virtual void GreyChanged() { }

    protected virtual void OnEnterStage(UiStage stage) { }
    protected virtual void OnLeaveStage(UiStage stage) { }

    /// <summary>The innermost element at a point given in this element's own space, or nothing if it lets touches through.</summary>
    protected internal virtual UiObject? HitTest(SKPoint at) => HasTouchHandler && Contains(at) ? this : null;

    protected bool Contains(SKPoint at) => at.X >= 0 && at.Y >= 0 && at.X < width && at.Y < height;
}
