namespace Toybox.Engine;

/// <summary>Work outside the game, such as a server call, didn't end in time.</summary>
public sealed class ExternalWorkTimeoutException(string message) : TimeoutException(message);

/// <summary>
/// Runs a game without window, GPU or sound, on a clock that a test advances. The clock jumps from one scheduled moment to the next, and
/// stands still during server calls.
/// </summary>
public class HeadlessHost : GameHost
{
    public const double FrameSeconds = 1 / 60.0;

    private readonly ExternalWork external;

    public HeadlessHost()
    {
        external = Context.Get<ExternalWork>();
        // The same date and dice in every test: a Monday morning.
        Clock.SetDate(new DateTimeOffset(2026, 3, 2, 10, 0, 0, TimeSpan.Zero));
        Context.Get<Dice>().Seed(1);
    }

    /// <summary>How long, on the real clock, a single server call may take before it counts as never answered. Busy machines are slow.</summary>
    private static readonly TimeSpan CallLimit = TimeSpan.FromMinutes(2);

    /// <summary>For tests of a server that doesn't answer: lets the clock run on during calls.</summary>
    public bool RunsDuringCalls { get; set; }

    public void Advance(double ms)
    {
        double end = Clock.RealTime + ms / 1000;
        while (Step(end)) { }
    }

    /// <summary>Runs until the condition holds. Throws an exception after a minute on the game's clock, or another limit.</summary>
    /// <param name="what">What is awaited, for the message of the exception.</param>
    public void Until(Func<bool> condition, double limitMs = 60_000, string? what = null)
    {
        double end = Clock.RealTime + limitMs / 1000;
        while (!Run(condition))
            if (!Step(end))
                throw new TimeoutException($"After {limitMs} ms still not: {what ?? "the awaited condition"}.{LastErrors()}");
    }

    /// <summary>Starts a task in the game and runs until it has ended. Returns its result or throws its error.</summary>
    public T Wait<T>(Func<Task<T>> start, double limitMs = 60_000)
    {
        var task = Run(start);
        Until(() => task.IsCompleted, limitMs, "the end of the task");
        return task.GetAwaiter().GetResult();
    }

    public void Wait(Func<Task> start, double limitMs = 60_000)
    {
        var task = Run(start);
        Until(() => task.IsCompleted, limitMs, "the end of the task");
        task.GetAwaiter().GetResult();
    }

    /// <summary>Runs one frame that doesn't go beyond the given real time; returns false when that time is reached.</summary>
    private bool Step(double end)
    {
        AwaitCalls();
        double left = end - Clock.RealTime;
        if (left <= 1e-9) return false;
        double due = Run(() => Loop.DueIn(Clock));
        Frame(Math.Min(left, Math.Max(due, FrameSeconds)));
        return true;
    }

    /// <summary>Waits on the real clock until all server calls are answered. The game's clock stands still.</summary>
    private void AwaitCalls()
    {
        if (RunsDuringCalls) return;
        var queue = Context.Get<MainThreadQueue>();
        while (external.Count > 0)
        {
            // Work that was queued late in the last frame doesn't wake this thread again, so the queue is checked too.
            if (queue.DueIn(Clock) <= 0 || WaitForPost(TimeSpan.FromMilliseconds(50))) Frame(seconds: 0);
            if (external.Longest > CallLimit)
                throw new ExternalWorkTimeoutException($"No answer within {CallLimit.TotalSeconds} s: {external.Names}.{LastErrors()}");
        }
    }

    private string LastErrors()
    {
        var errors = Log.Errors.TakeLast(3).ToList();
        return errors.Count == 0 ? "" : " Last errors: " + string.Join(" | ", errors.Select(entry => $"{entry.Origin}: {entry.Message}"));
    }
}
