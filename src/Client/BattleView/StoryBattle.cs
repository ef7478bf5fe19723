using Main;

namespace Toybox.Client;

/// <summary>The fights of the story: always the stage that the player has reached.</summary>
public sealed class StoryBattle : BattleMode, IBattleKey
{
    private MapCfg? onField;

    public override E_BATTLE_STAGE Stage => E_BATTLE_STAGE.Story;
    public E_BATTLE_STAGE LineUpKey => Stage;
    public string Title => "第" + Reached.num + "关";

    /// <summary>
    /// The stage of the latest fight. When the reply to a report is lost, the
    /// player may already be at the next stage when he sends the report again.
    /// </summary>
    public static MapCfg Fought => (BattleModes.Ins.Find(E_BATTLE_STAGE.Story) as StoryBattle)?.onField ?? Reached;

    private static MapCfg Reached => CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId);

    public override IReadOnlyList<LineUpOnField> Enemies() => EnemyWaves.Of(CfgMgr.inst, (onField = Reached).enemy_info);

    public override async Task Report(FightResult result, Task closing)
    {
        int fought = Fought.id;
        if (!await NetworkMgr.inst.finishStage(result.IsWin, fought, closing)) throw new InvalidOperationException("The server has not taken it.");
        TrakMgr.inst.traceEvent(result.IsWin ? "war_win_ui" : "war_lose_ui", $"{fought}");
        // Not awaited: the result is already on the screen, and the hub reads the idle time again.
        if (result.IsWin) NetworkMgr.inst.RefreshAfk().Forget("the idle time after a fight");
    }
}

/// <summary>Fetches the line-ups that the player has stored.</summary>
public sealed class LineUps : IStartService
{
    public Task Init() => NetworkMgr.inst.GetAllFormation();
}
