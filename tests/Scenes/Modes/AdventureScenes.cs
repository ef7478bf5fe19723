/*
 * Plays four game modes through their screens: the adventure hub, the material instances, the
 * tower and the world bosses. A scene prepares the player's stage, team and items, opens its mode,
 * and then taps its way through named steps, with Until waiting for what a step has to bring
 * about. The steps build on each other, because selections, won floors, spent attempts and
 * diamonds carry over, so a step can't be moved or dropped alone. The scenes with fights share
 * Fight, which takes over once a challenge button has been tapped and ends with the result still
 * open.
 */
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>A scene in which the player fights.</summary>
public abstract class ChallengeScene<TScreen> : PlayerScene<TScreen> where TScreen : Toybox.UiKit.UiComponent
{
    /// <summary>
    /// Passed as a method group to Until, which asks it again until the screen is open.
    /// </summary>
    protected static bool IsOpen<T>() where T : Toybox.UiKit.UiComponent => UIMgr.Ins.isOpen<T>();

    /// <summary>Starts the fight on the formation screen, watches its beginning, and skips to the result.</summary>
    protected void Fight(double watchMs = 1500)
    {
        // The caller has just tapped a challenge button, so the formation screen may still be on
        // its way.
        Until("the formation screen", IsOpen<ReadyUI>);
        Step("the line-ups", () => Wait(1500));
        Step("fight", () =>
        {
            Tap("ReadyUI.m_fightBtn");
            Wait(watchMs);
        });
        Step("skip the fight", static () => BattleControl.Inst.Skip());
        // This fits modes whose fights end in MapRewardUI. An arena fight ends in IntegralSettle
        // and would wait here in vain.
        Until("the result opens", IsOpen<MapRewardUI>);
        // The result stays open, so the caller has to close it with MapRewardUI.m_okBtn before it
        // taps anything below.
        Step("the result", () => Wait(1200));
    }

    /// <summary>
    /// The wait is a fixed time and doesn't check what the tap has opened. Where the next step
    /// depends on that, follow up with Until or pass a longer time.
    /// </summary>
    protected void TapAndWait(string path, double ms = 800)
    {
        Tap(path);
        Wait(ms);
    }
}

/// <summary>The adventure hub, first with locked and then with unlocked modes.</summary>
public sealed class AdventureScene : ChallengeScene<AdventureUI>
{
    protected override void Steps()
    {
        Step("the tiles of a new player", () =>
        {
            // At stage 12 the third tile is still locked; the same tap opens the bosses once the
            // player has stage 40.
            Player.Stage(12);
            OpenHub().Visit(E_SYSTEM_TYPE.Adventure);
            Wait(1500);
        });
        Step("a locked tile says when it will be unlocked", () => TapAndWait("AdventureUI.m_list[2]"));
        // The tap on the locked tile must not have led away from the hub.
        Until("the adventure hub is still open", IsOpen<AdventureUI>);
        Step("all modes are unlocked", () =>
        {
            // The stage rises while the hub is open, and the hub isn't opened again, so the wait
            // gives its tiles time to change.
            Player.Stage(40);
            Wait(3000);
        });
        Step("open the world bosses", () => TapAndWait("AdventureUI.m_list[2]"));
        Step("back to the adventure hub", () => TapAndWait("BossUI.m_view.m_closeButton"));
        Step("close the adventure hub", () => TapAndWait("AdventureUI.m_closeButton"));
        // StartUI alone would not be enough: closing the hub has to lead back to the trials, not
        // to the home area.
        Until("the trials are shown", static () => IsOpen<StartUI>() && !IsOpen<AdventureUI>() && StartUI.curSceneID == StartUI.TrialsArea);
    }
}

