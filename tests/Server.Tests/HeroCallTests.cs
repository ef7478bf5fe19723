using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Calls that upgrade, use up and refund heroes.</summary>
public sealed class HeroCallTests : IDisposable
{
    private readonly ServerFixture server = new();
    private readonly Caller player;

    public HeroCallTests() => player = server.Login();

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    private List<HttpRoleInfo> Heroes => player.Call<List<HttpRoleInfo>>("user.MyHeros");

    private string Add(int heroId, int star)
    {
        string uid = "";
        server.Change(player.Uid, account => uid = account.AddHero(heroId, star).id);
        return uid;
    }

    [Fact]
    public void A_star_takes_exactly_the_material_that_it_costs()
    {
        // The test tables ask for one hero of the same kind without stars, so cards and other heroes must be refused.
        string target = Add(10001, 3), same = Add(10001, 0), other = Add(10002, 0);
        server.Change(player.Uid, account => account.Hero(same).star = account.Hero(other).star = 0);
        string Star(params string[] heros) => player.Refusal("hero.UpgradeStar", new { id = target, heros, items = new { } });
        Assert.Equal(["材料不足", "材料不足", "材料英雄不正确", "同一个英雄不能用两次", "选择的材料过多"],
            [Star(), Star(other), Star(target), Star(same, same), Star(same, other)]);
        Assert.Contains(Heroes, hero => hero.id == same);
        Assert.Equal("", Star(same));
        Assert.Equal((4, false), (Heroes.Find(hero => hero.id == target)!.star, Heroes.Exists(hero => hero.id == same)));
        // Tasks can count every new star, or only those of heroes who were raised to four stars.
        var counters = server.World.ReadAccount(player.Uid)!.ReadOnly<TaskCounters>().done;
        int everyStar = (int)E_TASK_TARGET.StarUpHero, fourthStar = everyStar + 4 * 1000;
        Assert.Equal((1, 1), (counters[everyStar], counters[fourthStar]));
    }

    [Fact]
    public void A_reborn_hero_gives_back_what_his_levels_cost()
    {
        string hero = Heroes[0].id;
        Assert.Equal("1级的英雄不需要重生", player.Refusal("hero.RebornHero", new { id = hero }));
        server.SetItem(player.Uid, E_ITEM_EASY.heroExp, 15);
        long gold = player.Items(E_ITEM_EASY.gold);
        player.Call("hero.LevelUp", new { id = hero, level = 2 });
        var lines = player.Call<List<HttpResultItem>>("hero.RebornHero", new { id = hero });
        Assert.True(player.Items(E_ITEM_EASY.gold) >= gold - 30);
        Assert.Contains(lines, line => line.itemTypeId == E_ITEM_EASY.heroExp && line.count >= 15);
        Assert.Equal(1, Heroes.Find(one => one.id == hero)!.level);
    }

    [Fact]
    public void The_last_hero_stays()
    {
        var all = Heroes.Select(hero => hero.id).ToArray();
        Assert.Equal("至少要留下一个英雄", player.Refusal("hero.RepatriateHero", new { ids = all }));
        Assert.Equal("请选择要遣返的英雄", player.Refusal("hero.RepatriateHero", new { ids = Array.Empty<string>() }));
        Assert.Equal("同一个英雄不能选两次", player.Refusal("hero.RepatriateHero", new { ids = new[] { all[0], all[0] } }));
    }

    [Fact]
    public void Only_the_present_stage_can_be_won_and_only_once()
    {
        int Stage() => player.Call<HttpAfkReward>("hangon.CheckMyRewardList").stageId;
        int first = Stage();
        long gold = player.Items(E_ITEM_EASY.gold);
        string Win(int stage, bool success = true) => player.Refusal("hangon.FinishStage", new { stageId = stage, success });
        Assert.Equal(["这一关不是当前关卡", "这一关不是当前关卡", "", "这一关不是当前关卡"],
            [Win(first + 1), Win(first, false), Win(first), Win(first)]);
        Assert.Equal((first + 1, gold + 100), (Stage(), player.Items(E_ITEM_EASY.gold)));
    }

