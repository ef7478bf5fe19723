namespace Toybox.Server;

/// <summary>
/// Friend coins: a player can send each of his friends one gift a day, which costs him nothing. The friend must collect it on the same day.
/// </summary>
public sealed class FriendCoins : Module
{
    /// <summary>How many gifts a player can collect each day.</summary>
    private const int MaxCollectedPerDay = 50;

    private Relations Relations => World.Relations;

    public override void NewDay(Player player) => player.Part<FriendState>().coinsReceived = 0;

    [Call("friend.ReceiveCoinCount")]
    private FriendCoinCount CountCollected(Player player) =>
        new() { maxReceiveCount = MaxCollectedPerDay, receiveCount = player.ReadOnly<FriendState>().coinsReceived };

    [Call("friend.SendFriendCoin", Feature = E_SYSTEM_TYPE.Friend)]
    private FriendCoinInfo SendOne(Player player, FriendRequest request)
    {
        Relations.Change(player, save => ThrowIfRefused(Send(player, request.uid, save)));
        return GiftsBetween(player, request.uid).friendCoinFromMe;
    }

    [Call("friend.ReceiveFriendCoin", Feature = E_SYSTEM_TYPE.Friend)]
    private FriendCoinInfo CollectOne(Player player, FriendRequest request)
    {
        Relations.Change(player, save => ThrowIfRefused(Collect(player, request.uid, save)));
        return GiftsBetween(player, request.uid).friendCoinToMe;
    }

    [Call("friend.SendReceiveAllFriendCoin", Feature = E_SYSTEM_TYPE.Friend)]
    private string SendAndCollectAll(Player player)
    {
        Relations.Change(player, save =>
        {
            var friendships = Relations.Of(player.Uid, FriendShipState.Friends);
            Refusal.If(friendships.Count == 0, "还没有好友");
            // Friends with whom one of the two isn't possible are skipped.
            foreach (var friendship in friendships)
            {
                Send(player, friendship.Other, save);
                Collect(player, friendship.Other, save);
            }
        });
        // The client expects a text, but doesn't use it.
        return "";
    }

    /// <summary>Today's gifts between the player and a friend, as the player sees them.</summary>
    internal static FriendCoinStatus GiftsBetween(Player player, string friend)
    {
        var playersSide = player.World.Relations[player.Uid, friend];
        var friendsSide = player.World.Relations[friend, player.Uid];
        return new() { friendCoinToMe = Gift(friendsSide, playersSide), friendCoinFromMe = Gift(playersSide, friendsSide) };

        FriendCoinInfo Gift(Relation sender, Relation receiver) =>
            new() { count = player.IsToday(sender.SentDay) ? 1 : 0, received = player.IsToday(receiver.CollectedDay) ? 1 : 0 };
    }

    /// <summary>Tells a player that he has got a gift. Unlike other notices, this one has no member "data" around its content.</summary>
    internal static void NotifyGift(Player receiver, string sender) =>
        receiver.Notices.AddState(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_FRIEND_COIN, sender,
            Json.Write(new ReceiveFriendCoin { count = 1, uid = sender }));

    private static void ThrowIfRefused(string? reason) => Refusal.If(reason != null, reason!);

    /// <summary>Sends the gift. Returns the reason when that isn't possible, otherwise null.</summary>
    /// <param name="save">Saves the new version of a relation.</param>
    private string? Send(Player player, string friend, Action<Relation> save)
    {
        string sender = player.Uid;
        var playersSide = Relations[sender, friend];
        if (playersSide.State != FriendShipState.Friends) return "对方不是你的好友";
        if (player.IsToday(playersSide.SentDay)) return "今天已经赠送过了";
        save(playersSide with { SentDay = player.Today });
        player.CountForTasks(E_TASK_TARGET.SendFriendCoin);
        if (!World.People[friend].IsInhabitant()) player.RunAfterCommit(() => World.Change(friend, receiver => NotifyGift(receiver, sender)));
        return null;
    }

    /// <summary>Collects the friend's gift. Returns the reason when that isn't possible, otherwise null.</summary>
    /// <param name="save">Saves the new version of a relation.</param>
    private string? Collect(Player player, string friend, Action<Relation> save)
    {
        var playersSide = Relations[player.Uid, friend];
        var friendsSide = Relations[friend, player.Uid];
        if (playersSide.State != FriendShipState.Friends) return "对方不是你的好友";
        if (!player.IsToday(friendsSide.SentDay)) return "对方今天还没有赠送友情币";
        if (player.IsToday(playersSide.CollectedDay)) return "今天已经领取过了";
        if (player.ReadOnly<FriendState>().coinsReceived >= MaxCollectedPerDay) return "今天的领取次数已用完";
        save(playersSide with { CollectedDay = player.Today });
        player.Part<FriendState>().coinsReceived++;
        player.Give(Player.ItemReward(E_ITEM_EASY.friendPoint, SocialRules.CoinsOfGift(Tables)));
        return null;
    }

    private sealed record FriendRequest(string uid);
}

[Part("friends")]
public sealed class FriendState
{
    /// <summary>How many gifts the player has collected today.</summary>
    public int coinsReceived;
}
