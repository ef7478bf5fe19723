namespace Toybox.Engine;

public enum LogLevel { Info, Event, Warning, Error }

public sealed record LogEntry(LogLevel Level, string Message, string? Origin, Exception? Exception)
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

public static class Log
{
    public static void Info(string message) => Write(new(LogLevel.Info, message, null, null));
    public static void Event(string message) => Write(new(LogLevel.Event, message, null, null));
    public static void Warning(string message) => Write(new(LogLevel.Warning, message, null, null));
    public static void Error(string message, string? origin = null) => Write(new(LogLevel.Error, message, origin, null));
    public static void Error(Exception e, string origin) => Write(new(LogLevel.Error, e.Message, origin, e));

    private static void Write(LogEntry entry)
    {
        if (GameContext.CurrentOrNull is { } game) game.Get<GameLog>().Write(entry);
        else System.Diagnostics.Trace.WriteLine(entry.ToString());
    }
}
