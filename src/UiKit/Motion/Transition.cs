namespace Toybox.UiKit;

/// <summary>Marks a transition that code must play, because its layout doesn't. The build warns if no code plays it.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class PlayedByCodeAttribute : Attribute;

/// <summary>An animation that the layout describes. Its tracks move, fade, rotate or change elements of the component.</summary>
public sealed class Transition
{
    private readonly UiComponent owner;
    private readonly List<TransitionTrack> tracks;
    private readonly Dictionary<string, Action> markActions = [];
    // In seconds: the position in the current round, what is left of the delay, and the length of one round.
    private double time, delayLeft, length;
    /// <summary>Rounds still to play, with the current one; -1 = endless.</summary>
    private int roundsLeft;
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
    /// <summary>Starts whenever the component enters the stage.</summary>
    public bool PlaysAutomatically { get; internal set; }
    /// <summary>How many times it then plays; -1 = endlessly.</summary>
    internal int AutoPlayCount { get; set; } = 1;

    public void Play(Action? onComplete = null) => Play(times: 1, delay: 0, onComplete);

    /// <summary>Plays from the start; -1 times means endlessly. The elements don't change during the delay, which is in seconds.</summary>
    public void Play(int times, double delay = 0, Action? onComplete = null)
    {
        if (owner.IsDisposed || times == 0) return;
        IsPlaying = true;
        isPaused = false;
        (time, delayLeft, roundsLeft) = (0, delay, times);
        this.onComplete = onComplete;
        foreach (var track in tracks) track.Reset();
        UiStage.Current.AddPlaying(this);
        // Otherwise the elements would be seen in their old state until the next step.
        if (delay <= 0) Apply(0);
    }

    /// <summary>
    /// Stops the animation, either as it is now or in its final state. The completion callback, and the actions of marks that weren't reached
    /// yet, only run if callsBack is true.
    /// </summary>
    public void Stop(bool showsEnd = true, bool callsBack = false)
    {
        if (!IsPlaying) return;
        IsPlaying = false;
        if (showsEnd) Apply(length, callsBack);
        // Cleared before the call, because the callback may play the transition again with another one.
        var done = onComplete;
        onComplete = null;
        if (callsBack) Call(done);
    }

    /// <summary>Sets the action that runs whenever the animation reaches this mark of the layout; null removes it.</summary>
    public void OnMark(string mark, Action? action)
    {
        if (action == null) markActions.Remove(mark);
        else if (tracks.Exists(track => track.Mark == mark)) markActions[mark] = action;
        else Log.Error($"{owner.Path}: the transition {Name} has no mark \"{mark}\".");
    }

    internal void OwnerEnteredStage()
    {
        if (PlaysAutomatically && !IsPlaying) Play(AutoPlayCount);
        else if (isPaused && IsPlaying)
        {
            isPaused = false;
            UiStage.Current.AddPlaying(this);
        }
    }

    internal void OwnerLeftStage()
    {
        if (!IsPlaying) return;
        if (PlaysAutomatically)
        {
            Stop(showsEnd: false);
            // Otherwise the next play would start from the position where this one was interrupted.
            Revert();
        }
        // An endless animation pauses until the component comes back. Others play to their end in the background.
        else if (roundsLeft < 0) isPaused = true;
    }

    /// <summary>Called once per frame. Returns false when the animation has ended or paused.</summary>
    internal bool Step(double seconds)
    {
        if (!IsPlaying || isPaused || owner.IsDisposed) return false;
        if (delayLeft > 0)
        {
            delayLeft -= seconds;
            if (delayLeft > 0) return true;
            // The delay ended within this frame. The rest of the frame belongs to the animation.
            seconds = -delayLeft;
            delayLeft = 0;
        }
        time += seconds;
        while (IsPlaying && time >= length)
        {
            Apply(length);
            // The action of a mark may have stopped it.
            if (!IsPlaying) break;
            if (roundsLeft > 0) roundsLeft--;
            if (roundsLeft == 0)
            {
                IsPlaying = false;
                var done = onComplete;
                onComplete = null;
                Call(done);
                break;
            }
            // Without a duration, an endless transition would never leave this loop. It stays in its final state.
            if (length <= 0 && roundsLeft < 0) return false;
            time -= length;
            Revert();
        }
        if (IsPlaying) Apply(time);
        return IsPlaying;
    }

    /// <summary>Restores the elements. Goes backwards, because each track started from the result of those before it.</summary>
    private void Revert()
    {
        foreach (var track in Enumerable.Reverse(tracks)) track.Revert();
    }

    /// <summary>Changes the elements to how they look this many seconds after the start of the round.</summary>
    private void Apply(double time, bool callsBack = true)
    {
        foreach (var track in tracks)
        {
            bool hasJustStarted = track.Apply(time);
            if (!hasJustStarted) continue;
            if (callsBack && track.Mark.Length > 0 && markActions.TryGetValue(track.Mark, out var action)) Call(action);
        }
    }

    private void Call(Action? action)
    {
        if (action != null) Guard.Run($"transition {Name} of {owner.Path}", action);
    }
}
