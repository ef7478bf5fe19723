namespace Toybox.UiKit;

/// <summary>Marks the member of a transition that its layout doesn't start. The build names those that no code plays either.</summary>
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

    /// <summary>Counts game time, which runs faster in fast fights. Otherwise it keeps its pace.</summary>
    public bool UsesGameTime { get; set; }
    /// <summary>Plays while the component is on the stage.</summary>
    public bool PlaysByItself { get; internal set; }
    internal int AutoTimes { get; set; } = 1;

    public void Play(Action? onComplete = null) => Play(1, 0, onComplete);

    /// <summary>Plays from the beginning; -1 times for ever. Until a delay is over, everything stays as it is.</summary>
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

    /// <summary>Ends the motion where it is or at its last picture. The completion callback only runs when asked for.</summary>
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
            // Otherwise the next play would take the place where this one was broken off as its beginning.
            TakeBack();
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
            TakeBack();
        }
        if (IsPlaying) Apply(time);
        return IsPlaying;
    }

    /// <summary>The last track first, since each began with what those before it had done.</summary>
    private void TakeBack()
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
