using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// Expeditions (迷城): the player's heroes walk from node to node through a map, and each node has an event. The tests use the game's own
/// tables, and only compare results with what the server has shown before.
/// </summary>
public sealed class ExpeditionTests : IDisposable
{
    /// <summary>The call for the event of any node. Its request depends on the kind of the event.</summary>
    private const string DoEvent = "expedition.DoNodeEvent";

    /// <summary>An item that only expeditions give.</summary>
    private const int BronzeKeys = 15;

    private static readonly TableSet Tables = TableSet.Load(GameTables.Text);

    private readonly ServerFixture server = new(tables: Tables);
    private readonly Caller player;

    /// <summary>The uids of two of the player's heroes.</summary>
    private readonly string firstHero, secondHero;

    public ExpeditionTests()
    {
        const int NeZha = 10402, Mulan = 30401;
        player = server.Login();
        server.Change(player.Uid, account =>
        {
            // Unlocks expeditions.
            account.Part<Story>().stage = 30;
            account.AddHero(NeZha);
            account.AddHero(Mulan);
        });
        (firstHero, secondHero) = (CurrentRun().heros[0].id, CurrentRun().heros[1].id);
    }

    [Fact]
    public void Every_map_has_all_kinds_of_nodes_and_every_node_lies_on_a_path_to_the_boss()
    {
        HashSet<int> ids = [];
        for (int i = 0; i < 20; i++)
        {
            var map = CurrentRun().map;
            var nodes = map.SelectMany(floor => floor).ToList();
            Assert.Equal(Enum.GetValues<ExploreMapType>().Length, nodes.DistinctBy(node => node.type).Count());
            // The ids of earlier runs aren't used again.
            Assert.All(nodes, node => Assert.True(ids.Add(node.id)));
            foreach (var (floor, nextFloor) in map.Zip(map.Skip(1)))
            {
                Assert.All(floor, node => Assert.Contains(nextFloor, node.LeadsTo));
                Assert.All(nextFloor, next => Assert.Contains(floor, node => node.LeadsTo(next)));
            }
            EndRun();
        }
    }

    [Fact]
    public void A_win_gives_the_shown_rewards_once_and_the_choice_of_a_blessing_completes_the_node()
    {
        const int AnyBlessing = 5101;
        var fight = RevealFirstFight();
        var nextNode = CurrentRun().map[1][0];
        Assert.Equal("那里还看不清", player.Refusal("expedition.NodeEvent", new { nodeId = new[] { nextNode.id } }));
        Assert.Equal("先打败这里的守卫", ChooseBlessing(fight, AnyBlessing));
        Assert.Equal("这里绕不过去", player.Refusal(DoEvent, new { fight.nodeId, skip = true }));

        var victory = Report(fight, enemyHp: 0, (firstHero, 1));
        var won = player.Call<ExploreMonsterInfo>(DoEvent, victory);
        Assert.Equal("这里的守卫已经被打败了", player.Refusal(DoEvent, victory));
        Assert.All(fight.fightRewards, line => Assert.Equal(line.count, player.Items(line.itemTypeId)));
        // The player can see the next node now, but not enter it.
        Reveal<ExploreNodeInfo>(nextNode);
        Assert.Equal("现在去不了那里", player.Refusal(DoEvent, new { nodeId = nextNode.id }));
        Assert.Equal("这里没有这个祝福", ChooseBlessing(fight, 1));

        Assert.Equal("", ChooseBlessing(fight, won.buffList[1]));
        Assert.Equal("现在去不了那里", ChooseBlessing(fight, won.buffList[0]));
        Assert.Equal([won.buffList[1]], Status(secondHero).buffs);
        Assert.Equal(1, server.World.ReadAccount(player.Uid)!.ReadOnly<TaskCounters>().done[(int)E_TASK_TARGET.ExpeditionNode]);
    }

    [Fact]
    public void Health_is_kept_after_a_restart_and_as_the_same_share_when_a_hero_levels_up()
    {
        var fight = RevealFirstFight();
        player.Call(DoEvent, Report(fight, enemyHp: 9, (firstHero, 0), (secondHero, Status(secondHero).hp / 2)));
        server.Change(player.Uid, account => account.Hero(secondHero).level = 30);
        server.Stop();
        server.StartAgain();

        Assert.Equal(.5, Status(secondHero).curHp / (double)Status(secondHero).hp, tolerance: .01);
        Assert.False(Status(firstHero).alive);
        // Empty positions of the enemies' line-up have no health.
        Assert.Equal(fight.enemyHp.Select(enemy => enemy.hp > 0 ? 9 : 0), RevealFirstFight().enemyHp.Select(enemy => enemy.curHp));
        Assert.Equal("倒下的英雄不能上阵", player.Refusal(DoEvent, Report(fight, enemyHp: 0, (firstHero, 5))));
    }

