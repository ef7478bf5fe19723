/*
 * Plays through the task screen and the online rewards, and compares what is shown with the
 * player's items and task records. Tests prepare the account through Player, then claim either by
 * taps or by direct calls to NetworkTask where the claim is only preparation. Screen and Row read
 * the open task screen, so Open or a tap on the mission button has to come first.
 */
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The task screen with its chests, and the rewards for the minutes played today. Amounts are those in the table "task".</summary>
public sealed class TaskScreenTests : PlayerTest
{
    /// <summary>Ids in the table "task": log in, level up heroes five times, and the first main task.</summary>
    private const int LoginTask = 1, LevelTask = 5, FirstMainTask = 101;

    /// <summary>
    /// Looked up at each use, so a test may close the task screen and open it again without holding
    /// on to an old view.
    /// </summary>
    private static TaskUI Screen => UIMgr.Ins.getView<TaskUI>()!;
    private static long Gems => NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem);

    /// <summary>The ids of the tasks on the screen, from top to bottom.</summary>
    private static IEnumerable<int> ShownTasks => Screen.curTaskInfos.Select(task => task.id);

    [Fact]
    public void A_claimed_task_gives_its_reward_fills_the_bar_and_moves_to_the_end()
    {
        // The hub is open before the stage changes, so its red mark has to appear through an
        // update and not through opening.
        var hub = OpenHub();
        Player.Stage(6);
        Wait(100);
        Assert.Equal("red", hub.m_missionBtn.m_rednewState.SelectedPage);
        Tap(hub.m_missionBtn);
        long before = Gems;

        Tap(Row(LoginTask).m_btn, thenMs: 1500);
        Assert.True(UIMgr.Ins.isOpen<RewardUI>());
        // The task gives 10 gems and 10 medals, which the bar shows.
        Assert.Equal((before + 10, 10, LoginTask), (Gems, Screen.m_treasure.m_progress.value, ShownTasks.Last()));
        // The row is searched again by id, because the claim has moved it. The daily tab loses its
        // red mark, as no other daily task is ready.
        Assert.Equal(("Received", "NO"), (Row(LoginTask).m_status.SelectedPage, Screen.m_dailyBtn.m_isRed.SelectedPage));
    }

    [Fact]
    public void The_button_of_a_task_leads_to_its_screen_and_a_completed_task_can_be_claimed()
    {
        var hub = OpenHub();
        // Pays for the level-ups below.
        Player.Stage(6).Item(E_ITEM_EASY.gold, 100_000).Item(E_ITEM_EASY.heroExp, 100_000);
        Tap(hub.m_missionBtn);
        Tap(Row(LevelTask).m_btn);
        Assert.False(UIMgr.Ins.isOpen<TaskUI>());
        Assert.True(hub.m_heroUI.IsShown);

        // The button has closed the task screen, and Row needs it open.
        Open();
        Player.Await(() => NetworkMgr.inst.heroLvUp(NetworkMgr.inst.m_httpRoleInfo![0].id, 5));
        Assert.Equal("UnClaimed", Row(LevelTask).m_status.SelectedPage);
    }

    [Fact]
    public void A_chest_that_is_reached_opens_and_any_other_shows_its_contents()
    {
        Player.Stage(6).Change(account => account.CountForTasks(E_TASK_TARGET.LevelUpHero, 5));
        // Claims without the screen, which still shows the reward window. It has to be closed
        // before the chests are tapped.
        Player.Await(() => NetworkTask.inst.ReceiveReward([LoginTask, LevelTask]));
        CloseRewards();
        Open();
        // Read after the rewards of the tasks, so that the difference at the end comes from the
        // chest alone.
        long gold = NetworkMgr.inst.getItemCount(E_ITEM_EASY.gold);

        // The two tasks have filled the first chest, but not the second one.
        Tap(Screen.m_treasure.m_treasure2);
        Assert.IsType<TaskRewardNode>(UiPath.Find("TaskRewardNode"));
        Assert.False(UIMgr.Ins.isOpen<RewardUI>());
        Tap(Screen.m_treasure.m_treasure1);
        CloseRewards();
        // A second tap gives nothing more.
        Tap(Screen.m_treasure.m_treasure1);
        Assert.Equal((gold + 10_000, "Received"),
            (NetworkMgr.inst.getItemCount(E_ITEM_EASY.gold), Screen.m_treasure.m_treasure1.m_status.SelectedPage));
    }

    [Fact]
    public void A_claimed_main_task_is_replaced_by_the_next_one()
    {
        Player.Stage(8);
        Open();
        Tap(Screen.m_mainBtn);
        // The next main task stays hidden until the one before it is claimed.
        Assert.DoesNotContain(FirstMainTask + 1, ShownTasks);
        Tap(Row(FirstMainTask).m_btn);
        Assert.DoesNotContain(FirstMainTask, ShownTasks);
        Assert.Equal(FirstMainTask + 1, ShownTasks.First());
    }

    [Fact]
    public void A_task_whose_claim_gets_no_reply_can_still_be_claimed()
    {
        Player.Stage(6);
        Open();
        // Stopped only now, because the screen needs the server's data to open.
        Server.Stop();
        // No wait after the tap, so that the message is looked for from the start and cannot come
        // and go unseen.
        Tap(Row(LoginTask).m_btn, thenMs: 0);
        Host.Until(() => UiReader.Texts().Contains(NetworkTask.ClaimFailed));
        Assert.Equal("UnClaimed", Row(LoginTask).m_status.SelectedPage);
    }

    [Fact]
    public void Five_minutes_online_give_a_reward_and_at_midnight_open_screens_show_the_new_day()
    {
        var hub = OpenHub();
        Player.Stage(8).PassTime(TimeSpan.FromMinutes(4));
        Assert.Equal("normal", hub.m_onlineBtn.m_rednewState.SelectedPage);
        Player.PassTime(TimeSpan.FromMinutes(1));
        Host.Until(() => hub.m_onlineBtn.m_rednewState.SelectedPage == "red");

        // Claims two tasks, a chest and below an online reward, so that midnight has something to
        // reset in each place.
        Player.Change(account => account.CountForTasks(E_TASK_TARGET.LevelUpHero, 5));
        Player.Await(() => NetworkTask.inst.ReceiveReward([LoginTask, LevelTask]));
        // A chest is named by the medals it needs.
        Player.Await(() => NetworkTask.inst.OpenDailyRewardBox(medalCounts: [20]));
        CloseRewards();
        // The task screen stays open beneath the online screen, and both must follow the change of
        // day.
        Open();
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Online);
        Wait(800);
        // This node is kept past midnight, so its status has to be refreshed in place.
        var online = (OnlineNode)UiPath.Find("OnlineUI.m_list[0]");
        const int SummonTicket = 203;
        long tickets = NetworkMgr.inst.getItemCount(SummonTicket);
        Tap(online.m_item);
        Assert.Equal((tickets + 1, "Received"), (NetworkMgr.inst.getItemCount(SummonTicket), online.m_status.SelectedPage));
        // The tap on the item claims it and must not show its details instead.
        Assert.False(UIMgr.Ins.isOpen<itemWindow>());

        // A little more than two minutes of the new day.
        var untilMidnight = TimeSpan.FromMilliseconds(ServerCalendar.inst.DayEnd - ServerCalendar.inst.Now);
        Player.PassTime(untilMidnight + TimeSpan.FromSeconds(130));
        // The login task was claimed and now comes first again, because it can be claimed anew.
        // The 130 seconds count as 2 whole minutes.
        Host.Until(() => ShownTasks.First() == LoginTask && NetworkTask.inst.onlineTasks[0].progress == 2);
        Assert.Equal(("UnClaimed", "UnClaimed", "Incomplete"),
            (online.m_status.SelectedPage, Row(LoginTask).m_status.SelectedPage, Row(LevelTask).m_status.SelectedPage));
        Assert.Equal(("Incomplete", 0), (Screen.m_treasure.m_treasure1.m_status.SelectedPage, Screen.m_treasure.m_progress.value));
        // Of the new day 23 hours, 57 minutes and 50 seconds are left, shown as whole hours.
        Assert.Equal("23", Screen.m_remainingHours.text);
    }

    [Fact]
    public void A_closed_task_screen_leaves_no_callbacks_on_the_records()
    {
        // Visits all three tabs, since each shows other records. The records outlive the screen,
        // so a callback left on one would still call into the closed screen.
        Player.Stage(6);
        Open();
        Tap(Screen.m_weekBtn);
        Tap(Screen.m_mainBtn);
        Tap(Screen.m_dialog.m_closeButton);
        var all = NetworkTask.inst.httpTask;
        Assert.All(NetworkTask.inst.httpTaskInfos.Values, task => Assert.Null(task.OnUpdate));
        Assert.All([all.dailyRewardBox, all.weeklyRewardBox],
            box => Assert.True(box.OnUpdate == null && box.rewardBox.TrueForAll(tier => tier.onRefresh == null)));
    }

    private void Open()
    {
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Task);
        Wait(1000);
    }

    /// <summary>
    /// Relies on the list having its rows in the order of curTaskInfos. A task that is not on the
    /// current tab gives the index -1, so the right tab must be selected first.
    /// </summary>
    private static TaskNode Row(int id) => (TaskNode)Screen.m_taskList.ChildAt(Screen.curTaskInfos.FindIndex(task => task.id == id));

    /// <summary>
    /// Throws if there is no reward window, so it also checks that a reward was shown.
    /// </summary>
    private static void CloseRewards() => UIMgr.Ins.getView<RewardUI>()!.close();
}
