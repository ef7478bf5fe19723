namespace Toybox.Client;

/// <summary>Red dots of heroes: something can be done for them now.</summary>
public static class HeroBadges
{
    extension(UsefulStuff)
    {
        /// <summary>The hero stands in the line-up of the story.</summary>
        public static bool checkHeroInForm(string uid) =>
            uid.Length > 0 && NetworkMgr.inst.m_HttpFormationData?.GetValueOrDefault(E_BATTLE_STAGE.Story)?.heros.Contains(uid) == true;

        public static bool checkRoleRed(string uid) => UsefulStuff.checkRoleUpgradeRed(uid) || CanPayStar(uid)
            || UsefulStuff.checkRoleEquipRed(uid) || UsefulStuff.checkRoleTalentRed(uid);

        /// <summary>The hero's next level, or the rank that it needs, can be paid.</summary>
        public static bool checkRoleUpgradeRed(string uid)
        {
            if (NetworkMgr.inst.getRoleInfo(uid) is not { sync: <= 0 } hero) return false;
            return HeroStep.Of(hero).IsPayable;
        }

        /// <summary>A digit for each thing that the next star costs: 1 when it is there. Who fills one slot is missing in the next.</summary>
        public static string checkRoleUpStarRed(string uid)
        {
            if (NetworkMgr.inst.getRoleInfo(uid) is not { } hero) return "0";
            var costs = MaterialCost.Parse(CfgMgr.inst.heroStarCfg.getItem(hero.star).costhero);
            HashSet<HttpRoleInfo> taken = [];
            return costs.Count == 0 ? "0" : string.Concat(costs.Select(cost => CanPay(hero, cost, taken) ? '1' : '0'));
        }

        public static bool checkRoleEquipRed(string uid)
        {
            if (NetworkMgr.inst.getRoleInfo(uid) is not { } hero) return false;
            for (int i = 0; i < hero.equipment.Count; i++)
            {
                string piece = hero.equipment[i];
                if (piece.Length == 0
                    ? UsefulStuff.checkEquipWait(i + 1)
                    : UsefulStuff.checkEquipGrowth(piece) || UsefulStuff.checkEquipReplace(piece))
                    return true;
            }
            int level = ResonanceState.LevelOf(hero);
            return hero.runes.Where((_, index) => RuneSlotLock(level, hero.star, index + 1) == null)
                .Any(static rune => rune.Length == 0
                    ? UsefulStuff.checkRuneWait()
                    : UsefulStuff.checkRuneGrowth(rune) || UsefulStuff.checkRuneReplace(rune));
        }

        public static bool checkRoleTalentRed(string uid)
        {
            if (NetworkMgr.inst.getRoleInfo(uid) is not { } hero) return false;
            if (!UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.HeroTalent)) return false;
            return CanStudyTalent(hero, 1) || CanStudyTalent(hero, 2) || checkTalentCanUp(hero.talent_id_1) || checkTalentCanUp(hero.talent_id_2);
        }

        /// <summary>A free piece for this slot, counted from 1.</summary>
        public static bool checkEquipWait(int pos) =>
            NetworkMgr.inst.m_httpEquipInfo?.Exists(piece => piece.position == pos && string.IsNullOrEmpty(piece.heroId)) == true;

        public static bool checkRuneWait() => NetworkMgr.inst.m_httpRuneInfo?.Exists(static rune => string.IsNullOrEmpty(rune.heroId)) == true;

