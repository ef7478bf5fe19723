using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>From a mode's screen through a fight and back, in the real game.</summary>
public sealed class ChallengeTests : PlayerTest
{
    private static UIMgr Ui => UIMgr.Ins;
    private static int Floor => NetworkTower.inst.selfTowerStatus!.curLv;

    [Theory]
    [InlineData(90_000_000, "1天1小时")]
    [InlineData(5_400_000, "1小时30分钟")]
    [InlineData(59_000, "0分钟")]
    [InlineData(-5000, "0分钟")]
    public void A_tile_counts_down(long ms, string text) => Assert.Equal(text, AdventureNode.TimeLeft(ms));

    [Fact]
    public void Sweeps_run_out_and_come_back_at_midnight_with_the_screen_open()
    {
        Player.Stage(12).Change(static account => account.Part<ZoneState>().passed.Add(101));
        Player.Await(NetworkInstance.inst.PlayerZoneInfo);
        Jump(E_SYSTEM_TYPE.Stuff);
        for (int i = 0; i < 2; i++)
        {
            Tap("StuffUI.m_stuffList[0].m_btn", 1000);
            ExpectText("失落空间");
            Tap("MapRewardUI.m_okBtn");
        }
        Tap("StuffUI.m_stuffList[0].m_btn");
        ExpectText("今日已没有免费挑战次数");
        Assert.False(RedDots.Current.IsLit(Dot.Adventure));

        Player.PassTime(TimeSpan.FromDays(1));
        Until(static () => Ui.getView<StuffUI>()!.m_freeCount.text == "2");

        // The attempts were used elsewhere. The call is refused, and no result is shown.
        Player.Change(static account => account.Part<ZoneState>().used[1] = 2);
        Tap("StuffUI.m_stuffList[0].m_btn");
        Assert.False(Ui.isOpen<MapRewardUI>());
    }

    [Fact]
    public void A_lost_instance_takes_nothing_and_its_advice_leads_to_the_hub()
    {
        Player.Stage(12).Change(static account => account.Part<ZoneState>().passed.UnionWith(Enumerable.Range(101, 9)));
        Player.Await(NetworkInstance.inst.PlayerZoneInfo);
        Jump(E_SYSTEM_TYPE.Stuff1);
        Tap("StuffUI.m_stuffList[9].m_btn");
        Assert.Equal("loss", Fight().m_resultState.SelectedPage);
        Assert.Equal(2, NetworkInstance.inst.RecordOf(StuffType.Coin).freeChallengeCount);
        Tap("MapRewardUI.m_jumpList.m_jumpList[1]");
        Assert.True(Ui.isOpen<StartUI>() && !Ui.isOpen<StuffUI>());
        Assert.Null(StartMgr.inst.battleScene);
    }

    [Theory]
    [InlineData("失落空间", E_ITEM_EASY.equipExp1)]
    [InlineData("碎金矿脉", E_ITEM_EASY.gold)]
    [InlineData("英雄遗迹", E_ITEM_EASY.heroExp)]
    [InlineData("虚空秘境", 210)]
    public void The_source_of_an_item_leads_to_the_instance_of_that_name_which_pays_it(string name, int item)
    {
        Player.Stage(30).Team(60);
        var source = UsefulStuff.toItemCfg(item).source.Split('|').Select(Enum.Parse<E_SYSTEM_TYPE>)
            .Single(static feature => feature is > E_SYSTEM_TYPE.Stuff and <= E_SYSTEM_TYPE.Stuff4);
        Assert.Equal(name, UsefulStuff.toSystemCfg((int)source).name);
        long before = NetworkMgr.inst.getItemCount(item);
        Jump(source);
        Tap("StuffUI.m_stuffList[0].m_btn");
        Assert.Equal(name, Fight().m_levelName.text);
        Assert.True(NetworkMgr.inst.getItemCount(item) > before);
    }

    [Fact]
    public void A_mode_without_enemies_does_not_start()
    {
        OpenHub();
        Assert.False(ChallengeBattle.Of<TowerBattle>().Enter(TowerPlan.Scene));
        Wait(600);
        ExpectText("没有找到对手");
        Assert.True(Ui.isOpen<StartUI>());
    }

