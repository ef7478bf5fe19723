using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Heroes: stars, levels, dismissal, summons and resonance. The stages of the story and its idle rewards are tested here too.</summary>
public sealed class HeroCallTests : IDisposable
{
    /// <summary>Heroes of TestTables.</summary>
    private const int HeroA = 10001, HeroB = 10002;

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

    /// <summary>
    /// In TestTables, each star costs one hero of the same kind. He needs no stars, so neither cards nor other heroes can replace him.
    /// </summary>
    [Fact]
    public void A_star_needs_exactly_its_material()
    {
        string target = Add(HeroA, star: 3), copy = Add(HeroA, star: 0), other = Add(HeroB, star: 0);
        // Without a given star, a new hero has the stars of his table row.
        server.Change(player.Uid, account => account.Hero(copy).star = account.Hero(other).star = 0);
        Assert.Equal("材料不足", UpgradeWith());
        Assert.Equal("材料不足", UpgradeWith(other));
        Assert.Equal("材料英雄不正确", UpgradeWith(target));
        Assert.Equal("同一个英雄不能用两次", UpgradeWith(copy, copy));
        Assert.Equal("选择的材料过多", UpgradeWith(copy, other));
        Assert.Contains(Heroes, hero => hero.id == copy);
        Assert.Equal("", UpgradeWith(copy));
        Assert.Equal(4, Heroes.Find(hero => hero.id == target)!.star);
        Assert.DoesNotContain(Heroes, hero => hero.id == copy);

        // Tasks can count every new star, or only those of heroes who were raised to four stars.
        var counters = server.World.ReadAccount(player.Uid)!.ReadOnly<TaskCounters>().done;
        int everyStar = (int)E_TASK_TARGET.StarUpHero, fourthStar = everyStar + 4 * 1000;
        Assert.Equal((1, 1), (counters[everyStar], counters[fourthStar]));

        string UpgradeWith(params string[] heros) => player.Refusal("hero.UpgradeStar", new { id = target, heros, items = new { } });
    }

    [Fact]
    public void A_hero_who_is_reset_to_level_1_gives_back_what_his_levels_cost()
    {
        string hero = Heroes[0].id;
        Assert.Equal("1级的英雄不需要重生", player.Refusal("hero.RebornHero", new { id = hero }));
        // Two levels cost 15 experience and 30 gold.
        server.SetItem(player.Uid, E_ITEM_EASY.heroExp, 15);
        long gold = player.Items(E_ITEM_EASY.gold);
        player.Call("hero.LevelUp", new { id = hero, level = 2 });
        var refund = player.Call<List<HttpResultItem>>("hero.RebornHero", new { id = hero });
        Assert.True(player.Items(E_ITEM_EASY.gold) >= gold - 30);
        Assert.Contains(refund, line => line.itemTypeId == E_ITEM_EASY.heroExp && line.count >= 15);
        Assert.Equal(1, Heroes.Find(own => own.id == hero)!.level);
    }

    [Fact]
    public void The_last_hero_cannot_be_dismissed()
    {
        var all = Heroes.Select(hero => hero.id).ToArray();
        Assert.Equal("至少要留下一个英雄", player.Refusal("hero.RepatriateHero", new { ids = all }));
        Assert.Equal("请选择要遣返的英雄", player.Refusal("hero.RepatriateHero", new { ids = Array.Empty<string>() }));
        Assert.Equal("同一个英雄不能选两次", player.Refusal("hero.RepatriateHero", new { ids = new[] { all[0], all[0] } }));
    }

    [Fact]
    public void Only_the_present_stage_can_be_won_and_only_once()
    {
        const string NotThePresentStage = "这一关不是当前关卡";
        int first = PresentStage();
        long gold = player.Items(E_ITEM_EASY.gold);
        Assert.Equal(NotThePresentStage, Report(first + 1, success: true));
        Assert.Equal(NotThePresentStage, Report(first, success: false));
        Assert.Equal("", Report(first, success: true));
        Assert.Equal(NotThePresentStage, Report(first, success: true));
        Assert.Equal(first + 1, PresentStage());
        Assert.Equal(gold + 100, player.Items(E_ITEM_EASY.gold));

        int PresentStage() => player.Call<HttpAfkReward>("hangon.CheckMyRewardList").stageId;
        string Report(int stage, bool success) => player.Refusal("hangon.FinishStage", new StageReport(stage, success));
    }

