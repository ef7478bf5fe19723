namespace Toybox.Engine;

/// <summary>Waiting in game code. Every wait ends on the main thread, in the "timers" part of a frame.</summary>
public static class GameTask
{
    private static Waits Waits => GameContext.Current.Get<Waits>();

    /// <summary>Completes after a number of milliseconds of game time, but not before the next frame.</summary>
    public static Task Delay(double ms, CancellationToken cancel = default) => Waits.ForTime(ms / 1000, cancel);

    public static Task NextFrame(CancellationToken cancel = default) => Waits.ForFrames(1, cancel);

    public static Task WaitFrames(int frames, CancellationToken cancel = default) => Waits.ForFrames(frames, cancel);

    /// <summary>Completes in the first frame in which the condition is true; immediately if it already is.</summary>
    public static Task WaitUntil(Func<bool> condition, CancellationToken cancel = default) =>
        condition() ? Task.CompletedTask : Waits.ForCondition(condition, cancel);

    /// <summary>Waits for all tasks. If one fails, the wait fails immediately, while the others continue.</summary>
    public static async Task WhenAll(params IEnumerable<Task> tasks)
    {
        var open = tasks.ToList();
        foreach (var task in open) Observe(task);
        while (open.Count > 0)
        {
            var done = await Task.WhenAny(open);
            open.Remove(done);
            await done;
        }

        // Nothing waits for a second failure, so it is observed here and can't appear as an unobserved exception.
        static void Observe(Task task) => task.ContinueWith(t => _ = t.Exception,
            CancellationToken.None, TaskContinuationOptions.OnlyOnFaulted | TaskContinuationOptions.ExecuteSynchronously, TaskScheduler.Default);
    }
}
