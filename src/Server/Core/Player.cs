using System.Globalization;
using System.Text.Json;

namespace Toybox.Server;

/// <summary>An account while a call works on it. Everything reached through it is stored when the call succeeds.</summary>
public sealed partial class Player
{
    internal readonly Ledger Ledger;
    internal readonly Receipts Receipts;
    internal readonly Turns Turns;

    /// <summary>The socket of the running client, if it has one.</summary>
    internal volatile Connection? Connection;

    /// <summary>True once this object was removed from memory. Callers that were waiting for it must fetch the account again.</summary>
    internal bool Dropped;

    internal DateTimeOffset LastTurn;

    private Changes pending;

    internal Player(World world, long id, string name, Dictionary<string, byte[]> rows)
    {
        Turns = new(world.Settings.OrderPatience);
        World = world;
        Id = id;
        pending = new(id);
        Name = name;
        Uid = id.ToString(CultureInfo.InvariantCulture);
        Ledger = new(Uid, rows);
        Receipts = new(Ledger);
        Heroes = Ledger.Shelf<HttpRoleInfo>("hero");
        Gear = Ledger.Shelf<HttpEquipInfo>("gear");
        Runes = Ledger.Shelf<HttpRuneInfo>("rune");
    }

    public World World { get; }
    public long Id { get; }

    /// <summary>The user id that other players see.</summary>
    public string Uid { get; }

    /// <summary>The account name used to log in. Other players must not see it.</summary>
    public string Name { get; }

    public bool MayDevelop => World.Settings.Developers.Contains("*") || World.Settings.Developers.Contains(Name);

    public Shelf<HttpRoleInfo> Heroes { get; }
    public Shelf<HttpEquipInfo> Gear { get; }
    public Shelf<HttpRuneInfo> Runes { get; }

    public Profile Profile => Part<Profile>();

    internal Notices Notices => Part<Notices>();

    /// <summary>The state that a module keeps for this player; created on first use. Changes are saved.</summary>
    public T Part<T>() where T : class, new() => Ledger.Part<T>();

    /// <summary>The same for reading only.</summary>
    public T Look<T>() where T : class, new() => Ledger.Look<T>();

    /// <summary>The hero with this uid, to change; refuses the call when the player doesn't own it.</summary>
    public HttpRoleInfo Hero(string? uid) => Heroes.Get(uid, "没有这个英雄");

    /// <summary>The piece of gear of that uid, or the stack of that row.</summary>
    public HttpEquipInfo Piece(string? key) => Gear.Get(key, "没有这件装备");

    public HttpRuneInfo Rune(string? uid) => Runes.Get(uid, "没有这件法宝");

    /// <summary>Counts for the tasks. The detail is what target_pre2 of a task can ask for.</summary>
    public void Did(E_TASK_TARGET deed, long amount = 1, int detail = 0)
    {
        var done = Part<Deeds>().done;
        done[(int)deed] = done.GetValueOrDefault((int)deed) + amount;
        if (detail == 0) return;
        int key = (int)deed + 1000 * detail;
        done[key] = done.GetValueOrDefault(key) + amount;
    }

    /// <summary>A uid for a hero, a piece or a rune. It's unique on the server, and never looks like a number.</summary>
    public string NewUid() => $"{Uid}-{++Profile.made:00000}";

    /// <summary>Tells the client about an event. Changes of heroes, gear, runes and items are sent automatically.</summary>
    public void Tell(E_SOCKET_NOTIFICATION code, object? data = null) =>
        Notices.Event(code, JsonSerializer.Serialize(new { data }, Json.RequestOptions));

    /// <summary>Sends the client new state that only the module knows. A newer one replaces one that wasn't sent yet.</summary>
    public void TellState(E_SOCKET_NOTIFICATION code, string subject, object data) =>
        Notices.About(code, subject, JsonSerializer.Serialize(new { data }, Json.RequestOptions));

    /// <summary>The client has applied all notices up to this number.</summary>
    internal void HasSeen(long number)
    {
        var notices = Look<Notices>();
        // Notices about state may be sent again at any time, but events must not. So events are also removed on disk.
        if (notices.HasEventUpTo(number)) notices = Notices;
        notices.Seen(number);
    }

    /// <summary>Adds changes to other tables; they are stored in the same transaction as this call.</summary>
    internal void Also(Action<Database> change) => pending.Also(change);

    /// <summary>Runs an action after the call has succeeded and is stored, for example to tell other players.</summary>
    public void Then(Action action) => pending.After.Add(action);

    /// <summary>Ends a call that succeeded: writes the client's notices and returns the changes to store.</summary>
    internal Changes Accept()
    {
        DeriveState();
        var changes = pending;
        pending = new(Id);
        Ledger.Accept(changes);
        changes.Written = isStored => World.SharedTurn.End(this, isStored);
        return changes;
    }

    /// <summary>Ends a call that was refused.</summary>
    internal void Undo()
    {
        Ledger.Undo();
        pending = new(Id);
        World.SharedTurn.End(this, isStored: false);
    }
}
