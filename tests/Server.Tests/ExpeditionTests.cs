using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Uses the game's own tables, and only compares results with what the server has shown before.</summary>
public sealed class ExpeditionTests : IDisposable
{
    private const string Act = "expedition.DoNodeEvent";
    private const int Keys = 15;

    private static readonly TableSet Tables = TableSet.Load(GameTables.Text);

    private readonly ServerFixture server = new(tables: Tables);
    private readonly Caller player;
    private readonly string first, second;

    public ExpeditionTests()
    {
        player = server.Login();
        server.Change(player.Uid, account =>
        {
            account.Part<Story>().stage = 30;
            account.AddHero(10402);
            account.AddHero(30401);
        });
        (first, second) = (Run().heros[0].id, Run().heros[1].id);
    }

    [Fact]
    public void Every_map_has_all_kinds_of_nodes_and_every_node_lies_on_a_way_to_the_boss()
    {
        HashSet<int> ids = [];
        for (int runs = 0; runs < 20; runs++)
        {
            var map = Run().map;
            Assert.Equal(9, map.SelectMany(floor => floor).DistinctBy(node => node.type).Count());
            Assert.All(map.SelectMany(floor => floor), node => Assert.True(ids.Add(node.id)));
            foreach (var (floor, above) in map.Zip(map.Skip(1)))
            {
                Assert.All(floor, node => Assert.Contains(above, node.LeadsTo));
                Assert.All(above, next => Assert.Contains(floor, node => node.LeadsTo(next)));
            }
            server.Change(player.Uid, account => account.Part<ExpeditionState>().run!.expireAt = 0);
        }
    }

    [Fact]
    public void A_win_pays_what_was_shown_once_and_the_node_is_passed_with_a_blessing()
    {
        var fight = Reveal<ExploreMonsterInfo>(Run().map[0][0]);
        var next = Run().map[1][0];
        Assert.Equal("那里还看不清", player.Refusal("expedition.NodeEvent", new { nodeId = new[] { next.id } }));
        Assert.Equal("先打败这里的守卫", Bless(fight, 5101));
        Assert.Equal("这里绕不过去", player.Refusal(Act, new { fight.nodeId, skip = true }));

        var won = player.Call<ExploreMonsterInfo>(Act, Report(fight, 0, (first, 1)));
        Assert.Equal("这里的守卫已经被打败了", player.Refusal(Act, Report(fight, 0, (first, 1))));
        Assert.All(fight.fightRewards, line => Assert.Equal(line.count, player.Items(line.itemTypeId)));
        Reveal<ExploreNodeInfo>(next);
        Assert.Equal("现在去不了那里", player.Refusal(Act, new { nodeId = next.id }));
        Assert.Equal("这里没有这个祝福", Bless(fight, 1));

        Assert.Equal("", Bless(fight, won.buffList[1]));
        Assert.Equal("现在去不了那里", Bless(fight, won.buffList[0]));
        Assert.Equal([won.buffList[1]], Status(second).buffs);
        Assert.Equal(1, server.World.ReadAccount(player.Uid)!.ReadOnly<TaskCounters>().done[(int)E_TASK_TARGET.ExpeditionNode]);
    }

    [Fact]
    public void Wounds_outlast_a_restart_and_grow_with_the_hero()
    {
        var fight = Reveal<ExploreMonsterInfo>(Run().map[0][0]);
        player.Call(Act, Report(fight, 9, (first, 0), (second, Status(second).hp / 2)));
        server.Change(player.Uid, account => account.Hero(second).level = 30);
        server.Stop();
        server.StartAgain();

        Assert.Equal(.5, Status(second).curHp / (double)Status(second).hp, .01);
        Assert.False(Status(first).alive);
        var again = Reveal<ExploreMonsterInfo>(Run().map[0][0]);
        Assert.Equal(fight.enemyHp.Select(enemy => enemy.hp > 0 ? 9 : 0), again.enemyHp.Select(enemy => enemy.curHp));
        Assert.Equal("倒下的英雄不能上阵", player.Refusal(Act, Report(fight, 0, (first, 5))));
    }