        public static bool checkRuneGrowth(string uid)
        {
            if (!UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.RuneUpgrade)) return false;
            if (NetworkMgr.inst.m_httpRuneInfoDic?.GetValueOrDefault(uid) is not { } rune) return false;
            return rune.evolve < CfgMgr.inst.runeInfoCfg.getItem(rune.runeId).Tempers && HeroStep.FirstLacking(CfgMgr.inst.TemperCosts(rune)) == 0;
        }

        /// <summary>The state of a tab's mark: 3 while its feature is locked.</summary>
        public static int checkTagState(int type, int isRed) => UsefulStuff.checkOpen(type) ? isRed : 3;
    }

    /// <summary>What a rune slot, 1 or 2, says while it is locked; null once it is open.</summary>
    public static string? RuneSlotLock(int level, int star, int slot)
    {
        int needed = CfgMgr.inst.RuneSlotNeed(slot, level, star);
        if (needed == 0) return null;
        return slot == 1 ? $"{needed}级解锁" : $"{needed}星解锁";
    }

    /// <summary>The place is free, and there is a book that teaches him something new.</summary>
    public static bool CanStudyTalent(HttpRoleInfo hero, int slot) =>
        hero.TalentIn(slot) == 0
        && hero.star >= CfgMgr.inst.TalentSlotStars(slot)
        && NetworkMgr.inst.m_httpItemInfo.Exists(item => item.count > 0 && UsefulStuff.toItemCfg(item.id) is { itemType: E_ItemType.天赋书9 } book
            && !CfgMgr.inst.isSameSkill(hero.TalentIn(slot == 1 ? 2 : 1), book.value1));

    public static bool checkTalentCanUp(int talent) =>
        talent > 0 && HeroStep.FirstLacking(CfgMgr.inst.TalentUpgradeCosts(CfgMgr.inst.runeSkillCfg.getItem(talent))) == 0;

    /// <summary>All that the next star costs is there.</summary>
    public static bool CanPayStar(string uid) => !UsefulStuff.checkRoleUpStarRed(uid).Contains('0');

    /// <summary>
    /// The player would miss him at once: he fights, is in resonance, or is one of the five who have grown most. They bear the resonance,
    /// and may only be off the field to try something. Of the line-ups the story's alone counts, since those of other modes keep heroes
    /// who have long been replaced.
    /// </summary>
    public static bool IsNeeded(HttpRoleInfo hero) =>
        hero.sync > 0 || UsefulStuff.checkHeroInForm(hero.id) || (hero.level > 1 && ResonanceState.Leaders.Contains(hero.id));

    /// <summary>Material that one tap may spend, and a dot count on. Of the rarest heroes that is only a copy for a copy.</summary>
    public static bool IsSpare(HttpRoleInfo hero, CostKind kind) =>
        (kind == CostKind.SameHero || hero.cfg.Quality < RoleQuality.神话) && !IsNeeded(hero);

    /// <summary>
    /// The heroes that one tap dismisses: never upgraded, and the most common ones first. Copies of rarer heroes are the material for
    /// later stars, so these follow only when there is no room for ten draws.
    /// </summary>
    public static List<HttpRoleInfo> Surplus(List<HttpRoleInfo> heroes)
    {
        var spare = heroes.FindAll(static hero => hero is { level: <= 1, star: <= 4 } && !IsNeeded(hero) && !IsNextStar(hero));
        var common = Below(RoleQuality.稀有);
        if (common.Count > 0 || HeroRoom.Holds(10)) return common;
        return Below(RoleQuality.史诗) is { Count: > 0 } rare ? rare : Below(RoleQuality.传说).FindAll(static hero => !IsCopyOfFighter(hero));

        List<HttpRoleInfo> Below(RoleQuality quality) => spare.FindAll(hero => hero.cfg.Quality < quality);
    }

    private static bool IsCopyOfFighter(HttpRoleInfo hero) =>
        NetworkMgr.inst.m_httpRoleInfo!.Exists(other => other.heroId == hero.heroId && UsefulStuff.checkHeroInForm(other.id));

    /// <summary>Up to the fifth star a hero rises by one copy with as many stars. So the first one is a fighter's next star.</summary>
    private static bool IsNextStar(HttpRoleInfo copy)
    {
        var same = NetworkMgr.inst.m_httpRoleInfo!.FindAll(hero => hero.heroId == copy.heroId && hero.star == copy.star);
        return same.Exists(static hero => UsefulStuff.checkHeroInForm(hero.id)) && same.Find(static hero => !IsNeeded(hero))?.id == copy.id;
    }

    /// <summary>The player has the items, or enough spare heroes and tokens, for one entry of a cost.</summary>
    private static bool CanPay(HttpRoleInfo hero, MaterialCost cost, HashSet<HttpRoleInfo> taken)
    {
        var player = NetworkMgr.inst;
        if (cost.Kind == CostKind.Item) return player.getItemCount(cost.Id) >= cost.Count;
        HttpRoleInfo[] heroes = [.. player.m_httpRoleInfo!
            .Where(other => cost.Takes(other, hero, CfgMgr.inst) && !taken.Contains(other) && IsSpare(other, cost.Kind)).Take(cost.Count)];
        taken.UnionWith(heroes);
        return heroes.Length + cost.Tokens(UsefulStuff.toRoleCfg(hero.heroId).Camp).Sum(player.getItemCount) >= cost.Count;
    }
}
