using System.Collections.Concurrent;

namespace Toybox.Server;

/// <summary>
/// The only one who writes to the file. What arrives while it writes is committed together with the next write, so one
/// wait for the disk serves many calls.
/// </summary>
internal sealed class Journal : IDisposable
{
    private const int Largest = 1000;

    private readonly BlockingCollection<(Changes Changes, TaskCompletionSource Done)> queue = [];
    private readonly FileStream claim;
    private readonly Database database;
    private readonly Thread thread;

    public Journal(string file)
    {
        // A link to a world leads to the same world.
        if (new FileInfo(file) is { LinkTarget: not null } link) file = link.ResolveLinkTarget(returnFinalTarget: true)!.FullName;
        claim = Claim(file);
        try
        {
            Secure(file);
            database = new(file);
            database.Upgrade();
        }
        catch
        {
            database?.Dispose();
            claim.Dispose();
            throw;
        }
        thread = new(Work) { Name = "journal", IsBackground = true };
        thread.Start();
    }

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
        thread.Join();
        database.Dispose();
        queue.Dispose();
        claim.Dispose();
    }

    /// <summary>Two servers would each keep their own accounts in memory, and write over each other's.</summary>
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
    /// The world holds private talks, so it belongs to its owner alone, with all that lies beside it under its name. What the database
    /// adds later gets the rights of the world's file.
    /// </summary>
    private static void Secure(string file)
    {
        PrivateFile.Secure(file);
        string folder = Path.GetDirectoryName(Path.GetFullPath(file))!, name = Path.GetFileName(file);
        foreach (string mark in (string[])["-", "."])
            foreach (string other in Directory.EnumerateFiles(folder, name + mark + "*")) PrivateFile.Secure(other);
    }

    /// <summary>The system's own numbers tell a file that another program holds from a full disk and from a read-only one.</summary>
    private static WorldFileProblem ProblemOf(IOException failure) => (failure.HResult & 0xFFFF) switch
    {
        // "The file is locked": Linux, macOS, and Windows with two codes.
        11 or 35 or 32 or 33 => WorldFileProblem.InUse,
        28 or 112 => WorldFileProblem.Disk,
        _ => WorldFileProblem.NoAccess,
    };

    private void Work()
    {
        var batch = new List<(Changes Changes, TaskCompletionSource Done)>();
        foreach (var first in queue.GetConsumingEnumerable())
        {
            batch.Add(first);
            while (batch.Count < Largest && queue.TryTake(out var more)) batch.Add(more);
            // One bad change must not take its neighbours with it, so after a failure each is tried by itself.
            if (Commit(batch) is { } error)
                foreach (var one in batch) End(one, batch.Count == 1 ? error : Commit([one]));
            else
                foreach (var one in batch) End(one, null);
            batch.Clear();
        }
    }

    private static void End((Changes Changes, TaskCompletionSource Done) one, Exception? error)
    {
        one.Changes.Ended?.Invoke(error == null);
        if (error == null) one.Done.SetResult();
        else one.Done.SetException(error);
    }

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
            if (data == null) database.Do("DELETE FROM part WHERE account = ?1 AND name = ?2", changes.Account, name);
            else database.Do("INSERT OR REPLACE INTO part VALUES (?1, ?2, ?3)", changes.Account, name, data);
        foreach (var other in changes.Others) other(database);
    }
}
