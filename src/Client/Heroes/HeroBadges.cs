namespace Toybox.Client;

/// <summary>Says when a hero gets a red dot (something can be improved now), and which heroes may be spent or dismissed.</summary>
public static class HeroBadges
{
    private const int HeroesOfTenDraws = 10;

    extension(UsefulStuff)
    {
        /// <summary>Whether the hero is in the story's line-up.</summary>
        public static bool checkHeroInForm(string uid) =>
            uid.Length > 0 && NetworkMgr.inst.m_HttpFormationData?.GetValueOrDefault(E_BATTLE_STAGE.Story)?.heros.Contains(uid) == true;

        /// <summary>Whether anything of the hero can be improved now: level, stars, gear or talents.</summary>
        public static bool checkRoleRed(string uid) => UsefulStuff.checkRoleUpgradeRed(uid) || CanPayStar(uid)
            || UsefulStuff.checkRoleEquipRed(uid) || UsefulStuff.checkRoleTalentRed(uid);

        /// <summary>Whether the player can pay for the hero's next level, or for the rank that it requires.</summary>
        public static bool checkRoleUpgradeRed(string uid)
        {
            var hero = NetworkMgr.inst.getRoleInfo(uid);
            // A hero in resonance ("sync") has the resonance level, so his own can't be raised.
            if (hero == null || hero.sync > 0) return false;
            return HeroStep.Of(hero).IsPayable;
        }

        /// <summary>
        /// A text with one digit for each cost of the next star: 1 if the player can pay it, otherwise 0. Each hero is used for one cost only.
        /// After the last star, the text is "0".
        /// </summary>
        public static string checkRoleUpStarRed(string uid)
        {
            if (NetworkMgr.inst.getRoleInfo(uid) is not { } hero) return "0";
            var costs = MaterialCost.Parse(CfgMgr.inst.heroStarCfg.getItem(hero.star).costhero);
            HashSet<HttpRoleInfo> taken = [];
            return costs.Count == 0 ? "0" : string.Concat(costs.Select(cost => CanPay(hero, cost, taken) ? '1' : '0'));
        }

        /// <summary>Whether a piece of equipment or a rune of the hero can be added, improved or replaced by a better one.</summary>
        public static bool checkRoleEquipRed(string uid)
        {
            if (NetworkMgr.inst.getRoleInfo(uid) is not { } hero) return false;
            for (int i = 0; i < hero.equipment.Count; i++)
                if (CanImprovePiece(hero.equipment[i], slot: i + 1)) return true;

            int level = ResonanceState.LevelOf(hero);
            for (int i = 0; i < hero.runes.Count; i++)
            {
                bool isLocked = RuneSlotLock(level, hero.star, slot: i + 1) != null;
                if (!isLocked && CanImproveRune(hero.runes[i])) return true;
            }
            return false;
        }

        /// <summary>Whether the hero can learn a talent, or improve one.</summary>
        public static bool checkRoleTalentRed(string uid)
        {
            if (NetworkMgr.inst.getRoleInfo(uid) is not { } hero) return false;
            if (!UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.HeroTalent)) return false;
            return CanStudyTalent(hero, slot: 1) || CanStudyTalent(hero, slot: 2)
                || checkTalentCanUp(hero.talent_id_1) || checkTalentCanUp(hero.talent_id_2);
        }

        /// <summary>Whether the player has a piece for this slot (counted from 1) that no hero wears.</summary>
        public static bool checkEquipWait(int pos) =>
            NetworkMgr.inst.m_httpEquipInfo?.Exists(piece => piece.position == pos && string.IsNullOrEmpty(piece.heroId)) == true;

        /// <summary>Whether the player has a rune that no hero wears.</summary>
        public static bool checkRuneWait() => NetworkMgr.inst.m_httpRuneInfo?.Exists(static rune => string.IsNullOrEmpty(rune.heroId)) == true;

