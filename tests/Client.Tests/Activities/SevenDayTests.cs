using Main;
using Shop;
using Shop.Model;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;
using static Shop.QiRiFuLi.Xiang;

namespace Toybox.Tests;

public sealed class SevenDayTests : PlayerTest
{
    private const int Points = 11;

    private QiRiFuLi window = null!;

    [Fact]
    public void A_claim_raises_the_points_and_the_reached_box_opens()
    {
        Player.Stage(6).Item(Points, 18);
        Open();
        Claim(Row(0).m_claimBtn);
        Assert.Equal((_2已领取, "积分：20", 25), (Page(0), window.m_activeProg.m_activeValue.text, window.m_activeProg.m_activeProg.value));

        long gems = NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem);
        Claim(window.m_activeProg.m_gift20);
        Assert.Equal((gems + 200, "opened"),
            (NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem), window.m_activeProg.m_gift20.m_collectCtrl.SelectedPage));
        window.m_activeProg.SetProgress(30);
        Assert.Equal(37.5, window.m_activeProg.m_activeProg.value);
    }

    [Fact]
    public void Packs_sell_on_their_day_and_the_eighth_day_ends_it_all()
    {
        Player.Stage(6).Item(E_ITEM_EASY.gem, 1000);
        Open();
        Tap(window.m_tab4福利礼包);
        Claim(Row(0).m_buyBtn);
        Assert.Equal((_8已售完, _6购买, 700), (Page(0), Page(1), NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem)));

        Player.PassTime(TimeSpan.FromDays(1));
        Wait(1500);
        Assert.Equal((1, _6购买), (window.m_header.m_dayCtrl.selectedIndex, Page(0)));
        Tap(window.m_header.m_day1);
        Assert.Equal(_3已过期, Page(1));

        Tap(window.m_closeBtn);
        Player.PassTime(TimeSpan.FromDays(6)).Stage(20);
        Open();
        ExpectText("七日活动已结束");
        Tap(window.m_header.m_day1);
        Assert.Equal(_1领取, Page(0));
        Tap(window.m_tab2主线任务);
        Assert.Equal(_3已过期, Page(0));
    }

    [Fact]
    public void A_task_of_a_locked_feature_says_when_it_opens()
    {
        Player.Stage(6).Await(() => QiRiFuLiModel.ReInit());
        Player.PassTime(TimeSpan.FromDays(2));
        Open();
        Tap(window.m_tab2主线任务);
        // Dispatch is opened through the story's map, which isn't locked.
        Tap(Row(2).m_gotoBtn);
        ExpectText("后开启");
        Assert.False(window.IsDisposed);
    }

    [Fact]
    public void The_details_of_a_day_are_fetched_for_that_day_alone()
    {
        Player.Stage(6).Await(() => QiRiFuLiModel.ReInit());
        Player.Await(() => QiRiFuLiModel.SetDay(1));
        Assert.All(QiRiFuLiModel0.simpleTasks, static task => Assert.Equal(task.Entry.day == 2 ? task.Record.id : null, task.Detail?.id));
    }

    [Fact]
    public void The_server_keeps_each_account_to_its_own_days()
    {
        Player.Stage(6).Await(() => QiRiFuLiModel.ReInit());
        Server.Advance(TimeSpan.FromDays(9));
        using var late = Server.Login("来晚了的人");
        Assert.NotEqual("", late.Refusal("task.SevenDayActivity"));
        Server.Change(late.Uid, static account =>
        {
            account.SetStage(30);
            account.SetItem(E_ITEM_EASY.gem, 9000);
        });
        string Claim(int task) => late.Refusal("task.ReceiveReward", new { taskId = new[] { task } });
        string Buy(int shopId, int goodsId) => late.Refusal("shop.Buy", new { shopId, goodsId, count = 1 });
        string OpenBox(params int[] medalCount) => late.Refusal("task.OpenSevenDayRewardBox", new { medalCount });

        Assert.Equal(["", "这一天的活动还没有开始", "这一天的活动还没有开始"], [Claim(2015), Claim(2025), Buy(102, 30201)]);
        Assert.Equal(4, late.Items(Points));
        Server.SetItem(late.Uid, Points, 20);
        Assert.Equal(["积分不足", "积分不足", "奖励已经领取", "", "奖励已经领取"],
            [OpenBox(40), OpenBox(-1), OpenBox(20, 20), OpenBox(20), OpenBox(20)]);
        // In steps, which keep the session alive.
        for (int step = 0; step < 3; step++)
        {
            Server.Advance(TimeSpan.FromHours(8));
            late.Call("task.SevenDayActivity");
        }
        Assert.Equal(["", "礼包已过期", ""], [Claim(2025), Buy(101, 30101), Buy(102, 30201)]);
    }

    private void Open()
    {
        window = QiRiFuLi.Open();
        Wait(600);
    }

    private void Claim(UiObject button)
    {
        Tap(button, 1000);
        UIMgr.Ins.getView<RewardUI>()!.close();
        Wait(600);
    }

    private QiRiFuLiDaXiang Row(int index) => (QiRiFuLiDaXiang)window.m_list.ChildAt(index);

    private QiRiFuLi.Xiang Page(int index) => (QiRiFuLi.Xiang)Row(index).m_c1.selectedIndex;
}

public sealed class SevenDayJumpTests : HubGame
{
    [Fact]
    public void No_window_stands_in_the_way_of_a_task_that_leads_somewhere()
    {
        Player.Stage(100).Team(100);
        foreach (int feature in Game(() => CfgMgr.inst.taskCfg.getGroup(TaskGroup.SevenDays)!.Select(static row => row.function).Distinct().ToList()))
        {
            Game(() => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Event));
            Game(() => QiRiFuLi.Open());
            Game(() => UIMgr.Ins.jumpSystem(feature));
            program.Pass(3000);
            var top = Game(() => UiRoot.Ins._children.Last(static view => view is UiWindow
                || UIMgr.Ins.UIPool.ContainsValue((view as UiComponent)!)));
            Assert.False(top is UiWindow, $"{(E_SYSTEM_TYPE)feature} ends behind a window.");
            bool coversScene = Game(static () => !UIMgr.Ins.isOpen<StartUI>() && UiRoot.Ins._children.OfType<UiWindow>().Any());
            Assert.False(coversScene, $"A window covers the scene of {(E_SYSTEM_TYPE)feature}.");
            Game(() => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Story));
            program.Pass(3000);
        }
    }
}
