using System.Text.Json;

namespace Toybox.Server;

/// <summary>
/// State of the world that the calls of many players change. They take turns at it, and it reaches the disk in the transaction of
/// the call that changed it.
/// </summary>
public sealed class Shared<T>(World world, string name) where T : class, new()
{
    private readonly Lock gate = new();
    private byte[]? stored;

    /// <summary>
    /// Works on a copy, which counts when the work returns. Others see it from then on, so everything that can refuse the call
    /// belongs inside the work or before it.
    /// </summary>
    public TResult Change<TResult>(Player player, Func<T, TResult> work)
    {
        lock (gate)
        {
            var state = Read();
            var result = work(state);
            byte[] changed = Write(state);
            if (changed.AsSpan().SequenceEqual(stored)) return result;
            Volatile.Write(ref stored, changed);
            // Calls reach the disk in any order, so each writes the newest state and not its own.
            player.Also(database => World.Put(database, name, Volatile.Read(ref stored)!));
            return result;
        }
    }

    /// <summary>A copy to look at.</summary>
    public T Look()
    {
        lock (gate) return Read();
    }

    private T Read()
    {
        var state = JsonSerializer.Deserialize<T>(stored ??= Write(world.Load<T>(name) ?? new()), Json.Options)!;
        Moments.Change(state, world.Clock.Mended);
        return state;
    }

    private static byte[] Write(T state) => JsonSerializer.SerializeToUtf8Bytes(state, Json.Options);
}
