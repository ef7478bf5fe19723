using static Toybox.Config.FriendShipState;

namespace Toybox.Server;

/// <summary>
/// The inhabitants, players whom the server has invented, as friends. They answer the player's friend requests, each friend sends him a
/// gift every day, and every day two strangers ask him to be their friend. What they have to do follows from the stored relations, so a
/// restart loses nothing.
/// </summary>
public sealed class InhabitantFriends : Module
{
    private const int SecondsToAnswer = 2, NewRequestsPerDay = 2;

    /// <summary>How long a player must be online before inhabitants ask him.</summary>
    private const int SecondsOnlineBeforeRequests = 120;

    /// <summary>Inhabitants don't ask players who have this many friends or open requests.</summary>
    private const int EnoughFriends = 20, EnoughRequests = 4;

    private Relations Relations => World.Relations;

    public override async Task Advance()
    {
        foreach (var player in World.Accounts.Cached)
        {
            string uid = player.Uid;
            if (!World.People.TryGetValue(uid, out var card) || card.IsInhabitant()) continue;
            bool isAnythingDue = RequestsToAnswer(uid).Count + FriendsWithoutGift(uid).Count + NewAskers(card).Count > 0;
            if (isAnythingDue) await World.TryChange(uid, ActForInhabitants);
        }
    }

    /// <summary>Does everything that the inhabitants have to do for this player.</summary>
    private void ActForInhabitants(Player player) => Relations.Change(player, save =>
    {
        string uid = player.Uid;
        foreach (var inhabitantsSide in RequestsToAnswer(uid))
        {
            string inhabitant = inhabitantsSide.Owner;
            bool accepts = Friendships.RefusalReason(Relations, inhabitant, uid) == null;
            var newState = accepts ? Friends : Stranger;
            save(inhabitantsSide with { State = newState });
            save(Relations[uid, inhabitant] with { State = newState });
            Friendships.NotifyChange(player, before: Friendships.HasAsked, after: newState);
        }
        foreach (var inhabitantsSide in FriendsWithoutGift(uid))
        {
            save(inhabitantsSide with { SentDay = player.Today });
            FriendCoins.NotifyGift(player, inhabitantsSide.Owner);
        }
        foreach (string inhabitant in NewAskers(World.People[uid]))
        {
            save(Relations[inhabitant, uid] with { State = Friendships.HasAsked, AskedAt = World.Clock.Now });
            save(Relations[uid, inhabitant] with { State = Friendships.HasBeenAsked });
            Friendships.NotifyChange(player, before: Stranger, after: Friendships.HasBeenAsked);
        }
    });

    /// <summary>The inhabitants' sides of their relations with the player.</summary>
    private IEnumerable<Relation> RelationsTo(string uid) =>
        Relations.Of(uid).Where(relation => World.People[relation.Other].IsInhabitant()).Select(relation => Relations[relation.Other, uid]);

    /// <summary>The inhabitants whom the player has asked to be his friends, and who have had time to think about it.</summary>
    private List<Relation> RequestsToAnswer(string uid)
    {
        var requests = RelationsTo(uid).Where(inhabitantsSide => inhabitantsSide.State == Friendships.HasBeenAsked);
        return [.. requests.Where(inhabitantsSide => IsTimeToAnswer(Relations[uid, inhabitantsSide.Owner]))];

        bool IsTimeToAnswer(Relation playersSide) => World.Clock.SecondsLeft(playersSide.AskedAt, SecondsToAnswer) == 0;
    }

    /// <summary>The player's friends among the inhabitants who haven't sent him a gift today.</summary>
    private List<Relation> FriendsWithoutGift(string uid) =>
        [.. RelationsTo(uid).Where(inhabitantsSide => inhabitantsSide.State == Friends && !World.Clock.IsCurrent(inhabitantsSide.SentDay))];

    /// <summary>The inhabitants who ask the player now, by uid. Nobody asks the same player twice.</summary>
    private List<string> NewAskers(Card player)
    {
        string uid = player.Uid();
        bool isSettledIn = World.IsOnline(player) && World.Clock.SecondsLeft(player.lastOnline, SecondsOnlineBeforeRequests) == 0;
        if (!isSettledIn || !Tables.CheckSystemOpen((int)E_SYSTEM_TYPE.Friend, player.stage)) return [];
        bool haveAskedToday = RelationsTo(uid).Any(inhabitantsSide => World.Clock.IsCurrent(World.Clock.DayOf(inhabitantsSide.AskedAt)));
        if (haveAskedToday) return [];
        if (Relations.Of(uid, Friends).Count >= EnoughFriends) return [];
        if (Relations.Of(uid, Friendships.HasBeenAsked).Count >= EnoughRequests) return [];

        var inhabitants = Friendships.Strangers(World, uid).Where(card => card.IsInhabitant()).Select(card => card.Uid());
        var willing = inhabitants.Where(inhabitant =>
            Relations[inhabitant, uid].AskedAt == 0 && Friendships.RefusalReason(Relations, inhabitant, uid) == null);
        return [.. willing.Take(NewRequestsPerDay)];
    }
}
