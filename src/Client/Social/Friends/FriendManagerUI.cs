using Toybox.Client;

namespace Main;

/// <summary>Finding new friends, answering requests, and the blacklist.</summary>
public partial class FriendManagerUI
{
    /// <summary>The users in the list of the current page.</summary>
    public List<UserInfo> usingList = [];

    /// <summary>The search result. It replaces the recommendations until the player requests new ones.</summary>
    public List<UserInfo>? findList;

    private static NetworkFriend Service => NetworkFriend.inst;

    private string Page => m_status.SelectedPage;

    public override void onStart()
    {
        m_status.Changed.Add(OnStatusChange);
        m_refresh.onClick.Add(OnRefreshStranger);
        m_allIgnore.onClick.Add(Service.OnIgnoreAllAccept);
        m_allAgree.onClick.Add(Service.OnAcceptAllFriend);
        m_query.onClick.Add(DoFindUser);
        m_idInput.Submitted.Add(DoFindUser);
    }

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: DoClose);
        m_ownId.text = $"{NetworkMgr.inst.MetaData.shortUid}";
        Service.onRefreshList.On(this, RefreshFriendList);
        RefreshFriendList(isAni: true);
        OnRefreshStranger().Forget();
    }

    /// <param name="isAni">Whether the list scrolls to its start and the rows fade in.</param>
    public void RefreshFriendList(bool isAni)
    {
        usingList = Page switch
        {
            // The service's entry has the newest relation. Users who were unblocked or declined since the search have no entry any more.
            "Add" when findList != null => findList.ConvertAll(found => Service.Entry(found.user.id) ?? found),
            "Add" => Service.OnGetFriendInfo(FriendShipState.Stranger),
            "Black" => Service.OnGetFriendInfo(FriendShipState.Black),
            // The users whose requests the player can accept.
            _ => Service.OnGetFriendInfo(FriendShipState.Accept),
        };
        int applications = Service.friendsCount(FriendShipState.Accept);
        var countedState = Page == "Black" ? FriendShipState.Black : FriendShipState.Friends;
        m_listCount.text = $"{Service.friendsCount(countedState)}";
        m_applicationCount.text = $"{applications}";
        m_applicationRed.visible = applications > 0;
        // An empty blacklist has its own hint.
        m_haveInfo.SelectedPage = Page == "Black" && usingList.Count == 0 ? "None" : "Infos";
        m_nobody.visible = Page != "Black" && usingList.Count == 0;
        m_nobody.title = Page switch
        {
            "Application" => "还没有收到好友申请",
            _ when findList != null => "没有找到这个玩家",
            _ => "换一批看看吧",
        };
        m_list.Show<FriendManagerNode, UserInfo>(usingList, (row, entry) => row.Init(entry, RowType(entry)));
        if (!isAni) return;
        m_list.scrollPane!.ScrollToTop();
        FriendManagerNode.LetAppear(m_list);
    }

    public void OnStatusChange() => RefreshFriendList(isAni: true);

    public async Task OnRefreshStranger()
    {
        if (m_refreshAni.IsPlaying) return;
        m_refreshAni.Play();
        await Service.OnGetStranger();
        if (IsDisposed) return;
        // Cleared only now, because a search result may have arrived during the request.
        findList = null;
        ShowFound();
    }

    public async Task DoFindUser()
    {
        var found = await Service.OnSearch(m_idInput.text);
        if (found == null || IsDisposed) return;
        findList = found;
        ShowFound();
    }

    /// <summary>Shows the users that the server has sent, unless the player has changed the page meanwhile.</summary>
    private void ShowFound()
    {
        if (Page == "Add") RefreshFriendList(isAni: true);
    }

    public void DoClose()
    {
        // "onClose" is the handler that openDialog has added to the frame. It is removed here, not called.
        PubUtils.closeDialog(this, onFinish: close, onClose: DoClose);
        UIMgr.Ins.OpenView<FriendUI>();
    }

    /// <summary>The row type has the name of the page, or is "Send" for a found user to whom no request can be sent.</summary>
    private string RowType(UserInfo entry)
    {
        bool canRequest = (FriendShipState)entry.state is FriendShipState.Stranger or FriendShipState.Accept;
        return Page == "Add" && !canRequest ? "Send" : Page;
    }
}
