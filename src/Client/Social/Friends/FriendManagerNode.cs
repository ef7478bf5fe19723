using Toybox.Client;

namespace Main;

/// <summary>A user on the friend screens. The row's type decides which buttons it has.</summary>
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
        m_moveOutBtn.onClick.Add(() => Act(Service.OnDeleteFriend));
        m_leftBtn.onClick.Add(OnLeftClick);
        m_RightBtn.onClick.Add(OnRightClick);
        Service.onUpdateStatus.On(this, CheckBtnStatus);
    }

    public void Init(UserInfo entry, string type)
    {
        friend = entry;
        var about = entry.user.MetaData!;
        m_Type.SelectedPage = type;
        m_playerHead.init(entry.user.avatar_url);
        m_level.text = $"{about.level}";
        m_name.text = entry.user.display_name;
        m_power.text = $"{about.profile.CE}";
        m_status.SelectedPage = about.online.online ? "Online" : "OffLine";
        // If the server was stopped while he was online, it hasn't stored when he left.
        long seen = Math.Max(about.online.lastOfflineTime, about.online.lastOnlineTime);
        m_onlineState.text = about.online.online ? "在线" : seen == 0 ? "离线" : LastSeen(TimeSpan.FromMilliseconds(ServerCalendar.inst.Now - seen));
        m_relation.text = (FriendShipState)entry.state switch
        {
            FriendShipState.Friends => "已是好友",
            FriendShipState.Black => "已拉黑",
            _ => "已申请",
        };
        CheckBtnStatus();
    }

    public void CheckBtnStatus()
    {
        var coins = friend.user.MetaData?.friendCoinStatus ?? new();
        bool isApplicant = m_Type.SelectedPage == "Application";
        m_leftBtn.visible = isApplicant || IsFriend && coins.friendCoinToMe is { count: > 0, received: 0 };
        m_RightBtn.visible = isApplicant || IsFriend && coins.friendCoinFromMe.count == 0;
        m_collected.visible = IsFriend && coins.friendCoinToMe.received != 0;
        m_sent.visible = IsFriend && coins.friendCoinFromMe.count > 0;
    }

    public Task OnAddClick() => Act(Service.OnAddFirend);
    public Task OnLeftClick() => IsFriend ? Service.OnReceiveFriendCoin(Uid) : Act(Service.OnAcceptFriend);
    public Task OnRightClick() => IsFriend ? Service.OnSendFriendCoin(Uid) : Act(Service.OnDeleteFriend);

    private Task Act(Func<string, FriendAddType, Task> operation) => operation(Uid, FriendAddType.Uid);
}
