using System.Collections.Concurrent;

namespace Toybox.Server;

/// <summary>Read-only connections. They see all committed data, whatever the journal is doing.</summary>
internal sealed class ReaderPool(string file) : IDisposable
{
    /// <summary>The connections that no thread is using.</summary>
    private readonly ConcurrentBag<Database> free = [];

    /// <summary>Runs queries on a connection that no other thread uses meanwhile.</summary>
    public T Read<T>(Func<Database, T> read)
    {
        if (!free.TryTake(out var database)) database = new(file);
        try
        {
            return read(database);
        }
        finally
        {
            free.Add(database);
        }
    }

    public void Dispose()
    {
        while (free.TryTake(out var database)) database.Dispose();
    }
}
