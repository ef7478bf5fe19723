namespace Toybox.Server;

/// <summary>Raising heroes.</summary>
public sealed class HeroGrowth : Module
{
    private const int MostLevelsAtOnce = 5;

    [Call("hero.LevelUp")]
    private void LevelUp(Player player, Levels request)
    {
        var hero = player.Hero(request.id);
        Refusal.If(request.level is < 1 or > MostLevelsAtOnce, $"一次最多升{MostLevelsAtOnce}级");
        Refusal.If(hero.sync > 0, "共鸣中的英雄不能升级");
        for (int i = 0; i < request.level; i++)
        {
            var row = Tables.heroLevelCfg[hero.level];
            Refusal.If(row.id == 0 || Tables.heroLevelCfg[hero.level + 1].id == 0, "已经是最高等级");
            Refusal.If(row.advance > hero.advance, "请先进阶");
            Refusal.If(Tables.getLvNeedStar(hero.level + 1) > hero.star, "请先升星");
            player.Pay(E_ITEM_EASY.gold, row.coin);
            player.Pay(E_ITEM_EASY.heroExp, row.item1);
            hero.level++;
        }
        player.Did(E_TASK_TARGET.LevelUpHero, request.level);
    }

    private sealed record Levels(string id, int level);
}
