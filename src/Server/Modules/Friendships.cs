using static Toybox.Config.FriendShipState;

namespace Toybox.Server;

/// <summary>Finding players, asking them to be friends, ending friendships and blocking.</summary>
public sealed class Friendships : Module
{
    private const int Recommended = 10, MaxFound = 20, LongestKey = 40;

    private Relations Relations => World.Relations;

    [Call("friend.List")]
    private List<ServerFriend> List(Player player, StateOfList request)
    {
        Refusal.If(request.state is < Friends or > Black, "没有这个列表");
        return [.. Relations.Of(player.Uid, request.state).Take(SocialRules.MaxFriends).Select(relation => Record(player, relation.Other))];
    }

    /// <summary>Players near the player's level that he has no relation with yet.</summary>
    [Call("friend.recommend", Feature = E_SYSTEM_TYPE.Friend)]
    private List<HttpUser> Recommend(Player player)
    {
        var near = Strangers(World, player.Uid).Take(Recommended * 4).ToList();
        return [.. PubUtils.DisTurb(near).Take(Recommended).Select(card => Plain(World.UserOf(card)))];
    }

    /// <summary>By the short id, or by a part of the name.</summary>
    [Call("friend.Search", Feature = E_SYSTEM_TYPE.Friend)]
    private List<HttpUser> Search(Player player, Key request)
    {
        string key = request.key.Trim();
        Refusal.If(key.Length == 0, "请输入玩家的ID或名字");
        Refusal.If(key.Length > LongestKey, "没有这么长的名字");
        return [.. World.People.Values
            .Where(card => card.id != player.Id && (card.Uid() == key || card.name.Contains(key, StringComparison.OrdinalIgnoreCase)))
            .OrderBy(card => card.Uid() != key).ThenBy(card => card.name.Length).ThenBy(card => card.id)
            .Take(MaxFound).Select(card => Plain(World.UserOf(card)))];
    }

    /// <summary>
    /// Sends friend requests, or accepts requests from these players. Players who can't be added are skipped; the call is refused when none
    /// can be added.
    /// </summary>
    [Call("friend.Add", Feature = E_SYSTEM_TYPE.Friend)]
    private List<ServerFriend> Add(Player player, People request) => ChangeEach(player, request, (other, set) =>
    {
        if (RefusalReason(Relations, player.Uid, other) is { } why) return why;
        if (Relations[player.Uid, other].State == Accept) Set(player, other, Friends, Friends, set);
        else if (Relations[player.Uid, other].State == Stranger) Set(player, other, Request, Accept, set);
        return null;
    });

    /// <summary>Ends a friendship, declines or withdraws a request, or lifts a block.</summary>
    [Call("friend.Delete")]
    private List<ServerFriend> Delete(Player player, People request) => ChangeEach(player, request, (other, set) =>
    {
        Set(player, other, Stranger, Stranger, set);
        return null;
    });

    [Call("friend.Block")]
    private List<ServerFriend> Block(Player player, People request) => ChangeEach(player, request, (other, set) =>
    {
        if (Relations[player.Uid, other].State != Black && IsFull(Relations, player.Uid, Black)) return "黑名单已满";
        Set(player, other, Black, Stranger, set);
        return null;
    });

    /// <summary>The reason why the player can't ask or accept the other; null when he can.</summary>
    internal static string? RefusalReason(Relations relations, string self, string other) =>
        (relations[self, other].State, relations[other, self].State) switch
        {
            (Friends, _) => "你们已经是好友了",
            (Black, _) => "请先把对方移出黑名单",
            (_, Black) => "对方拒绝了你的好友申请",
            _ when IsFull(relations, self, Friends) => SocialRules.TooManyFriends,
            _ when IsFull(relations, other, Friends) => "对方的好友已满",
            (Stranger, _) when IsFull(relations, other, Accept) => "对方收到的申请太多了",
            _ => null,
        };

    /// <summary>All players that he has no relation with, those nearest to his level first.</summary>
    internal static IEnumerable<Card> Strangers(World world, string uid)
    {
        int level = world.People[uid].level;
        var known = world.Relations.Of(uid)
            .Where(relation => relation.State != Stranger || world.Relations[relation.Other, uid].State != Stranger)
            .Select(relation => relation.Other).Append(uid).ToHashSet();
        return world.People.Where(person => !known.Contains(person.Key)).Select(person => person.Value).OrderBy(card => Math.Abs(card.level - level));
    }

    /// <summary>Tells a client to reload the lists that have gained or lost an entry.</summary>
    internal static void NotifyChange(Player player, FriendShipState before, FriendShipState after)
    {
        if (before == Accept || after == Accept) player.SendState(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_FriendRequest, "", "");
        if (before is Friends or Request) player.SendState(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_FriendApplySuccess, "", "");
    }

    /// <summary>Feature calls answer users in this form, with the metadata as text.</summary>
    internal static HttpUser Plain(ServerUser user) => new()
    {
        id = user.id, username = user.username, display_name = user.display_name, avatar_url = user.avatar_url, online = user.online,
        lang_tag = user.lang_tag, metadata = user.metadata,
    };

    private static bool IsFull(Relations relations, string uid, FriendShipState list) => relations.Of(uid, list).Count >= SocialRules.MaxFriends;

    /// <summary>
    /// Runs a change for each of the named players; the change may return a reason why it wasn't made. Returns their new relation to the
    /// player.
    /// </summary>
    private List<ServerFriend> ChangeEach(Player player, People request, Func<string, Action<Relation>, string?> change)
    {
        var others = Named(player, request);
        Relations.Change(player, set =>
        {
            var objections = others.ConvertAll(other => change(other, set));
            if (objections.TrueForAll(why => why != null)) throw new Refusal(objections[0]!);
        });
        return others.ConvertAll(other => Record(player, other));
    }

    private List<string> Named(Player player, People request)
    {
        string[] ids = request.ids ?? [], names = request.usernames ?? [];
        Refusal.If(ids.Length + names.Length is 0 or > SocialRules.MaxFriends, "请选择玩家");
        var named = names.Select(name => World.People.Values.FirstOrDefault(card => card.name == name)?.Uid() ?? name);
        List<string> others = [.. ids.Concat(named).Distinct()];
        Refusal.If(others.Exists(uid => uid == null || !World.People.ContainsKey(uid)), "没有这个玩家");
        Refusal.If(others.Contains(player.Uid), "不能对自己这么做");
        return others;
    }

    /// <summary>Sets both sides of the relation, but never removes a block that the other player has set.</summary>
    private void Set(Player player, string other, FriendShipState own, FriendShipState theirs, Action<Relation> set)
    {
        var (mine, his) = (Relations[player.Uid, other], Relations[other, player.Uid]);
        if (mine.State != own) set(mine with { State = own, AskedAt = own == Request ? World.Clock.Now : mine.AskedAt });
        if (his.State == Black || his.State == theirs) return;
        set(his with { State = theirs });
        if (!World.People[other].invented) player.RunAfterCommit(() => World.Change(other, account => NotifyChange(account, his.State, theirs)));
    }

    private ServerFriend Record(Player player, string other) => new()
    {
        state = (int)Relations[player.Uid, other].State, user = World.UserOf(World.People[other], FriendCoins.Between(player, other)),
    };

    private sealed record StateOfList(FriendShipState state);
    private sealed record Key(string key);
    private sealed record People(string[]? ids = null, string[]? usernames = null);
}
