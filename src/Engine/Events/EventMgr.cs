namespace Toybox.Engine;

/// <summary>
/// Tells open screens that something changed. Events are ids of any of the event enumerations; a subscription belongs to
/// an owner, who loses all of them when the screen manager closes it.
/// </summary>
public sealed class EventMgr
{
    private readonly Dictionary<Enum, List<EventNode>> events = [];

    public static EventMgr Ins => GameContext.Current.Get<EventMgr>();

    public void On(Enum type, object caller, Action<object?> action, object? prop = null) =>
        ListOf(type).Add(new(action, caller, prop));

    /// <summary>Such a subscription can only be taken back by owner or by event, because the callback is wrapped.</summary>
    public void On(Enum type, object caller, Action action, object? prop = null) =>
        ListOf(type).Add(new(_ => action(), caller, prop));

    public void Remove(Enum type, object caller, Action<object?> action)
    {
        var list = ListOf(type);
        int at = list.FindIndex(node => ReferenceEquals(node.caller, caller) && node.action.Equals(action));
        if (at >= 0) list.RemoveAt(at);
    }

    public void RemoveAll(Enum type) => ListOf(type).Clear();

    public void RemoveAll(Enum type, object caller) => ListOf(type).RemoveAll(node => ReferenceEquals(node.caller, caller));

    public void RemoveAll(object caller)
    {
        if (caller is Enum type)
        {
            RemoveAll(type);
            return;
        }
        foreach (var list in events.Values) list.RemoveAll(node => ReferenceEquals(node.caller, caller));
    }

    /// <summary>Walks the live list by index: who subscribes meanwhile is called too, and after a subscriber removes
    /// itself the next one misses this event.</summary>
    public void Send(Enum type, object? prop = null)
    {
        var list = ListOf(type);
        for (int i = 0; i < list.Count; i++)
        {
            var node = list[i];
            try
            {
                node.action(prop ?? node.prop);
            }
            catch (Exception e)
            {
                Log.Error(e, $"event {type}, subscriber {node.caller.GetType().Name}");
            }
        }
    }

    private List<EventNode> ListOf(Enum type)
    {
        if (!events.TryGetValue(type, out var list)) events[type] = list = [];
        return list;
    }

    private sealed record EventNode(Action<object?> action, object caller, object? prop);
}
