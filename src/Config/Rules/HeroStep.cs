namespace Toybox.Config;

/// <summary>
/// The next upgrade of a hero and its costs: a rank if his level needs one, otherwise as many levels as the player can pay at once.
/// </summary>
/// <param name="Levels">
/// The number of levels; 0 when the player can't pay even one. The costs are then those of one level, or nothing at the highest level.
/// </param>
/// <param name="Rank">The next rank; null when levels are next.</param>
/// <param name="MissingItem">The first item that the player has too little of; 0 when he has enough of all.</param>
public sealed record HeroStep(int Levels, HeroAdvanceCfg? Rank, IReadOnlyList<(int Item, int Count)> Costs, int MissingItem = 0)
{
    /// <summary>How many levels one tap buys at most.</summary>
    public const int MaxLevels = 5;

    public bool IsPayable => Rank != null ? MissingItem == 0 : Levels > 0;

    /// <param name="held">How many of an item the player has.</param>
    public static HeroStep Of(HttpRoleInfo hero, CfgMgr tables, Func<int, long> held)
    {
        if (tables.NeedsRank(hero.level, hero.advance))
        {
            var rank = tables.heroAdvanceCfg[hero.advance + 1];
            return new(Levels: 0, rank, rank.Costs, rank.Costs.FirstMissing(held));
        }

        var step = new HeroStep(Levels: 0, Rank: null, [(E_ITEM_EASY.gold, 0), (E_ITEM_EASY.heroExp, 0)]);
        int highestLevel = Math.Min(tables.heroStarCfg[hero.star].lv, hero.level + MaxLevels);
        for (int level = hero.level; level < highestLevel && !tables.NeedsRank(level, hero.advance); level++)
        {
            // The costs of all levels so far and of this one.
            (int Item, int Count)[] costs = [.. step.Costs.Zip(tables.heroLevelCfg[level].Costs,
                static (sum, next) => (sum.Item, sum.Count + next.Count))];
            int missing = costs.FirstMissing(held);
            if (missing > 0) return step.Levels > 0 ? step : new(Levels: 0, Rank: null, costs, missing);
            step = new(step.Levels + 1, Rank: null, costs);
        }
        return step;
    }
}
