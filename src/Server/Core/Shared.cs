using System.Text.Json;

namespace Toybox.Server;

/// <summary>
/// State that the calls of many players change. Only one call at a time can change it. The change is stored in the transaction of that
/// call, or undone with it.
/// </summary>
public sealed class Shared<T>(World world, string name) where T : class, new()
{
    /// <summary>The current state as JSON.</summary>
    private volatile byte[] state = Write(world.Load<T>(name) ?? new());

    /// <summary>
    /// Runs work on a copy, which replaces the state when the work returns. Other calls that want to change shared state wait until this
    /// call has ended, so make this one of its last steps.
    /// </summary>
    public TResult Change<TResult>(Player player, Func<T, TResult> work)
    {
        world.SharedLock.Enter(player);
        byte[] before = state;
        var copy = Read();
        var result = work(copy);
        byte[] changed = Write(copy);
        if (changed.AsSpan().SequenceEqual(before)) return result;
        state = changed;
        world.SharedLock.AddUndo(() => state = before);
        player.AddDatabaseChange(database => World.Put(database, name, changed));
        return result;
    }

    /// <summary>A copy for reading.</summary>
    public T Read()
    {
        var copy = JsonSerializer.Deserialize<T>(state, Json.Options)!;
        // Times that were stored while the server's clock was wrong.
        StoredTimes.Change(copy, world.Clock.Corrected);
        return copy;
    }

    private static byte[] Write(T state) => JsonSerializer.SerializeToUtf8Bytes(state, Json.Options);
}
