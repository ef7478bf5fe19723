/*
 * Plays one full run through the main phantom realm, opens a chest for it, and then visits the
 * camp realms, which change daily. Challenge leads to the formation screen, and ChooseBuff waits
 * for the choice after a given wave and confirms one buff. The fight can't go on to its victory
 * until the choices after waves 3, 6 and 9 are made, so those calls have to stay in this order.
 * The camp realm comes last, because it needs a higher stage and checks that the buffs of the
 * first fight are gone.
 */
using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>The phantom realms: a fight of twelve waves with a choice of a buff after every third one, the chests, and the camp realms.</summary>
public sealed class PhantomScene : HouseScene<PhantomUI>
{
    private static NetworkPhantom Service => NetworkPhantom.inst;

    protected override void Steps()
    {
        Step("open", () =>
        {
            // Stage 32 opens the main realm but not the camp realms, which a later step unlocks
            // with stage 40.
            Player.Stage(32).Team(100);
            Enter(E_SYSTEM_TYPE.Phantom);
        });
        Step("the camp realm is still locked", () =>
        {
            TapAndWait("PhantomUI.m_page1");
            // The page of the main realm. That of the camp realms is "devil".
            Assert.Equal("vacant", Screen.m_page.SelectedPage);
        });
        Step("the contents of a chest", () => TapAndWait("PhantomUI.m_reward3"));
        Step("the first wave", () =>
        {
            Challenge();
            TapAndWait("ReadyUI.m_fightBtn");
            Wait(900);
        });
        Step("no buffs yet", () => TapAndWait("BattleUI.m_phantomBuffBtn"));
        Step("the fight continues", () => TapAndWait("PhantomStatusUI.m_dialog.m_closeButton"));
        ChooseBuff(afterWave: 3);
        Step("the list with one buff", () => TapAndWait("BattleUI.m_phantomBuffBtn"));
        Step("skip the fight", () =>
        {
            TapAndWait("PhantomStatusUI.m_dialog.m_closeButton");
            // The fight is skipped once, but the choices after waves 6 and 9 must still appear. No
            // choice follows wave 12, which ends the fight.
            BattleControl.Inst.Skip();
        });
        ChooseBuff(afterWave: 6);
        ChooseBuff(afterWave: 9);
        Step("a victory, without announcements of the skipped waves", () =>
        {
            // Checked before the wait for the result, while the battle's own screen is still
            // there.
            Assert.False(BattleControl.battleUIExt!.m_waveWarning.visible);
            WaitFor(IsOpen<MapRewardUI>);
            Wait(1200);
            Assert.Equal("win", Find<MapRewardUI>("MapRewardUI").m_resultState.SelectedPage);
        });
        Step("the second stage is unlocked", () =>
        {
            TapAndWait("MapRewardUI.m_okBtn");
            Wait(900);
            Assert.Equal("挑战第2层", Screen.m_challenge.title);
            Assert.Equal(PhantomInfo.Waves, Service.rankInfos[(int)PhantomStageType.vacant].playerInfo.playerInfo!.maxWave);
        });
        Step("open a chest of the first stage", () =>
        {
            // After the victory the screen offers the second stage, so the first one has to be
            // selected to reach its chests.
            TapAndWait("PhantomUI.m_list[0]");
            TapAndWait("PhantomUI.m_reward1");
            Assert.Equal("Received", Screen.m_reward1.m_status.SelectedPage);
            // Opening one chest must leave the next one unclaimed.
            Assert.Equal("Unclaimed", Screen.m_reward2.m_status.SelectedPage);
        });
        Step("today's camp realm", () =>
        {
            Player.Stage(40);
            TapAndWait("PhantomUI.m_page1");
            Wait(2000);
        });
        Step("the next day, the next camp realm is open", () =>
        {
            // The four camp realms have the numbers 1 to 4, and take turns.
            int today = Screen.m_realm.selectedIndex;
            // Realm 1 is followed by 2, and 4 by 1, since 4 % 4 + 1 is 1.
            int tomorrow = today % 4 + 1;
            Player.PassTime(TimeSpan.FromHours(15));
            // The screen stays open over midnight and has to switch to the new realm by itself.
            WaitFor(() => Screen.m_realm.selectedIndex == tomorrow);
            Wait(800);
        });
        // This has to follow the change of day, as the new hero is made for the realm that is open
        // now: realm 3 gives the id 30001.
        Step("only heroes of its camp can fight there, and the buffs of the last fight are gone", () =>
        {
            // The first digit of a hero id is the camp.
            Player.Hero(Service.OtherRealm * 10000 + 1);
            Challenge();
            TapAndWait("ReadyUI.m_okformBtn");
            var ownHeroes = BattleControl.Inst.teams[(int)TeamSide.OwnSide].Roles.ToList();
            // Needed because the check of all heroes would also pass for an empty line-up.
            Assert.NotEmpty(ownHeroes);
            Assert.All(ownHeroes, static hero => Assert.Equal(Service.OtherRealm, hero.build.Camp));
            // The first fight had three buffs, and none may carry over into this one.
            Assert.Empty(Service.selectedWeights);
        });
        Step("back to the camp realm, and close the screen", () =>
        {
            TapAndWait("ReadyUI.m_returnBtn");
            // The way back must lead to the page of the camp realms, not to that of the main
            // realm.
            Assert.Equal("devil", Screen.m_page.SelectedPage);
            TapAndWait("PhantomUI.m_view.m_closeButton");
        });
        Until("the adventure hub is open", IsOpen<AdventureUI>);
    }

    /// <summary>
    /// Stops at the formation screen, where the callers go on differently: one starts the fight,
    /// the other checks the line-up.
    /// </summary>
    private void Challenge()
    {
        Tap("PhantomUI.m_challenge");
        WaitFor(IsOpen<ReadyUI>);
        Wait(1500);
    }

    private void ChooseBuff(int afterWave)
    {
        // The waves before a choice may be fought at normal speed, hence the limit of two minutes.
        Until($"the choice after wave {afterWave}", IsOpen<PhantomBuffSelect>, limitMs: 120_000);
        Step("select a buff", () =>
        {
            Wait(800);
            // While the choice is open, the counter still shows the wave that has just ended, such
            // as 3 and not 4.
            Assert.Equal(afterWave, BattleControl.Inst.Fight!.curWave);
            TapAndWait("PhantomBuffSelect.m_list[1]");
        });
        // Selecting a buff doesn't take it yet; the choice is made with this second tap.
        Step("confirm", () => TapAndWait("PhantomBuffSelect.m_comfirm"));
    }
}
