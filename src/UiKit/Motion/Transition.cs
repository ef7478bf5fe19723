namespace Toybox.UiKit;

/// <summary>Marks a transition that is started by code and not by its layout. The build reports transitions that nothing starts.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class PlayedByCodeAttribute : Attribute;

/// <summary>A motion that the layout describes: it moves, fades, turns and switches elements of its component.</summary>
public sealed class Transition
{
    private readonly UiComponent owner;
    private readonly List<TransitionTrack> tracks;
    private readonly Dictionary<string, Action> markActions = [];
    private double time, wait, length;
    private int timesLeft;
    private Action? onComplete;
    private bool isPaused;

    internal Transition(UiComponent owner, string name, List<TransitionTrack> tracks)
    {
        (this.owner, Name, this.tracks) = (owner, name, tracks);
        length = tracks.Count == 0 ? 0 : tracks.Max(track => track.End);
    }

    public string Name { get; }
    public bool IsPlaying { get; private set; }
    /// <summary>Seconds of one round.</summary>
    public double Duration => length;

    /// <summary>Uses game time, which is faster in accelerated fights. If false, the speed is always the same.</summary>
    public bool UsesGameTime { get; set; }
    /// <summary>Plays while the component is on the stage.</summary>
    public bool PlaysByItself { get; internal set; }
    internal int AutoTimes { get; set; } = 1;

    public void Play(Action? onComplete = null) => Play(1, 0, onComplete);

    /// <summary>Plays from the start; -1 times means endlessly. During the delay nothing changes.</summary>
    public void Play(int times, double delay = 0, Action? onComplete = null)
    {
        if (owner.IsDisposed || times == 0) return;
        IsPlaying = true;
        isPaused = false;
        (time, wait, timesLeft) = (0, delay, times);
        this.onComplete = onComplete;
        foreach (var track in tracks) track.Reset();
        UiStage.Current.AddPlaying(this);
        if (delay <= 0) Apply(0);
    }

    /// <summary>Stops the animation, either as it is now or in its final state. The completion callback only runs if callsBack is true.</summary>
    public void Stop(bool showsEnd = true, bool callsBack = false)
    {
        if (!IsPlaying) return;
        IsPlaying = false;
        if (showsEnd) Apply(length, callsBack);
        var done = onComplete;
        onComplete = null;
        if (callsBack) Call(done);
    }

    /// <summary>Calls back whenever the motion passes a mark of the layout, until another action takes its place.</summary>
    public void OnMark(string mark, Action? action)
    {
        if (action == null) markActions.Remove(mark);
        else if (tracks.Exists(track => track.Mark == mark)) markActions[mark] = action;
        else Log.Error($"{owner.Path}: the transition {Name} has no mark \"{mark}\".");
    }

    internal void OnStage()
    {
        if (PlaysByItself && !IsPlaying) Play(AutoTimes);
        else if (isPaused && IsPlaying)
        {
            isPaused = false;
            UiStage.Current.AddPlaying(this);
        }
    }

    internal void OffStage()
    {
        if (!IsPlaying) return;
        if (PlaysByItself)
        {
            Stop(false);
            // Otherwise the next play would start from the position where this one was interrupted.
            Revert();
        }
        else if (timesLeft < 0) isPaused = true;
    }

    /// <summary>False when nothing moves any more.</summary>
    internal bool Step(double seconds)
    {
        if (!IsPlaying || isPaused || owner.IsDisposed) return false;
        if (wait > 0)
        {
            wait -= seconds;
            if (wait > 0) return true;
            seconds = -wait;
            wait = 0;
        }
        time += seconds;
        while (IsPlaying && time >= length)
        {
            Apply(length);
            if (!IsPlaying) break;
            if (timesLeft > 0 && --timesLeft == 0)
            {
                IsPlaying = false;
                var done = onComplete;
                onComplete = null;
                Call(done);
                break;
            }
            if (length <= 0) return false;
            time -= length;
            Revert();
        }
        if (IsPlaying) Apply(time);
        return IsPlaying;
    }

    /// <summary>In reverse order, because each track started from the result of those before it.</summary>
    private void Revert()
    {
        foreach (var track in Enumerable.Reverse(tracks)) track.TakeBack();
    }

    private void Apply(double at, bool callsBack = true)
    {
        foreach (var track in tracks)
        {
            if (!track.Show(at)) continue;
            if (callsBack && track.Mark.Length > 0 && markActions.TryGetValue(track.Mark, out var action)) Call(action);
        }
    }

    private void Call(Action? action)
    {
        if (action != null) Guard.Run($"transition {Name} of {owner.Path}", action);
    }
}
