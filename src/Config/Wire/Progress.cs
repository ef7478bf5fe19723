using System.Text.Json.Serialization;

namespace Toybox.Config;

public class HttpSyncInfo
{
    public int sync_lv;
    public int sync_rank;
    public int sync_super;

    /// <summary>The uids of the five heroes that determine the resonance level.</summary>
    public string top_hero_1 = "", top_hero_2 = "", top_hero_3 = "", top_hero_4 = "", top_hero_5 = "";
}

public class HttpSyncCell
{
    public string id = "";
    public string user_id = "";
    public int pos;
    public int lock_state;
    [StoredTime(StartsCooldown = true)] public long last_remove;
    public string sync_hero_id = "";
}

public class HttpAvatarInfo
{
    public int avatarId;
    public int unlock;
}

public class HttpBeastInfo
{
    public int beast_id;
    public string user_id = "";

    /// <summary>0 while it is locked.</summary>
    public int level;

    public List<HttpTaskInfo> Tasks = [];
}

public class HttpGrowRoadInfo
{
    public string user_id = "";
    public int rank_id;

    /// <summary>The client gets a time in seconds. The server stores a day number, which doesn't depend on the time zone.</summary>
    [StoredTime] public int last_claim_daily;
    public List<HttpTaskInfo> Tasks = [];
}

/// <summary>State of a check-in calendar, the monthly one and the newcomer's alike.</summary>
public class HttpDailyGiftInfo
{
    public int day;
    public int taskId;
    public bool isChecked;
    public bool couldCheckin;
}

public class HttpRentInfo
{
    public int type;
    public int max;
    public int left;
}

public class HttpHeroLimit
{
    public int extendCost;
    public int playerMax;
    public int systemMax;
}

public class HttpSummonInfo
{
    public string? uid;
    public string? sceneName;
    public int sceneId;
    public long lastFreeDrawTime;
    public int freeDrawCountDown;
    public int freeDraw;
    public int noSurpriseCount;

    /// <summary>Seconds of real time since the game's start, when the record arrived.</summary>
    [JsonIgnore] public float infoTime;
}

public class HttpCache
{
    /// <summary>Seconds of real time since the game's start, when the record arrived.</summary>
    [JsonIgnore] public float receiveTime;
}

public class HttpAfkReward : HttpCache
{
    public int duration;
    public int stageId;

    /// <summary>The last stage of the story is won: nothing comes after <see cref="stageId"/>.</summary>
    public bool finished;

    public int maxHangOnTime;
    public int quickWithdrawCount;
    public int quickWithdrawMaxCount;

    /// <summary>The price of each quick claim of a day, in their order; 0 is free.</summary>
    public int[] quickWithdrawCostItemCount = [];

    public HttpResultItem[] rewards = [];
}

public class HttpQuickReward : HttpCache
{
    public int quickWithdrawCount;
    public int quickWithdrawMaxCount;
    public HttpResultItem[] rewards = [];
}

public class BattleFinishInfos
{
    public int stageId;
    public bool success;
}

/// <summary>The line-up of one battle mode. <see cref="formationId"/> counts the layouts from 1.</summary>
public class HttpFormationData
{
    public int battlefieldId;
    public int formationId;
    public string[] heros = [];
    public string[] helpers = [];
}

public class HttpFormationData2
{
    public int[] battlefieldIds = [];
    public int formationId;
    public string[] heros = [];
}

public class HttpFormationString
{
    public string formationConfig = "";
}
