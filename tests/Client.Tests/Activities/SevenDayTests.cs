using Main;
using Shop;
using Shop.Model;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;
using static Shop.QiRiFuLi.Xiang;

namespace Toybox.Tests;

/// <summary>The seven-day event (七日福利, "QiRiFuLi"): tasks and packs for each day, and points that open boxes.</summary>
public sealed class SevenDayTests : PlayerTest
{
    /// <summary>The item id of the points.</summary>
    private const int Points = SevenDayActivity.PointsItem;

    private QiRiFuLi window = null!;

    [Fact]
    public void A_claimed_task_gives_points_and_a_box_opens_at_its_number_of_points()
    {
        Player.Stage(6).Item(Points, 18);
        Open();
        // The task gives two points.
        Claim(Row(0).m_claimBtn);
        // The first box needs 20 points, and stands at 25% of the bar; the second one needs 40 points, and stands at 50%.
        Assert.Equal(_2已领取, StateOf(0));
        Assert.Equal("积分：20", window.m_activeProg.m_activeValue.text);
        Assert.Equal(25, window.m_activeProg.m_activeProg.value);

        long gemsBefore = NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem);
        Claim(window.m_activeProg.m_gift20);
        Assert.Equal(gemsBefore + 200, NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem));
        Assert.Equal("opened", window.m_activeProg.m_gift20.m_collectCtrl.SelectedPage);
        window.m_activeProg.SetProgress(30);
        Assert.Equal(37.5, window.m_activeProg.m_activeProg.value);
    }

    [Fact]
    public void Packs_are_sold_on_their_day_only_and_after_seven_days_only_completed_tasks_can_still_be_claimed()
    {
        Player.Stage(6).Item(E_ITEM_EASY.gem, 1000);
        Open();
        Tap(window.m_tab4福利礼包);
        Claim(Row(0).m_buyBtn);
        Assert.Equal(_8已售完, StateOf(0));
        Assert.Equal(_6购买, StateOf(1));
        // The pack costs 300 diamonds.
        Assert.Equal(700, NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem));

        Player.PassTime(TimeSpan.FromDays(1));
        Wait(1500);
        Assert.Equal(1, window.m_header.m_dayCtrl.selectedIndex);
        Assert.Equal(_6购买, StateOf(0));
        Tap(window.m_header.m_day1);
        Assert.Equal(_3已过期, StateOf(1));

        Tap(window.m_closeBtn);
        Player.PassTime(TimeSpan.FromDays(6)).Stage(20);
        Open();
        ExpectText("七日福利已结束");
        Tap(window.m_header.m_day1);
        Assert.Equal(_1领取, StateOf(0));
        Tap(window.m_tab2主线任务);
        Assert.Equal(_3已过期, StateOf(0));
    }

    [Fact]
    public void The_button_of_a_task_for_a_locked_feature_says_when_the_feature_opens()
    {
        Player.Stage(6).Await(() => QiRiFuLiModel.ReInit());
        Player.PassTime(TimeSpan.FromDays(2));
        Open();
        Tap(window.m_tab2主线任务);
        // This task belongs to the dispatch tasks, which are still locked. They are opened from the story's map, which isn't locked.
        Tap(Row(2).m_gotoBtn);
        ExpectText("后开启");
        Assert.False(window.IsDisposed);
    }

    [Fact]
    public void The_details_of_tasks_are_loaded_for_one_day_only()
    {
        const int secondDay = 1;
        Player.Stage(6).Await(() => QiRiFuLiModel.ReInit());
        Player.Await(() => QiRiFuLiModel.SetDay(secondDay));
        Assert.All(QiRiFuLiModel0.simpleTasks, static task => Assert.Equal(task.Day == secondDay ? task.Record.id : null, task.Detail?.id));
    }

    [Fact]
    public void The_seven_days_of_each_account_begin_when_the_event_is_unlocked()
    {
        Player.Stage(6).Await(() => QiRiFuLiModel.ReInit());
        Server.Advance(TimeSpan.FromDays(9));
        // A player who starts nine days later. Refusal returns the server's message, or an empty text if a call is accepted.
        using var newPlayer = Server.Login("来晚了的人");
        Assert.NotEqual("", newPlayer.Refusal("task.SevenDayActivity"));
        Server.Change(newPlayer.Uid, static account =>
        {
            account.SetStage(30);
            account.SetItem(E_ITEM_EASY.gem, 9000);
        });
        string Claim(int task) => newPlayer.Refusal("task.ReceiveReward", new { taskId = new[] { task } });
        string Buy(int shopId, int goodsId) => newPlayer.Refusal("shop.Buy", new { shopId, goodsId, count = 1 });
        string OpenBox(params int[] medalCount) => newPlayer.Refusal("task.OpenSevenDayRewardBox", new { medalCount });

        // Two tasks and a pack: the first task belongs to day 1, the others to day 2.
        Assert.Equal(["", "这一天的活动还没有开始", "这一天的活动还没有开始"], [Claim(2015), Claim(2025), Buy(102, 30201)]);
        // The points for the claimed task.
        Assert.Equal(4, newPlayer.Items(Points));
        // A box needs 20 or 40 points, and can be opened once.
        Server.SetItem(newPlayer.Uid, Points, 20);
        Assert.Equal(["积分不足", "积分不足", "奖励已经领取", "", "奖励已经领取"],
            [OpenBox(40), OpenBox(-1), OpenBox(20, 20), OpenBox(20), OpenBox(20)]);
        // One day passes, in steps. Otherwise the server would end the player's session.
        for (int step = 0; step < 3; step++)
        {
            Server.Advance(TimeSpan.FromHours(8));
            newPlayer.Call("task.SevenDayActivity");
        }
        // Now it is day 2, and the pack of day 1 has expired.
        Assert.Equal(["", "礼包已过期", ""], [Claim(2025), Buy(101, 30101), Buy(102, 30201)]);
    }

    private void Open()
    {
        window = QiRiFuLi.Open();
        Wait(600);
    }

    private void Claim(UiObject button)
    {
        Tap(button, thenMs: 1000);
        UIMgr.Ins.getView<RewardUI>()!.close();
        Wait(600);
    }

    /// <summary>The row of a task or a pack.</summary>
    private QiRiFuLiDaXiang Row(int index) => (QiRiFuLiDaXiang)window.m_list.ChildAt(index);

    /// <summary>The state of a row: 领取 can be claimed, 已领取 claimed, 已过期 expired, 购买 can be bought, 已售完 sold out.</summary>
    private QiRiFuLi.Xiang StateOf(int index) => (QiRiFuLi.Xiang)Row(index).m_c1.selectedIndex;
}

