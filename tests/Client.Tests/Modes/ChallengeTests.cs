using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// The battle modes, from a mode's screen through a fight and back, in the real game. <c>Player.Stage</c> unlocks the mode, and <c>Player.Team</c>
/// gives the player heroes of a level that wins or loses, as the test needs it.
/// </summary>
public sealed class ChallengeTests : PlayerTest
{
    /// <summary>The id of the first stage of the first instance in "zone.txt". Those of the others follow.</summary>
    private const int FirstCoinStage = 101;

    /// <summary>The number of floors in "tower.txt".</summary>
    private const int TopFloor = 300;

    /// <summary>An item that improves runes.</summary>
    private const int RuneStone = 210;

    private static UIMgr Ui => UIMgr.Ins;
    /// <summary>The player's next floor, as the client last received it from the server.</summary>
    private static int CurrentFloor => NetworkTower.inst.selfTowerStatus!.curLv;

    [Theory]
    [InlineData(90_000_000, "1天1小时")]
    [InlineData(5_400_000, "1小时30分钟")]
    [InlineData(59_000, "0分钟")]
    [InlineData(-5000, "0分钟")]
    public void A_tile_of_the_adventure_hub_shows_the_time_that_is_left(long ms, string text) => Assert.Equal(text, AdventureNode.TimeLeft(ms));

    [Fact]
    public void The_two_free_sweeps_of_an_instance_come_back_at_midnight_while_its_screen_is_open()
    {
        // A stage that was passed once can be swept: it gives its rewards without a fight.
        Player.Stage(12).Change(static account => account.Part<ZoneState>().passed.Add(FirstCoinStage));
        Player.Await(NetworkInstance.inst.PlayerZoneInfo);
        Jump(E_SYSTEM_TYPE.Stuff);
        for (int sweep = 0; sweep < 2; sweep++)
        {
            Tap("StuffUI.m_stuffList[0].m_btn", thenMs: 1000);
            ExpectText("失落空间");
            Tap("MapRewardUI.m_okBtn");
        }
        Tap("StuffUI.m_stuffList[0].m_btn");
        ExpectText("今日已没有免费挑战次数");
        Assert.False(RedDots.Current.IsLit(Dot.Adventure));

        Player.PassTime(TimeSpan.FromDays(1));
        Until(static () => Ui.getView<StuffUI>()!.m_freeCount.text == "2");

        // The attempts were used on another computer. The server refuses the sweep, and no result is shown.
        Player.Change(static account => account.Part<ZoneState>().used[(int)StuffType.Coin] = 2);
        Tap("StuffUI.m_stuffList[0].m_btn");
        Assert.False(Ui.isOpen<MapRewardUI>());
    }

