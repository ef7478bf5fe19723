namespace Toybox.Config;

/// <summary>Table "propertiesInfo": the stats, by <see cref="E_PropID"/>.</summary>
public sealed class PropInfoCfg : ConfigData
{
    public string name = "";
    [Asset("image", Required = true)] public string icon = "";
    /// <summary>1: shown with "%", and fights use a hundredth of the value.</summary>
    [Range(0, 1)] public int isPercent;
    public string desc = "";
    /// <summary>Nothing reads it.</summary>
    public int pLv;
    /// <summary>Combat power of one point.</summary>
    [Range(0)] public float combatRatio;
}

/// <summary>Table "hero_lv": the step from one hero level (the id) to the next.</summary>
public sealed class HeroLevelCfg : ConfigData
{
    /// <summary>The rank that a hero needs to go beyond this level.</summary>
    [Range(0, 6)] public int advance;
    /// <summary>Gold and hero experience.</summary>
    [Range(0)] public int coin, item1;
    /// <summary>Factor on damage and healing of the hero's skills.</summary>
    [Range(0.001)] public float skillpower;
}

/// <summary>Table "hero_advance": what it costs to reach a rank (the id).</summary>
public sealed class HeroAdvanceCfg : ConfigData
{
    /// <summary>Lowest level that needs this rank.</summary>
    [Range(1)] public int lv;
    /// <summary>Gold, hero experience and level stones.</summary>
    [Range(0)] public int coin, item1, item2;
}

/// <summary>Table "hero_star": the step from one star count (the id) to the next.</summary>
public sealed class HeroStarCfg : ConfigData
{
    /// <summary>Highest level with this star.</summary>
    [Range(1)] public int lv;
    /// <summary>Percent added at this star.</summary>
    [Range(0)] public float hp, atk, def, spd;
    /// <summary>kind*id*count: 1 same hero, 2 same camp, 3 any hero (id = their star), 4 item.</summary>
    [Cell("int*int*int|…")] public string costhero = "";
}

/// <summary>Table "awakeprop": the points of the awakening tree; the group is the camp.</summary>
public sealed class AwakePropCfg : ConfigGroupData
{
    [Range(1, 12)] public int pointID;
    /// <summary>Point that must be raised before this one; 0 for none.</summary>
    [Range(0, 12)] public int frontID;
    /// <summary>1: the point gives a skill instead of stats.</summary>
    [Range(0, 1)] public int isSkill;
    /// <summary>The stats that the point raises, their values at its first level, and what each further level adds.</summary>
    [RefersTo("propertiesInfo", ":")] public string propID = "";
    [Cell("int:…")] public string propBase = "";
    [Cell("num:…")] public string propGrow = "";
    // One entry for each level.
    [Cell("int|…", Required = true)] public string level = "", frontLevel = "", starLimit = "", syncLimit = "";
    /// <summary>kind*star*count; an empty entry costs no hero.</summary>
    [Cell("int*int*int/|…")] public string costHero = "";
    [Cell("<item>*int/|…")] public string costItem = "";
}

/// <summary>Table "syncLv": a resonance level (the id), the cost of the next one, and what super resonance adds.</summary>
public sealed class SyncLvCfg : ConfigData
{
    [Range(0)] public int coin, exp, stone;
    /// <summary>Percent on attack and health.</summary>
    [Range(0)] public float atkAdd, hpAdd;
}

/// <summary>Table "syncUnlock": what the next resonance slot costs, in diamonds or in resonance stones.</summary>
public sealed class SyncUnlockCfg : ConfigData
{
    /// <summary>The price in diamonds, and the one in resonance stones.</summary>
    [Range(1)] public int cost1, cost2;
}

/// <summary>Table "beast": the divine beasts.</summary>
public sealed class BeastCfg : ConfigData
{
    [RefersTo("RoleProperties", Required = true)] public int beastId;
    /// <summary>Tasks that must be done to win it.</summary>
    [RefersTo("task", ":")] public string taskID = "";
    /// <summary>The levels at which its skill improves. The first entry is 1 and has no effect.</summary>
    [Cell("int:…", Required = true)] public string skillLv = "";
}

/// <summary>Table "beast_lv": each level of a beast, the cost of the next one, and the bonus for every hero.</summary>
public sealed class BeastLvCfg : ConfigData
{
    // Each column exists for beasts 1 to 3. A level costs both an amount of coin and one of exp.
    [Cell("<item>:int", Required = true)] public string coin1 = "", coin2 = "", coin3 = "";
    [Cell("<item>:int", Required = true)] public string exp1 = "", exp2 = "", exp3 = "";
    [Range(0)] public float atkAdd1, atkAdd2, atkAdd3;
    [Range(0)] public float hpAdd1, hpAdd2, hpAdd3;

    public float getAtkAdd(int beast) => beast switch { 1 => atkAdd1, 2 => atkAdd2, 3 => atkAdd3, _ => 0 };
    public float getHpAdd(int beast) => beast switch { 1 => hpAdd1, 2 => hpAdd2, 3 => hpAdd3, _ => 0 };

    // Without a row, the price is unpayable, so that a missing beast never looks affordable.
    public int getCoinID(int beast) => Coin(beast) is { } cell ? UsefulStuff.toCfgInt(cell, 0, ':') : E_ITEM_EASY.gold;
    public int getCoinCount(int beast) => Coin(beast) is { } cell ? UsefulStuff.toCfgInt(cell, 1, ':') : int.MaxValue;
    public int getExpID(int beast) => Exp(beast) is { } cell ? UsefulStuff.toCfgInt(cell, 0, ':') : E_ITEM_EASY.gold;
    public int getExpCount(int beast) => Exp(beast) is { } cell ? UsefulStuff.toCfgInt(cell, 1, ':') : int.MaxValue;

    private string? Coin(int beast) => beast switch { 1 => coin1, 2 => coin2, 3 => coin3, _ => null };
    private string? Exp(int beast) => beast switch { 1 => exp1, 2 => exp2, 3 => exp3, _ => null };
}

/// <summary>Table "growReward": the ranks of the growth road.</summary>
public sealed class GrowRewardCfg : ConfigData
{
    public string growName = "";
    /// <summary>Badge 1 to 5.</summary>
    [Range(1, 5)] public int growLv;
    [Asset("image", Required = true)] public string growIcon = "";
    [RefersTo("task", ":", Required = true)] public string growTask = "";
    /// <summary>Points of the three tasks, 100 together.</summary>
    [Cell("int:int:int", Required = true)] public string growScore = "";
    /// <summary>Attack and health for all heroes of the player.</summary>
    [Range(0)] public int growAtk, growHp;
    [Cell("reward|…")] public string everydayReward = "";
    [Cell("reward", Required = true)] public string lifetimeReward = "";
}

/// <summary>Table "playerlevelup": the levels of the player himself.</summary>
public sealed class PlayerLevelCfg : ConfigData
{
    /// <summary>Experience that fills this level.</summary>
    [Range(1)] public int exp;
    /// <summary>Diamonds on reaching it.</summary>
    [Range(0)] public int reward;
}
