namespace Toybox.Engine;

/// <summary>The parts of a frame, in the order in which they run.</summary>
public enum FramePhase { Socket, Replies, Timers, Tweens, Animators, Objects, Ui, Draw }

/// <summary>Something that the game loop moves once per frame.</summary>
public interface IFrameSystem
{
    void Step(GameClock clock);

    /// <summary>Real seconds until this system has something to do: 0 = every frame, infinity = nothing to come.
    /// A headless host jumps over the time in which nothing is due.</summary>
    double DueIn(GameClock clock);
}

/// <summary>Runs all systems of the game once per frame, in the order of their phases.</summary>
public sealed class GameLoop
{
    private readonly List<(FramePhase Phase, IFrameSystem System)> systems = [];

    public static GameLoop Current => GameContext.Current.Get<GameLoop>();

    public void Add(FramePhase phase, IFrameSystem system)
    {
        int at = systems.FindIndex(entry => entry.Phase > phase);
        systems.Insert(at < 0 ? systems.Count : at, (phase, system));
    }

    /// <summary>Runs one frame. The clock has been moved before.</summary>
    internal void RunFrame(GameClock clock, MainThread mainThread)
    {
        // Not foreach, because a system may add another one.
        for (int i = 0; i < systems.Count; i++)
        {
            var system = systems[i].System;
            try
            {
                system.Step(clock);
            }
            catch (Exception e)
            {
                Log.Error(e, system.GetType().Name);
            }
            // Tasks that this phase has completed continue before the next phase runs.
            mainThread.Pump();
        }
    }

    public double DueIn(GameClock clock)
    {
        double soonest = double.PositiveInfinity;
        foreach (var (_, system) in systems)
        {
            soonest = Math.Min(soonest, system.DueIn(clock));
            if (soonest <= 0) return 0;
        }
        return soonest;
    }
}
