namespace Toybox.Client;

/// <summary>The order in which screens list heroes.</summary>
public static class HeroOrder
{
    /// <summary>Heroes in the story's line-up first, then the strongest.</summary>
    public static IEnumerable<HttpRoleInfo> FightersFirst(IEnumerable<HttpRoleInfo> heroes) =>
        // The second sorting keeps the order by strength within both groups.
        StrongestFirst(heroes).OrderByDescending(static hero => UsefulStuff.checkHeroInForm(hero.id));

    /// <summary>
    /// By level, stars and quality. A hero in resonance counts with his resonance level. Among equals, camp and id keep the order always the same.
    /// </summary>
    public static IEnumerable<HttpRoleInfo> StrongestFirst(IEnumerable<HttpRoleInfo> heroes) => heroes
        .OrderByDescending(ResonanceState.LevelOf)
        .ThenByDescending(static hero => hero.star)
        .ThenByDescending(static hero => Row(hero).Quality)
        .ThenByDescending(static hero => Row(hero).Camp)
        .ThenByDescending(static hero => hero.heroId);

    /// <summary>By quality and stars, for heroes that the player may not own.</summary>
    public static IEnumerable<HttpRoleInfo> RarestFirst(IEnumerable<HttpRoleInfo> heroes) => heroes
        .OrderByDescending(static hero => Row(hero).Quality)
        .ThenByDescending(static hero => hero.star)
        .ThenByDescending(static hero => Row(hero).Camp)
        .ThenByDescending(static hero => hero.heroId);

    private static RoleProperties Row(HttpRoleInfo hero) => UsefulStuff.toRoleCfg(hero.heroId);
}
