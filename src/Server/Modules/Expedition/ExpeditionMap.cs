using static Toybox.Config.ExploreMapType;

namespace Toybox.Server;

/// <summary>Draws the map of an expedition: its floors, the nodes on them and the paths between them.</summary>
internal static class ExpeditionMap
{
    // The kinds of nodes on each floor, from the bottom to the top. Floors with fights and floors with finds alternate, and nearly every
    // floor offers a choice. On a floor with three nodes, the last one may be missing. "Camo" is a camp with survivors, "Treasure1" a chest
    // with a trap.
    private static readonly ExploreMapType[][] Floors =
    [
        [Monster],
        [Camo, Treasure],
        [Monster, Elite, Monster],
        [Hospital, Treasure1, Shop],
        [Monster, Elite],
        [Cemetery, Treasure, Camo],
        [Monster, Elite, Monster],
        [Hospital, Treasure1],
        [Monster, Elite, Elite],
        [Shop, Treasure1, Monster],
        [Hospital, Cemetery, Treasure],
        [Boss],
    ];

    /// <param name="lastNodeId">The last node id of the previous run. The ids continue from there, so a late report never matches a node of
    /// the new run.</param>
    public static List<ExploreMapInfo[]> Draw(Dice dice, int lastNodeId)
    {
        List<ExploreMapInfo[]> map = [];
        int nodeId = lastNodeId;
        foreach (var kinds in Floors)
        {
            bool isThirdMissing = kinds.Length == 3 && dice.Range(0, 3) == 0;
            var shuffled = kinds.Take(isThirdMissing ? 2 : kinds.Length).OrderBy(_ => dice.Next());
            map.Add([.. shuffled.Select(kind => new ExploreMapInfo { id = ++nodeId, type = (int)kind })]);
        }
        for (int floor = 1; floor < map.Count; floor++) Link(map[floor - 1], map[floor], dice);
        return map;
    }

    /// <summary>Connects each node to the one or two nearest nodes above it. Every node can be reached, and no paths cross.</summary>
    private static void Link(ExploreMapInfo[] from, ExploreMapInfo[] to, Dice dice)
    {
        // If both floors have the same number of nodes, each node is linked to the one right above and to its neighbour, for all nodes on
        // the same side.
        double shift = from.Length == to.Length ? dice.Range(0, 2) - .5 : 0;
        for (int i = 0; i < from.Length; i++)
        {
            // Both floors are centred, so the place above a node may lie between two nodes.
            double placeAbove = i + (to.Length - from.Length) / 2.0 + shift;
            int left = Math.Clamp((int)Math.Floor(placeAbove), 0, to.Length - 1);
            int right = Math.Clamp((int)Math.Ceiling(placeAbove), 0, to.Length - 1);
            from[i].leftNodeId = to[left].id;
            from[i].rightNodeId = right > left ? to[right].id : 0;
        }
    }
}
