using System.Globalization;
using System.Threading.Channels;
using Toybox.Engine;

namespace Toybox.Game;

/// <summary>
/// A small file with the last warnings, errors and events, which a player can send after a fault. It is written in the background. If the
/// disk is full or too slow, entries are lost.
/// </summary>
public sealed class LogFile : IDisposable
{
    private const int MaxBytes = 1 << 20, MaxWaitingEntries = 1000;

    private readonly string path;
    private readonly Channel<string> waitingEntries = Channel.CreateBounded<string>(
        new BoundedChannelOptions(MaxWaitingEntries) { FullMode = BoundedChannelFullMode.DropWrite });
    private readonly Task writing;
    private string last = "";

    public LogFile(string folder)
    {
        path = Path.Combine(folder, "log.txt");
        writing = Task.Run(WriteAll);
    }

    /// <summary>May be called on any thread.</summary>
    public void Write(LogEntry entry)
    {
        if (entry.Level == LogLevel.Info) return;
        string text = entry.ToString();
        // An error that occurs in every frame is written only once.
        if (entry.Level != LogLevel.Event && text == last) return;
        last = text;
        string level = entry.Level == LogLevel.Event ? "" : $"{entry.Level}: ";
        waitingEntries.Writer.TryWrite(string.Create(CultureInfo.InvariantCulture,
            $"{DateTimeOffset.Now:yyyy-MM-dd HH:mm:ss.fff zzz} {level}{text}{Environment.NewLine}"));
    }

    /// <summary>Waits briefly until the remaining entries are written.</summary>
    public void Dispose()
    {
        waitingEntries.Writer.TryComplete();
        writing.Wait(TimeSpan.FromSeconds(2));
    }

    private async Task WriteAll()
    {
        string home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);
        await foreach (string text in waitingEntries.Reader.ReadAllAsync())
            try
            {
                if (new FileInfo(path) is { Exists: true, Length: > MaxBytes }) Halve();
                // Creates the file if necessary, so that other users can't read it.
                PrivateFile.Secure(path);
                // The path of the home folder often contains the user's name, so it is removed.
                File.AppendAllText(path, home.Length > 1 ? text.Replace(home, "~") : text);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                // The log file can't be written, and there is no other place to report that.
            }
    }

    /// <summary>Removes the older half of the file.</summary>
    private void Halve()
    {
        string[] lines = File.ReadAllLines(path);
        File.WriteAllLines(path, lines[(lines.Length / 2)..]);
    }
}