    [Fact]
    public void The_enemies_match_the_greatest_strength_that_the_team_has_had_on_the_run()
    {
        int matching = BossLevelFor(levelAtStart: 60, levelLater: 60);
        Assert.Equal(matching, BossLevelFor(levelAtStart: 60, levelLater: 10));
        Assert.True(BossLevelFor(levelAtStart: 60, levelLater: 90) > matching);
        Assert.True(BossLevelFor(levelAtStart: 10, levelLater: 10) < matching);
        // An older version stored the strength without the team's combat power, and with a member that no longer exists.
        var oldStrength = Json.Read<TeamStrength>("""{"level":60,"star":6,"might":4e9}""")!;
        Assert.Equal(matching, BossLevelFor(levelAtStart: 60, levelLater: 60, changeState: state => state.strength = oldStrength));

        int BossLevelFor(int levelAtStart, int levelLater, Action<ExpeditionState>? changeState = null)
        {
            EndRun();
            server.Change(player.Uid, account => account.SetTeam(levelAtStart));
            player.Call(DoEvent, Report(RevealFirstFight(), enemyHp: 0, (firstHero, 1)));
            server.Change(player.Uid, account =>
            {
                account.SetTeam(levelLater);
                changeState?.Invoke(account.Part<ExpeditionState>());
            });
            // The third value of the enemies' cell is their level.
            return int.Parse(MoveBefore<ExploreMonsterInfo>(ExploreMapType.Boss).enemyInfo.Split('|')[2]);
        }
    }

    [Fact]
    public void A_fight_in_which_both_sides_die_is_lost()
    {
        var after = player.Call<ExploreMonsterInfo>(DoEvent, Report(RevealFirstFight(), enemyHp: 0, (firstHero, 0)));
        Assert.False(after.IsBeaten());
        Assert.Empty(after.buffList);
        Assert.Equal(0, player.Items(BronzeKeys));
    }

    [Theory]
    [InlineData("""{"nodeId":NODE}""")]
    [InlineData("""{"nodeId":-7}""")]
    [InlineData("""{"nodeId":NODE,"heroHp":{},"enemyHp":[{},{},{},{},{}]}""")]
    [InlineData("""{"nodeId":NODE,"heroHp":{"stranger":1},"enemyHp":[{},{},{},{},{}]}""")]
    [InlineData("""{"nodeId":NODE,"heroHp":{"HERO":-1},"enemyHp":[{},{},{},{},{}]}""")]
    [InlineData("""{"nodeId":NODE,"heroHp":{"HERO":1},"enemyHp":[{}]}""")]
    [InlineData("""{"nodeId":NODE,"heroHp":{"HERO":1},"enemyHp":[null,{},{},{},{}]}""")]
    public void An_invalid_report_is_refused_and_changes_nothing(string report)
    {
        var fight = RevealFirstFight();
        Assert.Equal(400, player.Ask<object>(DoEvent, report.Replace("NODE", $"{fight.nodeId}").Replace("HERO", firstHero)).code);
        Assert.Equal(0, CurrentRun().curMapNodeId);
        Assert.Equal(0, player.Items(BronzeKeys));
    }

    [Fact]
    public void The_hospital_heals_living_heroes_and_the_cemetery_or_an_item_revives_dead_ones()
    {
        SetHealth((firstHero, 0), (secondHero, .3));
        player.Call(DoEvent, new { MoveBefore<ExploreNodeInfo>(ExploreMapType.Hospital).nodeId });
        Assert.Equal(0, Status(firstHero).curHp);
        Assert.Equal(Status(secondHero).hp, Status(secondHero).curHp);

        SetHealth((secondHero, 0));
        player.Call(DoEvent, new { MoveBefore<ExploreNodeInfo>(ExploreMapType.Cemetery).nodeId, heroId = firstHero });
        Assert.Equal(Status(firstHero).hp, Status(firstHero).curHp);
        Assert.Equal(0, Status(secondHero).curHp);

        Assert.Equal("还魂铃不足", player.Refusal("expedition.Revive"));
        server.SetItem(player.Uid, ExpeditionRules.ReviveItem, 2);
        player.Call("expedition.Revive");
        // All heroes are alive now, so the second item stays.
        Assert.NotEqual("", player.Refusal("expedition.Revive"));
        Assert.True(Status(secondHero).alive);
        Assert.Equal(1, player.Items(ExpeditionRules.ReviveItem));
    }

    [Fact]
    public void A_hired_survivor_fights_until_the_run_is_over()
    {
        var camp = MoveBefore<ExploreSurvivorInfo>(ExploreMapType.Camo);
        string survivor = camp.heros[2].id;
        Assert.Equal("这里没有这位旅人", player.Refusal(DoEvent, new { camp.nodeId, heroId = firstHero }));
        player.Call(DoEvent, new { camp.nodeId, heroId = survivor });
        player.Call(DoEvent, Report(MoveBefore<ExploreMonsterInfo>(ExploreMapType.Boss), enemyHp: 0, (survivor, 1)));
        Assert.Equal(1, Assert.Single(CurrentRun().hireHeros).heroStatus.curHp);
        var bossNode = CurrentRun().map[^1][0];
        Assert.True(Reveal<ExploreMonsterInfo>(bossNode).passed);

        EndRun();
        Assert.Empty(CurrentRun().hireHeros);
        Assert.Equal(0, CurrentRun().curMapNodeId);
    }

