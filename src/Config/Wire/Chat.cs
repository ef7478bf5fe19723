namespace Toybox.Config;

/// <summary>The content of a chat message.</summary>
public class ChatContent
{
    public string message = "";
    public string senderName = "";
    /// <summary>The id of the avatar, as text. The name is misspelt.</summary>
    public string senderAvater = "";
    public int senderLv;
}

/// <summary>A chat message as the client keeps and shows it.</summary>
public class SocketChannelMsg
{
    /// <summary>The id of the world room's channel.</summary>
    public const string World = "2...WorldChannel";

    /// <summary>A <see cref="ChatContent"/> as JSON.</summary>
    public string content = "";

    public string channel_id = "";
    public int code;
    public string create_time = "";
    public string message_id = "";
    /// <summary>The server has stored the message, as it does with private ones.</summary>
    public bool persistent;
    public string room_name = "";
    public string sender_id = "";
    public string update_time = "";
    /// <summary>The sender's user id again. The name to show is in the content.</summary>
    public string username = "";
}

/// <summary>The same as the server sends it. A private message also contains both players' ids, from which the client finds the chat.</summary>
public class ChannelMessage : SocketChannelMsg
{
    public string user_id_one = "";
    public string user_id_two = "";
}

/// <summary>A channel that was joined.</summary>
public class ChatChannel
{
    public string id = "";
}
