namespace Toybox.Config;

/// <summary>Table "map": the stages of the story.</summary>
public sealed class MapCfg : ConfigData
{
    [Range(1)] public int chapter;
    /// <summary>Stage number as players see it.</summary>
    public string num = "";
    public string name = "";
    /// <summary>Above 1: the stage opens its preview before the fight.</summary>
    [Range(0)] public int sort;
    /// <summary>Player level needed.</summary>
    [Range(0)] public int lv_limit;
    /// <summary>Combat power that the stage is made for.</summary>
    [Range(0)] public int needpower;
    /// <summary>Box for the first victory.</summary>
    [RefersTo("rewardbox", Required = true)] public int reward;
    // The idle income per minute: player experience, hero experience, gold and level stones.
    [Range(0)] public int reward_playerexp, reward_heroexp, reward_coin, reward_travel;
    /// <summary>The box whose random entries can drop during idle time.</summary>
    [RefersTo("rewardbox", Required = true)] public int reward_box;
    [Asset("scene", Required = true)] public string scence = "";
    [Cell(LineUp.Wave, Required = true)] public string enemy_info = "";
    /// <summary>1 marks a stage with a grand prize.</summary>
    [Range(0, 1)] public int isGrandPrize;
}

/// <summary>How line-up cells are written: waves of line-up row, skill groups, levels and difficulties.</summary>
public static class LineUp
{
    /// <summary>The cell patterns for one wave and for several.</summary>
    public const string Wave = "<enemy>|<enemyskill.groupId?>:…|<enemyproperties>:…|<enemydifficulty>:…", Waves = Wave + "$…";
}

/// <summary>Table "enemy": the enemies and their positions.</summary>
public sealed class EnemyCfg : ConfigData
{
    /// <summary>Seat layout 0 to 5.</summary>
    [Range(0, 5)] public int formation;
    /// <summary>Hero rows of the five seats; 0 is an empty one.</summary>
    [RefersTo("RoleProperties", ":", Required = true)] public string heroid = "";
    /// <summary>Seat of the boss, counted from 1; 0 for none.</summary>
    [Range(0, 5)] public int bossIndex;
}

/// <summary>Table "enemyproperties": stats of an enemy by its level (the id) and job.</summary>
public sealed class EnemyPropCfg : ConfigData
{
    // One line for each RoleType.
    [Range(1)] public int hp_1, atk_1, def_1, spd_1;
    [Range(1)] public int hp_2, atk_2, def_2, spd_2;
    [Range(1)] public int hp_3, atk_3, def_3, spd_3;
    [Range(1)] public int hp_4, atk_4, def_4, spd_4;
}

/// <summary>Table "enemydifficulty": factors on an enemy's stats; 1 changes nothing.</summary>
public sealed class EnemyDifficultCfg : ConfigData
{
    [Range(0.01)] public float hpPc, atkPc, defPc, spdPc;
}

/// <summary>Table "enemyskill": skills that enemies have besides those of their hero row.</summary>
public sealed class EnemySkillsCfg : ConfigGroupData
{
    /// <summary>The job it is for; 0 for any.</summary>
    [Range(0, 4), Words(typeof(RoleType))] public int typeId;
    [RefersTo("RoleSkillInfo", ";")] public string skills = "";
    /// <summary>More rows of this table whose skills are added.</summary>
    [RefersTo("enemyskill", ";")] public string skillgroups = "";
}

/// <summary>Table "worldboss".</summary>
public sealed class BossInfo : ConfigData
{
    public string name = "", des = "";
    /// <summary>The times of day at which it appears, on the server's clock: hh:mm, joined by "|".</summary>
    public string starttime = "";
    /// <summary>Fights a day.</summary>
    [Range(1)] public int times;
    /// <summary>How many seconds the boss stays, and how many seconds after its death it comes back.</summary>
    [Range(0)] public int cd, revive_cd;
    /// <summary>
    /// The health, shared by all players. The maximum is 16 million because fights use floats, which lose single points above that.
    /// </summary>
    [Range(1, 16_000_000)] public int hp;
    /// <summary>The damage in one fight that earns the whole reward.</summary>
    [Range(1)] public int full_damage;
    [Asset("scene", Required = true)] public string scene = "";
    /// <summary>A number that the server reports, but no screen shows.</summary>
    public string lv = "";
    [Cell(LineUp.Wave, Required = true)] public string enemy_info = "";
    /// <summary>For the damage, and for the player who kills the boss.</summary>
    [Cell("reward|…")] public string reward = "", killer_reward = "";
    [Asset("image"), Asset("image", "*_name")] public string pic = "";
    [RefersTo("RoleProperties", Required = true)] public int boss_id;
}

/// <summary>Table "EarthInfo": how the globe is turned to show the city of a chapter.</summary>
public sealed class EarthInfo
{
    [Range(1)] public int node;
    /// <summary>Euler angles in degrees.</summary>
    public Vector3 rotation;

    // Within these limits, players can turn the globe by hand, too.
    [Range(0, 50)] public float X { set => rotation.X = value; }
    [Range(0, 0)] public float Y { set => rotation.Y = value; }
    [Range(-30, 30)] public float Z { set => rotation.Z = value; }
}
