using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>Everything that a screen is made of.</summary>
public partial class UiObject : IDisposable, ISubscriber
{
    private UiEvent?[]? events;
    private float _alpha = 1;
    private bool _visible = true, _touchable = true, _greyed;
    private int _sortingOrder;
    private UiGroup? _group;

    public string name { get; set; } = "";
    /// <summary>Whatever the owner wants to remember with the element.</summary>
    public object? data { get; set; }
    /// <summary>The text that the layout gives along as data="...".</summary>
    public string baseUserData { get; set; } = "";

    public UiComponent? parent { get; internal set; }
    public bool isDisposed { get; private set; }
    /// <summary>The stage that the element hangs on, seen or not.</summary>
    public UiStage? stage { get; private set; }
    public bool onStage => stage != null;

    public UiEvent onClick => Event(EventKind.Click);
    public UiEvent onTouchBegin => Event(EventKind.TouchBegin);
    public UiEvent onTouchMove => Event(EventKind.TouchMove);
    public UiEvent onTouchEnd => Event(EventKind.TouchEnd);
    /// <summary>Something was dragged here and let go; the event's data is that thing.</summary>
    public UiEvent onDrop => Event(EventKind.Drop);
    public UiEvent onWheel => Event(EventKind.Wheel);
    public UiEvent onSizeChanged => Event(EventKind.Size);
    public UiEvent onAddedToStage => Event(EventKind.Added);
    public UiEvent onRemovedFromStage => Event(EventKind.Removed);
    /// <summary>The element has ended for good.</summary>
    public UiEvent onDisposed => Event(EventKind.Disposed);

    public float alpha
    {
        get => _alpha;
        set
        {
            if (_alpha == value || float.IsNaN(value)) return;
            _alpha = Math.Clamp(value, 0, 1);
            gears?.Remember(Look.Alpha);
            Changed();
        }
    }

    /// <summary>An invisible element takes no touches. Pages and groups can hide it besides; see <see cref="isShown"/>.</summary>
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

    /// <summary>Visible by itself, by the pages of controllers and by its group.</summary>
    public bool isShown => _visible && (gears == null || gears.Shows) && (_group == null || _group.isShown);

    internal bool IsShownInGroup => _visible && (gears == null || gears.Shows);

    /// <summary>Takes touches; what lies below an untouchable component gets them instead.</summary>
    public bool touchable
    {
        get => _touchable;
        set
        {
            if (_touchable == value) return;
            _touchable = value;
            gears?.Remember(Look.Touchable);
        }
    }

    /// <summary>Drawn as switched off, with all inside. It still takes touches.</summary>
    public bool greyed
    {
        get => _greyed;
        set
        {
            if (_greyed == value) return;
            _greyed = value;
            gears?.Remember(Look.Greyed);
            GreyChanged();
            Changed();
        }
    }

    /// <summary>Neither greyed nor untouchable.</summary>
    public bool enabled
    {
        get => !_greyed && _touchable;
        set
        {
            greyed = !value;
            touchable = value;
        }
    }

    /// <summary>Elements with an order other than 0 stand above all others, the highest on top.</summary>
    public int sortingOrder
    {
        get => _sortingOrder;
        set
        {
            if (_sortingOrder == value) return;
            int before = _sortingOrder;
            _sortingOrder = value;
            parent?.SortChild(this, before);
        }
    }

    public UiGroup? group
    {
        get => _group;
        set
        {
            if (_group == value) return;
            _group?.Members.Remove(this);
            _group = value;
            value?.Members.Add(this);
            value?.MemberChanged();
            Changed();
        }
    }

    /// <summary>What the element says, wherever it has something to say.</summary>
    public virtual string text { get => ""; set { } }
    /// <summary>A picture by its name or address.</summary>
    public virtual string icon { get => ""; set { } }

    /// <summary>Where the element hangs, for messages: "ShopUI.m_shopList[2]".</summary>
    public string Path
    {
        get
        {
            string own = this is UiComponent { LayoutName.Length: > 0 } component ? component.LayoutName : name.Length > 0 ? name : GetType().Name;
            return parent == null || parent is UiRoot
                ? own
                : $"{parent.Path}.{(name.Length > 0 ? "m_" + name : $"{own}[{parent.GetChildIndex(this)}]")}";
        }
    }

    /// <summary>Taps the element by code, as a player would.</summary>
    public void FireClick() => UiStage.Current.Click(this, new EventContext { position = LocalToGlobal(new(width / 2, height / 2)) });

    /// <summary>From now on it stands for something else, though it looks the same. The second half of a double tap isn't meant for that.</summary>
    public void BecomeNew()
    {
        if (stage != null) cameAt = stage.Now;
    }

    public void RemoveFromParent() => parent?.RemoveChild(this);

    public virtual void Dispose()
    {
        if (isDisposed) return;
        isDisposed = true;
        RemoveFromParent();
        group = null;
        if (hasTweens) Tween.KillAll(this);
        subscriptions?.EndAll();
        EventOrNull(EventKind.Disposed)?.Call();
        GC.SuppressFinalize(this);
    }

    private Subscriptions? subscriptions;

    /// <summary>What it listens to ends when it is disposed; for a view, also when it is closed or opened again.</summary>
    public Subscriptions Subscriptions => subscriptions ??= new();

    // ---- for the toolkit ----

    /// <summary>When it came onto the stage, or became what it is, in unscaled time.</summary>
    internal double cameAt;

    internal const int EventKinds = 10;

    internal enum EventKind { Click, TouchBegin, TouchMove, TouchEnd, Drop, Wheel, Size, Added, Removed, Disposed }

    internal UiEvent? EventOrNull(EventKind kind) => events?[(int)kind];
    private UiEvent Event(EventKind kind) => (events ??= new UiEvent?[EventKinds])[(int)kind] ??= new(this);
    private bool Hears(EventKind kind) => events?[(int)kind] is { Count: > 0 };

    /// <summary>Somebody wants to know about touches here, so that they don't go through.</summary>
    internal bool HearsTouches => events != null
        && (Hears(EventKind.Click) || Hears(EventKind.TouchBegin) || Hears(EventKind.TouchEnd) || Hears(EventKind.Drop));

    /// <summary>The picture of the screen is no longer right.</summary>
    internal void Changed() => stage?.Repaint();

    internal void VisibilityChanged()
    {
        _group?.MemberChanged();
        Changed();
    }

    internal void SetStage(UiStage? value)
    {
        if (stage == value) return;
        var left = stage;
        stage = value;
        BecomeNew();
        if (value != null)
        {
            AddedToStage(value);
            EventOrNull(EventKind.Added)?.Call();
        }
        else
        {
            RemovedFromStage(left!);
            EventOrNull(EventKind.Removed)?.Call();
        }
    }

    /// <summary>What the toolkit itself does on a tap, before the handlers run.</summary>
    internal virtual void Clicked(EventContext context) { }

    internal virtual void GreyChanged() { }

    protected virtual void AddedToStage(UiStage stage) { }
    protected virtual void RemovedFromStage(UiStage stage) { }

    /// <summary>The innermost element at a point given in this element's own space, or nothing if it lets touches through.</summary>
    protected internal virtual UiObject? HitTest(SKPoint at) => HearsTouches && Contains(at) ? this : null;

    protected bool Contains(SKPoint at) => at.X >= 0 && at.Y >= 0 && at.X < width && at.Y < height;
}
