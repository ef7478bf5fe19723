using static Toybox.Config.ExploreMapType;

namespace Toybox.Server;

/// <summary>Creates the floors of a run and the paths between them.</summary>
internal static class ExpeditionMap
{
    // Floors with fights and floors with finds alternate, and every floor offers a choice. A third node may be missing.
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

    /// <param name="lastId">The last node id of the previous run. The ids continue from there, so a late report never matches a node of the
    /// new run.</param>
    public static List<ExploreMapInfo[]> Draw(Dice dice, int lastId)
    {
        List<ExploreMapInfo[]> map = [];
        foreach (var kinds in Floors)
        {
            int count = kinds.Length == 3 && dice.Range(0, 3) == 0 ? 2 : kinds.Length;
            map.Add([.. kinds.Take(count).OrderBy(_ => dice.Next()).Select(kind => new ExploreMapInfo { id = ++lastId, type = (int)kind })]);
        }
        for (int floor = 1; floor < map.Count; floor++) Link(map[floor - 1], map[floor], dice);
        return map;
    }

    /// <summary>Connects each node to the one or two nearest nodes above it. Every node can be reached, and no paths cross.</summary>
    private static void Link(ExploreMapInfo[] from, ExploreMapInfo[] to, Dice dice)
    {
        // Between floors of the same width all the slanted ways lean to the same side.
        double lean = from.Length == to.Length ? dice.Range(0, 2) - .5 : 0;
        for (int at = 0; at < from.Length; at++)
        {
            double above = at + (to.Length - from.Length) / 2.0 + lean;
            int left = Math.Clamp((int)Math.Floor(above), 0, to.Length - 1);
            int right = Math.Clamp((int)Math.Ceiling(above), 0, to.Length - 1);
            from[at].leftNodeId = to[left].id;
            from[at].rightNodeId = right > left ? to[right].id : 0;
        }
    }
}
