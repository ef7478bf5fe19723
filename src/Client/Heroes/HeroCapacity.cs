namespace Toybox.Client;

/// <summary>The limit for the number of the player's heroes.</summary>
public static class HeroCapacity
{
    /// <summary>Whether there is room for this many more heroes. Also true while the limit isn't known yet.</summary>
    public static bool HasRoomFor(int more) =>
        NetworkMgr.inst is not { m_httpRoleInfo: { } heroes, m_httpHeroLimit: { } limit } || heroes.Count + more <= limit.playerMax;

    /// <summary>Whether no more room can be bought.</summary>
    private static bool IsLargest => NetworkMgr.inst.m_httpHeroLimit is { } limit && limit.playerMax >= limit.systemMax;

    /// <summary>Answers like <see cref="HasRoomFor"/>. Without room, a window offers ways to make room.</summary>
    public static bool EnsureRoom(int more)
    {
        if (HasRoomFor(more)) return true;
        if (IsLargest) UIMgr.Ins.openTTWindow("英雄槽位已达上限，请遣返英雄获得空位", rightBtn: "遣返", rightCb: OpenDismissal);
        else UIMgr.Ins.openTTWindow("英雄槽位不足，建议购买槽位或遣返英雄获得空位", leftBtn: "遣返", rightBtn: "购买",
            leftCb: OpenDismissal, rightCb: OfferMoreRoom);
        return false;
    }

    /// <summary>Asks whether to buy room for five more heroes.</summary>
    public static void OfferMoreRoom()
    {
        if (NetworkMgr.inst.m_httpHeroLimit is not { } limit) return;
        if (IsLargest) UIMgr.Ins.showToast("英雄上限已经最高");
        else UIMgr.Ins.openBBWindow("是否购买英雄上限+5？", E_ITEM_EASY.gem, limit.extendCost,
            rightCb: static () => NetworkMgr.inst.addHeroLimit().Forget("more room for heroes"));
    }

    private static void OpenDismissal()
    {
        // Only a check: if the feature is locked, tryOpen tells the player why.
        if (UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.HeroDelete)) UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.HeroDelete);
    }
}
