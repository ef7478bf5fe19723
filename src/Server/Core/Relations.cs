using System.Globalization;

namespace Toybox.Server;

/// <summary>What one player has with another. It outlives the friendship, so that making friends again brings no second gift.</summary>
/// <param name="SentDay">The day of his last gift to the other.</param>
/// <param name="CollectedDay">The day on which he last collected the other's gift.</param>
/// <param name="AskedAt">When he last asked for the friendship.</param>
public sealed record Relation(string Owner, string Other, FriendShipState State = FriendShipState.Stranger, int SentDay = 0, int CollectedDay = 0, long AskedAt = 0);

/// <summary>
/// Who knows whom. A friendship belongs to two accounts whose calls run side by side, so it is kept in neither: both sides
/// change together under one lock, and reach the disk in the transaction of the call that changed them.
/// </summary>
public sealed class Relations
{
    private readonly Lock gate = new();
    private readonly Dictionary<string, Dictionary<string, Relation>> byOwner = [];

    internal Relations(World world)
    {
        var stored = world.Read(database => database.All(
            "SELECT owner, other, state, sent_day, collected_day, asked_at FROM relation",
            row => new Relation(row.GetString(0), row.GetString(1), (FriendShipState)row.GetInt32(2), row.GetInt32(3), row.GetInt32(4), row.GetInt64(5))));
        foreach (var relation in stored) Put(relation);
    }

    public Relation this[string owner, string other]
    {
        get
        {
            lock (gate) return byOwner.GetValueOrDefault(owner)?.GetValueOrDefault(other) ?? new(owner, other);
        }
    }

    public List<Relation> Of(string owner)
    {
        lock (gate) return [.. byOwner.GetValueOrDefault(owner)?.Values.AsEnumerable() ?? []];
    }

    public List<Relation> Of(string owner, FriendShipState state) => Of(owner).FindAll(relation => relation.State == state);

    /// <summary>
    /// Runs work that checks relations and sets new ones, while nobody else does. If it throws, none of them counts; if not, others
    /// see them at once, so everything that can refuse the call belongs inside the work or before it.
    /// </summary>
    public void Change(Player player, Action<Action<Relation>> work)
    {
        lock (gate)
        {
            Stack<Relation> replaced = [];
            try
            {
                work(relation =>
                {
                    replaced.Push(this[relation.Owner, relation.Other]);
                    Put(relation);
                });
            }
            catch
            {
                foreach (var old in replaced) Put(old);
                throw;
            }
            if (replaced.Count > 0) player.Also(database => Store(database, replaced));
        }
    }

    /// <summary>Replaces the moments on the player's side.</summary>
    internal void Mend(Player player, Func<long, long> mended) => Change(player, set =>
    {
        foreach (var mine in Of(player.Uid))
        {
            var now = mine with { SentDay = (int)mended(mine.SentDay), CollectedDay = (int)mended(mine.CollectedDay), AskedAt = mended(mine.AskedAt) };
            if (now != mine) set(now);
        }
    });

    /// <summary>Calls reach the disk in any order, so each writes the newest state of both sides and not its own.</summary>
    private void Store(Database database, IEnumerable<Relation> changed)
    {
        List<Relation> newest;
        lock (gate) newest = [.. changed.SelectMany(old => new[] { this[old.Owner, old.Other], this[old.Other, old.Owner] }).Distinct()];
        foreach (var (owner, other, state, sentDay, collectedDay, askedAt) in newest)
            database.Do("INSERT OR REPLACE INTO relation VALUES (?1, ?2, ?3, ?4, ?5, ?6)", Id(owner), Id(other), (long)state, (long)sentDay, (long)collectedDay, askedAt);
    }

    private void Put(Relation relation)
    {
        if (!byOwner.TryGetValue(relation.Owner, out var known)) byOwner[relation.Owner] = known = [];
        known[relation.Other] = relation;
    }

    private static long Id(string uid) => long.Parse(uid, CultureInfo.InvariantCulture);
}
