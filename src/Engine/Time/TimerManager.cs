namespace Toybox.Engine;

public delegate void Handler();
public delegate void Handler<in T1>(T1 a);
public delegate void Handler<in T1, in T2>(T1 a, T2 b);
public delegate void Handler<in T1, in T2, in T3>(T1 a, T2 b, T3 c);

/// <summary>Something that is moved on once per frame.</summary>
public interface IAnimatable
{
    void AdvanceTime();
}

/// <summary>
/// Calls callbacks once or again and again after a delay in milliseconds of game time or in frames. A timer is known by
/// its callback: pass method groups, because two lambdas are never equal.
/// </summary>
public sealed class TimerManager : PureSingleton<TimerManager>, IAnimatable, IFrameSystem
{
    private readonly List<TimerHandler> _handlers = [];
    private readonly Stack<TimerHandler> _pool = new();
    private readonly GameClock clock = GameClock.Current;
    private int _currFrame;

    /// <summary>Milliseconds of game time.</summary>
    // The small addition keeps a rounding error from losing a millisecond.
    public long currentTime => (long)Math.Floor(clock.Time * 1000 + 1e-6);

    public int Count => _handlers.Count;

    public void doOnce(int delay, Handler method) => Create(userFrame: false, repeat: false, delay, method, args: null);
    public void doOnce<T1>(int delay, Handler<T1> method, object?[] args) => Create(userFrame: false, repeat: false, delay, method, args);
    public void doOnce<T1, T2>(int delay, Handler<T1, T2> method, object?[] args) => Create(userFrame: false, repeat: false, delay, method, args);
    public void doOnce<T1, T2, T3>(int delay, Handler<T1, T2, T3> method, object?[] args) => Create(userFrame: false, repeat: false, delay, method, args);

    public void doLoop(int delay, Handler method) => Create(userFrame: false, repeat: true, delay, method, args: null);
    public void doLoop<T1>(int delay, Handler<T1> method, object?[] args) => Create(userFrame: false, repeat: true, delay, method, args);
    public void doLoop<T1, T2>(int delay, Handler<T1, T2> method, object?[] args) => Create(userFrame: false, repeat: true, delay, method, args);
    public void doLoop<T1, T2, T3>(int delay, Handler<T1, T2, T3> method, object?[] args) => Create(userFrame: false, repeat: true, delay, method, args);

    public void doFrameOnce(int delay, Handler method) => Create(userFrame: true, repeat: false, delay, method, args: null);
    public void doFrameOnce<T1>(int delay, Handler<T1> method, object?[] args) => Create(userFrame: true, repeat: false, delay, method, args);
    public void doFrameOnce<T1, T2>(int delay, Handler<T1, T2> method, object?[] args) => Create(userFrame: true, repeat: false, delay, method, args);
    public void doFrameOnce<T1, T2, T3>(int delay, Handler<T1, T2, T3> method, object?[] args) => Create(userFrame: true, repeat: false, delay, method, args);

    public void doFrameLoop(int delay, Handler method) => Create(userFrame: true, repeat: true, delay, method, args: null);
    public void doFrameLoop<T1>(int delay, Handler<T1> method, object?[] args) => Create(userFrame: true, repeat: true, delay, method, args);
    public void doFrameLoop<T1, T2>(int delay, Handler<T1, T2> method, object?[] args) => Create(userFrame: true, repeat: true, delay, method, args);
    public void doFrameLoop<T1, T2, T3>(int delay, Handler<T1, T2, T3> method, object?[] args) => Create(userFrame: true, repeat: true, delay, method, args);

    public void clearTimer(Handler method) => Cancel(method);
    public void clearTimer<T1>(Handler<T1> method) => Cancel(method);
    public void clearTimer<T1, T2>(Handler<T1, T2> method) => Cancel(method);
    public void clearTimer<T1, T2, T3>(Handler<T1, T2, T3> method) => Cancel(method);

    /// <summary>Nothing calls it.</summary>
    public void clearAllTimer()
    {
        while (_handlers.Count > 0) Release(0);
    }

    /// <param name="userFrame">Whether the delay is a number of frames, not of milliseconds. The name means "use frames".</param>
    // Without a delay, the method is called once and immediately, even for a loop.
    private void Create(bool userFrame, bool repeat, int delay, Delegate? method, object?[]? args)
    {
        if (method == null) return;
        if (delay <= 0)
        {
            Call(method, args);
            return;
        }
        var timer = _pool.Count > 0 ? _pool.Pop() : new TimerHandler();
        timer.method = method;
        timer.args = args;
        timer.delay = delay;
        timer.userFrame = userFrame;
        timer.repeat = repeat;
        timer.exeTime = Now(userFrame) + delay;
        _handlers.Add(timer);
    }

    private long Now(bool userFrame) => userFrame ? _currFrame : currentTime;

    private void Cancel(Delegate method)
    {
        int at = _handlers.FindIndex(timer => method.Equals(timer.method));
        if (at >= 0) Release(at);
    }

    private void Release(int at)
    {
        var timer = _handlers[at];
        _handlers.RemoveAt(at);
        timer.method = null;
        timer.args = null;
        _pool.Push(timer);
    }

    public void AdvanceTime()
    {
        _currFrame++;
        long ms = currentTime;
        // A loop by index over the original list, because callbacks add and remove timers meanwhile.
        for (int i = 0; i < _handlers.Count;)
        {
            var timer = _handlers[i];
            long now = timer.userFrame ? _currFrame : ms;
            if (now < timer.exeTime)
            {
                i++;
                continue;
            }
            var method = timer.method!;
            object?[]? args = timer.args;
            if (!timer.repeat)
            {
                Release(i);
                CallGuarded(method, args);
                continue;
            }
            // A short timer can be due several times in one frame. All these calls are made, even if the callback cancels it.
            int delay = timer.delay;
            long due = timer.exeTime;
            do
            {
                due += delay;
                // A callback may cancel its own timer, and the object may then already be used for another one.
                if (ReferenceEquals(timer.method, method)) timer.exeTime = due;
                CallGuarded(method, args);
            }
            while (due <= now);
            // If the callback has removed this timer, another one is at this index now.
            if (i < _handlers.Count && ReferenceEquals(_handlers[i], timer)) i++;
        }
    }

    private static void CallGuarded(Delegate method, object?[]? args)
    {
        try
        {
            Call(method, args);
        }
        catch (Exception e)
        {
            Log.Error(e is System.Reflection.TargetInvocationException { InnerException: { } inner } ? inner : e,
                "timer " + Guard.NameOf(method));
        }
    }

    private static void Call(Delegate method, object?[]? args)
    {
        if (method is Handler plain) plain();
        else method.DynamicInvoke(args);
    }

    void IFrameSystem.Step(GameClock _) => AdvanceTime();

    double IFrameSystem.DueIn(GameClock now)
    {
        long soonest = long.MaxValue;
        foreach (var timer in _handlers)
        {
            if (timer.userFrame) return 0;
            soonest = Math.Min(soonest, timer.exeTime);
        }
        return soonest == long.MaxValue ? double.PositiveInfinity : now.RealSecondsUntil(soonest / 1000.0);
    }

    private sealed class TimerHandler
    {
        public int delay;
        public bool repeat;
        public bool userFrame;
        public long exeTime;
        public Delegate? method;
        public object?[]? args;
    }
}
