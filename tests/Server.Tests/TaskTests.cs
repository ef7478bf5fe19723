using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Tasks: their progress and rewards. Some rewards are activity medals, which fill the chests of the day.</summary>
public sealed class TaskTests
{
    private const int HeroExp = E_ITEM_EASY.heroExp;

    /// <summary>How often a task can be done.</summary>
    private const int EveryDay = 1, OnceEver = 3;

    [Fact]
    public void A_daily_task_counts_from_midnight_and_gives_its_reward_once()
    {
        const int WinTwoStages = 1, ReachStage102 = 2;
        using var server = new ServerFixture(tables: TestTables.With(set => set.Store(new List<TaskInfo>
        {
            new()
            {
                id = WinTwoStages, groupId = TaskGroup.Screen, type = EveryDay, target = (int)E_TASK_TARGET.WinStory, target_pre1 = 2,
                Reward = [Item(E_ITEM_EASY.medal, 25), Item(E_ITEM_EASY.gold, 10)],
            },
            new()
            {
                id = ReachStage102, groupId = TaskGroup.Milestones, type = OnceEver, target = (int)E_TASK_TARGET.StoryStage, target_pre1 = 102,
                Reward = [Item(E_ITEM_EASY.gem, 5)],
            },
        })));
        using var player = server.Login();
        // The first stage of TestTables.
        int stage = 101;
        WinStage(player);
        Assert.Equal("任务还没有完成", Claim(player, WinTwoStages));
        server.Advance(TimeSpan.FromDays(1));
        // The session has expired.
        using var nextDay = server.Login();
        WinStage(nextDay);

        // Yesterday's victory no longer counts for the daily task, but still for the milestone.
        Assert.Equal("任务还没有完成", Claim(nextDay, WinTwoStages));
        Assert.Equal("", Claim(nextDay, ReachStage102));
        Assert.Equal("奖励已经领取", Claim(nextDay, ReachStage102));
        Assert.Equal("没有这个任务", Claim(nextDay, 99));
        WinStage(nextDay);
        Assert.Equal("", Claim(nextDay, WinTwoStages));

        // The chests of the day need 20 medals, 40 and so on.
        var chests = nextDay.Call<HttpTask>("task.AllTask").dailyRewardBox;
        Assert.Equal((25, true, false), (chests.progress, chests.rewardBox[0].taskCompleted, chests.rewardBox[1].taskCompleted));
        Assert.Equal("活跃度不足", OpenChest(medals: 40));
        Assert.Equal("", OpenChest(medals: 20));
        Assert.Equal("奖励已经领取", OpenChest(medals: 20));

        void WinStage(Caller caller) => caller.Call("hangon.FinishStage", new StageReport(stage++, success: true));
        string Claim(Caller caller, int task) => caller.Refusal("task.ReceiveReward", new { taskId = new[] { task } });
        string OpenChest(int medals) => nextDay.Refusal("task.OpenDailyRewardBox", new { medalCount = new[] { medals } });
    }