    [Fact]
    public void The_last_stage_can_be_fought_again_but_gives_its_reward_only_once()
    {
        int last = server.World.Tables.mapCfg.cfgData.Max(stage => stage.id);
        server.Change(player.Uid, account => account.SetStage(last));
        Assert.NotEmpty(Win());
        Assert.Empty(Win());
        Assert.Empty(Win());
        server.Stop();
        server.StartAgain();
        using var again = server.Login();
        var story = again.Call<HttpAfkReward>("hangon.CheckMyRewardList");
        Assert.Equal((last, true), (story.stageId, story.finished));

        List<HttpResultItem> Win() => player.Call<List<HttpResultItem>>("hangon.FinishStage", new StageReport(last, success: true));
    }

    [Fact]
    public void Idle_rewards_are_those_that_were_shown_and_stop_after_twelve_hours()
    {
        // A new player has idle rewards immediately, because the tutorial needs them.
        Assert.NotEmpty(player.Call<HttpAfkReward>("hangon.WithdrawReward").rewards);
        server.Advance(TimeSpan.FromHours(20));
        // The session has expired.
        using var nextDay = server.Login();
        var shown = nextDay.Call<HttpAfkReward>("hangon.CheckMyRewardList");
        var given = nextDay.Call<HttpAfkReward>("hangon.WithdrawReward");
        Assert.Equal(12 * 3600, given.duration);
        Assert.Equal(shown.rewards.Select(line => (line.itemType, line.itemTypeId, line.count)),
            given.rewards.Select(line => (line.itemType, line.itemTypeId, line.count)));
        Assert.Equal("还没有可以领取的收益", nextDay.Refusal("hangon.WithdrawReward"));

        // This computer's clock was wrong, and is corrected. The next rewards count from then on.
        server.World.Clock.Advance(TimeSpan.FromHours(-8));
        nextDay.Call("hangon.CheckMyRewardList");
        server.World.Clock.Advance(TimeSpan.FromHours(1));
        Assert.InRange(nextDay.Call<HttpAfkReward>("hangon.CheckMyRewardList").duration, 3600, 3700);
    }

    [Fact]
    public void One_summon_a_day_is_free_and_none_is_possible_without_room_for_the_heroes()
    {
        // In TestTables, a summon costs one gold, and a player has room for 100 heroes.
        long gold = player.Items(E_ITEM_EASY.gold);
        Assert.NotEmpty(player.Call<List<HttpResultItem>>("lottery.start", new { sceneId = SummonPools.High, count = 1 }));
        Assert.Equal(gold, player.Items(E_ITEM_EASY.gold));
        player.Call("lottery.start", new { sceneId = SummonPools.High, count = 1 });
        Assert.Equal(gold - 1, player.Items(E_ITEM_EASY.gold));
        Assert.Equal("每次只能召唤一次或十次", player.Refusal("lottery.start", new { sceneId = SummonPools.High, count = -1 }));
        server.Change(player.Uid, account =>
        {
            while (account.Heroes.Count < 95) account.AddHero(HeroA);
        });
        Assert.Equal("英雄数量已达上限", player.Refusal("lottery.start", new { sceneId = SummonPools.High, count = 10 }));
    }

    /// <summary>Resonance (共鸣): heroes in its slots fight with the level of the five strongest, the leaders. Two slots are open at first.</summary>
    [Fact]
    public void A_resonance_slot_takes_one_hero_who_is_no_leader()
    {
        for (int i = 0; i < 6; i++) Add(HeroA, star: 3);
        var info = player.Call<HttpSyncInfo>("sync.GetSyncInfo");
        string[] leaders = [info.top_hero_1, info.top_hero_2, info.top_hero_3, info.top_hero_4, info.top_hero_5];
        string hero = Heroes.Last(hero => !leaders.Contains(hero.id)).id;
        Assert.Equal("共鸣位还没有解锁", PutIn(slot: 3, hero));
        Assert.Equal("最强的五位英雄不能放入共鸣位", PutIn(slot: 1, leaders[0]));
        Assert.Equal("", PutIn(slot: 1, hero));
        Assert.Equal("共鸣位上已经有英雄了", PutIn(slot: 1, hero));
        Assert.Equal("英雄已经在共鸣中", PutIn(slot: 2, hero));
        Assert.Equal("共鸣中的英雄不能升级", player.Refusal("hero.LevelUp", new { id = hero, level = 1 }));
        player.Call("sync.RemoveSyncCellHero", new { pos = "1" });
        Assert.Equal(0, Heroes.Find(own => own.id == hero)!.sync);

        // The third slot is bought with diamonds, which are type 1.
        server.SetItem(player.Uid, E_ITEM_EASY.gem, 100);
        player.Call("sync.UnlockSyncCell", new { costType = "1" });
        Assert.Equal("", PutIn(slot: 3, hero));

        string PutIn(int slot, string heroUid) => player.Refusal("sync.SetSyncCellHero", new { pos = $"{slot}", heroUid });
    }
}
