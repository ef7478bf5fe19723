using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Errands (探索): the player sends heroes away for some hours, and they bring a reward.</summary>
public sealed class DispatchTests : IDisposable
{
    private const int Points = E_ITEM_EASY.explorePoint, Gems = E_ITEM_EASY.gem;
    private const string FiveStars = "five-star", SecondCamp = "second-camp", Plain = "plain";

    /// <summary>Ids of errands. The hard one needs a hero with five stars and one of camp 2. Each costs 600 points.</summary>
    private const string Hard = "hard", Easy = "easy";

    /// <summary>What each errand brings.</summary>
    private const int RewardItem = 213;

    private readonly ServerFixture server = new(settings => settings with { SessionLife = TimeSpan.FromDays(2) });
    private readonly Caller player;

    /// <summary>The uids of the player's heroes by the names above.</summary>
    private readonly Dictionary<string, string> heroes = [];

    public DispatchTests()
    {
        player = server.Login();
        server.SetItem(player.Uid, Points, 1000);
        server.Change(player.Uid, account =>
        {
            const int HeroOfCamp1 = 10001, HeroOfCamp2 = 10004;
            heroes[FiveStars] = account.AddHero(HeroOfCamp1, star: 5).id;
            heroes[SecondCamp] = account.AddHero(HeroOfCamp2, star: 3).id;
            heroes[Plain] = account.AddHero(HeroOfCamp1, star: 3).id;
            account.Part<DispatchState>().tasks =
            [
                new() { id = Hard, star = 5, camp = 2, cost = 600, time = 2, reward = $"1:{RewardItem}:7" },
                new() { id = Easy, star = 1, cost = 600, time = 1, reward = $"1:{RewardItem}:1" },
            ];
        });
    }

    [Theory]
    [InlineData("请选择需要上阵的英雄")]
    [InlineData("所选的英雄未达到星级条件", SecondCamp)]
    [InlineData("所选的英雄未达到阵营条件", FiveStars, Plain)]
    [InlineData("最多出阵两个英雄", FiveStars, SecondCamp, Plain)]
    [InlineData("同一个英雄不能上阵两次", FiveStars, FiveStars)]
    [InlineData("没有这个英雄", FiveStars, "stranger")]
    public void An_unsuitable_party_is_refused_and_costs_nothing(string refusal, params string[] party)
    {
        Assert.Equal(refusal, Send(Hard, party));
        Assert.Equal(1000, player.Items(Points));
    }

    [Fact]
    public void Heroes_are_away_until_the_reward_is_claimed_and_it_can_be_claimed_once()
    {
        Assert.Equal("", Send(Hard, FiveStars, SecondCamp));
        Assert.Equal("这个任务已经有人去了", Send(Hard, FiveStars, SecondCamp));
        Assert.Equal("有英雄正在别处探索", Send(Easy, FiveStars));
        Assert.Equal($"道具{Points}不足", Send(Easy, Plain));
        Assert.Equal("英雄们还没有回来", Claim(Hard));

        // A new day brings new errands in place of those that nobody was sent on.
        server.Advance(TimeSpan.FromDays(1));
        Assert.Equal("这个任务已经不在了", Send(Easy, Plain));
        Assert.Equal("这个任务已经不在了", Claim(Hard, Hard));
        Assert.Equal("", Claim(Hard));
        Assert.Equal("这个任务已经不在了", Claim(Hard));
        Assert.Equal(7, player.Items(RewardItem));
        Assert.Empty(player.Call<SearchReadyHeroInfo>("explore.WorkingHero").tasks);
        Assert.Equal(1, server.World.ReadAccount(player.Uid)!.ReadOnly<TaskCounters>().done[(int)E_TASK_TARGET.Dispatch]);
    }

    [Fact]
    public void Finishing_an_errand_early_costs_a_diamond_for_each_started_six_minutes()
    {
        server.SetItem(player.Uid, Gems, 100);
        Assert.Equal("这个任务还没有开始", player.Refusal("explore.QuickFinish", new { taskId = Easy }));
        Send(Easy, Plain);
        // 13 of 60 minutes are left. The second call finds the errand finished, and is free.
        server.Advance(TimeSpan.FromMinutes(47));
        player.Call("explore.QuickFinish", new { taskId = Easy });
        player.Call("explore.QuickFinish", new { taskId = Easy });
        Assert.Equal(100 - 3, player.Items(Gems));
        Assert.Equal("", Claim(Easy));
    }

    [Fact]
    public void New_errands_are_free_three_times_then_cost_a_ticket_and_then_diamonds()
    {
        Send(Easy, Plain);
        server.SetItem(player.Uid, DispatchRules.RefreshTicket, 1);
        // Enough for one refresh, but not for two.
        server.SetItem(player.Uid, Gems, 59);
        List<(long Tickets, long Gems)> left = [];
        while (player.Refusal("explore.RefreshTask") == "") left.Add((player.Items(DispatchRules.RefreshTicket), player.Items(Gems)));
        Assert.Equal([(1, 59), (1, 59), (1, 59), (0, 59), (0, 29)], left);

        // Only the errand that somebody was sent on is still there.
        var errands = player.Call<List<SearchTaskInfo>>("explore.AllTask").ConvertAll(errand => errand.id);
        Assert.Contains(Easy, errands);
        Assert.DoesNotContain(Hard, errands);
    }

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    /// <summary>Sends heroes on an errand. Returns why the server refuses; empty if it doesn't.</summary>
    private string Send(string taskId, params string[] party) =>
        player.Refusal("explore.DoTask", new { taskId, heros = party.Select(name => heroes.GetValueOrDefault(name, name)).ToArray() });

    private string Claim(params string[] taskIds) => player.Refusal("explore.ReceivedRewards", new { taskIds });
}
