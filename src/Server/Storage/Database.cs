using Microsoft.Data.Sqlite;

namespace Toybox.Server;

/// <summary>One connection to the world's file, an SQLite database. It belongs to one thread at a time.</summary>
internal sealed class Database : IDisposable
{
    // The step at index N upgrades a file from version N to the next one. Steps are never changed, only added. The column "invented" is 1
    // for the inhabitants, players whom the server has invented.
    private static readonly string[] Steps =
    [
        """
        CREATE TABLE account (
            id INTEGER PRIMARY KEY, name TEXT NOT NULL UNIQUE, salt BLOB, secret BLOB, rounds INTEGER NOT NULL DEFAULT 0,
            token BLOB UNIQUE, until INTEGER NOT NULL DEFAULT 0, invented INTEGER NOT NULL DEFAULT 0, created INTEGER NOT NULL);
        CREATE TABLE part (account INTEGER NOT NULL, name TEXT NOT NULL, data BLOB NOT NULL, PRIMARY KEY (account, name)) WITHOUT ROWID;
        CREATE TABLE world (name TEXT PRIMARY KEY, data BLOB NOT NULL) WITHOUT ROWID;
        CREATE TABLE message (
            id INTEGER PRIMARY KEY, channel TEXT NOT NULL, sender INTEGER NOT NULL, receiver INTEGER NOT NULL,
            time INTEGER NOT NULL, content TEXT NOT NULL, unread INTEGER NOT NULL DEFAULT 1);
        CREATE INDEX message_channel ON message (channel, id);
        CREATE INDEX message_unread ON message (receiver, sender) WHERE unread = 1;
        """,
        """
        CREATE TABLE relation (
            owner INTEGER NOT NULL, other INTEGER NOT NULL, state INTEGER NOT NULL,
            sent_day INTEGER NOT NULL, collected_day INTEGER NOT NULL, asked_at INTEGER NOT NULL,
            PRIMARY KEY (owner, other)) WITHOUT ROWID;
        """,
        "ALTER TABLE account ADD COLUMN keys TEXT NOT NULL DEFAULT ''",
    ];

    private readonly string file;
    private readonly SqliteConnection connection;

    /// <summary>The prepared statements by their text.</summary>
    private readonly Dictionary<string, SqliteCommand> commands = [];

    public Database(string file)
    {
        this.file = file;
        connection = new(new SqliteConnectionStringBuilder { DataSource = file, Pooling = false }.ToString());
        try
        {
            connection.Open();
            // "synchronous = NORMAL": a commit doesn't wait for the disk. The class Journal does that, before any call is answered. The timeout
            // is in milliseconds, the checkpoint in pages of the log.
            ExecuteScript("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA busy_timeout = 5000; PRAGMA wal_autocheckpoint = 4000");
        }
        catch
        {
            // The player is asked to move a damaged file. Windows refuses that while the file is open.
            connection.Dispose();
            throw;
        }
    }

    public void Dispose()
    {
        foreach (var command in commands.Values) command.Dispose();
        connection.Dispose();
    }

    /// <summary>Upgrades the file to the version of this program. A new file is created in the same way, from version 0.</summary>
    public void Upgrade()
    {
        long version = Scalar("PRAGMA user_version") as long? ?? 0;
        if (version > Steps.Length)
            throw new WorldFileException(WorldFileProblem.Newer, file,
                new InvalidOperationException($"It has version {version}, this server knows {Steps.Length}."));
        for (; version < Steps.Length; version++)
        {
            using var transaction = connection.BeginTransaction();
            ExecuteScript(Steps[version] + $"; PRAGMA user_version = {version + 1}");
            transaction.Commit();
        }
        // Friends, letters and the arena refer to a player after a host has deleted him, so he may only be deleted from "account". This isn't a
        // step, so that older versions can still open the file.
        ExecuteScript(
            """
            CREATE TRIGGER IF NOT EXISTS keep_card BEFORE DELETE ON part WHEN old.name = 'card'
            BEGIN SELECT RAISE(ABORT, 'Others refer to this player. Delete only his row in "account".'); END
            """);
    }

    public void Begin() => Execute("BEGIN IMMEDIATE");
    public void Commit() => Execute("COMMIT");
    public void Rollback() => Execute("ROLLBACK");

    /// <summary>Runs a statement with its values as ?1, ?2, ... Returns the number of changed rows.</summary>
    public int Execute(string sql, params ReadOnlySpan<object?> values) => Command(sql, values).ExecuteNonQuery();

    /// <summary>The first column of the first row that a query finds; null when there is no row, or nothing in the column.</summary>
    public object? Scalar(string sql, params ReadOnlySpan<object?> values) =>
        Command(sql, values).ExecuteScalar() is { } value and not DBNull ? value : null;

    /// <summary>All rows that a query finds.</summary>
    /// <param name="readRow">Makes the result from the columns of one row.</param>
    public List<T> Query<T>(string sql, Func<SqliteDataReader, T> readRow, params ReadOnlySpan<object?> values)
    {
        var rows = new List<T>();
        using var reader = Command(sql, values).ExecuteReader();
        while (reader.Read()) rows.Add(readRow(reader));
        return rows;
    }

    /// <summary>A statement with these values. It is prepared only the first time.</summary>
    private SqliteCommand Command(string sql, ReadOnlySpan<object?> values)
    {
        if (!commands.TryGetValue(sql, out var command))
        {
            command = connection.CreateCommand();
            command.CommandText = sql;
            for (int i = 1; i <= values.Length; i++) command.Parameters.Add(new SqliteParameter { ParameterName = "?" + i });
            commands[sql] = command;
        }
        for (int i = 0; i < values.Length; i++) command.Parameters[i].Value = values[i] ?? DBNull.Value;
        return command;
    }

    private void ExecuteScript(string script)
    {
        using var command = connection.CreateCommand();
        command.CommandText = script;
        command.ExecuteNonQuery();
    }
}