/// <summary>The material instances ("stuff"): the carousel, a fight, and a sweep, which gives the rewards without a fight.</summary>
public sealed class StuffScene : ChallengeScene<StuffUI>
{
    protected override void Steps()
    {
        Step("open", () =>
        {
            // Stage 20 leaves the fourth instance locked, which a later step needs. The team must
            // be able to win a first stage, or the second one would not be unlocked.
            Player.Stage(20).Team(40);
            OpenHub();
            UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Stuff);
            Wait(800);
        });
        Step("swipe", () =>
        {
            Drag(Screen.m_touchView, x: -200, y: 0);
            Wait(800);
        });
        // The selection counts from 0. The swipe moves it from 0 to 1, the right arrow to 2, the
        // tap at the edge to 3, and the left arrow back to 2.
        Until("the second instance is selected", static () => Screen.selected == 1);
        Step("tap the right arrow", () => TapAndWait("StuffUI.m_turnRight"));
        Step("tap the locked instance at the right edge of the carousel", () =>
        {
            // This taps a point of the screen instead of a named element, so it depends on where
            // the carousel draws its right neighbour.
            Finger.Tap(new System.Numerics.Vector2(600, 260));
            Wait(800);
        });
        Until("its stages have no button", static () => Screen.selected == 3 && !((StuffNode)Screen.m_stuffList.ChildAt(0)).m_btn.visible);
        // The longer wait lets the stages of the third instance replace the locked ones before the
        // next step taps the first of them.
        Step("back to the third instance", () => TapAndWait("StuffUI.m_turnLeft", ms: 2000));
        Step("challenge its first stage", () => Tap("StuffUI.m_stuffList[0].m_btn"));
        Fight();
        Step("close the result", () => TapAndWait("MapRewardUI.m_okBtn"));
        // The fight must neither reset the carousel to the first instance nor leave the list of
        // stages as it was.
        Until("the same instance is selected, and its second stage is unlocked", static () =>
            Screen.selected == 2 && ((StuffNode)Screen.m_stuffList.ChildAt(1)).m_status.SelectedPage == "Challenge");
        // This is the button that started the fight. Now that the stage is won, it gives the
        // rewards at once, so there is no call of Fight here.
        Step("sweep the first stage", () => TapAndWait("StuffUI.m_stuffList[0].m_btn", ms: 1500));
        Step("close the result", () => TapAndWait("MapRewardUI.m_okBtn"));
        // The fight and the sweep together must have cost one attempt, not two.
        Until("one of the two free attempts is left", static () => Screen.m_freeCount.text == "1");
    }
}

/// <summary>The tower: the list of its floors, a fight, the lift's ride to an elite floor, and the last floor.</summary>
public sealed class TowerScene : ChallengeScene<TowerUI>
{
    protected override void Steps()
    {
        // Every fifth floor is an elite floor, so the next one is.
        const int floorBelowElite = 24;
        // Must be the tower's last floor, because the step that wins all floors stores this number
        // as passed.
        const int topFloor = 300;
        Step("enter the tower", () =>
        {
            Player.Stage(20).Team(60);
            // Floor 24 becomes the next one before the tower opens. Winning it makes the lift ride
            // to floor 25, an elite floor.
            MoveTo(floorBelowElite);
            OpenHub().Visit(E_SYSTEM_TYPE.Tower);
        });
        Until("the tower opens", IsOpen<TowerUI>);
        Step("the current floor", () => Wait(1000));
        Step("hold the upper arrow", () =>
        {
            const float floorHeight = 127;
            // Remembered before the drag, because scrolling up makes ScrollY smaller. The list has
            // to move by more than one floor, which shows that holding the arrow keeps it moving.
            float before = Screen.m_towerList.scrollPane!.ScrollY;
            // A tap would be too short, so the finger moves a little for half a second.
            Drag(Screen.m_turnUp, x: 0, y: 2, ms: 500);
            Assert.True(Screen.m_towerList.scrollPane.ScrollY < before - floorHeight);
        });
        Step("the shop", () => TapAndWait("TowerUI.m_shop"));
        Step("close the shop", () => TapAndWait("ShopUI.m_back"));
        Step("the leaderboard", () => TapAndWait("TowerUI.m_rank"));
        Step("close the leaderboard", () => TapAndWait("RankInfoUI.m_dialog.m_closeButton"));
        // Closing the shop and the leaderboard must lead back to the tower with its scene still
        // loaded, not to the town.
        Until("the tower is still open", static () => IsOpen<TowerUI>() && !IsOpen<StartUI>() && StartMgr.inst.battleScene != null);
        Step("the camera moves into the cabin", () => TapAndWait("TowerUI.m_fright", ms: 600));
        Fight();
        Step("back in the tower", () => TapAndWait("MapRewardUI.m_okBtn"));
        Step("the lift rides up", () => Wait(1400));
        Step("an elite floor", () => Wait(3000));
        // The tower stays open meanwhile. Storing 300 passed floors leaves none to win, yet the
        // fight button must still work.
        Step("all floors are won", () => MoveTo(topFloor + 1));
        Step("fight for the last floor again", () => Tap("TowerUI.m_fright"));
        Fight();
        Step("back in the tower", () => TapAndWait("MapRewardUI.m_okBtn", ms: 3000));
        Step("leave the tower", () => TapAndWait("TowerUI.m_closeButton", ms: 1500));
        // Leaving must also remove the tower's battle scene, not just bring back the hub.
        Until("the town is shown", static () => IsOpen<StartUI>() && StartMgr.inst.battleScene == null);
    }

    /// <summary>Makes this the next floor to fight for.</summary>
    private void MoveTo(int floor)
    {
        // The account stores the last floor that was won, one below the next: MoveTo(24) stores
        // 23, and MoveTo(301) stores 300.
        Player.Change(account => account.Part<TowerState>().passed = floor - 1);
        // The change was made in the account, so the client has to request the tower's status to
        // learn of it.
        Player.Await(NetworkTower.inst.OnGetTowerStatus);
    }
}

