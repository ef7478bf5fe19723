using System.Globalization;
using System.Text.Json.Serialization;

namespace Toybox.Config;

/// <summary>What all user records have in common.</summary>
public interface IUserRecord
{
    string AvatarUrl { get; }
    string CreateTime { get; }
    string DisplayName { get; }
    int EdgeCount { get; }
    string Id { get; }
    string LangTag { get; }
    string Location { get; }
    string Metadata { get; }
    bool Online { get; }
    string Timezone { get; }
    string UpdateTime { get; }
    string Username { get; }
}

/// <summary>What all records of a relation to another user have in common.</summary>
public interface IFriendRecord
{
    int State { get; }
    string UpdateTime { get; }
    IUserRecord User { get; }
}

/// <summary>A user as the game keeps it: the own account, friends, chat contacts, player cards.</summary>
public class HttpUser : IUserRecord
{
    public Create_time? create_time;
    public Update_time? update_time;
    public string id = "";
    public string username = "";
    public string lang_tag = "";
    public string display_name = "";

    /// <summary>The id of the avatar as text.</summary>
    public string avatar_url = "";

    /// <summary>The game's own data about the user: what <see cref="metadata"/> contains as JSON.</summary>
    public UserMetaData? MetaData;
    public string? metadata;
    public string timezone = "";
    public string location = "";
    public bool online;
    public int edgeCount;

    [JsonIgnore] public string AvatarUrl => avatar_url;
    [JsonIgnore] public string DisplayName => display_name;
    [JsonIgnore] public int EdgeCount => edgeCount;
    [JsonIgnore] public string Id => id;
    [JsonIgnore] public string LangTag => lang_tag;
    [JsonIgnore] public string Location => location;
    [JsonIgnore] public string Metadata => metadata ?? "";
    [JsonIgnore] public bool Online => online;
    [JsonIgnore] public string Timezone => timezone;
    [JsonIgnore] public string Username => username;

    [JsonIgnore]
    public string CreateTime
    {
        get => (create_time?.seconds ?? 0).ToString(CultureInfo.InvariantCulture);
        set => (create_time ??= new()).seconds = long.Parse(value, CultureInfo.InvariantCulture);
    }

    [JsonIgnore]
    public string UpdateTime
    {
        get => (update_time?.seconds ?? 0).ToString(CultureInfo.InvariantCulture);
        set => (update_time ??= new()).seconds = long.Parse(value, CultureInfo.InvariantCulture);
    }

    public static HttpUser Create(IUserRecord user)
    {
        var meta = Parse(user.Metadata);
        return new()
        {
            id = user.Id,
            timezone = user.Timezone,
            online = user.Online,
            location = user.Location,
            lang_tag = user.LangTag,
            edgeCount = user.EdgeCount,
            display_name = user.DisplayName,
            avatar_url = user.AvatarUrl,
            username = user.Username,
            MetaData = meta,
            // Nothing shows when another user's account was created.
            create_time = new(),
            update_time = new() { seconds = meta?.online?.lastOfflineTime ?? 0 },
        };
    }

    internal static UserMetaData? Parse(string? metadata) =>
        string.IsNullOrEmpty(metadata) ? null : Json.Read<UserMetaData>(metadata);
}

/// <summary>When the account was created.</summary>
public class Create_time
{
    public long seconds;
}

/// <summary>Holds when the user was last offline.</summary>
public class Update_time
{
    public long seconds;
}

/// <summary>The game's own data about a user, which the server sends as text in <see cref="HttpUser.metadata"/>.</summary>
public class UserMetaData
{
    public int level;
    public int experience;
    public int vipLv;

    /// <summary>The short number that players see.</summary>
    public int shortUid;

    public string clubName = "";
    public string serverId = "";
    public UserOnline online = new();
    public UserProfile profile = new();
    public FriendCoinStatus friendCoinStatus = new();
}

/// <summary>Whether the user is online, and since when.</summary>
public class UserOnline
{
    public bool online;
    public long lastOnlineTime;
    public long lastOfflineTime;
}

/// <summary>What the user's card shows: the signature and the combat power.</summary>
public class UserProfile
{
    public string personalSign = "";
    public int CE;
    /// <summary>Nothing reads it.</summary>
    public int maxHeroCount;

    /// <summary>
    /// Whether the player has already chosen a name, so that the next change costs something. Only sent for the player's own account.
    /// </summary>
    public bool named;
}

/// <summary>The friendship coins between the player and this user.</summary>
public class FriendCoinStatus
{
    public FriendCoinInfo friendCoinToMe = new();
    public FriendCoinInfo friendCoinFromMe = new();
}

/// <summary>Coins sent in one direction, and whether they were received (1).</summary>
public class FriendCoinInfo
{
    public int count;
    public int received;
}

/// <summary>Another user, and the player's relation to him.</summary>
public class UserInfo : IFriendRecord
{
    /// <summary>A <see cref="FriendShipState"/>.</summary>
    public int state;

    public HttpUser user = new();

    [JsonIgnore] public int State => state;
    [JsonIgnore] public string UpdateTime => user.UpdateTime;
    [JsonIgnore] public IUserRecord User => user;

    public static UserInfo Create(IFriendRecord friend) => new() { state = friend.State, user = HttpUser.Create(friend.User) };

    public static UserInfo Create(IUserRecord user)
    {
        const int Stranger = (int)FriendShipState.Stranger;
        // A record of the game itself isn't copied. It is brought up to date, and shared.
        if (user is not HttpUser known) return new() { state = Stranger, user = HttpUser.Create(user) };
        known.MetaData = HttpUser.Parse(known.metadata) ?? known.MetaData;
        return new() { state = Stranger, user = known };
    }
}

/// <summary>A user as the server answers it.</summary>
public class ServerUser : IUserRecord
{
    public string id = "";
    public string username = "";
    public string display_name = "";
    public string avatar_url = "";
    public string lang_tag = "";
    public string location = "";
    public string timezone = "";

    /// <summary>A <see cref="UserMetaData"/> as JSON.</summary>
    public string metadata = "{}";

    public bool online;
    public int edge_count;
    public string create_time = "";
    public string update_time = "";

    [JsonIgnore] public string AvatarUrl => avatar_url;
    [JsonIgnore] public string CreateTime => create_time;
    [JsonIgnore] public string DisplayName => display_name;
    [JsonIgnore] public int EdgeCount => edge_count;
    [JsonIgnore] public string Id => id;
    [JsonIgnore] public string LangTag => lang_tag;
    [JsonIgnore] public string Location => location;
    [JsonIgnore] public string Metadata => metadata;
    [JsonIgnore] public bool Online => online;
    [JsonIgnore] public string Timezone => timezone;
    [JsonIgnore] public string UpdateTime => update_time;
    [JsonIgnore] public string Username => username;
}

/// <summary>A relation to another user, as the server answers it.</summary>
public class ServerFriend : IFriendRecord
{
    public int state;
    public string update_time = "";
    public ServerUser user = new();

    [JsonIgnore] public int State => state;
    [JsonIgnore] public string UpdateTime => update_time;
    [JsonIgnore] public IUserRecord User => user;
}

/// <summary>The player's own account, as the server answers it.</summary>
public class ServerAccount
{
    public ServerUser user = new();
}
