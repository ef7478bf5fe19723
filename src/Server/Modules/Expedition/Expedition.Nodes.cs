namespace Toybox.Server;

// What the player does at each kind of node of the expedition.
public sealed partial class Expedition
{
    /// <summary>How likely each trap in a suspicious chest is, in percent: none, poison, a pitfall, a faint. The index is its type.</summary>
    private static readonly int[] TrapChances = [30, 30, 15, 25];

    /// <summary>Deals with the event at a node. The result depends on the kind of the event.</summary>
    [Call("expedition.DoNodeEvent", Feature = Feature)]
    private object? DoEvent(Player player, EventRequest request)
    {
        var (node, nodeEvent) = Enter(player, request.nodeId);
        object? reply = request.skip ? Skip(player, nodeEvent) : nodeEvent switch
        {
            ExploreMonsterInfo fight => ReportFight(player, fight, request),
            ExploreSurvivorInfo survivors => Rescue(player, survivors, request.heroId),
            ExploreTreasureInfo chest => Open(player, chest),
            ExploreMerchantInfo merchant => Buy(player, merchant, request),
            { type: (int)ExploreMapType.Hospital } => Heal(player, nodeEvent),
            // Only the cemetery is left.
            _ => Revive(player, nodeEvent, request.heroId),
        };
        SaveEvent(node, nodeEvent);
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

    /// <summary>
    /// Applies the health that the client reports after a fight. The player may fight the same guards again until they are beaten.
    /// </summary>
    private static ExploreMonsterInfo ReportFight(Player player, ExploreMonsterInfo fight, EventRequest report)
    {
        Refusal.If(fight.IsBeaten(), "这里的守卫已经被打败了");
        var heroes = report.heroHp ?? [];
        var enemies = report.enemyHp ?? [];
        bool areHeroesValid = heroes.Count is > 0 and <= FieldPlan.Positions && heroes.Values.All(hp => hp >= 0);
        bool areEnemiesValid = enemies.Count == fight.enemyHp.Count && enemies.TrueForAll(enemy => enemy is { curHp: >= 0 });
        Refusal.If(!areHeroesValid || !areEnemiesValid, "战斗结果不正确");

        var party = new ExpeditionParty(player);
        foreach (var (uid, hp) in heroes)
        {
            var hero = party.Member(uid);
            // This also undoes the changes to the heroes before him.
            Refusal.If(!party.IsAlive(hero), "倒下的英雄不能上阵");
            party.SetHealth(hero, hp / (double)party.MaxHpOf(hero));
        }
        // Enemies who were dead before the fight stay dead. Before their first fight, their current health is -1, which stands for unhurt.
        var livingEnemies = fight.enemyHp.Zip(enemies).Where(pair => pair.First.curHp != 0).ToList();
        foreach (var (enemy, reported) in livingEnemies) enemy.curHp = Math.Min(enemy.hp, reported!.curHp);
        // If both sides die together, it counts as a loss, so one enemy is left with 1 health.
        if (fight.IsBeaten() && heroes.Values.All(hp => hp == 0)) livingEnemies[^1].First.curHp = 1;
        foreach (var enemy in fight.enemyHp) enemy.alive = enemy.curHp != 0;
        if (!fight.IsBeaten()) return fight;

        Give(player, fight.fightRewards);
        if (fight.type != (int)ExploreMapType.Boss) fight.buffList = new ExpeditionEvents(player).DrawBlessings();
        // If there are blessings to choose from, choosing one completes the node.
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
        foreach (var hero in living) party.SetHealth(hero, share: 1);
        CompleteNode(player, hospital);
        return living.ToDictionary(hero => hero.id, party.MaxHpOf);
    }

    private static ExploreHeroInfo Revive(Player player, ExploreNodeInfo cemetery, string? uid)
    {
        var party = new ExpeditionParty(player);
        var hero = party.Member(uid);
        party.SetHealth(hero, share: 1);
        CompleteNode(player, cemetery);
        return party.StatusOf(hero);
    }

    private ExploreTreasureResult? Open(Player player, ExploreTreasureInfo chest)
    {
        // The trap is drawn before the chest's reward, so that it can't hit a hero who comes out of the chest.
        bool isSuspicious = chest.type == (int)ExploreMapType.Treasure1;
        var trap = isSuspicious ? TriggerTrap(player) : null;
        Give(player, chest.rewards);
        CompleteNode(player, chest);
        return trap;
    }

    private ExploreTreasureResult TriggerTrap(Player player)
    {
        const int NoTrap = 0;
        var party = new ExpeditionParty(player);
        var living = party.Members.Where(party.IsAlive).OrderByDescending(hero => hero.CE).ToList();
        int trap = living.Count == 0 ? NoTrap : player.Pick(TrapChances);
        // A trap never kills the last living hero.
        if (trap == ExploreTreasureResult.Pitfall && living.Count == 1) trap = ExploreTreasureResult.Faint;
        if (trap == NoTrap) return new();

        // One of the five strongest is hit, because hurting heroes who don't fight would cost the player nothing.
        var unlucky = living[World.Dice.Range(0, Math.Min(living.Count, FieldPlan.Positions))];
        // Poison costs all heroes a fifth of their health, a faint costs one hero half of it, and a pitfall kills him.
        var (victims, healthFactor) = trap switch
        {
            ExploreTreasureResult.Poison => (living, .8),
            ExploreTreasureResult.Faint => ([unlucky], .5),
            _ => ([unlucky], 0),
        };
        foreach (var hero in victims) party.SetHealth(hero, party.HealthOf(hero) * healthFactor);
        return new() { trapType = trap, heroStatus = [.. victims.Select(party.StatusOf)] };
    }

    /// <summary>
    /// Buys one of the merchant's goods. The node isn't completed by that, so the player can buy more and then leaves by skipping it.
    /// </summary>
    private ShopGoodsInfo Buy(Player player, ExploreMerchantInfo merchant, EventRequest request)
    {
        var goods = merchant.shop.goods.Find(offered => offered.goodsId == request.goodsId) ?? throw new Refusal("货郎没有这件东西");
        Refusal.If(goods.buyCount > 0, "已经卖完了");
        Refusal.If(request.count != 1, "每样只有一件");
        player.Pay(goods.price[0].coinId, goods.price[0].price);
        player.GivePaid(Tables.goodsInfoCfg[goods.goodsId].item!);
        goods.buyCount = 1;
        return goods;
    }

    /// <summary>Gives the rewards that the client was shown with the event.</summary>
    private static void Give(Player player, List<HttpResultItem> lines) =>
        player.Give(lines.Select(Player.ToReward));

    /// <param name="skip">The party goes on without dealing with the event.</param>
    /// <param name="heroId">The uid of the hero to rescue or revive.</param>
    /// <param name="goodsId">What to buy from the merchant, and how many.</param>
    /// <param name="heroHp">After a fight: the health of the heroes who fought, by uid.</param>
    /// <param name="enemyHp">After a fight: the health of the enemies, by position.</param>
    private sealed record EventRequest(
        int nodeId, bool skip = false, string? heroId = null, int goodsId = 0, long count = 0,
        Dictionary<string, int>? heroHp = null, List<ExploreHeroInfo?>? enemyHp = null);
}
