namespace Toybox.Engine;

/// <summary>
/// Hands work of other threads (pushes of the realtime socket) to the main thread: what is queued during a frame runs in
/// the next one, in order. A failing action takes nothing else with it.
/// </summary>
public sealed class MainThreadQueue : IFrameSystem
{
    private readonly Lock gate = new();
    private readonly List<(Action<object?> Action, object? Param)> queued = [];
    private readonly List<(Action<object?> Action, object? Param, double Due)> delayed = [];
    private readonly GameClock clock = GameClock.Current;
    private readonly MainThread mainThread = GameContext.Current.Get<MainThread>();

    public static MainThreadQueue ins => GameContext.Current.Get<MainThreadQueue>();

    /// <param name="time">Seconds of game time to wait before.</param>
    public void QueueOnMainThread(Action<object?> action, object? param = null, float time = 0)
    {
        lock (gate)
        {
            if (time == 0) queued.Add((action, param));
            else delayed.Add((action, param, clock.Time + time));
        }
        // Wakes the host, which may be waiting for something to be posted.
        mainThread.Post(static _ => { }, null);
    }

    public void Step(GameClock now)
    {
        (Action<object?> Action, object? Param)[] due;
        lock (gate)
        {
            if (queued.Count == 0 && delayed.Count == 0) return;
            due = [.. queued, .. delayed.Where(item => item.Due <= now.Time).Select(item => (item.Action, item.Param))];
            queued.Clear();
            delayed.RemoveAll(item => item.Due <= now.Time);
        }
        foreach (var (action, param) in due) Guard.Run(Guard.NameOf(action), action, param);
    }

    public double DueIn(GameClock now)
    {
        lock (gate)
        {
            if (queued.Count > 0) return 0;
            return delayed.Count == 0 ? double.PositiveInfinity : now.RealSecondsUntil(delayed.Min(item => item.Due));
        }
    }
}
