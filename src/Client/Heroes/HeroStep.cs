namespace Toybox.Client;

/// <summary>What a hero can become next, and what it costs: a rank when his level asks for one, else as many levels as can be
/// paid at once.</summary>
/// <param name="Levels">0 when not even one can be paid; the costs are those of one then.</param>
/// <param name="Rank">The rank that comes first; nothing when levels are next.</param>
public sealed record HeroStep(int Levels, HeroAdvanceCfg? Rank, IReadOnlyList<(int Item, int Count)> Costs)
{
    public const int MostLevels = 5;

    /// <summary>The first item of which there isn't enough; 0 when nothing is missing.</summary>
    public int Lacking => FirstLacking(Costs);

    public static int FirstLacking(IEnumerable<(int Item, int Count)> costs) =>
        costs.FirstOrDefault(static cost => NetworkMgr.inst.getItemCount(cost.Item) < cost.Count).Item;

    public static HeroStep Of(HttpRoleInfo hero)
    {
        var tables = CfgMgr.inst;
        int needed = tables.heroLevelCfg.getItem(hero.level).advance;
        if (hero.advance < needed)
        {
            var rank = tables.heroAdvanceCfg.getItem(hero.advance + 1);
            (int, int)[] costs = [(E_ITEM_EASY.gold, rank.coin), (E_ITEM_EASY.heroExp, rank.item1), (E_ITEM_EASY.lvStone, rank.item2)];
            return new(0, rank, [.. costs.Where(static cost => cost.Item2 > 0)]);
        }
        long gold = NetworkMgr.inst.getItemCount(E_ITEM_EASY.gold), exp = NetworkMgr.inst.getItemCount(E_ITEM_EASY.heroExp);
        int highest = tables.heroStarCfg.getItem(hero.star).lv, levels = 0, coins = 0, exps = 0;
        for (int level = hero.level; level < Math.Min(highest, hero.level + MostLevels); level++)
        {
            var row = tables.heroLevelCfg.getItem(level);
            bool isPaid = gold >= coins + row.coin && exp >= exps + row.item1;
            // From here on the hero needs a higher rank first.
            if (hero.advance < row.advance || !isPaid && levels > 0) break;
            (coins, exps) = (coins + row.coin, exps + row.item1);
            if (!isPaid) break;
            levels++;
        }
        return new(levels, null, [(E_ITEM_EASY.gold, coins), (E_ITEM_EASY.heroExp, exps)]);
    }
}
