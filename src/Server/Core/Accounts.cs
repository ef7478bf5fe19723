using System.Collections.Concurrent;
using System.Globalization;

namespace Toybox.Server;

/// <summary>
/// Holds the accounts in memory that were used lately. Every change of an account goes through this class. "Inhabitants" are players whom
/// the server has invented.
/// </summary>
internal sealed class Accounts(World world, ReaderPool readers, Journal journal)
{
    /// <summary>Players see these ids, so even the first one has six digits.</summary>
    private const long FirstId = 100_001;

    /// <summary>An account stays in memory for this long after its last call.</summary>
    private static readonly TimeSpan KeptUnused = TimeSpan.FromMinutes(10);

    /// <summary>The accounts in memory by id.</summary>
    private readonly ConcurrentDictionary<long, Lazy<Player>> players = new();

    private readonly List<Module> modules = [];
    private long lastId;

    /// <summary>The accounts that are in memory: all players who are online, and some others.</summary>
    public IEnumerable<Player> Cached => players.Values.Where(player => player.IsValueCreated).Select(player => player.Value);

    /// <summary>The socket of a player's client; null when he is offline.</summary>
    public Connection? ConnectionOf(string uid)
    {
        if (!long.TryParse(uid, out long id) || !players.TryGetValue(id, out var player)) return null;
        return player.IsValueCreated ? player.Value.Connection : null;
    }

    /// <summary>The id for a new account.</summary>
    public long NextId() => Interlocked.Increment(ref lastId);

    /// <summary>Reads what must be known about all accounts from the start: the last id and the public cards.</summary>
    public void LoadPeople()
    {
        // NextId adds 1 before it returns an id. A host may have deleted the last account from the file, but its public card is still there.
        lastId = readers.Read(database => database.Scalar("SELECT max(account) FROM part")) as long? ?? FirstId - 1;
        LoadCards();
    }

    /// <summary>Sets the modules that give new accounts their state and start new days.</summary>
    public void SetModules(IEnumerable<Module> all) => modules.AddRange(all.OrderBy(module => module.Order));

    /// <summary>
    /// Runs work on an account after all earlier calls on that account. The result is returned, and the next call starts, only when the
    /// changes are safely on disk.
    /// </summary>
    /// <param name="number">The number that the client has given its call; 0 when the work isn't a numbered call.</param>
    /// <param name="work">Returns its result, and the changes from <see cref="Player.Accept"/>; null if it has changed nothing or undone it.</param>
    public async Task<T> RunInOrder<T>(long id, long number, Func<Player, (T Result, Changes? Changes)> work)
    {
        var player = await Begin(id, number);
        try
        {
            T result;
            Changes? changes;
            try
            {
                using (world.EnterContext()) (result, changes) = work(player);
            }
            catch
            {
                player.Undo();
                throw;
            }
            if (changes is { Any: true }) await Store(player, changes);
            // With nothing to write, the call releases its lock on shared state at once.
            else changes?.ReportWritten(isStored: true);
            foreach (var action in changes?.AfterCommit ?? []) RunSafely(action);
            return result;
        }
        finally
        {
            player.Calls.End();
        }
    }

    /// <summary>The changes of the call are already stored, so an exception here must not replace its answer.</summary>
    private void RunSafely(Action action)
    {
        try
        {
            action();
        }
        catch (Exception e)
        {
            world.Settings.Log("After a call: " + e);
        }
    }

    /// <summary>Changes an account in a call of its own, and notifies its client. Does nothing when there is no such account.</summary>
    public Task Change(string uid, Action<Player> change)
    {
        if (!long.TryParse(uid, out long id) || !world.People.ContainsKey(uid)) return Task.CompletedTask;
        return Change(id, change);
    }

    /// <summary>The same for the id of an account that certainly exists.</summary>
    public async Task Change(long id, Action<Player> change)
    {
        try
        {
            var (connection, notices) = await RunInOrder(id, number: 0, player =>
            {
                BeginDayIfDue(player, isOnline: player.Connection != null);
                change(player);
                var changes = player.Accept();
                // Asked for after Accept, which adds the notices about this change.
                return ((player.Connection, player.Connection?.UnsentNotices(player)), changes);
            });
            if (notices != null) connection!.Send(notices);
        }
        catch (Exception e)
        {
            // Logged here, because often no caller waits for the result. Also a refusal: no player reads it.
            world.LogOnceADay($"{ClassOf(change)}: a change of account {id}", e);
            throw;
        }
    }

