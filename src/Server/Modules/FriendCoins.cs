namespace Toybox.Server;

/// <summary>Every friend can be sent one gift a day, which costs nothing. It lapses when the day ends.</summary>
public sealed class FriendCoins : Module
{
    private const int CollectedPerDay = 50;

    private Relations Relations => World.Relations;

    public override void NewDay(Player player) => player.Part<FriendState>().coinsReceived = 0;

    [Call("friend.ReceiveCoinCount")]
    private FriendCoinCount Quota(Player player) =>
        new() { maxReceiveCount = CollectedPerDay, receiveCount = player.ReadOnly<FriendState>().coinsReceived };

    [Call("friend.SendFriendCoin", Feature = E_SYSTEM_TYPE.Friend)]
    private FriendCoinInfo SendOne(Player player, Partner request)
    {
        Relations.Change(player, set => ThrowIfRefused(Send(player, request.uid, set)));
        return Between(player, request.uid).friendCoinFromMe;
    }

    [Call("friend.ReceiveFriendCoin", Feature = E_SYSTEM_TYPE.Friend)]
    private FriendCoinInfo CollectOne(Player player, Partner request)
    {
        Relations.Change(player, set => ThrowIfRefused(Collect(player, request.uid, set)));
        return Between(player, request.uid).friendCoinToMe;
    }

    [Call("friend.SendReceiveAllFriendCoin", Feature = E_SYSTEM_TYPE.Friend)]
    private string SendAndCollectAll(Player player)
    {
        Relations.Change(player, set =>
        {
            var friends = Relations.Of(player.Uid, FriendShipState.Friends);
            Refusal.If(friends.Count == 0, "还没有好友");
            foreach (var friend in friends)
            {
                Send(player, friend.Other, set);
                Collect(player, friend.Other, set);
            }
        });
        return "";
    }

    /// <summary>Today's gifts as the player sees them.</summary>
    internal static FriendCoinStatus Between(Player player, string other)
    {
        var (mine, his) = (player.World.Relations[player.Uid, other], player.World.Relations[other, player.Uid]);
        return new() { friendCoinToMe = Gift(his, mine), friendCoinFromMe = Gift(mine, his) };

        FriendCoinInfo Gift(Relation sender, Relation receiver) =>
            new() { count = player.IsToday(sender.SentDay) ? 1 : 0, received = player.IsToday(receiver.CollectedDay) ? 1 : 0 };
    }

    /// <summary>Unlike other notices, this one is the record itself, without a member "data" around it.</summary>
    internal static void NotifyGift(Player receiver, string sender) =>
        receiver.Notices.AddState(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_FRIEND_COIN, sender,
            Json.Write(new ReceiveFriendCoin { count = 1, uid = sender }));

    private static void ThrowIfRefused(string? reason) => Refusal.If(reason != null, reason!);

    /// <summary>Sends the gift. Returns the reason when that isn't possible, otherwise null.</summary>
    private string? Send(Player player, string friend, Action<Relation> set)
    {
        string sender = player.Uid;
        var mine = Relations[sender, friend];
        if (mine.State != FriendShipState.Friends) return "对方不是你的好友";
        if (player.IsToday(mine.SentDay)) return "今天已经赠送过了";
        set(mine with { SentDay = player.Today });
        player.CountForTasks(E_TASK_TARGET.SendFriendCoin);
        if (!World.People[friend].invented) player.RunAfterCommit(() => World.Change(friend, receiver => NotifyGift(receiver, sender)));
        return null;
    }

    /// <summary>Collects the friend's gift. Returns the reason when that isn't possible, otherwise null.</summary>
    private string? Collect(Player player, string friend, Action<Relation> set)
    {
        var mine = Relations[player.Uid, friend];
        if (mine.State != FriendShipState.Friends) return "对方不是你的好友";
        if (!player.IsToday(Relations[friend, player.Uid].SentDay)) return "对方今天还没有赠送友情币";
        if (player.IsToday(mine.CollectedDay)) return "今天已经领取过了";
        if (player.ReadOnly<FriendState>().coinsReceived >= CollectedPerDay) return "今天的领取次数已用完";
        set(mine with { CollectedDay = player.Today });
        player.Part<FriendState>().coinsReceived++;
        player.Give(new rewardItem(1, E_ITEM_EASY.friendPoint, SocialRules.CoinsOfGift(Tables), 0));
        return null;
    }

    private sealed record Partner(string uid);
}

[Part("friends")]
public sealed class FriendState
{
    public int coinsReceived;
}