/// <summary>The jumps from a task of the seven-day event to the screen where it is done.</summary>
public sealed class SevenDayJumpTests : HubGame
{
    [Fact]
    public void A_jump_from_a_task_closes_the_windows_that_would_cover_the_new_screen()
    {
        Player.Stage(100).Team(100);
        var features = Game(() => CfgMgr.inst.taskCfg.getGroup(TaskGroup.SevenDays)!.Select(static row => row.function).Distinct().ToList());
        foreach (int feature in features)
        {
            Game(() => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Event));
            Game(() => QiRiFuLi.Open());
            Game(() => UIMgr.Ins.jumpSystem(feature));
            program.Pass(3000);
            // A screen is either a window or one of the views in the pool.
            var topScreen = Game(() => UiRoot.Ins._children.Last(static view => view is UiWindow
                || UIMgr.Ins.UIPool.ContainsValue((view as UiComponent)!)));
            Assert.False(topScreen is UiWindow, $"A window covers the screen of {(E_SYSTEM_TYPE)feature}.");
            // When the hub is closed, the jump has opened a 3D scene.
            bool coversScene = Game(static () => !UIMgr.Ins.isOpen<StartUI>() && UiRoot.Ins._children.OfType<UiWindow>().Any());
            Assert.False(coversScene, $"A window covers the scene of {(E_SYSTEM_TYPE)feature}.");
            Game(() => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Story));
            program.Pass(3000);
        }
    }
}
