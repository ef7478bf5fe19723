using Main;

namespace Toybox.Client;

/// <summary>A fight against a world boss: there is no victory or defeat, only the damage counts.</summary>
public sealed class BossBattle : ChallengeBattle
{
    /// <summary>The boss with his health at the start of the fight. During the fight, the server may send newer data.</summary>
    private HttpBossInfo bossAtStart = new();

    public override E_BATTLE_STAGE Stage => E_BATTLE_STAGE.Boss;
    public override string Title => Row.name;
    public override int BossId => Row.boss_id;

    private static BossInfo Row => NetworkBoss.inst.curBossInfo!;

    public void Challenge(BossInfo row, HttpBossInfo boss)
    {
        NetworkBoss.inst.curBossInfo = row;
        bossAtStart = boss;
        Enter(row.scene);
    }

    public override IReadOnlyList<LineUpOnField> Enemies() =>
        WorldBossLineUp.Of(CfgMgr.inst, bossAtStart.formation.formationConfig, BossId, bossAtStart.hp, bossAtStart.curHp);

    /// <summary>Always null, so that the result screen shows the damage in place of a victory or defeat.</summary>
    public override bool? IsWon(FightResult result) => null;

    protected override async Task<BattleOutcome?> Send(FightResult result)
    {
        if (await NetworkBoss.inst.OnFightBoss(WorldBossLineUp.Loss(result, BossId)) is not { } reply) return null;
        TrakMgr.inst.traceEvent("boss_fight");
        return new(reply.rewards) { Damage = reply.damage, IsKiller = reply.bossKiller };
    }

    /// <summary>Returns to the bosses' screen. With <c>isAventure</c>, closing it leads to the adventure hub.</summary>
    protected override void OnEndBattle() => UIMgr.Ins.OpenView<BossUI>(static view => view.onOpened(Row)).isAventure = true;
}

/// <summary>The world bosses' tile in the adventure hub.</summary>
public sealed class BossAdventure : AdventureMode
{
    public override E_SYSTEM_TYPE Feature => E_SYSTEM_TYPE.WorldBoss;
    public override string CountText => $"{NetworkBoss.inst.ChallengeCount}";
    public override long EndTime => NetworkBoss.inst.FirstActive?.endTime ?? 0;
    public override bool IsRed => NetworkBoss.IsFreeRed();

    public override void Open() => UIMgr.Ins.OpenView<BossUI>().isAventure = true;
}
