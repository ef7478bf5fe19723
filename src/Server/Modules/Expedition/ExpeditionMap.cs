using static Toybox.Config.ExploreMapType;

namespace Toybox.Server;

/// <summary>Lays out the floors of a run and the ways between them.</summary>
internal static class ExpeditionMap
{
    // Floors of fights and floors of finds take turns, and every floor offers a choice. A third node may be missing.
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

    /// <param name="lastId">Of the run before. Ids go on from there, so a late report never fits a node of the new run.</param>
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

    /// <summary>Each node leads to the one or two nearest above it. Every node is reached, and no two ways cross.</summary>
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