/// <summary>The world bosses: fights, bought attempts, a dead boss who revives, and the time between two seasons.</summary>
public sealed class WorldBossScene : ChallengeScene<BossUI>
{
    protected override void Steps()
    {
        // The id of the boss in requests and in httpBosses. In the screen's list the same boss has
        // index 0.
        const int firstBoss = 1;
        Step("open", () =>
        {
            // One more attempt costs 50 diamonds, so these are enough for one.
            Player.Stage(30).Team(40).Item(E_ITEM_EASY.gem, 60);
            OpenHub();
            UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.WorldBoss);
            Wait(800);
        });
        Step("the shop", () => TapAndWait("BossUI.m_shop"));
        Step("the overview of all shops", () => TapAndWait("ShopUI.m_back"));
        Step("back to the bosses", () => TapAndWait("ShopUI.m_back"));
        Step("the second boss", () => TapAndWait("BossUI.m_bossList[1]"));
        Step("challenge", () => Tap("BossUI.m_startChallenge"));
        Fight(watchMs: 5000);
        Step("close the result", () => TapAndWait("MapRewardUI.m_okBtn"));
        // The second boss has index 1, so the fight must not have sent the selection back to the
        // first. The text belongs to the countdown for a used attempt.
        Until("the same boss is selected, and an attempt recovers", static () =>
            Screen.m_c1.selectedIndex == 1 && Screen.m_recoverText.text == "后恢复一次");
        Step("buy an attempt", () => TapAndWait("BossUI.m_challengeCount"));
        // Pays 50 of the 60 diamonds. The 10 that remain are too few for the next purchase.
        Step("pay", () => TapAndWait("ShopCheckUI.m_define"));
        // The fight took the count from five to four, and the purchase brings it back.
        Until("the player has five attempts again", static () => Screen.m_challengeCount.coinValue == 5);
        Step("too few diamonds for another attempt", () =>
        {
            TapAndWait("BossUI.m_challengeCount");
            TapAndWait("ShopCheckUI.m_define");
        });
        // The window must have opened by now: without it, getView gives no view to close, and the
        // step fails.
        Step("close the window that shows where to get diamonds", static () => UIMgr.Ins.getView<itemFromWindow>()!.close());
        Step("another player kills the first boss", () =>
        {
            using var other = Server.Login("手快的阿福");
            Server.Change(other.Uid, static account => account.SetStage(30));
            // The largest possible damage kills the boss whatever its health is.
            other.Call("worldBoss.Fight", new { bossId = firstBoss, hpDamage = int.MaxValue });
            // Selects the first boss, as the second one was still selected. The checks that follow
            // read the health of the selected boss.
            TapAndWait("BossUI.m_bossList[0]");
        });
        Until("the boss is dead", static () => Screen.m_isKill.visible && Screen.m_recoverText.text == "后头目复活");
        Step("an hour later", () => Player.PassTime(TimeSpan.FromHours(1)));
        Until("the boss has revived", static () => !Screen.m_isKill.visible && Screen.m_hpProgress.value > 0);
        Step("another player leaves the boss 500 health", () =>
        {
            using var other = Server.Login("手快的阿福");
            // The damage is worked out from the health on the screen, so the boss must have
            // revived there first. With 20000 shown, it would be 19500, which leaves 500.
            other.Call("worldBoss.Fight", new { bossId = firstBoss, hpDamage = (int)Screen.m_hpProgress.value - 500 });
        });
        // The screen requests the bosses every 30 seconds.
        Until("the screen shows the boss's new health", static () => Screen.m_hpProgress.value == 500, limitMs: 31_000);
        // With 500 health left, the player's own team can deal the final blow, which the message
        // in the result depends on.
        Step("challenge", () => Tap("BossUI.m_startChallenge"));
        Fight();
        Until("the result says that the player has killed the boss", () => Find<MapRewardUI>("MapRewardUI").m_bossMessage.visible);
        Step("close the result", () => TapAndWait("MapRewardUI.m_okBtn"));
        Step("the boss is away until the next season", static () =>
        {
            // The four spare seconds keep the minutes at 03 while the screen is being checked.
            var untilSeason = new TimeSpan(days: 1, hours: 2, minutes: 3, seconds: 4);
            // This changes the client's data directly, so the refresh event has to be raised by
            // hand for the screen to notice.
            var boss = NetworkBoss.inst.httpBosses[firstBoss].bossInfo;
            boss.active = false;
            boss.startTime = ServerCalendar.inst.Now + (long)untilSeason.TotalMilliseconds;
            NetworkBoss.inst.onRefreshBoss.Invoke(firstBoss);
        });
        // Hours and minutes are padded to two digits, but the days are not.
        Until("the countdown to the season is shown", static () =>
            (Screen.m_day.text, Screen.m_hour.text, Screen.m_minute.text) == ("1", "02", "03"));
    }
}
