using Toybox.Client;

namespace Main;

/// <summary>The player's friends, and the coins that they send each other.</summary>
[Feature(E_SYSTEM_TYPE.Friend)]
public partial class FriendUI
{
    public List<UserInfo> list = [];

    private static NetworkFriend Service => NetworkFriend.inst;

    public override void onStart()
    {
        m_coin.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(E_ITEM_EASY.friendPoint).icon);
        m_manager.onClick.Add(() => OnManagerClick("Application"));
        m_findBtn.onClick.Add(() => OnManagerClick("Add"));
        m_fullAuto.onClick.Add(Service.OnSendReceiveAllFriendCoin);
    }

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: DoClose);
        Service.onRefreshList.On(this, OnRefreshList);
        Service.onUpdateStatus.On(this, ShowQuota);
        OnRefreshList(isAni: true);
        ShowQuota();
        // There are no notifications when a friend comes online or gets stronger.
        Service.OnGetFriendsList(FriendShipState.Friends).Forget();
    }

    /// <param name="isAni">Whether the rows fade in.</param>
    public void OnRefreshList(bool isAni)
    {
        list = Service.OnGetFriendInfo(FriendShipState.Friends);
        m_friendCount.text = $"{list.Count}/{SocialRules.MaxFriends}";
        m_status.SelectedPage = list.Count > 0 ? "some" : "none";
        // Requests that the player can accept.
        m_manager.m_red.visible = Service.friendsCount(FriendShipState.Accept) > 0;
        m_friendList.Show<FriendManagerNode, UserInfo>(list, static (row, friend) => row.Init(friend, type: "Friend"));
        if (isAni) FriendManagerNode.LetAppear(m_friendList);
    }

    // "onClose" is the handler that openDialog has added to the frame. It is removed here, not called.
    public void DoClose() => PubUtils.closeDialog(this, onFinish: close, onClose: DoClose);

    /// <summary>Shows how many gifts of coins the player can still receive today.</summary>
    private void ShowQuota()
    {
        var quota = Service.coinReceiveStatus;
        m_receiveCount.text = $"{quota.maxReceiveCount - quota.receiveCount}";
        m_receiveMax.text = $"/{quota.maxReceiveCount}";
    }

    private void OnManagerClick(string page)
    {
        DoClose();
        UIMgr.Ins.OpenView<FriendManagerUI>().m_status.SelectedPage = page;
    }
}
