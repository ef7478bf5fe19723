namespace Toybox.Config;

/// <summary>What a hero becomes when he is taken back to an earlier state, and what the player gets for it.</summary>
public sealed record HeroReturn(int Level, int Advance, int Star, List<rewardItem> Refund)
{
    public static bool CanDismiss(HttpRoleInfo hero) => hero is { star: <= 5, level: <= 1 };

    /// <summary>The reward box that a dismissed hero leaves behind.</summary>
    public static int DismissalBox(HttpRoleInfo hero, CfgMgr tables)
    {
        string[] boxes = tables.globalParCfg[(int)E_GLOBALPAR.deleteReward].parameter.Split(':');
        return PubUtils.ToInt(boxes[Math.Clamp((int)tables.roleCfg[hero.heroId].Quality, 1, boxes.Length) - 1]);
    }

    internal static HeroReturn ToLevelOne(HttpRoleInfo hero, CfgMgr tables) =>
        new(1, 0, hero.star, tables.getLvRewards(hero.level, hero.advance, 1, 1));

    internal static HeroReturn ToStar(int star, HttpRoleInfo hero, CfgMgr tables)
    {
        var refund = tables.heroStarCfg.getNeedFromTo(hero.heroId, star, hero.star);
        int cap = tables.heroStarCfg[star].lv;
        if (hero.level <= cap) return new(hero.level, hero.advance, star, refund);
        int rank = tables.getLvNeedAdv(cap);
        // The sums include the step that led to their lower level. He keeps the step to the cap.
        refund.AddRange(tables.getLvRewards(hero.level, hero.advance, cap + 1, rank));
        // The refund includes that rank itself, so he can't keep it.
        return new(cap, Math.Min(hero.advance, rank - 1), star, refund);
    }
}

/// <summary>One of the three ways back: whom it takes, what it costs and what comes of it.</summary>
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
