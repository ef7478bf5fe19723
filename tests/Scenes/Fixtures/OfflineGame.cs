using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Game;

namespace Toybox.Tests;

/// <summary>A game without a server, with a player who has some heroes and a current stage.</summary>
public static class OfflineGame
{
    /// <summary>The key of the 3D scene in which the player's current stage is fought.</summary>
    public static string SceneKey => CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId).scence;

    /// <param name="heroes">Hero ids. The first five are in the line-up.</param>
    /// <param name="level">The level of all heroes; 0 takes the number of the stage.</param>
    public static void Prepare(int stage, int[] heroes, int level = 0)
    {
        GameParts.AddToGameLoaded();
        GameContext.Current.Set<NetworkScreens>(new OfflineScreens());
        BattleModes.Ins.Add(new StoryBattle());
        if (level == 0) level = Math.Max(1, stage);
        var player = NetworkMgr.inst;
        player.m_httpRoleInfo = [.. heroes.Select((id, i) => new HttpRoleInfo
        {
            id = $"hero{i}", heroId = id, level = level, star = CfgMgr.inst.roleCfg.getItem(id).star, advance = CfgMgr.inst.getLvNeedAdv(level),
        })];
        player.m_httpRoleInfoDic = player.m_httpRoleInfo.ToDictionary(static hero => hero.id);
        player.m_HttpAfkCheck = new() { stageId = stage };
        player.account = new() { user = new() { id = "plain" } };
        player.m_userInfo = new() { user = new() { avatar_url = "1", MetaData = new() { level = 30 } } };
        player.m_HttpFormationData = new()
        {
            [E_BATTLE_STAGE.Story] = new()
            {
                battlefieldId = (int)E_BATTLE_STAGE.Story, formationId = 1,
                heros = [.. player.m_httpRoleInfo.Take(5).Select(static hero => hero.id)]
            }
        };
    }

    /// <summary>Never shows the window that waits for the server, because there is none.</summary>
    private sealed class OfflineScreens : NetworkScreensOnStage
    {
        public override void OpenWait(string rpcID) { }
    }
}

/// <summary>Fights against the enemies of several stages, one after another, without reporting to a server.</summary>
public sealed class MultiStageBattle(params int[] stages) : BattleMode
{
    /// <summary>The highest number of rounds; null for the usual one.</summary>
    public int? Rounds { get; init; }

    public override E_BATTLE_STAGE Stage => E_BATTLE_STAGE.Story;
    public override int MaxRound => Rounds ?? base.MaxRound;
    public override IReadOnlyList<LineUpOnField> Enemies() =>
        [.. stages.SelectMany(static stage => EnemyWaves.Of(CfgMgr.inst, CfgMgr.inst.mapCfg.getItem(stage).enemy_info))];

    public override async Task Report(FightResult result, Task closing)
    {
        await closing;
        NetworkScreens.Ins.ShowBattleResult(result.IsWin);
    }
}
