using System.Text.Json;

namespace Toybox.Server;

/// <summary>
/// The expedition (迷城): a map of floors and branching nodes that a party climbs within some days. Its heroes keep their wounds from fight
/// to fight, and win blessings. Each node has an event, which is drawn when the player first sees it.
/// </summary>
public sealed partial class Expedition : Module
{
    private const E_SYSTEM_TYPE Feature = E_SYSTEM_TYPE.Explore;

    /// <summary>How many nodes the client can look at in one call.</summary>
    private const int MaxReveals = 3;

    /// <summary>
    /// The player's current run. If it has expired, a new one begins. An expired run stays valid until this is called, so a fight that was
    /// begun in it still counts.
    /// </summary>
    [Call("expedition.ChooseMap")]
    private HttpExploreInfo CurrentRun(Player player)
    {
        var run = player.ReadOnly<ExpeditionState>().run;
        if (run == null || run.expireAt <= World.Clock.Now) run = NewRun(player);
        var party = new ExpeditionParty(player);
        return new()
        {
            curMapNodeId = run.curMapNodeId, expireAt = run.expireAt, map = run.map,
            heros = [.. player.Heroes.Select(party.StatusOf)],
            hireHeros = [.. player.ReadOnly<ExpeditionState>().rescued
                .Select(hero => new HttpHireHeros { heroInfo = hero, heroStatus = party.StatusOf(hero) })],
        };
    }

    [Call("expedition.HeroStatus", Feature = Feature)]
    private List<ExploreHeroInfo> Statuses(Player player) => new ExpeditionParty(player).Statuses();

    [Call("expedition.HeroBuffList", Feature = Feature)]
    private List<int> Blessings(Player player) => player.ReadOnly<ExpeditionState>().blessings;

    /// <summary>The events at the party's node and at nodes that it may enter next, each as JSON.</summary>
    [Call("expedition.NodeEvent", Feature = Feature)]
    private List<string> Reveal(Player player, RevealRequest request)
    {
        Refusal.If(request.nodeId.Length > MaxReveals, "一次看不了这么远");
        var current = CurrentNode(player);
        UpdateStrength(player, current);
        List<string> events = [];
        foreach (var node in request.nodeId.Select(id => FindNode(player, id)))
        {
            // The next nodes can already be seen while the event at the current one is still open.
            Refusal.If(node != current && !ExpeditionRules.CanEnter(node, current, isCurrentPassed: true), "那里还看不清");
            if (node.nodeEvent == "") SaveEvent(node, new ExpeditionEvents(player).Draw(node));
            events.Add(node.nodeEvent);
        }
        return events;
    }

    /// <summary>After a fight, the player chooses one of the offered blessings for the party.</summary>
    [Call("expedition.AddBuff", Feature = Feature)]
    private List<ExploreHeroInfo> ChooseBlessing(Player player, BlessingRequest request)
    {
        var (node, nodeEvent) = Enter(player, request.nodeId);
        if (nodeEvent is not ExploreMonsterInfo fight || !fight.IsBeaten()) throw new Refusal("先打败这里的守卫");
        Refusal.If(!fight.buffList.Contains(request.buffId), "这里没有这个祝福");
        player.Part<ExpeditionState>().blessings.Add(request.buffId);
        fight.buffReceived = true;
        CompleteNode(player, fight);
        SaveEvent(node, fight);
        return Statuses(player);
    }

    /// <summary>Revives and heals the whole party, for an item.</summary>
    [Call("expedition.Revive", Feature = Feature)]
    private void ReviveAll(Player player)
    {
        var party = new ExpeditionParty(player);
        Refusal.If(party.Members.All(hero => party.HealthOf(hero) >= 1), "伙伴们都好好的，先留着吧");
        player.Pay(ExpeditionRules.ReviveItem, 1);
        // A hero without an entry has full health.
        player.Part<ExpeditionState>().health.Clear();
    }

    private HttpExploreInfo NewRun(Player player)
    {
        var state = player.Part<ExpeditionState>();
        state.health.Clear();
        state.rescued.Clear();
        state.blessings.Clear();
        // The strength is replaced when the player first looks at a node of the new run.
        int lastNodeId = state.run?.map[^1][^1].id ?? 0;
        state.run = new()
        {
            expireAt = World.Clock.StartOfDay(player.Today + ExpeditionRules.Days), map = ExpeditionMap.Draw(World.Dice, lastNodeId),
        };
        return state.run;
    }

    /// <summary>Moves the party to a node. The other nodes on that floor can then no longer be chosen.</summary>
    private static (ExploreMapInfo Node, ExploreNodeInfo Event) Enter(Player player, int id)
    {
        var node = FindNode(player, id);
        var current = CurrentNode(player);
        bool isCurrentPassed = current?.ReadEvent()?.passed ?? false;
        Refusal.If(!ExpeditionRules.CanEnter(node, current, isCurrentPassed), "现在去不了那里");
        UpdateStrength(player, current);
        // A refusal undoes this, here or in the calls that enter a node.
        player.Part<ExpeditionState>().run!.curMapNodeId = id;
        return (node, node.ReadEvent() ?? throw new Refusal("那里还看不清"));
    }

    /// <summary>
    /// The guards match the greatest strength that the player has had on this run. So taking off gear before he sees them doesn't make them
    /// weaker.
    /// </summary>
    private static void UpdateStrength(Player player, ExploreMapInfo? current)
    {
        var strength = TeamStrength.Of(player);
        bool isRunNew = current == null;
        bool isStronger = strength.power > player.ReadOnly<ExpeditionState>().strength.power;
        if (isRunNew || isStronger) player.Part<ExpeditionState>().strength = strength;
    }

    private static void CompleteNode(Player player, ExploreNodeInfo nodeEvent)
    {
        nodeEvent.passed = true;
        player.CountForTasks(E_TASK_TARGET.ExpeditionNode);
    }

    /// <summary>Writes the event to its node as JSON. Events are read as copies, so every change must be saved.</summary>
    private static void SaveEvent(ExploreMapInfo node, ExploreNodeInfo nodeEvent) =>
        node.nodeEvent = JsonSerializer.Serialize(nodeEvent, nodeEvent.GetType(), Json.RequestOptions);

    /// <summary>The node at which the party is; null before it has entered the first one.</summary>
    private static ExploreMapInfo? CurrentNode(Player player) =>
        player.ReadOnly<ExpeditionState>().run is { curMapNodeId: not 0 } run ? FindNode(player, run.curMapNodeId) : null;

    /// <summary>The node with this id, to change. Refuses the call when the current run has none.</summary>
    private static ExploreMapInfo FindNode(Player player, int id)
    {
        var map = player.Part<ExpeditionState>().run?.map ?? [];
        for (int floor = 0; floor < map.Count; floor++)
        {
            if (Array.Find(map[floor], node => node.id == id) is not { } found) continue;
            // Nodes are stored without their floor.
            found.floor = floor;
            return found;
        }
        throw new Refusal("迷城已经变了样，请重新进入");
    }

    private sealed record RevealRequest(int[] nodeId);
    private sealed record BlessingRequest(int nodeId, int buffId);
}
