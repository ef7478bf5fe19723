namespace Toybox.Server;

/// <summary>Removes heroes or resets them, and gives back what was invested in them.</summary>
public sealed class HeroReturns : Module
{
    /// <summary>Dismisses all these heroes. If one of them can't be dismissed, the call is refused and all stay.</summary>
    [Call("hero.RepatriateHero", Feature = E_SYSTEM_TYPE.HeroDelete)]
    private List<HttpResultItem> Dismiss(Player player, DismissRequest request)
    {
        Refusal.If(request.ids is not { Length: > 0 and <= HeroLimits.HighestLimit }, "请选择要遣返的英雄");
        Refusal.If(request.ids.Distinct().Count() != request.ids.Length, "同一个英雄不能选两次");
        Refusal.If(request.ids.Length >= player.Heroes.Count, "至少要留下一个英雄");
        List<rewardItem> refunds = [];
        foreach (string uid in request.ids)
        {
            var hero = player.Hero(uid);
            Refusal.If(!HeroReturn.CanDismiss(hero), "只能遣返1级且不超过5星的英雄");
            player.Heroes.Remove(uid);
            refunds.Add(Player.BoxReward(HeroReturn.DismissalBox(hero, Tables), count: 1));
            refunds.AddRange(HeroReturn.MaterialRefund(hero, Tables));
        }
        player.CountForTasks(E_TASK_TARGET.DismissHero, request.ids.Length);
        return player.Give(refunds);
    }

    [Call("hero.RebornHero")]
    private List<HttpResultItem> ResetLevel(Player player, ResetRequest request) =>
        ResetHero(player, request, HeroReturnRule.Reborn, refusal: "1级的英雄不需要重生");

    [Call("hero.RollbackHeroTo6Star")]
    private List<HttpResultItem> ResetToSixStars(Player player, ResetRequest request) =>
        ResetHero(player, request, HeroReturnRule.ToSixStars, refusal: "只有7到9星的英雄可以回退");

    [Call("hero.RollbackHeroTo9Star")]
    private List<HttpResultItem> ResetToNineStars(Player player, ResetRequest request) =>
        ResetHero(player, request, HeroReturnRule.ToNineStars, refusal: "只有10到15星的英雄可以转生");

    /// <param name="refusal">What the player reads when the rule doesn't fit the hero.</param>
    private List<HttpResultItem> ResetHero(Player player, ResetRequest request, HeroReturnRule rule, string refusal)
    {
        player.RequireOpen(rule.Feature);
        var hero = player.Hero(request.id);
        Refusal.If(hero.sync > 0, HeroReturn.InResonance);
        Refusal.If(!rule.Takes(hero), refusal);
        var (item, count) = rule.Cost(Tables);
        player.Pay(item, count);
        var result = rule.Result(hero, Tables);
        // Copies the new values to the stored hero.
        hero.clone(result.Hero);
        return player.Give(result.Refund);
    }

    private sealed record ResetRequest(string id);
    private sealed record DismissRequest(string[] ids);
}
