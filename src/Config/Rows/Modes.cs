namespace Toybox.Config;

/// <summary>
/// The modes in which fights take place. Line-ups are stored under the same numbers. PVP is the arena, Stuff the material instances.
/// </summary>
public enum E_BATTLE_STAGE
{
    None = 0, Story = 1, PVP = 2, Stuff = 3, Tower = 4, Boss = 5,
    /// <summary>The line-up that defends in the arena.</summary>
    PVP_D = 6,
    Formation = 7, Explore = 8, Phantom = 9,
    /// <summary>Only used for storing line-ups.</summary>
    Phantom_Camp1 = 10, Phantom_Camp2 = 11, Phantom_Camp3 = 12, Phantom_Camp4 = 13,
}

/// <summary>Table "tower": its floors.</summary>
public sealed class TowerInfo : ConfigData
{
    /// <summary>Nothing reads it.</summary>
    public int type;
    /// <summary>Floor number; every fifth is an elite floor.</summary>
    [Range(1, 999)] public int lv;
    /// <summary>The recommended combat power.</summary>
    [Range(0)] public int power;
    [RefersTo("rewardbox", Required = true)] public int reward;
    [Asset("scene")] public string scence = "";
    [Cell(LineUp.Waves, Required = true)] public string enemy_id = "";
}

/// <summary>The four material instances. The members are ids that also appear in analytics; their rewards are in the table "zone".</summary>
public enum StuffType { Coin = 1, Hero = 2, Equip = 3, Runes = 4 }

/// <summary>Table "zone": the material instances.</summary>
public sealed class StuffInfo
{
    public int id;
    public StuffType Type;
    [Range(1)] public int lv;
    /// <summary>The recommended combat power. It isn't a limit.</summary>
    [Range(0)] public int power_limit;
    [RefersTo("rewardbox", Required = true)] public int reward;
    [Asset("scene", Required = true)] public string scence = "";
    [Cell(LineUp.Waves, Required = true)] public string enemy_info = "";

    [Range(1, 4), Words(typeof(StuffType))] public int type { set => Type = (StuffType)value; }
}

/// <summary>The phantom realms: 虚空幻境, 仙宫, 魔殿, 武宗 and 隐门.</summary>
public enum PhantomStageType { vacant = 0, asgard = 1, devil = 2, warrior = 3, hermit = 4 }

/// <summary>Table "challenge": the phantom realms, twelve waves a stage.</summary>
public sealed class PhantomInfo : ConfigData
{
    /// <summary>The waves of a stage, and how many are between two choices of a blessing.</summary>
    public const int Waves = 12, WavesPerChoice = 3;

    /// <summary>The waves after which the player can claim a chest.</summary>
    public static readonly IReadOnlyList<int> ChestWaves = [6, 9, 12];

    [Range(0, 4), Words(typeof(PhantomStageType))] public int type;
    [Range(1)] public int lv;
    [RefersTo("RoleProperties")] public int bossid;
    /// <summary>The recommended combat power.</summary>
    [Range(0)] public int power;
    [Cell(LineUp.Waves, Required = true)] public string enemy = "";
    [Cell("reward", Required = true)] public string reward_6 = "", reward_9 = "", reward_12 = "";
    /// <summary>The reward for winning all waves for the first time.</summary>
    [Cell("reward", Required = true)] public string time_reward = "";
    /// <summary>The buffs that can be offered as blessings, and the weight with which each is drawn.</summary>
    public List<int> buffList = [], buffPro = [];

    [RefersTo("GameBuffInfo", "|", Required = true)] public string bufflist { set => buffList = Numbers(value); }
    [Cell("int|…", Required = true)] public string buffpro { set => buffPro = Numbers(value); }

    /// <summary>The reward in the chest of one of the <see cref="ChestWaves"/>.</summary>
    public string ChestOf(int wave) => wave switch { 6 => reward_6, 9 => reward_9, _ => reward_12 };

    private static List<int> Numbers(string cell) => [.. cell.Split('|').Select(PubUtils.ToInt)];
}
