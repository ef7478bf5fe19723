using Toybox.Client;

namespace Main;

/// <summary>A user on the friend screens. The row's type decides which buttons it has: a page of the controller <c>Type</c>.</summary>
public partial class FriendManagerNode
{
    private const double SecondsBetweenRows = .05;

    public UserInfo friend = new();

    private static NetworkFriend Service => NetworkFriend.inst;

    private bool IsFriend => m_Type.SelectedPage == "Friend";
    private string Uid => friend.user.id;

    /// <summary>Fades in the visible rows one after another.</summary>
    public static void LetAppear(UiList list)
    {
        for (int i = 0; i < list.ChildCount; i++)
            if (list.ChildAt(i) is FriendManagerNode row) row.Appear(row.m_show, i * SecondsBetweenRows);
    }

    /// <summary>The text for a friend who left this long ago.</summary>
    public static string LastSeen(TimeSpan away) => away switch
    {
        { Days: > 0 } => $"{away.Days}天前",
        { Hours: > 0 } => $"{away.Hours}小时前",
        { Minutes: > 0 } => $"{away.Minutes}分钟前",
        _ => "刚刚",
    };

    public override void onStart()
    {
        m_addBtn.onClick.Add(OnAddClick);
        m_moveOutBtn.onClick.Add(() => ChangeRelation(Service.OnDeleteFriend));
        m_leftBtn.onClick.Add(OnLeftClick);
        m_RightBtn.onClick.Add(OnRightClick);
        Service.onUpdateStatus.On(this, CheckBtnStatus);
    }

    public void Init(UserInfo entry, string type)
    {
        friend = entry;
        var data = entry.user.MetaData!;
        m_Type.SelectedPage = type;
        m_playerHead.init(entry.user.avatar_url);
        m_level.text = $"{data.level}";
        m_name.text = entry.user.display_name;
        m_power.text = $"{data.profile.CE}";
        m_status.SelectedPage = data.online.online ? "Online" : "OffLine";
        m_onlineState.text = OnlineText(data.online);
        m_relation.text = (FriendShipState)entry.state switch
        {
            FriendShipState.Friends => "已是好友",
            FriendShipState.Black => "已拉黑",
            _ => "已申请",
        };
        CheckBtnStatus();
    }

    /// <summary>Shows the buttons and marks that fit the row's type and the coins that were sent.</summary>
    public void CheckBtnStatus()
    {
        var coins = friend.user.MetaData?.friendCoinStatus ?? new();
        bool isApplicant = m_Type.SelectedPage == "Application";
        bool canReceiveCoins = IsFriend && coins.friendCoinToMe is { count: > 0, received: 0 };
        bool canSendCoins = IsFriend && coins.friendCoinFromMe.count == 0;
        m_leftBtn.visible = isApplicant || canReceiveCoins;
        m_RightBtn.visible = isApplicant || canSendCoins;
        m_collected.visible = IsFriend && coins.friendCoinToMe.received != 0;
        m_sent.visible = IsFriend && coins.friendCoinFromMe.count > 0;
    }

    public Task OnAddClick() => ChangeRelation(Service.OnAddFirend);

    // For a friend, the two buttons receive and send coins. For an applicant, they accept and decline the request.
    public Task OnLeftClick() => IsFriend ? Service.OnReceiveFriendCoin(Uid) : ChangeRelation(Service.OnAcceptFriend);
    public Task OnRightClick() => IsFriend ? Service.OnSendFriendCoin(Uid) : ChangeRelation(Service.OnDeleteFriend);

    private static string OnlineText(UserOnline times)
    {
        if (times.online) return "在线";
        // If the server was stopped while the user was online, it hasn't stored when he left.
        long lastSeen = Math.Max(times.lastOfflineTime, times.lastOnlineTime);
        return lastSeen == 0 ? "离线" : LastSeen(TimeSpan.FromMilliseconds(ServerCalendar.inst.Now - lastSeen));
    }

    private Task ChangeRelation(Func<string, FriendAddType, Task> change) => change(Uid, FriendAddType.Uid);
}
