namespace Toybox.Client;

/// <summary>A chat message in the form that the screens need.</summary>
public sealed class ChatMsgData
{
    public string username = "";
    public string channel_id = "";
    public ChatContent content = new();
    public string sender_id = "";

    public bool isSelf => sender_id == NetworkMgr.inst.GetUserId();

    public static ChatMsgData Create(SocketChannelMsg message) => new()
    {
        username = message.username, sender_id = message.sender_id, channel_id = message.channel_id,
        content = Json.Read<ChatContent>(message.content)!,
    };
}

/// <summary>The chat: one channel for all players of the world, and conversations between two of them.</summary>
public sealed partial class NetworkMgr
{
    /// <summary>The most messages that are kept of the world channel, and loaded of a conversation.</summary>
    private const int MaxWorldMessages = 500, MaxLoadedMessages = 50;

    /// <summary>The most conversations that the list shows.</summary>
    private const int MaxRecents = 100;

    /// <summary>Shown as the last message of a conversation that hasn't been loaded yet.</summary>
    private const string UnknownMessage = "给你发来了消息";

    /// <summary>The first part of <see cref="RecentsKey"/>.</summary>
    private const string RecentsStart = "recentsList";

    public ChatChannel? m_worldChannel;

    /// <summary>The channels of the joined conversations, by the other player's id.</summary>
    public Dictionary<string, ChatChannel> talksList = [];

    /// <summary>The messages of each conversation, oldest first, by the id of its channel.</summary>
    public Dictionary<string, List<ChatMsgData>> historyListDic = [];

    /// <summary>The text of the last message with each player, by his id. Stored on this computer.</summary>
    public Dictionary<string, string> recentsDic = [];

    // The messages of the world channel, as they were received and in the form that the screens need.
    public List<SocketChannelMsg> worldChatHistory = [];
    public List<ChatMsgData> worldCMDataHistory = [];

    /// <summary>The senders of unread messages. A player can be in it several times.</summary>
    public List<string> unreadList = [];

    private Task markingRead = Task.CompletedTask;

    /// <summary>
    /// Where <see cref="recentsDic"/> is stored. Each world has its own list, because the players' ids begin with the same number in
    /// every world.
    /// </summary>
    private string RecentsKey => $"{RecentsStart} {GameContext.Current.Get<NetworkSettings>().StorageName} {GetUserId()}";

    /// <summary>Joins the world channel. Messages from before a lost connection are kept.</summary>
    public async Task enterRoom() => m_worldChannel = await Socket.Ask<ChatChannel>("chat.JoinRoom", new { name = "WorldChannel" });

    /// <summary>Returns whether the server has accepted the message. If not, the player sees the reason.</summary>
    public async Task<bool> sendChatMsg(string channel, string chatMsg)
    {
        var content = new ChatContent { message = chatMsg, senderName = NickName, senderAvater = Avater, senderLv = UserLv };
        try
        {
            await Socket.Ask<object>("chat.Write", new { channel, content = Json.Write(content) });
            return true;
        }
        catch (ServerError e)
        {
            Screens.ShowToast(e.Message);
            return false;
        }
    }

    /// <summary>Opens a conversation and loads its newest messages. Always returns true: a failure throws.</summary>
    public async Task<bool> startTalk(string userID)
    {
        var channel = talksList[userID] = await Socket.Ask<ChatChannel>("chat.JoinTalk", new { uid = userID });
        var messages = await Socket.Ask<List<ChannelMessage>>("chat.List", new { channel = channel.id, limit = MaxLoadedMessages });
        List<ChatMsgData> history = [.. messages.Select(ChatMsgData.Create)];
        if (history.Count > 0) recentsDic[userID] = history[^1].content.message;
        SaveRecents();
        historyListDic[channel.id] = history;
        return true;
    }

