namespace Toybox.Engine;

public enum Ease { Linear, QuadIn, QuadOut, QuadInOut, BackIn, BackOut, BackInOut, SineInOut }

public static class Eases
{
    /// <summary>How far back movements go beyond their start or end unless told otherwise: about a tenth of the way.</summary>
    public const double UsualOvershoot = 1.70158;

    /// <summary>The progress of a movement (0 to 1) when this share of its time has passed.</summary>
    public static double At(Ease ease, double t, double overshoot = UsualOvershoot) => ease switch
    {
        Ease.QuadIn => t * t,
        Ease.QuadOut => t * (2 - t),
        Ease.QuadInOut => t < .5 ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t),
        Ease.BackIn => t * t * ((overshoot + 1) * t - overshoot),
        Ease.BackOut => 1 + (t - 1) * (t - 1) * ((overshoot + 1) * (t - 1) + overshoot),
        // Each half is shorter, so it needs a larger factor to go as far back.
        Ease.BackInOut => t < .5 ? BackIn(2 * t, overshoot * 1.525) / 2 : 1 - BackIn(2 - 2 * t, overshoot * 1.525) / 2,
        Ease.SineInOut => .5 - .5 * Math.Cos(Math.PI * t),
        _ => t,
    };

    private static double BackIn(double t, double s) => t * t * ((s + 1) * t - s);
}

/// <summary>
/// A number that changes smoothly over time. Configure it right after creation: <c>Tween.Run(0, 1, .2f, v => panel.alpha = v)
/// .With(Ease.BackOut, 1).Done(Open)</c>.
/// </summary>
public sealed class Tween
{
    private readonly Action<float> update;
    private readonly float from, to;
    private readonly double seconds;
    private double delay, elapsed, overshoot = Eases.UsualOvershoot;
    private Ease ease = Engine.Ease.QuadOut;
    private bool hasStarted;
    private Action? onStart, onComplete;

    private Tween(float from, float to, double seconds, Action<float> update)
    {
        (this.from, this.to, this.seconds, this.update) = (from, to, seconds, update);
    }

    public bool IsRunning { get; private set; } = true;
    internal object? Target { get; private set; }
    internal bool IsUnscaled { get; private set; }

    /// <summary>Starts a tween of a number. By default it slows down towards the end and uses game time.</summary>
    public static Tween Run(float from, float to, double seconds, Action<float> update)
    {
        var tween = new Tween(from, to, seconds, update);
        GameContext.Current.Get<Tweens>().Add(tween);
        return tween;
    }

    /// <summary>A pause that ends with an action; it can be killed like any tween.</summary>
    public static Tween Wait(double seconds, Action done) => Run(0, 1, seconds, static _ => { }).Done(done);

    public Tween With(Ease ease, double overshoot = Eases.UsualOvershoot)
    {
        (this.ease, this.overshoot) = (ease, overshoot);
        return this;
    }

    /// <summary>Delays the tween, and calls an action when it then starts.</summary>
    public Tween After(double seconds, Action? started = null)
    {
        (delay, onStart) = (seconds, started);
        return this;
    }

    public Tween Done(Action? action)
    {
        onComplete += action;
        return this;
    }

    /// <summary>Names the object that the tween moves, so that <see cref="KillAll"/> finds it.</summary>
    public Tween On(object target)
    {
        Target = target;
        return this;
    }

    /// <summary>Counts unscaled time, as screen transitions do.</summary>
    public Tween Unscaled()
    {
        IsUnscaled = true;
        return this;
    }

    /// <summary>Stops the tween where it is, or at its end with its completion callback.</summary>
    public void Kill(bool complete = false)
    {
        if (!IsRunning) return;
        IsRunning = false;
        if (!complete) return;
        update(to);
        onComplete?.Invoke();
    }

    public static void KillAll(object target, bool complete = false)
    {
        foreach (var tween in GameContext.Current.Get<Tweens>().Of(target)) tween.Kill(complete);
    }

    internal void Step(double delta)
    {
        elapsed += delta;
        if (elapsed < delay) return;
        if (!hasStarted)
        {
            hasStarted = true;
            onStart?.Invoke();
        }
        double share = seconds <= 0 ? 1 : (elapsed - delay) / seconds;
        if (share >= 1)
        {
            update(to);
            // The update may have killed this tween.
            if (!IsRunning) return;
            IsRunning = false;
            onComplete?.Invoke();
            return;
        }
        update((float)(from + (to - from) * Eases.At(ease, share, overshoot)));
    }
}

/// <summary>Moves all tweens once per frame.</summary>
internal sealed class Tweens : IFrameSystem
{
    private readonly List<Tween> running = [];

    public void Add(Tween tween) => running.Add(tween);

    public Tween[] Of(object target) => [.. running.Where(tween => tween.IsRunning && ReferenceEquals(tween.Target, target))];

    public void Step(GameClock clock)
    {
        // Tweens started by callbacks begin with the next frame.
        int count = running.Count;
        for (int i = 0; i < count; i++)
        {
            var tween = running[i];
            if (!tween.IsRunning) continue;
            try
            {
                tween.Step(tween.IsUnscaled ? clock.UnscaledFrameSeconds : clock.FrameSeconds);
            }
            catch (Exception e)
            {
                Log.Error(e, "tween" + (tween.Target is { } target ? " of " + target.GetType().Name : ""));
                tween.Kill();
            }
        }
        running.RemoveAll(static tween => !tween.IsRunning);
    }

    public double DueIn(GameClock clock)
    {
        foreach (var tween in running)
            if (tween.IsRunning && (tween.IsUnscaled || clock.TimeScale > 0)) return 0;
        return double.PositiveInfinity;
    }
}
