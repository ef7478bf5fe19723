using Toybox.Client;

namespace Main;

/// <summary>The windows that the hub has already offered since the game started. None is offered twice.</summary>
public sealed class HubPopUps
{
    /// <summary>True once the window was offered: the check-in of the first seven days, the daily one, the idle rewards.</summary>
    public bool popNewbeeSeven, popDailyGift, popAfk;

    public static HubPopUps Current => GameContext.Current.Get<HubPopUps>();

    /// <summary>Prevents all of these windows, for tests and for a program that was started without them.</summary>
    public void SkipAll() => popNewbeeSeven = popDailyGift = popAfk = true;
}

// The windows that the hub opens automatically: the two check-ins, and a reminder of the idle rewards.
public partial class StartUI
{
    /// <summary>No window is offered before the player has won this stage of the story.</summary>
    private const int LastQuietStage = 12;

    /// <summary>The idle time after which the player is reminded of its rewards, in seconds.</summary>
    private const int MuchIdleSeconds = 7200;

    /// <summary>True when the hub has opened or a view above it has closed.</summary>
    private bool isPopUpDue;

    private void WatchPopUps()
    {
        isPopUpDue = true;
        EventMgr.Ins.On(E_UIEvent.CloseView, this, () => isPopUpDue = true);
    }

    /// <summary>Offers at most one window, when nothing covers the hub, no guide is active, and the globe isn't showing a new chapter.</summary>
    public void checkPopWindow()
    {
        if (!isPopUpDue || Guide.isGuideForced || !IsAtRest || UiRoot.Ins.IsBlocked) return;
        isPopUpDue = false;
        var (player, shown) = (NetworkMgr.inst, HubPopUps.Current);
        if (player.m_HttpAfkCheck is not { stageId: > LastQuietStage } idle) return;
        int idleSeconds = idle.duration + (int)(GameClock.Current.RealTime - idle.receiveTime);
        if (!shown.popNewbeeSeven && CanCheckIn(player.m_httpNewbeeSevenInfo, E_SYSTEM_TYPE.NewbeeSeven))
        {
            shown.popNewbeeSeven = true;
            UIMgr.Ins.openDialog<NewbeeSevenUI>();
        }
        else if (!shown.popDailyGift && CanCheckIn(player.m_httpDailyGiftInfo, E_SYSTEM_TYPE.DailyGift))
        {
            shown.popDailyGift = true;
            UIMgr.Ins.openDialog<DailyGiftUI>();
        }
        else if (!shown.popAfk && idleSeconds > MuchIdleSeconds)
        {
            shown.popAfk = true;
            UIMgr.Ins.openCCWindow("已获得大量挂机收益，是否前往领取?", confirmCb: storyBtnOnClick);
        }
    }

    private static bool CanCheckIn(HttpDailyGiftInfo? record, E_SYSTEM_TYPE feature) =>
        record is { couldCheckin: true } && UsefulStuff.checkOpen((int)feature);
}