    public void receiveChatMsg(ChannelMessage msg)
    {
        var data = ChatMsgData.Create(msg);
        if (msg.channel_id == SocketChannelMsg.World)
        {
            worldChatHistory.Add(msg);
            worldCMDataHistory.Add(data);
            if (worldChatHistory.Count > MaxWorldMessages)
            {
                worldChatHistory.RemoveAt(0);
                worldCMDataHistory.RemoveAt(0);
            }
            Send(E_HttpEvent.SOCKET_WORLD_MSG, data);
            return;
        }
        if (!historyListDic.TryGetValue(msg.channel_id, out var history)) historyListDic[msg.channel_id] = history = [];
        history.Add(data);
        string partner = msg.user_id_one == GetUserId() ? msg.user_id_two : msg.user_id_one;
        recentsDic[partner] = data.content.message;
        if (msg.sender_id == partner) unreadList.Add(partner);
        SaveRecents();
        Send(E_HttpEvent.SOCKET_CHAT_MSG, data);
    }

    /// <summary>The players of recent conversations, and those who have written while the player was offline.</summary>
    public async Task<List<UserInfo>> getRecentUsers()
    {
        // The dictionary keeps the order of adding, so these are the contacts that were added last.
        var users = await getClient().Users(recentsDic.Keys.TakeLast(MaxRecents));
        return [.. users.Select(UserInfo.Create)];
    }

    /// <summary>
    /// Marks the conversation with a player as read. Waits for the previous request of this kind
    /// first: while it runs, an equal one would be ignored, although there are newer messages.
    /// </summary>
    public Task MarkReadInOrder(string uid) => markingRead = MarkReadAfter(markingRead, uid);

    private async Task MarkReadAfter(Task previous, string uid)
    {
        if (!previous.IsCompleted) await previous;
        if (await InBackground(() => readMsg(uid))) Send(E_HttpEvent.REFRESH_CHAT);
    }

    /// <summary>Marks the conversation with a player as read. The two texts are for the log.</summary>
    public Task<bool> readMsg(string uid) => Change("channel.MarkChannelRead", new { uids = new[] { uid } }, "已读失败:", "已读成功:", _ =>
    {
        unreadList.RemoveAll(unread => unread == uid);
        return Task.CompletedTask;
    });

    /// <summary>Reads how many messages of each player are unread; null when the server refused.</summary>
    public async Task<Dictionary<string, int>?> checkUnreadMsg()
    {
        var unread = await TryFetch<Dictionary<string, int>>("channel.UnreadMessageCount");
        List<string> newSenders = unread == null ? [] : [.. unread.Keys.Except(unreadList)];
        foreach (string uid in newSenders)
        {
            unreadList.Add(uid);
            // The player's new message isn't loaded yet, and the one that was stored here is older.
            recentsDic[uid] = UnknownMessage;
        }
        Send(E_HttpEvent.REFRESH_CHAT);
        return unread;
    }

    public async Task<UserInfo> getServerUserinfo(string uid) =>
        await getClient().Users(uid) is [var user, ..] ? UserInfo.Create(user) : throw new ServerError("没有这个玩家");

    /// <summary>Loads the recent conversations of the player who has just logged in.</summary>
    private void LoadRecents()
    {
        // An interrupted login may have left the conversations of another account.
        (recentsDic, talksList, historyListDic, unreadList) = ([], [], [], []);
        if (session!.Created)
        {
            // A new account has no conversations. If there is a list, it is from an older world with the same address.
            SaveRecents();
            return;
        }
        // Older versions stored the lists of all worlds by the player's id alone.
        string stored = Preferences.GetString(RecentsKey, defaultValue: Preferences.GetString(RecentsStart + GetUserId()));
        if (stored.Length == 0) return;
        try
        {
            recentsDic = Json.Read<Dictionary<string, string>>(stored) ?? [];
        }
        catch (System.Text.Json.JsonException e)
        {
            // Only logged: otherwise every login would fail because of it.
            Log.Warning("The recent talks can't be read: " + e.Message);
        }
    }

    private void SaveRecents() => Preferences.SetString(RecentsKey, Json.Write(recentsDic));
}
