namespace Toybox.Client;

/// <summary>Red dots of heroes: something can be done for them now.</summary>
public static class HeroBadges
{
    private const int FirstTalentStar = 111, SecondTalentStar = 112, TalentCosts = 113, BookCosts = 114;

    extension(UsefulStuff)
    {
        /// <summary>The hero stands in the line-up of the story.</summary>
        public static bool checkHeroInForm(string uid) =>
            uid.Length > 0 && NetworkMgr.inst.m_HttpFormationData?.GetValueOrDefault(E_BATTLE_STAGE.Story)?.heros.Contains(uid) == true;

        public static bool checkRoleRed(string uid) => UsefulStuff.checkRoleUpgradeRed(uid) || UsefulStuff.checkRoleUpStarRed(uid).Contains('1')
            || UsefulStuff.checkRoleEquipRed(uid) || UsefulStuff.checkRoleTalentRed(uid);

        /// <summary>The hero's next level, or the rank that it needs, can be paid.</summary>
        public static bool checkRoleUpgradeRed(string uid)
        {
            if (NetworkMgr.inst.getRoleInfo(uid) is not { sync: <= 0 } hero) return false;
            var step = HeroStep.Of(hero);
            return step.Rank != null ? step.Lacking == 0 : step.Levels > 0;
        }

        /// <summary>A digit for each thing that the next star costs: 1 when it is there.</summary>
        public static string checkRoleUpStarRed(string uid)
        {
            if (NetworkMgr.inst.getRoleInfo(uid) is not { } hero) return "0";
            string cell = CfgMgr.inst.heroStarCfg.getItem(hero.star).costhero;
            if (!UsefulStuff.isNotNullCfgValue(cell)) return "0";
            return string.Concat(UsefulStuff.toCfgIntArray(cell, '|', '*').Where(static cost => cost[0] is >= 1 and <= 4).Select(cost => IsThere(hero, cost[0], cost[1], cost[2]) ? '1' : '0'));
        }

        public static bool checkRoleEquipRed(string uid)
        {
            if (NetworkMgr.inst.getRoleInfo(uid) is not { } hero) return false;
            // A dot that leads to a screen still to come would stay for ever.
            bool canGrow = UIMgr.HasView("EquipGrowthUI");
            for (int i = 0; i < hero.equipment.Count; i++)
            {
                string piece = hero.equipment[i];
                if (piece.Length == 0 ? UsefulStuff.checkEquipWait(i + 1) : canGrow && UsefulStuff.checkEquipGrowth(piece) || UsefulStuff.checkEquipReplace(piece)) return true;
            }
            // What runes are chosen with isn't there yet.
            return UIMgr.HasView("SelectEquipUI")
                && hero.runes.Exists(static rune => rune.Length == 0 ? UsefulStuff.checkRuneWait() : UsefulStuff.checkRuneGrowth(rune) || UsefulStuff.checkRuneReplace(rune));
        }

        public static bool checkRoleTalentRed(string uid)
        {
            if (NetworkMgr.inst.getRoleInfo(uid) is not { } hero) return false;
            bool hasBook = NetworkMgr.inst.m_httpItemInfo.Exists(static item => item.count > 0 && UsefulStuff.toItemCfg(item.id).itemType == E_ItemType.天赋书9);
            if (hasBook && (hero.talent_id_1 == 0 && hero.star >= UsefulStuff.toGlobalInt(FirstTalentStar) || hero.talent_id_2 == 0 && hero.star >= UsefulStuff.toGlobalInt(SecondTalentStar))) return true;
            return CanTeach(hero.talent_id_1) || CanTeach(hero.talent_id_2);
        }

        /// <summary>A free piece for this slot, counted from 1.</summary>
        public static bool checkEquipWait(int pos) => NetworkMgr.inst.m_httpEquipInfo?.Exists(piece => piece.position == pos && string.IsNullOrEmpty(piece.heroId)) == true;

        public static bool checkRuneWait() => NetworkMgr.inst.m_httpRuneInfo?.Exists(static rune => string.IsNullOrEmpty(rune.heroId)) == true;

        public static bool checkRuneGrowth(string uid)
        {
            if (NetworkMgr.inst.m_httpRuneInfoDic?.GetValueOrDefault(uid) is not { } rune) return false;
            var row = CfgMgr.inst.runeInfoCfg.getItem(rune.runeId);
            return row.upgradeCost.Length > 0 && rune.evolve < row.upgradeCost.Split('|').Length && Has(row.upgradeCost, rune.evolve) && Has(row.upgradeStone, rune.evolve);
        }

        /// <summary>The state of a tab's mark: 3 while its feature is locked.</summary>
        public static int checkTagState(int type, int isRed) => UsefulStuff.checkOpen(type) ? isRed : 3;
    }

    private static bool Has(string cell, int entry) => NetworkMgr.inst.getItemCount(UsefulStuff.toCfgInt(cell, entry, 0)) >= UsefulStuff.toCfgInt(cell, entry, 1);

    private static bool CanTeach(int talent)
    {
        if (talent <= 0) return false;
        var row = CfgMgr.inst.runeSkillCfg.getItem(talent);
        int Need(int parameter) => UsefulStuff.toCfgInt(UsefulStuff.toGlobalCfg(parameter).parameter, row.lv, ':');
        return NetworkMgr.inst.getItemCount(row.itemId) >= Need(TalentCosts) && NetworkMgr.inst.getItemCount(E_ITEM_EASY.book) >= Need(BookCosts);
    }

    private static bool IsThere(HttpRoleInfo hero, int kind, int id, int count)
    {
        var player = NetworkMgr.inst;
        if (kind == 4) return player.getItemCount(id) >= count;
        var camp = UsefulStuff.toRoleCfg(hero.heroId).Camp;
        long there = player.m_httpRoleInfo!.Count(other => other.id != hero.id && other.star == id && kind switch
        {
            1 => other.heroId == hero.heroId, 2 => UsefulStuff.toRoleCfg(other.heroId).Camp == camp, _ => true,
        });
        if (kind > 1) there += Cards(id, kind == 2 ? camp : null).Sum(player.getItemCount);
        return there >= count;
    }

    /// <summary>Items that stand in for heroes of a star: of one camp, or of all.</summary>
    private static int[] Cards(int star, RoleCamp? camp)
    {
        if (star == 9) return [E_ITEM_EASY.all9];
        if (star is not (5 or 6)) return [];
        int more = star - 5;
        int[] ofCamps = [E_ITEM_EASY.shen5 + more, E_ITEM_EASY.mo5 + more, E_ITEM_EASY.ren5 + more, E_ITEM_EASY.shi5 + more];
        return [star == 5 ? E_ITEM_EASY.all5 : E_ITEM_EASY.all6, .. camp == null ? ofCamps : [ofCamps[(int)camp - 1]]];
    }
}