    [Fact]
    public void A_defeat_in_an_instance_uses_no_attempt_and_the_tips_on_its_result_screen_lead_back_to_its_line_up_or_to_the_hub()
    {
        Player.Stage(12).Change(static account => account.Part<ZoneState>().passed.UnionWith(Enumerable.Range(FirstCoinStage, 9)));
        Player.Await(NetworkInstance.inst.PlayerZoneInfo);
        Jump(E_SYSTEM_TYPE.Stuff1);
        // The tenth stage is far too hard for a new player.
        Tap("StuffUI.m_stuffList[9].m_btn");
        Assert.Equal("loss", Fight().m_resultState.SelectedPage);
        var toLineUp = TouchSimulator.PlaceOn(UiPath.Find("MapRewardUI.m_jumpList.m_jumpList[0]"));
        Finger.Tap(toLineUp);
        // The second tap of a slow double tap. One of the heroes now stands there, and a tap would remove him.
        Wait(400);
        Finger.Tap(toLineUp);
        Assert.Equal(5, BattleControl.Inst.teams[(int)TeamSide.OwnSide].Roles.Count());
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
    [InlineData("虚空秘境", RuneStone)]
    public void The_source_of_an_item_opens_the_instance_that_gives_the_item(string name, int item)
    {
        Player.Stage(30).Team(60);
        // An item can have several sources. One of them is an instance.
        var sources = UsefulStuff.toItemCfg(item).source.Split('|').Select(Enum.Parse<E_SYSTEM_TYPE>);
        var source = sources.Single(static feature => feature is > E_SYSTEM_TYPE.Stuff and <= E_SYSTEM_TYPE.Stuff4);
        Assert.Equal(name, UsefulStuff.toSystemCfg((int)source).name);
        long before = NetworkMgr.inst.getItemCount(item);
        Jump(source);
        Tap("StuffUI.m_stuffList[0].m_btn");
        Assert.Equal(name, Fight().m_levelName.text);
        Assert.True(NetworkMgr.inst.getItemCount(item) > before);
    }

    [Fact]
    public void A_fight_without_enemies_does_not_start()
    {
        OpenHub();
        // No floor of the tower is chosen, so there are no enemies.
        Assert.False(ChallengeBattle.Of<TowerBattle>().Enter(TowerPlan.Scene));
        Wait(600);
        ExpectText("没有找到对手");
        Assert.True(Ui.isOpen<StartUI>());
    }

    [Fact]
    public void The_tower_keeps_its_scene_for_five_floors_and_reuses_the_cabins_of_its_lift()
    {
        Player.Stage(12).Team(60);
        EnterTower();
        var scene = StartMgr.inst.battleScene;
        for (int floor = 1; floor <= 5; floor++)
        {
            Tap("TowerUI.m_fright");
            Assert.Equal($"无尽塔 {floor}", Fight().m_levelName.text);
            // Every second time, the next fight begins before the lift's ride of 3.35 seconds ends.
            bool interruptsRide = floor % 2 == 0;
            Tap("MapRewardUI.m_okBtn", thenMs: interruptsRide ? 600 : 5000);
        }
        Assert.Equal(6, CurrentFloor);
        Assert.Same(scene, StartMgr.inst.battleScene);
        // The sign in the cabin at height 0, in front of the camera, shows floor 006.
        var currentCabin = StartMgr.inst.FindBattleNode(TowerPlan.Terrain)!.AllInChildren<TowerElevatorControl>()
            .Single(static cabin => MathF.Abs(cabin.Object.WorldPosition.Y) < .01f);
        var digits = Enumerable.Range(0, 3).Select(i => currentCabin.Object.Find(TowerPlan.DigitAnchor(i))!.Children.Single().Name);
        Assert.Equal(["Infinite0", "Infinite0", "Infinite6"], digits);
        // One lamp for each cabin. The lift shows five normal ones and an elite one, and the pool may keep another normal one.
        Assert.InRange(TowerElevatorControl.elevatorEffect.Count, 6, 7);

        Tap("TowerUI.m_closeButton", thenMs: 1500);
        Assert.Empty(TowerElevatorControl.elevatorEffect);
        // The camera looks at the town again.
        Assert.Equal("B", StartMgr.inst.cameraAni!.State);
        Assert.Same(StartMgr.inst.mainCamera, Camera.Main);
    }

    [Fact]
    public void After_the_top_of_the_tower_the_last_floor_can_be_fought_again_without_a_reward()
    {
        Player.Stage(12).Team(60).Change(static account => account.Part<TowerState>().passed = TopFloor);
        Player.Await(NetworkTower.inst.OnGetTowerStatus);
        EnterTower();
        for (int fights = 1; fights <= 2; fights++)
        {
            ExpectText("已经登上塔顶了");
            Tap("TowerUI.m_fright", thenMs: 100);
            // With the guards of the first floor, so that this team wins.
            var lastFloor = NetworkTower.inst.challengeTower!;
            NetworkTower.inst.challengeTower = new() { id = lastFloor.id, lv = lastFloor.lv, enemy_id = CfgMgr.inst.towerCfg[1].enemy_id };
            var result = Fight();
            Assert.Equal($"无尽塔 {TopFloor}", result.m_levelName.text);
            Assert.Equal("win", result.m_resultState.SelectedPage);
            ExpectText("首胜奖励已经领过了");
            Tap("MapRewardUI.m_okBtn", thenMs: 3000);
            Assert.Equal(fights, Server.World.ReadAccount(Player.Uid)!.ReadOnly<TaskCounters>().done[(int)E_TASK_TARGET.FightTower]);
        }
        Assert.Equal(TopFloor + 1, CurrentFloor);
    }

    [Fact]
    public void The_player_returns_to_the_tower_after_any_fight_but_a_jump_to_another_screen_leaves_it()
    {
        // Floor 201 is far too hard for a new player.
        Player.Stage(12).Change(static account => account.Part<TowerState>().passed = 200);
        Player.Await(NetworkTower.inst.OnGetTowerStatus);
        EnterTower();

        // The player leaves the formation screen without a fight.
        Tap("TowerUI.m_fright", thenMs: 2000);
        Tap("ReadyUI.m_returnBtn");
        StaysInTower();

        // The fight is lost.
        Tap("TowerUI.m_fright");
        Assert.Equal("loss", Fight().m_resultState.SelectedPage);
        Tap("MapRewardUI.m_okBtn");
        StaysInTower();

        // The server refuses the report, because the floor isn't the player's next one any more. The client still has the old number.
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
            Assert.Equal(201, CurrentFloor);
        }
    }

    [Fact]
    public void The_result_of_a_boss_fight_shows_how_much_health_the_boss_has_lost()
    {
        const int attemptsAtStart = 5, firstBoss = 1;
        Player.Stage(30).Team(40);
        Jump(E_SYSTEM_TYPE.WorldBoss);
        for (int fights = 1; fights <= 2; fights++)
        {
            int healthBefore = NetworkBoss.inst.httpBosses[firstBoss].bossInfo.curHp;
            Tap("BossUI.m_startChallenge");
            var result = Fight();
            var bar = Ui.getView<BattleUI>()!.m_bossBattleName;
            int healthLeft = NetworkBoss.inst.httpBosses[firstBoss].bossInfo.curHp;
            Assert.InRange(healthLeft, 1, healthBefore - 1);
            Assert.Equal(healthLeft, bar.m_hpProgress.value, tolerance: 1.0);
            int damage = healthBefore - healthLeft;
            string? damageText = damage < 10_000 ? $"{damage}" : PubUtils.SimplifyNum(damage)[0];
            Assert.Equal(damageText, result.m_damageValue.text);
            Tap("MapRewardUI.m_okBtn", thenMs: 1000);
            Assert.Equal(attemptsAtStart - fights, Ui.getView<BossUI>()!.m_challengeCount.coinValue);
        }
    }

