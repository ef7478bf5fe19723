namespace Toybox.Client;

/// <summary>The order in which screens list heroes.</summary>
public static class HeroOrder
{
    /// <summary>Heroes in the story's line-up first, then the strongest.</summary>
    public static IEnumerable<HttpRoleInfo> Own(IEnumerable<HttpRoleInfo> heroes) =>
        Ranked(heroes).OrderByDescending(static hero => UsefulStuff.checkHeroInForm(hero.id));

    /// <summary>The strongest first. A hero in resonance counts with his resonance level.</summary>
    public static IEnumerable<HttpRoleInfo> Ranked(IEnumerable<HttpRoleInfo> heroes) => heroes.OrderByDescending(ResonanceState.LevelOf)
        .ThenByDescending(static hero => hero.star).ThenByDescending(static hero => Row(hero).Quality)
        .ThenByDescending(static hero => Row(hero).Camp).ThenByDescending(static hero => hero.heroId);

    public static IEnumerable<HttpRoleInfo> Catalogue(IEnumerable<HttpRoleInfo> heroes) => heroes.OrderByDescending(static hero => Row(hero).Quality)
        .ThenByDescending(static hero => hero.star).ThenByDescending(static hero => Row(hero).Camp).ThenByDescending(static hero => hero.heroId);

    private static RoleProperties Row(HttpRoleInfo hero) => UsefulStuff.toRoleCfg(hero.heroId);
}
