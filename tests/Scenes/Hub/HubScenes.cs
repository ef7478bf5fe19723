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
    protected override int Stage => 1;

    protected override void Steps()
    {
        Step("the town", static () => ResourceManager.inst.LoadLabelScene("Menu").Forget());
        Until("is there", static () => StartMgr.inst.cameraAni?.State == "A");
        Step("a newcomer", () => Arrive(1));
        Step("his trials", () => GoTo(Screen.m_trailBtn));
        Step("everything open", () => Arrive(2));
        Step("and at home", () => GoTo(Screen.m_mainBtn));
        Step("every red dot", Light);
        Step("also at the trials", () => GoTo(Screen.m_trailBtn));
        Step("somebody speaks", () =>
        {
            EventMgr.Ins.Send(E_HttpEvent.SOCKET_WORLD_MSG, new ChatMsgData { content = new() { senderName = "阿福", message = "一起打妖王！" } });
            Wait(500);
        });
    }

    private void Arrive(int place)
    {
        if (place == 2) NetworkMgr.inst.m_HttpAfkCheck!.stageId = 120;
        Open(view => view.onOpened(place));
        Wait(1500);
    }

    private void GoTo(mButton tab)
    {
        Tap(tab);
        Wait(2000);
    }

    private void Light()
    {
        foreach (var label in (cityBtn[])[Screen.m_zh, Screen.m_sd, Screen.m_yxcz, Screen.m_sqgf, Screen.m_jjc, Screen.m_wjjq,
            Screen.m_mxtz, Screen.m_wg])
            label.m_red.visible = true;
        foreach (var button in (sButton[])[Screen.m_eventBtn, Screen.m_growBtn, Screen.m_onlineBtn, Screen.m_mailBtn,
            Screen.m_friendBtn, Screen.m_rankBtn,
            Screen.m_bagBtn, Screen.m_missionBtn, Screen.m_shopBtn, Screen.m_chatTitle.m_chatBtn])
            button.m_rednewState.SelectedPage = "red";
        foreach (var tab in (mButton[])[Screen.m_mainBtn, Screen.m_trailBtn, Screen.m_storyBtn, Screen.m_heroBtn])
            tab.m_rednewState.SelectedPage = "red";
        Screen.m_rentRed.visible = true;
    }
}

/// <summary>The player's own level rises.</summary>
public sealed class PlayerLevelUpScene : CampaignScene<PlayerLevelUpUI>
{
    protected override void Steps()
    {
        Step("two levels at once", () =>
        {
            Open(view => view.onOpened(7));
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
        Step("over the edge of a level", () =>
        {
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
        Step("and on", () =>
        {
            Wait(1500);
            Assert.Equal(("10", $"30/{Needed(10)}", "+50"), Shown);
        });
        Step("exactly enough", () =>
        {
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

    private static int Needed(int level) => CfgMgr.inst.playerLevelCfg.getItem(level).exp;
}
