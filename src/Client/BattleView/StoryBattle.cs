using Main;

namespace Toybox.Client;

/// <summary>The fights of the story: always the stage that the player has reached.</summary>
public sealed class StoryBattle : BattleMode, IBattleKey
{
    /// <summary>The stage whose enemies were read last.</summary>
    private MapCfg? fieldStage;

    public override E_BATTLE_STAGE Stage => E_BATTLE_STAGE.Story;
    public E_BATTLE_STAGE LineUpKey => Stage;
    public string Title => $"第{Reached.num}关";

    /// <summary>
    /// The stage of the latest fight. It can be one behind <see cref="Reached"/>: if the server's reply to a report is lost, the report is sent
    /// again, although the server has already let the player advance.
    /// </summary>
    public static MapCfg Fought => (BattleModes.Ins.Find(E_BATTLE_STAGE.Story) as StoryBattle)?.fieldStage ?? Reached;

    /// <summary>The stage that the player has reached and not won yet.</summary>
    private static MapCfg Reached => CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId);

    public override IReadOnlyList<LineUpOnField> Enemies()
    {
        fieldStage = Reached;
        return EnemyWaves.Of(CfgMgr.inst, fieldStage.enemy_info);
    }

    public override async Task Report(FightResult result, Task closing)
    {
        int stageId = Fought.id;
        bool isAccepted = await NetworkMgr.inst.finishStage(result.IsWin, stageId, closing);
        if (!isAccepted) throw new InvalidOperationException("The server didn't accept the result.");
        TrakMgr.inst.traceEvent(result.IsWin ? "war_win_ui" : "war_lose_ui", $"{stageId}");
        // Not awaited: the result is already on the screen, and the hub requests the idle rewards again anyway.
        if (result.IsWin) NetworkMgr.inst.RefreshAfk().Forget("the idle time after a fight");
    }
}

/// <summary>Fetches the line-ups that the player has stored, after the login.</summary>
public sealed class LineUps : IStartService
{
    public Task Init() => NetworkMgr.inst.GetAllFormation();
}
