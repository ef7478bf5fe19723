namespace Toybox.UiKit;

/// <summary>
/// The handlers of one event of one element, called in the order in which they were added. Adding an equal handler again (the same method
/// of the same object) has no effect. Two lambdas are never equal, so use methods or <see cref="Set(Action)"/> in views and rows that are
/// reused.
/// </summary>
public sealed class UiEvent(UiObject? owner = null)
{
    // Replaced and never modified, so that a running Raise keeps the list it started with.
    private Delegate[] handlers = [];

    public int Count => handlers.Length;

    public void Add(Action handler) => AddAny(handler);
    public void Add(Action<UiEventArgs> handler) => AddAny(handler);
    public void Add(Func<Task> handler) => AddAny(handler);
    public void Add(Func<UiEventArgs, Task> handler) => AddAny(handler);

    /// <summary>Replaces all handlers.</summary>
    public void Set(Action? handler) => SetAny(handler);
    public void Set(Action<UiEventArgs> handler) => SetAny(handler);
    public void Set(Func<Task> handler) => SetAny(handler);
    public void Set(Func<UiEventArgs, Task> handler) => SetAny(handler);

    public void Remove(Action handler) => RemoveAny(handler);
    public void Remove(Action<UiEventArgs> handler) => RemoveAny(handler);
    public void Remove(Func<Task> handler) => RemoveAny(handler);
    public void Remove(Func<UiEventArgs, Task> handler) => RemoveAny(handler);

    public void Clear() => handlers = [];

    private void AddAny(Delegate handler)
    {
        if (Array.IndexOf(handlers, handler) < 0) handlers = [.. handlers, handler];
    }

    private void SetAny(Delegate? handler) => handlers = handler == null ? [] : [handler];

    private void RemoveAny(Delegate handler) => handlers = Array.FindAll(handlers, other => !other.Equals(handler));

    /// <summary>Calls the handlers as if the event had happened.</summary>
    public void Raise(object? data = null) => Raise(new UiEventArgs { Data = data, Source = owner });

    public void Raise(UiEventArgs args)
    {
        if (handlers.Length == 0) return;
        args.HandledBy = owner;
        foreach (var handler in handlers)
        {
            try
            {
                switch (handler)
                {
                    case Action action: action(); break;
                    case Action<UiEventArgs> action: action(args); break;
                    // Tasks aren't awaited: Forget logs their errors under this name.
                    case Func<Task> start: start().Forget(Guard.NameOf(handler)); break;
                    case Func<UiEventArgs, Task> start: start(args).Forget(Guard.NameOf(handler)); break;
                }
            }
            catch (Exception e)
            {
                Log.Error(e, $"{Guard.NameOf(handler)}, handler of {owner?.Path ?? "the toolkit"}");
            }
        }
    }
}