    [Fact]
    public void A_boss_attempt_recovers_while_the_screen_is_open_and_its_red_dot_appears()
    {
        Player.Stage(30).Team(40).Change(static account => account.Part<BossFights>().left = 1);
        Jump(E_SYSTEM_TYPE.WorldBoss);
        Tap("BossUI.m_startChallenge");
        Fight();
        Tap("MapRewardUI.m_okBtn", thenMs: 1000);
        var screen = Ui.getView<BossUI>()!;
        Tap(screen.m_startChallenge);
        ExpectText("没有挑战次数");
        Assert.False(screen.m_startChallenge.m_red.visible);

        Player.PassTime(TimeSpan.FromMilliseconds(Bosses.RecoveryMs));
        Until(static () => NetworkBoss.inst.bossPlayerInfo.challengeCount == 1);
        Wait(100);
        Assert.Equal(1, screen.m_challengeCount.coinValue);
        Assert.True(screen.m_startChallenge.m_red.visible);
        Assert.Equal("后恢复一次", screen.m_recoverText.text);
    }

    [Fact]
    public void Two_players_attack_each_other_in_the_arena_and_the_season_sends_rewards_by_mail()
    {
        using var other = Server.Login("守擂的阿福");
        string defender = "";
        Server.Change(other.Uid, account =>
        {
            account.SetStage(60);
            defender = account.AddGrownHero(heroId: 30001, level: 80, star: 6).id;
        });
        other.Call("formation.updateformation",
            new HttpFormationData { battlefieldId = (int)E_BATTLE_STAGE.PVP_D, formationId = 2, heros = ["", "", defender, "", ""] });
        Player.Stage(20).Team(10);
        Jump(E_SYSTEM_TYPE.JJC);
        Until(Ui.isOpen<IntegralView>);
        Wait(1000);

        var arena = NetworkIntegral.inst;
        int otherRow = arena.challengeList.FindIndex(row => row.uid == other.Uid);
        Tap($"IntegralView.m_integrals[{otherRow}].m_challenge");
        Fight<IntegralSettle>();
        var enemy = Assert.Single(BattleControl.Inst.teams[(int)TeamSide.OtherSide].Roles).build.Info!;
        Assert.Equal(defender, enemy.m_httpInfo!.id);
        Assert.Equal(arena.challenged!.CE, (int)enemy.roleCE);
        Tap("IntegralSettle.m_confirm", thenMs: 1000);

        other.Call("pointLeague.Fight", new ChallengeInfo(Player.Uid, success: true));
        // The attack is added to the player's account only after the attacker's call has ended. An empty change waits for that.
        Player.Change(static _ => { });
        Tap("IntegralView.m_selfNode.m_warReport", thenMs: 1000);
        var row = (IntegralRecordNode)UiPath.Find("IntegralRecord.m_recordList[0]");
        Assert.Equal("Def", row.m_identity.SelectedPage);
        Assert.Equal("Lose", row.m_status.SelectedPage);
        Assert.Equal(arena.challenged.displayName, row.m_name.text);
        Tap("IntegralRecord.m_dialog.m_closeButton");

        Player.PassTime(TimeSpan.FromDays(7));
        Until(static () => Ui.getView<IntegralView>()!.m_challengeTimes.text == "0");
        Ui.jumpSystem((int)E_SYSTEM_TYPE.Mail);
        Wait(1500);
        ExpectText("竞技场赛季奖励");
    }

    [Fact]
    public void Burning_damages_a_world_boss_independently_of_his_health()
    {
        const int burningBuff = 5001;
        var row = CfgMgr.inst.bossCfg[1];
        Assert.True(BurnDamage(100_000) > 0);
        Assert.Equal(BurnDamage(100_000), BurnDamage(8_000_000), tolerance: 3.0);

        // The damage in a fight in which only the burning hurts the boss.
        float BurnDamage(int health)
        {
            var waves = WorldBossLineUp.Of(CfgMgr.inst, row.enemy_info, row.boss_id, health, health);
            waves[0].Seats.Single(enemy => enemy?.HeroId == row.boss_id)!.Buffs = [burningBuff];
            // A fighter without skills, who only stands there.
            var dummy = new FighterBuild { Stats = { [PropType.MaxHp] = 1e7f } };
            var ownSide = LineUpOnField.ByPosition([dummy], formation: 0);
            var fight = new Fight(new() { Tables = BattleTables.Current, OwnSide = ownSide, Waves = waves });
            fight.Start();
            return WorldBossLineUp.Loss(fight.RunToEnd()!, row.boss_id);
        }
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

    /// <summary>Starts the fight on the formation screen, skips it, and returns the screen that follows.</summary>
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
