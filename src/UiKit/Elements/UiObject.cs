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

    public string Name { get; set; } = "";
    /// <summary>Whatever the owner wants to remember with the element.</summary>
    public object? data { get; set; }
    /// <summary>The text that the layout gives along as data="...".</summary>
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
    /// <summary>Something was dragged here and let go; the event's data is that thing.</summary>
    public UiEvent ItemDropped => Event(EventKind.Drop);
    public UiEvent WheelTurned => Event(EventKind.Wheel);
    public UiEvent Resized => Event(EventKind.Size);
    public UiEvent EnteredStage => Event(EventKind.Enter);
    public UiEvent LeftStage => Event(EventKind.Leave);
    /// <summary>The element has ended for good.</summary>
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

    /// <summary>An invisible element takes no touches. Pages and groups can hide it besides; see <see cref="IsShown"/>.</summary>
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
    public bool IsShown => _visible && (PageStates == null || PageStates.Shows) && (_group == null || _group.IsShown);

    internal bool IsShownInGroup => _visible && (PageStates == null || PageStates.Shows);

    /// <summary>Takes touches; what lies below an untouchable component gets them instead.</summary>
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

    /// <summary>Drawn as switched off, with all inside. It still takes touches.</summary>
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

    /// <summary>What the element says, wherever it has something to say.</summary>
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
    /// For an element that does something else from now on, though it looks the same: a double tap that has begun doesn't count for
    /// it.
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

    /// <summary>What it listens to ends when it is disposed; for a view, also when it is closed or opened again.</summary>
    public Subscriptions Subscriptions => subscriptions ??= new();

    // ---- for the toolkit ----

    /// <summary>When it came onto the stage, or became what it is, in unscaled time.</summary>
    internal double NewSince;

    internal const int EventKinds = 10;

    internal enum EventKind { Click, TouchStart, TouchMove, TouchEnd, Drop, Wheel, Size, Enter, Leave, Disposed }

    internal UiEvent? EventOrNull(EventKind kind) => events?[(int)kind];
    private UiEvent Event(EventKind kind) => (events ??= new UiEvent?[EventKinds])[(int)kind] ??= new(this);
    private bool Hears(EventKind kind) => events?[(int)kind] is { Count: > 0 };

    /// <summary>The element has handlers for touches, so they don't go through it.</summary>
    internal bool HearsTouches => events != null
        && (Hears(EventKind.Click) || Hears(EventKind.TouchStart) || Hears(EventKind.TouchEnd) || Hears(EventKind.Drop));

    /// <summary>The picture of the screen is no longer right.</summary>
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

    /// <summary>What the toolkit itself does on a tap, before the handlers run.</summary>
    internal virtual void Clicked(UiEventArgs args) { }

    internal virtual void GreyChanged() { }

    protected virtual void OnEnterStage(UiStage stage) { }
    protected virtual void OnLeaveStage(UiStage stage) { }

    /// <summary>The innermost element at a point given in this element's own space, or nothing if it lets touches through.</summary>
    protected internal virtual UiObject? HitTest(SKPoint at) => HearsTouches && Contains(at) ? this : null;

    protected bool Contains(SKPoint at) => at.X >= 0 && at.Y >= 0 && at.X < width && at.Y < height;
}
