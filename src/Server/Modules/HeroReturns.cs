namespace Toybox.Server;

/// <summary>Heroes who go, or go back to an earlier state, and what is given back for them.</summary>
public sealed class HeroReturns : Module
{
    private const int HighestDismissed = 5;

    [Call("hero.RepatriateHero")]
    private List<HttpResultItem> Dismiss(Player player, Many request)
    {
        Refusal.If(request.ids is not { Length: > 0 and <= 300 }, "请选择要遣返的英雄");
        Refusal.If(request.ids.Distinct().Count() != request.ids.Length, "同一个英雄不能选两次");
        Refusal.If(request.ids.Length >= player.Heroes.Count, "至少要留下一个英雄");
        string[] boxes = Tables.globalParCfg[(int)E_GLOBALPAR.deleteReward].parameter.Split(':');
        List<HttpResultItem> lines = [];
        foreach (string uid in request.ids)
        {
            var hero = player.Hero(uid);
            Refusal.If(hero.star > HighestDismissed || hero.level > 1, "只能遣返1级且不超过5星的英雄");
            player.Heroes.Remove(uid);
            foreach (var line in player.Open(PubUtils.ToInt(boxes[Math.Clamp(hero.quality, 1, boxes.Length) - 1])))
                if (line.itemType != 2 && lines.Find(known => known.itemType == line.itemType && known.itemTypeId == line.itemTypeId) is { } known) known.count += line.count;
                else lines.Add(line);
        }
        player.Did(E_TASK_TARGET.DismissHero, request.ids.Length);
        return lines;
    }

    [Call("hero.RebornHero")]
    private List<HttpResultItem> Reborn(Player player, One request)
    {
        var hero = Returning(player, request, E_GLOBALPAR.rebornCost);
        Refusal.If(hero.level <= 1, "1级的英雄不需要重生");
        var back = Tables.getLvRewards(hero.level, hero.advance, 1, 1);
        hero.level = 1;
        hero.advance = 0;
        return player.Give(Positive(back));
    }

    [Call("hero.RollbackHeroTo6Star")]
    private List<HttpResultItem> BackToSix(Player player, One request) => Rollback(player, request, E_GLOBALPAR.rollbackCost, 6, 7, 9);

    [Call("hero.RollbackHeroTo9Star")]
    private List<HttpResultItem> BackToNine(Player player, One request) => Rollback(player, request, E_GLOBALPAR.reviveCost, 9, 10, 15);

    private List<HttpResultItem> Rollback(Player player, One request, E_GLOBALPAR price, int star, int from, int to)
    {
        var hero = Returning(player, request, price);
        Refusal.If(hero.star < from || hero.star > to, $"只有{from}到{to}星的英雄可以回退");
        var back = Tables.heroStarCfg.getNeedFromTo(hero.heroId, star, hero.star);
        int cap = Tables.heroStarCfg[star].lv;
        if (hero.level > cap)
        {
            int rank = Tables.getLvNeedAdv(cap);
            back.AddRange(Tables.getLvRewards(hero.level, hero.advance, cap, rank));
            (hero.level, hero.advance) = (cap, Math.Min(hero.advance, rank));
        }
        hero.star = star;
        return player.Give(Positive(back));
    }

    private HttpRoleInfo Returning(Player player, One request, E_GLOBALPAR price)
    {
        var hero = player.Hero(request.id);
        Refusal.If(hero.sync > 0, "请先移出共鸣");
        player.Pay(Tables.globalParCfg[(int)price].parameter);
        return hero;
    }

    private static IEnumerable<rewardItem> Positive(IEnumerable<rewardItem> back) => back.Where(line => line.count > 0);

    private sealed record One(string id);
    private sealed record Many(string[] ids);
}
