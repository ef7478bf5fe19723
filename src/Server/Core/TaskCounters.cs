namespace Toybox.Server;

/// <summary>Counts everything that a player has ever done; tasks measure their progress by it.</summary>
[Part("deeds")]
public sealed class TaskCounters
{
    /// <summary>The key is an <see cref="E_TASK_TARGET"/>, plus 1000 times the detail when there is one.</summary>
    public Dictionary<int, long> done = [];
}
