using Microsoft.Data.Sqlite;

namespace Toybox.Server;

/// <summary>One connection to the server's file. It belongs to one thread at a time.</summary>
internal sealed class Database : IDisposable
{
    // The step at index N upgrades a file from version N to the next one. Steps are never changed, only added.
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
    ];

    private readonly string file;
    private readonly SqliteConnection connection;
    private readonly Dictionary<string, SqliteCommand> commands = [];

    public Database(string file)
    {
        this.file = file;
        connection = new(new SqliteConnectionStringBuilder { DataSource = file, Pooling = false }.ToString());
        connection.Open();
        // NORMAL: a commit doesn't wait for the disk. The journal does, before anything is answered.
        ExecuteScript("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA busy_timeout = 5000; PRAGMA wal_autocheckpoint = 4000");
    }

    public void Dispose()
    {
        foreach (var command in commands.Values) command.Dispose();
        connection.Dispose();
    }

    /// <summary>Brings the file to the version of this program.</summary>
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
    }

    public void Begin() => Execute("BEGIN IMMEDIATE");
    public void Commit() => Execute("COMMIT");
    public void Rollback() => Execute("ROLLBACK");

    /// <summary>Runs a statement with its values as ?1, ?2, ...; it's prepared once.</summary>
    public int Execute(string sql, params ReadOnlySpan<object?> values) => Command(sql, values).ExecuteNonQuery();

    public object? Scalar(string sql, params ReadOnlySpan<object?> values) =>
        Command(sql, values).ExecuteScalar() is { } value and not DBNull ? value : null;

    public List<T> All<T>(string sql, Func<SqliteDataReader, T> read, params ReadOnlySpan<object?> values)
    {
        var rows = new List<T>();
        using var reader = Command(sql, values).ExecuteReader();
        while (reader.Read()) rows.Add(read(reader));
        return rows;
    }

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
