namespace Toybox.Client;

/// <summary>The client's copies of the player's state. Screens only read them; requests and notifications update them.</summary>
public sealed partial class NetworkMgr
{
    // A list and its dictionary hold the same records.
    public List<HttpRoleInfo>? m_httpRoleInfo;
    public Dictionary<string, HttpRoleInfo>? m_httpRoleInfoDic;
    public List<HttpItemInfo> m_httpItemInfo = [];
    public Dictionary<int, HttpItemInfo> m_httpItemInfoDic = [];
    public List<HttpEquipInfo>? m_httpEquipInfo;

    /// <summary>By id. Stacks have none, so they are stored by their row id.</summary>
    public Dictionary<string, HttpEquipInfo>? m_httpEquipInfoDic;

    public List<HttpRuneInfo>? m_httpRuneInfo;
    public Dictionary<string, HttpRuneInfo>? m_httpRuneInfoDic;

    public HttpSyncInfo? m_syncInfo;
    public List<HttpSyncCell>? m_syncCells;
    public int m_unlockCellCount, m_syncHeroCount;
    public List<HttpAvatarInfo>? m_httpAvatarInfo;
    public List<HttpBeastInfo>? m_httpBeastInfo;
    public HttpGrowRoadInfo? m_httpGrowRoadInfo;
    public Dictionary<int, HttpSummonInfo> m_httpSummonInfoDic = [];

    /// <summary>The rewards of the last request.</summary>
    public List<HttpResultItem>? m_HttpResultItems;

    public HttpAfkReward? m_HttpAfkCheck, m_HttpAfkReward;
    public HttpQuickReward? m_HttpQuickReward;

    public Dictionary<E_BATTLE_STAGE, HttpFormationData>? m_HttpFormationData;

    /// <summary>A stage was won, and the map hasn't shown the next one yet. The map resets it.</summary>
    public bool enterNewStage;

    public List<HttpResultItem>? m_HttpStageReward;
    public HttpDailyGiftInfo? m_httpDailyGiftInfo, m_httpNewbeeSevenInfo;
    public List<HttpRentInfo>? m_httpRentInfos;
    public HttpHeroLimit? m_httpHeroLimit;

    int? IPlayerState.StageId => m_HttpAfkCheck?.stageId;
    HttpSyncInfo? IPlayerState.Sync => m_syncInfo;
    IReadOnlyList<HttpBeastInfo>? IPlayerState.Beasts => m_httpBeastInfo;
    HttpGrowRoadInfo? IPlayerState.GrowRoad => m_httpGrowRoadInfo;
    HttpRoleInfo? IPlayerState.Role(string uid) => m_httpRoleInfoDic?.GetValueOrDefault(uid);
    HttpEquipInfo? IPlayerState.Equip(string uid) => m_httpEquipInfoDic?.GetValueOrDefault(uid);
    HttpRuneInfo? IPlayerState.Rune(string uid) => m_httpRuneInfoDic?.GetValueOrDefault(uid);
}
