using Toybox.Client;

namespace Main;

/// <summary>What can be done with a player whose avatar was tapped in the chat.</summary>
public partial class playerCard
{
    private const float Margin = 16;

    /// <summary>The player whom the card shows.</summary>
    public UserInfo m_cmd = new();
    private bool isFriend;

    private static NetworkFriend Service => NetworkFriend.inst;

    /// <summary>Opens the card below a touch, or above it where there is no room, so that none of its buttons lies under the finger.</summary>
    public static void Open(UserInfo user, Vector2 touch)
    {
        var card = UIMgr.Ins.openTip<playerCard>(touch, view => view.onOpened(user));
        // The position that is furthest to the right and down, with the whole card on the screen.
        var limit = UiRoot.Ins.Size - card.Size - new Vector2(Margin);
        bool fitsBelow = touch.Y <= limit.Y;
        card.Position = new(Math.Min(touch.X, limit.X), fitsBelow ? touch.Y : touch.Y - card.height);
    }

    public override void onStart()
    {
        m_checkBtn.onClick.Add(checkBtnOnClick);
        m_chatBtn.onClick.Add(chatBtnOnClick);
        m_friendBtn.onClick.Add(friendBtnOnClick);
        m_refuseBtn.onClick.Add(refuseBtnOnClick);
        m_clubBtn.onClick.Add(clubBtnOnClick);
    }

    public void onOpened(UserInfo data)
    {
        m_cmd = data;
        isFriend = Service.OnGetFriendInfo(FriendShipState.Friends).Exists(friend => friend.user.id == data.user.id);
        m_friendBtn.title = isFriend ? "删除好友" : "添加好友";
        m_friendBtn.Style = isFriend ? "button.quiet" : "button.free";
        m_pName.text = data.user.display_name;
        m_pUID.text = $"{data.user.MetaData!.shortUid}";
        m_headIcon.init(data.user.avatar_url);
    }

    private void checkBtnOnClick() => BlogUI.Open(m_cmd.user);

    private void chatBtnOnClick()
    {
        EventMgr.Ins.Send(E_UIEvent.TalkToUser, m_cmd);
        close();
    }

    private void friendBtnOnClick() => ChangeRelation(isFriend ? Service.OnDeleteFriend : Service.OnAddFirend);

    private void refuseBtnOnClick() => ChangeRelation(Service.OnBlackFriend);

    // There are no clubs yet, so this only tells the player why he can't open them.
    private static void clubBtnOnClick() => UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.Club);

    private void ChangeRelation(Func<string, FriendAddType, Task> change)
    {
        change(m_cmd.user.id, FriendAddType.Uid).Forget();
        close();
    }
}
