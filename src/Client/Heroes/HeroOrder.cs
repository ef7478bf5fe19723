namespace Toybox.Client;

/// <summary>The order in which screens list heroes.</summary>
public static class HeroOrder
{
    /// <summary>Who fights comes first, then the highest level.</summary>
    public static IEnumerable<HttpRoleInfo> Own(IEnumerable<HttpRoleInfo> heroes) =>
        heroes.OrderByDescending(static hero => UsefulStuff.checkHeroInForm(hero.id))
        .ThenByDescending(static hero => hero.level).ThenByDescending(static hero => hero.sync).ThenByDescending(static hero => hero.star)
        .ThenByDescending(static hero => Row(hero).Quality).ThenByDescending(static hero => Row(hero).Camp)
        .ThenByDescending(static hero => hero.heroId);

    /// <summary>The strongest first.</summary>
    public static IEnumerable<HttpRoleInfo> Ranked(IEnumerable<HttpRoleInfo> heroes) => heroes.OrderByDescending(static hero => hero.level)
        .ThenByDescending(static hero => hero.star).ThenByDescending(static hero => Row(hero).Quality)
        .ThenByDescending(static hero => Row(hero).Camp).ThenByDescending(static hero => hero.heroId);

    public static IEnumerable<HttpRoleInfo> Catalogue(IEnumerable<HttpRoleInfo> heroes) => heroes.OrderByDescending(static hero => Row(hero).Quality)
        .ThenByDescending(static hero => hero.star).ThenByDescending(static hero => Row(hero).Camp).ThenByDescending(static hero => hero.heroId);

    private static RoleProperties Row(HttpRoleInfo hero) => UsefulStuff.toRoleCfg(hero.heroId);
}
