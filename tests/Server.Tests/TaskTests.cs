using Toybox.Config;

namespace Toybox.Tests;

public sealed class TaskTests
{
    [Fact]
    public void A_task_counts_from_its_day_pays_once_and_fills_the_box()
    {
        using var server = new ServerFixture(tables: TestTables.With(set => set.Store(new List<TaskInfo>
        {
            new() { id = 1, groupId = 1, type = 1, target = (int)E_TASK_TARGET.WinStory, target_pre1 = 2, Reward = [new(1, 13, 25, 0), new(1, 1, 10, 0)] },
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
        // Yesterday's victory no longer counts for the day, but it does for the journey.
        Assert.Equal(["任务还没有完成", "", "奖励已经领取", "没有这个任务"], [Claim(tomorrow, 1), Claim(tomorrow, 2), Claim(tomorrow, 2), Claim(tomorrow, 99)]);
        Win(tomorrow);
        Assert.Equal("", Claim(tomorrow, 1));
        var all = tomorrow.Call<HttpTask>("task.AllTask");
        Assert.Equal((25, true, false), (all.dailyRewardBox.progress, all.dailyRewardBox.rewardBox[0].taskCompleted, all.dailyRewardBox.rewardBox[1].taskCompleted));
        string Open(int medals) => tomorrow.Refusal("task.OpenDailyRewardBox", new { medalCount = new[] { medals } });
        Assert.Equal(["活跃度不足", "", "奖励已经领取"], [Open(40), Open(20), Open(20)]);
    }
}
