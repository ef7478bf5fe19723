using static Toybox.Config.FriendShipState;

namespace Toybox.Server;

/// <summary>Finding players, asking them to be friends, ending friendships and blocking.</summary>
public sealed class Friendships : Module
{
    private const int MaxRecommended = 10, MaxFound = 20, LongestSearchText = 40;

    /// <summary>Clearer names for two states of a relation: its owner has asked the other player to be his friend, or was asked by him.</summary>
    internal const FriendShipState HasAsked = Request, HasBeenAsked = Accept;

    private Relations Relations => World.Relations;

    [Call("friend.List")]
    private List<ServerFriend> List(Player player, ListRequest request)
    {
        Refusal.If(request.state is < Friends or > Black, "没有这个列表");
        return [.. Relations.Of(player.Uid, request.state).Take(SocialRules.MaxFriends).Select(relation => DescribeRelation(player, relation.Other))];
    }

    /// <summary>Players near the player's level that he has no relation with yet.</summary>
    [Call("friend.recommend", Feature = E_SYSTEM_TYPE.Friend)]
    private List<HttpUser> Recommend(Player player)
    {
        // Drawn from four times as many, so that the player sees others each time.
        var nearest = Strangers(World, player.Uid).Take(MaxRecommended * 4).ToList();
        var shuffled = PubUtils.DisTurb(nearest);
        return [.. shuffled.Take(MaxRecommended).Select(DescribeUser)];
    }

    /// <summary>Finds players by their user id, or by a part of their name.</summary>
    [Call("friend.Search", Feature = E_SYSTEM_TYPE.Friend)]
    private List<HttpUser> Search(Player player, SearchRequest request)
    {
        string text = request.key.Trim();
        Refusal.If(text.Length == 0, "请输入玩家的ID或名字");
        Refusal.If(text.Length > LongestSearchText, "没有这么长的名字");
        var others = World.People.Values.Where(card => card.id != player.Id);
        var found = others.Where(card => card.Uid() == text || card.name.Contains(text, StringComparison.OrdinalIgnoreCase));
        // The player with this id comes first, then those whose whole name is hardly longer than the text.
        var bestFirst = found.OrderByDescending(card => card.Uid() == text).ThenBy(card => card.name.Length).ThenBy(card => card.id);
        return [.. bestFirst.Take(MaxFound).Select(DescribeUser)];
    }

    /// <summary>
    /// Sends friend requests, or accepts requests from these players. Players who can't be added are skipped; the call is refused when none
    /// can be added.
    /// </summary>
    [Call("friend.Add", Feature = E_SYSTEM_TYPE.Friend)]
    private List<ServerFriend> Add(Player player, PlayersRequest request) => ChangeEach(player, request, (other, save) =>
    {
        if (RefusalReason(Relations, player.Uid, other) is { } reason) return reason;
        var state = Relations[player.Uid, other].State;
        if (state == HasBeenAsked) SetStates(player, other, playersState: Friends, othersState: Friends, save);
        else if (state == Stranger) SetStates(player, other, playersState: HasAsked, othersState: HasBeenAsked, save);
        // If the player has already asked, nothing changes.
        return null;
    });

    /// <summary>Ends a friendship, declines or withdraws a request, or lifts a block.</summary>
    [Call("friend.Delete")]
    private List<ServerFriend> Delete(Player player, PlayersRequest request) => ChangeEach(player, request, (other, save) =>
    {
        SetStates(player, other, playersState: Stranger, othersState: Stranger, save);
        return null;
    });

    [Call("friend.Block")]
    private List<ServerFriend> Block(Player player, PlayersRequest request) => ChangeEach(player, request, (other, save) =>
    {
        if (Relations[player.Uid, other].State != Black && IsFull(Relations, player.Uid, Black)) return "黑名单已满";
        SetStates(player, other, playersState: Black, othersState: Stranger, save);
        return null;
    });

    /// <summary>The reason why a player can't ask another one to be his friend, or accept his request; null when he can.</summary>
    internal static string? RefusalReason(Relations relations, string uid, string other)
    {
        var state = relations[uid, other].State;
        if (state == Friends) return "你们已经是好友了";
        if (state == Black) return "请先把对方移出黑名单";
        if (relations[other, uid].State == Black) return "对方拒绝了你的好友申请";
        if (IsFull(relations, uid, Friends)) return SocialRules.TooManyFriends;
        if (IsFull(relations, other, Friends)) return "对方的好友已满";
        if (state == Stranger && IsFull(relations, other, HasBeenAsked)) return "对方收到的申请太多了";
        return null;
    }

