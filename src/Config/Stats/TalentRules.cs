namespace Toybox.Config;

/// <summary>When a hero may learn talents, and what they cost.</summary>
public static class TalentRules
{
    /// <summary>The rows from 1 to this one are the first levels of all talents.</summary>
    public const int LastTalent = 48;

    // The skills of one talent's levels have ids that differ by less than this.
    private const int SkillsOfATalent = 10;

    public static int TalentIn(this HttpRoleInfo hero, int slot) => slot == 1 ? hero.talent_id_1 : hero.talent_id_2;

    public static void SetTalent(this HttpRoleInfo hero, int slot, int talent)
    {
        if (slot == 1) hero.talent_id_1 = talent;
        else hero.talent_id_2 = talent;
    }

    extension(CfgMgr tables)
    {
        /// <summary>The stars that a hero needs for this talent slot.</summary>
        public int TalentSlotStars(int slot) =>
            PubUtils.ToInt(tables.globalParCfg[(int)(slot == 1 ? E_GLOBALPAR.talent1UnlockStar : E_GLOBALPAR.talent2UnlockStar)].parameter);

        /// <summary>Whether two rows are levels of one talent.</summary>
        public bool isSameSkill(int one, int other) =>
            one > 0 && other > 0 && Math.Abs(tables.runeSkillCfg[one].skillId - tables.runeSkillCfg[other].skillId) < SkillsOfATalent;

        /// <summary>The price of the talent's next level: its own books, then common ones.</summary>
        public (int Item, int Count)[] TalentUpgradeCosts(RuneSkillCfg talent) =>
            Books(tables, talent, E_GLOBALPAR.talentUpgradeCost1, E_GLOBALPAR.talentUpgradeCost2);

        /// <summary>The books that come back when a hero forgets the talent.</summary>
        public (int Item, int Count)[] TalentRefunds(RuneSkillCfg talent) =>
            Books(tables, talent, E_GLOBALPAR.talentUpgradeRevert1, E_GLOBALPAR.talentUpgradeRevert2);
    }

    private static (int Item, int Count)[] Books(CfgMgr tables, RuneSkillCfg talent, E_GLOBALPAR own, E_GLOBALPAR common)
    {
        int Count(E_GLOBALPAR row) => UsefulStuff.toCfgInt(tables.globalParCfg[(int)row].parameter, talent.lv, ':');
        return [(talent.itemId, Count(own)), (E_ITEM_EASY.book, Count(common))];
    }
}
