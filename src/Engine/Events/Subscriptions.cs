namespace Toybox.Engine;

/// <summary>An owner of subscriptions who ends them by himself, as screens and their elements do.</summary>
public interface ISubscriber
{
    Subscriptions Subscriptions { get; }
}

/// <summary>Everything that one owner listens to, so that it can end at once.</summary>
public sealed class Subscriptions
{
    private readonly Dictionary<object, Action> endings = [];

    /// <summary>Remembers how to leave a source; once for each source.</summary>
    public void Add(object source, Action end) => endings.TryAdd(source, end);

    public void EndAll()
    {
        Action[] all = [.. endings.Values];
        endings.Clear();
        foreach (var end in all) end();
    }
}
