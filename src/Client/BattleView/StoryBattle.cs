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

    public override async Task Report(FightResult result)
    {
        int stage = NetworkMgr.inst.m_HttpAfkCheck!.stageId;
        if (!await NetworkMgr.inst.finishStage(result.IsWin))
        {
            // An earlier report may have arrived although its answer was lost: then the story has gone on.
            await NetworkMgr.inst.CheckAfkList();
            if (NetworkMgr.inst.m_HttpAfkCheck.stageId == stage) throw new InvalidOperationException("The server has not taken it.");
            NetworkScreens.Ins.ShowBattleResult(true);
        }
        TrakMgr.inst.traceEvent(result.IsWin ? "war_win_ui" : "war_lose_ui", $"{stage}");
        // The result is seen already; the hub asks again.
        if (result.IsWin) RefreshIdleTime().Forget("the idle time after a fight");
    }

    private static async Task RefreshIdleTime()
    {
        try
        {
            await NetworkMgr.inst.CheckAfkList();
        }
        catch (ServerError e)
        {
            Log.Warning("The idle time is not known: " + e.Message);
        }
    }
}

/// <summary>Adds the modes whose fights belong to this part of the game.</summary>
[StartsIn(LoadingStep.Resources)]
public sealed class StoryBattles : IStartService
{
    public Task Init()
    {
        BattleModes.Ins.Add(new StoryBattle());
        return Task.CompletedTask;
    }
}

/// <summary>Fetches the line-ups that the player has stored.</summary>
public sealed class LineUps : IStartService
{
    public Task Init() => NetworkMgr.inst.GetAllFormation();
}
