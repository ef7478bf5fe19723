namespace Toybox.Server;

/// <summary>Counts everything that a player has ever done; tasks measure their progress by it.</summary>
[Part("deeds")]
public sealed class TaskCounters
{
    /// <summary>The key is an <see cref="E_TASK_TARGET"/>, plus 1000 times the detail when there is one.</summary>
    public Dictionary<int, long> done = [];

    /// <summary>How often the player has done something. The detail 0 counts everything.</summary>
    internal long Count(E_TASK_TARGET target, int detail = 0) => done.GetValueOrDefault(Key(target, detail));

    internal void Add(E_TASK_TARGET target, int detail, long amount) => done[Key(target, detail)] = Count(target, detail) + amount;

    private static int Key(E_TASK_TARGET target, int detail) => (int)target + 1000 * detail;
}
