using System.Globalization;
using System.Text.Json;

namespace Toybox.Server;

/// <summary>An account while a call works on it. Everything reached through it is stored when the call succeeds.</summary>
public sealed partial class Player
{
    internal readonly AccountData Data;
    internal readonly StoredReplies StoredReplies;

    /// <summary>Only the call whose turn it is may use this object.</summary>
    internal readonly CallQueue Calls;

    /// <summary>The socket of the running client, if it has one.</summary>
    internal volatile Connection? Connection;

    /// <summary>True once this object was removed from memory. Callers that were waiting for it must fetch the account again.</summary>
    internal bool IsEvicted;

    internal DateTimeOffset LastUsed;

    /// <summary>What the running call stores besides the account's own data.</summary>
    private Changes pending;

    /// <param name="rows">The account's stored parts and records by name, as JSON.</param>
    internal Player(World world, long id, string name, Dictionary<string, byte[]> rows)
    {
        Calls = new(world.Settings.MaxOrderWait);
        World = world;
        Id = id;
        pending = new(id);
        Name = name;
        Uid = id.ToString(CultureInfo.InvariantCulture);
        Data = new(Uid, rows);
        StoredReplies = new(Data);
        Heroes = Data.LoadCollection<HttpRoleInfo>("hero");
        Gear = Data.LoadCollection<HttpEquipInfo>("gear");
        Runes = Data.LoadCollection<HttpRuneInfo>("rune");
    }

    public World World { get; }
    public long Id { get; }

    /// <summary>The id as text. It is the user id that other players see.</summary>
    public string Uid { get; }

    /// <summary>The account name used to log in. Other players must not see it.</summary>
    public string Name { get; }

    public bool MayDevelop => World.Settings.Developers.Contains("*") || World.Settings.Developers.Contains(Name);

    /// <summary>The heroes by uid.</summary>
    public RecordCollection<HttpRoleInfo> Heroes { get; }

    /// <summary>Single pieces by uid, and stacks of equal pieces by the id of their table row.</summary>
    public RecordCollection<HttpEquipInfo> Gear { get; }

    /// <summary>The runes by uid.</summary>
    public RecordCollection<HttpRuneInfo> Runes { get; }

    /// <summary>The profile, to change. To read it, <see cref="ReadOnly{T}"/> is cheaper.</summary>
    public Profile Profile => Part<Profile>();

    /// <summary>The notices, to change.</summary>
    internal Notices Notices => Part<Notices>();

    /// <summary>The state that a module keeps for this player; created on first use. Changes are saved.</summary>
    public T Part<T>() where T : class, new() => Data.Part<T>();

    /// <summary>The same for reading only.</summary>
    public T ReadOnly<T>() where T : class, new() => Data.ReadOnly<T>();

    /// <summary>The hero with this uid, to change; refuses the call when the player doesn't own it.</summary>
    public HttpRoleInfo Hero(string? uid) => Heroes.Get(uid, "没有这个英雄");

    /// <summary>The piece of gear with this uid, or the stack of this table row, to change; refuses the call when there is none.</summary>
    public HttpEquipInfo Piece(string? key) => Gear.Get(key, "没有这件装备");

    /// <summary>The rune with this uid, to change; refuses the call when the player doesn't own it.</summary>
    public HttpRuneInfo Rune(string? uid) => Runes.Get(uid, "没有这件法宝");

    /// <summary>Counts something that the player has done, for the tasks that ask for it.</summary>
    /// <param name="detail">For tasks that only count a part of it, such as the summons from one pool. Their column target_pre2 has the
    /// same number.</param>
    public void CountForTasks(E_TASK_TARGET target, long amount = 1, int detail = 0)
    {
        var counters = Part<TaskCounters>();
        counters.Add(target, detail: 0, amount);
        if (detail != 0) counters.Add(target, detail, amount);
    }

    /// <summary>
    /// A uid for a hero, a piece or a rune. It's unique on the server. The hyphen keeps it different from the keys of gear stacks, which
    /// are numbers.
    /// </summary>
    public string NewUid() => $"{Uid}-{++Profile.made:00000}";

    /// <summary>Tells the client about an event. Changes of heroes, gear, runes and items are sent automatically.</summary>
    public void SendEvent(E_SOCKET_NOTIFICATION code, object? data = null) =>
        Notices.AddEvent(code, JsonSerializer.Serialize(new { data }, Json.RequestOptions));

    /// <summary>
    /// Sends the client new state that only the module knows. If an older notice with this code and subject wasn't sent yet, the new one
    /// replaces it.
    /// </summary>
    public void SendState(E_SOCKET_NOTIFICATION code, string subject, object data) =>
        Notices.AddState(code, subject, JsonSerializer.Serialize(new { data }, Json.RequestOptions));

    /// <summary>The client has applied all notices up to this number.</summary>
    internal void AcknowledgeNotices(long number)
    {
        // Notices about state are removed only in memory, although the part is read-only. That saves a write, and sending them again does no
        // harm. Events must not come twice, so they are also removed on disk.
        var notices = ReadOnly<Notices>();
        if (notices.HasEventUpTo(number)) notices = Notices;
        notices.Acknowledge(number);
    }

    /// <summary>Adds changes to other tables; they are stored in the same transaction as this call.</summary>
    internal void AddDatabaseChange(Action<Database> change) => pending.AddDatabaseChange(change);

    /// <summary>Runs an action after the call has succeeded and is stored, for example to tell other players.</summary>
    public void RunAfterCommit(Action action) => pending.AfterCommit.Add(action);

    /// <summary>Ends a call that succeeded: writes the client's notices and returns the changes to store.</summary>
    internal Changes Accept()
    {
        DeriveState();
        var changes = pending;
        pending = new(Id);
        Data.Accept(changes);
        // State that players share, such as friendships and bosses, stays locked until the changes are written. So no other call can build on
        // a change that may still be undone.
        changes.OnWritten = isStored => World.SharedLock.Exit(this, isStored);
        return changes;
    }

    /// <summary>Ends a call that was refused: restores everything that it has changed.</summary>
    internal void Undo()
    {
        Data.Undo();
        pending = new(Id);
        World.SharedLock.Exit(this, isStored: false);
    }
}
