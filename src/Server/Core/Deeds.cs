namespace Toybox.Server;

/// <summary>What a player has ever done, for tasks to measure themselves by.</summary>
[Part("deeds")]
public sealed class Deeds
{
    /// <summary>By <see cref="E_TASK_TARGET"/>; with a detail by that plus a thousand for each.</summary>
    public Dictionary<int, long> done = [];
}
