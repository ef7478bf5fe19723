using System.Diagnostics;

namespace Toybox.Engine;

/// <summary>Runs one game: owns its context and moves it frame by frame. A window or a test decides when.</summary>
public class GameHost : IDisposable
{
    private readonly MainThread mainThread;

    public GameHost()
    {
        Context = new GameContext();
        using (Context.Enter())
        {
            mainThread = Context.Get<MainThread>();
            mainThread.SetCurrentThread();
            Clock = Context.Get<GameClock>();
            Loop = Context.Get<GameLoop>();
            Loop.Add(FramePhase.Socket, Context.Get<MainThreadQueue>());
            Loop.Add(FramePhase.Replies, new ReplyPump());
            Loop.Add(FramePhase.Timers, Context.Get<TimerManager>());
            Loop.Add(FramePhase.Timers, Context.Get<Waits>());
            Loop.Add(FramePhase.Tweens, Context.Get<Tweens>());
            Loop.Add(FramePhase.Animators, Context.Get<Animators>());
            Loop.Add(FramePhase.Objects, Context.Get<SceneWorld>());
        }
    }

    public GameContext Context { get; }
    public GameClock Clock { get; }
    public GameLoop Loop { get; }
    public GameLog Log => Context.Get<GameLog>();

    /// <summary>Makes this game the current one for the global names on the calling thread, until the result is disposed.</summary>
    public GameContext.Scope Enter()
    {
        mainThread.SetCurrentThread();
        return Context.Enter();
    }

    public void Run(Action action)
    {
        using (Enter()) action();
    }

    public T Run<T>(Func<T> action)
    {
        using (Enter()) return action();
    }

    /// <summary>Runs one frame; the parameter is the real time in seconds since the last one.</summary>
    public void Frame(double seconds)
    {
        using (Enter())
        {
            Clock.Advance(seconds);
            Loop.RunFrame(Clock, mainThread);
        }
    }

    /// <summary>
    /// Called between two frames: waits briefly for server replies and handles them. Without this, each call in a sequence of calls would
    /// take a whole frame, even if the server answers immediately.
    /// </summary>
    /// <param name="each">How long to wait for the next reply.</param>
    /// <param name="all">After this time the next frame begins, even in the middle of a sequence of calls.</param>
    public void AwaitReplies(TimeSpan each, TimeSpan all)
    {
        using var entered = Enter();
        long started = Stopwatch.GetTimestamp();
        while (ExternalWork.Current.Count > 0 && Stopwatch.GetElapsedTime(started) < all && WaitForPost(each)) mainThread.Pump();
    }

    protected bool WaitForPost(TimeSpan longest) => mainThread.WaitForPost(longest);

    /// <summary>Ends the game: quit hooks, then everything that holds resources.</summary>
    public virtual void Dispose()
    {
        using (Enter()) Context.Get<SceneWorld>().Quit();
        Context.Dispose();
        GC.SuppressFinalize(this);
    }

    // This phase does nothing itself. The loop continues waiting tasks after every phase, so replies are handled right after pushes.
    private sealed class ReplyPump : IFrameSystem
    {
        public void Step(GameClock clock) { }
        public double DueIn(GameClock clock) => double.PositiveInfinity;
    }
}
