namespace Toybox.Client;

/// <summary>The hub's red dot for heroes.</summary>
public static class HeroDots
{
    /// <summary>Whether a hero of the story's line-up can be improved.</summary>
    [RedDot(Dot.Heroes)]
    public static bool FighterCanGrow() =>
        NetworkMgr.inst.m_httpRoleInfo?.Exists(static hero => UsefulStuff.checkHeroInForm(hero.id) && UsefulStuff.checkRoleRed(hero.id)) == true;
}
