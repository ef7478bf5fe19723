using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text.Json;

namespace Toybox.Server;

/// <summary>What all modules share: the clock, the tables, the players' public cards, the chat. One for each running server.</summary>
public sealed partial class World : IDisposable
{
    private readonly ReaderPool readers;
    private readonly Journal journal;

    /// <summary>The context in which a thread runs calls: its tables and its dice.</summary>
    private readonly ThreadLocal<GameContext> contexts;

    /// <summary>The day on which each failure was logged last, by its origin and message.</summary>
    private readonly ConcurrentDictionary<string, int> loggedFailures = new();

    /// <summary>
    /// The world's opening ("timestamp", 0 until the computer has a valid date), and what is known about jumps of the clock. Null until the
    /// clock was first read.
    /// </summary>
    private Timeline? timeline;

    internal World(ServerSettings settings, TableSet tables, ReaderPool readers, Journal journal)
    {
        Settings = settings;
        Tables = new(tables);
        Clock = new(settings);
        this.readers = readers;
        this.journal = journal;
        Chat = new(this);
        Relations = new(this);
        // With a seed in the settings, all threads share one dice, because any thread may run a call, and the results must be repeatable.
        var sharedDice = settings.Seed is { } seed ? new Dice(seed) : null;
        contexts = new(() =>
        {
            var context = new GameContext();
            // Table rows find other rows through the context of their thread.
            context.Set(tables);
            context.Set(Tables);
            context.Set(sharedDice ?? new Dice(BitConverter.ToUInt64(RandomNumberGenerator.GetBytes(sizeof(ulong)))));
            return context;
        });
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

    /// <summary>When the world was first started, in milliseconds since 1970.</summary>
    public long Opened { get; private set; }

    /// <summary>The milliseconds since the world was first started.</summary>
    public long Age => Math.Max(0, Clock.Now - Opened);

    internal Accounts Accounts { get; }

    /// <summary>Random numbers for the running call.</summary>
    public Dice Dice => GameContext.Current.Get<Dice>();

    /// <summary>Another account as it is on disk, for reading only. Changes to it are lost.</summary>
    public Player? ReadAccount(string uid) => Accounts.ReadAccount(uid);

    /// <summary>Changes an account in a call of its own. Its client is notified at once.</summary>
    public Task Change(string uid, Action<Player> change) => Accounts.Change(uid, change);

    /// <summary>
    /// The same for work that goes through many accounts, so that a damaged one doesn't stop it. Returns false when the change has failed,
    /// which is already logged.
    /// </summary>
    public async Task<bool> TryChange(string uid, Action<Player> change)
    {
        try
        {
            await Change(uid, change);
            return true;
        }
        catch (Exception)
        {
            return false;
        }
    }

    /// <summary>Loads state that belongs to no account. State that calls change is kept in a <see cref="Shared{T}"/>.</summary>
    public T? Load<T>(string name) where T : class
    {
        object? data = readers.Read(database => database.Scalar("SELECT data FROM world WHERE name = ?1", name));
        return data == null ? null : StoredJson.Read<T>((byte[])data, name);
    }

    /// <summary>Stores state that belongs to no account, for <see cref="Load"/>.</summary>
    public Task Save<T>(string name, T? value) where T : class
    {
        byte[] data = JsonSerializer.SerializeToUtf8Bytes(value, Json.Options);
        var changes = new Changes(Changes.NoAccount);
        changes.AddDatabaseChange(database => Put(database, name, data));
        return journal.Write(changes);
    }

    /// <summary>Adjusts the server's clock to the computer's. It must be called before anything uses the clock, and then regularly.</summary>
    internal async Task AdjustClock()
    {
        const string StoredName = "opened";
        var known = timeline ?? Load<Timeline>(StoredName) ?? new(timestamp: 0);
        timeline = Clock.Adjust(known);
        Opened = timeline.timestamp > 0 ? timeline.timestamp : Clock.Now;
        if (timeline != known) await Save(StoredName, timeline);
    }

    /// <summary>
    /// Corrects times that are stored in database columns. The times in relations are corrected together with their owner's account.
    /// </summary>
    internal Task CorrectTimeColumns()
    {
        if (!Clock.HasDate) return Task.CompletedTask;
        var changes = new Changes(Changes.NoAccount);
        CorrectColumn("message", "time", maxAhead: TimeSpan.Zero);
        CorrectColumn("account", "created", maxAhead: TimeSpan.Zero);
        CorrectColumn("account", "until", maxAhead: Settings.SessionLife);
        return journal.Write(changes);

        void CorrectColumn(string table, string column, TimeSpan maxAhead)
        {
            long latest = Clock.Now + (long)maxAhead.TotalMilliseconds;
            // A clock may be a little wrong for a while. Only times beyond that tolerance are corrected.
            long tooLate = latest + ServerClock.MaxDaysBack * TimeSpan.MillisecondsPerDay;
            changes.AddDatabaseChange(database => database.Execute($"UPDATE {table} SET {column} = ?1 WHERE {column} > ?2", latest, tooLate));
        }
    }

    /// <summary>Writes state that belongs to no account, as JSON.</summary>
    internal static void Put(Database database, string name, byte[] data) =>
        database.Execute("INSERT OR REPLACE INTO world VALUES (?1, ?2)", name, data);

    /// <summary>Reads from the file what has been committed.</summary>
    internal T Read<T>(Func<Database, T> read) => readers.Read(read);

    internal Task Write(Changes changes) => journal.Write(changes);

    /// <summary>
    /// Logs a failure, but the same one only once a day: a damaged account may fail every second, for months, and would fill the disk.
    /// </summary>
    internal void LogOnceADay(string origin, Exception failure)
    {
        string key = $"{origin}: {failure.Message}";
        int today = Clock.Today;
        if (loggedFailures.TryGetValue(key, out int day) && day == today) return;
        loggedFailures[key] = today;
        Settings.Log($"{origin}: {failure}");
    }

    /// <summary>Lets the current thread use the world's tables and dice until the result is disposed.</summary>
    internal GameContext.Scope EnterContext()
    {
        var entered = contexts.Value!.Enter();
        // There is no main thread here on which awaited work could continue.
        SynchronizationContext.SetSynchronizationContext(null);
        return entered;
    }

    public void Dispose() => contexts.Dispose();
}
