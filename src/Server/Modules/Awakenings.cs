namespace Toybox.Server;

/// <summary>The awakening tree of a hero (觉醒): its points are upgraded with other heroes, and open skills to choose from.</summary>
public sealed class Awakenings : Module
{
    [Call("hero.UpgradeAwakeLevel", Feature = E_SYSTEM_TYPE.HeroAwake)]
    private List<HttpResultItem> Upgrade(Player player, UpgradeRequest request)
    {
        var hero = player.Hero(request.uid);
        var point = PointsOf(hero).Find(row => row.pointID == request.pos) ?? throw new Refusal("没有这个穴位");
        int syncLevel = player.ReadOnly<Resonance>().info.sync_lv;
        Refusal.If(!Tables.MayAwaken(hero, syncLevel), "觉醒条件不足");
        if (point.RefusalReason(hero, syncLevel) is { } reason) throw new Refusal(reason);
        int level = hero.getPointLv(point.pointID);
        // The hero remembers what was paid, to give it back when his awakening is reset. Heroes of any camp and of the same camp
        // are kept apart; copies of the hero himself aren't reported here.
        var refunds = Materials.Pay(player, hero, point.Costs(level), request.heros, request.items, onPaid: (kind, card) =>
        {
            if (kind == CostKind.AnyHero) hero.awake_cards = [.. hero.awake_cards ?? [], card];
            else hero.awake_camp_cards = [.. hero.awake_camp_cards ?? [], card];
        });
        hero.setPointLv(point.pointID, level + 1);
        return refunds;
    }

    [Call("hero.SetAwakeSkill", Feature = E_SYSTEM_TYPE.HeroAwake)]
    private void SetSkill(Player player, SkillRequest request)
    {
        var hero = player.Hero(request.uid);
        Refusal.If(request.skill is < 0 or > 1 || request.pos is < 1 or > 2, "没有这个觉醒技能");
        if (request.pos == 1) hero.awake_skill_1 = request.skill;
        else hero.awake_skill_2 = request.skill;
    }

    [Call("hero.RollbackAwakeLevel", Feature = E_SYSTEM_TYPE.HeroAwake)]
    private List<HttpResultItem> Rollback(Player player, HeroRequest request)
    {
        var hero = player.Hero(request.uid);
        Refusal.If(hero.getTotalLv() == 0, "这个英雄还没有觉醒");
        // No level is allowed, so all of them are taken back.
        var refund = Tables.LowerToAllowed(hero, static (_, _) => false);
        hero.awake_skill_1 = hero.awake_skill_2 = 0;
        return player.Give(refund);
    }

    private List<AwakePropCfg> PointsOf(HttpRoleInfo hero) => Tables.awakePropCfg.getGroup(hero.camp) ?? [];

    private sealed record HeroRequest(string uid);

    /// <param name="pos">The point of the tree.</param>
    private sealed record UpgradeRequest(string uid, int pos, string[]? heros, Dictionary<string, int>? items);

    /// <param name="pos">1 or 2: the hero has two awakening skills.</param>
    /// <param name="skill">0 or 1: each of them comes in two forms.</param>
    private sealed record SkillRequest(string uid, int pos, int skill);
}
