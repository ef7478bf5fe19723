using System.Collections.Concurrent;
using System.Globalization;
using System.Text.Json;

namespace Toybox.Server;

/// <summary>The members of the world's chat room, and the delivery of messages.</summary>
public sealed class Chat
{
    public const int LongestMessage = 200;

    private readonly World world;
    private readonly ConcurrentDictionary<Connection, byte> room = new();
    private long lastMessage;

    internal Chat(World world)
    {
        this.world = world;
        lastMessage = world.Read(database => database.Scalar("SELECT max(id) FROM message")) as long? ?? 0;
    }

    /// <summary>Raised with the sender's and the receiver's user id when a private message was written.</summary>
    public event Action<string, string>? Written;

    /// <summary>True while at least one client is in the world's chat room.</summary>
    public bool HasListeners => !room.IsEmpty;

    internal void Enter(Connection connection) => room[connection] = 0;
    internal void Leave(Connection connection) => room.TryRemove(connection, out _);

    /// <summary>Sends a message to the world's chat room in the player's name.</summary>
    public void Say(Card speaker, string text)
    {
        var message = Message(speaker, text);
        message.channel_id = SocketChannelMsg.World;
        message.room_name = "WorldChannel";
        byte[] frame = Frame(message);
        foreach (var listener in room.Keys) listener.Send(frame);
    }

    /// <summary>Sends a private message as a reply, and marks the other player's messages as read. Both clients get it, and it is stored.</summary>
    public Task SayTo(Card speaker, string listener, string text)
    {
        var changes = new Changes(speaker.id);
        changes.AddDatabaseChange(MarkRead(speaker.id, long.Parse(listener, CultureInfo.InvariantCulture)));
        var deliver = Direct(speaker, listener, text, changes.AddDatabaseChange);
        return Stored(changes, deliver);
    }

    /// <summary>Stores a message together with other changes. The returned action sends it; call it once those changes are stored.</summary>
    internal Action Direct(Card speaker, string listener, string text, Action<Action<Database>> also)
    {
        var message = Message(speaker, text);
        string sender = message.sender_id;
        message.channel_id = ChannelOf(sender, listener);
        message.persistent = true;
        (message.user_id_one, message.user_id_two) = UsersOf(message.channel_id);
        long id = long.Parse(message.message_id, CultureInfo.InvariantCulture),
            receiver = long.Parse(listener, CultureInfo.InvariantCulture), now = world.Clock.Now;
        also(database => database.Execute("INSERT INTO message VALUES (?1, ?2, ?3, ?4, ?5, ?6, 1)",
            id, message.channel_id, speaker.id, receiver, now, message.content));
        return () =>
        {
            Written?.Invoke(sender, listener);
            byte[] frame = Frame(message);
            world.Accounts.ConnectionOf(sender)?.Send(frame);
            world.Accounts.ConnectionOf(listener)?.Send(frame);
        };
    }

    internal static Action<Database> MarkRead(long reader, long sender) =>
        database => database.Execute("UPDATE message SET unread = 0 WHERE receiver = ?1 AND sender = ?2 AND unread = 1", reader, sender);

    /// <summary>The channel id is the same for both players, whoever asks for it.</summary>
    internal static string ChannelOf(string one, string two) => string.CompareOrdinal(one, two) < 0 ? $"4.{one}.{two}" : $"4.{two}.{one}";

    internal static (string, string) UsersOf(string channel) => channel.Split('.') is ["4", var one, var two] ? (one, two) : ("", "");

    private async Task Stored(Changes changes, Action deliver)
    {
        await world.Write(changes);
        deliver();
    }

    private ChannelMessage Message(Card speaker, string text)
    {
        string time = world.Clock.UtcNow.ToString("O", CultureInfo.InvariantCulture);
        return new()
        {
            message_id = Interlocked.Increment(ref lastMessage).ToString(CultureInfo.InvariantCulture),
            sender_id = speaker.id.ToString(CultureInfo.InvariantCulture),
            username = speaker.id.ToString(CultureInfo.InvariantCulture),
            create_time = time,
            update_time = time,
            // The sender's name comes from the account, so nobody can write under another player's name.
            content = JsonSerializer.Serialize(new ChatContent
            {
                message = text, senderName = speaker.name, senderLv = speaker.level,
                senderAvater = speaker.avatar.ToString(CultureInfo.InvariantCulture),
            }, Json.Options),
        };
    }

    private static byte[] Frame(ChannelMessage message) => JsonSerializer.SerializeToUtf8Bytes(new { message }, Json.Options);
}
