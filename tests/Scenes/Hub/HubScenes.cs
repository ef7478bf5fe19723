using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The hub over its town, without a server: as a newcomer sees it, and with everything open and every red dot lit.</summary>
public sealed class HubScene : CampaignScene<StartUI>
{
    private const int LateStage = 120;

    protected override int Stage => 1;

    protected override void Steps()
    {
        Step("the town", static () => ResourceManager.inst.LoadLabelScene("Menu").Forget());
        Until("is there", static () => StartMgr.inst.cameraAni?.State == "A");
        Step("a new player in the home area", () => OpenHub(StartUI.HomeArea));
        Step("a new player at the trials", () => TapTab(Screen.m_trailBtn));
        Step("everything unlocked, at the trials", () =>
        {
            NetworkMgr.inst.m_HttpAfkCheck!.stageId = LateStage;
            OpenHub(StartUI.TrialsArea);
        });
        Step("everything unlocked, in the home area", () => TapTab(Screen.m_mainBtn));
        Step("every red dot", ShowAllRedDots);
        Step("every red dot at the trials", () => TapTab(Screen.m_trailBtn));
        Step("a chat message", () =>
        {
            EventMgr.Ins.Send(E_HttpEvent.SOCKET_WORLD_MSG, new ChatMsgData { content = new() { senderName = "阿福", message = "一起打妖王！" } });
            Wait(500);
        });
    }

    private void OpenHub(int place)
    {
        Open(view => view.onOpened(place));
        Wait(1500);
    }

    private void TapTab(mButton tab)
    {
        Tap(tab);
        Wait(2000);
    }

    private void ShowAllRedDots()
    {
        // The labels of the houses: four in the home area, and four at the trials.
        cityBtn[] labels =
            [Screen.m_zh, Screen.m_sd, Screen.m_yxcz, Screen.m_sqgf, Screen.m_jjc, Screen.m_wjjq, Screen.m_mxtz, Screen.m_wg];
        foreach (var label in labels) label.m_red.visible = true;

        sButton[] buttons =
        [
            Screen.m_eventBtn, Screen.m_growBtn, Screen.m_onlineBtn, Screen.m_mailBtn, Screen.m_friendBtn, Screen.m_rankBtn,
            Screen.m_bagBtn, Screen.m_missionBtn, Screen.m_shopBtn, Screen.m_chatTitle.m_chatBtn,
        ];
        foreach (var button in buttons) button.m_rednewState.SelectedPage = "red";

        mButton[] tabs = [Screen.m_mainBtn, Screen.m_trailBtn, Screen.m_storyBtn, Screen.m_heroBtn];
        foreach (var tab in tabs) tab.m_rednewState.SelectedPage = "red";
        Screen.m_rentRed.visible = true;
    }
}

/// <summary>The dialog after the player's level has risen, here from 7 to 9.</summary>
public sealed class PlayerLevelUpScene : CampaignScene<PlayerLevelUpUI>
{
    protected override void Steps()
    {
        Step("two levels at once", () =>
        {
            Open(view => view.onOpened(oldLevel: 7));
            Assert.Equal(("7", "9"), (Screen.m_curLv.text, Screen.m_nextLv.text));
            Assert.Equal(1, Screen.m_rewardList.numItems);
        });
    }
}

/// <summary>The experience bar fills up; each level takes a second.</summary>
public sealed class PlayerExperienceScene : CampaignScene<StartUI>
{
    private playerExpLine line = null!;

    protected override void Steps()
    {
        Step("the end of a level", () =>
        {
            // The player has level 9, and needs 20 more points.
            NetworkMgr.inst.MetaData.experience = Needed(9) - 20;
            line = Place(playerExpLine.CreateInstance(), 140, 600);
            // A second reward replaces the first one.
            line.play(Needed(9) * 3);
            Wait(300);
            line.play(50);
            Assert.Equal(("9", $"{Needed(9) - 20}/{Needed(9)}", "+50"), Shown);
            Wait(900);
            Assert.Equal("9", line.m_playerLv.text);
        });
        Step("the next level", () =>
        {
            Wait(1500);
            Assert.Equal(("10", $"30/{Needed(10)}", "+50"), Shown);
        });
        Step("exactly to the end of a level", () =>
        {
            // The bar always starts from the stored experience, which still is 20 points below level 10.
            line.play(20);
            Wait(2500);
            Assert.Equal(("10", $"0/{Needed(10)}", "+20"), Shown);
        });
        Step("the last level", () =>
        {
            int last = CfgMgr.inst.playerLevelCfg.cfgData[^1].id;
            (NetworkMgr.inst.MetaData.level, NetworkMgr.inst.MetaData.experience) = (last, 0);
            line.play(5_000_000);
            Wait(5000);
            Assert.Equal(($"{last}", "已满级", "+5000000"), Shown);
        });
    }

    private (string, string, string) Shown => (line.m_playerLv.text, line.m_expValue.text, line.m_expAdd.text);

    /// <summary>The experience that fills a level.</summary>
    private static int Needed(int level) => CfgMgr.inst.playerLevelCfg.getItem(level).exp;
}