    [Fact]
    public void Five_floors_are_fought_in_one_scene_that_does_not_grow()
    {
        Player.Stage(12).Team(60);
        EnterTower();
        var scene = StartMgr.inst.battleScene;
        for (int floor = 1; floor <= 5; floor++)
        {
            Tap("TowerUI.m_fright");
            Assert.Equal($"无尽塔 {floor}", Fight().m_levelName.text);
            Tap("MapRewardUI.m_okBtn", floor % 2 == 0 ? 600 : 5000);
        }
        Assert.Equal(6, Floor);
        Assert.Same(scene, StartMgr.inst.battleScene);
        var current = StartMgr.inst.FindBattleNode(TowerPlan.Terrain)!.AllInChildren<TowerElevatorControl>()
            .Single(static cabin => MathF.Abs(cabin.Object.WorldPosition.Y) < .01f);
        Assert.Equal(["Infinite0", "Infinite0", "Infinite6"],
            Enumerable.Range(0, 3).Select(i => current.Object.Find(TowerPlan.DigitAnchor(i))!.Children.Single().Name));
        Assert.InRange(TowerElevatorControl.elevatorEffect.Count, 6, 7);

        Tap("TowerUI.m_closeButton", 1500);
        Assert.Empty(TowerElevatorControl.elevatorEffect);
        Assert.Equal("B", StartMgr.inst.cameraAni!.State);
        Assert.Same(StartMgr.inst.mainCamera, Camera.Main);
    }

    [Fact]
    public void At_the_top_the_last_floor_is_fought_again_without_a_prize()
    {
        Player.Stage(12).Team(60).Change(static account => account.Part<TowerState>().passed = 300);
        Player.Await(NetworkTower.inst.OnGetTowerStatus);
        EnterTower();
        for (int fights = 1; fights <= 2; fights++)
        {
            ExpectText("已经登上塔顶了");
            Tap("TowerUI.m_fright", 100);
            // The first floor's guards, so that this team wins.
            var last = NetworkTower.inst.challengeTower!;
            NetworkTower.inst.challengeTower = new() { id = last.id, lv = last.lv, enemy_id = CfgMgr.inst.towerCfg[1].enemy_id };
            var result = Fight();
            Assert.Equal(("无尽塔 300", "win"), (result.m_levelName.text, result.m_resultState.SelectedPage));
            ExpectText("首胜奖励已经领过了");
            Tap("MapRewardUI.m_okBtn", 3000);
            Assert.Equal(fights, Server.World.ReadAccount(Player.Uid)!.ReadOnly<TaskCounters>().done[(int)E_TASK_TARGET.FightTower]);
        }
        Assert.Equal(301, Floor);
    }

    [Fact]
    public void The_tower_stays_after_backing_out_losing_and_a_refused_report_but_not_after_a_jump()
    {
        Player.Stage(12).Change(static account => account.Part<TowerState>().passed = 200);
        Player.Await(NetworkTower.inst.OnGetTowerStatus);
        EnterTower();

        Tap("TowerUI.m_fright", 2000);
        Tap("ReadyUI.m_returnBtn");
        StaysInTower();

        Tap("TowerUI.m_fright");
        Assert.Equal("loss", Fight().m_resultState.SelectedPage);
        Tap("MapRewardUI.m_okBtn");
        StaysInTower();

        Tap("TowerUI.m_fright");
        Player.Change(static account => account.Part<TowerState>().passed = 0);
        Fight<FightOverUI>();
        Tap("FightOverUI.m_leave");
        StaysInTower();

        Ui.jumpSystem((int)E_SYSTEM_TYPE.Hero);
        Wait(600);
        Assert.Null(StartMgr.inst.battleScene);

        static void StaysInTower()
        {
            Assert.True(Ui.isOpen<TowerUI>() && !Ui.isOpen<StartUI>() && !Ui.isOpen<BattleUI>());
            Assert.True(StartMgr.inst.FindBattleNode(TowerPlan.Terrain)!.Active);
            Assert.Equal(201, Floor);
        }
    }

    [Fact]
    public void The_damage_shown_is_what_the_boss_has_lost()
    {
        Player.Stage(30).Team(40);
        Jump(E_SYSTEM_TYPE.WorldBoss);
        for (int fights = 1; fights <= 2; fights++)
        {
            int before = NetworkBoss.inst.httpBosses[1].bossInfo.curHp;
            Tap("BossUI.m_startChallenge");
            var result = Fight();
            var bar = Ui.getView<BattleUI>()!.m_bossBattleName;
            int left = NetworkBoss.inst.httpBosses[1].bossInfo.curHp;
            Assert.InRange(left, 1, before - 1);
            Assert.Equal(left, bar.m_hpProgress.value, 1.0);
            Assert.Equal(before - left < 10_000 ? $"{before - left}" : PubUtils.SimplifyNum(before - left)[0], result.m_damageValue.text);
            Tap("MapRewardUI.m_okBtn", 1000);
            Assert.Equal(5 - fights, Ui.getView<BossUI>()!.m_challengeCount.coinValue);
        }
    }

