namespace Toybox.Engine;

/// <summary>A moment of a clip at which a method of a component on the same object is called.</summary>
public readonly record struct ClipEvent(double Time, string Method, int? Argument = null);

/// <summary>The length and the events of an animation. The movements themselves are defined by the code that draws the model.</summary>
public sealed record Clip(string Name, double Length, bool Loop = false, params ClipEvent[] Events)
{
    /// <summary>Where a looping clip begins again.</summary>
    public double LoopFrom { get; init; }

    /// <summary>The state that follows by itself; null holds the last picture.</summary>
    public string? Next { get; init; }

    /// <summary>A float parameter that multiplies this clip's speed; -1 plays it backwards.</summary>
    public string? SpeedParameter { get; init; }
}

/// <summary>The animations of a group of models: their clips by state name, and the states that triggers and flags lead to.</summary>
public sealed class ClipSet
{
    private readonly Dictionary<string, Clip> clips = [];

    public ClipSet(string first, params Clip[] clips)
    {
        First = first;
        foreach (var clip in clips) this.clips[clip.Name] = clip;
    }

    public string First { get; }

    /// <summary>The state that each trigger starts. An entry "state/trigger" applies to that state only and has priority.</summary>
    public Dictionary<string, string> Triggers { get; init; } = [];

    /// <summary>The states that each flag starts when it is switched on and off.</summary>
    public Dictionary<string, (string On, string Off)> Flags { get; init; } = [];

    public IReadOnlyDictionary<string, Clip> Clips => clips;
}

/// <summary>Plays the states of a <see cref="ClipSet"/> in game time and calls their events.</summary>
public sealed class Animator : SceneComponent
{
    private readonly Dictionary<string, float> numbers = [];
    private readonly Dictionary<string, bool> flags = [];
    private ClipSet set = new(first: "", new Clip(Name: "", Length: 0));

    /// <summary>How many states have begun. An event can start another state, and then the old one must not go on.</summary>
    private long stateChanges;

    public Animator() { }
    public Animator(ClipSet set) => Set = set;

    public ClipSet Set
    {
        get => set;
        set
        {
            set = value;
            Enter(value.First, time: 0);
        }
    }

    public Clip Clip { get; private set; } = new(Name: "", Length: 0);
    public string State => Clip.Name;
    public double Time { get; private set; }

    /// <summary>Game seconds since the present state began, also over the repeats of a loop.</summary>
    public double Age { get; private set; }
    public float Speed { get; set; } = 1;
    public bool IsFinished { get; private set; }
    public double NormalizedTime => Clip.Length <= 0 ? 0 : Time / Clip.Length;

    /// <summary>State and time from which the picture blends into the present one.</summary>
    public (Clip Clip, double Time) BlendsFrom { get; private set; }

    /// <summary>A state has ended, and not begun again. The argument is its name.</summary>
    public event Action<string>? Finished;

    public bool Has(string state) => set.Clips.ContainsKey(state);

    /// <summary>Starts a state. If it is already playing, it continues; if it has ended, it starts again.</summary>
    public void Play(string state)
    {
        if (State == state && !IsFinished) return;
        PlayFrom(state, 0);
    }

    /// <summary>Starts a state at a share of its length, 0 to 1, also when it is already playing.</summary>
    public void PlayFrom(string state, double normalizedTime)
    {
        if (!set.Clips.TryGetValue(state, out var clip))
        {
            Log.Warning($"{Object?.Name} has no animation \"{state}\".");
            return;
        }
        Enter(state, normalizedTime * clip.Length);
    }

    /// <summary>Starts the state that belongs to the trigger. A trigger without an entry starts the state of the same name.</summary>
    public void SetTrigger(string name)
    {
        if (set.Triggers.TryGetValue($"{State}/{name}", out string? state) || set.Triggers.TryGetValue(name, out state)) PlayFrom(state, 0);
        else if (Has(name)) PlayFrom(name, 0);
    }

    public void SetFlag(string name, bool value)
    {
        if (flags.GetValueOrDefault(name) == value) return;
        flags[name] = value;
        if (set.Flags.TryGetValue(name, out var states)) PlayFrom(value ? states.On : states.Off, 0);
    }

    /// <summary>Sets a parameter that a clip's speed can depend on. A clip that has ended then goes on.</summary>
    public void SetNumber(string name, float value)
    {
        if (numbers.GetValueOrDefault(name, 1) != value) IsFinished = false;
        numbers[name] = value;
    }

    /// <summary>A parameter as it was set; 0 if it never was, although clips then play at normal speed.</summary>
    public float GetNumber(string name) => numbers.GetValueOrDefault(name);

