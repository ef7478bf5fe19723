/*
 * Turns a hero's record, his player's data and the tables into stats and skills. The hero
 * constructor runs the list of sources from top to bottom, and each step adds to the inherited
 * stat dictionary or, through addSkill, to the skill lists. Level, rank and star must be set
 * before, because the base stats are calculated from them. Steps that add stats directly would add
 * them again on a second call. Beasts call initProp without the list, and enemies reach
 * initRoleProp through initEnemyProp.
 */
namespace Toybox.Config;

// Adds up what strengthens a hero: level, gear, runes, talents, and what his player owns.
public sealed partial class RoleInfo
{
    /// <summary>Everything that strengthens a hero, in the required order: later skills replace earlier ones.</summary>
    public static readonly IReadOnlyList<(string Name, Action<RoleInfo> Add)> Sources =
    [
        ("超级共鸣", role => role.initSyncSuper()),
        ("等级与星级", role => role.initProp()),
        ("技能", role => role.initSkill()),
        ("装备", role => role.initEquip()),
        ("符文", role => role.initRune()),
        ("天赋", role => role.initTalent()),
        ("觉醒", role => role.initAwake()),
        ("神兽", role => role.initBeast()),
        ("成长之路", role => role.initGrowRoad()),
    ];

    public void initSyncSuper()
    {
        // sync_super only switches the bonus on; its size comes from the row for sync_lv.
        if (m_httpInfo is not { sync: > 0 } || player?.Sync is not { sync_super: > 0 } sync) return;
        var row = Tables.syncLvCfg.getItem(sync.sync_lv);
        addProp(E_PropID.BaseAtkPc, row.atkAdd);
        addProp(E_PropID.BaseHpPc, row.hpAdd);
    }

    public void initProp()
    {
        addProp(E_PropID.BaseHp, baseHp);
        addProp(E_PropID.BaseAtk, baseAtk);
        addProp(E_PropID.BaseDef, baseDef);
        addProp(E_PropID.BaseSpd, baseSpeed);
        initRoleProp();
    }

    /// <summary>
    /// Separate from initProp because enemies take their four main stats from other tables but
    /// share these three.
    /// </summary>
    public void initRoleProp()
    {
        addProp(E_PropID.Accuracy, cfg.hit);
        addProp(E_PropID.CriticalPc, cfg.crt);
        addProp(E_PropID.CriticalDamageAdd, cfg.crthurt_add);
    }

    /// <summary>Worn equipment, and the tiers of the exclusive set when all pieces favour this hero.</summary>
    public void initEquip()
    {
        if (m_httpInfo is null) return;
        // The piece with the lowest rank determines how many tiers of the set are active.
        int tiers = 4;
        foreach (string uid in m_httpInfo.equipment)
        {
            if (string.IsNullOrEmpty(uid))
            {
                // An empty slot breaks the set for good, since the minimum below can't raise 0
                // again.
                tiers = 0;
                continue;
            }
            // The heroes of other players bring the records of their gear along.
            var record = m_httpInfo.equipments?.Find(worn => worn.id == uid) ?? player?.Equip(uid)
                ?? throw new InvalidOperationException($"The hero {m_roleID} wears the equipment {uid}, which isn't known.");
            // The player is passed on because the piece looks up its wearer there to decide
            // whether its exclusive factor applies.
            var equip = new EquipInfo(record, player, Tables);
            addProp(equip.m_propGroupDic);
            // Rank 0 already counts as one tier: favoured pieces of ranks 0, 2 and 3 give min(4,
            // 1, 3, 4) = 1, so only the first tier is active.
            tiers = record.exclusive == cfg.id ? Math.Min(tiers, record.advance + 1) : 0;
        }
        if (tiers >= 1) AddTier(cfg.suit_prop1);
        if (tiers >= 2) AddTier(cfg.suit_prop2);
        if (tiers >= 3) AddTier(cfg.suit_prop3);
        if (tiers >= 4) AddTier(cfg.suit_prop4);
    }