    [Fact]
    public void A_challenge_recovers_on_the_open_screen_and_lights_the_dot()
    {
        Player.Stage(30).Team(40).Change(static account => account.Part<BossFights>().left = 1);
        Jump(E_SYSTEM_TYPE.WorldBoss);
        Tap("BossUI.m_startChallenge");
        Fight();
        Tap("MapRewardUI.m_okBtn", 1000);
        var screen = Ui.getView<BossUI>()!;
        Tap(screen.m_startChallenge);
        ExpectText("没有挑战次数");
        Assert.False(screen.m_startChallenge.m_red.visible);

        Player.PassTime(TimeSpan.FromMilliseconds(Bosses.RecoveryMs));
        Until(static () => NetworkBoss.inst.bossPlayerInfo.challengeCount == 1);
        Wait(100);
        Assert.Equal((1, true, "后恢复一次"), (screen.m_challengeCount.coinValue, screen.m_startChallenge.m_red.visible, screen.m_recoverText.text));
    }

    [Fact]
    public void Two_players_fight_each_other_in_the_arena_and_the_season_pays_by_mail()
    {
        using var other = Server.Login("守擂的阿福");
        string guard = "";
        Server.Change(other.Uid, account =>
        {
            account.SetStage(60);
            guard = account.AddGrownHero(30001, 80, star: 6).id;
        });
        other.Call("formation.updateformation",
            new HttpFormationData { battlefieldId = (int)E_BATTLE_STAGE.PVP_D, formationId = 2, heros = ["", "", guard, "", ""] });
        Player.Stage(20).Team(10);
        Jump(E_SYSTEM_TYPE.JJC);
        Until(Ui.isOpen<IntegralView>);
        Wait(1000);

        var arena = NetworkIntegral.inst;
        Tap($"IntegralView.m_integrals[{arena.challengeList.FindIndex(row => row.uid == other.Uid)}].m_challenge");
        Fight<IntegralSettle>();
        var met = Assert.Single(BattleControl.Inst.teams[1].Roles).build.Info!;
        Assert.Equal((guard, arena.challenged!.CE), (met.m_httpInfo!.id, (int)met.roleCE));
        Tap("IntegralSettle.m_confirm", 1000);

        other.Call("pointLeague.Fight", new ChallengeInfo(Player.Uid, true));
        // The inhabitant's attack is added to this account after his own call has ended.
        Player.Change(static _ => { });
        Tap("IntegralView.m_selfNode.m_warReport", 1000);
        var row = (IntegralRecordNode)UiPath.Find("IntegralRecord.m_recordList[0]");
        Assert.Equal(("Def", "Lose", arena.challenged.displayName), (row.m_identity.SelectedPage, row.m_status.SelectedPage, row.m_name.text));
        Tap("IntegralRecord.m_dialog.m_closeButton");

        Player.PassTime(TimeSpan.FromDays(7));
        Until(static () => Ui.getView<IntegralView>()!.m_challengeTimes.text == "0");
        Ui.jumpSystem((int)E_SYSTEM_TYPE.Mail);
        Wait(1500);
        ExpectText("竞技场赛季奖励");
    }

    [Fact]
    public void A_boss_burns_like_one_body_whatever_his_pool()
    {
        const int Burning = 5001;
        var row = CfgMgr.inst.bossCfg[1];
        float Burnt(int pool)
        {
            var waves = WorldBossLineUp.Of(CfgMgr.inst, row.enemy_info, row.boss_id, pool, pool);
            waves[0].Seats.Single(enemy => enemy?.HeroId == row.boss_id)!.Buffs = [Burning];
            var dummy = new FighterBuild { Stats = { [PropType.MaxHp] = 1e7f } };
            var fight = new Fight(new() { Tables = BattleTables.Current, OwnSide = LineUpOnField.ByPosition([dummy], 0), Waves = waves });
            fight.Start();
            return WorldBossLineUp.Loss(fight.RunToEnd()!, row.boss_id);
        }
        Assert.True(Burnt(100_000) > 0);
        Assert.Equal(Burnt(100_000), Burnt(8_000_000), 3.0);
    }

    private void Until(Func<bool> condition) => Host.Until(condition, 20_000, "the next step");

    private void Jump(E_SYSTEM_TYPE feature)
    {
        OpenHub();
        Ui.jumpSystem((int)feature);
        Wait(1000);
    }

    private void EnterTower()
    {
        Jump(E_SYSTEM_TYPE.Tower);
        Until(Ui.isOpen<TowerUI>);
        Wait(1000);
    }

    private MapRewardUI Fight() => Fight<MapRewardUI>();

    /// <summary>From the formation screen to the screen after the fight.</summary>
    private T Fight<T>() where T : UiComponent
    {
        Until(Ui.isOpen<ReadyUI>);
        Wait(600);
        Tap("ReadyUI.m_fightBtn");
        BattleControl.Inst.Skip();
        Until(Ui.isOpen<T>);
        Wait(1000);
        return Ui.getView<T>()!;
    }
}
