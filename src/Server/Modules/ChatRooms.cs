using System.Globalization;
using System.Text.Json;

namespace Toybox.Server;

/// <summary>The world's chat room and private chats. Private messages are stored.</summary>
public sealed class ChatRooms : Module
{
    private const int MaxListed = 100;

    [Call("chat.JoinRoom")]
    private ChatChannel JoinRoom(Player player, Room request)
    {
        Refusal.If(request.name != "WorldChannel", "没有这个频道");
        var connection = player.Connection;
        Refusal.If(connection == null, "尚未连接");
        player.RunAfterCommit(() => World.Chat.Enter(connection));
        return new() { id = SocketChannelMsg.World };
    }

    [Call("chat.JoinTalk", Feature = E_SYSTEM_TYPE.Chat)]
    private ChatChannel JoinTalk(Player player, Partner request)
    {
        Refusal.If(request.uid == player.Uid, "不能和自己聊天");
        Refusal.If(!World.People.ContainsKey(request.uid), "没有这个玩家");
        return new() { id = Chat.ChannelOf(player.Uid, request.uid) };
    }

    [Call("chat.Write", Feature = E_SYSTEM_TYPE.Chat)]
    private void Write(Player player, Message request)
    {
        string text = TextOf(request.content);
        Refusal.If(text.Length == 0, "说点什么吧");
        Refusal.If(text.Length > Chat.LongestMessage, $"消息最多{Chat.LongestMessage}个字");
        var card = World.People[player.Uid];
        player.CountForTasks(E_TASK_TARGET.Chat);
        if (request.channel == SocketChannelMsg.World)
        {
            KeepPause(player.Part<ChatState>());
            player.RunAfterCommit(() => World.Chat.Say(card, text));
            return;
        }
        string partner = PartnerIn(request.channel, player.Uid);
        Refusal.If(World.Relations[player.Uid, partner].State == FriendShipState.Black, "请先把对方移出黑名单");
        Refusal.If(World.Relations[partner, player.Uid].State == FriendShipState.Black, "对方拒收了你的消息");
        player.RunAfterCommit(World.Chat.Direct(card, partner, text, player.AddDatabaseChange));
    }

    /// <summary>
    /// Allows for network delays: two messages sent with the right pause can arrive closer together. The time that one message gains is
    /// added to the wait for the next.
    /// </summary>
    private void KeepPause(ChatState state)
    {
        const long Pause = SocialRules.SecondsBetweenMessages * 1000, Delay = 3000;
        long now = World.Clock.Now, early = state.lastInWorld + Pause - now;
        // After the clock was set back, nobody has to wait.
        if (early is < 0 or > Pause + Delay) early = 0;
        Refusal.If(early > Delay, SocialRules.TooFast);
        state.lastInWorld = now + early;
    }

    /// <summary>Messages before a message (0: the newest), oldest first.</summary>
    [Call("chat.List")]
    private List<ChannelMessage> List(Player player, Listing request)
    {
        PartnerIn(request.channel, player.Uid);
        var (one, two) = Chat.UsersOf(request.channel);
        var newestFirst = World.Read(database => database.All(
            "SELECT id, sender, time, content FROM message WHERE channel = ?1 AND id < ?2 ORDER BY id DESC LIMIT ?3",
            row => new ChannelMessage
            {
                message_id = row.GetString(0), sender_id = row.GetString(1), username = row.GetString(1), content = row.GetString(3),
                create_time = DateTimeOffset.FromUnixTimeMilliseconds(row.GetInt64(2)).ToString("O", CultureInfo.InvariantCulture),
                channel_id = request.channel, persistent = true, user_id_one = one, user_id_two = two,
            },
            request.channel, request.before > 0 ? request.before : long.MaxValue, Math.Clamp(request.limit, 1, MaxListed)));
        newestFirst.Reverse();
        return newestFirst;
    }

    [Call("channel.UnreadMessageCount")]
    private Dictionary<string, int> Unread(Player player) => World.Read(database => database.All(
        "SELECT sender, count(*) FROM message WHERE receiver = ?1 AND unread = 1 GROUP BY sender",
        row => (row.GetString(0), row.GetInt32(1)), player.Id)).ToDictionary();

    [Call("channel.MarkChannelRead")]
    private void MarkRead(Player player, Partners request)
    {
        Refusal.If(request.uids.Length > 100, "一次标记的玩家太多");
        foreach (string uid in request.uids)
            if (long.TryParse(uid, out long partner)) player.AddDatabaseChange(Chat.MarkRead(player.Id, partner));
    }

    /// <summary>The other player in a private channel. Only its two members may read or write.</summary>
    private string PartnerIn(string channel, string self)
    {
        var (one, two) = Chat.UsersOf(channel);
        string partner = one == self ? two : one;
        Refusal.If((one != self && two != self) || !World.People.ContainsKey(partner) || channel != Chat.ChannelOf(self, partner),
            "您不在这个频道里");
        return partner;
    }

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

    private sealed record Room(string name);
    private sealed record Partner(string uid);
    private sealed record Partners(string[] uids);
    private sealed record Message(string channel, string content);
    private sealed record Listing(string channel, int limit, long before = 0);
}

[Part("chat")]
public sealed class ChatState
{
    /// <summary>When the player last wrote to the world's room, corrected for network delays.</summary>
    [StoredTime] public long lastInWorld;
}
