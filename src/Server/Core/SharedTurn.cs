namespace Toybox.Server;

/// <summary>
/// The turn at what belongs to no single account. A call has it from its first such change until everything that it changed is
/// written, or undone because it was refused or the disk was full. So nobody builds on a change that may still vanish without his
/// own. For the disk they wait together.
/// </summary>
internal sealed class SharedTurn
{
    private readonly SemaphoreSlim free = new(1);
    private readonly Stack<Action> undo = new();
    private volatile Player? holder;

    /// <summary>Waits for the turn, unless the player's call has it already.</summary>
    public void Begin(Player player)
    {
        if (holder == player) return;
        free.Wait();
        holder = player;
    }

    /// <summary>Notes how to take back what the holder of the turn has just changed in memory.</summary>
    public void Changed(Action takeBack) => undo.Push(takeBack);

    /// <summary>Ends the player's turn, if he has it.</summary>
    public void End(Player player, bool isStored)
    {
        if (holder != player) return;
        while (undo.TryPop(out var takeBack))
            if (!isStored) takeBack();
        holder = null;
        free.Release();
    }
}
