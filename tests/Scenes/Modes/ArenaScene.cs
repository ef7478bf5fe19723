/*
 * Follows a player through a day and a night in the arena, and counts what each fight costs. The
 * first fight is fought and skipped to its end, the next ones are won without a battle, and the
 * sixth needs a ticket once the five free ones are used up. The chest, the ranks, the rewards and
 * the defence come after that, and then midnight restores the free fights. The numbers in the
 * checks add up over the steps, so one fight more or less shifts those that follow.
 */
using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>The arena ("integral", 积分): fights, the chests for them, the ranks, and the line-up for the defence.</summary>
public sealed class ArenaScene : HouseScene<IntegralView>
{
    /// <summary>The buttons of the first and the last opponent. The list begins with the weakest.</summary>
    private const string Weakest = "IntegralView.m_integrals[0].m_challenge", Strongest = "IntegralView.m_integrals[4].m_challenge";

    private static NetworkIntegral Service => NetworkIntegral.inst;

    protected override void Steps()
    {
        Step("five opponents", () =>
        {
            // A weak team makes the strongest opponent a real fight. Without tickets, the sixth
            // fight can later be refused.
            Player.Stage(20).Team(10).Item(ArenaRules.Ticket, 0);
            Enter(E_SYSTEM_TYPE.JJC);
        });
        Step("no fights yet", () => TapAndWait("IntegralView.m_selfNode.m_warReport"));
        Step("challenge the strongest opponent", () =>
        {
            TapAndWait("IntegralRecord.m_dialog.m_closeButton");
            Tap(Strongest);
            WaitFor(IsOpen<ReadyUI>);
            Wait(1500);
        });
        Step("the result", () =>
        {
            TapAndWait("ReadyUI.m_fightBtn");
            BattleControl.Inst.Skip();
            // An arena fight ends in IntegralSettle, not in the MapRewardUI of other modes.
            WaitFor(IsOpen<IntegralSettle>);
            Wait(1200);
        });
        Step("one fight is counted", () =>
        {
            TapAndRead("IntegralSettle.m_confirm");
            // Four of the five free fights are left.
            Assert.Equal("4", Screen.m_freeCount.text);
            Assert.Equal("1", Screen.m_challengeTimes.text);
            // A season begins with 1000 points.
            Assert.NotEqual("1000", Screen.m_selfNode.m_integral.text);
        });
        Step("a much weaker opponent is beaten without a fight, and a double tap uses one attempt", () =>
        {
            // The team has to grow before the reload, so that the arena's data reflects the new
            // strength when the weakest opponent is tapped.
            Player.Team(60).Await(Service.Reload);
            Wait(600);
            Tap(Weakest);
            // The second tap comes long before the first has been dealt with. The free fights must
            // go from 4 to 3, not to 2.
            Wait(200);
            TapAndWait(Weakest);
            Assert.Equal("3", Screen.m_freeCount.text);
        });
        Step("after the fifth fight, a chest can be opened", () =>
        {
            // Two fights are done, so these are the third to the fifth, and they use up the free
            // ones. The long wait after each keeps them from counting as double taps.
            for (int fight = 3; fight <= 5; fight++) TapAndRead(Weakest);
            Assert.True(NetworkIntegral.IsTreasureRed());
        });
        Step("open the chest", () => TapAndRead("IntegralView.m_treasure.m_treasure0"));
        Step("the sixth fight needs a ticket, which the player doesn't have", () =>
        {
            UIMgr.Ins.CloseView<RewardUI>();
            Wait(600);
            Assert.Equal("Received", Screen.m_treasure.m_treasure0.m_status.SelectedPage);
            // No free fight and no ticket is left, so the tap must open the window that shows
            // where to get tickets.
            TapAndWait(Weakest);
            Assert.True(IsOpen<itemFromWindow>());
        });
        Step("with two tickets, the sixth fight uses one", () =>
        {
            UIMgr.Ins.CloseView<itemFromWindow>();
            Player.Item(ArenaRules.Ticket, 2);
            // Gives the new tickets time to arrive. The fight then leaves one of the two and
            // raises the count to six.
            Wait(600);
            TapAndRead(Weakest);
            Assert.Equal("1", Screen.m_coinCount.text);
            Assert.Equal("6", Screen.m_challengeTimes.text);
        });
        Step("like the best player", () =>
        {
            TapAndRead("IntegralView.m_rank");
            // The best player is in the middle of the podium.
            TapAndWait("IntegralRank.m_header[1].m_goodBtn");
            // The list of ranks is in order, so the best player has index 0 here, but index 1 on
            // the podium.
            Assert.Equal(1, Service.rankListInfo[0].likeCount);
            Assert.True(Service.rankListInfo[0].likedByMe);
            // This one is the number that the player has left today, of five.
            Assert.Equal(4, Service.likeCount);
        });
        Step("the daily rewards", () =>
        {
            TapAndWait("IntegralRank.m_dialog.m_closeButton");
            TapAndRead("IntegralView.m_reward");
        });
        Step("the rewards at the end of the season", () => TapAndRead("IntegralReward.m_seasonTab"));
        Step("open the line-up for the defence, and return", () =>
        {
            TapAndWait("IntegralReward.m_dialog.m_closeButton");
            Tap("IntegralView.m_selfNode.m_lineup");
            WaitFor(IsOpen<HeroFormationUI>);
            Wait(1500);
            TapAndRead("HeroFormationUI.m_returnBtn");
            // Returning from the line-up must lead to the arena, not to the town behind it.
            Assert.True(IsOpen<IntegralView>() && !IsOpen<StartUI>());
        });
        // Fifteen hours cross midnight if the clock shows 9:00 or later, and never cross two
        // midnights.
        Step("midnight passes while the arena is open", () => Player.PassTime(TimeSpan.FromHours(15)));
        // The arena isn't opened again, so the open screen itself has to pick up the new day.
        // Before midnight, no free fight was left.
        Until("the player has five free fights again", static () => Screen.m_freeCount.text == "5");
        Step("another player has attacked meanwhile", () =>
        {
            TapAndRead("IntegralView.m_selfNode.m_warReport");
            // The player's own fights were attacks, so a defence at the top of the list must be
            // the new one.
            Assert.Equal("Def", Find<IntegralRecordNode>("IntegralRecord.m_recordList[0]").m_identity.SelectedPage);
        });
        Step("leave", () =>
        {
            TapAndWait("IntegralRecord.m_dialog.m_closeButton");
            TapAndWait("IntegralView.m_closeButton");
        });
        Until("the trials are shown", static () => IsOpen<StartUI>() && !IsOpen<IntegralView>() && StartUI.curSceneID == StartUI.TrialsArea);
    }

    /// <summary>Taps, and waits long enough for a reply and its messages.</summary>
    private void TapAndRead(string path)
    {
        // Twice the usual wait of TapAndWait, for taps whose result is read right afterwards.
        Tap(path);
        Wait(1600);
    }
}
