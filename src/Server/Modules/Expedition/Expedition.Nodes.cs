namespace Toybox.Server;

// The events at each kind of node.
public sealed partial class Expedition
{
    // By trap type: none, poison, pitfall, a faint.
    private static readonly int[] TrapChances = [30, 30, 15, 25];

    [Call("expedition.DoNodeEvent", Feature = Feature)]
    private object? Act(Player player, NodeAction request)
    {
        var (node, nodeEvent) = Enter(player, request.nodeId);
        object? reply = request.skip ? Skip(player, nodeEvent) : nodeEvent switch
        {
            ExploreMonsterInfo fight => Settle(player, fight, request),
            ExploreSurvivorInfo survivors => Rescue(player, survivors, request.heroId),
            ExploreTreasureInfo chest => Open(player, chest),
            ExploreMerchantInfo merchant => Buy(player, merchant, request),
            { type: (int)ExploreMapType.Hospital } => Heal(player, nodeEvent),
            _ => Revive(player, nodeEvent, request.heroId),
        };
        Store(node, nodeEvent);
        return reply;
    }

    private static ExploreMonsterInfo? Skip(Player player, ExploreNodeInfo nodeEvent)
    {
        var fight = nodeEvent as ExploreMonsterInfo;
        Refusal.If(!nodeEvent.allowSkip || fight?.IsBeaten() == true, "这里绕不过去");
        nodeEvent.skiped = true;
        CompleteNode(player, nodeEvent);
        Give(player, fight?.skipRewards ?? []);
        return fight;
    }

    private static ExploreMonsterInfo Settle(Player player, ExploreMonsterInfo fight, NodeAction report)
    {
        Refusal.If(fight.IsBeaten(), "这里的守卫已经被打败了");
        if (report is not { heroHp: { Count: > 0 and <= FieldPlan.Positions } heroes, enemyHp: { } enemies }
            || heroes.Values.Any(hp => hp < 0) || enemies.Count != fight.enemyHp.Count || enemies.Any(enemy => enemy is not { curHp: >= 0 }))
            throw new Refusal("战斗结果不正确");

        var party = new ExpeditionParty(player);
        foreach (var (uid, hp) in heroes)
        {
            var hero = party.Member(uid);
            Refusal.If(!party.IsAlive(hero), "倒下的英雄不能上阵");
            party.SetHealth(hero, hp / (double)party.MaxHpOf(hero));
        }
        var fought = fight.enemyHp.Zip(enemies).Where(pair => pair.First.curHp != 0).ToList();
        foreach (var (enemy, reported) in fought) enemy.curHp = Math.Min(enemy.hp, reported!.curHp);
        // If both sides die together, it counts as a loss, so one enemy is left with 1 health.
        if (fight.IsBeaten() && heroes.Values.All(hp => hp == 0)) fought[^1].First.curHp = 1;
        foreach (var enemy in fight.enemyHp) enemy.alive = enemy.curHp != 0;
        if (!fight.IsBeaten()) return fight;

        Give(player, fight.fightRewards);
        if (fight.type != (int)ExploreMapType.Boss) fight.buffList = new ExpeditionEvents(player).Blessings();
        if (fight.buffList.Count == 0) CompleteNode(player, fight);
        return fight;
    }

    private static ReqExploreSurvivorInfo Rescue(Player player, ExploreSurvivorInfo survivors, string? uid)
    {
        var hero = survivors.heros.Find(offered => offered.id == uid) ?? throw new Refusal("这里没有这位旅人");
        player.Part<ExpeditionState>().rescued.Add(hero);
        CompleteNode(player, survivors);
        return new() { heroInfo = hero, heroStatus = new ExpeditionParty(player).StatusOf(hero) };
    }

    private static Dictionary<string, int> Heal(Player player, ExploreNodeInfo hospital)
    {
        var party = new ExpeditionParty(player);
        var living = party.Members.Where(party.IsAlive).ToList();
        foreach (var hero in living) party.SetHealth(hero, 1);
        CompleteNode(player, hospital);
        return living.ToDictionary(hero => hero.id, party.MaxHpOf);
    }

    private static ExploreHeroInfo Revive(Player player, ExploreNodeInfo cemetery, string? uid)
    {
        var party = new ExpeditionParty(player);
        var hero = party.Member(uid);
        party.SetHealth(hero, 1);
        CompleteNode(player, cemetery);
        return party.StatusOf(hero);
    }

    private ExploreTreasureResult? Open(Player player, ExploreTreasureInfo chest)
    {
        // The trap is drawn before the chest's reward, so that it can't hit a hero who comes out of the chest.
        var trap = chest.type == (int)ExploreMapType.Treasure1 ? Spring(player) : null;
        Give(player, chest.rewards);
        CompleteNode(player, chest);
        return trap;
    }

    private ExploreTreasureResult Spring(Player player)
    {
        var party = new ExpeditionParty(player);
        var living = party.Members.Where(party.IsAlive).OrderByDescending(hero => hero.CE).ToList();
        int trap = living.Count == 0 ? 0 : player.Pick(TrapChances);
        // A trap never kills the last living hero.
        if (trap == ExploreTreasureResult.Pitfall && living.Count == 1) trap = ExploreTreasureResult.Faint;
        if (trap == 0) return new();

        // A trap hits a hero in the line-up, because hurting heroes who don't fight would cost the player nothing.
        var unlucky = living[World.Dice.Range(0, Math.Min(living.Count, FieldPlan.Positions))];
        var (victims, left) = trap switch
        {
            ExploreTreasureResult.Poison => (living, .8),
            ExploreTreasureResult.Faint => ([unlucky], .5),
            _ => ([unlucky], 0),
        };
        foreach (var hero in victims) party.SetHealth(hero, party.HealthOf(hero) * left);
        return new() { trapType = trap, heroStatus = [.. victims.Select(party.StatusOf)] };
    }

    private ShopGoodsInfo Buy(Player player, ExploreMerchantInfo merchant, NodeAction request)
    {
        var goods = merchant.shop.goods.Find(offered => offered.goodsId == request.goodsId) ?? throw new Refusal("货郎没有这件东西");
        Refusal.If(goods.buyCount > 0, "已经卖完了");
        Refusal.If(request.count != 1, "每样只有一件");
        player.Pay(goods.price[0].coinId, goods.price[0].price);
        player.GivePaid(Tables.goodsInfoCfg[goods.goodsId].item!);
        goods.buyCount = 1;
        return goods;
    }

    private static void Give(Player player, List<HttpResultItem> lines) =>
        player.Give(lines.Select(line => new rewardItem(line.itemType, line.itemTypeId, line.count, line.itemValue)));

    private sealed record NodeAction(
        int nodeId, bool skip = false, string? heroId = null, int goodsId = 0, long count = 0,
        Dictionary<string, int>? heroHp = null, List<ExploreHeroInfo?>? enemyHp = null);
}
