using System.Text.Json.Serialization;

namespace Toybox.Config;

/// <summary>The player's resonance (共鸣): heroes in its slots share a level.</summary>
public class HttpSyncInfo
{
    public int sync_lv;
    /// <summary>Nothing reads it.</summary>
    public int sync_rank;

    /// <summary>1: the player has super resonance, in which the level is upgraded directly.</summary>
    public int sync_super;

    /// <summary>The uids of the five heroes that determine the resonance level.</summary>
    public string top_hero_1 = "", top_hero_2 = "", top_hero_3 = "", top_hero_4 = "", top_hero_5 = "";
}

/// <summary>A resonance slot.</summary>
public class HttpSyncCell
{
    public string id = "";
    public string user_id = "";
    public int pos;
    /// <summary>0: locked, 1: open.</summary>
    public int lock_state;
    /// <summary>When a hero was last taken out of the slot, in seconds since 1970.</summary>
    [StoredTime(StartsCooldown = true)] public long last_remove;
    public string sync_hero_id = "";
}

/// <summary>An avatar, and whether the player may use it (1).</summary>
public class HttpAvatarInfo
{
    public int avatarId;
    public int unlock;
}

/// <summary>A divine beast (神兽) of the player.</summary>
public class HttpBeastInfo
{
    public int beast_id;
    public string user_id = "";

    /// <summary>0 while it is locked.</summary>
    public int level;

    public List<HttpTaskInfo> Tasks = [];
}

/// <summary>The player's rank on the growth road (成长之路), and its tasks.</summary>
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
    /// <summary>The day of the calendar that can be claimed today, from 1; the last claimed one if there is nothing to claim.</summary>
    public int day;
    /// <summary>The row of "task" with that day's reward.</summary>
    public int taskId;
    /// <summary>There is nothing to claim today. The other flag says the opposite.</summary>
    public bool isChecked;
    public bool couldCheckin;
}

/// <summary>How often the player can still collect one kind of rent today.</summary>
public class HttpRentInfo
{
    /// <summary>The size of the rent, from 1 to 3.</summary>
    public int type;
    public int max;
    public int left;
}

/// <summary>How many heroes the player can have now, how many at most, and the price of more room.</summary>
public class HttpHeroLimit
{
    public int extendCost;
    public int playerMax;
    public int systemMax;
}

/// <summary>A summoning pool, as the player sees it.</summary>
public class HttpSummonInfo
{
    public string? uid;
    /// <summary>The name and the id of the pool, a row of "draw".</summary>
    public string? sceneName;
    public int sceneId;
    /// <summary>In milliseconds since 1970.</summary>
    public long lastFreeDrawTime;
    /// <summary>Seconds until the next free summon.</summary>
    public int freeDrawCountDown;
    /// <summary>1 if the pool has free summons at all.</summary>
    public int freeDraw;
    /// <summary>Summons since the last guaranteed hero.</summary>
    public int noSurpriseCount;

    /// <summary>Seconds of real time since the game's start, when the record arrived.</summary>
    [JsonIgnore] public float infoTime;
}

/// <summary>A record that is used for a while after it arrived.</summary>
public class HttpCache
{
    /// <summary>Seconds of real time since the game's start, when the record arrived.</summary>
    [JsonIgnore] public float receiveTime;
}

/// <summary>The idle income (挂机收益) since the last claim.</summary>
public class HttpAfkReward : HttpCache
{
    /// <summary>Seconds since the last claim.</summary>
    public int duration;
    public int stageId;

    /// <summary>The last stage of the story is won: nothing comes after <see cref="stageId"/>.</summary>
    public bool finished;

    /// <summary>The number of seconds for which income can gather.</summary>
    public int maxHangOnTime;
    /// <summary>How often the player has used the quick claim today.</summary>
    public int quickWithdrawCount;
    public int quickWithdrawMaxCount;

    /// <summary>The price of each quick claim of a day, in their order; 0 is free.</summary>
    public int[] quickWithdrawCostItemCount = [];

    public HttpResultItem[] rewards = [];
}

/// <summary>The result of a quick claim, which gives some hours of idle income at once.</summary>
public class HttpQuickReward : HttpCache
{
    public int quickWithdrawCount;
    public int quickWithdrawMaxCount;
    public HttpResultItem[] rewards = [];
}

/// <summary>The result of a story fight.</summary>
public class BattleFinishInfos
{
    public int stageId;
    public bool success;
}

/// <summary>
/// The line-up of one battle mode. <see cref="formationId"/> counts the layouts from 1, unlike the one in <see cref="FormationInfo"/>.
/// </summary>
public class HttpFormationData
{
    /// <summary>An <see cref="E_BATTLE_STAGE"/>.</summary>
    public int battlefieldId;
    public int formationId;
    /// <summary>The heroes' uids by seat; empty text for a free seat.</summary>
    public string[] heros = [];
    /// <summary>Has no effect; it is only copied.</summary>
    public string[] helpers = [];
}

/// <summary>A request to store one line-up for several battle modes.</summary>
public class HttpFormationData2
{
    public int[] battlefieldIds = [];
    public int formationId;
    public string[] heros = [];
}

/// <summary>A line-up of enemies, as <see cref="LineUp"/> describes it.</summary>
public class HttpFormationString
{
    public string formationConfig = "";
}
