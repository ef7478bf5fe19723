namespace Toybox.Config;

/// <summary>
/// What tasks count. target_pre1 is the number to reach; target_pre2 narrows it down where that makes sense: a star, a
/// quality, a summoning pool.
/// </summary>
public enum E_TASK_TARGET
{
    None = 0,
    // The player's current state: the last stage won, the highest floor, the highest hero level, the number of heroes with at least
    // target_pre2 stars.
    PlayerLevel = 1, StoryStage = 2, TowerFloor = 3, CombatPower = 4, HeroCount = 5, HeroLevel = 6, HeroStar = 7, SyncLevel = 8, GrowRank = 9,
    // Things that the player does.
    LoginDays = 20, OnlineMinutes = 21, ActivityMedals = 22,
    WinStory = 30, ClaimIdle = 31, QuickIdle = 32, Rent = 33,
    Summon = 40,
    LevelUpHero = 50, AdvanceHero = 51, StarUpHero = 52, DismissHero = 53,
    FeedGear = 60, RankUpGear = 61, RemakeGear = 62, MergeRune = 63, TemperRune = 64, RemakeRune = 65,
    FightArena = 70, WinArena = 71, FightTower = 72, FightBoss = 73, FightZone = 74, FightPhantom = 75, ExpeditionNode = 76, Dispatch = 77,
    SendFriendCoin = 80, Chat = 81, Buy = 82, SpendGems = 83,
}

/// <summary>
/// Where a task appears: the column showui. Screen is the task screen, Newcomer the check-in of the first seven days, Calendar the monthly
/// one. The tasks of the divine beasts belong to the growth road's group.
/// </summary>
public static class TaskGroup
{
    public const int Screen = 1, Milestones = 2, GrowRoad = 4, Online = 5, Calendar = 6, Newcomer = 7, SummonRace = 8, UpStar = 9, SevenDays = 10;
}

/// <summary>Table "task", grouped by <see cref="TaskGroup"/>.</summary>
public sealed class TaskInfo : ConfigGroupData
{
    public string text = "";
    /// <summary>On the task screen: 1 every day, 2 every week, 3 once.</summary>
    public int type;
    /// <summary>Nothing reads them.</summary>
    public int unlock, unlock_pre;
    /// <summary>What the task counts.</summary>
    [Words(typeof(E_TASK_TARGET))] public int target;
    /// <summary>The count at which it is done.</summary>
    [Range(1)] public long target_pre1;
    public long target_pre2;
    public List<rewardItem>? Reward;
    /// <summary>Where the go button leads.</summary>
    [RefersTo("system"), Words(typeof(E_SYSTEM_TYPE))] public int function;
    /// <summary>The task whose reward must be claimed before this one appears.</summary>
    [RefersTo("task")] public int previous;

    [Range(1, 10)] public int showui { get => groupId; set => groupId = value; }

    [Cell("reward|…")] public string reward { set => Reward = rewardItem.Plain(value); }

    /// <summary>
    /// The feature that must be unlocked to work on the task. The go button usually opens it. Errands (Dispatch) can only be opened from the
    /// story's page, so for them, the button leads there.
    /// </summary>
    public E_SYSTEM_TYPE Feature => target == (int)E_TASK_TARGET.Dispatch ? E_SYSTEM_TYPE.Search : (E_SYSTEM_TYPE)function;

    public bool IsDaily => groupId == TaskGroup.Screen && type == 1;
    public bool IsWeekly => groupId == TaskGroup.Screen && type == 2;
}

/// <summary>Table "rankingList": what places of a race win; the group is the board.</summary>
public sealed class RankListReward : ConfigGroupData
{
    /// <summary>One place, or the first and the last of a range.</summary>
    public List<int> Ranking = [];
    /// <summary>Nothing reads it.</summary>
    public int condition;
    /// <summary>The minimum that this place needs: a number of summons (board 13) or a stage (board 14).</summary>
    public int parameter;
    public List<rewardItem>? Reward;

    [Range(1)] public int rankingListId { get => groupId; set => groupId = value; }
    [Cell("int|int?", Required = true)] public string ranking { set => Ranking = [.. value.Split('|').Select(PubUtils.ToInt)]; }
    [Cell("reward|…", Required = true)] public string reward { set => Reward = rewardItem.Plain(value); }

    public bool Covers(int place) => Ranking.Count is 1 or 2 && Ranking[0] <= place && place <= Ranking[^1];
}
