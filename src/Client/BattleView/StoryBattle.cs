using Main;

namespace Toybox.Client;

/// <summary>The fights of the story: always the stage that the player has reached.</summary>
public sealed class StoryBattle : BattleMode, IBattleKey
{
    public override E_BATTLE_STAGE Stage => E_BATTLE_STAGE.Story;
    public E_BATTLE_STAGE LineUpKey => Stage;
    public string Title => "第" + Row.num + "关";

    private static MapCfg Row => CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId);

    public override IReadOnlyList<LineUpOnField> Enemies() => EnemyWaves.Of(CfgMgr.inst, Row.enemy_info);

    public override async Task Report(FightResult result, Task closing)
    {
        var player = NetworkMgr.inst;
        var fought = player.m_HttpAfkCheck!;
        if (!await player.finishStage(result.IsWin, closing))
        {
            // The server may have taken an earlier report whose answer was lost. Then the player is at the next stage already.
            if ((await player.CheckAfkList()).stageId == fought.stageId) throw new InvalidOperationException("The server has not taken it.");
            // The result screen shows the stage that was fought, not the next one.
            player.m_HttpAfkCheck = fought;
            await closing;
            NetworkScreens.Ins.ShowBattleResult(true);
            player.enterNewStage = true;
        }
        TrakMgr.inst.traceEvent(result.IsWin ? "war_win_ui" : "war_lose_ui", $"{fought.stageId}");
        // Nobody waits for this: the result is on the screen, and the hub reads the idle time again.
        if (result.IsWin) player.RefreshAfk().Forget("the idle time after a fight");
    }
}

/// <summary>Fetches the line-ups that the player has stored.</summary>
public sealed class LineUps : IStartService
{
    public Task Init() => NetworkMgr.inst.GetAllFormation();
}
