using System.Collections.Concurrent;
using System.Globalization;

namespace Toybox.Server;

/// <summary>Holds the accounts in memory. Every change of an account goes through this class.</summary>
internal sealed class Accounts(World world, ReaderPool readers, Journal journal)
{
    /// <summary>Players see these ids, so even the first one has six digits.</summary>
    private const long FirstId = 100_001;

    private static readonly TimeSpan KeptUnused = TimeSpan.FromMinutes(10);

    private readonly ConcurrentDictionary<long, Lazy<Player>> players = new();
    private readonly List<Module> modules = [];
    private long lastId;

    public IEnumerable<Player> Cached => players.Values.Where(player => player.IsValueCreated).Select(player => player.Value);

    public Connection? ConnectionOf(string uid) =>
        long.TryParse(uid, out long id) && players.TryGetValue(id, out var player) && player.IsValueCreated ? player.Value.Connection : null;

    public long NextId() => Interlocked.Increment(ref lastId);

    public void LoadPeople()
    {
        lastId = readers.Read(database => database.Scalar("SELECT max(id) FROM account")) as long? ?? FirstId - 1;
        LoadCards();
    }

    public void Use(IEnumerable<Module> all) => modules.AddRange(all.OrderBy(module => module.Order));

    /// <summary>
    /// Runs work on an account after all earlier calls on that account. The result is returned, and the next call starts, only when the
    /// changes are safely on disk.
    /// </summary>
    public async Task<T> RunInOrder<T>(long id, long number, Func<Player, (T Result, Changes? Changes)> work)
    {
        var player = await Begin(id, number);
        try
        {
            T result;
            Changes? changes;
            try
            {
                using (world.Enter()) (result, changes) = work(player);
            }
            catch
            {
                player.Undo();
                throw;
            }
            if (changes is { Any: true }) await Store(player, changes);
            else changes?.OnWritten?.Invoke(true);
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

    public Task Change(string uid, Action<Player> change)
    {
        if (!long.TryParse(uid, out long id) || !world.People.ContainsKey(uid)) return Task.CompletedTask;
        return Change(id, change);
    }

    public async Task Change(long id, Action<Player> change)
    {
        var (connection, news) = await RunInOrder(id, 0, player =>
        {
            try
            {
                BeginDayIfDue(player, isOnline: player.Connection != null);
                change(player);
                var changes = player.Accept();
                return ((player.Connection, player.Connection?.UnsentNotices(player)), changes);
            }
            catch (Exception e) when (e is not Refusal)
            {
                // Logged here, because often no caller waits for the result.
                world.Settings.Log($"A change of {id}: {e}");
                throw;
            }
        });
        if (news != null) connection!.Send(news);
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
        if (!isOnline || player.IsToday(player.ReadOnly<Days>().login!.Value)) return;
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
        int today = world.Clock.Today, last = player.Today;
        if (world.Clock.IsCurrent(last)) return;
        var days = player.Part<Days>();
        bool isNew = today > last && today != days.left;
        CorrectTimes(player, isNew ? 0 : last, endsCooldowns: days.left == 0);
        days.day = today;
        if (!isNew)
        {
            if (last > today) days.left = last;
            return;
        }
        days.left = 0;
        // The new week comes first, because what the new day counts belongs to it.
        if (ServerClock.WeekOf(today) != ServerClock.WeekOf(last))
            foreach (var module in modules) module.NewWeek(player);
        foreach (var module in modules) module.NewDay(player);
    }

    /// <summary>
    /// Moves stored times that lie too far ahead (noted by a wrong clock) back to now. Times on <paramref name="dayLeft"/>, the day that
    /// the player leaves, become today's.
    /// </summary>
    private void CorrectTimes(Player player, int dayLeft, bool endsCooldowns)
    {
        foreach (var part in StoredTimes.Parts) StoredTimes.Change(player.Data.Part(part), Corrected);
        world.Relations.CorrectTimes(player, moment => Corrected(moment));

        long Corrected(long moment, StoredTimeAttribute? mark = null)
        {
            long corrected = world.Clock.Corrected(moment, mark);
            if (corrected != moment) return endsCooldowns && mark is { StartsCooldown: true } ? 0 : corrected;
            return dayLeft > 0 && world.Clock.DayOfStored(moment) == dayLeft ? world.Clock.NowLike(moment).Now : moment;
        }
    }

    /// <summary>Writes a new account with everything that the modules give it.</summary>
    public Task Create(long id, string name, bool invented, Action<Database> account, Action<Player>? fill = null)
    {
        Changes changes;
        var player = new Player(world, id, name, []);
        try
        {
            using (world.Enter()) changes = Initialize(player, invented, fill);
        }
        catch
        {
            player.Undo();
            throw;
        }
        changes.AddDatabaseChange(account);
        return Store(player, changes);
    }

    private Changes Initialize(Player player, bool invented, Action<Player>? fill)
    {
        (player.Part<Days>().day, player.Part<Days>().login) = (world.Clock.Today, 0);
        player.Part<Card>().invented = invented;
        if (!invented)
        {
            foreach (var module in modules) module.NewAccount(player);
            foreach (var module in modules) module.NewWeek(player);
            foreach (var module in modules) module.NewDay(player);
        }
        fill?.Invoke(player);
        return player.Accept();
    }

    public Player? ReadAccount(string uid) =>
        long.TryParse(uid, out long id) && world.People.TryGetValue(uid, out var card) && card.id == id ? Read(id) : null;

    /// <summary>Removes accounts from memory that nobody uses.</summary>
    public void EvictUnused()
    {
        foreach (var player in Cached)
        {
            if (player.Connection != null || (world.Clock.UtcNow - player.LastUsed).Duration() < KeptUnused || !player.Calls.TryBegin()) continue;
            Evict(player);
            player.Calls.End();
        }
    }

    private async Task<Player> Begin(long id, long number)
    {
        while (true)
        {
            // A failed read is not cached.
            var player = players.GetOrAdd(id, _ => new(() => Read(id), LazyThreadSafetyMode.PublicationOnly)).Value;
            await player.Calls.Begin(number);
            player.LastUsed = world.Clock.UtcNow;
            if (!player.IsEvicted) return player;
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
            changes.OnWritten?.Invoke(false);
            // The changes in memory were not stored. The client logs in again and gets the account as it is on the disk.
            Evict(player);
            player.Connection?.Close();
            // After a failed write the changes may still have reached the file, so read the cards again.
            LoadCards(player.Id);
            throw;
        }
        if (changes.Parts.Exists(part => part.Name == "card")) world.People[player.Uid] = player.ReadOnly<Card>().Copy();
    }

    private void Evict(Player player)
    {
        player.IsEvicted = true;
        players.TryRemove(player.Id, out _);
    }

    /// <summary>The public card of one account or of all, as the file has it.</summary>
    private void LoadCards(long? account = null)
    {
        var cards = readers.Read(database => database.All("SELECT account, data FROM part WHERE name = 'card' AND account = ifnull(?1, account)",
            row => (row.GetString(0), (byte[])row[1]), account));
        foreach (var (uid, card) in cards)
            if (StoredJson.Read<Card>(card, $"card of account {uid}") is { } person) world.People[uid] = person;
    }

    private Player Read(long id) => readers.Read(database =>
    {
        var rows = database.All("SELECT name, data FROM part WHERE account = ?1", row => (row.GetString(0), (byte[])row[1]), id);
        string name = (string)database.Scalar("SELECT name FROM account WHERE id = ?1", id)!;
        return new Player(world, id, name, rows.ToDictionary());
    });
}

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
