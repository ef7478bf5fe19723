using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// Changes an expedition ("explore") for tests and scenes. A run is one visit to the maze; a node is one of the islands on its map.
/// </summary>
public static class ExpeditionSetup
{
    /// <summary>Finds the lowest node of this kind that isn't passed, and puts the party on a passed node that leads there.</summary>
    /// <returns>The node of this kind.</returns>
    public static ExploreMapInfo StandBefore(Player account, ExploreMapType kind)
    {
        var state = account.Part<ExpeditionState>();
        var nodes = state.run!.map.SelectMany(floor => floor).ToList();
        // The first node has none below it.
        var target = nodes.Skip(1).First(node => node.type == (int)kind && node.ReadEvent() is not { passed: true });
        var nodeBelow = nodes.First(node => node.LeadsTo(target));
        nodeBelow.nodeEvent = Json.Write(new ExploreNodeInfo { nodeId = nodeBelow.id, type = nodeBelow.type, passed = true });
        state.run.curMapNodeId = nodeBelow.id;
        return target;
    }

    /// <summary>The same for a running game; returns the node's id.</summary>
    public static int StandBefore(this PlayerSetup player, ExploreMapType kind)
    {
        int id = 0;
        player.ChangeRun((_, account) => id = StandBefore(account, kind).id);
        return id;
    }

    /// <summary>Changes the run on the server, and returns when an open map shows it.</summary>
    public static void ChangeRun(this PlayerSetup player, Action<ExpeditionState, Player> change)
    {
        player.Change(account => change(account.Part<ExpeditionState>(), account));
        player.Await(() => NetworkExplore.inst.OnChooseMap(NetworkExplore.MapId, isRefresh: true));
        player.Await(() => GameTask.Delay(600));
    }

    /// <summary>The island of a node on the open map.</summary>
    public static ExploreAltarNode CellOf(int nodeId) => ExploreUI.inst!.m_list._children.Cast<ExploreAltarList>()
        .SelectMany(row => row.m_list._children.Cast<ExploreAltarNode>()).Single(cell => cell.mapInfo.id == nodeId);

    /// <summary>Reports a fight at a node to the server, without fighting.</summary>
    /// <param name="enemiesLeft">The share of their health that the enemies keep; 0 for a victory.</param>
    public static void Report(this PlayerSetup player, ExploreMapInfo node, double enemiesLeft = 0)
    {
        var service = NetworkExplore.inst;
        service.curMapInfo = node;
        // A report must name at least one hero who has fought.
        service.curBattleHero = [service.statusInfosDictionary.Values.First(hero => hero.alive)];
        foreach (var enemy in ((ExploreMonsterInfo)node.nodeInfo!).enemyHp) enemy.curHp = (int)(enemy.hp * enemiesLeft);
        // "Fright" means "fight".
        player.Await(() => service.DoMonsterEvent(isFright: true));
    }
}