    /// <summary>The class that contains a method or lambda expression, for example a module.</summary>
    private static string ClassOf(Delegate method)
    {
        var type = method.Method.DeclaringType!;
        // The compiler puts lambda expressions into classes of their own, inside the class where they are written.
        while (type.DeclaringType != null) type = type.DeclaringType;
        return type.Name;
    }

    /// <summary>
    /// Starts a new day or week for the player if one has begun since the last call. It counts as a login only when the player himself is
    /// online, not when another player's call changes his account.
    /// </summary>
    public void BeginDayIfDue(Player player, bool isOnline)
    {
        // Accounts from older versions have no day of their last login.
        if (player.ReadOnly<Days>().login == null) player.Part<Days>().login = player.Today;
        BeginDay(player);
        bool hasLoggedInToday = player.IsToday(player.ReadOnly<Days>().login!.Value);
        if (!isOnline || hasLoggedInToday) return;
        player.Part<Days>().login = player.Today;
        player.CountForTasks(E_TASK_TARGET.LoginDays);
    }

    /// <summary>
    /// If the clock was set back by up to two days, the player's day stays as it is until the clock catches up. If it was set back further,
    /// the old date was wrong: the player continues today with what he has, and no cooldown from that time blocks him. Setting the clock
    /// forward again brings him no second new day.
    /// </summary>
    private void BeginDay(Player player)
    {
        int today = world.Clock.Today, playersDay = player.Today;
        if (world.Clock.IsCurrent(playersDay)) return;
        var days = player.Part<Days>();
        // If the clock only returns to the day that the player had left, that isn't a new day.
        bool isNewDay = today > playersDay && today != days.left;
        // Cooldowns end only the first time. Otherwise a player could end them again and again by moving his clock back and forth.
        bool wasClockSetBackBefore = days.left != 0;
        CorrectTimes(player, dayLeft: isNewDay ? 0 : playersDay, endsCooldowns: !wasClockSetBackBefore);
        days.day = today;
        if (!isNewDay)
        {
            if (playersDay > today) days.left = playersDay;
            return;
        }
        days.left = 0;
        // The new week comes first, because what the new day counts belongs to it.
        if (ServerClock.WeekOf(today) != ServerClock.WeekOf(playersDay))
            foreach (var module in modules) module.NewWeek(player);
        foreach (var module in modules) module.NewDay(player);
    }

    /// <summary>Moves stored times that lie too far ahead, because they were noted while the clock was wrong, back to now.</summary>
    /// <param name="dayLeft">The day that the player leaves because the clock was set back: its times become today's. 0 when a new day
    /// begins.</param>
    /// <param name="endsCooldowns">Whether a cooldown that began at a wrong time is over at once.</param>
    private void CorrectTimes(Player player, int dayLeft, bool endsCooldowns)
    {
        foreach (var part in StoredTimes.Parts) StoredTimes.Change(player.Data.Part(part), Corrected);
        world.Relations.CorrectTimes(player, moment => Corrected(moment));

        long Corrected(long moment, StoredTimeAttribute? mark = null)
        {
            long corrected = world.Clock.Corrected(moment, mark);
            bool wasTooFarAhead = corrected != moment;
            if (wasTooFarAhead) return endsCooldowns && mark is { StartsCooldown: true } ? 0 : corrected;
            bool isOnDayLeft = dayLeft > 0 && world.Clock.DayOfStored(moment) == dayLeft;
            return isOnDayLeft ? world.Clock.NowInUnitOf(moment).Now : moment;
        }
    }

    /// <summary>Writes a new account with everything that the modules give it.</summary>
    /// <param name="insertRow">Adds the account's row to the table "account".</param>
    /// <param name="prepare">Gives the account more. An inhabitant gets nothing else, because the modules only look after real
    /// players.</param>
    public Task Create(long id, string name, bool isInhabitant, Action<Database> insertRow, Action<Player>? prepare = null)
    {
        Changes changes;
        var player = new Player(world, id, name, []);
        try
        {
            using (world.EnterContext()) changes = Initialize(player, isInhabitant, prepare);
        }
        catch
        {
            player.Undo();
            throw;
        }
        changes.AddDatabaseChange(insertRow);
        return Store(player, changes);
    }

    private Changes Initialize(Player player, bool isInhabitant, Action<Player>? prepare)
    {
        var days = player.Part<Days>();
        // Day 0 is long ago, so the first login counts as one on a new day.
        (days.day, days.login) = (world.Clock.Today, 0);
        player.Part<Card>().invented = isInhabitant;
        if (!isInhabitant)
        {
            foreach (var module in modules) module.NewAccount(player);
            foreach (var module in modules) module.NewWeek(player);
            foreach (var module in modules) module.NewDay(player);
        }
        prepare?.Invoke(player);
        return player.Accept();
    }

