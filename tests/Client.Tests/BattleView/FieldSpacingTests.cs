using System.Numerics;
using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

public sealed class FieldSpacingTests : IDisposable
{
    // The silhouettes are approximated by boxes, so a small overlap at the corners hides nothing.
    private const float MaxHidden = .2f;

    private readonly HeadlessHost host = new();
    private readonly List<string> faults = [];

    public FieldSpacingTests()
    {
        host.Run(static () =>
        {
            OfflineGame.Prepare(1, ReferenceTeam.Starters);
            StartMgr.inst.LoadBattleScene("map1", E_BATTLE_STAGE.Story);
        });
        host.Until(static () => UIMgr.Ins.isOpen<ReadyUI>(), 20_000, "the formation screen");
    }

    private static BattleControl Field => BattleControl.Inst;

    [Fact]
    public void No_enemy_of_any_line_up_hides_another()
    {
        host.Run(() =>
        {
            foreach (var row in CfgMgr.inst.enemyCfg.cfgData)
            {
                var wave = EnemyWaves.Of(CfgMgr.inst, $"{row.id}|0|1|1")[0];
                Field.CreateTeam(TeamSide.OtherSide, wave.Seats, wave.Formation);
                Examine($"line-up {row.id}", TeamSide.OtherSide, BattleStatus.Ready);
                Examine($"line-up {row.id}", TeamSide.OtherSide, BattleStatus.Battle);
            }
        });
        Assert.True(faults.Count == 0, string.Join(Environment.NewLine, faults));
    }

    [Fact]
    public void Heroes_are_arranged_on_the_grid_and_step_apart_for_the_fight()
    {
        for (int formation = 0; formation < FieldPlan.formPool.Length; formation++)
        {
            host.Run(() =>
            {
                var heroes = NetworkMgr.inst.m_httpRoleInfo!.Select(static hero => FighterBuild.Of(new RoleInfo(hero, NetworkMgr.inst)));
                Field.CreateTeam(TeamSide.OwnSide, LineUpOnField.ByPosition([.. heroes], formation).Seats, formation);
                Assert.All(Field.teams[0].seats, static seat =>
                {
                    var tile = seat.Object.Position + seat.girdControl!.Object.Position;
                    Assert.InRange(Vector3.Distance(FieldPlan.Seat(true, seat.seatId), tile), 0, .1f);
                });
                Examine($"formation {formation}", TeamSide.OwnSide, BattleStatus.Ready);
                Field.teams[0].SpreadOut(Field.battleCameraControl, seconds: 1);
            });
            host.Advance(1500);
            host.Run(() => Examine($"formation {formation}", TeamSide.OwnSide, BattleStatus.Battle));
        }
        Assert.True(faults.Count == 0, string.Join(Environment.NewLine, faults));
    }

    private void Examine(string what, TeamSide side, BattleStatus status)
    {
        var view = Field.battleCameraControl.ViewIn(status);
        var all = Field.teams[(int)side].Roles.Select(role => (role.build.Name, Seen: view.Of(role, role.Seat.Object.Position))).ToArray();
        foreach (var (i, one) in all.Index())
        {
            if (view.Outside(one.Seen) > 12) faults.Add($"{what}, {status}: {one.Name} leaves the picture by {view.Outside(one.Seen):0}");
            foreach (var other in all[..i])
                if (Silhouette.Hidden(one.Seen, other.Seen) is > MaxHidden and var share)
                    faults.Add($"{what}, {status}: {one.Name} and {other.Name} hide {share:P0}");
        }
    }

    public void Dispose() => host.Dispose();
}
