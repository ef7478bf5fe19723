namespace Toybox.Engine;

/// <summary>The open waits of <see cref="GameTask"/>.</summary>
public sealed class Waits : IFrameSystem
{
    private readonly PriorityQueue<Wait, (double Due, long Order)> timed = new();
    private readonly List<Wait> perFrame = [];
    private readonly List<Wait> ready = [];
    private long order;

    internal Task ForTime(double seconds, CancellationToken cancel)
    {
        var clock = GameClock.Current;
        // A wait of 0 ms ends in the next frame, since no wait ends in the frame in which it began. Written as a negation, so that
        // NaN counts as 0.
        if (!(seconds > 0)) return ForFrames(1, cancel);
        var wait = new Wait(cancel);
        timed.Enqueue(wait, (clock.Time + seconds, order++));
        return wait.Task;
    }

    internal Task ForFrames(int frames, CancellationToken cancel)
    {
        var wait = new Wait(cancel) { Frame = GameClock.Current.Frame + Math.Max(1, frames) };
        perFrame.Add(wait);
        return wait.Task;
    }

    internal Task ForCondition(Func<bool> condition, CancellationToken cancel)
    {
        var wait = new Wait(cancel) { Condition = condition };
        perFrame.Add(wait);
        return wait.Task;
    }

    public void Step(GameClock clock)
    {
        for (int i = 0; i < perFrame.Count;)
        {
            if (perFrame[i].IsDone(clock))
            {
                ready.Add(perFrame[i]);
                perFrame.RemoveAt(i);
            }
            else i++;
        }
        // The small number keeps a rounding error from delaying a wait by a frame.
        while (timed.TryPeek(out var wait, out var key) && key.Due <= clock.Time + 1e-9)
        {
            timed.Dequeue();
            ready.Add(wait);
        }
        // The completed waits continue only now, because they may start new ones.
        var ended = ready.ToArray();
        ready.Clear();
        foreach (var wait in ended) wait.End();
    }

    public double DueIn(GameClock clock)
    {
        if (perFrame.Count > 0) return 0;
        return timed.TryPeek(out _, out var key) ? clock.RealSecondsUntil(key.Due) : double.PositiveInfinity;
    }

    private sealed class Wait : TaskCompletionSource
    {
        private Exception? failure;

        public Wait(CancellationToken cancel)
        {
            if (cancel.CanBeCanceled) cancel.Register(() => TrySetCanceled(cancel));
        }

        public long Frame;
        public Func<bool>? Condition;

        public bool IsDone(GameClock clock)
        {
            if (Task.IsCompleted) return true;
            if (Condition == null) return clock.Frame >= Frame;
            try
            {
                return Condition();
            }
            catch (Exception e)
            {
                failure = e;
                return true;
            }
        }

        public void End()
        {
            if (failure != null) TrySetException(failure);
            else TrySetResult();
        }
    }
}
