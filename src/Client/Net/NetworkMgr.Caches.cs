namespace Toybox.Client;

/// <summary>The client's copies of the player's state. Screens only read them; requests and notifications update them.</summary>
public sealed partial class NetworkMgr
{
    // What is null hasn't been loaded yet. A list and its dictionary hold the same records.

    /// <summary>The player's heroes. The dictionary is by uid.</summary>
    public List<HttpRoleInfo>? m_httpRoleInfo;
    public Dictionary<string, HttpRoleInfo>? m_httpRoleInfoDic;
    public List<HttpItemInfo> m_httpItemInfo = [];
    public Dictionary<int, HttpItemInfo> m_httpItemInfoDic = [];
    public List<HttpEquipInfo>? m_httpEquipInfo;

    /// <summary>Gear by its id. Stacks of equal pieces have none, so they are stored by the id of their row in the table.</summary>
    public Dictionary<string, HttpEquipInfo>? m_httpEquipInfoDic;

    public List<HttpRuneInfo>? m_httpRuneInfo;
    public Dictionary<string, HttpRuneInfo>? m_httpRuneInfoDic;

    /// <summary>The resonance (共鸣), which gives weak heroes the level of the strongest.</summary>
    public HttpSyncInfo? m_syncInfo;

    /// <summary>The slots for heroes in resonance, and how many of them are unlocked and taken.</summary>
    public List<HttpSyncCell>? m_syncCells;
    public int m_unlockCellCount, m_syncHeroCount;

    public List<HttpAvatarInfo>? m_httpAvatarInfo;
    public List<HttpBeastInfo>? m_httpBeastInfo;
    public HttpGrowRoadInfo? m_httpGrowRoadInfo;

    /// <summary>By summon pool.</summary>
    public Dictionary<int, HttpSummonInfo> m_httpSummonInfoDic = [];

    /// <summary>The rewards of the last request.</summary>
    public List<HttpResultItem>? m_HttpResultItems;

    /// <summary>The idle rewards that are waiting, with the player's stage in the story.</summary>
    public HttpAfkReward? m_HttpAfkCheck;

    /// <summary>The idle rewards that were claimed last, in the normal way and with a quick claim.</summary>
    public HttpAfkReward? m_HttpAfkReward;
    public HttpQuickReward? m_HttpQuickReward;

    /// <summary>The line-up of each battle mode.</summary>
    public Dictionary<E_BATTLE_STAGE, HttpFormationData>? m_HttpFormationData;

    /// <summary>Whether a stage was won, and the map hasn't shown the next one yet. The map resets it.</summary>
    public bool enterNewStage;

    /// <summary>The rewards of the last stage that was won.</summary>
    public List<HttpResultItem>? m_HttpStageReward;

    /// <summary>The check-in calendars: the monthly one, and the one for a new player's first seven days.</summary>
    public HttpDailyGiftInfo? m_httpDailyGiftInfo, m_httpNewbeeSevenInfo;

    /// <summary>The free gold (收租, rent).</summary>
    public List<HttpRentInfo>? m_httpRentInfos;
    public HttpHeroLimit? m_httpHeroLimit;

    // What the calculation of a hero's stats needs to know about the player.
    int? IPlayerState.StageId => m_HttpAfkCheck?.stageId;
    HttpSyncInfo? IPlayerState.Sync => m_syncInfo;
    IReadOnlyList<HttpBeastInfo>? IPlayerState.Beasts => m_httpBeastInfo;
    HttpGrowRoadInfo? IPlayerState.GrowRoad => m_httpGrowRoadInfo;
    HttpRoleInfo? IPlayerState.Role(string uid) => m_httpRoleInfoDic?.GetValueOrDefault(uid);
    HttpEquipInfo? IPlayerState.Equip(string uid) => m_httpEquipInfoDic?.GetValueOrDefault(uid);
    HttpRuneInfo? IPlayerState.Rune(string uid) => m_httpRuneInfoDic?.GetValueOrDefault(uid);
}
