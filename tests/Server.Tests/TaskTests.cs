using Toybox.Config;

namespace Toybox.Tests;

public sealed class TaskTests
{
    [Fact]
    public void A_task_counts_from_its_day_pays_once_and_fills_the_box()
    {
        using var server = new ServerFixture(tables: TestTables.With(set => set.Store(new List<TaskInfo>
        {
            new() { id = 1, groupId = 1, type = 1, target = (int)E_TASK_TARGET.WinStory, target_pre1 = 2,
                Reward = [new(1, 13, 25, 0), new(1, 1, 10, 0)] },
            new() { id = 2, groupId = 2, type = 3, target = (int)E_TASK_TARGET.StoryStage, target_pre1 = 102, Reward = [new(1, 2, 5, 0)] },
        })));
        using var player = server.Login();
        int stage = 101;
        void Win(Caller who) => who.Call("hangon.FinishStage", new { stageId = stage++, success = true });
        string Claim(Caller who, int task) => who.Refusal("task.ReceiveReward", new { taskId = new[] { task } });
        Win(player);
        Assert.Equal("任务还没有完成", Claim(player, 1));
        server.Advance(TimeSpan.FromDays(1));
        using var tomorrow = server.Login();
        Win(tomorrow);
        // Yesterday's victory no longer counts for the daily task, but still for the milestone.
        Assert.Equal(["任务还没有完成", "", "奖励已经领取", "没有这个任务"],
            [Claim(tomorrow, 1), Claim(tomorrow, 2), Claim(tomorrow, 2), Claim(tomorrow, 99)]);
        Win(tomorrow);
        Assert.Equal("", Claim(tomorrow, 1));
        var all = tomorrow.Call<HttpTask>("task.AllTask");
        Assert.Equal((25, true, false),
            (all.dailyRewardBox.progress, all.dailyRewardBox.rewardBox[0].taskCompleted, all.dailyRewardBox.rewardBox[1].taskCompleted));
        string Open(int medals) => tomorrow.Refusal("task.OpenDailyRewardBox", new { medalCount = new[] { medals } });
        Assert.Equal(["活跃度不足", "", "奖励已经领取"], [Open(40), Open(20), Open(20)]);
    }

    [Fact]
    public void What_was_earned_on_a_day_and_not_claimed_comes_with_the_mail()
    {
        TaskInfo Login(int id, List<rewardItem> rewards) =>
            new() { id = id, groupId = 1, type = 1, target = (int)E_TASK_TARGET.LoginDays, target_pre1 = 1, Reward = rewards };
        using var server = new ServerFixture(static settings => settings with { SessionLife = TimeSpan.FromDays(99) },
            TestTables.With(set => set.Store(new List<TaskInfo>
        {
            Login(1, [new(1, 13, 20, 0)]), Login(2, [new(1, 13, 25, 0), new(1, 201, 7, 0)]), Login(3, [new(1, 201, 5, 0)]),
            new() { id = 4, groupId = 1, type = 1, target = (int)E_TASK_TARGET.WinStory, target_pre1 = 1, Reward = [new(1, 201, 1000, 0)] },
        })));
        using var player = server.Login();
        // The first chest is opened; the medals of the second task would have filled the next one.
        player.Call("task.ReceiveReward", new { taskId = new[] { 1 } });
        player.Call("task.OpenDailyRewardBox", new { medalCount = new[] { 20 } });
        int second = server.World.Tables.Numbers(E_GLOBALPAR.任务_日常活跃度宝箱)[1];
        var chest = rewardItem.Plain(server.World.Tables.rewardBoxCfg[second].reward);

        server.Advance(TimeSpan.FromDays(3));
        player.Call("user.Account");
        server.Advance(TimeSpan.FromHours(1));
        var mail = Assert.Single(player.Call<List<MailInfo>>("mail.AllMail"), mail => mail.content.title == "未领取的奖励");
        Assert.Equal(chest.Select(line => (line.id, line.count)).Prepend((201, 12)).Order(),
            mail.content.rewards.Select(line => (line.itemTypeId, line.count)).Order());
        Assert.All(player.Call<HttpTask>("task.AllTask").daily, task => Assert.False(task.rewarded));
    }

    [Fact]
    public void A_chain_is_claimed_in_order_and_a_bad_id_spoils_the_whole_claim()
    {
        TaskInfo Login(int id, int group, int previous = 0) => new()
        {
            id = id, groupId = group, type = 3, previous = previous, text = "任务", target = (int)E_TASK_TARGET.LoginDays, target_pre1 = 1, Reward = [new(1, 201, 7, 0)],
        };
        using var server = new ServerFixture(tables: TestTables.With(set =>
        {
            set.Store(new List<TaskInfo> { Login(1, 1), Login(2, 1, previous: 1), Login(401, 2), Login(1001, 6), Login(2011, 10) });
            set.Store(new List<SystemCfg> { new() { id = (int)E_SYSTEM_TYPE.Customs, openType = 1, openValue = 120, openDesc = "通关后开启" } });
        }));
        using var player = server.Login();
        server.SetItem(player.Uid, 201, 0);
        string Claim(params int[] taskId) => player.Refusal("task.ReceiveReward", new { taskId });
        Assert.Equal(["请先领取前一个任务的奖励", "奖励已经领取", "没有这个任务", "通关后开启", "请选择任务"],
            [Claim(2), Claim(1, 1), Claim(1, 1001), Claim(401), Claim()]);
        Assert.Equal("请求格式不正确", player.Refusal("task.GetTaskById", """{"taskId":null}"""));
        Assert.Equal(0, player.Items(201));

        Assert.Equal("", Claim(1, 2, 2011));
        Assert.Equal(21, player.Items(201));
        var details = player.Call<List<TaskDetail>>("task.GetTaskById", new { taskId = new[] { 2011, 1001, -5, 401 } });
        Assert.Equal([(2011, true, 7L), (401, false, 7L)], details.Select(task => (task.id, task.rewarded, task.rewards[0].count)));
        Assert.Equal([1, 2], player.Call<List<HttpTaskInfo>>("task.GetTaskByShowUI", new { showUI = 1 }).Select(task => task.id));
    }
}
