using System.Text.Json;
using System.Text.Json.Serialization;

namespace Toybox.Config;

/// <summary>The reply to every call. 200 means success; otherwise <c>msg</c> is the reason.</summary>
public class httpRes
{
    public const int Ok = 200;

    public int code;
    public string msg = "";
    public JsonElement? data;

    /// <summary>The client had already received newer notices when this reply arrived.</summary>
    [JsonIgnore] public bool isOutdated;
}

/// <summary>The same with a typed payload.</summary>
public class RPCInfo<T>
{
    public int code;
    public string msg = "";
    public T? data;
}

/// <summary>The kinds of notices that the server sends without being asked. It doesn't use all of them.</summary>
public enum E_SOCKET_NOTIFICATION
{
    NOTIFICATION_CODE_Kick = -7,
    NOTIFICATION_CODE_FriendOnline = -6,
    NOTIFICATION_CODE_GroupRequest = -5,
    NOTIFICATION_CODE_GroupApplySuccess = -4,
    NOTIFICATION_CODE_FriendApplySuccess = -3,
    NOTIFICATION_CODE_FriendRequest = -2,
    NOTIFICATION_CODE_OfflineMessage = -1,
    NOTIFICATION_CODE_Reserved = 0,
    NOTIFICATION_CODE_SYSTEM_MSG = 1001,
    NOTIFICATION_CODE_ACCOUNT_UPDATE = 1002,
    NOTIFICATION_CODE_NEW_MAIL = 1003,
    NOTIFICATION_CODE_REWARD = 1004,
    NOTIFICATION_CODE_WALLET_CHANGE = 1101,
    NOTIFICATION_CODE_ITEM_CHANGE = 1102,
    NOTIFICATION_CODE_EXPERIENCE_CHANGE = 1103,
    NOTIFICATION_CODE_LEVEL_CHANGE = 1104,
    NOTIFICATION_CODE_CE_CHANGE = 1105, // combat power
    NOTIFICATION_CODE_HERO_CREATE = 1201,
    NOTIFICATION_CODE_HERO_EXP_CHANGE = 1202,
    NOTIFICATION_CODE_HERO_LEVEL_CHANGE = 1203, // sent for any change of a hero
    NOTIFICATION_CODE_HERO_EQUIPMENT_CHANGE = 1204,
    NOTIFICATION_CODE_HERO_EQUIPMENT_CREATE = 1205,
    NOTIFICATION_CODE_HERO_REMOVED = 1206,
    NOTIFICATION_CODE_HERO_EQUIPMENT_PROP_CHANGED = 1207, // never sent; the client treats it like HERO_EQUIPMENT_CHANGE
    NOTIFICATION_CODE_HERO_EQUIPMENT_REMOVED = 1208,
    NOTIFICATION_CODE_HERO_RUNE_CREATED = 1209,
    NOTIFICATION_CODE_HERO_RUNE_REMOVE = 1210,
    NOTIFICATION_CODE_HERO_RUNE_CHANGED = 1211,
    NOTIFICATION_CODE_HERO_PROP_CHANGE = 1212,
    NOTIFICATION_CODE_SYNC_CHANGE = 1213,
    NOTIFICATION_CODE_FORMATION_UPDATE = 1301,
    // Of the codes about tasks, the server sends those with PROGRESS. The client treats those with UPDATE alike.
    NOTIFICATION_CODE_TASK_PROGRESS = 1401,
    NOTIFICATION_CODE_TASK_DAILY_ACTIVE_PROGRESS = 1402,
    NOTIFICATION_CODE_TASK_WEEKLY_ACTIVE_PROGRESS = 1403,
    NOTIFICATION_CODE_TASK_UPDATE = 1404,
    NOTIFICATION_CODE_TASK_DAILY_ACTIVE_UPDATE = 1405,
    NOTIFICATION_CODE_TASK_WEEKLY_ACTIVE_UPDATE = 1406,
    NOTIFICATION_CODE_FRIEND_COIN = 1501,
}
