using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>A scene that goes through fights.</summary>
public abstract class ChallengeScene<TScreen> : PlayerScene<TScreen> where TScreen : Toybox.UiKit.UiComponent
{
    protected static bool IsOpen<T>() where T : Toybox.UiKit.UiComponent => UIMgr.Ins.isOpen<T>();

    /// <summary>From the formation screen to the result.</summary>
    protected void Fight(double watchMs = 1500)
    {
        Until("the formation screen", IsOpen<ReadyUI>);
        Step("the line-ups", () => Wait(1500));
        Step("fight", () =>
        {
            Tap("ReadyUI.m_fightBtn");
            Wait(watchMs);
        });
        Step("skip", static () => BattleControl.Inst.Skip());
        Until("the result", IsOpen<MapRewardUI>);
        Step("read it", () => Wait(1200));
    }

    protected void TapAndWait(string path, double ms = 800)
    {
        Tap(path);
        Wait(ms);
    }
}

public sealed class AdventureScene : ChallengeScene<AdventureUI>
{
    protected override void Steps()
    {
        Step("a newcomer's tiles", () =>
        {
            Player.Stage(12);
            OpenHub().Visit(E_SYSTEM_TYPE.Adventure);
            Wait(1500);
        });
        Step("a locked one says when it opens", () => TapAndWait("AdventureUI.m_list[2]"));
        Until("the hub stays", IsOpen<AdventureUI>);
        Step("everything is open", () =>
        {
            Player.Stage(40);
            Wait(3000);
        });
        Step("to the bosses", () => TapAndWait("AdventureUI.m_list[2]"));
        Step("and back", () => TapAndWait("BossUI.m_view.m_closeButton"));
        Step("to the town", () => TapAndWait("AdventureUI.m_closeButton"));
        Until("the trials are shown", static () => IsOpen<StartUI>() && !IsOpen<AdventureUI>() && StartUI.curSceneID == 2);
    }
}

public sealed class StuffScene : ChallengeScene<StuffUI>
{
    protected override void Steps()
    {
        Step("open", () =>
        {
            Player.Stage(20).Team(40);
            OpenHub();
            UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Stuff);
            Wait(800);
        });
        Step("swipe", () =>
        {
            Drag(Screen.m_touchView, -200, 0);
            Wait(800);
        });
        Until("one page further", static () => Screen.selected == 1);
        Step("the arrow", () => TapAndWait("StuffUI.m_turnRight"));
        Step("a locked instance, by its tab", () =>
        {
            Finger.Tap(new System.Numerics.Vector2(600, 260));
            Wait(800);
        });
        Until("its stages have no button", static () => Screen.selected == 3 && !((StuffNode)Screen.m_stuffList.ChildAt(0)).m_btn.visible);
        Step("back to the ruins", () => TapAndWait("StuffUI.m_turnLeft", 2000));
        Step("challenge", () => Tap("StuffUI.m_stuffList[0].m_btn"));
        Fight();
        Step("go on", () => TapAndWait("MapRewardUI.m_okBtn"));
        Until("the same page, with the second stage open", static () =>
            Screen.selected == 2 && ((StuffNode)Screen.m_stuffList.ChildAt(1)).m_status.SelectedPage == "Challenge");
        Step("sweep", () => TapAndWait("StuffUI.m_stuffList[0].m_btn", 1500));
        Step("go on", () => TapAndWait("MapRewardUI.m_okBtn"));
        Until("one challenge is used", static () => Screen.m_freeCount.text == "1");
    }
}

