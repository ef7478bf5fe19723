using Main;
using Shop;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class ActivityPanelTests : PlayerTest
{
    private static ZhuJieMian_HuoDong Panel => (ZhuJieMian_HuoDong)UiPath.Find(nameof(ZhuJieMian_HuoDong));
    private static long Gems => NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem);

    [Fact]
    public void Every_activity_opens_and_is_left_and_the_dots_go()
    {
        Player.Stage(6);
        var hub = OpenHub();
        Wait(1100);
        Assert.Equal("red", hub.m_eventBtn.m_rednewState.SelectedPage);
        Tap(hub.m_eventBtn);

        Visit(Panel.m_btn七日福利, "QiRiFuLi.m_closeBtn");
        Visit(Panel.m_btn超值月卡, "ChaoZhiYueKa.m_closeBtn");
        Visit(Panel.m_btnDailyGift, "DailyGiftUI.m_rewardList[0]", "DailyGiftUI.m_dialog.m_closeButton");
        Visit(Panel.m_btnNewbeeSeven, "NewbeeSevenUI.m_reward1", "NewbeeSevenUI.m_dialog.m_closeButton");
        Visit(Panel.m_btn成长助力, "GrowthUI.m_view.m_closeButton");
        Visit(Panel.m_btn关卡竞速, "LevelRankUI.m_view.m_closeButton");
        Visit(Panel.m_btn灵魂召唤, "SoulCallUI.m_rank", "SoulCallUI.m_view.m_closeButton");
        Tap(Panel.m_closeBtn, 1100);
        Assert.Empty(UiRoot.Ins._children.OfType<UiWindow>());
        Assert.NotEqual("red", hub.m_eventBtn.m_rednewState.SelectedPage);
    }

    [Fact]
    public void A_check_in_is_claimed_once_and_tomorrow_the_next_is_ready()
    {
        Player.Stage(6);
        var week = UIMgr.Ins.openDialog<NewbeeSevenUI>();
        Wait(600);
        var gifts = CfgMgr.inst.taskCfg.getGroup(TaskGroup.Newcomer)![0].Reward!;
        Assert.Equal(gifts.Select(static gift => gift.id),
            new[] { week.m_reward1, week.m_more1 }.Where(static cell => cell.visible).Select(static cell => cell.itemID));
        long before = Gems;
        foreach (var cell in new UiObject[] { week.m_reward2, week.m_card1, week.m_reward1, week.m_reward2 }) TapAndCollect(cell);
        Assert.Equal((before + 100, "YES", false), (Gems, week.m_reward1.m_IsEmpty.SelectedPage, week.m_reward2.m_red.visible));

        var month = UIMgr.Ins.openDialog<DailyGiftUI>();
        Wait(600);
        var days = month.m_rewardList._children.Cast<dailyGiftCell>().Take(3).ToList();
        foreach (int day in new[] { 1, 0, 0 }) TapAndCollect(days[day]);
        Player.PassTime(TimeSpan.FromDays(1));
        Wait(1500);
        Assert.Equal(["claimed", "today", "waiting"], days.Select(static day => day.m_state.SelectedPage));
        Assert.True(week.m_reward2.m_red.visible);
        Assert.Equal("第2天", week._children.OfType<NewbeeDay>().Single(static card => card.m_today.SelectedPage == "yes").title);
    }

    [Fact]
    public void A_level_up_unlocks_a_gift_and_purchase_and_claim_put_the_dots_out()
    {
        Player.Stage(6).Item(E_ITEM_EASY.gem, 0);
        var screen = UIMgr.Ins.OpenView<GrowthUI>();
        var gift = (GrowthNode)screen.m_list.ChildAt(0);
        Assert.Equal(("Lock", false), (gift.m_status.SelectedPage, screen.m_levelGift.m_red.visible));
        int level = gift.goodInfo.unlockpre;
        Player.Change(account => account.Profile.level = level).Hero(30001, star: 5);
        Wait(2000);
        Assert.Equal(("Buy", true, true), (gift.m_status.SelectedPage, screen.m_levelGift.m_red.visible, screen.m_upStar.m_red.visible));

        Tap(gift.m_buy);
        ExpectText("您的钻石不足,无法购买。");
        Player.Item(E_ITEM_EASY.gem, gift.netGoodsInfo.Price().price);
        Tap(gift.m_buy);
        TapAndCollect(UiPath.Find("ShopCheckUI.m_define"));
        Assert.Equal(("Empty", 0, false), (gift.m_status.SelectedPage, Gems, screen.m_levelGift.m_red.visible));

        Tap(screen.m_upStar);
        TapAndCollect(UiPath.Find("GrowthUI.m_list[0].m_reward"));
        Assert.Equal((20, false), (Gems, screen.m_upStar.m_red.visible));
    }

    private void Visit(ZhuJieMian_HuoDongAnNiu door, params string[] taps)
    {
        Assert.Equal(door != Panel.m_btn七日福利 && door != Panel.m_btn超值月卡, door.m_red.visible);
        Tap(door);
        foreach (string path in taps) TapAndCollect(UiPath.Find(path));
        Assert.False(door.m_red.visible, door.title);
    }

    private void TapAndCollect(UiObject target)
    {
        Tap(target, 1000);
        UIMgr.Ins.getView<RewardUI>()?.close();
        Wait(400);
    }
}
