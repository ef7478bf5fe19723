using Main;
using Shop;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The panel with all activities ("ZhuJieMian_HuoDong", 主界面_活动), and the screens with daily gifts and growth rewards.</summary>
public sealed class ActivityPanelTests : PlayerTest
{
    private static ZhuJieMian_HuoDong Panel => (ZhuJieMian_HuoDong)UiPath.Find(nameof(ZhuJieMian_HuoDong));
    private static long Gems => NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem);

    [Fact]
    public void Every_activity_can_be_opened_and_closed_and_then_has_no_red_dot()
    {
        // From stage 6 on, all activities are unlocked.
        Player.Stage(6);
        var hub = OpenHub();
        // Red dots are updated once a second.
        Wait(1100);
        Assert.Equal("red", hub.m_eventBtn.m_rednewState.SelectedPage);
        Tap(hub.m_eventBtn);

        // In this order: seven-day event, monthly card, calendar, gifts for new players, growth gifts, stage race, summoning race.
        Visit(Panel.m_btn七日福利, "QiRiFuLi.m_closeBtn");
        Visit(Panel.m_btn超值月卡, "ChaoZhiYueKa.m_closeBtn");
        Visit(Panel.m_btnDailyGift, "DailyGiftUI.m_rewardList[0]", "DailyGiftUI.m_dialog.m_closeButton");
        Visit(Panel.m_btnNewbeeSeven, "NewbeeSevenUI.m_card1", "NewbeeSevenUI.m_dialog.m_closeButton");
        Visit(Panel.m_btn成长助力, "GrowthUI.m_view.m_closeButton");
        Visit(Panel.m_btn关卡竞速, "LevelRankUI.m_view.m_closeButton");
        Visit(Panel.m_btn灵魂召唤, "SoulCallUI.m_rank", "SoulCallUI.m_view.m_closeButton");
        Tap(Panel.m_closeBtn, thenMs: 1100);
        Assert.Empty(UiRoot.Ins._children.OfType<UiWindow>());
        Assert.NotEqual("red", hub.m_eventBtn.m_rednewState.SelectedPage);
    }

    [Fact]
    public void Only_the_gift_of_today_can_be_claimed_and_only_once()
    {
        Player.Stage(6);
        var week = UIMgr.Ins.openDialog<NewbeeSevenUI>();
        Wait(600);
        var gifts = CfgMgr.inst.taskCfg.getGroup(TaskGroup.Newcomer)![0].Reward!;
        // A day has one or two gifts.
        var cellsOfFirstDay = new[] { week.m_reward1, week.m_more1 }.Where(static cell => cell.visible);
        Assert.Equal(gifts.Select(static gift => gift.id), cellsOfFirstDay.Select(static cell => cell.itemID));
        // Only the first tap on the card of day 1 claims something: 100 diamonds. The finger may move from the card's middle onto a gift.
        long gemsBefore = Gems;
        TapAndCollect(week.m_card2);
        TapAndCollect(week.m_card1, move: -30);
        Assert.Equal(gemsBefore + 100, Gems);
        foreach (var card in new[] { week.m_card1, week.m_card2 }) TapAndCollect(card);
        Assert.Equal(gemsBefore + 100, Gems);
        Assert.Equal("YES", week.m_reward1.m_IsEmpty.SelectedPage);
        Assert.False(week.m_reward2.m_red.visible);

        var month = UIMgr.Ins.openDialog<DailyGiftUI>();
        Wait(600);
        var days = month.m_rewardList._children.Cast<dailyGiftCell>().Take(3).ToList();
        // A tap on tomorrow's gift, and two on today's.
        foreach (int index in new[] { 1, 0, 0 }) TapAndCollect(days[index]);
        Player.PassTime(TimeSpan.FromDays(1));
        Wait(1500);
        Assert.Equal(["claimed", "today", "waiting"], days.Select(static day => day.m_state.SelectedPage));
        Assert.True(week.m_reward2.m_red.visible);
        var todaysCard = week._children.OfType<NewbeeDay>().Single(static card => card.m_today.SelectedPage == "yes");
        Assert.Equal("第2天", todaysCard.title);
    }

    [Fact]
    public void A_growth_gift_and_a_reward_for_stars_have_a_red_dot_until_they_are_bought_and_claimed()
    {
        Player.Stage(6).Item(E_ITEM_EASY.gem, 0);
        var screen = UIMgr.Ins.OpenView<GrowthUI>();
        var gift = (GrowthNode)screen.m_list.ChildAt(0);
        Assert.Equal("Lock", gift.m_status.SelectedPage);
        Assert.False(screen.m_levelGift.m_red.visible);
        int levelNeeded = gift.goodInfo.unlockpre;
        Player.Change(account => account.Profile.level = levelNeeded).Hero(30001, star: 5);
        Wait(2000);
        Assert.Equal("Buy", gift.m_status.SelectedPage);
        Assert.True(screen.m_levelGift.m_red.visible);
        Assert.True(screen.m_upStar.m_red.visible);

        Tap(gift.m_buy);
        ExpectText("您的钻石不足,无法购买。");
        Player.Item(E_ITEM_EASY.gem, gift.netGoodsInfo.Price().price);
        Tap(gift.m_buy);
        TapAndCollect(UiPath.Find("ShopCheckUI.m_define"));
        Assert.Equal("Empty", gift.m_status.SelectedPage);
        Assert.Equal(0, Gems);
        Assert.False(screen.m_levelGift.m_red.visible);

        Tap(screen.m_upStar);
        TapAndCollect(UiPath.Find("GrowthUI.m_list[0].m_reward"));
        // The reward for a hero with five stars is 20 diamonds.
        Assert.Equal(20, Gems);
        Assert.False(screen.m_upStar.m_red.visible);
    }

    /// <summary>Opens an activity, and taps some elements on its screen. The last one closes it.</summary>
    private void Visit(ZhuJieMian_HuoDongAnNiu button, params string[] taps)
    {
        // The other activities have a gift or a reward that can be claimed at once.
        bool hasRedDotBefore = button != Panel.m_btn七日福利 && button != Panel.m_btn超值月卡;
        Assert.Equal(hasRedDotBefore, button.m_red.visible);
        Tap(button);
        foreach (string path in taps) TapAndCollect(UiPath.Find(path));
        Assert.False(button.m_red.visible, button.title);
    }

    /// <summary>Taps, and closes the window with the rewards if one has opened.</summary>
    /// <param name="move">How far the finger moves sideways, in pixels.</param>
    private void TapAndCollect(UiObject target, float move = 0)
    {
        Finger.Drag(target, new(move, 0));
        Wait(1000);
        UIMgr.Ins.getView<RewardUI>()?.close();
        Wait(400);
    }
}
