namespace Toybox.Client;

/// <summary>Red dots of heroes: something can be done for them now.</summary>
public static class HeroBadges
{
    extension(UsefulStuff)
    {
        /// <summary>Whether the hero is in the story's line-up.</summary>
        public static bool checkHeroInForm(string uid) =>
            uid.Length > 0 && NetworkMgr.inst.m_HttpFormationData?.GetValueOrDefault(E_BATTLE_STAGE.Story)?.heros.Contains(uid) == true;

        public static bool checkRoleRed(string uid) => UsefulStuff.checkRoleUpgradeRed(uid) || CanPayStar(uid)
            || UsefulStuff.checkRoleEquipRed(uid) || UsefulStuff.checkRoleTalentRed(uid);

        /// <summary>Whether the player can pay for the hero's next level, or for the rank that it requires.</summary>
        public static bool checkRoleUpgradeRed(string uid)
        {
            if (NetworkMgr.inst.getRoleInfo(uid) is not { sync: <= 0 } hero) return false;
            return HeroStep.Of(hero).IsPayable;
        }

        /// <summary>One digit for each cost of the next star: 1 if the player can pay it. A hero used for one cost doesn't count for the next.</summary>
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

        /// <summary>Whether there is an unused piece for this slot, counted from 1.</summary>
        public static bool checkEquipWait(int pos) =>
            NetworkMgr.inst.m_httpEquipInfo?.Exists(piece => piece.position == pos && string.IsNullOrEmpty(piece.heroId)) == true;

        public static bool checkRuneWait() => NetworkMgr.inst.m_httpRuneInfo?.Exists(static rune => string.IsNullOrEmpty(rune.heroId)) == true;

        public static bool checkRuneGrowth(string uid)
        {
            if (!UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.RuneUpgrade)) return false;
            if (NetworkMgr.inst.m_httpRuneInfoDic?.GetValueOrDefault(uid) is not { } rune) return false;
            return rune.evolve < CfgMgr.inst.runeInfoCfg.getItem(rune.runeId).Tempers && HeroStep.FirstMissing(CfgMgr.inst.TemperCosts(rune)) == 0;
        }

        /// <summary>The state of a tab's mark: 3 while its feature is locked.</summary>
        public static int checkTagState(int type, int isRed) => UsefulStuff.checkOpen(type) ? isRed : 3;
    }

    /// <summary>The text of a locked rune slot (1 or 2); null once it is unlocked.</summary>
    public static string? RuneSlotLock(int level, int star, int slot)
    {
        int needed = CfgMgr.inst.RuneSlotNeed(slot, level, star);
        if (needed == 0) return null;
        return slot == 1 ? $"{needed}级解锁" : $"{needed}星解锁";
    }

    /// <summary>Whether the talent slot is free and the player has a book that teaches the hero something new.</summary>
    public static bool CanStudyTalent(HttpRoleInfo hero, int slot) =>
        hero.TalentIn(slot) == 0
        && hero.star >= CfgMgr.inst.TalentSlotStars(slot)
        && NetworkMgr.inst.m_httpItemInfo.Exists(item => item.count > 0 && UsefulStuff.toItemCfg(item.id) is { itemType: E_ItemType.天赋书9 } book
            && !CfgMgr.inst.isSameSkill(hero.TalentIn(slot == 1 ? 2 : 1), book.value1));

    public static bool checkTalentCanUp(int talent) =>
        talent > 0 && HeroStep.FirstMissing(CfgMgr.inst.TalentUpgradeCosts(CfgMgr.inst.runeSkillCfg.getItem(talent))) == 0;

    /// <summary>Whether the player can pay everything that the next star costs.</summary>
    public static bool CanPayStar(string uid) => !UsefulStuff.checkRoleUpStarRed(uid).Contains('0');

    /// <summary>
    /// Whether the player still needs the hero: he fights, is in resonance, or is one of the five strongest. These support the resonance,
    /// and may have left the line-up only for a moment. Only the story's line-up counts, because those of other modes often keep heroes
    /// that were replaced long ago.
    /// </summary>
    public static bool IsNeeded(HttpRoleInfo hero) =>
        hero.sync > 0 || UsefulStuff.checkHeroInForm(hero.id) || (hero.level > 1 && ResonanceState.Leaders.Contains(hero.id));

    /// <summary>
    /// Whether one tap may use the hero as material, and a red dot may count
    /// him. The rarest heroes may only be used as copies of the same hero.
    /// </summary>
    public static bool IsSpare(HttpRoleInfo hero, CostKind kind) =>
        (kind == CostKind.SameHero || hero.cfg.Quality < RoleQuality.神话) && !IsNeeded(hero);

    /// <summary>
    /// The heroes that one tap dismisses: not needed, never levelled, and only the most common ones. Rarer heroes are material for later
    /// stars, so they follow only when there is no room left for ten draws.
    /// </summary>
    public static List<HttpRoleInfo> Surplus(List<HttpRoleInfo> heroes)
    {
        var spare = heroes.FindAll(static hero => hero is { level: <= 1, star: <= 4 } && !IsNeeded(hero) && !IsNextStar(hero));
        var common = Below(RoleQuality.稀有);
        if (common.Count > 0 || HeroCapacity.Holds(10)) return common;
        return Below(RoleQuality.史诗) is { Count: > 0 } rare ? rare : Below(RoleQuality.传说).FindAll(static hero => !IsCopyOfFighter(hero));

        List<HttpRoleInfo> Below(RoleQuality quality) => spare.FindAll(hero => hero.cfg.Quality < quality);
    }

    private static bool IsCopyOfFighter(HttpRoleInfo hero) =>
        NetworkMgr.inst.m_httpRoleInfo!.Exists(other => other.heroId == hero.heroId && UsefulStuff.checkHeroInForm(other.id));

    /// <summary>Up to the fifth star, a hero needs one copy with the same stars. So the first unneeded copy of a fighter is kept for his next star.</summary>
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
