namespace Toybox.Server;

/// <summary>The player's current run through the expedition.</summary>
[Part("expedition")]
public sealed class ExpeditionState
{
    /// <summary>The map, the party's place on it, and the events that are revealed. The party's statuses are not kept in it.</summary>
    public HttpExploreInfo? run;

    /// <summary>The remaining health of wounded heroes as a share of their maximum, so that a hero who levels up keeps his wounds.</summary>
    public Dictionary<string, double> health = [];

    /// <summary>The heroes whom the party has rescued on this run, and who now fight for it.</summary>
    public List<HttpRoleInfo> rescued = [];

    /// <summary>The blessings that the party has won on this run, by id.</summary>
    public List<int> blessings = [];

    /// <summary>The greatest strength that the player's team has had on this run.</summary>
    public TeamStrength strength = TeamStrength.None;
}

/// <summary>The five strongest heroes who can fight side by side: their mean level and stars, and their combat power together.</summary>
public sealed record TeamStrength(int level, int star, double power)
{
    internal static readonly TeamStrength None = new(level: 1, star: 1, power: 0);

    public static TeamStrength Of(Player player)
    {
        var team = player.Heroes.OrderByDescending(hero => hero.CE).DistinctBy(hero => hero.heroId).Take(FieldPlan.Positions)
            .Select(hero => new RoleInfo(hero, player, player.World.Tables)).ToList();
        if (team.Count == 0) return None;
        return new((int)team.Average(hero => hero.m_level), (int)team.Average(hero => hero.m_star), team.Sum(hero => hero.roleCE));
    }
}