    [Fact]
    public void The_guards_match_the_strongest_that_the_player_has_been_on_the_run()
    {
        int match = GuardsFor(60, 60);
        Assert.Equal(match, GuardsFor(60, 10));
        Assert.InRange(GuardsFor(60, 90), match + 1, 200);
        Assert.InRange(GuardsFor(10, 10), 1, match - 1);
        // A run that was stored before the guards' strength depended on power.
        Assert.Equal(match, GuardsFor(60, 60, state => state.strength = Json.Read<TeamStrength>("""{"level":60,"star":6,"might":4e9}""")!));

        int GuardsFor(int levelAtFirst, int levelThen, Action<ExpeditionState>? meanwhile = null)
        {
            server.Change(player.Uid, account =>
            {
                account.Part<ExpeditionState>().run!.expireAt = 0;
                account.SetTeam(levelAtFirst);
            });
            player.Call(Act, Report(Reveal<ExploreMonsterInfo>(Run().map[0][0]), 0, (first, 1)));
            server.Change(player.Uid, account =>
            {
                account.SetTeam(levelThen);
                meanwhile?.Invoke(account.Part<ExpeditionState>());
            });
            return int.Parse(Before<ExploreMonsterInfo>(ExploreMapType.Boss).enemyInfo.Split('|')[2]);
        }
    }

    [Fact]
    public void Falling_together_with_the_enemy_is_a_loss()
    {
        var fight = Reveal<ExploreMonsterInfo>(Run().map[0][0]);
        var after = player.Call<ExploreMonsterInfo>(Act, Report(fight, 0, (first, 0)));
        Assert.False(after.IsBeaten());
        Assert.Empty(after.buffList);
        Assert.Equal(0, player.Items(Keys));
    }

    [Theory]
    [InlineData("""{"nodeId":NODE}""")]
    [InlineData("""{"nodeId":-7}""")]
    [InlineData("""{"nodeId":NODE,"heroHp":{},"enemyHp":[{},{},{},{},{}]}""")]
    [InlineData("""{"nodeId":NODE,"heroHp":{"stranger":1},"enemyHp":[{},{},{},{},{}]}""")]
    [InlineData("""{"nodeId":NODE,"heroHp":{"HERO":-1},"enemyHp":[{},{},{},{},{}]}""")]
    [InlineData("""{"nodeId":NODE,"heroHp":{"HERO":1},"enemyHp":[{}]}""")]
    [InlineData("""{"nodeId":NODE,"heroHp":{"HERO":1},"enemyHp":[null,{},{},{},{}]}""")]
    public void A_senseless_report_changes_nothing(string report)
    {
        var fight = Reveal<ExploreMonsterInfo>(Run().map[0][0]);
        Assert.Equal(400, player.Ask<object>(Act, report.Replace("NODE", $"{fight.nodeId}").Replace("HERO", first)).code);
        Assert.Equal(0, Run().curMapNodeId);
        Assert.Equal(0, player.Items(Keys));
    }

    [Fact]
    public void The_hospital_heals_the_living_and_the_cemetery_or_the_item_the_fallen()
    {
        Wound((first, 0), (second, .3));
        player.Call(Act, new { Before<ExploreNodeInfo>(ExploreMapType.Hospital).nodeId });
        Assert.Equal((0, Status(second).hp), (Status(first).curHp, Status(second).curHp));

        Wound((second, 0));
        player.Call(Act, new { Before<ExploreNodeInfo>(ExploreMapType.Cemetery).nodeId, heroId = first });
        Assert.Equal((Status(first).hp, 0), (Status(first).curHp, Status(second).curHp));

        Assert.Equal("还魂铃不足", player.Refusal("expedition.Revive"));
        server.SetItem(player.Uid, ExpeditionRules.ReviveItem, 2);
        player.Call("expedition.Revive");
        Assert.NotEqual("", player.Refusal("expedition.Revive"));
        Assert.True(Status(second).alive);
        Assert.Equal(1, player.Items(ExpeditionRules.ReviveItem));
    }

