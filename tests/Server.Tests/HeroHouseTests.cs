using Toybox.Battle;
using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Summons, hero resets and line-ups, with the locks and prices of the real tables.</summary>
public sealed class HeroHouseTests : IDisposable
{
    private static readonly TableSet Tables = TableSet.Load(GameTables.Text);

    private readonly ServerFixture server = new(static settings => settings with { SessionLife = TimeSpan.FromDays(2) }, Tables);
    private readonly Caller player;

    public HeroHouseTests() => player = server.Login();

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    private string Add(int heroId, int level = 1, int star = 0)
    {
        string uid = "";
        server.Change(player.Uid, account => uid = account.AddGrownHero(heroId, level, star).id);
        return uid;
    }

    [Fact]
    public void Locked_pools_and_houses_refuse()
    {
        string hero = Add(10001), grown = Add(10601, 170, 9);
        server.SetItem(player.Uid, E_ITEM_EASY.gem, 9999);
        (string Call, object Request)[] calls =
        [
            ("lottery.start", new { sceneId = 3, count = 1 }), ("lottery.start", new { sceneId = 7, count = 1 }),
            ("hero.RepatriateHero", new { ids = new[] { hero } }), ("hero.RebornHero", new { id = grown }), ("hero.RollbackHeroTo6Star", new { id = grown }),
            ("sync.UnlockSyncCell", new { costType = 1 }), ("sync.SetSyncCellHero", new { pos = 1, heroUid = hero }),
        ];
        Assert.All(calls, call => Assert.EndsWith("后开启", player.Refusal(call.Call, call.Request)));
    }

    [Fact]
    public void A_pool_keeps_its_free_draw_during_the_countdown_and_grants_it_in_the_last_second()
    {
        HttpSummonInfo Status(int sceneId) => player.Call<HttpSummonInfo>("lottery.PlayerStatus", new { sceneId });
        string Draw() => player.Refusal("lottery.start", new { sceneId = SummonPools.High, count = 1 });
        server.Change(player.Uid, static account => account.SetItem(204, 0));
        Assert.Equal("", Draw());
        Assert.Equal((1, 0), (Status(SummonPools.High).freeDraw, Status(SummonPools.Friend).freeDraw));
        Assert.EndsWith("不足", Draw());
        server.Change(player.Uid,
            account => account.Part<SummonState>().pools[SummonPools.High].lastFree = server.World.Clock.Now - (172_800 - 1) * 1000L);
        Assert.Equal("", Draw());
        Assert.EndsWith("不足", Draw());
    }

    [Theory]
    [InlineData(SummonPools.High)]
    [InlineData(SummonPools.High + 2)]
    public void The_promised_hero_comes_with_the_summon_that_promises_him(int pool)
    {
        var row = server.World.Tables.drawCfg[pool];
        int[] promised = [.. rewardItem.Plain(server.World.Tables.rewardBoxCfg[row.luckbox].random_reward).Select(hero => hero.id)];
        server.Change(player.Uid, account =>
        {
            account.SetStage(80);
            account.SetItem(row.item, 10);
        });
        // Ten times, since any summon can be a lucky one.
        for (int times = 0; times < 10; times++)
        {
            server.Change(player.Uid,
                account => account.Part<SummonState>().pools[pool] = new()
                {
                    begun = true, lastFree = server.World.Clock.Now,
                    withoutLuck = row.luckcount - 1
                });
            Assert.Contains(player.Call<List<HttpResultItem>>("lottery.start", new { sceneId = pool, count = 1 })[0].itemTypeId, promised);
            Assert.Equal(0, player.Call<HttpSummonInfo>("lottery.PlayerStatus", new { sceneId = pool }).noSurpriseCount);
        }
    }

    [Fact]
    public void A_resonance_slot_rests_for_a_day_after_its_hero_has_left()
    {
        server.Change(player.Uid, static account => account.SetStage(80));
        for (int leaders = 0; leaders < 5; leaders++) Add(10601, 100);
        string hero = Add(10001);
        string Enter(int pos) => player.Refusal("sync.SetSyncCellHero", new { pos, heroUid = hero });
        Assert.Equal("", Enter(1));
        player.Call("sync.RemoveSyncCellHero", new { pos = 1 });
        Assert.Equal("共鸣位冷却中", Enter(1));
        server.Advance(TimeSpan.FromHours(23));
        Assert.Equal("共鸣位冷却中", Enter(1));
        server.Advance(TimeSpan.FromHours(1));
        Assert.Equal("", Enter(1));
    }

    [Fact]
    public void With_the_first_bought_level_the_leaders_can_sit_down()
    {
        string leader = "";
        for (int leaders = 0; leaders < 5; leaders++) leader = Add(10601, 255);
        server.Change(player.Uid, static account =>
        {
            account.SetStage(80);
            foreach (int item in (int[])[E_ITEM_EASY.gold, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone]) account.SetItem(item, 100_000_000);
        });
        string Enter() => player.Refusal("sync.SetSyncCellHero", new { pos = 1, heroUid = leader });
        Assert.Equal("最强的五位英雄不能放入共鸣位", Enter());
        player.Call("sync.UpgradeSyncLv");
        Assert.Equal("", player.Call<HttpSyncInfo>("sync.GetSyncInfo").top_hero_1);
        Assert.Equal("", Enter());
    }

