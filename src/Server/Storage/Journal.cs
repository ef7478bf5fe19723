using System.Collections.Concurrent;
using Microsoft.Win32.SafeHandles;

namespace Toybox.Server;

/// <summary>
/// The only writer of the world's file. Writing is fast, but flushing to disk takes about a hundred times as long. So more changes are
/// written during a flush, and one flush covers everything written before it.
/// </summary>
internal sealed class Journal : IDisposable
{
    private const int Largest = 1000;

    private readonly BlockingCollection<(Changes Changes, TaskCompletionSource Done)> queue = [];
    private readonly BlockingCollection<TaskCompletionSource> written = [];
    private readonly FileStream lockFile;
    private readonly SafeFileHandle log;
    private readonly Database database;
    private readonly Thread writer, waiter;
    private readonly Action? beforeFlush;

    /// <summary>True if data may be missing on disk in the middle of the log, as after a crash. Everything after the gap would be lost.</summary>
    private volatile bool mayHaveGap = true;

    /// <summary>Held while the log is rewritten: the operating system reports a failed flush only once, to the first caller.</summary>
    private readonly Lock rewriting = new();

    /// <param name="beforeFlush">Happens before each wait for the disk.</param>
    public Journal(string file, Action? beforeFlush = null)
    {
        this.beforeFlush = beforeFlush;
        File = new FileInfo(file) is { LinkTarget: not null } link ? link.ResolveLinkTarget(returnFinalTarget: true)!.FullName : file;
        lockFile = Claim(File);
        try
        {
            Secure(File);
            database = new(File);
            database.Upgrade();
            // The database's write-ahead log. After a power cut, an entry is only used if everything before it is intact.
            log = System.IO.File.OpenHandle(File + "-wal", FileMode.Open, FileAccess.ReadWrite, FileShare.ReadWrite | FileShare.Delete);
        }
        catch
        {
            database?.Dispose();
            lockFile.Dispose();
            throw;
        }
        writer = new(WriteAll) { Name = "journal", IsBackground = true };
        waiter = new(AwaitDisk) { Name = "disk", IsBackground = true };
        writer.Start();
        waiter.Start();
    }

    /// <summary>The path of the world's file; if the given path is a link, the path it points to.</summary>
    public string File { get; }

    /// <summary>Completes when the changes are safe on the disk.</summary>
    public Task Write(Changes changes)
    {
        var done = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        queue.Add((changes, done));
        return done.Task;
    }

    public void Dispose()
    {
        queue.CompleteAdding();
        writer.Join();
        written.CompleteAdding();
        waiter.Join();
        log.Dispose();
        database.Dispose();
        queue.Dispose();
        written.Dispose();
        lockFile.Dispose();
    }

    /// <summary>Locks the file, because two servers would each keep accounts in memory and overwrite each other's changes.</summary>
    private static FileStream Claim(string file)
    {
        try
        {
            return new(file + ".lock", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException e) when (e is not DirectoryNotFoundException)
        {
            throw new WorldFileException(ProblemOf(e), file, e);
        }
    }

    /// <summary>
    /// The world contains private messages, so only the owner may read its file and the files beside it that share its name. Files that the
    /// database creates later get the same permissions.
    /// </summary>
    private static void Secure(string file)
    {
        PrivateFile.Secure(file);
        string folder = Path.GetDirectoryName(Path.GetFullPath(file))!, name = Path.GetFileName(file);
        foreach (string mark in (string[])["-", "."])
            foreach (string other in Directory.EnumerateFiles(folder, name + mark + "*")) PrivateFile.Secure(other);
    }

    /// <summary>The system's error codes distinguish a locked file from a full disk and from missing permissions.</summary>
    private static WorldFileProblem ProblemOf(IOException failure) => (failure.HResult & 0xFFFF) switch
    {
        // "The file is locked": Linux, macOS, and Windows with two codes.
        11 or 35 or 32 or 33 => WorldFileProblem.InUse,
        28 or 112 => WorldFileProblem.Disk,
        _ => WorldFileProblem.NoAccess,
    };

    private void WriteAll()
    {
        var batch = new List<(Changes Changes, TaskCompletionSource Done)>();
        foreach (var first in queue.GetConsumingEnumerable())
        {
            batch.Add(first);
            while (batch.Count < Largest && queue.TryTake(out var more)) batch.Add(more);
            if (mayHaveGap && Rewrite() is { } refusal)
                foreach (var one in batch) End(one, refusal);
            // One bad change must not make the others fail, so after a failure each one is committed separately.
            else if (Commit(batch) is { } error)
                foreach (var one in batch) End(one, batch.Count == 1 ? error : Commit([one]));
            else
                foreach (var one in batch) End(one, null);
            batch.Clear();
        }
    }

    private void End((Changes Changes, TaskCompletionSource Done) one, Exception? error)
    {
        one.Changes.OnWritten?.Invoke(error == null);
        if (error == null) written.Add(one.Done);
        else one.Done.SetException(error);
    }

    private void AwaitDisk()
    {
        var batch = new List<TaskCompletionSource>();
        foreach (var first in written.GetConsumingEnumerable())
        {
            batch.Add(first);
            while (written.TryTake(out var more)) batch.Add(more);
            Exception? refusal;
            lock (rewriting) refusal = mayHaveGap ? Refused(new IOException("It has refused what was written before.")) : Flush();
            foreach (var done in batch)
                if (refusal == null) done.SetResult();
                else done.SetException(refusal);
            batch.Clear();
        }
    }

    private Exception? Flush()
    {
        try
        {
            beforeFlush?.Invoke();
            Disk.Flush(log);
            return null;
        }
        catch (Exception e)
        {
            mayHaveGap = true;
            return Refused(e);
        }
    }

    /// <summary>
    /// After a failed flush, the operating system doesn't write the same data again, but reports success next time. So the whole log is
    /// read and rewritten, while nobody else writes to it.
    /// </summary>
    private Exception? Rewrite()
    {
        lock (rewriting)
        {
            try
            {
                byte[] some = new byte[1 << 20];
                for (long at = 0; RandomAccess.Read(log, some, at) is > 0 and var length; at += length)
                    RandomAccess.Write(log, some.AsSpan(0, length), at);
            }
            catch (Exception e)
            {
                return Refused(e);
            }
            var refusal = Flush();
            mayHaveGap = refusal != null;
            return refusal;
        }
    }

    private WorldFileException Refused(Exception reason) => new(WorldFileProblem.Disk, File, reason);

    private Exception? Commit(List<(Changes Changes, TaskCompletionSource Done)> batch)
    {
        bool open = false;
        try
        {
            database.Begin();
            open = true;
            foreach (var (changes, _) in batch) Apply(changes);
            database.Commit();
            return null;
        }
        catch (Exception e)
        {
            if (open)
                try { database.Rollback(); }
                catch (Exception) { /* SQLite has already rolled back by itself. */ }
            return e;
        }
    }

    private void Apply(Changes changes)
    {
        foreach (var (name, data) in changes.Parts)
            if (data == null) database.Execute("DELETE FROM part WHERE account = ?1 AND name = ?2", changes.Account, name);
            else database.Execute("INSERT OR REPLACE INTO part VALUES (?1, ?2, ?3)", changes.Account, name, data);
        foreach (var other in changes.Others) other(database);
    }
}
