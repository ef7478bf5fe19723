using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

public static class ExpeditionSetup
{
    /// <summary>Puts the party on a passed node that leads to the lowest hidden node of this kind, and returns that node.</summary>
    public static ExploreMapInfo StandBefore(Player account, ExploreMapType kind)
    {
        var state = account.Part<ExpeditionState>();
        var nodes = state.run!.map.SelectMany(floor => floor).ToList();
        var goal = nodes.Skip(1).First(node => node.type == (int)kind && node.ReadEvent() is not { passed: true });
        var before = nodes.First(node => node.LeadsTo(goal));
        before.nodeEvent = Json.Write(new ExploreNodeInfo { nodeId = before.id, type = before.type, passed = true });
        state.run.curMapNodeId = before.id;
        return goal;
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
        player.Await(() => NetworkExplore.inst.OnChooseMap(NetworkExplore.MapId, true));
        player.Await(() => GameTask.Delay(600));
    }

    /// <summary>The island of a node on the open map.</summary>
    public static ExploreAltarNode CellOf(int nodeId) => ExploreUI.inst!.m_list._children.Cast<ExploreAltarList>()
        .SelectMany(row => row.m_list._children.Cast<ExploreAltarNode>()).Single(cell => cell.mapInfo.id == nodeId);

    /// <summary>Reports a fight at a revealed node without fighting it; a win, unless the enemies keep a share of their health.</summary>
    public static void Report(this PlayerSetup player, ExploreMapInfo node, double enemiesLeft = 0)
    {
        var service = NetworkExplore.inst;
        service.curMapInfo = node;
        service.curBattleHero = [service.statusInfosDictionary.Values.First(hero => hero.alive)];
        foreach (var enemy in ((ExploreMonsterInfo)node.nodeInfo!).enemyHp) enemy.curHp = (int)(enemy.hp * enemiesLeft);
        player.Await(() => service.DoMonsterEvent(true));
    }
}
