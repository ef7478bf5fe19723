using static Toybox.Config.FriendShipState;

namespace Toybox.Server;

/// <summary>
/// The inhabitants as friends: they answer the player's friend requests, send him a gift a day, and two of them a day send him a request.
/// What is due follows from the stored relations, so a restart loses nothing; it is done while the player is around.
/// </summary>
public sealed class InhabitantFriends : Module
{
    private const int SecondsToAnswer = 2, SecondsBeforeAsking = 120, AskingPerDay = 2;

    /// <summary>Inhabitants don't ask players who have this many friends or open requests.</summary>
    private const int EnoughFriends = 20, EnoughRequests = 4;

    private Relations Relations => World.Relations;

    public override async Task Advance()
    {
        foreach (var player in World.Accounts.Cached)
        {
            string uid = player.Uid;
            if (!World.People.TryGetValue(uid, out var card) || card.invented) continue;
            if (DueRequests(uid).Count + WithoutGift(uid).Count + NewRequests(card).Count > 0) await World.Change(uid, Visit);
        }
    }

    private void Visit(Player player) => Relations.Change(player, set =>
    {
        string uid = player.Uid;
        foreach (var his in DueRequests(uid))
        {
            var answer = Friendships.RefusalReason(Relations, his.Owner, uid) == null ? Friends : Stranger;
            set(his with { State = answer });
            set(Relations[uid, his.Owner] with { State = answer });
            Friendships.NotifyChange(player, Request, answer);
        }
        foreach (var his in WithoutGift(uid))
        {
            set(his with { SentDay = player.Today });
            FriendCoins.NotifyGift(player, his.Owner);
        }
        foreach (string asker in NewRequests(World.People[uid]))
        {
            set(Relations[asker, uid] with { State = Request, AskedAt = World.Clock.Now });
            set(Relations[uid, asker] with { State = Accept });
            Friendships.NotifyChange(player, Stranger, Accept);
        }
    });

    /// <summary>The inhabitants' sides of their relations with the player.</summary>
    private IEnumerable<Relation> RelationsTo(string uid) =>
        Relations.Of(uid).Where(mine => World.People[mine.Other].invented).Select(mine => Relations[mine.Other, uid]);

    private List<Relation> DueRequests(string uid) =>
        [.. RelationsTo(uid).Where(his => his.State == Accept && World.Clock.SecondsLeft(Relations[uid, his.Owner].AskedAt, SecondsToAnswer) == 0)];

    private List<Relation> WithoutGift(string uid) => [.. RelationsTo(uid).Where(his => his.State == Friends && !World.Clock.IsCurrent(his.SentDay))];

    /// <summary>The inhabitants who ask the player now. None asks twice.</summary>
    private List<string> NewRequests(Card card)
    {
        string uid = card.Uid();
        bool isAtHome = World.IsOnline(card) && World.Clock.SecondsLeft(card.lastOnline, SecondsBeforeAsking) == 0;
        if (!isAtHome || !Tables.CheckSystemOpen((int)E_SYSTEM_TYPE.Friend, card.stage)) return [];
        if (RelationsTo(uid).Any(his => World.Clock.IsCurrent(World.Clock.DayOf(his.AskedAt)))) return [];
        if (Relations.Of(uid, Friends).Count >= EnoughFriends || Relations.Of(uid, Accept).Count >= EnoughRequests) return [];
        return [.. Friendships.Strangers(World, uid).Where(other => other.invented).Select(other => other.Uid())
            .Where(other => Relations[other, uid].AskedAt == 0 && Friendships.RefusalReason(Relations, other, uid) == null).Take(AskingPerDay)];
    }
}
