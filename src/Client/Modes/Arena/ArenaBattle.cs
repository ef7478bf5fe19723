using Main;

namespace Toybox.Client;

/// <summary>A fight in the arena, against another player's defensive line-up.</summary>
public sealed class ArenaBattle : ChallengeBattle
{
    /// <summary>The asset key of the battlefield.</summary>
    public const string Scene = "map5";

    public override E_BATTLE_STAGE Stage => E_BATTLE_STAGE.PVP;
    public override string Title => $"挑战 {Service.challenged?.displayName}";

    private static NetworkIntegral Service => NetworkIntegral.inst;

    public override IReadOnlyList<LineUpOnField> Enemies()
    {
        if (Service.challenged?.formation is not { } defence) return [];
        // One entry for each position; null where it is empty.
        var builds = defence.Build(CfgMgr.inst).ConvertAll(static hero => hero is null ? null : FighterBuild.Of(hero));
        return [LineUpOnField.ByPosition(builds, defence.formationId)];
    }

    public override void OnReady() => TrakMgr.inst.traceEvent("pvp_ready_ui");

    protected override async Task<BattleOutcome?> Send(FightResult result)
    {
        if (await Service.OnIntegralChallenge(result.IsWin) is not { } answer) return null;
        TrakMgr.inst.traceEvent($"pvp_{WinOrLose(result)}_ui");
        return new(answer.rewards);
    }

    /// <summary>Shows the arena's own result screen, with the data from <see cref="Send"/>, which includes who has won.</summary>
    protected override void ShowResult(bool? isWon) =>
        UIMgr.Ins.OpenView<IntegralSettle>(static view => view.onOpened(Service.challengeCallBack!, Service.challenged!));

    protected override void OnEndBattle() => IntegralView.Open();
}
