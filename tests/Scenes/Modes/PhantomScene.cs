using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

public sealed class PhantomScene : HouseScene<PhantomUI>
{
    private static NetworkPhantom Service => NetworkPhantom.inst;

    protected override void Steps()
    {
        Step("open", () =>
        {
            Player.Stage(32).Team(100);
            Enter(E_SYSTEM_TYPE.Phantom);
        });
        Step("the camp's realm is locked", () =>
        {
            TapAndWait("PhantomUI.m_page1");
            Assert.Equal("vacant", Screen.m_page.SelectedPage);
        });
        Step("what a chest holds", () => TapAndWait("PhantomUI.m_reward3"));
        Step("the first wave", () =>
        {
            Challenge();
            TapAndWait("ReadyUI.m_fightBtn");
            Wait(900);
        });
        Step("no blessings yet", () => TapAndWait("BattleUI.m_phantomBuffBtn"));
        Step("watch", () => TapAndWait("PhantomStatusUI.m_dialog.m_closeButton"));
        Choose(afterWave: 3);
        Step("one blessing", () => TapAndWait("BattleUI.m_phantomBuffBtn"));
        Step("skip", () =>
        {
            TapAndWait("PhantomStatusUI.m_dialog.m_closeButton");
            BattleControl.Inst.Skip();
        });
        Choose(afterWave: 6);
        Choose(afterWave: 9);
        Step("a victory, without banners of skipped waves", () =>
        {
            Assert.False(BattleControl.battleUIExt!.m_waveWarning.visible);
            WaitFor(IsOpen<MapRewardUI>);
            Wait(1200);
            Assert.Equal("win", Find<MapRewardUI>("MapRewardUI").m_resultState.SelectedPage);
        });
        Step("the second stage is open", () =>
        {
            TapAndWait("MapRewardUI.m_okBtn");
            Wait(900);
            Assert.Equal("挑战第2层", Screen.m_challenge.title);
            Assert.Equal(12, Service.rankInfos[0].playerInfo.playerInfo!.maxWave);
        });
        Step("a chest of the first", () =>
        {
            TapAndWait("PhantomUI.m_list[0]");
            TapAndWait("PhantomUI.m_reward1");
            Assert.Equal(("Received", "Unclaimed"), (Screen.m_reward1.m_status.SelectedPage, Screen.m_reward2.m_status.SelectedPage));
        });
        Step("the camp's realm", () =>
        {
            Player.Stage(40);
            TapAndWait("PhantomUI.m_page1");
            Wait(2000);
        });
        Step("tomorrow it is another", () =>
        {
            int today = Screen.m_realm.selectedIndex;
            Player.PassTime(TimeSpan.FromHours(15));
            WaitFor(() => Screen.m_realm.selectedIndex == today % 4 + 1);
            Wait(800);
        });
        Step("it takes only its camp, and no blessing is left", () =>
        {
            Player.Hero(Service.OtherRealm * 10000 + 1);
            Challenge();
            TapAndWait("ReadyUI.m_okformBtn");
            var own = BattleControl.Inst.teams[0].Roles.ToList();
            Assert.NotEmpty(own);
            Assert.All(own, static role => Assert.Equal(Service.OtherRealm, role.build.Camp));
            Assert.Empty(Service.selectedWeights);
        });
        Step("back to its page, and out", () =>
        {
            TapAndWait("ReadyUI.m_returnBtn");
            Assert.Equal("devil", Screen.m_page.SelectedPage);
            TapAndWait("PhantomUI.m_view.m_closeButton");
        });
        Until("the adventures", IsOpen<AdventureUI>);
    }

    private void Challenge()
    {
        Tap("PhantomUI.m_challenge");
        WaitFor(IsOpen<ReadyUI>);
        Wait(1500);
    }

    private void Choose(int afterWave)
    {
        Until($"the choice after wave {afterWave}", IsOpen<PhantomBuffSelect>, limitMs: 120_000);
        Step("pick one", () =>
        {
            Wait(800);
            Assert.Equal(afterWave, BattleControl.Inst.Fight!.curWave);
            TapAndWait("PhantomBuffSelect.m_list[1]");
        });
        Step("confirm", () => TapAndWait("PhantomBuffSelect.m_comfirm"));
    }
}
