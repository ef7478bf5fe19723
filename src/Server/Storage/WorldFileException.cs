using Microsoft.Data.Sqlite;

namespace Toybox.Server;

public enum WorldFileProblem { InUse, Damaged, Disk, NoAccess }

/// <summary>A server can't start, because the file of its world can't be used.</summary>
public sealed class WorldFileException(WorldFileProblem problem, string file, Exception reason)
    : InvalidOperationException(Sentence(problem, file), reason)
{
    public WorldFileProblem Problem => problem;

    /// <summary>What a failure of the database or of the disk means for the world; null when it is something else.</summary>
    internal static WorldFileException? Of(Exception failure, string file) => failure switch
    {
        SqliteException { SqliteErrorCode: 11 or 26 } => new(WorldFileProblem.Damaged, file, failure),
        // On a full disk the database reports one or the other, depending on which of its files can't grow.
        SqliteException { SqliteErrorCode: 10 or 13 } => new(WorldFileProblem.Disk, file, failure),
        SqliteException { SqliteErrorCode: 3 or 8 or 14 } or UnauthorizedAccessException or DirectoryNotFoundException => new(WorldFileProblem.NoAccess, file, failure),
        _ => null,
    };

    private static string Sentence(WorldFileProblem problem, string file) => problem switch
    {
        WorldFileProblem.InUse => "Another server is using this world.",
        WorldFileProblem.Damaged => $"{file} is damaged. Without it the server begins with a new world.",
        WorldFileProblem.Disk => $"The disk is full or fails: {file} can't be written.",
        _ => $"{file} can't be opened for writing.",
    };
}