    /// <summary>An account as it is on disk, for reading only; null when there is none.</summary>
    public Player? ReadAccount(string uid) => long.TryParse(uid, out long id) && world.People.ContainsKey(uid) ? Read(id) : null;

    /// <summary>Removes accounts from memory that nobody uses.</summary>
    public void EvictUnused()
    {
        foreach (var player in Cached)
        {
            // "Duration" drops the minus sign that the time has if the clock was set back since.
            var unusedFor = (world.Clock.UtcNow - player.LastUsed).Duration();
            if (player.Connection != null || unusedFor < KeptUnused) continue;
            bool isCallRunning = !player.Calls.TryBegin();
            if (isCallRunning) continue;
            Evict(player);
            player.Calls.End();
        }
    }

    /// <summary>Waits for the turn on an account, and returns the account.</summary>
    private async Task<Player> Begin(long id, long number)
    {
        while (true)
        {
            // A failed read is not cached.
            var player = players.GetOrAdd(id, _ => new(() => Read(id), LazyThreadSafetyMode.PublicationOnly)).Value;
            await player.Calls.Begin(number);
            player.LastUsed = world.Clock.UtcNow;
            if (!player.IsEvicted) return player;
            // The account was removed from memory during the wait, so this object is out of date.
            player.Calls.End();
        }
    }

    private async Task Store(Player player, Changes changes)
    {
        try
        {
            await journal.Write(changes);
        }
        catch
        {
            // Normally the journal has already reported the result, and a second report has no effect. A closed journal reports nothing.
            changes.ReportWritten(isStored: false);
            // The changes in memory were not stored. The client logs in again and gets the account as it is on the disk.
            Evict(player);
            player.Connection?.Close();
            // After a failed write the changes may still have reached the file, so read the cards again.
            LoadCards(player.Id);
            throw;
        }
        bool hasCardChanged = changes.Parts.Exists(part => part.Name == "card");
        if (hasCardChanged) world.People[player.Uid] = player.ReadOnly<Card>().Copy();
    }

    private void Evict(Player player)
    {
        player.IsEvicted = true;
        players.TryRemove(player.Id, out _);
    }

    /// <summary>Reads the public card of one account, or of all, from the file.</summary>
    private void LoadCards(long? account = null)
    {
        // A host may have deleted an account from the file. Its card is still there, and its friends and the arena need it.
        var rows = readers.Read(database => database.Query(
            """
            SELECT part.account, ifnull(invented, 0), data FROM part LEFT JOIN account ON id = part.account
            WHERE part.name = 'card' AND part.account = ifnull(?1, part.account)
            """,
            row => (Id: row.GetInt64(0), IsInhabitant: row.GetBoolean(1), Data: row[2] as byte[] ?? []), account));
        foreach (var (id, isInhabitant, data) in rows)
        {
            var card = ReadCard(id, isInhabitant, data);
            world.People[card.Uid()] = card;
        }
    }

    /// <summary>
    /// The card as it is stored. If it is damaged, its player can't log in any more, but the others still find a card without any progress.
    /// </summary>
    private Card ReadCard(long id, bool isInhabitant, byte[] data)
    {
        string record = $"card of account {id}";
        try
        {
            var card = StoredJson.Read<Card>(data, record);
            return card is { name: not null, scores: not null, best: not null } && card.id == id ? card : throw new DamagedRecordException(record);
        }
        catch (DamagedRecordException e)
        {
            world.LogOnceADay("Reading the public cards", e);
            return new() { id = id, name = $"旅人{id}", invented = isInhabitant };
        }
    }

    private Player Read(long id) => readers.Read(database =>
    {
        var rows = database.Query("SELECT name, data FROM part WHERE account = ?1", row => (row.GetString(0), (byte[])row[1]), id);
        string name = (string)database.Scalar("SELECT name FROM account WHERE id = ?1", id)!;
        return new Player(world, id, name, rows.ToDictionary());
    });
}

/// <summary>On which days the player was there. A day is a number, counted by <see cref="ServerClock"/>.</summary>
[Part("days")]
public sealed class Days
{
    /// <summary>The last day that has begun for the player.</summary>
    public int day;

    /// <summary>The last day on which the player himself was online.</summary>
    [StoredTime] public int? login;

    /// <summary>The day that the player left because the clock was set back; 0 once a new day has begun.</summary>
    public int left;
}
