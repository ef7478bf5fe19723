using System.Collections.Concurrent;
using System.Globalization;
using System.Text.Json;

namespace Toybox.Server;

/// <summary>The members of the world's chat room, and the delivery of messages.</summary>
public sealed class Chat
{
    /// <summary>In characters.</summary>
    public const int LongestMessage = 200;

    /// <summary>The name by which clients join the world's chat room.</summary>
    public const string RoomName = "WorldChannel";

    /// <summary>What the ids of private channels begin with.</summary>
    private const string PrivateChannel = "4";

    private readonly World world;

    /// <summary>The clients in the world's chat room. Only the keys matter.</summary>
    private readonly ConcurrentDictionary<Connection, byte> room = new();

    /// <summary>The id of the last message.</summary>
    private long lastMessageId;

    internal Chat(World world)
    {
        this.world = world;
        lastMessageId = world.Read(database => database.Scalar("SELECT max(id) FROM message")) as long? ?? 0;
    }

    /// <summary>Raised with the sender's and the receiver's user id when a private message was sent.</summary>
    public event Action<string, string>? PrivateMessageSent;

    /// <summary>Raised with the sender when a message was sent to the world's chat room.</summary>
    public event Action<Card>? RoomMessageSent;

    /// <summary>True while at least one client is in the world's chat room.</summary>
    public bool HasListeners => !room.IsEmpty;

    internal void Enter(Connection connection) => room[connection] = 0;
    internal void Leave(Connection connection) => room.TryRemove(connection, out _);

    /// <summary>Sends a message to the world's chat room in the player's name.</summary>
    public void SendToRoom(Card sender, string text)
    {
        var message = NewMessage(sender, text);
        message.channel_id = SocketChannelMsg.World;
        message.room_name = RoomName;
        byte[] bytes = Serialize(message);
        foreach (var connection in room.Keys) connection.Send(bytes);
        RoomMessageSent?.Invoke(sender);
    }

    /// <summary>Answers another player's private messages, and marks them as read. Both clients get the answer, and it is stored.</summary>
    public async Task SendAnswer(Card sender, string receiver, string text)
    {
        var changes = new Changes(sender.id);
        changes.AddDatabaseChange(MarkRead(reader: sender.id, sender: long.Parse(receiver, CultureInfo.InvariantCulture)));
        var send = PreparePrivate(sender, receiver, text, changes.AddDatabaseChange);
        await world.Write(changes);
        send();
    }

    /// <summary>Prepares a private message that is stored together with other changes.</summary>
    /// <param name="addDatabaseChange">Adds the message to those changes.</param>
    /// <returns>Sends the message to both clients. Call it once the changes are stored.</returns>
    internal Action PreparePrivate(Card sender, string receiver, string text, Action<Action<Database>> addDatabaseChange)
    {
        var message = NewMessage(sender, text);
        string senderUid = message.sender_id;
        message.channel_id = ChannelOf(senderUid, receiver);
        message.persistent = true;
        (message.user_id_one, message.user_id_two) = UsersOf(message.channel_id);
        long id = long.Parse(message.message_id, CultureInfo.InvariantCulture);
        long receiverId = long.Parse(receiver, CultureInfo.InvariantCulture);
        long now = world.Clock.Now;
        // The last value marks the message as unread.
        addDatabaseChange(database => database.Execute("INSERT INTO message VALUES (?1, ?2, ?3, ?4, ?5, ?6, 1)",
            id, message.channel_id, sender.id, receiverId, now, message.content));
        return () =>
        {
            PrivateMessageSent?.Invoke(senderUid, receiver);
            byte[] bytes = Serialize(message);
            world.Accounts.ConnectionOf(senderUid)?.Send(bytes);
            world.Accounts.ConnectionOf(receiver)?.Send(bytes);
        };
    }

    /// <summary>The database change that marks all messages from one player to another as read.</summary>
    internal static Action<Database> MarkRead(long reader, long sender) =>
        database => database.Execute("UPDATE message SET unread = 0 WHERE receiver = ?1 AND sender = ?2 AND unread = 1", reader, sender);

    /// <summary>The id of two players' private channel. It is the same for both, whoever asks for it.</summary>
    internal static string ChannelOf(string uid, string otherUid)
    {
        bool isInOrder = string.CompareOrdinal(uid, otherUid) < 0;
        return isInOrder ? $"{PrivateChannel}.{uid}.{otherUid}" : $"{PrivateChannel}.{otherUid}.{uid}";
    }

    /// <summary>The two players of a private channel; empty texts for any other channel.</summary>
    internal static (string, string) UsersOf(string channel) =>
        channel.Split('.') is [PrivateChannel, var uid, var otherUid] ? (uid, otherUid) : ("", "");

    private ChannelMessage NewMessage(Card sender, string text)
    {
        string time = world.Clock.UtcNow.ToString("O", CultureInfo.InvariantCulture);
        return new()
        {
            message_id = Interlocked.Increment(ref lastMessageId).ToString(CultureInfo.InvariantCulture),
            sender_id = sender.id.ToString(CultureInfo.InvariantCulture),
            // The user id again, because account names are secret. The name to show is in the content.
            username = sender.id.ToString(CultureInfo.InvariantCulture),
            create_time = time,
            update_time = time,
            // The sender's name comes from the account, so nobody can write under another player's name.
            content = JsonSerializer.Serialize(new ChatContent
            {
                message = text, senderName = sender.name, senderLv = sender.level,
                senderAvater = sender.avatar.ToString(CultureInfo.InvariantCulture),
            }, Json.Options),
        };
    }

    private static byte[] Serialize(ChannelMessage message) => JsonSerializer.SerializeToUtf8Bytes(new { message }, Json.Options);
}
