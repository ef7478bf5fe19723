namespace Toybox.Server;

/// <summary>Removes heroes or resets them, and gives back what was invested in them.</summary>
public sealed class HeroReturns : Module
{
    [Call("hero.RepatriateHero", Feature = E_SYSTEM_TYPE.HeroDelete)]
    private List<HttpResultItem> Dismiss(Player player, Many request)
    {
        Refusal.If(request.ids is not { Length: > 0 and <= 300 }, "请选择要遣返的英雄");
        Refusal.If(request.ids.Distinct().Count() != request.ids.Length, "同一个英雄不能选两次");
        Refusal.If(request.ids.Length >= player.Heroes.Count, "至少要留下一个英雄");
        List<rewardItem> returns = [];
        foreach (string uid in request.ids)
        {
            var hero = player.Hero(uid);
            Refusal.If(!HeroReturn.CanDismiss(hero), "只能遣返1级且不超过5星的英雄");
            player.Heroes.Remove(uid);
            returns.Add(Player.BoxReward(HeroReturn.DismissalBox(hero, Tables), 1));
            returns.AddRange(HeroReturn.MaterialRefund(hero, Tables));
        }
        player.CountForTasks(E_TASK_TARGET.DismissHero, request.ids.Length);
        return player.Give(returns);
    }

    [Call("hero.RebornHero")]
    private List<HttpResultItem> Reborn(Player player, One request) => ResetHero(player, request, HeroReturnRule.Reborn, "1级的英雄不需要重生");

    [Call("hero.RollbackHeroTo6Star")]
    private List<HttpResultItem> BackToSix(Player player, One request) =>
        ResetHero(player, request, HeroReturnRule.ToSixStars, "只有7到9星的英雄可以回退");

    [Call("hero.RollbackHeroTo9Star")]
    private List<HttpResultItem> BackToNine(Player player, One request) =>
        ResetHero(player, request, HeroReturnRule.ToNineStars, "只有10到15星的英雄可以回退");

    private List<HttpResultItem> ResetHero(Player player, One request, HeroReturnRule rule, string notTaken)
    {
        player.RequireOpen(rule.Feature);
        var hero = player.Hero(request.id);
        Refusal.If(hero.sync > 0, HeroReturn.InResonance);
        Refusal.If(!rule.Takes(hero), notTaken);
        var (item, count) = rule.Cost(Tables);
        player.Pay(item, count);
        var result = rule.Result(hero, Tables);
        hero.clone(result.Hero);
        return player.Give(result.Refund);
    }

    private sealed record One(string id);
    private sealed record Many(string[] ids);
}
