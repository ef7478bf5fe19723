namespace Toybox.Config;

/// <summary>The content of a chat message.</summary>
public class ChatContent
{
    public string message = "";
    public string senderName = "";
    public string senderAvater = "";
    public int senderLv;
}

/// <summary>A message of a channel, as it was delivered.</summary>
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
    public bool persistent;
    public string room_name = "";
    public string sender_id = "";
    public string update_time = "";
    public string username = "";
}

/// <summary>A message as the server sends it. A private one contains both players' ids.</summary>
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
