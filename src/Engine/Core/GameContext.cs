namespace Toybox.Engine;

/// <summary>
/// Everything that belongs to one running game. The global names of the game (<c>NetworkMgr.inst</c>,
/// <c>UIMgr.Ins</c>, ...) read from the context that the host has entered on this thread, so a test starts
/// fresh and two games can live in one process.
/// </summary>
public sealed class GameContext : IDisposable
{
    [ThreadStatic] private static GameContext? current;

    // Every class of service has the same slot in all games, so finding one costs no lookup.
    private static int slotCount;
    private object?[] services = new object?[64];
    private readonly List<object> created = [];
    private bool disposed;

    public static GameContext Current =>
        current ?? throw new InvalidOperationException(
            "No game runs on this thread. Code of the game is called by its host, or between host.Enter() and its end.");

    public static GameContext? CurrentOrNull => current;

    /// <summary>The service of this class. It is created with its parameterless constructor on first use.</summary>
    public T Get<T>() where T : class, new()
    {
        int slot = Slot<T>.Index;
        if (slot < services.Length && services[slot] is { } found) return (T)found;
        return Store(slot, new T());
    }

    /// <summary>The same, but null if there is none yet.</summary>
    public T? Find<T>() where T : class
    {
        int slot = Slot<T>.Index;
        return slot < services.Length ? (T?)services[slot] : null;
    }

    /// <summary>Sets the service that <see cref="Get{T}"/> answers. T may be an interface or a base class.</summary>
    public T Set<T>(T service) where T : class => Store(Slot<T>.Index, service);

    private T Store<T>(int slot, T service) where T : class
    {
        if (slot >= services.Length) Array.Resize(ref services, Math.Max(slot + 1, services.Length * 2));
        services[slot] = service;
        created.Add(service);
        return service;
    }

    /// <summary>Makes this game the current one on this thread, until the result is disposed.</summary>
    public Scope Enter()
    {
        // Restores what was current until now.
        var before = new Scope(current, SynchronizationContext.Current);
        current = this;
        SynchronizationContext.SetSynchronizationContext(Get<MainThread>());
        return before;
    }

    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        using (Enter())
        {
            // The newest first, because services use older ones. One service may be set under several classes.
            var seen = new HashSet<object>(ReferenceEqualityComparer.Instance);
            for (int i = created.Count - 1; i >= 0; i--)
                if (created[i] is IDisposable service && seen.Add(service))
                    Guard.Run("Dispose of " + service.GetType().Name, service.Dispose);
        }
        // The caller may still be inside this game.
        if (current == this) current = null;
    }

    public readonly struct Scope(GameContext? before, SynchronizationContext? beforeSync) : IDisposable
    {
        public void Dispose()
        {
            current = before;
            SynchronizationContext.SetSynchronizationContext(beforeSync);
        }
    }

    private static class Slot<T>
    {
        public static readonly int Index = Interlocked.Increment(ref slotCount) - 1;
    }
}
