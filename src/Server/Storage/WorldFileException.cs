using Microsoft.Data.Sqlite;

namespace Toybox.Server;

/// <summary>Why a world's file can't be used. "Newer": a newer version of the server has written it. "Disk": it is full, or fails.</summary>
public enum WorldFileProblem { InUse, Damaged, Newer, Disk, NoAccess }

/// <summary>A server can't start, because the file of its world can't be used.</summary>
public sealed class WorldFileException(WorldFileProblem problem, string file, Exception reason)
    : InvalidOperationException(MessageOf(problem, file, reason), reason)
{
    public WorldFileProblem Problem => problem;

    /// <summary>The problem with the world's file behind a database or disk error; null for other errors.</summary>
    internal static WorldFileException? Of(Exception failure, string file) =>
        failure as WorldFileException ?? (ProblemOf(failure) is { } problem ? new(problem, file, failure) : null);

    /// <summary>The message that a player sees when his call failed for this reason.</summary>
    internal static string MessageForPlayers(Exception failure) => ProblemOf(failure) switch
    {
        WorldFileProblem.Disk or WorldFileProblem.NoAccess => "服务器的磁盘满了或者写不进去，这一步没有存下来",
        WorldFileProblem.Damaged => "服务器的存档里有一处坏了，读不出来",
        WorldFileProblem.Newer => "服务器的存档来自更新的版本，请更新服务器上的游戏",
        _ => "服务器出错了，请稍后再试",
    };

    private static WorldFileProblem? ProblemOf(Exception failure) => failure switch
    {
        WorldFileException known => known.Problem,
        // The account has a hero that the tables don't know. Only a newer version has more heroes.
        UnknownHeroException => WorldFileProblem.Newer,
        DamagedRecordException => WorldFileProblem.Damaged,
        SqliteException database => ProblemOf(database),
        UnauthorizedAccessException or DirectoryNotFoundException => WorldFileProblem.NoAccess,
        _ => null,
    };

    private static WorldFileProblem? ProblemOf(SqliteException failure)
    {
        const int Permission = 3, Busy = 5, Locked = 6, ReadOnly = 8, InputOutput = 10, Corrupt = 11, Full = 13, CannotOpen = 14, NotADatabase = 26;
        return failure.SqliteErrorCode switch
        {
            Corrupt or NotADatabase => WorldFileProblem.Damaged,
            Busy or Locked => WorldFileProblem.InUse,
            // A full disk leads to one or the other, depending on which of the database's files can't grow.
            InputOutput or Full => WorldFileProblem.Disk,
            Permission or ReadOnly or CannotOpen => WorldFileProblem.NoAccess,
            _ => null,
        };
    }

    private static string MessageOf(WorldFileProblem problem, string file, Exception reason) => problem switch
    {
        WorldFileProblem.InUse when reason is SqliteException => $"Another program is using {file}.",
        WorldFileProblem.InUse => "Another server is using this world.",
        WorldFileProblem.Damaged when reason is DamagedRecordException => $"{file} is damaged: {reason.Message}",
        WorldFileProblem.Damaged => $"{file} is damaged. If you move it away, the server begins with a new world.",
        WorldFileProblem.Newer => $"{file} was written by a newer version of the server.",
        WorldFileProblem.Disk => $"The disk is full or fails: {file} can't be written.",
        _ when reason is DirectoryNotFoundException => $"There is no folder for {file}.",
        _ => $"{file} can't be opened for writing.",
    };
}

/// <summary>Stored data that can't be read any more. The record's name tells the server's owner where to look.</summary>
internal sealed class DamagedRecordException(string record, Exception? reason = null)
    : InvalidOperationException($"the record {record} can't be read.", reason);
