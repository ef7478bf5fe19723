using System.Collections.Concurrent;

namespace Toybox.Engine;

/// <summary>Resumes every await in the game on the game's main thread. The game loop calls its Pump method.</summary>
public sealed class MainThread : SynchronizationContext
{
    private readonly ConcurrentQueue<(SendOrPostCallback Callback, object? State)> posted = new();
    private readonly ManualResetEventSlim arrived = new();
    private volatile Thread? thread;

    public bool IsCurrent => thread == Thread.CurrentThread;

    internal void SetCurrentThread() => thread = Thread.CurrentThread;

    public override void Post(SendOrPostCallback d, object? state)
    {
        posted.Enqueue((d, state));
        arrived.Set();
    }

    public override void Send(SendOrPostCallback d, object? state)
    {
        if (IsCurrent)
        {
            d(state);
            return;
        }
        using var done = new ManualResetEventSlim();
        Post(_ =>
        {
            try { d(state); }
            finally { done.Set(); }
        }, null);
        done.Wait();
    }

    public override SynchronizationContext CreateCopy() => this;

    internal void Pump()
    {
        // Callbacks that are posted while pumping still run in this frame. The limit prevents an endless chain from blocking it.
        for (int left = 100_000; left > 0 && posted.TryDequeue(out var item); left--)
        {
            try
            {
                item.Callback(item.State);
            }
            catch (Exception e)
            {
                // An async void method that fails arrives here.
                Log.Error(e, "async code");
            }
        }
    }

    /// <summary>Waits on the real clock until something is posted. Only hosts may call it.</summary>
    internal bool WaitForPost(TimeSpan longest)
    {
        if (!posted.IsEmpty) return true;
        arrived.Reset();
        // Asked again, because something may have arrived just before the reset.
        return !posted.IsEmpty || arrived.Wait(longest);
    }
}
