using Main;

namespace Toybox.Client;

/// <summary>The fights of the tower. Its scene stays loaded from floor to floor.</summary>
public sealed class TowerBattle : ChallengeBattle
{
    public override E_BATTLE_STAGE Stage => E_BATTLE_STAGE.Tower;
    public override string Title => $"无尽塔 {Floor?.lv}";

    private static TowerInfo? Floor => NetworkTower.inst.challengeTower;

    public override IReadOnlyList<LineUpOnField> Enemies() => EnemyWaves.Of(CfgMgr.inst, Floor?.enemy_id ?? "");

    public override void OnReady() => Trace("ready");

    public override void Leave(bool opensOtherScreen)
    {
        if (opensOtherScreen)
        {
            // Opens the hub. The other screen then opens above it.
            StartMgr.inst.EndTower();
            return;
        }
        // The player stays in the tower, so only the fighters are removed.
        StartMgr.inst.EndTowerBattle();
        OnEndBattle();
    }

    protected override async Task<BattleOutcome?> Send(FightResult result)
    {
        if (await NetworkTower.inst.OnTowerFright(Floor!.id, result.IsWin) is not { } reply) return null;
        Trace(WinOrLose(result));
        return new(reply.rewards) { Level = Floor.lv };
    }

    protected override void OnEndBattle() => UIMgr.Ins.OpenView<TowerUI>(static view => view.onOpened(isAfterFight: true));

    /// <summary>Records an event for analytics.</summary>
    private static void Trace(string step) => TrakMgr.inst.traceEvent($"tower_{step}_ui", $"{Floor?.id}");
}
