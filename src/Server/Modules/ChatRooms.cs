using System.Globalization;
using System.Text.Json;

namespace Toybox.Server;

/// <summary>The world's chat room and private chats. Private messages are stored.</summary>
public sealed class ChatRooms : Module
{
    private const int MaxMessagesRead = 100, MaxPlayersMarked = 100;

    [Call("chat.JoinRoom")]
    private ChatChannel JoinRoom(Player player, RoomRequest request)
    {
        Refusal.If(request.name != Chat.RoomName, "没有这个频道");
        var connection = player.Connection;
        Refusal.If(connection == null, "尚未连接");
        player.RunAfterCommit(() => World.Chat.Enter(connection));
        return new() { id = SocketChannelMsg.World };
    }

    [Call("chat.JoinTalk", Feature = E_SYSTEM_TYPE.Chat)]
    private ChatChannel JoinTalk(Player player, PartnerRequest request)
    {
        Refusal.If(request.uid == player.Uid, "不能和自己聊天");
        Refusal.If(!World.People.ContainsKey(request.uid), "没有这个玩家");
        return new() { id = Chat.ChannelOf(player.Uid, request.uid) };
    }

    [Call("chat.Write", Feature = E_SYSTEM_TYPE.Chat)]
    private void Write(Player player, WriteRequest request)
    {
        string text = TextOf(request.content);
        Refusal.If(text.Length == 0, "说点什么吧");
        Refusal.If(text.Length > Chat.LongestMessage, $"消息最多{Chat.LongestMessage}个字");
        var card = World.People[player.Uid];
        // A refusal further down undoes this.
        player.CountForTasks(E_TASK_TARGET.Chat);
        if (request.channel == SocketChannelMsg.World)
        {
            RequirePause(player.Part<ChatState>());
            player.RunAfterCommit(() => World.Chat.SendToRoom(card, text));
            return;
        }
        string partner = PartnerOf(player, request.channel);
        Refusal.If(World.Relations[player.Uid, partner].State == FriendShipState.Black, "请先把对方移出黑名单");
        Refusal.If(World.Relations[partner, player.Uid].State == FriendShipState.Black, "对方拒收了你的消息");
        player.RunAfterCommit(World.Chat.PreparePrivate(card, partner, text, player.AddDatabaseChange));
    }

    /// <summary>
    /// Refuses a message to the world's room that comes too soon after the last one. Because of network delays, two messages that were sent
    /// with the right pause can arrive closer together. So a message may be a little early, but the next one then has to wait longer.
    /// </summary>
    private void RequirePause(ChatState state)
    {
        const long PauseMs = SocialRules.SecondsBetweenMessages * 1000, MaxEarlyMs = 3000;
        long now = World.Clock.Now;
        long earlyMs = Math.Max(0, state.lastInWorld + PauseMs - now);
        // Such a long wait is only possible after the clock was set back. Then nobody has to wait.
        if (earlyMs > PauseMs + MaxEarlyMs) earlyMs = 0;
        Refusal.If(earlyMs > MaxEarlyMs, SocialRules.TooFast);
        state.lastInWorld = now + earlyMs;
    }

    /// <summary>A page of a private chat, the oldest message first.</summary>
    [Call("chat.List")]
    private List<ChannelMessage> List(Player player, PageRequest request)
    {
        // Refuses channels of other players.
        PartnerOf(player, request.channel);
        var (userOne, userTwo) = Chat.UsersOf(request.channel);
        long before = request.before > 0 ? request.before : long.MaxValue;
        var newestFirst = World.Read(database => database.Query(
            "SELECT id, sender, time, content FROM message WHERE channel = ?1 AND id < ?2 ORDER BY id DESC LIMIT ?3",
            row => new ChannelMessage
            {
                message_id = row.GetString(0), content = row.GetString(3),
                // Both are the user id, because account names are secret.
                sender_id = row.GetString(1), username = row.GetString(1),
                create_time = DateTimeOffset.FromUnixTimeMilliseconds(row.GetInt64(2)).ToString("O", CultureInfo.InvariantCulture),
                channel_id = request.channel, persistent = true, user_id_one = userOne, user_id_two = userTwo,
            },
            request.channel, before, Math.Clamp(request.limit, 1, MaxMessagesRead)));
        newestFirst.Reverse();
        return newestFirst;
    }

    /// <summary>The number of unread messages, by the user id of their sender.</summary>
    [Call("channel.UnreadMessageCount")]
    private Dictionary<string, int> CountUnread(Player player) => World.Read(database => database.Query(
        "SELECT sender, count(*) FROM message WHERE receiver = ?1 AND unread = 1 GROUP BY sender",
        row => (row.GetString(0), row.GetInt32(1)), player.Id)).ToDictionary();

    [Call("channel.MarkChannelRead")]
    private void MarkRead(Player player, PartnersRequest request)
    {
        Refusal.If(request.uids.Length > MaxPlayersMarked, "一次标记的玩家太多");
        foreach (string uid in request.uids)
            if (long.TryParse(uid, out long partner)) player.AddDatabaseChange(Chat.MarkRead(player.Id, partner));
    }

    /// <summary>The user id of the other player in a private channel. Refuses the call when the channel isn't the player's.</summary>
    private string PartnerOf(Player player, string channel)
    {
        var (userOne, userTwo) = Chat.UsersOf(channel);
        bool isMember = userOne == player.Uid || userTwo == player.Uid;
        string partner = userOne == player.Uid ? userTwo : userOne;
        bool isValid = World.People.ContainsKey(partner) && channel == Chat.ChannelOf(player.Uid, partner);
        Refusal.If(!isMember || !isValid, "您不在这个频道里");
        return partner;
    }

    /// <summary>The text in a message's JSON, on one line.</summary>
    private static string TextOf(string content)
    {
        try
        {
            return Json.Read<ChatContent>(content)?.message?.ReplaceLineEndings(" ").Trim() ?? "";
        }
        catch (JsonException)
        {
            throw new Refusal("消息格式不正确");
        }
    }

    private sealed record RoomRequest(string name);
    private sealed record PartnerRequest(string uid);
    private sealed record PartnersRequest(string[] uids);
    private sealed record WriteRequest(string channel, string content);

    /// <param name="before">Only messages older than the one with this id; 0 for the newest.</param>
    private sealed record PageRequest(string channel, int limit, long before = 0);
}

[Part("chat")]
public sealed class ChatState
{
    /// <summary>When the player last wrote to the world's room, corrected for network delays.</summary>
    [StoredTime] public long lastInWorld;
}
