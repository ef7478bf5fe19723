namespace Toybox.Engine;

/// <summary>
/// Changes on the server; sent after replies and pushes. RES means the resources that upgrades cost, SYNC the resonance with its slots (CELL), DAILY and
/// NEWBEE the two check-ins, and AFK the idle income.
/// </summary>
public enum E_HttpEvent
{
    LOGIN_SUC = 0,
    REFRESH_RES = 1,
    REFRESH_NAME = 2,
    REFRESH_USERINFO = 3,
    REFRESH_ALL_ROLE = 4,
    REFRESH_ROLE_SINGLE = 5,
    REFRESH_ALL_ITEM = 6,
    REFRESH_ITEMS = 7,
    REFRESH_ALL_EQUIP = 8,
    REFRESH_EQUIP_SINGLE = 9,
    REFRESH_ALL_RUNE = 10,
    REFRESH_RUNE_SINGLE = 11,
    REFRESH_CHAT = 12,
    REFRESH_SYNCINFO = 13,
    REFRESH_SYNCCELL = 14,
    REFRESH_BEASTINFO = 15,
    REFRESH_GROWROAD = 16,
    REFRESH_DAILY = 17,
    REFRESH_NEWBEE = 18,
    REFRESH_RENT = 19,
    REFRESH_HERO_LIMIT = 20,
    REFRESH_TASK = 21,
    REFRESH_AFK = 22,
    SOCKET_WORLD_MSG = 23,
    SOCKET_CHAT_MSG = 24,
}

/// <summary>Events that screens send to each other.</summary>
public enum E_UIEvent
{
    Exchange_Rune = 0,
    InputEmoji = 1,
    TalkToUser = 2,
    CloseView = 3,
}