public sealed class TowerScene : ChallengeScene<TowerUI>
{
    protected override void Steps()
    {
        Step("enter", () =>
        {
            Player.Stage(20).Team(60);
            StandOn(24);
            OpenHub().Visit(E_SYSTEM_TYPE.Tower);
        });
        Until("the shaft", IsOpen<TowerUI>);
        Step("look", () => Wait(1000));
        Step("hold the upper arrow", () =>
        {
            float before = Screen.m_towerList.scrollPane!.ScrollY;
            Drag(Screen.m_turnUp, 0, 2, ms: 500);
            Assert.True(Screen.m_towerList.scrollPane.ScrollY < before - 127);
        });
        Step("the shop", () => TapAndWait("TowerUI.m_shop"));
        Step("and back", () => TapAndWait("ShopUI.m_back"));
        Step("the board", () => TapAndWait("TowerUI.m_rank"));
        Step("and back", () => TapAndWait("RankInfoUI.m_dialog.m_closeButton"));
        Until("the tower is still there", static () => IsOpen<TowerUI>() && !IsOpen<StartUI>() && StartMgr.inst.battleScene != null);
        Step("dive", () => TapAndWait("TowerUI.m_fright", 600));
        Fight();
        Step("back in the shaft", () => TapAndWait("MapRewardUI.m_okBtn"));
        Step("riding", () => Wait(1400));
        Step("an elite floor", () => Wait(3000));
        Step("the top", () => StandOn(301));
        Step("its last floor again", () => Tap("TowerUI.m_fright"));
        Fight();
        Step("back at the top", () => TapAndWait("MapRewardUI.m_okBtn", 3000));
        Step("leave", () => TapAndWait("TowerUI.m_closeButton", 1500));
        Until("the town", static () => IsOpen<StartUI>() && StartMgr.inst.battleScene == null);
    }

    private void StandOn(int floor)
    {
        Player.Change(account => account.Part<TowerState>().passed = floor - 1);
        Player.Await(NetworkTower.inst.OnGetTowerStatus);
    }
}

public sealed class WorldBossScene : ChallengeScene<BossUI>
{
    protected override void Steps()
    {
        Step("open", () =>
        {
            Player.Stage(30).Team(40).Item(E_ITEM_EASY.gem, 60);
            OpenHub();
            UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.WorldBoss);
            Wait(800);
        });
        Step("the shop", () => TapAndWait("BossUI.m_shop"));
        Step("its front page", () => TapAndWait("ShopUI.m_back"));
        Step("and back", () => TapAndWait("ShopUI.m_back"));
        Step("the second boss", () => TapAndWait("BossUI.m_bossList[1]"));
        Step("challenge", () => Tap("BossUI.m_startChallenge"));
        Fight(watchMs: 5000);
        Step("go on", () => TapAndWait("MapRewardUI.m_okBtn"));
        Until("the same boss, and a challenge recovers", static () => Screen.m_c1.selectedIndex == 1 && Screen.m_recoverText.text == "后恢复一次");
        Step("buy a challenge", () => TapAndWait("BossUI.m_challengeCount"));
        Step("pay", () => TapAndWait("ShopCheckUI.m_define"));
        Until("five again", static () => Screen.m_challengeCount.coinValue == 5);
        Step("too few gems for another", () =>
        {
            TapAndWait("BossUI.m_challengeCount");
            TapAndWait("ShopCheckUI.m_define");
        });
        Step("where to get them", static () => UIMgr.Ins.getView<itemFromWindow>()!.close());
        Step("somebody else fells the first", () =>
        {
            using var other = Server.Login("手快的阿福");
            Server.Change(other.Uid, static account => account.SetStage(30));
            other.Call("worldBoss.Fight", new { bossId = 1, hpDamage = int.MaxValue });
            TapAndWait("BossUI.m_bossList[0]");
        });
        Until("he is down", static () => Screen.m_isKill.visible && Screen.m_recoverText.text == "后BOSS复活");
        Step("an hour later", () => Player.PassTime(TimeSpan.FromHours(1)));
        Until("he is back", static () => !Screen.m_isKill.visible && Screen.m_hpProgress.value > 0);
        Step("the last blow is left to the player", () =>
        {
            using var other = Server.Login("手快的阿福");
            other.Call("worldBoss.Fight", new { bossId = 1, hpDamage = (int)Screen.m_hpProgress.value - 500 });
        });
        Until("the screen hears of it", static () => Screen.m_hpProgress.value == 500, limitMs: 31_000);
        Step("challenge", () => Tap("BossUI.m_startChallenge"));
        Fight();
        Until("the last blow", () => Find<MapRewardUI>("MapRewardUI").m_bossMessage.visible);
        Step("go on", () => TapAndWait("MapRewardUI.m_okBtn"));
        Step("out of season", static () =>
        {
            var boss = NetworkBoss.inst.httpBosses[1].bossInfo;
            (boss.active, boss.startTime) = (false, ServerCalendar.inst.Now + (long)new TimeSpan(1, 2, 3, 4).TotalMilliseconds);
            NetworkBoss.inst.onRefreshBoss.Invoke(1);
        });
        Until("it counts down", static () => (Screen.m_day.text, Screen.m_hour.text, Screen.m_minute.text) == ("1", "02", "03"));
    }
}