    [Fact]
    public void The_last_stage_ends_the_story_and_can_be_fought_for_ever_without_a_prize()
    {
        int last = server.World.Tables.mapCfg.cfgData.Max(stage => stage.id);
        server.Change(player.Uid, account => account.SetStage(last));
        Assert.Equal([2, 0, 0], Enumerable.Range(0, 3).Select(_ => Win().Count));
        server.Stop();
        server.StartAgain();
        using var again = server.Login();
        var story = again.Call<HttpAfkReward>("hangon.CheckMyRewardList");
        Assert.Equal((last, true), (story.stageId, story.finished));

        List<HttpResultItem> Win() => player.Call<List<HttpResultItem>>("hangon.FinishStage", new StageReport(last, true));
    }

    [Fact]
    public void Idle_rewards_are_the_ones_that_were_shown_up_to_the_cap()
    {
        // A new player has idle rewards immediately, because the tutorial needs them.
        Assert.NotEmpty(this.player.Call<HttpAfkReward>("hangon.WithdrawReward").rewards);
        server.Advance(TimeSpan.FromHours(20));
        using var player = server.Login();
        var shown = player.Call<HttpAfkReward>("hangon.CheckMyRewardList");
        var given = player.Call<HttpAfkReward>("hangon.WithdrawReward");
        Assert.Equal(12 * 3600, given.duration);
        Assert.Equal(shown.rewards.Select(line => (line.itemType, line.itemTypeId, line.count)),
            given.rewards.Select(line => (line.itemType, line.itemTypeId, line.count)));
        Assert.Equal("还没有可以领取的收益", player.Refusal("hangon.WithdrawReward", new { }));

        // This computer's clock was wrong, and is corrected.
        server.World.Clock.Advance(TimeSpan.FromHours(-8));
        player.Call("hangon.CheckMyRewardList");
        server.World.Clock.Advance(TimeSpan.FromHours(1));
        Assert.InRange(player.Call<HttpAfkReward>("hangon.CheckMyRewardList").duration, 3600, 3700);
    }

    [Fact]
    public void A_free_summon_comes_once_and_a_full_house_summons_nobody()
    {
        long gold = player.Items(E_ITEM_EASY.gold);
        var free = player.Call<List<HttpResultItem>>("lottery.start", new { sceneId = 2, count = 1 });
        Assert.NotEmpty(free);
        Assert.Equal(gold, player.Items(E_ITEM_EASY.gold));
        player.Call("lottery.start", new { sceneId = 2, count = 1 });
        Assert.Equal(gold - 1, player.Items(E_ITEM_EASY.gold));
        Assert.Equal("每次只能召唤一次或十次", player.Refusal("lottery.start", new { sceneId = 2, count = -1 }));
        server.Change(player.Uid, account =>
        {
            while (account.Heroes.Count < 95) account.AddHero(10001);
        });
        Assert.Equal("英雄数量已达上限", player.Refusal("lottery.start", new { sceneId = 2, count = 10 }));
    }

    [Fact]
    public void Slots_of_the_resonance_take_one_hero_who_is_no_leader_and_rest_afterwards()
    {
        for (int i = 0; i < 6; i++) Add(10001, 3);
        var info = player.Call<HttpSyncInfo>("sync.GetSyncInfo");
        string free = Heroes.Last(hero => hero.id != info.top_hero_1 && hero.id != info.top_hero_2 && hero.id != info.top_hero_3
            && hero.id != info.top_hero_4 && hero.id != info.top_hero_5).id;
        string Set(int pos, string uid) => player.Refusal("sync.SetSyncCellHero", new { pos = $"{pos}", heroUid = uid });
        Assert.Equal(["共鸣位还没有解锁", "最强的五位英雄不能放入共鸣位", "", "共鸣位上已经有英雄了", "英雄已经在共鸣中"],
            [Set(3, free), Set(1, info.top_hero_1), Set(1, free), Set(1, free), Set(2, free)]);
        Assert.Equal("共鸣中的英雄不能升级", player.Refusal("hero.LevelUp", new { id = free, level = 1 }));
        player.Call("sync.RemoveSyncCellHero", new { pos = "1" });
        Assert.Equal(0, Heroes.Find(hero => hero.id == free)!.sync);
        server.SetItem(player.Uid, E_ITEM_EASY.gem, 100);
        player.Call("sync.UnlockSyncCell", new { costType = "1" });
        Assert.Equal("", Set(3, free));
    }
}
