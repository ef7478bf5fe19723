using System.Text.Json.Serialization;

namespace Toybox.Config;

/// <summary>A hero as the server keeps it. The names are wire names.</summary>
public partial class HttpRoleInfo
{
    public string id = "";
    /// <summary>The row of "RoleProperties".</summary>
    public int heroId;
    public string? name;
    public int quality;
    /// <summary>Combat power.</summary>
    public int CE;
    public int job;
    public int camp;
    public int level;
    public int experience;
    /// <summary>The rank.</summary>
    public int advance;
    /// <summary>Nothing reads it.</summary>
    public int breakLevel;
    public int star;
    /// <summary>Nothing reads it.</summary>
    public int awakeLevel;
    /// <summary>Nothing reads them.</summary>
    public string? skillLevel;
    public string? skills;

    /// <summary>Keys of the worn pieces, slots 1 to 4; empty text for a free slot.</summary>
    public List<string> equipment = ["", "", "", ""];

    /// <summary>Full records of the worn pieces, where the reader has no cache of them.</summary>
    public List<HttpEquipInfo>? equipments;

    /// <summary>Uids of the worn runes, slots 1 and 2.</summary>
    public List<string> runes = ["", ""];

    /// <summary>Full records of the worn runes, in the order of <see cref="runes"/>.</summary>
    public List<HttpRuneInfo>? runesDetail;

    /// <summary>Above 0 while the hero sits in a resonance slot and so has the resonance level.</summary>
    public int sync;

    public int talent_id_1, talent_id_2;
    /// <summary>The levels of the twelve points of the awakening tree.</summary>
    public int awake_lv_1, awake_lv_2, awake_lv_3, awake_lv_4, awake_lv_5, awake_lv_6;
    public int awake_lv_7, awake_lv_8, awake_lv_9, awake_lv_10, awake_lv_11, awake_lv_12;
    /// <summary>Which of the offered skills was chosen for each awakening skill, counted from 0.</summary>
    public int awake_skill_1, awake_skill_2;

    /// <summary>The cards to give back for awakening levels that were paid with any heroes.</summary>
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)] public int[]? awake_cards;

    /// <summary>The same for awakening levels that were paid with heroes of the same camp.</summary>
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)] public int[]? awake_camp_cards;

    /// <summary>The hero's row, once <see cref="Init"/> has looked it up.</summary>
    [JsonIgnore] public RoleProperties? roleInfo;

    [JsonIgnore] public RoleProperties cfg => roleInfo?.id == heroId ? roleInfo : UsefulStuff.toRoleCfg(heroId);

    public void Init()
    {
        roleInfo = UsefulStuff.toRoleCfg(heroId);
        job = (int)roleInfo.Type;
    }

    /// <summary>A copy for a look at the stats before and after a change. The lists are shared.</summary>
    public HttpRoleInfo clone()
    {
        var copy = new HttpRoleInfo { heroId = heroId, equipments = equipments };
        copy.clone(this);
        return copy;
    }

    /// <summary>Copies the data from another record of the same hero, except the name, the records of worn pieces and data from the tables.</summary>
    public void clone(HttpRoleInfo cloneObj)
    {
        id = cloneObj.id;
        heroId = cloneObj.heroId;
        level = cloneObj.level;
        experience = cloneObj.experience;
        advance = cloneObj.advance;
        breakLevel = cloneObj.breakLevel;
        star = cloneObj.star;
        awakeLevel = cloneObj.awakeLevel;
        skillLevel = cloneObj.skillLevel;
        skills = cloneObj.skills;
        equipment = cloneObj.equipment;
        runes = cloneObj.runes;
        sync = cloneObj.sync;
        talent_id_1 = cloneObj.talent_id_1;
        talent_id_2 = cloneObj.talent_id_2;
        awake_lv_1 = cloneObj.awake_lv_1;
        awake_lv_2 = cloneObj.awake_lv_2;
        awake_lv_3 = cloneObj.awake_lv_3;
        awake_lv_4 = cloneObj.awake_lv_4;
        awake_lv_5 = cloneObj.awake_lv_5;
        awake_lv_6 = cloneObj.awake_lv_6;
        awake_lv_7 = cloneObj.awake_lv_7;
        awake_lv_8 = cloneObj.awake_lv_8;
        awake_lv_9 = cloneObj.awake_lv_9;
        awake_lv_10 = cloneObj.awake_lv_10;
        awake_lv_11 = cloneObj.awake_lv_11;
        awake_lv_12 = cloneObj.awake_lv_12;
        awake_skill_1 = cloneObj.awake_skill_1;
        awake_skill_2 = cloneObj.awake_skill_2;
        awake_cards = cloneObj.awake_cards;
        awake_camp_cards = cloneObj.awake_camp_cards;
    }

    public int[] getAwakeLvs() =>
        [awake_lv_1, awake_lv_2, awake_lv_3, awake_lv_4, awake_lv_5, awake_lv_6,
         awake_lv_7, awake_lv_8, awake_lv_9, awake_lv_10, awake_lv_11, awake_lv_12];

    /// <summary>The sum of all awakening levels.</summary>
    public int getTotalLv() => getAwakeLvs().Sum();

    public int getPointLv(int pointID) => pointID < 1 ? 0 : getAwakeLvs()[pointID - 1];

    public void setPointLv(int pointID, int value) => _ = pointID switch
    {
        1 => awake_lv_1 = value,
        2 => awake_lv_2 = value,
        3 => awake_lv_3 = value,
        4 => awake_lv_4 = value,
        5 => awake_lv_5 = value,
        6 => awake_lv_6 = value,
        7 => awake_lv_7 = value,
        8 => awake_lv_8 = value,
        9 => awake_lv_9 = value,
        10 => awake_lv_10 = value,
        11 => awake_lv_11 = value,
        12 => awake_lv_12 = value,
        _ => throw new ArgumentOutOfRangeException(nameof(pointID)),
    };
}
