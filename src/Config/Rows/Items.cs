namespace Toybox.Config;

/// <summary>
/// Kinds of items: currency, material, gift with some hours of idle income, gift with rewards, gift to choose from, shard of a certain hero,
/// shard of a random hero, mirror soul, talent book.
/// </summary>
public enum E_ItemType
{
    None = 0, 货币1 = 1, 材料2 = 2, 小时礼包3 = 3, 奖励礼包4 = 4, 自选礼包5 = 5, 指定英雄碎片6 = 6, 随机英雄碎片7 = 7, 镜魂8 = 8, 天赋书9 = 9,
}

/// <summary>Table "item".</summary>
public sealed class ItemCfg : ConfigData
{
    public string name = "未知道具";
    [Asset("image")] public string icon = "?";
    public string des = "未知道具";
    /// <summary>Quality frame.</summary>
    [Range(1, 6)] public int lv = 1;
    /// <summary>An <see cref="E_ItemType"/>.</summary>
    [Range(1, 9), Words(typeof(E_ItemType))] public int type = 1;
    /// <summary>
    /// By type: gifts and shards (3 to 7) the reward box, talent books (9) the row of "runeSkill", feeding material its
    /// experience, cards that stand for a hero their star.
    /// </summary>
    public int value1;
    /// <summary>For shards (types 6 and 7): how many make one hero. For cards that stand for a hero: their camp.</summary>
    public int value2;
    /// <summary>Features where it can be won.</summary>
    [RefersTo("system", "|")] public string source = "";
    /// <summary>The order in the bag; the lowest first.</summary>
    public int sort;
    [Range(0, 4), Words(typeof(RoleCamp))] public int camp;
    [Range(0, 15)] public int star;

    public E_ItemType itemType => (E_ItemType)type;
}

/// <summary>Table "equip": pieces of equipment.</summary>
public sealed class EquipCfg : ConfigData
{
    public string name = "";
    [Asset("image", Required = true)] public string icon = "";
    public string des = "";
    /// <summary>Grade, the row of "equipLv".</summary>
    [RefersTo("equipLv", Required = true)] public int lv;
    /// <summary>1 weapon (武器), 2 helmet (头盔), 3 armour (衣服), 4 shoes (鞋子).</summary>
    [Range(1, 4)] public int type;
    /// <summary>One to three main stats: stat:base:bonus per star.</summary>
    [Cell("<propertiesInfo>:int:num|…", Required = true)] public string baseProp = "";
    /// <summary>Nothing reads it.</summary>
    public string spProp = "";
    /// <summary>More stats from the fifth, tenth and fifteenth star on: stat:value.</summary>
    [Cell("<propertiesInfo>:int")] public string s5Prop = "", s10Prop = "", s15Prop = "";
    /// <summary>Above 0: a piece of an exclusive set, which is stronger on one hero.</summary>
    [Range(0)] public int suitBox;
    /// <summary>Factor for each rank on the first and the second main stat.</summary>
    [Cell("num|…", Required = true)] public string advanceAdd = "";
}

/// <summary>Table "equipLv": growth of a grade (the id).</summary>
public sealed class EquipLvCfg : ConfigData
{
    /// <summary>The experience that a piece gives as material.</summary>
    [Range(1)] public int eExp;
    // The copies and the gold that a rank costs, by the rank to reach. The entry for rank 0 is never used.
    [Cell("int:…")] public string needCount = "", needGold = "";
    // The highest star, and the stones for a remake, by the current rank.
    [Cell("int:…")] public string maxStar = "", needCoin = "";
    /// <summary>Experience from each star to the next.</summary>
    [Cell("int:…")] public string needExp = "";
    /// <summary>Gold for one point of experience.</summary>
    [Range(0)] public int expChange;
}

/// <summary>Table "runeInfo": six runes, the id is their quality.</summary>
public sealed class RuneInfoCfg : ConfigData
{
    public string name = "";
    [Asset("image", Required = true)] public string icon = "";
    [Cell("<item>:int")] public string mergeCost = "";
    // What each tempering costs. The first one adds a stat, the second and the third improve an ability.
    [Cell("<item>:int|…")] public string upgradeCost = "", upgradeStone = "";
    [Cell("<item>:int|…")] public string remakeCost = "";
    /// <summary>Reward boxes from which the rune's three stats are drawn.</summary>
    public int basePropPool1, basePropPool2, spPropPool;
    /// <summary>The abilities from which a new or remade rune gets its first and its second one.</summary>
    [RefersTo("runeSkill", "|")] public string baseAbilityPool1 = "", baseAbilityPool2 = "";
    /// <summary>Those from which tempering draws a better first and second one.</summary>
    [RefersTo("runeSkill", "|")] public string firstAbilityPool = "", secondAbilityPool = "";
}

/// <summary>Table "runeSkill": a rune ability or a hero's talent, at one level.</summary>
public sealed class RuneSkillCfg : ConfigData
{
    public string name = "", desc = "";
    [Range(1, 3)] public int lv;
    /// <summary>Nothing reads it.</summary>
    public int rare;
    /// <summary>Weight when it is drawn.</summary>
    [Range(0)] public int chance;
    [RefersTo("RoleSkillInfo", Required = true)] public int skillId;
    /// <summary>Talent book that it costs.</summary>
    [RefersTo("item")] public int itemId;
    /// <summary>The row of the next level.</summary>
    [RefersTo("runeSkill")] public int nextId;
    [Range(0)] public int combatValueBase;
    /// <summary>Nothing reads them.</summary>
    public string combatPropAdd = "";
    public float combatRatio;
}

/// <summary>Table "draw": the summoning pools: 1 normal, 2 high, 3 friend, 4 to 7 the camps.</summary>
public sealed class DrawCfg : ConfigData
{
    public string name = "";
    /// <summary>The ticket, and how many of them a summon costs: always one.</summary>
    [RefersTo("item", Required = true)] public int item;
    [Range(1, 1)] public int num;
    /// <summary>Seconds between free summons; 0 for none.</summary>
    [Range(0)] public int freecd;
    /// <summary>Only heroes of this camp; 0 for all.</summary>
    [Range(0, 4), Words(typeof(RoleCamp))] public int camp;
    /// <summary>A hero from luckbox is guaranteed after this many summons without one; 0 for never.</summary>
    [Range(0)] public int luckcount;
    /// <summary>Nothing reads it.</summary>
    [Range(0)] public int camp_luck;
    /// <summary>The reward boxes that it draws from.</summary>
    [RefersTo("rewardbox", Required = true)] public int box;
    [RefersTo("rewardbox")] public int luckbox;
}