    /// <summary>Treasure1 is a chest that may have a trap, which hurts heroes. The player can leave it closed.</summary>
    [Theory, InlineData(ExploreMapType.Treasure, false), InlineData(ExploreMapType.Treasure1, false), InlineData(ExploreMapType.Treasure1, true)]
    public void A_chest_gives_the_shown_reward_once_unless_the_player_skips_it(ExploreMapType kind, bool skip)
    {
        var chest = MoveBefore<ExploreTreasureInfo>(kind);
        var reward = Assert.Single(chest.rewards);
        long before = player.Items(reward.itemTypeId);
        var trap = player.Ask<ExploreTreasureResult>(DoEvent, new { chest.nodeId, skip }).data;
        Assert.Equal("现在去不了那里", player.Refusal(DoEvent, new { chest.nodeId }));
        Assert.Equal(before + (skip ? 0 : reward.count), player.Items(reward.itemTypeId));
        var reportedVictims = trap?.heroStatus.Select(hero => hero.id) ?? [];
        var woundedHeroes = CurrentRun().heros.Where(hero => hero.curHp < hero.hp).Select(hero => hero.id);
        Assert.Equal(reportedVictims.Order(), woundedHeroes.Order());
    }

    [Fact]
    public void The_merchant_sells_each_thing_once_at_its_price()
    {
        var merchant = MoveBefore<ExploreMerchantInfo>(ExploreMapType.Shop);
        var goods = merchant.shop.goods[0];
        var price = goods.price[0];
        string Buy(long count) => player.Refusal(DoEvent, new { merchant.nodeId, goods.goodsId, count });
        server.SetItem(player.Uid, price.coinId, price.price - 1);
        Assert.EndsWith("不足", Buy(1));
        server.SetItem(player.Uid, price.coinId, price.price * 2);
        Assert.Equal("每样只有一件", Buy(-1));
        Assert.Equal("", Buy(1));
        Assert.Equal("已经卖完了", Buy(1));
        Assert.Equal(price.price, player.Items(price.coinId));
        // The player leaves the merchant.
        player.Call(DoEvent, new { merchant.nodeId, skip = true });
    }

    [Fact]
    public void Expeditions_and_errands_are_locked_early_in_the_story()
    {
        server.Change(player.Uid, account => account.Part<Story>().stage = 2);
        Assert.NotEqual("", player.Refusal("expedition.NodeEvent", new { nodeId = new[] { CurrentRun().map[0][0].id } }));
        Assert.NotEqual("", player.Refusal("explore.RefreshTask"));
    }

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    /// <summary>The player's run. If he has none, or if the last one is over, a new one begins.</summary>
    private HttpExploreInfo CurrentRun() => player.Call<HttpExploreInfo>("expedition.ChooseMap", new { mapId = 1 });

    private void EndRun() => server.Change(player.Uid, account => account.Part<ExpeditionState>().run!.expireAt = 0);

    private ExploreHeroInfo Status(string uid) => player.Call<List<ExploreHeroInfo>>("expedition.HeroStatus").Single(status => status.id == uid);

    /// <summary>Returns why the server refuses; empty if it doesn't.</summary>
    private string ChooseBlessing(ExploreNodeInfo node, int buffId) => player.Refusal("expedition.AddBuff", new { node.nodeId, buffId });

    /// <summary>The event of a node, which the server decides when the player looks at the node for the first time.</summary>
    private T Reveal<T>(ExploreMapInfo node) where T : ExploreNodeInfo
    {
        node.nodeEvent = player.Call<string[]>("expedition.NodeEvent", new { nodeId = new[] { node.id } })[0];
        return (T)node.ReadEvent()!;
    }

    /// <summary>Every run starts with a fight.</summary>
    private ExploreMonsterInfo RevealFirstFight() => Reveal<ExploreMonsterInfo>(CurrentRun().map[0][0]);

    /// <summary>Moves the heroes next to a node of this kind, and returns the node's event.</summary>
    private T MoveBefore<T>(ExploreMapType kind) where T : ExploreNodeInfo
    {
        ExploreMapInfo node = null!;
        server.Change(player.Uid, account => node = ExpeditionSetup.StandBefore(account, kind));
        return Reveal<T>(new() { id = node.id, type = node.type });
    }

    /// <param name="heroes">Uids, and the share of full health.</param>
    private void SetHealth(params (string Uid, double Share)[] heroes) => server.Change(player.Uid, account =>
    {
        foreach (var (uid, share) in heroes) account.Part<ExpeditionState>().health[uid] = share;
    });

    /// <summary>The client's report after a fight.</summary>
    /// <param name="enemyHp">The health that each enemy has left.</param>
    /// <param name="heroes">The uids of the heroes who fought, and the health that they have left.</param>
    private static DoMonsterInfo Report(ExploreMonsterInfo fight, int enemyHp, params (string Uid, int Hp)[] heroes) => new()
    {
        nodeId = fight.nodeId, heroHp = heroes.ToDictionary(), enemyHp = [.. fight.enemyHp.Select(_ => new ExploreHeroInfo { curHp = enemyHp })],
    };
}