    [Fact]
    public void A_survivor_fights_until_the_run_is_over()
    {
        var camp = Before<ExploreSurvivorInfo>(ExploreMapType.Camo);
        string uid = camp.heros[2].id;
        Assert.Equal("这里没有这位旅人", player.Refusal(Act, new { camp.nodeId, heroId = first }));
        player.Call(Act, new { camp.nodeId, heroId = uid });
        player.Call(Act, Report(Before<ExploreMonsterInfo>(ExploreMapType.Boss), 0, (uid, 1)));
        Assert.Equal(1, Assert.Single(Run().hireHeros).heroStatus.curHp);
        Assert.True(Reveal<ExploreMonsterInfo>(Run().map[^1][0]).passed);

        server.Change(player.Uid, account => account.Part<ExpeditionState>().run!.expireAt = 0);
        Assert.Empty(Run().hireHeros);
        Assert.Equal(0, Run().curMapNodeId);
    }

    [Theory, InlineData(ExploreMapType.Treasure, false), InlineData(ExploreMapType.Treasure1, false), InlineData(ExploreMapType.Treasure1, true)]
    public void A_chest_holds_what_it_showed(ExploreMapType kind, bool skip)
    {
        var chest = Before<ExploreTreasureInfo>(kind);
        var line = Assert.Single(chest.rewards);
        long before = player.Items(line.itemTypeId);
        var trap = player.Ask<ExploreTreasureResult>(Act, new { chest.nodeId, skip }).data;
        Assert.Equal("现在去不了那里", player.Refusal(Act, new { chest.nodeId }));
        Assert.Equal(before + (skip ? 0 : line.count), player.Items(line.itemTypeId));
        Assert.Equal(trap?.heroStatus.Select(hero => hero.id).Order() ?? Enumerable.Empty<string>(),
            Run().heros.Where(hero => hero.curHp < hero.hp).Select(hero => hero.id).Order());
    }

    [Fact]
    public void The_merchant_sells_each_thing_once_at_its_price()
    {
        var merchant = Before<ExploreMerchantInfo>(ExploreMapType.Shop);
        var goods = merchant.shop.goods[0];
        var price = goods.price[0];
        string Buy(long count) => player.Refusal(Act, new { merchant.nodeId, goods.goodsId, count });
        server.SetItem(player.Uid, price.coinId, price.price - 1);
        Assert.EndsWith("不足", Buy(1));
        server.SetItem(player.Uid, price.coinId, price.price * 2);
        Assert.Equal("每样只有一件", Buy(-1));
        Assert.Equal("", Buy(1));
        Assert.Equal("已经卖完了", Buy(1));
        Assert.Equal(price.price, player.Items(price.coinId));
        player.Call(Act, new { merchant.nodeId, skip = true });
    }

    [Fact]
    public void It_is_locked_early_in_the_story()
    {
        server.Change(player.Uid, account => account.Part<Story>().stage = 2);
        Assert.NotEqual("", player.Refusal("expedition.NodeEvent", new { nodeId = new[] { Run().map[0][0].id } }));
        Assert.NotEqual("", player.Refusal("explore.RefreshTask"));
    }

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    private HttpExploreInfo Run() => player.Call<HttpExploreInfo>("expedition.ChooseMap", new { mapId = 1 });

    private ExploreHeroInfo Status(string uid) => player.Call<List<ExploreHeroInfo>>("expedition.HeroStatus").Single(status => status.id == uid);

    private string Bless(ExploreNodeInfo node, int buffId) => player.Refusal("expedition.AddBuff", new { node.nodeId, buffId });

    private T Reveal<T>(ExploreMapInfo node) where T : ExploreNodeInfo
    {
        node.nodeEvent = player.Call<string[]>("expedition.NodeEvent", new { nodeId = new[] { node.id } })[0];
        return (T)node.ReadEvent()!;
    }

    private T Before<T>(ExploreMapType kind) where T : ExploreNodeInfo
    {
        ExploreMapInfo node = null!;
        server.Change(player.Uid, account => node = ExpeditionSetup.StandBefore(account, kind));
        return Reveal<T>(new() { id = node.id, type = node.type });
    }

    private void Wound(params (string Uid, double Left)[] wounds) => server.Change(player.Uid, account =>
    {
        foreach (var (uid, left) in wounds) account.Part<ExpeditionState>().health[uid] = left;
    });

    private static DoMonsterInfo Report(ExploreMonsterInfo fight, int enemiesLeft, params (string, int)[] heroes) => new()
    {
        nodeId = fight.nodeId, heroHp = heroes.ToDictionary(), enemyHp = [.. fight.enemyHp.Select(_ => new ExploreHeroInfo { curHp = enemiesLeft })],
    };
}
