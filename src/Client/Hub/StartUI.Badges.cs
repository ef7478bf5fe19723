using Toybox.Client;

namespace Main;

// The places where the hub shows red dots. The features define the rules, with RedDotAttribute.
public partial class StartUI
{
    private const int CheckByClockEveryMs = 1000;

    /// <summary>Checks all rules, including those that ask the server.</summary>
    public void refreshAllRed()
    {
        RefreshRed();
        AskServerAndShow().Forget("red dots");
    }

    private void WatchRed()
    {
        EventMgr.Ins.OnceAFrame(this, refreshAllRed, E_UIEvent.CloseView, E_CalendarEvent.NEW_DAY);
        EventMgr.Ins.OnceAFrame(this, RefreshRed, RedDots.ChangedEvent, E_HttpEvent.SOCKET_CHAT_MSG,
            E_HttpEvent.REFRESH_CHAT, E_HttpEvent.REFRESH_ITEMS);
        this.Every(CheckByClockEveryMs, RefreshRedByClock);
    }

    private void RefreshRed()
    {
        RedDots.Current.Check();
        ShowRed();
    }

    /// <summary>Checks only the rules that depend on the time.</summary>
    private void RefreshRedByClock()
    {
        RedDots.Current.Check(onlyByClock: true);
        ShowRed();
    }

    private async Task AskServerAndShow()
    {
        await RedDots.Current.Ask();
        if (!IsDisposed) ShowRed();
    }

    private void ShowRed()
    {
        var dots = RedDots.Current;
        (cityBtn Label, Dot Dot)[] labels =
        [
            (m_zh, Dot.Summon), (m_sd, Dot.Shop), (m_yxcz, Dot.HeroHall), (m_sqgf, Dot.Beast),
            (m_jjc, Dot.Arena), (m_wjjq, Dot.Tower), (m_mxtz, Dot.Adventure), (m_wg, Dot.Resonance),
        ];
        foreach (var (label, dot) in labels) label.m_red.visible = dots.IsLit(dot);

        (sButton Button, Dot Dot)[] buttons =
        [
            (m_mailBtn, Dot.Mail), (m_friendBtn, Dot.Friend), (m_rankBtn, Dot.Rank), (m_bagBtn, Dot.Bag), (m_missionBtn, Dot.Task),
            (m_onlineBtn, Dot.Online), (m_growBtn, Dot.Road), (m_eventBtn, Dot.Event), (m_chatTitle.m_chatBtn, Dot.Chat),
        ];
        foreach (var (button, dot) in buttons) button.m_rednewState.SelectedPage = Page(dot);
        m_rentRed.visible = dots.IsLit(Dot.Rent);
        m_mapUI.m_customButton.m_status.SelectedPage = Page(Dot.Milestones);
        m_mapUI.m_searchBtn.m_status.SelectedPage = Page(Dot.Dispatch);

        ShowOnTab(m_mainBtn, Dot.Summon);
        ShowOnTab(m_trailBtn, Dot.Tower, Dot.Arena, Dot.Adventure);
        ShowOnTab(m_storyBtn, Dot.Story);
        ShowOnTab(m_heroBtn, Dot.Heroes);

        string Page(params Dot[] features) => features.Any(dots.IsLit) ? "red" : "normal";

        void ShowOnTab(mButton tab, params Dot[] features)
        {
            if (tab.m_rednewState.SelectedPage != Locked) tab.m_rednewState.SelectedPage = Page(features);
        }
    }
}
