namespace Toybox.Server;

/// <summary>
/// The lock for state that belongs to no single account. A call holds it from its first change of shared state until all its changes are
/// written, or undone because it was refused or the disk was full. So no call can build on a change that may still be undone.
/// </summary>
internal sealed class SharedLock
{
    private readonly SemaphoreSlim free = new(1);
    private readonly Stack<Action> undo = new();
    private volatile Player? holder;

    /// <summary>Waits for the lock, unless the player's call already holds it.</summary>
    public void Enter(Player player)
    {
        if (holder == player) return;
        free.Wait();
        holder = player;
    }

    /// <summary>Registers how to undo a change that the lock's holder has just made in memory.</summary>
    public void AddUndo(Action takeBack) => undo.Push(takeBack);

    /// <summary>Releases the lock if the player holds it. Undoes the changes in memory if they were not stored.</summary>
    public void Exit(Player player, bool isStored)
    {
        if (holder != player) return;
        while (undo.TryPop(out var takeBack))
            if (!isStored) takeBack();
        holder = null;
        free.Release();
    }
}
