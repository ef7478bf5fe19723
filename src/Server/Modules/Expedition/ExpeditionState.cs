namespace Toybox.Server;

[Part("expedition")]
public sealed class ExpeditionState
{
    /// <summary>The map, the party's place on it, and the events that are revealed. The party's statuses are not kept in it.</summary>
    public HttpExploreInfo? run;

    /// <summary>The remaining health of wounded heroes as a share of their maximum, so that a hero who levels up keeps his wounds.</summary>
    public Dictionary<string, double> health = [];

    public List<HttpRoleInfo> rescued = [];
    public List<int> blessings = [];

    /// <summary>The greatest strength that the player's team has had on this run.</summary>
    public TeamStrength strength = new(1, 1, 0);
}

/// <summary>The five strongest heroes who can fight side by side: their mean level and stars, and their combat power together.</summary>
public sealed record TeamStrength(int level, int star, double power)
{
    public static TeamStrength Of(Player player)
    {
        var team = player.Heroes.OrderByDescending(hero => hero.CE).DistinctBy(hero => hero.heroId).Take(FieldPlan.Positions)
            .Select(hero => new RoleInfo(hero, player, player.World.Tables)).ToList();
        if (team.Count == 0) return new(1, 1, 0);
        return new((int)team.Average(hero => hero.m_level), (int)team.Average(hero => hero.m_star), team.Sum(hero => hero.roleCE));
    }
}
