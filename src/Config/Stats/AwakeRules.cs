namespace Toybox.Config;

/// <summary>
/// Awakening (觉醒): the hero raises the points of a tree. These rules say which heroes can do so, and what the next level of a point needs.
/// </summary>
public static class AwakeRules
{
    public static bool MayAwaken(this CfgMgr tables, HttpRoleInfo hero, int syncLevel)
    {
        int Minimum(E_GLOBALPAR row) => PubUtils.ToInt(tables.globalParCfg[(int)row].parameter);
        return hero.star >= Minimum(E_GLOBALPAR.英雄觉醒条件星级)
            && (int)tables.roleCfg[hero.heroId].Quality >= Minimum(E_GLOBALPAR.英雄觉醒条件英雄品质)
            && syncLevel >= Minimum(E_GLOBALPAR.英雄觉醒条件共鸣等级);
    }

    /// <summary>Lowers the hero's awakening points until all remaining levels are allowed. Returns the cost of the lost levels.</summary>
    /// <param name="mayKeep">Whether the hero may keep the step of this point from the given level to the next.</param>
    public static List<rewardItem> LowerToAllowed(this CfgMgr tables, HttpRoleInfo hero, Func<AwakePropCfg, int, bool> mayKeep)
    {
        var camp = tables.roleCfg[hero.heroId].Camp;
        var points = tables.awakePropCfg.getGroup((int)camp) ?? [];
        List<rewardItem> refund = [];
        // When a point loses a level, others that need it may lose theirs too.
        while (points.Find(MustLoseLevel) is { } lost)
        {
            int step = hero.getPointLv(lost.pointID) - 1;
            foreach (var cost in lost.Costs(step)) refund.AddRange(Refund(hero, camp, cost));
            hero.setPointLv(lost.pointID, step);
        }
        return UsefulStuff.mergeRewards(refund);

        bool MustLoseLevel(AwakePropCfg point)
        {
            int level = hero.getPointLv(point.pointID);
            return level > 0 && !mayKeep(point, level - 1);
        }
    }

    /// <summary>
    /// What is given back for a cost. For spent heroes of one camp or of any camp, it is a card that can be used in place of such a hero.
    /// For a copy of the hero himself, it is a new copy.
    /// </summary>
    private static List<rewardItem> Refund(HttpRoleInfo hero, RoleCamp camp, MaterialCost cost)
    {
        if (cost.Kind == CostKind.Item) return [Item(cost.Id, cost.Count)];
        if (cost.Kind == CostKind.SameHero) return [new((int)rewardItem.RewardType.英雄2, hero.heroId, cost.Count, _value: cost.Id)];
        int[] cards = cost.Tokens(camp);
        if (cards.Length == 0) return [];
        List<rewardItem> refund = [];
        for (int i = 0; i < cost.Count; i++)
        {
            // Accounts from older versions didn't store which cards were paid. They get the lowest card for a hero of the same camp, and the
            // best one for any hero.
            int card = cost.Kind == CostKind.SameCamp
                ? TakeBack(ref hero.awake_camp_cards, cards) ?? cards[0]
                : TakeBack(ref hero.awake_cards, cards) ?? cards[^1];
            refund.Add(Item(card, count: 1));
        }
        return refund;
    }

    private static rewardItem Item(int id, int count) => new((int)rewardItem.RewardType.道具1, id, count, _value: 0);

    /// <summary>Takes one of the stored cards that were paid for the hero's awakening; null when none was stored.</summary>
    private static int? TakeBack(ref int[]? storedCards, int[] cards)
    {
        int last = Array.FindLastIndex(storedCards ?? [], cards.Contains);
        if (last < 0) return null;
        int card = storedCards![last];
        // Replaced, not changed, because copies of the hero share the array.
        storedCards = [.. storedCards[..last], .. storedCards[(last + 1)..]];
        return card;
    }

    extension(AwakePropCfg point)
    {
        public int MaxLevel => point.level.Split('|').Length;

        /// <summary>Which of the hero's two awakening skills a skill point unlocks: the first is at point 2, the second at a later one.</summary>
        public int SkillSlot => point.pointID > 2 ? 2 : 1;

        /// <summary>Why the hero can't raise this point; null when he can.</summary>
        public string? RefusalReason(HttpRoleInfo hero, int syncLevel)
        {
            int level = hero.getPointLv(point.pointID);
            if (!point.HasFront(hero, level)) return "前置穴位等级不足";
            if (!point.HasStars(hero, level)) return "英雄星级不足";
            if (syncLevel < UsefulStuff.toCfgInt(point.syncLimit, level, '|')) return "英雄共鸣等级不足";
            return level >= point.MaxLevel ? "该穴位已满级" : null;
        }

        /// <summary>Whether the point before this one in the tree has the level that this step needs.</summary>
        internal bool HasFront(HttpRoleInfo hero, int level) =>
            point.frontID == 0 || hero.getPointLv(point.frontID) >= UsefulStuff.toCfgInt(point.frontLevel, level, '|');

        internal bool HasStars(HttpRoleInfo hero, int level) => hero.star >= UsefulStuff.toCfgInt(point.starLimit, level, '|');

        /// <summary>What the step from this level to the next costs: heroes, an item, or both.</summary>
        public List<MaterialCost> Costs(int level)
        {
            var costs = MaterialCost.Parse(UsefulStuff.toCfgStr(point.costHero, level, '|'));
            if (UsefulStuff.toCfgStr(point.costItem, level, '|').Split('*') is [var item, var count])
                costs.Add(new(CostKind.Item, PubUtils.ToInt(item), PubUtils.ToInt(count)));
            return costs;
        }
    }
}
