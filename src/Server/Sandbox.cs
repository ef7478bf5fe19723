using System.Globalization;
using System.Text.Json;

namespace Toybox.Server;

/// <summary>
/// A temporary world with one player, for simulations. The modules of the real server answer his calls on the caller's thread, without
/// network and without waiting for the disk. The clock only moves when it is advanced, so the same seed repeats a whole month exactly.
/// </summary>
public sealed class Sandbox : IDisposable
{
    private readonly string folder = Directory.CreateTempSubdirectory("toybox-sandbox").FullName;
    private readonly Journal journal;
    private readonly ReaderPool readers;
    private readonly List<Module> modules;
    private readonly Dictionary<string, Call> calls;

    /// <summary>The calls find the world's tables and dice through it. It stays set on this thread until the sandbox is disposed.</summary>
    private readonly GameContext.Scope context;

    /// <summary>
    /// The changes that the player's calls made to his account. Only <see cref="Save"/> writes them. What they changed elsewhere, such as
    /// friendships, stays in memory and isn't saved.
    /// </summary>
    private readonly Dictionary<string, byte[]?> unsaved = [];

    /// <summary>The part of a minute online that wasn't counted for the tasks yet.</summary>
    private TimeSpan uncountedOnline;

    /// <param name="opening">When the world is started.</param>
    /// <param name="inhabitants">How many invented players live in it.</param>
    public Sandbox(TableSet tables, ulong seed, DateTimeOffset opening, int inhabitants)
    {
        var settings = new ServerSettings
        {
            Data = Path.Combine(folder, "world.db"), Seed = seed, FixedTime = opening, Zone = TimeZoneInfo.Utc, Inhabitants = inhabitants,
        };
        journal = new(settings.Data);
        readers = new(journal.File);
        World = new(settings, tables, readers, journal);
        context = World.EnterContext();
        modules = Module.CreateAll(World);
        calls = Server.Call.FindAll(modules);
        World.Accounts.SetModules(modules);
        World.AdjustClock().Wait();
        foreach (var module in modules) module.Started().Wait();

        long id = World.Accounts.NextId();
        string name = id.ToString(CultureInfo.InvariantCulture);
        World.Accounts.Create(id, name, isInhabitant: false,
            database => database.Execute("INSERT INTO account (id, name, created) VALUES (?1, ?2, ?3)", id, name, World.Clock.Now)).Wait();
        // The call changes nothing, it only returns the account.
        Player = World.Accounts.RunInOrder(id, number: 0, static player => (player, (Changes?)null)).Result;
    }

    public World World { get; }

    /// <summary>The account, for reading only.</summary>
    public Player Player { get; }

    /// <summary>Makes a call for the player. Returns the same object as the call's method, not a copy.</summary>
    /// <exception cref="Refusal">The call was refused. Nothing has changed.</exception>
    public object? Call(string id, object? request = null)
    {
        object? answer = null;
        Change(player => answer = calls[id].Run(player, JsonSerializer.SerializeToUtf8Bytes(request, Json.RequestOptions)));
        return answer;
    }

    public T Call<T>(string id, object? request = null) => (T)Call(id, request)!;

    /// <summary>Changes the account as a call would.</summary>
    public void Change(Action<Player> change)
    {
        Changes changes;
        try
        {
            World.Accounts.BeginDayIfDue(Player, isOnline: true);
            change(Player);
            changes = Player.Accept();
        }
        catch
        {
            Player.Undo();
            throw;
        }
        foreach (var (name, data) in changes.Parts) unsaved[name] = data;
        // There is no client, so all notices count as seen.
        Player.AcknowledgeNotices(Player.ReadOnly<Notices>().last);
        changes.ReportWritten(isStored: true);
        World.People[Player.Uid] = Player.ReadOnly<Card>().Copy();
        if (changes.AfterCommit.Count == 0) return;
        foreach (var action in changes.AfterCommit) action();
        AwaitOtherAccounts();
    }

    /// <summary>Lets time pass while the player is online.</summary>
    public void AdvanceOnline(TimeSpan time)
    {
        World.Clock.Advance(time);
        uncountedOnline += time;
        int minutes = (int)uncountedOnline.TotalMinutes;
        if (minutes == 0) return;
        uncountedOnline -= TimeSpan.FromMinutes(minutes);
        Change(player => player.CountForTasks(E_TASK_TARGET.OnlineMinutes, minutes));
    }

    /// <summary>Lets time pass while the player is offline; the world then catches up.</summary>
    public void AdvanceOffline(TimeSpan time)
    {
        World.Clock.Advance(time);
        World.AdjustClock().Wait();
        // An empty change is enough to start the player's new day.
        Change(static _ => { });
        foreach (var module in modules) module.Advance().Wait();
    }

    /// <summary>
    /// Saves the world as a new file that the game can open as its own world. The player logs in with his id as the name.
    /// </summary>
    public void Save(string file)
    {
        var changes = new Changes(Player.Id);
        foreach (var (name, data) in unsaved) changes.Put(name, data);
        journal.Write(changes).Wait();
        unsaved.Clear();
        readers.Read(database => database.Execute("VACUUM INTO ?1", file));
    }

    public void Dispose()
    {
        journal.Dispose();
        readers.Dispose();
        context.Dispose();
        World.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>
    /// The effects of a call on other accounts run in parallel. Waits for them, because otherwise the next call could meet them at a random
    /// moment.
    /// </summary>
    private void AwaitOtherAccounts()
    {
        foreach (var account in World.Accounts.Cached)
        {
            // Its turn comes after all calls that are already in its queue.
            account.Calls.Begin().Wait();
            account.Calls.End();
        }
    }
}
