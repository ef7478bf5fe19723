using System.Text.Json;

namespace Toybox.Server;

/// <summary>
/// State of the world that the calls of many players change. They take turns at it, and it reaches the disk in the transaction of
/// the call that changed it, or is undone with that call.
/// </summary>
public sealed class Shared<T>(World world, string name) where T : class, new()
{
    private volatile byte[] state = Write(world.Load<T>(name) ?? new());

    /// <summary>
    /// Works on a copy, which counts when the work returns. Other calls that want to change something shared wait until this one
    /// has ended, so it should be among its last steps.
    /// </summary>
    public TResult Change<TResult>(Player player, Func<T, TResult> work)
    {
        world.SharedTurn.Begin(player);
        byte[] before = state;
        var copy = Look();
        var result = work(copy);
        byte[] changed = Write(copy);
        if (changed.AsSpan().SequenceEqual(before)) return result;
        state = changed;
        world.SharedTurn.Changed(() => state = before);
        player.Also(database => World.Put(database, name, changed));
        return result;
    }

    /// <summary>A copy to look at.</summary>
    public T Look()
    {
        var copy = JsonSerializer.Deserialize<T>(state, Json.Options)!;
        Moments.Change(copy, world.Clock.Mended);
        return copy;
    }

    private static byte[] Write(T state) => JsonSerializer.SerializeToUtf8Bytes(state, Json.Options);
}
