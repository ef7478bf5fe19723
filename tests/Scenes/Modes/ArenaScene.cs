using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

public sealed class ArenaScene : HouseScene<IntegralView>
{
    private const string Easiest = "IntegralView.m_integrals[0].m_challenge", Hardest = "IntegralView.m_integrals[4].m_challenge";

    private static NetworkIntegral Service => NetworkIntegral.inst;

    protected override void Steps()
    {
        Step("five opponents", () =>
        {
            Player.Stage(20).Team(10).Item(ArenaRules.Ticket, 0);
            Enter(E_SYSTEM_TYPE.JJC);
        });
        Step("no history yet", () => TapAndWait("IntegralView.m_selfNode.m_warReport"));
        Step("a hard one", () =>
        {
            TapAndWait("IntegralRecord.m_dialog.m_closeButton");
            Tap(Hardest);
            WaitFor(IsOpen<ReadyUI>);
            Wait(1500);
        });
        Step("the result", () =>
        {
            TapAndWait("ReadyUI.m_fightBtn");
            BattleControl.Inst.Skip();
            WaitFor(IsOpen<IntegralSettle>);
            Wait(1200);
        });
        Step("one fight is counted", () =>
        {
            TapAndRead("IntegralSettle.m_confirm");
            Assert.Equal(("4", "1"), (Screen.m_freeCount.text, Screen.m_challengeTimes.text));
            Assert.NotEqual("1000", Screen.m_selfNode.m_integral.text);
        });
        Step("a weak one runs away, once for a double tap", () =>
        {
            Player.Team(60).Await(Service.Reload);
            Wait(600);
            Tap(Easiest);
            Wait(200);
            TapAndWait(Easiest);
            Assert.Equal("3", Screen.m_freeCount.text);
        });
        Step("the fifth fight readies a chest", () =>
        {
            for (int i = 0; i < 3; i++) TapAndRead(Easiest);
            Assert.True(NetworkIntegral.IsTreasureRed());
        });
        Step("open it", () => TapAndRead("IntegralView.m_treasure.m_treasure0"));
        Step("the sixth needs a ticket", () =>
        {
            UIMgr.Ins.CloseView<RewardUI>();
            Wait(600);
            Assert.Equal("Received", Screen.m_treasure.m_treasure0.m_status.SelectedPage);
            TapAndWait(Easiest);
            Assert.True(IsOpen<itemFromWindow>());
        });
        Step("and takes one", () =>
        {
            UIMgr.Ins.CloseView<itemFromWindow>();
            Player.Item(ArenaRules.Ticket, 2);
            Wait(600);
            TapAndRead(Easiest);
            Assert.Equal(("1", "6"), (Screen.m_coinCount.text, Screen.m_challengeTimes.text));
        });
        Step("like the first of the ranks", () =>
        {
            TapAndRead("IntegralView.m_rank");
            TapAndWait("IntegralRank.m_header[1].m_goodBtn");
            Assert.Equal((1, true, 4), (Service.rankListInfo[0].likeCount, Service.rankListInfo[0].likedByMe, Service.likeCount));
        });
        Step("the daily prizes", () =>
        {
            TapAndWait("IntegralRank.m_dialog.m_closeButton");
            TapAndRead("IntegralView.m_reward");
        });
        Step("those of the season", () => TapAndRead("IntegralReward.m_seasonTab"));
        Step("to the defence and back", () =>
        {
            TapAndWait("IntegralReward.m_dialog.m_closeButton");
            Tap("IntegralView.m_selfNode.m_lineup");
            WaitFor(IsOpen<HeroFormationUI>);
            Wait(1500);
            TapAndRead("HeroFormationUI.m_returnBtn");
            Assert.True(IsOpen<IntegralView>() && !IsOpen<StartUI>());
        });
        Step("midnight with the screen open", () => Player.PassTime(TimeSpan.FromHours(15)));
        Until("five new fights", static () => Screen.m_freeCount.text == "5");
        Step("somebody has attacked", () =>
        {
            TapAndRead("IntegralView.m_selfNode.m_warReport");
            Assert.Equal("Def", Find<IntegralRecordNode>("IntegralRecord.m_recordList[0]").m_identity.SelectedPage);
        });
        Step("leave", () =>
        {
            TapAndWait("IntegralRecord.m_dialog.m_closeButton");
            TapAndWait("IntegralView.m_closeButton");
        });
        Until("the trials", static () => IsOpen<StartUI>() && !IsOpen<IntegralView>() && StartUI.curSceneID == 2);
    }

    private void TapAndRead(string path)
    {
        Tap(path);
        Wait(1600);
    }
}
