using System.Collections.Concurrent;
using System.Text.Json;

namespace Toybox.Server;

/// <summary>What all modules share: the clock, the tables, the people, the chat. One for each running server.</summary>
public sealed partial class World : IDisposable
{
    private readonly TableSet rows;
    private readonly ReaderPool readers;
    private readonly Journal journal;
    private readonly ThreadLocal<GameContext> contexts;
    private ulong seed;
    private Timeline? line;

    internal World(ServerSettings settings, TableSet tables, ReaderPool readers, Journal journal)
    {
        Settings = settings;
        rows = tables;
        Tables = new(tables);
        Clock = new(settings);
        this.readers = readers;
        this.journal = journal;
        Chat = new(this);
        Relations = new(this);
        // It is random which thread runs a call, so all threads share the seeded dice.
        var seeded = settings.Seed is { } given ? new Dice(given) : null;
        // Rows look up others through the context of their thread.
        contexts = new(() =>
        {
            var context = new GameContext();
            context.Set(rows);
            context.Set(Tables);
            context.Set(seeded ?? new Dice(Interlocked.Add(ref seed, 0x9E3779B97F4A7C15UL)));
            return context;
        });
        seed = new Dice().Next();
        Accounts = new(this, readers, journal);
        Accounts.LoadPeople();
    }

    public ServerSettings Settings { get; }
    public ServerClock Clock { get; }
    public CfgMgr Tables { get; }
    public Chat Chat { get; }
    public Relations Relations { get; }

    internal SharedLock SharedLock { get; } = new();

    /// <summary>The public cards of all accounts by user id. They are never changed, only replaced.</summary>
    public ConcurrentDictionary<string, Card> People { get; } = new();

    /// <summary>When the world was first started, and the milliseconds since then.</summary>
    public long Opened { get; private set; }

    public long Age => Math.Max(0, Clock.Now - Opened);

    internal Accounts Accounts { get; }

    /// <summary>Random numbers for the running call.</summary>
    public Dice Dice => GameContext.Current.Get<Dice>();

    /// <summary>Another account as it is on disk, for reading only. Changes to it are lost.</summary>
    public Player? ReadAccount(string uid) => Accounts.ReadAccount(uid);

    /// <summary>Changes an account in a call of its own. Its client is notified at once.</summary>
    public Task Change(string uid, Action<Player> change) => Accounts.Change(uid, change);

    /// <summary>Loads state that belongs to no account. State that calls change is kept in a <see cref="Shared{T}"/>.</summary>
    public T? Load<T>(string name) where T : class =>
        readers.Read(database => database.Scalar("SELECT data FROM world WHERE name = ?1", name)) is byte[] data ? StoredJson.Read<T>(data, name) : null;

    public Task Save<T>(string name, T? value) where T : class
    {
        byte[] data = JsonSerializer.SerializeToUtf8Bytes(value, Json.Options);
        var changes = new Changes(0);
        changes.AddDatabaseChange(database => Put(database, name, data));
        return journal.Write(changes);
    }

    /// <summary>Adjusts the server's clock before anything uses it.</summary>
    internal async Task LookAtClock()
    {
        const string Stored = "opened";
        var known = line ?? Load<Timeline>(Stored) ?? new(0);
        line = Clock.Adjust(known);
        Opened = line.timestamp > 0 ? line.timestamp : Clock.Now;
        if (line != known) await Save(Stored, line);
    }

    /// <summary>
    /// Corrects times that are stored in database columns. The times in relations are corrected together with their owner's account.
    /// </summary>
    internal Task CorrectColumns()
    {
        if (!Clock.HasDate) return Task.CompletedTask;
        var changes = new Changes(0);
        CorrectColumn("message", "time", TimeSpan.Zero);
        CorrectColumn("account", "created", TimeSpan.Zero);
        CorrectColumn("account", "until", Settings.SessionLife);
        return journal.Write(changes);

        void CorrectColumn(string table, string column, TimeSpan ahead)
        {
            long latest = Clock.Now + (long)ahead.TotalMilliseconds, tooLate = latest + ServerClock.MaxDaysBack * TimeSpan.MillisecondsPerDay;
            changes.AddDatabaseChange(database => database.Execute($"UPDATE {table} SET {column} = ?1 WHERE {column} > ?2", latest, tooLate));
        }
    }

    internal static void Put(Database database, string name, byte[] data) => database.Execute("INSERT OR REPLACE INTO world VALUES (?1, ?2)", name, data);

    /// <summary>Reads from the file what has been committed.</summary>
    internal T Read<T>(Func<Database, T> read) => readers.Read(read);

    internal Task Write(Changes changes) => journal.Write(changes);

    internal GameContext.Scope Enter()
    {
        var entered = contexts.Value!.Enter();
        // There is no main thread here on which awaited work could continue.
        SynchronizationContext.SetSynchronizationContext(null);
        return entered;
    }

    public void Dispose() => contexts.Dispose();
}
