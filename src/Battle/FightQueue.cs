namespace Toybox.Battle;

/// <summary>
/// The scheduled steps of a fight, ordered by game time. An entry is a sequence; after each step it returns how many milliseconds it waits.
/// </summary>
internal sealed class FightQueue
{
    /// <summary>Returned instead of a time: wait until <see cref="Resume"/>.</summary>
    public const int Paused = -1;

    private readonly PriorityQueue<IEnumerator<int>, (long At, long Order)> due = new();
    private readonly List<IEnumerator<int>> held = [];
    private long order;

    public long Now { get; private set; }
    public long? NextAt => due.TryPeek(out _, out var at) ? at.At : null;
    public bool IsHeld => held.Count > 0;

    /// <summary>Starts a sequence. Its first steps run immediately.</summary>
    public void Start(IEnumerable<int> course) => Go(course.GetEnumerator());

    /// <summary>Takes the next step that is due by this moment; false when there is none.</summary>
    public bool Step(long until)
    {
        if (!due.TryPeek(out var course, out var at) || at.At > until) return false;
        due.Dequeue();
        Now = at.At;
        Go(course);
        return true;
    }

    public void Resume()
    {
        var waiting = held.ToArray();
        held.Clear();
        foreach (var course in waiting) due.Enqueue(course, (Now, order++));
    }

    public void Clear()
    {
        due.Clear();
        held.Clear();
    }

    private void Go(IEnumerator<int> course)
    {
        if (!course.MoveNext()) return;
        if (course.Current == Paused) held.Add(course);
        else due.Enqueue(course, (Now + course.Current, order++));
    }
}
