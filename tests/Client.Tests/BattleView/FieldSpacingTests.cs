/*
 * Loads a story battlefield in a headless host, puts teams on it and measures how their
 * silhouettes look to the camera. xUnit creates a new object for each test, so the constructor
 * gives each one its own scene and an empty list of faults. Both tests place one line-up after
 * another and pass it to Examine, which adds to that list, and they assert only at the end that it
 * is empty.
 */
using System.Numerics;
using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>Fighters on the battlefield stand so that none of them hides another, or leaves the screen.</summary>
public sealed class FieldSpacingTests : IDisposable
{
    // The silhouettes are only boxes, so a small overlap at the corners hides nothing.
    private const float MaxHidden = .2f;
    /// <summary>
    /// The comparison is strict, so a fighter who is exactly 12 pixels outside still passes.
    /// </summary>
    private const float MaxPixelsOutside = 12;

    private readonly HeadlessHost host = new();
    /// <summary>
    /// Collected instead of asserted at once, so that one run names all the bad line-ups.
    /// </summary>
    private readonly List<string> faults = [];

    public FieldSpacingTests()
    {
        host.Run(static () =>
        {
            OfflineGame.Prepare(stage: 1, ReferenceTeam.Starters);
            StartMgr.inst.LoadBattleScene("map1", E_BATTLE_STAGE.Story);
        });
        // The tests use the field at once, so the constructor has to wait until the scene is
        // ready.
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
                // The enemies of the row, without skills, with level 1 and difficulty 1.
                var wave = EnemyWaves.Of(CfgMgr.inst, $"{row.id}|0|1|1")[0];
                Field.CreateTeam(TeamSide.OtherSide, wave.Seats, wave.Formation);
                // Examine reads the fighters who are in the team now, so both checks must come
                // before the next row's CreateTeam.
                Examine($"line-up {row.id}", TeamSide.OtherSide, BattleStatus.Ready);
                Examine($"line-up {row.id}", TeamSide.OtherSide, BattleStatus.Battle);
            }
        });
        Assert.True(faults.Count == 0, string.Join(Environment.NewLine, faults));
    }

    [Fact]
    public void Heroes_stand_on_their_tiles_before_the_fight_and_move_apart_when_it_begins()
    {
        for (int formation = 0; formation < FieldPlan.formPool.Length; formation++)
        {
            host.Run(() =>
            {
                var heroes = NetworkMgr.inst.m_httpRoleInfo!.Select(static hero => FighterBuild.Of(new RoleInfo(hero, NetworkMgr.inst)));
                Field.CreateTeam(TeamSide.OwnSide, LineUpOnField.ByPosition([.. heroes], formation).Seats, formation);
                Assert.All(Field.teams[0].seats, static seat =>
                {
                    // The tile's position is relative to its seat, so the sum of both is compared
                    // with the plan.
                    var tile = seat.Object.Position + seat.girdControl!.Object.Position;
                    Assert.InRange(Vector3.Distance(FieldPlan.Seat(own: true, seat.seatId), tile), 0, .1f);
                });
                Examine($"formation {formation}", TeamSide.OwnSide, BattleStatus.Ready);
                // The move takes one second of game time, which passes only in Advance below. The
                // 1500 ms there leave half a second to spare before the second check.
                Field.teams[0].SpreadOut(Field.battleCameraControl, seconds: 1);
            });
            host.Advance(1500);
            host.Run(() => Examine($"formation {formation}", TeamSide.OwnSide, BattleStatus.Battle));
        }
        Assert.True(faults.Count == 0, string.Join(Environment.NewLine, faults));
    }

    /// <summary>Adds the fighters of a side who hide each other or leave the screen to the faults.</summary>
    private void Examine(string lineUp, TeamSide side, BattleStatus status)
    {
        // The view is asked for by status, so no fight has to be started to check the battle
        // camera.
        var view = Field.battleCameraControl.ViewIn(status);
        FieldRole[] roles = [.. Field.teams[(int)side].Roles];
        var silhouettes = Array.ConvertAll(roles, role => view.Of(role, role.Seat.Object.Position));
        for (int i = 0; i < roles.Length; i++)
        {
            float outside = view.Outside(silhouettes[i]);
            if (outside > MaxPixelsOutside) faults.Add($"{lineUp}, {status}: {roles[i].build.Name} leaves the screen by {outside:0} pixels");
            // Compares each pair once: with three fighters 1-0, 2-0 and 2-1.
            for (int other = 0; other < i; other++)
            {
                float hidden = Silhouette.Hidden(silhouettes[i], silhouettes[other]);
                if (hidden > MaxHidden)
                    faults.Add($"{lineUp}, {status}: {roles[i].build.Name} and {roles[other].build.Name} hide {hidden:P0} of each other");
            }
        }
    }

    public void Dispose() => host.Dispose();
}
