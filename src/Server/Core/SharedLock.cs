namespace Toybox.Server;

/// <summary>
/// The lock for state that belongs to no single account. A call holds it from its first change of shared state until all its changes are
/// written, or undone because it was refused or the disk was full. So no call can build on a change that may still be undone.
/// </summary>
internal sealed class SharedLock
{
    /// <summary>Not a normal lock, because mostly another thread releases it: the one that writes the changes to the file.</summary>
    private readonly SemaphoreSlim semaphore = new(1);

    /// <summary>Each action undoes one of the holder's changes in memory. The last change is undone first.</summary>
    private readonly Stack<Action> undoActions = new();

    /// <summary>The player whose call holds the lock.</summary>
    private volatile Player? holder;

    /// <summary>Waits for the lock, unless the player's call already holds it.</summary>
    public void Enter(Player player)
    {
        if (holder == player) return;
        semaphore.Wait();
        holder = player;
    }

    /// <summary>Registers how to undo a change that the lock's holder has just made in memory.</summary>
    public void AddUndo(Action undo) => undoActions.Push(undo);

    /// <summary>Releases the lock if the player holds it. Undoes the changes in memory if they were not stored.</summary>
    public void Exit(Player player, bool isStored)
    {
        if (holder != player) return;
        while (undoActions.TryPop(out var undo))
            if (!isStored) undo();
        holder = null;
        semaphore.Release();
    }
}
