namespace Toybox.Server;

/// <summary>Raising heroes: levels, ranks, stars.</summary>
public sealed class HeroGrowth : Module
{
    private const int MaxLevelsAtOnce = HeroStep.MaxLevels, LastStar = 15;

    /// <summary>Raises the hero by some levels. If he can't rise by all of them, the call is refused and he keeps his level.</summary>
    [Call("hero.LevelUp")]
    private void LevelUp(Player player, LevelUpRequest request)
    {
        var hero = player.Hero(request.id);
        Refusal.If(request.level is < 1 or > MaxLevelsAtOnce, $"一次最多升{MaxLevelsAtOnce}级");
        Refusal.If(hero.sync > 0, "共鸣中的英雄不能升级");
        for (int i = 0; i < request.level; i++)
        {
            var row = Tables.heroLevelCfg[hero.level];
            bool isLastLevel = row.id == 0 || Tables.heroLevelCfg[hero.level + 1].id == 0;
            Refusal.If(isLastLevel, "已经是最高等级");
            Refusal.If(Tables.NeedsRank(hero.level, hero.advance), "请先进阶");
            Refusal.If(hero.level >= Tables.heroStarCfg.getItem(hero.star).lv, "请先升星");
            player.Pay(row.Costs);
            hero.level++;
        }
        player.CountForTasks(E_TASK_TARGET.LevelUpHero, request.level);
    }

    /// <summary>Raises the hero's rank, which the account calls "advance".</summary>
    [Call("hero.UpgradeAdvance")]
    private void RankUp(Player player, HeroRequest request)
    {
        var hero = player.Hero(request.id);
        var row = Tables.heroAdvanceCfg[hero.advance + 1];
        Refusal.If(row.id == 0, "已经是最高阶");
        Refusal.If(!Tables.NeedsRank(hero.level, hero.advance), "英雄等级不足");
        player.Pay(row.Costs);
        hero.advance++;
        player.CountForTasks(E_TASK_TARGET.AdvanceHero);
    }

    [Call("hero.UpgradeStar")]
    private List<HttpResultItem> UpgradeStar(Player player, StarRequest request)
    {
        var hero = player.Hero(request.id);
        string cost = Tables.heroStarCfg[hero.star].costhero;
        Refusal.If(hero.star >= LastStar || !UsefulStuff.isNotNullCfgValue(cost), "已经是最高星级");
        var refunds = Materials.Pay(player, hero, MaterialCost.Parse(cost), request.heros, request.items);
        hero.star++;
        // A task can ask for heroes who were raised to a certain star.
        player.CountForTasks(E_TASK_TARGET.StarUpHero, detail: hero.star);
        return refunds;
    }

    private sealed record HeroRequest(string id);

    /// <param name="level">How many levels the hero rises.</param>
    private sealed record LevelUpRequest(string id, int level);

    /// <param name="heros">The heroes that are used up, by uid.</param>
    /// <param name="items">The cards that are used instead of heroes: how many of each, by item id.</param>
    private sealed record StarRequest(string id, string[]? heros, Dictionary<string, int>? items);
}