    /// <summary>The cell is 1:stat:value or 2:skill:0.</summary>
    private void AddTier(string cell)
    {
        int id = UsefulStuff.toCfgInt(cell, 1, ':');
        bool isStat = UsefulStuff.toCfgInt(cell, 0, ':') == 1;
        if (isStat) addProp(id, UsefulStuff.toCfgInt(cell, 2, ':'));
        else addSkill(id, isExtra: true);
    }

    public void initRune()
    {
        if (m_httpInfo is null) return;
        for (int i = 0; i < m_httpInfo.runes.Count; i++)
        {
            string uid = m_httpInfo.runes[i];
            if (string.IsNullOrEmpty(uid)) continue;
            // Details are matched to runes by position. A null entry in them throws and doesn't
            // fall back to the player's own runes.
            var record = (m_httpInfo.runesDetail is { } details && i < details.Count ? details[i] : player?.Rune(uid))
                ?? throw new InvalidOperationException($"The hero {m_roleID} wears the rune {uid}, which isn't known.");
            addProp(new RuneInfo(record, Tables).m_propGroupDic);
            AddAbility(record.baseAbility1);
            AddAbility(record.baseAbility2);
        }
    }

    public void initTalent()
    {
        if (m_httpInfo is null) return;
        AddAbility(m_httpInfo.talent_id_1);
        AddAbility(m_httpInfo.talent_id_2);
    }

    private void AddAbility(int id)
    {
        // An id of 0 means an empty slot, as a reset leaves it for talents.
        if (id > 0) addSkill(Tables.runeSkillCfg.getItem(id).skillId, isExtra: true);
    }

    public void initAwake()
    {
        if (m_httpInfo is null) return;
        foreach (var point in Tables.awakePropCfg.getGroup((int)cfg.Camp) ?? [])
        {
            int level = m_httpInfo.getPointLv(point.pointID);
            if (level < 1) continue;
            if (point.isSkill > 0)
            {
                // The chosen value is an index from 0 into the ids joined by ":", so 0 takes the
                // first. The point's level only unlocks the skill.
                var (choices, chosen) = point.SkillSlot == 2
                    ? (cfg.awake_skill_2, m_httpInfo.awake_skill_2)
                    : (cfg.awake_skill_1, m_httpInfo.awake_skill_1);
                addSkill(PubUtils.ToInt(choices.Split(':')[chosen]), isExtra: true);
                continue;
            }
            // The three cells are parallel lists, and level 1 gives the bare base: base 10 and
            // growth 2.5 at level 4 give 2.5 * 3 + 10 = 17.5.
            double[] stats = Tables.CellNumbers(point.propID)[0], bases = Tables.CellNumbers(point.propBase)[0],
                grows = Tables.CellNumbers(point.propGrow)[0];
            // Floats in a calculation with doubles, because the stats of existing heroes depend on this rounding.
            for (int i = 0; i < stats.Length; i++)
                addProp((int)stats[i], (float)At(grows, i) * (level - 1) + (float)At(bases, i));
        }

        // A base or growth list that is shorter than the stat list counts as 0 for the rest.
        static double At(double[] values, int index) => index < values.Length ? values[index] : 0;
    }

    /// <summary>Every owned beast strengthens every hero.</summary>
    public void initBeast()
    {
        foreach (var beast in player?.Beasts ?? [])
        {
            if (beast.level <= 0) continue;
            var row = Tables.beastLvCfg.getItem(beast.level);
            // Shares of several beasts are summed before they multiply: 5 and 3 give a factor of
            // 1.08, not 1.05 * 1.03.
            addProp(E_PropID.GlobalAtkPc, row.getAtkAdd(beast.beast_id));
            addProp(E_PropID.GlobalHpPc, row.getHpAdd(beast.beast_id));
        }
    }

    public void initGrowRoad()
    {
        if (player?.GrowRoad is not { rank_id: > 0 } road) return;
        var row = Tables.growRewardCfg.getItem(road.rank_id);
        // Flat global stats join the base before the percentages apply: 1000 base, 200 global and
        // 10 % give 1320.
        addProp(E_PropID.GlobalAtk, row.growAtk);
        addProp(E_PropID.GlobalHp, row.growHp);
    }
}
