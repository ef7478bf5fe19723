namespace Toybox.Config;

// Dispatch

/// <summary>A dispatch task (探索任务): heroes are away for some hours and bring a reward.</summary>
public class SearchTaskInfo
{
    public string id = "";
    /// <summary>Heroes were sent on the task.</summary>
    public bool received;
    /// <summary>The quality again. Only "id" identifies the task.</summary>
    public int taskId;
    public int quality;
    public string name = "";
    /// <summary>The price in exploration points.</summary>
    public int cost;

    /// <summary>Conditions: each needs at least one matching hero in the party; 0 means no condition.</summary>
    public int star, camp, job;

    /// <summary>Hours.</summary>
    public int time;

    /// <summary>The heroes are back.</summary>
    public bool finished;
    [StoredTime] public long finishTime;

    /// <summary>Type, id and count, joined by colons.</summary>
    public string reward = "";

    /// <summary>Nothing reads it.</summary>
    public bool rewarded;
    /// <summary>The uids of the heroes who were sent.</summary>
    public string[]? heros;
}

/// <summary>The dispatch tasks on which no heroes were sent yet, and how often he can still get new ones for free.</summary>
public class SearchRefreshInfo
{
    public int freeRefreshCount;
    public List<SearchTaskInfo> tasks = [];
}

/// <summary>The heroes who are away on dispatch tasks.</summary>
public class SearchReadyHeroInfo
{
    public int freeRefreshCount;

    /// <summary>Uids of the heroes that are away.</summary>
    public string[] tasks = [];
}

// Phantom realms

/// <summary>The player's progress in one stage of a phantom realm (虚空幻境).</summary>
public class HttpPhantomInfo
{
    public int stageId;
    public int lv;
    /// <summary>The stage before this one is passed, so the player may fight here.</summary>
    public bool preStagePassed;
    /// <summary>A <see cref="PhantomStageType"/>.</summary>
    public int type;
    /// <summary>The last wave that was won.</summary>
    public int maxWave;
    public bool passed;
    public bool reward6Received, reward9Received, reward12Received;
    public List<HttpResultItem>? rewards;

    public bool IsReceived(int wave) => wave switch { 6 => reward6Received, 9 => reward9Received, _ => reward12Received };

    public void Receive(int wave) => _ = wave switch { 6 => reward6Received = true, 9 => reward9Received = true, _ => reward12Received = true };

    /// <summary>Whether the chest of this wave can be claimed.</summary>
    public bool IsDue(int wave) => maxWave >= wave && !IsReceived(wave);

    public bool HasChestDue() => PhantomInfo.ChestWaves.Any(IsDue);
}

/// <summary>The request for all calls of the phantom realms; each call uses only some members.</summary>
public sealed class PhantomTypes
{
    /// <summary>The realms, as numbers of <see cref="PhantomStageType"/>; null for all.</summary>
    public List<int>? types;
    public int stageId;
    public int wave;
    /// <summary>The chests to open, by the wave after which each of them stands.</summary>
    public List<int>? waves;
    public int leaderboardId;
}

/// <summary>The result of a fight for a tower floor or an instance stage.</summary>
public sealed record StageReport(int stageId, bool success);

// Tower

/// <summary>The player's progress in the tower: the highest floor won, and the one to fight next.</summary>
public class HttpTowerStatus
{
    public string uid = "";
    // A "stage id" is a row of the table "tower", and "lv" the floor's number as players see it.
    public int topPassStageId;
    public int topPassLv;
    public int curStageId;
    public int curLv;
    /// <summary>Nothing reads it.</summary>
    public bool allowJump;
}

/// <summary>The result of a fight in the tower. The name is misspelt.</summary>
public class HttpTownerFright
{
    public HttpTowerStatus myStatus = new();
    public List<HttpResultItem> rewards = [];
}

// World bosses. Times are milliseconds on the server's clock.

/// <summary>The result of a fight against a world boss, and the present state of all bosses.</summary>
public class HttpBossResp
{
    public bool bossKiller;

    /// <summary>The player's full damage in this fight, even if the boss had less health left.</summary>
    public int damage;

    public BossPlayerInfo playerInfo = new();
    public HttpBoss[] boss = [];
    public List<HttpResultItem> rewards = [];
}

/// <summary>How many fights the player has left today, and when the next one comes back.</summary>
public class BossPlayerInfo
{
    public int challengeCount;
    public long challengeRecoveryAt;
}

/// <summary>The result of buying a fight: how many are left, and the price of the next one.</summary>
public class BuyCallBack
{
    public int challengeCount;
    public int challengePrice;
}

/// <summary>A world boss, and the player's rank for the damage to it.</summary>
public class HttpBoss
{
    public HttpBossInfo bossInfo = new();
    public HttpBossRank rankInfo = new();
}

public class HttpBossInfo
{
    public int id;
    public string name = "";
    public bool active;
    public bool alive;
    public long reviveAt;
    public int lv;
    public int hp;
    public int curHp;
    public long startTime;
    public long endTime;
    public HttpFormationString formation = new();
}

/// <summary>Ranks are -1 while there is none.</summary>
public class HttpBossRank
{
    /// <summary>The honour points of the last fight, and of all fights against this boss.</summary>
    public int score;
    public int totalScore;
    public int scoreRank = -1;
    public int maxDamage;
    public int maxDamageRank = -1;
}

// Material instances

/// <summary>A stage of a material instance (秘境试炼). The two flags are 0 or 1.</summary>
public class StuffInstanceInfo
{
    public int id;
    public int unlocked;
    public int passed;
}

/// <summary>All stages of one kind of material instance, and how many free fights are left today.</summary>
public class StuffInstanceTypeInfo
{
    public int freeChallengeCount;
    public int totalFreeChallengeCount;
    public int type;
    public List<StuffInstanceInfo> stage = [];
    public List<HttpResultItem> rewards = [];
}
