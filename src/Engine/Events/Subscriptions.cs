namespace Toybox.Engine;

/// <summary>An owner of subscriptions who ends them by himself, as screens and their elements do.</summary>
public interface ISubscriber
{
    Subscriptions Subscriptions { get; }
}

/// <summary>All subscriptions of one owner, so that they can be ended together.</summary>
public sealed class Subscriptions
{
    private readonly Dictionary<object, Action> endings = [];

    /// <summary>Stores how to unsubscribe from a source; only the first call for each source counts.</summary>
    public void Add(object source, Action end) => endings.TryAdd(source, end);

    public void EndAll()
    {
        Action[] all = [.. endings.Values];
        endings.Clear();
        foreach (var end in all) end();
    }
}
