using System.Numerics;
using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class BattleViewTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    private static BattleControl Field => BattleControl.Inst;
    private static ReadyUI Ready => UIMgr.Ins.getView<ReadyUI>()!;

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

    private void NoErrors() => Assert.Empty(host.Log.Errors);

    [Theory]
    [InlineData(300, 300, 260, 340)]
    [InlineData(120, 250, 290, 330)]
    public void Numbers_rise_over_their_fighter_and_never_behind_the_bars_at_the_top(float overHead, float first, float second, float third) =>
        Assert.Equal([first, second, third], Enumerable.Range(0, 3).Select(index => Main.BloodExt.HeightOfNumber(index, overHead, highest: 250)));

    [Fact]
    public void WhoWatchesChangesNothing()
    {
        const ulong Seed = 11;
        Enter();
        FightResult seen = null!, unseen = null!;
        host.Run(() =>
        {
            LineUpOnField Own() =>
                LineUpOnField.ByPosition([.. Ready.selectUids.Select(uid => FighterBuild.Of(new RoleInfo(NetworkMgr.inst.getRoleInfo(uid)!,
                    NetworkMgr.inst)))], 0);
            unseen = BattleModes.Ins[E_BATTLE_STAGE.Story].Begin(Own(), Seed).Also(static fight => fight.Start()).RunToEnd()!;
            Field.ReadyStart(Own(), Seed);
        });
        host.Until(static () => Field.Fight?.Result != null, 300_000, "the end");
        host.Run(() => seen = Field.Fight!.Result!);
        Assert.Equal((unseen.Winner, unseen.Turns, unseen.Rounds), (seen.Winner, seen.Turns, seen.Rounds));
        Assert.Equal(unseen.Fighters.Select(static fighter => fighter.Hp), seen.Fighters.Select(static fighter => fighter.Hp));
        NoErrors();
    }

    [Fact]
    public void HeroesAreMovedWithAFinger()
    {
        Enter();
        var finger = new TouchSimulator(ms => host.Advance(ms));
        Vector2 At(int seat) => Field.battleCameraControl.ToCanvas(Field.teams[0].seats[seat].Object.WorldPosition + new Vector3(0, .2f, 0));
        string[] before = host.Run(static () => Ready.selectUids.ToArray());

        host.Run(() => finger.Drag(At(0), At(4) - At(0), 400));
        host.Advance(500);
        Assert.Equal([before[2], before[1], before[0], before[3], before[4]], host.Run(static () => Ready.selectUids.ToArray()));

        // A hero can't be dropped on a locked seat or on an enemy's seat.
        host.Run(() => finger.Drag(At(0), At(1) - At(0), 400));
        host.Run(() => finger.Drag(At(0), new Vector2(At(0).X, At(0).Y - 220) - At(0), 400));
        host.Advance(500);
        Assert.Equal(before[2], host.Run(static () => Ready.selectUids[0]));
        Assert.True(host.Run(static () => Vector3.Distance(Field.teams[0].seats[0].role!.Anchor.Position, new(0, .1f, 0)) < .01f));

        host.Run(() => finger.Tap(At(0)));
        host.Advance(500);
        Assert.Equal("", host.Run(static () => Ready.selectUids[0]));
        Assert.Equal(4, host.Run(static () => Field.teams[0].Roles.Count()));

        // If a hero's head covers another hero's tile, a touch there means the hero with the head.
        host.Run(static () => Ready.setFormID(3));
        string[] lined = host.Run(static () => Ready.selectUids.ToArray());
        Vector2 Head(int seat) => Field.battleCameraControl.ToCanvas(Field.teams[0].seats[seat].role!.BloodPoint.WorldPosition) + new Vector2(0, 12);
        host.Run(() => finger.Drag(Head(7), At(4) - At(7), 400));
        host.Advance(500);
        Assert.Equal((lined[3], lined[1]), host.Run(static () => (Ready.selectUids[1], Ready.selectUids[3])));
        host.Run(() => finger.Tap(Head(7)));
        host.Advance(500);
        Assert.Equal((lined[3], ""), host.Run(static () => (Ready.selectUids[1], Ready.selectUids[3])));
        NoErrors();
    }

    [Theory]
    [InlineData(4000)]
    [InlineData(100)] // before the first turn
    public void SkippingShowsTheTrueOutcome(int after)
    {
        // The enemies are much too strong for the first heroes, because a victory would need a server.
        Enter(stage: 72);
        host.Run(static () => Ready.m_fightBtn.SimulateClick());
        host.Advance(after);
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
        NoErrors();
    }

    [Fact]
    public void ADoubleTapOnTheStartDoesNotSkipTheFight()
    {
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
    public void WhoeverLeavesInTheMiddleIsFree()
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
        NoErrors();
    }

    [Fact]
    public void ALostReportCanBeSentAgain()
    {
        var mode = new Stubborn();
        Enter(mode: mode);
        host.Run(static () => Ready.m_fightBtn.SimulateClick());
        host.Advance(2000);
        host.Run(static () => Field.Skip());
        host.Until(static () => UIMgr.Ins.isOpen<FightOverUI>(), 20_000, "the question");
        // A tap next to the dialog must not close it and leave the player alone on the battlefield.
        host.Advance(1000);
        host.Run(() => new TouchSimulator(ms => host.Advance(ms)).Tap(new Vector2(360, 150)));
        host.Run(static () => UIMgr.Ins.getView<FightOverUI>()!.m_retry.SimulateClick());
        host.Until(static () => UIMgr.Ins.isOpen<MapRewardUI>(), 20_000, "the result");
        Assert.Equal(2, mode.Reports);
        NoErrors();
    }

    [Fact]
    public void AnotherWaveTakesTheField()
    {
        Enter(mode: new Waves(1, 2));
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
        NoErrors();
    }

    [Fact]
    public void ARefusedStateIsTold()
    {
        const int Pure = 5025, Burn = 5001;
        Enter();
        host.Run(static () => Ready.m_fightBtn.SimulateClick());
        host.Until(static () => Field.Fight!.Turn > 0, 20_000, "the first turn");
        host.Run(static () =>
        {
            foreach (int id in (int[])[Pure, Burn]) Field.Fight!.rolesProp[0].buffControl.AddBuff(BattleTables.Current.Buff(id)!, null, null, 0);
            Assert.Contains(BattleControl.battleUIExt!.m_figureBox._children.OfType<InjuryFiguresExt>(), static word => word.m_value.text == "抵抗");
        });
        NoErrors();
    }

    [Fact]
    public void ABarFollowsABuffOfTheFullHealth()
    {
        var fight = Stage("buff id=1; function_type=1; function_pre1=7:1");
        var bar = host.Run(static () => Field.teams[0].Roles.Single().blood!.m_bar);
        Assert.Equal(1, bar.value, .001);
        host.Run(() => fight.GiveBuff(TeamSide.OwnSide, fight.Tables.Buff(1)!));
        host.Advance(100);
        Assert.InRange(bar.value, .5, .6);
    }

    [Fact]
    public void TheTotalLeavesOutBlowsOnTheDead()
    {
        var fight = Stage("""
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
    public void AFieldOnOneselfLiesOnTheOwnSide()
    {
        var fight = Stage("skill id=1; mode=4; action2=||Cast|; target=1|9:1; eff_skill=100:Eff_FireField");
        host.Run(() => fight.Cast(fight.rolesProp[0], fight.Tables.Skill(1)!));
        host.Until(static () => Field.teams[0].Point(100).Children.Count > 0, 3000, "the effect");
    }

    [Fact]
    public void ThePortraitOutlastsAPassiveWithinTheUltimate()
    {
        var fight = Stage("""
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

    /// <summary>One against one with these rows; nothing happens until a skill is cast.</summary>
    private Fight Stage(string rows)
    {
        Enter();
        var fight = host.Run(() => FightScript.Parse(rows + "\nown 5 name=A\nfoe 5 name=B").CreateFight());
        host.Run(() => Field.Begin(fight));
        host.Advance(100);
        return fight;
    }

    /// <summary>One weak enemy, and a server that only accepts the second report.</summary>
    private sealed class Stubborn : BattleMode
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

file static class Chain
{
    public static T Also<T>(this T it, Action<T> act)
    {
        act(it);
        return it;
    }
}
