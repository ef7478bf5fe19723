using Main;
using Shop;
using Toybox.Client;
using Toybox.Config;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The daily gifts: those of a new player's first seven days, and the calendar of the month.</summary>
public sealed class CheckInScene : PlayerScene
{
    protected override void Steps()
    {
        Step("a new player's third day", () =>
        {
            Player.Stage(8);
            for (int day = 1; day < 3; day++) ClaimBoth(day);
            UIMgr.Ins.openDialog<NewbeeSevenUI>();
        });
        Step("the twelfth day of the month", () =>
        {
            UIMgr.Ins.CloseScreens();
            Player.Change(static account => account.Part<Toybox.Server.CheckInState>().monthly.claimed = 11);
            Player.Await(NetworkMgr.inst.getDailyGiftInfo);
            UIMgr.Ins.openDialog<DailyGiftUI>();
        });
    }

    /// <summary>Claims both gifts of a day, and lets the next day begin.</summary>
    private void ClaimBoth(int day)
    {
        Player.Await(() => NetworkMgr.inst.claimNewbeeSeven(day));
        Player.Await(() => NetworkMgr.inst.claimDailyGift(day));
        UIMgr.Ins.CloseScreens();
        Player.PassTime(TimeSpan.FromDays(1));
        Wait(2000);
    }
}

/// <summary>The seven-day event ("QiRiFuLi", 七日福利), with its tasks and packs.</summary>
public sealed class SevenDaysScene : PlayerScene<QiRiFuLi>
{
    protected override void Steps()
    {
        Step("the first day", () =>
        {
            Player.Stage(20).Team(12).Item(E_ITEM_EASY.gem, 400).Item(SevenDayActivity.PointsItem, 24);
            QiRiFuLi.Open();
        });
        Step("the growth goals", () => Tap(Screen.m_tab2主线任务));
        Step("the packs", () => Tap(Screen.m_tab4福利礼包));
        Step("the packs of tomorrow", () => Tap(Screen.m_header.m_day2));
        Step("the eighth day", () => Player.PassTime(TimeSpan.FromDays(7)));
        Until("the event is over", () => Screen.m_remaining.text == "活动已结束");
    }
}

/// <summary>The panel with the buttons of all activities, and most of the screens that it opens.</summary>
public sealed class ActivityPanelScene : PlayerScene
{
    protected override void Steps()
    {
        Step("the panel", () =>
        {
            Server.Advance(TimeSpan.FromDays(4));
            Player.Stage(55).Team(40).Change(static account => account.CountForTasks(E_TASK_TARGET.Summon, 60));
            UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Event);
        });
        Step("the summoning race", () => Enter("m_btn灵魂召唤"));
        Step("its leaderboard", () => Tap("SoulCallUI.m_rank"));
        Step("the stage race", () => Enter("m_btn关卡竞速"));
        Step("the gifts for the player's level", () => Enter("m_btn成长助力"));
        Step("the rewards for heroes with many stars", () => Tap("GrowthUI.m_upStar"));
        Step("the monthly cards", () => Enter("m_btn超值月卡"));
        Step("the VIP privileges", () => VIPTeQuan.CreateInstance().ShowAsWin());
    }

    /// <summary>Opens the panel again, and taps one of its buttons.</summary>
    private void Enter(string button)
    {
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Event);
        Wait(800);
        Tap("ZhuJieMian_HuoDong." + button);
    }
}

/// <summary>Small elements of the layout package "Shop": stars ("YingXiong_Xing", 英雄_星) and camps ("ZhenYing", 阵营).</summary>
public sealed class ShopPartsScene : GalleryScene
{
    public override void Prepare() => ShopBinder.BindAll();

    protected override void Steps() => Step("stars and camps", static () =>
    {
        for (int page = 0; page < 2; page++)
        {
            var stars = YingXiong_Xing.CreateInstance();
            stars.m_typeCtrl.selectedIndex = page;
            UiRoot.Ins.AddChild(stars).SetPosition(100 + 240 * page, 200);
        }
        for (int page = 0; page < 5; page++)
        {
            var camp = ZhenYingicon.CreateInstance();
            camp.m_阵营.selectedIndex = page;
            UiRoot.Ins.AddChild(camp).SetPosition(100 + 80 * page, 300);
        }
    });
}
