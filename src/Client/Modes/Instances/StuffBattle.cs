using Main;

namespace Toybox.Client;

/// <summary>
/// The fights of the material instances ("stuff"), and their sweeps: the rewards of a passed stage without a fight.
/// </summary>
public sealed class StuffBattle : ChallengeBattle
{
    /// <summary>
    /// In the order of <see cref="StuffType"/>, which counts from 1. In spite of the types' names, Coin gives gear, Hero gold, and Equip hero
    /// experience.
    /// </summary>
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
        if (await NetworkInstance.inst.InstanceFight(isWin: true) is not { } rewards) return;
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

    /// <summary>Returns to the instances' screen. With <c>isAventure</c>, closing it leads to the adventure hub.</summary>
    protected override void OnEndBattle() => StuffUI.Open(Row.Type).isAventure = true;

    /// <summary>Records an event for analytics.</summary>
    private static void Trace(string step) => TrakMgr.inst.traceEvent($"zone{Row.Type}_{step}", $"{Row.id}");
}

/// <summary>The instances' tile in the adventure hub.</summary>
public sealed class StuffAdventure : AdventureMode
{
    public override E_SYSTEM_TYPE Feature => E_SYSTEM_TYPE.Stuff;
    public override bool IsRed => NetworkInstance.IsFreeRed();

    /// <summary>How many of today's free attempts the player has used, in all instances.</summary>
    public override string CountText
    {
        get
        {
            var records = NetworkInstance.inst.stuffInstanceTypeInfos;
            int total = records.Sum(static record => record.totalFreeChallengeCount);
            int left = records.Sum(static record => record.freeChallengeCount);
            return total == 0 ? "" : $"{total - left}/{total}";
        }
    }

    public override void Open() => StuffUI.Open(StuffType.Coin).isAventure = true;
}
