using Toybox.Client;

namespace Main;

// Private conversations: the recent contacts, one conversation, and the list of friends.
public partial class ChatWindow
{
    /// <summary>The messages of the latest conversation.</summary>
    public List<ChatMsgData> m_chat_CMDH = [];
    /// <summary>The rows of the list of friends, and those of the list of recent contacts.</summary>
    public List<UserInfo> m_friendDatas = [], m_recentList = [];
    /// <summary>The channel id of the latest conversation, and the other player in it.</summary>
    public string curTalkChannel = "";
    public UserInfo? curTalkUseinfo;

    /// <summary>The other player's id, while a conversation is open; otherwise null.</summary>
    private string? PartnerId => Page == "talk" ? curTalkUseinfo!.user.id : null;

    private static string OnlineText(UserInfo contact) => contact.user.online ? "在线" : "离线";

    private void BindTalks()
    {
        m_talkTagBtn.onClick.Add(talkTagOnClick);
        m_friendBackBtn.onClick.Add(ShowContacts);
        m_targetBackBtn.onClick.Add(ShowContacts);
        m_startTalkBtn.onClick.Add(ShowFriends);
        m_talkList.RowTapped.Add(click => TalkTo(m_recentList[m_talkList.IndexOf((UiObject)click.Data!)]));
        m_friendList.RowTapped.Add(() => { m_createChatBtn.greyed = false; });
        m_createChatBtn.onClick.Add(TalkToSelectedFriend);
    }

    private void OpenTalks()
    {
        EventMgr.Ins.On(E_HttpEvent.SOCKET_CHAT_MSG, this, message => ReceiveMessage((ChatMsgData)message!));
        EventMgr.Ins.On(E_HttpEvent.REFRESH_CHAT, this, RefreshUnread);
        EventMgr.Ins.On(E_UIEvent.TalkToUser, this, user => TalkTo((UserInfo)user!).Forget());
        m_talkTagBtn.m_rednewState.SelectedPage = Net.unreadList.Count > 0 ? "red" : "normal";
    }

    private Task talkTagOnClick()
    {
        // The tab is already selected.
        if (Page is not ("world" or "club")) return Task.CompletedTask;
        m_talkTagBtn.m_rednewState.SelectedPage = "normal";
        return ShowContacts();
    }

    private Task ShowContacts()
    {
        SelectPage("talks");
        return ShowErrors(async () =>
        {
            var contacts = await Net.getRecentUsers();
            if (IsDisposed) return;
            // Contacts with unread messages come last, like new messages in a conversation: false is sorted before true.
            m_recentList = [.. contacts.OrderBy(contact => Net.unreadList.Contains(contact.user.id))];
            m_noTalks.visible = m_recentList.Count == 0;
            m_talkList.Show<talkLine, UserInfo>(m_recentList, FillContact);
        });
    }

    private static void FillContact(talkLine row, UserInfo contact)
    {
        var user = contact.user;
        row.m_headIcon.init(user.avatar_url, user.MetaData!.level);
        row.m_tName.text = user.display_name;
        row.m_tMsg.text = ChatText.replaceEmojis(Net.recentsDic.GetValueOrDefault(user.id, ""), ChatText.SmallEmoji);
        row.m_tOnline.text = OnlineText(contact);
        row.m_red.visible = Net.unreadList.Contains(user.id);
    }

    private void ShowFriends()
    {
        SelectPage("friends");
        m_friendDatas = NetworkFriend.inst.OnGetFriendInfo(FriendShipState.Friends);
        m_noFriends.visible = m_friendDatas.Count == 0;
        m_createChatBtn.greyed = true;
        m_friendList.DeselectAll();
        m_friendList.Show<chatFriend, UserInfo>(m_friendDatas, static (row, friend) =>
        {
            row.m_friendHead.init(friend.user.avatar_url, friend.user.MetaData!.level);
            row.m_friendName.text = friend.user.display_name;
            row.m_friendOnline.text = OnlineText(friend);
        });
    }

    private Task TalkToSelectedFriend()
    {
        int selected = m_friendList.selectedIndex;
        return selected < 0 ? Task.CompletedTask : TalkTo(m_friendDatas[selected]);
    }

    /// <summary>Opens the conversation with a player.</summary>
    private Task TalkTo(UserInfo contact) => ShowErrors(async () =>
    {
        string uid = contact.user.id;
        int request = ++latestChoice;
        await Net.startTalk(uid);
        var partner = await Net.getServerUserinfo(uid);
        // If the player has returned to the world channel, his next message must not go to this player.
        if (IsDisposed || request != latestChoice) return;
        curTalkUseinfo = partner;
        m_chatInput.m_channel = curTalkChannel = Net.talksList[uid].id;
        SelectPage("talk");
        m_targetHeadIcon.init(partner.user.avatar_url, partner.user.MetaData!.level);
        m_targetName.text = partner.user.display_name;
        m_targetOnline.text = OnlineText(partner);
        // An empty list counts as being at its end, so the new lines are shown from the end.
        m_chatList.numItems = 0;
        ShowConversation();
        await Net.MarkReadInOrder(uid);
    });

    private void ShowConversation()
    {
        m_chat_CMDH = Net.historyListDic[curTalkChannel];
        m_noWords.visible = m_chat_CMDH.Count == 0;
        ShowLines(m_chatList, m_chat_CMDH);
    }

    private void ReceiveMessage(ChatMsgData message)
    {
        if (message.channel_id != curTalkChannel) return;
        ShowConversation();
        if (message.sender_id == PartnerId) Net.MarkReadInOrder(PartnerId).Forget();
    }

    private void RefreshUnread()
    {
        if (Net.unreadList.Count == 0) m_talkTagBtn.m_rednewState.SelectedPage = "normal";
        // The other player has written while the connection was lost: read the conversation again.
        if (PartnerId != null && Net.unreadList.Contains(PartnerId)) TalkTo(curTalkUseinfo!).Forget();
    }
}
