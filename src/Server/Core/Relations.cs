using System.Globalization;

namespace Toybox.Server;

/// <summary>
/// One player's side of his relation to another player. It is kept when the friendship ends, so that ending and renewing it brings no
/// second gift.
/// </summary>
/// <param name="Owner">The uid of the player whose side this is.</param>
/// <param name="Other">The uid of the other player.</param>
/// <param name="State">As the owner sees it. "Request": he has asked the other to be his friend. "Accept": the other has asked him.</param>
/// <param name="SentDay">The day of the owner's last gift to the other.</param>
/// <param name="CollectedDay">The day on which the owner last collected the other's gift.</param>
/// <param name="AskedAt">When the owner last asked for the friendship, in milliseconds since 1970; 0 if never.</param>
public sealed record Relation(string Owner, string Other, FriendShipState State = FriendShipState.Stranger, int SentDay = 0,
    int CollectedDay = 0, long AskedAt = 0);

/// <summary>
/// The relations between players. A friendship belongs to two accounts whose calls run in parallel, so it is stored in neither of them.
/// Both sides change together in the transaction of the call, and are undone together if the call fails.
/// </summary>
public sealed class Relations
{
    private readonly Lock gate = new();

    /// <summary>By the uids of the owner and of the other player.</summary>
    private readonly Dictionary<string, Dictionary<string, Relation>> byOwner = [];

    private readonly SharedLock sharedLock;

    internal Relations(World world)
    {
        sharedLock = world.SharedLock;
        var stored = world.Read(database => database.Query(
            "SELECT owner, other, state, sent_day, collected_day, asked_at FROM relation",
            row => new Relation(row.GetString(0), row.GetString(1), (FriendShipState)row.GetInt32(2), row.GetInt32(3),
                row.GetInt32(4), row.GetInt64(5))));
        foreach (var relation in stored) Put(relation);
    }

    /// <summary>The owner's side of a relation. Two players who never met are strangers.</summary>
    public Relation this[string owner, string other]
    {
        get
        {
            lock (gate) return byOwner.GetValueOrDefault(owner)?.GetValueOrDefault(other) ?? new(owner, other);
        }
    }

    /// <summary>The player's side of all his relations.</summary>
    public List<Relation> Of(string owner)
    {
        lock (gate) return [.. byOwner.GetValueOrDefault(owner)?.Values.AsEnumerable() ?? []];
    }

    public List<Relation> Of(string owner, FriendShipState state) => Of(owner).FindAll(relation => relation.State == state);

    /// <summary>
    /// Runs work that checks relations and changes them, while no other call can change any. The changes are undone if the call fails.
    /// </summary>
    /// <param name="work">Gets a function that saves the new version of a relation.</param>
    public void Change(Player player, Action<Action<Relation>> work)
    {
        sharedLock.Enter(player);
        List<Relation> before = [], changed = [];
        // Registered before the work, which may fail after some changes. The last change is undone first.
        sharedLock.AddUndo(() => PutAll(Enumerable.Reverse(before)));
        // The work also reads relations, which is possible because a thread can enter a lock again that it already holds.
        lock (gate)
            work(relation =>
            {
                before.Add(this[relation.Owner, relation.Other]);
                changed.Add(relation);
                Put(relation);
            });
        if (changed.Count > 0) player.AddDatabaseChange(database => changed.ForEach(relation => Store(database, relation)));
    }

    /// <summary>Corrects the stored times on the player's side.</summary>
    internal void CorrectTimes(Player player, Func<long, long> correctTime)
    {
        // Usually there is nothing to correct, and then there is no need to wait for the shared lock.
        if (!Of(player.Uid).Exists(relation => Corrected(relation) != relation)) return;
        Change(player, save =>
        {
            foreach (var relation in Of(player.Uid))
            {
                var corrected = Corrected(relation);
                if (corrected != relation) save(corrected);
            }
        });

        Relation Corrected(Relation relation) => relation with
        {
            SentDay = (int)correctTime(relation.SentDay),
            CollectedDay = (int)correctTime(relation.CollectedDay),
            AskedAt = correctTime(relation.AskedAt),
        };
    }

    private static void Store(Database database, Relation relation)
    {
        var (owner, other, state, sentDay, collectedDay, askedAt) = relation;
        database.Execute("INSERT OR REPLACE INTO relation VALUES (?1, ?2, ?3, ?4, ?5, ?6)", Id(owner), Id(other), (int)state, sentDay,
            collectedDay, askedAt);
    }

    private void PutAll(IEnumerable<Relation> relations)
    {
        lock (gate)
            foreach (var relation in relations) Put(relation);
    }

    private void Put(Relation relation)
    {
        if (!byOwner.TryGetValue(relation.Owner, out var known)) byOwner[relation.Owner] = known = [];
        known[relation.Other] = relation;
    }

    private static long Id(string uid) => long.Parse(uid, CultureInfo.InvariantCulture);
}
