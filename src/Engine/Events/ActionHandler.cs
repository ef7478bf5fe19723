namespace Toybox.Engine;

/// <summary>A list of callbacks with owners. An owner can remove its callbacks one by one or all at once.</summary>
public sealed class ActionHandler
{
    private readonly OwnedCallbacks<Action> callbacks = new();

    public static ActionHandler Create() => new();

    public void On(object caller, Action callBack) => callbacks.On(caller, callBack);
    public void Clear() => callbacks.Clear();
    public void Clear(object caller) => callbacks.Clear(caller);
    public void Clear(object caller, Action callBack) => callbacks.Clear(caller, callBack);

    public void Invoke()
    {
        foreach (var callback in callbacks.Snapshot()) Guard.Run(Guard.NameOf(callback), callback);
    }
}

/// <summary>The same for callbacks with one argument.</summary>
public sealed class ActionHandler<T>
{
    private readonly OwnedCallbacks<Action<T>> callbacks = new();

    public static ActionHandler<T> Create() => new();

    public void On(object caller, Action<T> callBack) => callbacks.On(caller, callBack);
    public void Clear() => callbacks.Clear();
    public void Clear(object caller) => callbacks.Clear(caller);
    public void Clear(object caller, Action<T> callBack) => callbacks.Clear(caller, callBack);

    public void Invoke(T value)
    {
        foreach (var callback in callbacks.Snapshot()) Guard.Run(Guard.NameOf(callback), callback, value);
    }
}

/// <summary>The list inside an <see cref="ActionHandler"/>, for callbacks of any type.</summary>
internal sealed class OwnedCallbacks<TCallback> where TCallback : Delegate
{
    // Replaced on every change, so that a running invocation keeps the list it started with.
    private (object Caller, TCallback Callback)[] entries = [];
    private TCallback[]? snapshot;

    public TCallback[] Snapshot() => snapshot ??= Array.ConvertAll(entries, entry => entry.Callback);

    public void On(object caller, TCallback callback)
    {
        Set([.. entries, (caller, callback)]);
        (caller as ISubscriber)?.Subscriptions.Add(this, () => Clear(caller));
    }

    public void Clear()
    {
        if (entries.Length > 0) Set([]);
    }

    public void Clear(object caller) => Remove(entry => ReferenceEquals(entry.Caller, caller));

    public void Clear(object caller, TCallback callback) =>
        Remove(entry => ReferenceEquals(entry.Caller, caller) && entry.Callback.Equals(callback));

    private void Remove(Predicate<(object Caller, TCallback Callback)> match)
    {
        if (Array.Exists(entries, match)) Set(Array.FindAll(entries, entry => !match(entry)));
    }

    private void Set((object, TCallback)[] changed)
    {
        entries = changed;
        snapshot = null;
    }
}
