using Main;

namespace Toybox.Client;

/// <summary>The fights and sweeps of the material instances.</summary>
public sealed class StuffBattle : ChallengeBattle
{
    private static readonly string[] Names = ["失落空间", "碎金矿脉", "英雄遗迹", "虚空秘境"];

    public override E_BATTLE_STAGE Stage => E_BATTLE_STAGE.Stuff;
    public override string Title => $"{NameOf(Row.Type)} {Row.lv}";

    private static StuffInfo Row => NetworkInstance.inst.challengeStuff!;

    public static string NameOf(StuffType type) => Names.ElementAtOrDefault((int)type - 1) ?? "";

    public void Challenge(StuffInfo stage)
    {
        NetworkInstance.inst.challengeStuff = stage;
        Enter(stage.scence);
    }

    public async Task Sweep(StuffInfo stage)
    {
        NetworkInstance.inst.challengeStuff = stage;
        if (await NetworkInstance.inst.InstanceFight(true) is not { } rewards) return;
        ShowSweep(new(rewards) { Type = (int)stage.Type });
        Trace("done");
    }

    public override IReadOnlyList<LineUpOnField> Enemies() => EnemyWaves.Of(CfgMgr.inst, Row.enemy_info);

    public override void OnReady() => Trace("ready_ui");

    protected override async Task<BattleOutcome?> Send(FightResult result)
    {
        if (await NetworkInstance.inst.InstanceFight(result.IsWin) is not { } rewards) return null;
        Trace($"{WinOrLose(result)}_ui");
        return new(rewards) { Type = (int)Row.Type };
    }

    protected override void OnEndBattle() => StuffUI.Open(Row.Type).isAventure = true;

    private static void Trace(string what) => TrakMgr.inst.traceEvent($"zone{Row.Type}_{what}", $"{Row.id}");
}

/// <summary>The instances' tile in the adventure hub.</summary>
public sealed class StuffAdventure : AdventureMode
{
    public override E_SYSTEM_TYPE Feature => E_SYSTEM_TYPE.Stuff;
    public override bool IsRed => NetworkInstance.IsFreeRed();

    public override string Figure
    {
        get
        {
            var records = NetworkInstance.inst.stuffInstanceTypeInfos;
            int total = records.Sum(static record => record.totalFreeChallengeCount);
            return total == 0 ? "" : $"{total - records.Sum(static record => record.freeChallengeCount)}/{total}";
        }
    }

    public override void Open() => StuffUI.Open(StuffType.Coin).isAventure = true;
}
