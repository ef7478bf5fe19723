namespace Toybox.Battle;

/// <summary>
/// The scheduled steps of a fight, ordered by game time. Each entry is a sequence of steps that returns, after each step, how many
/// milliseconds to wait before the next one.
/// </summary>
internal sealed class FightQueue
{
    /// <summary>Returned instead of a time: wait until <see cref="Resume"/>.</summary>
    public const int Paused = -1;

    // Sequences that are due at the same time run in the order in which they were scheduled.
    private readonly PriorityQueue<IEnumerator<int>, (long Time, long Order)> scheduled = new();
    private readonly List<IEnumerator<int>> paused = [];
    private long nextOrder;

    /// <summary>The game time of the latest step, in milliseconds.</summary>
    public long Now { get; private set; }

    /// <summary>The time of the next step; null when none is scheduled.</summary>
    public long? NextAt => scheduled.TryPeek(out _, out var due) ? due.Time : null;

    /// <summary>Starts a sequence. Its first step runs immediately.</summary>
    public void Start(IEnumerable<int> steps) => RunStep(steps.GetEnumerator());

    /// <summary>Runs the next step if it is due by this time; false when there is none.</summary>
    public bool Step(long until)
    {
        if (!scheduled.TryPeek(out var steps, out var due) || due.Time > until) return false;
        scheduled.Dequeue();
        Now = due.Time;
        RunStep(steps);
        return true;
    }

    /// <summary>Continues all paused sequences.</summary>
    public void Resume()
    {
        foreach (var steps in paused) scheduled.Enqueue(steps, (Now, nextOrder++));
        paused.Clear();
    }

    public void Clear()
    {
        scheduled.Clear();
        paused.Clear();
    }

    private void RunStep(IEnumerator<int> steps)
    {
        if (!steps.MoveNext()) return;
        if (steps.Current == Paused) paused.Add(steps);
        else scheduled.Enqueue(steps, (Now + steps.Current, nextOrder++));
    }
}