    [Theory]
    [InlineData("hero.RollbackHeroTo6Star", 6, 120)]
    [InlineData("hero.RollbackHeroTo9Star", 9, 180)]
    public void Up_and_back_gains_nothing(string rollback, int star, int cap)
    {
        string id = Add(10601, cap + 1, star + 1);
        server.Change(player.Uid, static account =>
        {
            account.SetStage(80);
            foreach (int item in (int[])[E_ITEM_EASY.gem, E_ITEM_EASY.gold, E_ITEM_EASY.heroExp]) account.SetItem(item, 100_000_000);
        });
        player.Call(rollback, new { id });
        long[] Purse() => [.. new[] { E_ITEM_EASY.gold, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone }.Select(player.Items)];
        long[] before = Purse();

        server.Change(player.Uid, account => account.Hero(id).star = star + 1);
        Assert.Equal("请先进阶", player.Refusal("hero.LevelUp", new { id, level = 1 }));
        player.Call("hero.UpgradeAdvance", new { id });
        player.Call("hero.LevelUp", new { id, level = 1 });
        player.Call(rollback, new { id });
        Assert.Equal(before, Purse());
    }

    [Fact]
    public void A_roll_back_returns_what_was_learned_with_the_lost_stars()
    {
        string id = Add(10601, 60, 9);
        server.Change(player.Uid, account =>
        {
            account.SetStage(80);
            account.SetItem(E_ITEM_EASY.gem, 1000);
            var hero = account.Hero(id);
            (hero.talent_id_1, hero.talent_id_2) = (1, 1002);
            for (int point = 1; point <= 6; point++) hero.setPointLv(point, point == 1 ? 4 : 1);
        });
        player.Call("hero.RollbackHeroTo6Star", new { id });
        var back = player.Call<HttpRoleInfo>("hero.getherobyid", new { id });
        Assert.Equal((6, 1, 0), (back.star, back.talent_id_1, back.talent_id_2));
        Assert.Equal([4, 1, 1, 0, 0, 0], back.getAwakeLvs().Take(6));
        // The books of a talent with level 2. The heroes of three awakening levels are added to those of three stars.
        Assert.Equal((2, 10, 5), (player.Items(302), player.Items(E_ITEM_EASY.book), player.Items(E_ITEM_EASY.shen5)));
    }

    [Fact]
    public void Heroes_who_go_leave_what_they_were_raised_with()
    {
        string target = Add(10601, star: 5), fed = Add(10601, 10, 5), other = Add(10601, star: 5), dismissed = Add(10601, star: 5);
        var (levels, books) = (server.World.Tables.getLvRewards(10, server.World.Tables.getLvNeedAdv(10), 1, 1), server.World.Tables.runeSkillCfg);
        server.Change(player.Uid, account =>
        {
            account.SetStage(80);
            account.SetItem(E_ITEM_EASY.gold, 0);
            (account.Hero(fed).talent_id_1, account.Hero(dismissed).talent_id_1) = (1002, 1);
        });
        player.Call<List<HttpResultItem>>("hero.UpgradeStar", new { id = target, heros = new[] { fed, other }, items = new { } });
        long[] cost = [.. new[] { E_GLOBALPAR.talentUpgradeRevert1, E_GLOBALPAR.talentUpgradeRevert2 }
            .Select(kind => long.Parse(server.World.Tables.globalParCfg[(int)kind].parameter.Split(':')[books[1002].lv]))];
        Assert.Equal((levels[0].count, cost[0], cost[1]), (player.Items(E_ITEM_EASY.gold), player.Items(books[1002].itemId), player.Items(E_ITEM_EASY.book)));
        int own = (int)player.Items(books[1].itemId);
        player.Call<List<HttpResultItem>>("hero.RepatriateHero", new { ids = new[] { dismissed } });
        Assert.Equal(own + 1, player.Items(books[1].itemId));
    }

    [Fact]
    public void A_line_up_needs_an_unlocked_layout_and_each_hero_once_and_follows_the_story_until_it_is_saved()
    {
        string one = Add(10601), twin = Add(10601);
        string Save(int battlefieldId, int formationId, string second) =>
            player.Refusal("formation.updateformation", new { battlefieldId, formationId, heros = new[] { one, second, "", "", "" } });
        Assert.Equal(["8级解锁阵型", "禁止上阵相同英雄", "同一个英雄不能上阵两次", ""],
            [Save(4, 2, ""), Save(4, 1, twin), Save(4, 1, one), Save(1, 1, "")]);
        Assert.Single(player.Call<List<HttpFormationData>>("formation.Formation"));
        server.Change(player.Uid, account => Assert.Equal(one, Formations.Of(account, E_BATTLE_STAGE.Tower).heros[0]));
    }
}
