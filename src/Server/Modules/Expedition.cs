namespace Toybox.Server;

/// <summary>The map of floors and branching nodes that a party climbs within some days.</summary>
public sealed class Expedition : Module
{
    private const int Floors = 12, MostNodes = 3;
    private static readonly TimeSpan Life = TimeSpan.FromDays(7);

    // How likely each kind of node is between the first floor and the boss, by ExploreMapType.
    private static readonly int[] Chances = [0, 40, 14, 6, 8, 6, 10, 8, 8];

    [Call("expedition.ChooseMap")]
    private HttpExploreInfo Choose(Player player, Map request)
    {
        if (player.Look<ExpeditionState>().run is not { } run || run.expireAt <= World.Clock.Now)
            run = player.Part<ExpeditionState>().run = NewRun(player);
        // Heroes who came since the run began belong to it as well, and those who left don't.
        if (player.Heroes.Any(hero => !run.heros.Exists(status => status.id == hero.id)) || run.heros.Exists(status => !player.Heroes.Has(status.id)))
        {
            run = player.Part<ExpeditionState>().run!;
            run.heros.RemoveAll(status => !player.Heroes.Has(status.id));
            run.heros.AddRange(player.Heroes.Where(hero => !run.heros.Exists(status => status.id == hero.id)).ToList().Select(hero => Fresh(player, hero)));
        }
        return run;
    }

    private HttpExploreInfo NewRun(Player player)
    {
        var map = new List<ExploreMapInfo[]>();
        int id = 0, nodes = 1;
        for (int floor = 0; floor < Floors; floor++)
        {
            // A node leads to two others at most.
            nodes = floor == 0 || floor == Floors - 1 ? 1 : World.Dice.Range(1, Math.Min(MostNodes, nodes * 2) + 1);
            map.Add([.. Enumerable.Range(0, nodes).Select(_ => new ExploreMapInfo
            {
                id = ++id,
                type = floor == 0 ? (int)ExploreMapType.Monster : floor == Floors - 1 ? (int)ExploreMapType.Boss : player.Pick(Chances),
            })]);
        }
        for (int floor = 0; floor < Floors - 1; floor++) Link(map[floor], map[floor + 1]);
        return new()
        {
            expireAt = World.Clock.Now + (long)Life.TotalMilliseconds, map = map, heros = [.. player.Heroes.Select(hero => Fresh(player, hero))],
        };
    }

    /// <summary>Each node leads to one or two of the next floor, and every node of that floor can be reached.</summary>
    private void Link(ExploreMapInfo[] from, ExploreMapInfo[] to)
    {
        for (int at = 0; at < from.Length; at++)
        {
            int first = at * to.Length / from.Length, last = Math.Max(first, (at + 1) * to.Length / from.Length - 1);
            if (last == first && last + 1 < to.Length && World.Dice.Range(0, 2) == 0) last++;
            from[at].leftNodeId = to[first].id;
            from[at].rightNodeId = last > first ? to[last].id : 0;
        }
    }

    private ExploreHeroInfo Fresh(Player player, HttpRoleInfo hero)
    {
        int hp = new RoleInfo(hero, player, Tables).totalHp;
        return new() { id = hero.id, hp = hp, curHp = hp, alive = true };
    }

    private sealed record Map(int mapId);
}

[Part("expedition")]
public sealed class ExpeditionState
{
    public HttpExploreInfo? run;
}
