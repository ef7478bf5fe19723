namespace Toybox.Client;

/// <summary>How many heroes fit into the player's house.</summary>
public static class HeroRoom
{
    public static bool Holds(int more) =>
        NetworkMgr.inst is not { m_httpRoleInfo: { } heroes, m_httpHeroLimit: { } limit } || heroes.Count + more <= limit.playerMax;

    public static void OfferMore()
    {
        if (NetworkMgr.inst.m_httpHeroLimit is not { } limit) return;
        UIMgr.Ins.openBBWindow("是否购买英雄上限+5？", E_ITEM_EASY.gem, limit.extendCost, rightCb: static () => NetworkMgr.inst.addHeroLimit().Forget("more room for heroes"));
    }
}