    [Fact]
    public void Earned_rewards_that_were_not_claimed_are_mailed_when_the_day_ends()
    {
        using var server = new ServerFixture(static settings => settings with { SessionLife = TimeSpan.FromDays(99) },
            TestTables.With(set => set.Store(new List<TaskInfo>
            {
                DailyTask(1, E_TASK_TARGET.LoginDays, Item(E_ITEM_EASY.medal, 20)),
                DailyTask(2, E_TASK_TARGET.LoginDays, Item(E_ITEM_EASY.medal, 25), Item(HeroExp, 7)),
                DailyTask(3, E_TASK_TARGET.LoginDays, Item(HeroExp, 5)),
                // This one isn't done.
                DailyTask(4, E_TASK_TARGET.WinStory, Item(HeroExp, 1000)),
            })));
        using var player = server.Login();
        // The player opens the first chest. With the medals of the second task, he could have opened the next one, too.
        player.Call("task.ReceiveReward", new { taskId = new[] { 1 } });
        player.Call("task.OpenDailyRewardBox", new { medalCount = new[] { 20 } });
        int secondChest = server.World.Tables.Numbers(E_GLOBALPAR.任务_日常活跃度宝箱)[1];
        var contents = rewardItem.Plain(server.World.Tables.rewardBoxCfg[secondChest].reward);

        // The player comes back after three days, but only the day on which he played has a mail.
        server.Advance(TimeSpan.FromDays(3));
        player.Call("user.Account");
        server.Advance(TimeSpan.FromHours(1));
        var mail = Assert.Single(player.Call<List<MailInfo>>("mail.AllMail"), mail => mail.content.title == "未领取的奖励");
        Assert.Equal(contents.Select(line => (line.id, line.count)).Append((HeroExp, 7 + 5)).Order(),
            mail.content.rewards.Select(line => (line.itemTypeId, line.count)).Order());
        Assert.All(player.Call<HttpTask>("task.AllTask").daily, task => Assert.False(task.rewarded));

        static TaskInfo DailyTask(int id, E_TASK_TARGET target, params List<rewardItem> rewards) =>
            new() { id = id, groupId = TaskGroup.Screen, type = EveryDay, target = (int)target, target_pre1 = 1, Reward = rewards };
    }

    [Fact]
    public void Tasks_of_a_chain_are_claimed_in_order_and_one_invalid_task_makes_the_whole_claim_fail()
    {
        const int First = 1, Second = 2, Milestone = 401, CalendarGift = 1001, SevenDayTask = 2011;
        using var server = new ServerFixture(tables: TestTables.With(set =>
        {
            set.Store(new List<TaskInfo>
            {
                LoginTask(First, TaskGroup.Screen), LoginTask(Second, TaskGroup.Screen, previous: First), LoginTask(Milestone, TaskGroup.Milestones),
                LoginTask(CalendarGift, TaskGroup.Calendar), LoginTask(SevenDayTask, TaskGroup.SevenDays),
            });
            // Milestones are locked.
            set.Store(new List<SystemCfg> { new() { id = (int)E_SYSTEM_TYPE.Customs, openType = 1, openValue = 120, openDesc = "通关后开启" } });
        }));
        using var player = server.Login();
        server.SetItem(player.Uid, HeroExp, 0);
        Assert.Equal("请先领取前一个任务的奖励", Claim(Second));
        Assert.Equal("奖励已经领取", Claim(First, First));
        // Gifts of the calendar have a call of their own.
        Assert.Equal("没有这个任务", Claim(First, CalendarGift));
        Assert.Equal("通关后开启", Claim(Milestone));
        Assert.Equal("请选择任务", Claim());
        Assert.Equal("请求格式不正确", player.Refusal("task.GetTaskById", """{"taskId":null}"""));
        Assert.Equal(0, player.Items(HeroExp));

        Assert.Equal("", Claim(First, Second, SevenDayTask));
        Assert.Equal(3 * 7, player.Items(HeroExp));
        // This call skips them, and unknown ids.
        var details = player.Call<List<TaskDetail>>("task.GetTaskById", new { taskId = new[] { SevenDayTask, CalendarGift, -5, Milestone } });
        Assert.Equal([(SevenDayTask, true, 7L), (Milestone, false, 7L)], details.Select(task => (task.id, task.rewarded, task.rewards[0].count)));
        Assert.Equal([First, Second], player.Call<List<HttpTaskInfo>>("task.GetTaskByShowUI", new { showUI = TaskGroup.Screen }).Select(task => task.id));

        string Claim(params int[] taskId) => player.Refusal("task.ReceiveReward", new { taskId });

        // Done with the first login.
        static TaskInfo LoginTask(int id, int group, int previous = 0) => new()
        {
            id = id, groupId = group, type = OnceEver, previous = previous, text = "任务", target = (int)E_TASK_TARGET.LoginDays, target_pre1 = 1,
            Reward = [Item(HeroExp, 7)],
        };
    }

    private static rewardItem Item(int id, long count) => Player.ItemReward(id, count);
}
