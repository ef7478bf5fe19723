using System.Numerics;
using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The battlefield: arranging the line-up, showing a fight, skipping and leaving it, and reporting its result.</summary>
public sealed class BattleViewTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    private static BattleControl Field => BattleControl.Inst;
    private static ReadyUI Ready => UIMgr.Ins.getView<ReadyUI>()!;

    /// <summary>Opens the formation screen of a story stage, with the first heroes as the line-up.</summary>
    /// <param name="mode">Replaces the rules of the story.</param>
    private void Enter(int stage = 3, BattleMode? mode = null)
    {
        host.Run(() =>
        {
            OfflineGame.Prepare(stage, ReferenceTeam.Starters);
            if (mode != null) BattleModes.Ins.Add(mode);
            StartMgr.inst.LoadBattleScene("map1", E_BATTLE_STAGE.Story);
        });
        host.Until(static () => UIMgr.Ins.isOpen<ReadyUI>() && !UiRoot.Ins.IsBlocked, 20_000, "the formation screen");
    }

    private void AssertNoErrors() => Assert.Empty(host.Log.Errors);

    /// <summary>
    /// The places of three numbers over one fighter, in pixels from the top of the screen. They are 40 pixels apart, and none is above 250, because
    /// the turn order needs the space there.
    /// </summary>
    [Theory]
    [InlineData(300, 300, 260, 340)]
    [InlineData(120, 250, 290, 330)]
    public void Numbers_rise_over_their_fighter_but_not_behind_the_turn_order(float overHead, float first, float second, float third) =>
        Assert.Equal([first, second, third], Enumerable.Range(0, 3).Select(index => Main.BloodExt.HeightOfNumber(index, overHead, highest: 250)));

    [Fact]
    public void A_fight_has_the_same_result_whether_it_is_shown_or_not()
    {
        const ulong seed = 11;
        Enter();
        FightResult shown = null!, calculated = null!;
        host.Run(() =>
        {
            LineUpOnField LineUp()
            {
                var heroes = Ready.selectUids.Select(uid => new RoleInfo(NetworkMgr.inst.getRoleInfo(uid)!, NetworkMgr.inst));
                return LineUpOnField.ByPosition([.. heroes.Select(FighterBuild.Of)], formation: 0);
            }
            var fight = BattleModes.Ins[E_BATTLE_STAGE.Story].Begin(LineUp(), seed);
            fight.Start();
            calculated = fight.RunToEnd()!;
            Field.ReadyStart(LineUp(), seed);
        });
        host.Until(static () => Field.Fight?.Result != null, 300_000, "the end");
        host.Run(() => shown = Field.Fight!.Result!);
        Assert.Equal((calculated.Winner, calculated.Turns, calculated.Rounds), (shown.Winner, shown.Turns, shown.Rounds));
        Assert.Equal(calculated.Fighters.Select(static fighter => fighter.Hp), shown.Fighters.Select(static fighter => fighter.Hp));
        AssertNoErrors();
    }

    /// <summary>The first formation uses the seats 0, 2, 4, 6 and 8 for the positions 0 to 4, the fourth one the seats 1, 4, 6, 7 and 8.</summary>
    [Fact]
    public void The_player_can_drag_heroes_to_other_seats_and_tap_them_to_remove_them()
    {
        Enter();
        const int dragMs = 400;
        var finger = new TouchSimulator(ms => host.Advance(ms));
        Vector2 At(int seat) => Field.battleCameraControl.ToCanvas(Field.teams[0].seats[seat].Object.WorldPosition + new Vector3(0, .2f, 0));
        string[] heroes = host.Run(static () => Ready.selectUids.ToArray());

        // Two heroes change places.
        host.Run(() => finger.Drag(At(0), At(4) - At(0), dragMs));
        host.Advance(500);
        Assert.Equal([heroes[2], heroes[1], heroes[0], heroes[3], heroes[4]], host.Run(static () => Ready.selectUids.ToArray()));

        // The same by so quick a finger that only its end is reported, and back.
        foreach (string first in new[] { heroes[0], heroes[2] })
        {
            host.Run(() =>
            {
                UiStage.Current.StartTouch(id: 0, At(0));
                UiStage.Current.EndTouch(id: 0, At(4));
            });
            host.Advance(500);
            Assert.Equal(first, host.Run(static () => Ready.selectUids[0]));
        }

        // A hero can't be dropped on a seat that the formation doesn't use, or on an enemy's seat. He returns to his own, and also after a short drag.
        var wayToEnemySeat = new Vector2(0, -220);
        host.Run(() => finger.Drag(At(0), At(1) - At(0), dragMs));
        host.Run(() => finger.Drag(At(0), wayToEnemySeat, dragMs));
        host.Run(() => finger.Drag(At(0), new(0, 25), dragMs));
        host.Advance(500);
        // The same if the player puts him back.
        host.Run(() =>
        {
            UiStage.Current.StartTouch(id: 0, At(0));
            UiStage.Current.MoveTouch(id: 0, At(0) + new Vector2(0, 30));
            UiStage.Current.EndTouch(id: 0, At(0));
        });
        host.Advance(500);
        Assert.Equal(heroes[2], host.Run(static () => Ready.selectUids[0]));
        var onSeat = new Vector3(0, SeatControl.AnchorHeight, 0);
        Assert.True(host.Run(() => Vector3.Distance(Field.teams[0].seats[0].role!.Anchor.Position, onSeat) < .01f));

        host.Run(() => finger.Tap(At(0)));
        host.Advance(500);
        Assert.Equal("", host.Run(static () => Ready.selectUids[0]));
        Assert.Equal(4, host.Run(static () => Field.teams[0].Roles.Count()));

        // In the fourth formation, the head of the hero on seat 7 covers the tile of seat 4. A touch there means the hero with the head.
        host.Run(static () => Ready.setFormID(3));
        string[] inFourth = host.Run(static () => Ready.selectUids.ToArray());
        // The head is 12 pixels below the place of the health bar.
        Vector2 Head(int seat) => Field.battleCameraControl.ToCanvas(Field.teams[0].seats[seat].role!.BloodPoint.WorldPosition) + new Vector2(0, 12);
        host.Run(() => finger.Drag(Head(7), At(4) - At(7), dragMs));
        host.Advance(500);
        Assert.Equal((inFourth[3], inFourth[1]), host.Run(static () => (Ready.selectUids[1], Ready.selectUids[3])));
        host.Run(() => finger.Tap(Head(7)));
        host.Advance(500);
        Assert.Equal((inFourth[3], ""), host.Run(static () => (Ready.selectUids[1], Ready.selectUids[3])));
        AssertNoErrors();
    }

    [Theory]
    [InlineData(4000)]
    [InlineData(100)] // before the first turn
    public void A_skipped_fight_shows_its_real_result(int msUntilSkip)
    {
        // The enemies are much too strong for the first heroes, because a victory would need a server.
        Enter(stage: 72);
        host.Run(static () => Ready.m_fightBtn.SimulateClick());
        host.Advance(msUntilSkip);
        host.Run(static () => Field.Skip());
        host.Advance(3000);
        host.Run(static () =>
        {
            var result = Field.Fight!.Result!;
            foreach (var role in Field.Roles) Assert.Equal(role.prop!.isDead, role.isDead);
            Assert.Contains(result.Fighters, static fighter => !fighter.IsAlive);
            Assert.True(UIMgr.Ins.isOpen<MapRewardUI>());
            Assert.Equal(1, GameClock.Current.TimeScale);
        });
        AssertNoErrors();
    }

    [Fact]
    public void A_double_tap_on_the_start_button_doesnt_skip_the_fight()
    {
        // Late enough in the story for the skip button, which appears at the place of the start button.
        Enter(stage: 60);
        var finger = new TouchSimulator(host.Advance);
        var place = host.Run(static () => TouchSimulator.PlaceOn(Ready.m_fightBtn));
        host.Run(() => finger.Tap(place));
        host.Advance(150);
        host.Run(() => finger.Tap(place));
        host.Advance(2000);
        Assert.Null(host.Run(static () => Field.Fight!.Result));
        host.Run(static () => BattleControl.battleUIExt!.m_skipBtn.SimulateClick());
        host.Advance(1000);
        Assert.NotNull(host.Run(static () => Field.Fight!.Result));
    }

    [Fact]
    public void A_player_who_leaves_during_a_fight_returns_to_the_hub()
    {
        Enter();
        host.Run(static () => Ready.m_fightBtn.SimulateClick());
        host.Advance(5000);
        host.Run(static () => StartMgr.inst.EndBattle());
        host.Advance(20_000);
        host.Run(static () =>
        {
            Assert.Null(BattleControl.Current);
            Assert.False(UIMgr.Ins.isOpen<BattleUI>() || UIMgr.Ins.isOpen<FightOverUI>());
            Assert.True(UIMgr.Ins.isOpen<StartUI>());
        });
        AssertNoErrors();
    }

    [Fact]
    public void A_failed_report_can_be_sent_again()
    {
        var mode = new FirstReportFails();
        Enter(mode: mode);
        host.Run(static () => Ready.m_fightBtn.SimulateClick());
        host.Advance(2000);
        host.Run(static () => Field.Skip());
        host.Until(static () => UIMgr.Ins.isOpen<FightOverUI>(), 20_000, "the window after a failed report");
        // A tap next to the dialog must not close it and leave the player alone on the battlefield.
        host.Advance(1000);
        host.Run(() => new TouchSimulator(ms => host.Advance(ms)).Tap(new Vector2(360, 150)));
        host.Run(static () => UIMgr.Ins.getView<FightOverUI>()!.m_retry.SimulateClick());
        host.Until(static () => UIMgr.Ins.isOpen<MapRewardUI>(), 20_000, "the result");
        Assert.Equal(2, mode.Reports);
        AssertNoErrors();
    }

    [Fact]
    public void The_fighters_of_the_next_wave_replace_those_of_the_last_one()
    {
        // Two waves: the enemies of stage 1, and those of stage 2.
        Enter(mode: new MultiStageBattle(1, 2));
        host.Run(static () => Ready.m_fightBtn.SimulateClick());
        host.Until(static () => BattleControl.battleUIExt!.m_warning.visible, 120_000, "the banner");
        host.Until(static () => Field.Fight!.curWave == 2, 10_000, "the second wave");
        host.Run(static () =>
        {
            Assert.Equal(Field.Fight!.teams[1].rolesProp, Field.teams[1].Roles.Select(static role => role.prop));
            Assert.All(Field.teams[1].Roles, static role => Assert.False(role.isDead));
            Assert.Equal(BattleControl.TimeScale, GameClock.Current.TimeScale);
        });
        host.Until(static () => UIMgr.Ins.isOpen<MapRewardUI>(), 300_000, "the result");
        AssertNoErrors();
    }

    [Fact]
    public void A_resisted_buff_is_shown_as_a_word()
    {
        // "Pure" makes a fighter immune to bad buffs such as "burn"; both are rows of the game's tables.
        const int pure = 5025, burn = 5001;
        Enter();
        host.Run(static () => Ready.m_fightBtn.SimulateClick());
        host.Until(static () => Field.Fight!.Turn > 0, 20_000, "the first turn");
        host.Run(static () =>
        {
            foreach (int id in (int[])[pure, burn]) Field.Fight!.rolesProp[0].buffControl.AddBuff(BattleTables.Current.Buff(id)!);
            const string resisted = "抵抗";
            Assert.Contains(BattleControl.battleUIExt!.m_figureBox._children.OfType<InjuryFiguresExt>(), static word => word.m_value.text == resisted);
        });
        AssertNoErrors();
    }

    [Fact]
    public void A_health_bar_follows_a_buff_on_the_full_health()
    {
        const string doublesFullHealth = "function_type=1; function_pre1=7:1";
        var fight = StartTestFight($"buff id=1; {doublesFullHealth}");
        var bar = host.Run(static () => Field.teams[0].Roles.Single().blood!.m_bar);
        Assert.Equal(1, bar.value, .001);
        host.Run(() => fight.GiveBuff(TeamSide.OwnSide, fight.Tables.Buff(1)!));
        host.Advance(100);
        // The health itself stays the same, and is now half of the full health.
        Assert.InRange(bar.value, .5, .6);
    }

    [Fact]
    public void The_total_damage_leaves_out_hits_on_dead_fighters()
    {
        // Three hits for 600 each. The second one kills and still counts in full.
        var fight = StartTestFight("""
            result id=1; type=15; pre=1:6
            skill id=1; atktimes=3; base_action=1
            """);
        host.Run(() => fight.Cast(fight.rolesProp[0], fight.Tables.Skill(1)!));
        host.Advance(300);
        Assert.Equal("1200", host.Run(static () => BattleControl.battleUIExt!.m_allHurts.m_total.text));
        host.Advance(1500);
        Assert.False(host.Run(static () => BattleControl.battleUIExt!.m_allHurts.visible));
    }

    [Fact]
    public void An_area_effect_on_the_user_appears_on_his_own_side()
    {
        // 100 is the effect point in the middle of a side.
        var fight = StartTestFight("skill id=1; mode=4; action2=||Cast|; target=1|9:1; eff_skill=100:Eff_FireField");
        host.Run(() => fight.Cast(fight.rolesProp[0], fight.Tables.Skill(1)!));
        host.Until(static () => Field.teams[0].Point(100).Children.Count > 0, 3000, "the effect");
    }

    [Fact]
    public void A_passive_used_during_an_ultimate_doesnt_hide_the_portrait()
    {
        // Skill 1 is an ultimate, skill 2 a passive.
        var fight = StartTestFight("""
            skill id=1; type=3; mode=3; action2=||Ultimate|
            skill id=2; type=4
            """);
        host.Run(() => fight.Cast(fight.rolesProp[0], fight.Tables.Skill(1)!));
        host.Advance(300);
        host.Run(() => fight.Cast(fight.rolesProp[0], fight.Tables.Skill(2)!));
        host.Advance(400);
        Assert.True(host.Run(static () => BattleControl.battleUIExt!.m_draw.visible));
        host.Advance(4000);
        Assert.False(host.Run(static () => BattleControl.battleUIExt!.m_draw.visible));
    }

    /// <summary>
    /// Shows a fight of one against one, with the rows written as in a <see cref="FightScript"/>. It isn't started, but skills can be cast.
    /// Both fighters stand on seat 5, in the middle of their side.
    /// </summary>
    private Fight StartTestFight(string rows)
    {
        Enter();
        var fight = host.Run(() => FightScript.Parse(rows + "\nown 5 name=A\nfoe 5 name=B").CreateFight());
        host.Run(() => Field.Begin(fight));
        host.Advance(100);
        return fight;
    }

    /// <summary>One weak enemy, and a server that only accepts the second report.</summary>
    private sealed class FirstReportFails : BattleMode
    {
        public int Reports { get; private set; }
        public override E_BATTLE_STAGE Stage => E_BATTLE_STAGE.Story;
        public override IReadOnlyList<LineUpOnField> Enemies() => EnemyWaves.Of(CfgMgr.inst, CfgMgr.inst.mapCfg.getItem(1).enemy_info);

        public override Task Report(FightResult result, Task closing)
        {
            if (++Reports == 1) throw new IOException("lost");
            NetworkScreens.Ins.ShowBattleResult(result.IsWin);
            return Task.CompletedTask;
        }
    }
}
