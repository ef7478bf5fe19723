namespace Toybox.Engine;

public enum LogLevel { Info, Event, Warning, Error }

/// <param name="Origin">Where an error happened, such as a class and its method.</param>
public sealed record LogEntry(LogLevel Level, string Message, string? Origin = null, Exception? Exception = null)
{
    public override string ToString() =>
        (Origin is null ? Message : $"{Origin}: {Message}") + (Exception is null ? "" : Environment.NewLine + Exception);
}

/// <summary>The log of one game. Hosts listen to <see cref="Written"/>, and the last entries are kept in memory.</summary>
public sealed class GameLog
{
    private const int Kept = 500;
    private readonly Lock gate = new();
    private readonly Queue<LogEntry> recent = new();

    public event Action<LogEntry>? Written;

    public IReadOnlyList<LogEntry> Recent
    {
        get { lock (gate) return [.. recent]; }
    }

    public IEnumerable<LogEntry> Errors => Recent.Where(entry => entry.Level == LogLevel.Error);

    public void Write(LogEntry entry)
    {
        lock (gate)
        {
            recent.Enqueue(entry);
            if (recent.Count > Kept) recent.Dequeue();
        }
        Written?.Invoke(entry);
    }

    public void Clear()
    {
        lock (gate) recent.Clear();
    }
}

/// <summary>Writes to the log of the current game.</summary>
public static class Log
{
    public static void Info(string message) => Write(new(LogLevel.Info, message));
    public static void Event(string message) => Write(new(LogLevel.Event, message));
    public static void Warning(string message) => Write(new(LogLevel.Warning, message));
    public static void Error(string message, string? origin = null) => Write(new(LogLevel.Error, message, origin));
    public static void Error(Exception e, string origin) => Write(new(LogLevel.Error, e.Message, origin, e));

    private static void Write(LogEntry entry)
    {
        if (GameContext.CurrentOrNull is { } game) game.Get<GameLog>().Write(entry);
        else System.Diagnostics.Trace.WriteLine(entry.ToString());
    }
}
