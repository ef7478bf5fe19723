using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

public sealed class DispatchTests : IDisposable
{
    private const int Points = E_ITEM_EASY.explorePoint, Gems = E_ITEM_EASY.gem;

    private readonly ServerFixture server = new(settings => settings with { SessionLife = TimeSpan.FromDays(2) });
    private readonly Caller player;
    private readonly Dictionary<string, string> heroes = [];

    public DispatchTests()
    {
        player = server.Login();
        server.SetItem(player.Uid, Points, 1000);
        server.Change(player.Uid, account =>
        {
            // Of camp 1 and job 2; of camp 2 and job 1.
            heroes["star"] = account.AddHero(10001, 5).id;
            heroes["camp"] = account.AddHero(10004, 3).id;
            heroes["other"] = account.AddHero(10001, 3).id;
            account.Part<DispatchState>().tasks =
            [
                new() { id = "a", star = 5, camp = 2, cost = 600, time = 2, reward = "1:213:7" },
                new() { id = "b", star = 1, cost = 600, time = 1, reward = "1:213:1" },
            ];
        });
    }

    [Theory]
    [InlineData("", "请选择需要上阵的英雄")]
    [InlineData("camp", "所选的英雄未达到星级条件")]
    [InlineData("star other", "所选的英雄未达到阵营条件")]
    [InlineData("star camp other", "最多出阵两个英雄")]
    [InlineData("star star", "同一个英雄不能上阵两次")]
    [InlineData("star stranger", "没有这个英雄")]
    public void A_wrong_party_is_refused_and_costs_nothing(string party, string refusal)
    {
        Assert.Equal(refusal, Send("a", party));
        Assert.Equal(1000, player.Items(Points));
    }

    [Fact]
    public void A_task_binds_its_party_until_it_is_claimed_and_pays_once()
    {
        Assert.Equal("", Send("a", "star camp"));
        Assert.Equal("这个任务已经有人去了", Send("a", "star camp"));
        Assert.Equal("有英雄正在别处探索", Send("b", "star"));
        Assert.Equal("道具3不足", Send("b", "other"));
        Assert.Equal("英雄们还没有回来", Claim("a"));

        server.Advance(TimeSpan.FromDays(1));
        Assert.Equal("这个任务已经不在了", Send("b", "other"));
        Assert.Equal("这个任务已经不在了", Claim("a", "a"));
        Assert.Equal("", Claim("a"));
        Assert.Equal("这个任务已经不在了", Claim("a"));
        Assert.Equal(7, player.Items(213));
        Assert.Empty(player.Call<SearchReadyHeroInfo>("explore.WorkingHero").tasks);
        Assert.Equal(1, server.World.ReadAccount(player.Uid)!.ReadOnly<TaskCounters>().done[(int)E_TASK_TARGET.Dispatch]);
    }

    [Fact]
    public void Finishing_at_once_costs_a_diamond_for_every_six_minutes_begun()
    {
        server.SetItem(player.Uid, Gems, 100);
        Assert.Equal("这个任务还没有开始", player.Refusal("explore.QuickFinish", new { taskId = "b" }));
        Send("b", "other");
        server.Advance(TimeSpan.FromMinutes(47));
        player.Call("explore.QuickFinish", new { taskId = "b" });
        player.Call("explore.QuickFinish", new { taskId = "b" });
        Assert.Equal(97, player.Items(Gems));
        Assert.Equal("", Claim("b"));
    }

    [Fact]
    public void Refreshes_are_free_then_cost_a_ticket_then_diamonds_and_leave_taken_tasks_alone()
    {
        Send("b", "other");
        server.SetItem(player.Uid, DispatchRules.RefreshTicket, 1);
        server.SetItem(player.Uid, Gems, 59);
        List<(long, long)> left = [];
        while (player.Refusal("explore.RefreshTask") == "") left.Add((player.Items(DispatchRules.RefreshTicket), player.Items(Gems)));
        Assert.Equal([(1, 59), (1, 59), (1, 59), (0, 59), (0, 29)], left);
        var tasks = player.Call<List<SearchTaskInfo>>("explore.AllTask");
        Assert.Equal(["b"], tasks.Select(task => task.id).Intersect(["a", "b"]));
    }

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    private string Send(string taskId, string party) => player.Refusal("explore.DoTask", new
    {
        taskId, heros = party.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(name => heroes.GetValueOrDefault(name, name)).ToArray(),
    });

    private string Claim(params string[] taskIds) => player.Refusal("explore.ReceivedRewards", new { taskIds });
}
