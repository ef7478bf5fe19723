namespace Toybox.Engine;

/// <summary>Waiting in game code. Every wait ends on the main thread, in the "timers" part of a frame.</summary>
public static class GameTask
{
    private static Waits Waits => GameContext.Current.Get<Waits>();

    /// <summary>Completes after so many milliseconds of game time, in a later frame at the earliest.</summary>
    public static Task Delay(double ms, CancellationToken cancel = default) => Waits.ForTime(ms / 1000, cancel);

    public static Task NextFrame(CancellationToken cancel = default) => Waits.ForFrames(1, cancel);

    public static Task WaitFrames(int frames, CancellationToken cancel = default) => Waits.ForFrames(frames, cancel);

    /// <summary>Completes in the first frame in which the condition holds; at once when it holds already.</summary>
    public static Task WaitUntil(Func<bool> condition, CancellationToken cancel = default) =>
        condition() ? Task.CompletedTask : Waits.ForCondition(condition, cancel);

    /// <summary>Waits for all; the first failure fails the wait at once, while the others go on.</summary>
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

        // A second failure has nobody who waits for it; it must not surface as an unobserved exception.
        static void Observe(Task task) => task.ContinueWith(t => _ = t.Exception,
            CancellationToken.None, TaskContinuationOptions.OnlyOnFaulted | TaskContinuationOptions.ExecuteSynchronously, TaskScheduler.Default);
    }
}
