namespace Toybox.Config;

// The skills of a fighter, and the stats of an enemy.
public sealed partial class RoleInfo
{
    /// <summary>The ids of skills of one family are at most this far apart.</summary>
    private const int FamilySize = 99;

    /// <summary>From this star on, the hero's skills have at least their second level.</summary>
    private const int FirstUpgradeStar = 6;

    // For each slot: the rank that unlocks it, and the star at which its skill reaches the last level.
    private static readonly (int rank, int star)[] Slots = [(0, int.MaxValue), (0, 7), (1, 8), (3, 9), (5, 10)];

    /// <summary>The hero's own skills, upgraded by its stars.</summary>
    public void initSkill()
    {
        for (int i = 0; i < Slots.Length && i < cfg.Skill.Length && m_rank >= Slots[i].rank; i++)
        {
            // The rows after a skill are its second and third level. The normal attack in slot 0 has none.
            int skill = cfg.Skill[i];
            if (i > 0 && m_star >= Slots[i].star && Exists(skill + 2)) skill += 2;
            else if (i > 0 && m_star >= FirstUpgradeStar && Exists(skill + 1)) skill += 1;
            addSkill(skill, isExtra: false);
        }
    }

    private bool Exists(int skill) => Tables.skillCfg.cfgDic.ContainsKey(skill);

    /// <summary>
    /// Adds a skill with its passive stats. It replaces a lower extra skill of its family, and is left out when an equal or
    /// higher one is there.
    /// </summary>
    public void addSkill(int skillID, bool isExtra)
    {
        int at = extraSkillIDs.FindIndex(id => Math.Abs(id - skillID) <= FamilySize);
        if (at >= 0)
        {
            int relative = extraSkillIDs[at];
            if (relative >= skillID) return;
            extraSkillIDs.RemoveAt(at);
            AddPassive(relative, sign: -1);
        }
        if (!Exists(skillID) || skillID < 1) return;
        (isExtra ? extraSkillIDs : baseSkillIDs).Add(skillID);
        AddPassive(skillID, sign: 1);
    }

    /// <summary>Adds the stats that the skill always gives, or takes them away again with the sign -1.</summary>
    private void AddPassive(int skill, int sign)
    {
        string stats = Tables.skillCfg.getItem(skill).baseProp;
        if (stats.Length == 0) return;
        foreach (double[] stat in Tables.CellNumbers(stats)) addProp((int)stat[0], stat[1] * sign);
    }

    /// <summary>The stats of an enemy, by its level and job.</summary>
    public void initEnemyProp(int levelID, int difficultID)
    {
        var level = Tables.enemyPropCfg.getItem(levelID);
        var factor = Tables.enemyDifficultCfg.getItem(difficultID);
        var stats = cfg.Type switch
        {
            RoleType.战士 => (level.hp_1, level.atk_1, level.def_1, level.spd_1),
            RoleType.守卫 => (level.hp_2, level.atk_2, level.def_2, level.spd_2),
            RoleType.辅助 => (level.hp_3, level.atk_3, level.def_3, level.spd_3),
            RoleType.法师 => (level.hp_4, level.atk_4, level.def_4, level.spd_4),
            _ => default((int hp, int atk, int def, int spd)?),
        };
        if (stats is var (hp, atk, def, spd))
        {
            addProp(E_PropID.BaseHp, factor.hpPc * hp);
            addProp(E_PropID.BaseAtk, factor.atkPc * atk);
            addProp(E_PropID.BaseDef, factor.defPc * def);
            addProp(E_PropID.BaseSpd, factor.spdPc * spd);
        }
        initRoleProp();
    }

    /// <summary>The enemy's own skills, and those of a row of "enemyskill".</summary>
    public void initEnemySkill(int skillID)
    {
        initSkill();
        if (Tables.enemySkillsCfg.getItem(skillID) is not { } row) return;
        AddAll(row.skills);
        foreach (int more in Ids(row.skillgroups)) AddAll(Tables.enemySkillsCfg.getItem(more)?.skills ?? "");

        void AddAll(string skills)
        {
            foreach (int skill in Ids(skills)) addSkill(skill, isExtra: true);
        }
    }

    private static IEnumerable<int> Ids(string cell) => UsefulStuff.isNotNullCfgValue(cell) ? cell.Split(';').Select(PubUtils.ToInt) : [];
}
