namespace Toybox.Config;

/// <summary>A hero after a reset to an earlier state, and what the player gets back for it.</summary>
/// <param name="Hero">The new state, in a separate record.</param>
public sealed record HeroReturn(HttpRoleInfo Hero, List<rewardItem> Refund)
{
    /// <summary>The message that a hero in a resonance slot can't be reset.</summary>
    public const string InResonance = "请先移出共鸣";

    private const int TalentSlots = 2;

    public static bool CanDismiss(HttpRoleInfo hero) => hero is { star: <= 5, level: <= 1 };

    /// <summary>The reward box that the player gets for a dismissed hero.</summary>
    public static int DismissalBox(HttpRoleInfo hero, CfgMgr tables)
    {
        string[] boxes = tables.globalParCfg[(int)E_GLOBALPAR.deleteReward].parameter.Split(':');
        return PubUtils.ToInt(boxes[Math.Clamp((int)tables.roleCfg[hero.heroId].Quality, 1, boxes.Length) - 1]);
    }

    /// <summary>What the player gets back when a hero is used up: everything that was paid for his levels, talents and awakening.</summary>
    public static List<rewardItem> MaterialRefund(HttpRoleInfo hero, CfgMgr tables)
    {
        var after = hero.clone();
        return UsefulStuff.mergeRewards(
        [
            .. tables.getLvRewards(hero.level, hero.advance, toLv: 1, toAdv: 1),
            .. ForgetTalents(after, star: 0, tables),
            .. tables.LowerToAllowed(after, mayKeep: static (_, _) => false),
        ]);
    }

    internal static HeroReturn ToLevelOne(HttpRoleInfo hero, CfgMgr tables)
    {
        var after = hero.clone();
        // Without a rank, because the refund down to rank 1 includes the price of rank 1.
        (after.level, after.advance) = (1, 0);
        return new(after, tables.getLvRewards(hero.level, hero.advance, toLv: 1, toAdv: 1));
    }

    internal static HeroReturn ToStar(int star, HttpRoleInfo hero, CfgMgr tables)
    {
        var after = hero.clone();
        after.star = star;
        var refund = tables.heroStarCfg.getNeedFromTo(hero.heroId, star, hero.star);
        refund.AddRange(LowerToLevelCap(after, tables));
        // Talents and awakening levels that need the lost stars are removed and refunded.
        refund.AddRange(ForgetTalents(after, star, tables));
        refund.AddRange(tables.LowerToAllowed(after, (point, step) => point.HasStars(after, step) && point.HasFront(after, step)));
        return new(after, UsefulStuff.mergeRewards(refund));
    }

    /// <summary>Removes the talents that need more stars, and refunds their books.</summary>
    private static List<rewardItem> ForgetTalents(HttpRoleInfo hero, int star, CfgMgr tables)
    {
        List<rewardItem> refund = [];
        for (int slot = 1; slot <= TalentSlots; slot++)
        {
            if (hero.TalentIn(slot) == 0 || star >= tables.TalentSlotStars(slot)) continue;
            var books = tables.TalentRefunds(tables.runeSkillCfg[hero.TalentIn(slot)]);
            foreach (var (book, count) in books)
                if (count > 0) refund.Add(new((int)rewardItem.RewardType.道具1, book, count, _value: 0));
            hero.SetTalent(slot, talent: 0);
        }
        return refund;
    }

    /// <summary>Lowers the hero to the highest level that his stars allow.</summary>
    private static List<rewardItem> LowerToLevelCap(HttpRoleInfo hero, CfgMgr tables)
    {
        int cap = tables.heroStarCfg[hero.star].lv;
        if (hero.level <= cap) return [];
        int rank = tables.getLvNeedAdv(cap);
        // The sums include the step that led to the lower level. The hero keeps the step to the cap, so it isn't refunded.
        var refund = tables.getLvRewards(hero.level, hero.advance, cap + 1, rank);
        // The refund includes that rank itself, so he can't keep it.
        (hero.level, hero.advance) = (cap, Math.Min(hero.advance, rank - 1));
        return refund;
    }
}

/// <summary>
/// One of the three kinds of reset: which heroes it accepts, its price and its result. Reborn (重生) sets a hero back to level 1, the others
/// (回退, 转生) to six and nine stars.
/// </summary>
public sealed record HeroReturnRule(E_SYSTEM_TYPE Feature, E_GLOBALPAR Price, Func<HttpRoleInfo, bool> Takes,
    Func<HttpRoleInfo, CfgMgr, HeroReturn> Result)
{
    public static readonly HeroReturnRule Reborn = new(E_SYSTEM_TYPE.HeroReborn, E_GLOBALPAR.rebornCost,
        static hero => hero.level > 1, HeroReturn.ToLevelOne);

    public static readonly HeroReturnRule ToSixStars =
        new(E_SYSTEM_TYPE.HeroRollback, E_GLOBALPAR.rollbackCost, static hero => hero.star is >= 7 and <= 9,
            static (hero, tables) => HeroReturn.ToStar(6, hero, tables));

    public static readonly HeroReturnRule ToNineStars =
        new(E_SYSTEM_TYPE.HeroRevive, E_GLOBALPAR.reviveCost, static hero => hero.star >= 10,
            static (hero, tables) => HeroReturn.ToStar(9, hero, tables));

    public (int Item, int Count) Cost(CfgMgr tables)
    {
        string cell = tables.globalParCfg[(int)Price].parameter;
        return (UsefulStuff.toCfgInt(cell, 0, ':'), UsefulStuff.toCfgInt(cell, 1, ':'));
    }
}
