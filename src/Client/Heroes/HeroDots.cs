namespace Toybox.Client;

public static class HeroDots
{
    [RedDot(Dot.Heroes)]
    public static bool FighterCanGrow() =>
        NetworkMgr.inst.m_httpRoleInfo?.Exists(static hero => UsefulStuff.checkHeroInForm(hero.id) && UsefulStuff.checkRoleRed(hero.id)) == true;
}