    private double Rate => Speed * (Clip.SpeedParameter is { } name ? numbers.GetValueOrDefault(name, 1) : 1);

    private void Enter(string state, double time)
    {
        BlendsFrom = (Clip, Time);
        Clip = set.Clips[state];
        Time = Math.Clamp(time, 0, Clip.Length);
        IsFinished = false;
        Age = 0;
        stateChanges++;
        // Events at time 0 are called when the state begins; when playing backwards, they are called at the end.
        if (time <= 0 && Rate > 0) Fire(double.NegativeInfinity, 0);
    }

    protected override void OnEnabled() => GameContext.Current.Get<Animators>().Add(this);

    internal void Step(double delta)
    {
        double left = delta * Rate;
        Age += delta;
        if (left < 0 && !IsFinished) StepBackwards(-left);
        // When one state ends and the next begins, the rest of the frame's time is used for the next state. The limit stops very short ones.
        for (int states = 0; left > 0 && !IsFinished && states < 100; states++)
        {
            long before = stateChanges;
            double from = Time;
            Time = Math.Min(Clip.Length, from + left);
            left -= Time - from;
            // The frame is over if an event has started another state, or if the clip hasn't reached its end.
            if (!Fire(from, Time) || stateChanges != before || Time < Clip.Length) return;
            if (Clip.Loop && Clip.Length > Clip.LoopFrom)
            {
                Time = Clip.LoopFrom;
                // From just before this moment, so that an event exactly there is called.
                if (!Fire(Clip.LoopFrom - 1e-9, Clip.LoopFrom) || stateChanges != before) return;
            }
            else
            {
                End();
                // Whoever listens to Finished may have started another state.
                if (stateChanges != before || Clip.Next == null) return;
                Enter(Clip.Next, 0);
            }
        }
    }

    private void StepBackwards(double seconds)
    {
        long before = stateChanges;
        double from = Time;
        Time = Math.Max(0, from - seconds);
        if (FireBackwards(from, Time) && stateChanges == before && Time <= 0) End();
    }

    private void End()
    {
        IsFinished = true;
        Finished?.Invoke(State);
    }

    /// <summary>Calls the events after one moment, up to and including another. Returns false if one of them has started another state.</summary>
    private bool Fire(double after, double upTo)
    {
        var clip = Clip;
        long before = stateChanges;
        foreach (var e in clip.Events)
        {
            if (e.Time <= after || e.Time > upTo) continue;
            Send(e);
            if (stateChanges != before) return false;
        }
        return true;
    }

    /// <summary>The same for a clip that is played backwards.</summary>
    private bool FireBackwards(double before, double downTo)
    {
        long started = stateChanges;
        for (int i = Clip.Events.Length - 1; i >= 0; i--)
        {
            var e = Clip.Events[i];
            if (e.Time >= before || e.Time < downTo) continue;
            Send(e);
            if (stateChanges != started) return false;
        }
        return true;
    }

    private void Send(ClipEvent e)
    {
        if (Object == null) return;
        foreach (var component in Object.Components.ToArray())
            if (component != this) component.OnClipEvent(e.Method, e.Argument);
    }

    /// <summary>Game seconds until the next event or end; infinity while nothing is to come.</summary>
    internal double NextMoment()
    {
        double rate = Rate;
        if (IsFinished || rate == 0) return double.PositiveInfinity;
        // A clip that is played backwards is simply moved in every frame.
        if (rate < 0) return 0;
        double next = Clip.Loop && Clip.Events.Length == 0 ? double.PositiveInfinity : Clip.Length;
        foreach (var e in Clip.Events)
            if (e.Time > Time) next = Math.Min(next, e.Time);
        return (next - Time) / rate;
    }
}

/// <summary>Moves all animators once per frame.</summary>
internal sealed class Animators : IFrameSystem
{
    private readonly List<Animator> running = [];

    public void Add(Animator animator)
    {
        if (!running.Contains(animator)) running.Add(animator);
    }

    public void Step(GameClock clock)
    {
        // Animators that are switched on by events begin with the next frame.
        int count = running.Count;
        for (int i = 0; i < count; i++)
        {
            var animator = running[i];
            if (!animator.IsRunning) continue;
            try
            {
                animator.Step(clock.FrameSeconds);
            }
            catch (Exception e)
            {
                Log.Error(e, "animator of " + animator.Object.Name);
            }
        }
        running.RemoveAll(static animator => !animator.IsRunning);
    }

    public double DueIn(GameClock clock)
    {
        double soonest = double.PositiveInfinity;
        foreach (var animator in running) soonest = Math.Min(soonest, animator.NextMoment());
        return double.IsInfinity(soonest) ? soonest : clock.RealSecondsUntil(clock.Time + soonest);
    }
}