    /// <summary>All other players with whom the player has no relation, those nearest to his level first.</summary>
    internal static IEnumerable<Card> Strangers(World world, string uid)
    {
        int level = world.People[uid].level;
        // A relation counts if either side has one: the other player may have blocked this one.
        var relations = world.Relations.Of(uid)
            .Where(relation => relation.State != Stranger || world.Relations[relation.Other, uid].State != Stranger);
        var excluded = relations.Select(relation => relation.Other).Append(uid).ToHashSet();
        return world.People.Where(person => !excluded.Contains(person.Key)).Select(person => person.Value)
            .OrderBy(card => Math.Abs(card.level - level));
    }

    /// <summary>Tells a client to reload the lists that have gained or lost an entry.</summary>
    internal static void NotifyChange(Player player, FriendShipState before, FriendShipState after)
    {
        bool haveReceivedRequestsChanged = before == HasBeenAsked || after == HasBeenAsked;
        if (haveReceivedRequestsChanged) player.SendState(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_FriendRequest, subject: "", data: "");
        // A friend has left, or a request of this player was answered.
        if (before is Friends or HasAsked) player.SendState(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_FriendApplySuccess, subject: "", data: "");
    }

    /// <summary>A player in the form in which these calls return users.</summary>
    private HttpUser DescribeUser(Card card)
    {
        var user = World.UserOf(card);
        return new()
        {
            id = user.id, username = user.username, display_name = user.display_name, avatar_url = user.avatar_url, online = user.online,
            lang_tag = user.lang_tag, metadata = user.metadata,
        };
    }

    private static bool IsFull(Relations relations, string uid, FriendShipState list) => relations.Of(uid, list).Count >= SocialRules.MaxFriends;

    /// <summary>
    /// Changes the player's relation to each player in the request. The call is refused only if none could be changed. Returns the new
    /// relations.
    /// </summary>
    /// <param name="change">Gets the other player's uid and a function that saves a relation. Returns the reason if it can't make the
    /// change, otherwise null.</param>
    private List<ServerFriend> ChangeEach(Player player, PlayersRequest request, Func<string, Action<Relation>, string?> change)
    {
        var others = UidsIn(player, request);
        Relations.Change(player, save =>
        {
            var reasons = others.ConvertAll(other => change(other, save));
            if (reasons.TrueForAll(reason => reason != null)) throw new Refusal(reasons[0]!);
        });
        return others.ConvertAll(other => DescribeRelation(player, other));
    }

    /// <summary>The players whom the request lists by user id or by name.</summary>
    private List<string> UidsIn(Player player, PlayersRequest request)
    {
        string[] ids = request.ids ?? [], names = request.usernames ?? [];
        Refusal.If(ids.Length + names.Length is 0 or > SocialRules.MaxFriends, "请选择玩家");
        // An unknown name stays in the list, and is refused below.
        var idsOfNames = names.Select(name => World.People.Values.FirstOrDefault(card => card.name == name)?.Uid() ?? name);
        List<string> others = [.. ids.Concat(idsOfNames).Distinct()];
        Refusal.If(others.Exists(uid => uid == null || !World.People.ContainsKey(uid)), "没有这个玩家");
        Refusal.If(others.Contains(player.Uid), "不能对自己这么做");
        return others;
    }

    /// <summary>Sets both sides of the relation, but never removes a block that the other player has set.</summary>
    private void SetStates(Player player, string other, FriendShipState playersState, FriendShipState othersState, Action<Relation> save)
    {
        var playersSide = Relations[player.Uid, other];
        if (playersSide.State != playersState)
        {
            long askedAt = playersState == HasAsked ? World.Clock.Now : playersSide.AskedAt;
            save(playersSide with { State = playersState, AskedAt = askedAt });
        }

        var othersSide = Relations[other, player.Uid];
        if (othersSide.State == Black || othersSide.State == othersState) return;
        save(othersSide with { State = othersState });
        if (World.People[other].IsInhabitant()) return;
        player.RunAfterCommit(() => World.Change(other, account => NotifyChange(account, before: othersSide.State, after: othersState)));
    }

    private ServerFriend DescribeRelation(Player player, string other) => new()
    {
        state = (int)Relations[player.Uid, other].State, user = World.UserOf(World.People[other], FriendCoins.GiftsBetween(player, other)),
    };

    private sealed record ListRequest(FriendShipState state);
    private sealed record SearchRequest(string key);
    private sealed record PlayersRequest(string[]? ids = null, string[]? usernames = null);
}
