namespace Toybox.Engine;

/// <summary>
/// Notifies open screens of changes. Event ids come from any of the event enums. A subscription belongs to an owner; it ends when the owner
/// is closed, opened again or disposed. Subscribing twice in the same way has no effect.
/// </summary>
public sealed class EventMgr : IFrameSystem
{
    private readonly Dictionary<Enum, List<EventNode>> events = [];

    /// <summary>Redraws that run at the end of this frame.</summary>
    private readonly List<EventNode> due = [];

    // Redraws come after all objects have moved, and before the interface is drawn.
    public EventMgr() => GameLoop.Current.Add(FramePhase.Objects, this);

    public static EventMgr Ins => GameContext.Current.Get<EventMgr>();

    /// <param name="prop">Passed to the action when the event itself brings no value.</param>
    public void On(Enum type, object caller, Action<object?> action, object? prop = null) => Add(type, new(action, caller, prop));

    public void On(Enum type, object caller, Action action, object? prop = null) => Add(type, new(action, caller, prop));

    /// <summary>Subscribes a redraw. It runs only once per frame, before drawing, however many of these events were sent.</summary>
    public void OnceAFrame(object caller, Action redraw, params ReadOnlySpan<Enum> types)
    {
        foreach (var type in types) Add(type, new(redraw, caller, prop: null) { IsDeferred = true });
    }

    public void Remove(Enum type, object caller, Action<object?> action) =>
        Remove(ListOf(type), node => ReferenceEquals(node.caller, caller) && node.action.Equals(action));

    public void RemoveAll(Enum type) => Remove(ListOf(type), static _ => true);

    public void RemoveAll(Enum type, object caller) => Remove(ListOf(type), node => ReferenceEquals(node.caller, caller));

    public void RemoveAll(object caller)
    {
        // The compiler chooses this method for an event that is passed as an object.
        if (caller is Enum type)
        {
            RemoveAll(type);
            return;
        }
        foreach (var list in events.Values) Remove(list, node => ReferenceEquals(node.caller, caller));
    }

    /// <summary>Calls those who had subscribed before the event, unless they are removed before their turn.</summary>
    public void Send(Enum type, object? prop = null)
    {
        foreach (var node in ListOf(type).ToArray())
        {
            if (!node.IsDeferred) Call(node, prop, type);
            else if (!due.Exists(other => !other.IsRemoved && other.IsLike(node))) due.Add(node);
        }
    }

    void IFrameSystem.Step(GameClock clock)
    {
        if (due.Count == 0) return;
        EventNode[] now = [.. due];
        due.Clear();
        foreach (var node in now) Call(node, prop: null, "of this frame");
    }

    double IFrameSystem.DueIn(GameClock clock) => due.Count > 0 ? 0 : double.PositiveInfinity;

    private void Add(Enum type, EventNode node)
    {
        var list = ListOf(type);
        if (list.Exists(node.IsLike)) return;
        list.Add(node);
        (node.caller as ISubscriber)?.Subscriptions.Add(list, () => RemoveAll(type, node.caller));
    }

    private static void Call(EventNode node, object? prop, object type)
    {
        if (node.IsRemoved) return;
        try
        {
            if (node.action is Action plain) plain();
            else ((Action<object?>)node.action)(prop ?? node.prop);
        }
        catch (Exception e)
        {
            Log.Error(e, $"event {type}, subscriber {node.caller.GetType().Name}");
        }
    }

    private static void Remove(List<EventNode> list, Predicate<EventNode> match) =>
        // Also marks the nodes, because Send may be calling a copy of the list right now.
        list.RemoveAll(node => node.IsRemoved = match(node));

    private List<EventNode> ListOf(Enum type)
    {
        if (!events.TryGetValue(type, out var list)) events[type] = list = [];
        return list;
    }

    private sealed record EventNode(Delegate action, object caller, object? prop)
    {
        public bool IsRemoved;
        public bool IsDeferred { get; init; }

        public bool IsLike(EventNode other) => ReferenceEquals(caller, other.caller) && action.Equals(other.action) && Equals(prop, other.prop);
    }
}
