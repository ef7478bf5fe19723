namespace Toybox.Config;

/// <summary>The jobs: warrior, guard, supporter, mage.</summary>
public enum RoleType { 战士 = 1, 守卫 = 2, 辅助 = 3, 法师 = 4 }
/// <summary>The camps: immortals, demons, mortals, celebrities.</summary>
public enum RoleCamp { 神仙 = 1, 妖魔 = 2, 凡人 = 3, 名士 = 4 }
/// <summary>The rarity of heroes: common, fine, rare, epic, legendary, mythical, golden.</summary>
public enum RoleQuality { 普通 = 1, 优良 = 2, 稀有 = 3, 史诗 = 4, 传说 = 5, 神话 = 6, 黄金 = 7 }

/// <summary>Table "RoleProperties": heroes have ids above 10000, and all other fighters (enemies, bosses and beasts) lower ones.</summary>
public sealed class RoleProperties : ConfigData
{
    public string name = "";
    /// <summary>The portrait.</summary>
    [Asset("image", Required = true)] public string icon = "";
    [Asset("image", "*_draw", Required = true), Asset("image", "*_name")] public string pic = "";
    /// <summary>The hero's line when using the ultimate.</summary>
    public string fight_say = "";
    public RoleType Type;
    public RoleCamp Camp;
    [Asset("model", Required = true)] public string mod = "";
    /// <summary>The reveal after a summon.</summary>
    [Asset("reveal")] public string Timeline = "";
    public RoleQuality Quality;
    public string text = "";
    /// <summary>The stars of a new hero, and of an enemy up to level 100.</summary>
    [Range(1, 15)] public int star;
    /// <summary>By slot: basic attack, then up to four more. x+1 and x+2 are the upgrades of skill x.</summary>
    public int[] Skill = [];
    [Range(0)] public int hp, atk, def, speed;
    /// <summary>Added for each level.</summary>
    [Range(0)] public float hp_add, atk_add, def_add, speed_add;
    /// <summary>Factor on the growth for each advance rank; 1 changes nothing.</summary>
    [Range(0.01)] public float hp_advance, atk_advance, def_advance, speed_advance;
    /// <summary>In percent: the chance to hit, the chance of a critical hit, and its damage (150 is one and a half times the normal).</summary>
    public float hit, crt, crthurt_add;
    /// <summary>Tiers of the exclusive set: 1:stat:value, or 2:skill:0.</summary>
    [Cell("int:int:int")] public string suit_prop1 = "", suit_prop2 = "", suit_prop3 = "", suit_prop4 = "";
    /// <summary>The skill slot to use in each of the first rounds, counted from 0. After that the fighter chooses freely.</summary>
    public int[] SkillOrder = [];
    /// <summary>The scale of the model in a fight.</summary>
    [Range(0.1, 10)] public float fight_sale;
    /// <summary>The cry when using the ultimate. Only the part after the colon is read.</summary>
    [Cell("text:<sound>")] public string voice_skill = "";
    /// <summary>The model's own height, and the one that it gets on screens.</summary>
    [Range(0.01)] public float height_role, height_ui;
    /// <summary>The talents that suit this hero.</summary>
    [RefersTo("runeSkill", ":")] public string talent_help = "";
    /// <summary>The skills that the player can choose from for each of the two awakening skills.</summary>
    [RefersTo("RoleSkillInfo", ":")] public string awake_skill_1 = "", awake_skill_2 = "";

    /// <summary>Whether players can own this hero. All other rows are enemies and beasts.</summary>
    public bool IsHero => id > 10_000;

    [Range(1, 4), Words(typeof(RoleType))] public int type { set => Type = (RoleType)value; }
    [Range(1, 4), Words(typeof(RoleCamp))] public int camp { set => Camp = (RoleCamp)value; }
    [Range(1, 7), Words(typeof(RoleQuality))] public int quality { set => Quality = (RoleQuality)value; }
    [RefersTo("RoleSkillInfo", ":", Required = true)] public string skill { set => Skill = Numbers(value); }
    [Cell("int:…")] public string skill_order { set => SkillOrder = value.Length == 0 ? [] : Numbers(value); }

    private static int[] Numbers(string cell) => [.. cell.Split(':').Select(PubUtils.ToInt)];
}
