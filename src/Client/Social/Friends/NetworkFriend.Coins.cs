namespace Toybox.Client;

public sealed partial class NetworkFriend
{
    public FriendCoinCount coinReceiveStatus = new();

    /// <summary>Called when a friend's coins or the daily limit have changed.</summary>
    public readonly ActionHandler onUpdateStatus = new();

    public Task OnReceiveCoinCount() => Requests.Refresh<FriendCoinCount>("friend.ReceiveCoinCount", null, quota =>
    {
        coinReceiveStatus = quota;
        onUpdateStatus.Invoke();
    }, failure: "friend.ReceiveCoinCount 出错,code:{0},msg:");

    public async Task OnSendFriendCoin(string uid)
    {
        if (await Requests.ChangeAndGet<FriendCoinInfo>("friend.SendFriendCoin", new { uid }, wait: false) is not { } gift) return;
        TrakMgr.inst.traceEvent("friend_give");
        ChangeCoins(uid, coins => coins.friendCoinFromMe = gift);
        if (Entry(uid) is { } friend) Tell($"已向{Toybox.UiKit.Drawing.RichText.Plain(friend.user.display_name)}赠送友情币");
    }

    public async Task OnReceiveFriendCoin(string uid)
    {
        if (await Requests.ChangeAndGet<FriendCoinInfo>("friend.ReceiveFriendCoin", new { uid }, wait: false) is not { } gift) return;
        TrakMgr.inst.traceEvent("friend_get");
        ChangeCoins(uid, coins => coins.friendCoinToMe = gift);
        Tell($"获得友情币x {SocialRules.CoinsOfGift(CfgMgr.inst)}");
        await OnReceiveCoinCount();
    }

    public Task OnSendReceiveAllFriendCoin()
    {
        long before = NetworkMgr.inst.getItemCount(E_ITEM_EASY.friendPoint);
        return Requests.Change("friend.SendReceiveAllFriendCoin", null, async () =>
        {
            long collected = NetworkMgr.inst.getItemCount(E_ITEM_EASY.friendPoint) - before;
            await OnGetFriendsList(FriendShipState.Friends);
            await OnReceiveCoinCount();
            if (collected > 0) Tell($"获得友情币x {collected}");
            Tell("一键操作已完成");
        }, wait: false);
    }

    public void UpdateFriendCoinStatus(ReceiveFriendCoin status) => ChangeCoins(status.uid, coins => coins.friendCoinToMe.count = status.count);

    private void ChangeCoins(string uid, Action<FriendCoinStatus> change)
    {
        if (Entry(uid) is not { } friend) return;
        change(friend.user.MetaData!.friendCoinStatus);
        onUpdateStatus.Invoke();
    }
}
