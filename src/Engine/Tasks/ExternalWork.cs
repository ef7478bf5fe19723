using System.Diagnostics;

namespace Toybox.Engine;

/// <summary>
/// Tracks work outside the game's clock, such as server calls. During such work the clock of a headless host stands still, so that test
/// results don't depend on the speed of the machine.
/// </summary>
public sealed class ExternalWork
{
    private readonly Lock gate = new();
    private readonly List<Ticket> running = [];

    public static ExternalWork Current => GameContext.Current.Get<ExternalWork>();

    public int Count { get { lock (gate) return running.Count; } }

    public string Names { get { lock (gate) return string.Join(", ", running.Select(ticket => ticket.Name)); } }

    /// <summary>The real time since the oldest running work began.</summary>
    public TimeSpan Longest
    {
        get
        {
            lock (gate)
                return running.Count == 0 ? TimeSpan.Zero : Stopwatch.GetElapsedTime(running.Min(ticket => ticket.Began));
        }
    }

    /// <summary>Marks work as running until the result is disposed, on any thread.</summary>
    public IDisposable Begin(string name)
    {
        var ticket = new Ticket(this, name);
        lock (gate) running.Add(ticket);
        return ticket;
    }

    private sealed class Ticket(ExternalWork owner, string name) : IDisposable
    {
        public string Name => name;
        public long Began { get; } = Stopwatch.GetTimestamp();

        public void Dispose()
        {
            lock (owner.gate) owner.running.Remove(this);
        }
    }
}
