using Toybox.UiKit.Drawing;

namespace Toybox.Client;

// The coins that friends send each other.
public sealed partial class NetworkFriend
{
    /// <summary>How many gifts the player has received today, and the daily limit.</summary>
    public FriendCoinCount coinReceiveStatus = new();

    /// <summary>Called when a friend's coins or the daily limit have changed.</summary>
    public readonly ActionHandler onUpdateStatus = new();

    /// <summary>Reads the daily limit from the server. In the text for the log, Requests replaces {0} by the reply's code.</summary>
    public Task OnReceiveCoinCount() => Requests.Refresh<FriendCoinCount>("friend.ReceiveCoinCount", request: null, quota =>
    {
        coinReceiveStatus = quota;
        onUpdateStatus.Invoke();
    }, failure: "friend.ReceiveCoinCount 出错,code:{0},msg:");

    public async Task OnSendFriendCoin(string uid)
    {
        if (await Requests.ChangeAndGet<FriendCoinInfo>("friend.SendFriendCoin", new { uid }, wait: false) is not { } gift) return;
        TrakMgr.inst.traceEvent("friend_give");
        ChangeCoins(uid, coins => coins.friendCoinFromMe = gift);
        if (Entry(uid) is { } friend) ShowMessage($"已向{RichText.Plain(friend.user.display_name)}赠送友情币");
    }

    public async Task OnReceiveFriendCoin(string uid)
    {
        if (await Requests.ChangeAndGet<FriendCoinInfo>("friend.ReceiveFriendCoin", new { uid }, wait: false) is not { } gift) return;
        TrakMgr.inst.traceEvent("friend_get");
        ChangeCoins(uid, coins => coins.friendCoinToMe = gift);
        ShowMessage($"获得友情币x {SocialRules.CoinsOfGift(CfgMgr.inst)}");
        await OnReceiveCoinCount();
    }

    /// <summary>Receives the coins of all friends, and sends coins to all of them.</summary>
    public Task OnSendReceiveAllFriendCoin()
    {
        long before = NetworkMgr.inst.getItemCount(E_ITEM_EASY.friendPoint);
        return Requests.Change("friend.SendReceiveAllFriendCoin", request: null, async () =>
        {
            // The server's notification with the new number of coins has arrived before the reply.
            long collected = NetworkMgr.inst.getItemCount(E_ITEM_EASY.friendPoint) - before;
            await OnGetFriendsList(FriendShipState.Friends);
            await OnReceiveCoinCount();
            if (collected > 0) ShowMessage($"获得友情币x {collected}");
            ShowMessage("一键操作已完成");
        }, wait: false);
    }

    /// <summary>Called when a friend has sent coins.</summary>
    public void UpdateFriendCoinStatus(ReceiveFriendCoin status) => ChangeCoins(status.uid, coins => coins.friendCoinToMe.count = status.count);

    private void ChangeCoins(string uid, Action<FriendCoinStatus> change)
    {
        if (Entry(uid) is not { } friend) return;
        change(friend.user.MetaData!.friendCoinStatus);
        onUpdateStatus.Invoke();
    }
}