        /// <summary>Whether the player can temper the rune (淬炼) and pay for it.</summary>
        public static bool checkRuneGrowth(string uid)
        {
            if (!UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.RuneUpgrade)) return false;
            if (NetworkMgr.inst.m_httpRuneInfoDic?.GetValueOrDefault(uid) is not { } rune) return false;
            return rune.evolve < CfgMgr.inst.runeInfoCfg.getItem(rune.runeId).Tempers && HeroStep.FirstMissing(CfgMgr.inst.TemperCosts(rune)) == 0;
        }

        /// <summary>The layout page of a tab's mark: "locked" while its feature is locked, otherwise the given page.</summary>
        /// <param name="type">The feature, an <see cref="E_SYSTEM_TYPE"/>.</param>
        /// <param name="isRed">1 for a red dot, otherwise 0.</param>
        public static int checkTagState(int type, int isRed) => UsefulStuff.checkOpen(type) ? isRed : GrowthScreens.LockedTab;
    }

    /// <summary>The condition that a locked rune slot (1 or 2) shows; null for an unlocked slot.</summary>
    public static string? RuneSlotLock(int level, int star, int slot)
    {
        int needed = CfgMgr.inst.RuneSlotNeed(slot, level, star);
        if (needed == 0) return null;
        return slot == 1 ? $"{needed}级解锁" : $"{needed}星解锁";
    }

    /// <summary>Whether the talent slot is free and the player has a book that teaches the hero something new.</summary>
    public static bool CanStudyTalent(HttpRoleInfo hero, int slot)
    {
        if (hero.TalentIn(slot) != 0 || hero.star < CfgMgr.inst.TalentSlotStars(slot)) return false;
        int otherTalent = hero.TalentIn(slot == 1 ? 2 : 1);
        return NetworkMgr.inst.m_httpItemInfo.Exists(item => item.count > 0 && TeachesOtherTalent(UsefulStuff.toItemCfg(item.id), otherTalent));
    }

    /// <summary>Whether the item is a book for another talent than the known one.</summary>
    private static bool TeachesOtherTalent(ItemCfg item, int knownTalent) =>
        item.itemType == E_ItemType.天赋书9 && !CfgMgr.inst.isSameSkill(knownTalent, item.value1);

    /// <summary>Whether the player can pay for the talent's next level.</summary>
    public static bool checkTalentCanUp(int talent) =>
        talent > 0 && HeroStep.FirstMissing(CfgMgr.inst.TalentUpgradeCosts(CfgMgr.inst.runeSkillCfg.getItem(talent))) == 0;

    /// <summary>Whether the player can pay everything that the next star costs.</summary>
    public static bool CanPayStar(string uid) => !UsefulStuff.checkRoleUpStarRed(uid).Contains('0');

    /// <summary>
    /// Whether the player still needs the hero: he is in the story's line-up, in resonance, or one of the five strongest heroes. The five
    /// strongest set the resonance level, and may have left the line-up only for a moment. At level 1, a hero counts as one of them only
    /// because there are few others. The line-ups of other modes don't matter, because they often keep heroes that were replaced long ago.
    /// </summary>
    public static bool IsNeeded(HttpRoleInfo hero) =>
        hero.sync > 0 || UsefulStuff.checkHeroInForm(hero.id) || (hero.level > 1 && ResonanceState.Leaders.Contains(hero.id));

    /// <summary>
    /// Whether the hero may be used as material without the player's choice: by the one-tap selection, and when a red dot checks what the
    /// player can pay. The rarest heroes may only be used as copies of the same hero.
    /// </summary>
    public static bool IsSpare(HttpRoleInfo hero, CostKind kind) =>
        (kind == CostKind.SameHero || hero.cfg.Quality < RoleQuality.神话) && !IsNeeded(hero);

    /// <summary>
    /// The heroes that the one-tap dismissal selects: not needed, still at level 1, with four stars at most, and only the most common ones. Rarer
    /// heroes are material for later stars, so they are selected only when no common one is left and there is no room for ten new heroes.
    /// </summary>
    public static List<HttpRoleInfo> Surplus(List<HttpRoleInfo> heroes)
    {
        var spare = heroes.FindAll(static hero => hero is { level: <= 1, star: <= 4 } && !IsNeeded(hero) && !IsKeptForNextStar(hero));
        // A common hero with more stars than a new one has already cost several heroes, and is material, too.
        var common = Below(RoleQuality.稀有).FindAll(static hero => hero.star <= hero.cfg.star);
        if (common.Count > 0 || HeroCapacity.HasRoomFor(HeroesOfTenDraws)) return common;
        var rare = Below(RoleQuality.史诗);
        if (rare.Count > 0) return rare;
        return Below(RoleQuality.传说).FindAll(static hero => !IsCopyOfFighter(hero));

        List<HttpRoleInfo> Below(RoleQuality quality) => spare.FindAll(hero => hero.cfg.Quality < quality);
    }

    /// <param name="key">The key of the piece in this slot; empty for a free slot.</param>
    private static bool CanImprovePiece(string key, int slot) => key.Length == 0
        ? UsefulStuff.checkEquipWait(slot)
        : UsefulStuff.checkEquipGrowth(key) || UsefulStuff.checkEquipReplace(key);

    /// <param name="uid">The id of the rune in a slot; empty for a free slot.</param>
    private static bool CanImproveRune(string uid) => uid.Length == 0
        ? UsefulStuff.checkRuneWait()
        : UsefulStuff.checkRuneGrowth(uid) || UsefulStuff.checkRuneReplace(uid);

    private static bool IsCopyOfFighter(HttpRoleInfo hero) =>
        NetworkMgr.inst.m_httpRoleInfo!.Exists(other => other.heroId == hero.heroId && UsefulStuff.checkHeroInForm(other.id));

    /// <summary>
    /// Up to the fifth star, each star costs a copy of the hero with the same stars. So the first unneeded copy of a fighter is kept for that.
    /// </summary>
    private static bool IsKeptForNextStar(HttpRoleInfo copy)
    {
        var copies = NetworkMgr.inst.m_httpRoleInfo!.FindAll(hero => hero.heroId == copy.heroId && hero.star == copy.star);
        bool hasFighter = copies.Exists(static hero => UsefulStuff.checkHeroInForm(hero.id));
        var firstUnneeded = copies.Find(static hero => !IsNeeded(hero));
        return hasFighter && firstUnneeded?.id == copy.id;
    }

    /// <summary>Whether the player has the items, or enough spare heroes and tokens, for one entry of a cost.</summary>
    /// <param name="taken">The heroes that earlier entries use. The heroes for this entry are added.</param>
    private static bool CanPay(HttpRoleInfo hero, MaterialCost cost, HashSet<HttpRoleInfo> taken)
    {
        var player = NetworkMgr.inst;
        if (cost.Kind == CostKind.Item) return player.getItemCount(cost.Id) >= cost.Count;
        var usable = player.m_httpRoleInfo!
            .Where(other => cost.Takes(other, hero, CfgMgr.inst) && !taken.Contains(other) && IsSpare(other, cost.Kind));
        HttpRoleInfo[] chosen = [.. usable.Take(cost.Count)];
        taken.UnionWith(chosen);
        long tokens = cost.Tokens(UsefulStuff.toRoleCfg(hero.heroId).Camp).Sum(player.getItemCount);
        return chosen.Length + tokens >= cost.Count;
    }
}
