using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

public static class ExpeditionSetup
{
    /// <summary>Puts the party on a passed node that leads to the lowest hidden node of a kind, and gives that node.</summary>
    public static ExploreMapInfo StandBefore(Player account, ExploreMapType kind)
    {
        var state = account.Part<ExpeditionState>();
        var nodes = state.run!.map.SelectMany(floor => floor).ToList();
        var goal = nodes.Skip(1).First(node => node.type == (int)kind && node.ReadEvent() is not { passed: true });
        var before = nodes.First(node => node.LeadsTo(goal));
        before.nodeEvent = Json.Write(new ExploreNodeInfo { nodeId = before.id, type = before.type, passed = true });
        state.run.curMapNodeId = before.id;
        state.strength = TeamStrength.Of(account);
        return goal;
    }
}
