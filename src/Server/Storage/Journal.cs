using System.Collections.Concurrent;
using Microsoft.Win32.SafeHandles;

namespace Toybox.Server;

/// <summary>
/// The only writer of the world's file. Writing is fast, but flushing to disk takes about a hundred times as long. So one thread writes
/// changes, while another one flushes those that were written before. One flush covers many changes.
/// </summary>
internal sealed class Journal : IDisposable
{
    /// <summary>The largest number of changes that are written in one transaction.</summary>
    private const int MaxBatch = 1000;

    /// <summary>The changes of one call, and the task that completes when they are safe on the disk.</summary>
    private sealed record Entry(Changes Changes, TaskCompletionSource Done);

    private readonly BlockingCollection<Entry> queue = [];

    /// <summary>The tasks of the changes that are written to the file, but not flushed to disk yet.</summary>
    private readonly BlockingCollection<TaskCompletionSource> written = [];

    private readonly FileStream lockFile;

    /// <summary>The database's write-ahead log. Changes are appended to it, so it is the file that must be flushed.</summary>
    private readonly SafeFileHandle log;

    private readonly Database database;
    private readonly Thread writer, flusher;
    private readonly Action? beforeFlush;

    /// <summary>
    /// True if data may be missing on disk in the middle of the log. After a power cut, everything behind the gap would be lost, because the
    /// database only uses an entry if all those before it are intact. It's true at first, because the last server may have crashed.
    /// </summary>
    private volatile bool mayHaveGap = true;

    /// <summary>Held while the log is rewritten: the operating system reports a failed flush only once, to the first caller.</summary>
    private readonly Lock rewriting = new();

    /// <param name="beforeFlush">Called before each flush, for tests.</param>
    public Journal(string file, Action? beforeFlush = null)
    {
        this.beforeFlush = beforeFlush;
        var info = new FileInfo(file);
        bool isLink = info.LinkTarget != null;
        File = isLink ? info.ResolveLinkTarget(returnFinalTarget: true)!.FullName : file;
        lockFile = LockFile(File);
        try
        {
            Secure(File);
            // A read-only file must fail here. Otherwise, except on Windows, the database leaves a log beside it that stays read-only.
            if (!OperatingSystem.IsWindows()) System.IO.File.OpenHandle(File, FileMode.Open, FileAccess.ReadWrite, FileShare.ReadWrite).Dispose();
            database = new(File);
            database.Upgrade();
            // The database has created its log by now.
            log = System.IO.File.OpenHandle(File + "-wal", FileMode.Open, FileAccess.ReadWrite, FileShare.ReadWrite | FileShare.Delete);
        }
        catch
        {
            database?.Dispose();
            lockFile.Dispose();
            throw;
        }
        writer = new(WriteQueue) { Name = "journal", IsBackground = true };
        flusher = new(FlushWritten) { Name = "disk", IsBackground = true };
        writer.Start();
        flusher.Start();
    }

    /// <summary>The path of the world's file; if the given path is a link, the path it points to.</summary>
    public string File { get; }

    /// <summary>Completes when the changes are safe on the disk.</summary>
    public Task Write(Changes changes)
    {
        var done = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        queue.Add(new(changes, done));
        return done.Task;
    }

    public void Dispose()
    {
        queue.CompleteAdding();
        writer.Join();
        written.CompleteAdding();
        flusher.Join();
        log.Dispose();
        database.Dispose();
        queue.Dispose();
        written.Dispose();
        lockFile.Dispose();
    }

    /// <summary>Locks the file, because two servers would each keep accounts in memory and overwrite each other's changes.</summary>
    private static FileStream LockFile(string file)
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
        // For example "world.db-wal" and "world.db.lock".
        foreach (string separator in (string[])["-", "."])
            foreach (string other in Directory.EnumerateFiles(folder, name + separator + "*")) PrivateFile.Secure(other);
    }

    /// <summary>The system's error codes distinguish a locked file from a full disk and from missing permissions.</summary>
    private static WorldFileProblem ProblemOf(IOException failure)
    {
        const int LockedOnLinux = 11, LockedOnMac = 35, SharedOnWindows = 32, LockedOnWindows = 33, DiskFull = 28, DiskFullOnWindows = 112;
        return (failure.HResult & 0xFFFF) switch
        {
            LockedOnLinux or LockedOnMac or SharedOnWindows or LockedOnWindows => WorldFileProblem.InUse,
            DiskFull or DiskFullOnWindows => WorldFileProblem.Disk,
            _ => WorldFileProblem.NoAccess,
        };
    }

    /// <summary>The work of the writer thread.</summary>
    private void WriteQueue()
    {
        var batch = new List<Entry>();
        foreach (var first in queue.GetConsumingEnumerable())
        {
            batch.Add(first);
            while (batch.Count < MaxBatch && queue.TryTake(out var next)) batch.Add(next);
            WriteBatch(batch);
            batch.Clear();
        }
    }

    private void WriteBatch(List<Entry> batch)
    {
        if (mayHaveGap && RewriteLog() is { } diskError)
        {
            foreach (var entry in batch) EndWrite(entry, diskError);
            return;
        }
        var error = Commit(batch);
        foreach (var entry in batch)
        {
            // One bad change must not make the others fail, so after a failure each one is committed separately.
            bool mustRetry = error != null && batch.Count > 1;
            EndWrite(entry, mustRetry ? Commit([entry]) : error);
        }
    }

    private void EndWrite(Entry entry, Exception? error)
    {
        entry.Changes.ReportWritten(isStored: error == null);
        if (error == null) written.Add(entry.Done);
        else entry.Done.SetException(error);
    }

    /// <summary>The work of the flusher thread.</summary>
    private void FlushWritten()
    {
        var batch = new List<TaskCompletionSource>();
        foreach (var first in written.GetConsumingEnumerable())
        {
            batch.Add(first);
            while (written.TryTake(out var next)) batch.Add(next);
            Exception? error;
            lock (rewriting) error = mayHaveGap ? DiskProblem(new IOException("The disk has refused what was written before.")) : Flush();
            foreach (var done in batch)
                if (error == null) done.SetResult();
                else done.SetException(error);
            batch.Clear();
        }
    }

    /// <summary>Waits until the log is safe on the disk. Returns the error; null on success.</summary>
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
            return DiskProblem(e);
        }
    }

    /// <summary>
    /// After a failed flush, the operating system doesn't write the same data again, but reports success next time. So the whole log is
    /// read and rewritten, while nobody else writes to it. Returns the error; null on success.
    /// </summary>
    private Exception? RewriteLog()
    {
        lock (rewriting)
        {
            try
            {
                byte[] buffer = new byte[1 << 20];
                long position = 0;
                while (true)
                {
                    int length = RandomAccess.Read(log, buffer, position);
                    if (length == 0) break;
                    RandomAccess.Write(log, buffer.AsSpan(0, length), position);
                    position += length;
                }
            }
            catch (Exception e)
            {
                return DiskProblem(e);
            }
            var error = Flush();
            mayHaveGap = error != null;
            return error;
        }
    }

    private WorldFileException DiskProblem(Exception reason) => new(WorldFileProblem.Disk, File, reason);

    /// <summary>Writes changes in one transaction. Returns the error; null on success.</summary>
    private Exception? Commit(List<Entry> batch)
    {
        bool hasBegun = false;
        try
        {
            database.Begin();
            hasBegun = true;
            foreach (var entry in batch) Apply(entry.Changes);
            database.Commit();
            return null;
        }
        catch (Exception e)
        {
            if (hasBegun)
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
        foreach (var change in changes.Others) change(database);
    }
}
