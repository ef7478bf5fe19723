namespace Toybox.Config;

/// <summary>Items of which the idle chest and purchases bring a player only so many. Gifts may exceed that.</summary>
public static class ItemCaps
{
    /// <summary>How many more fit. What has no cap always fits.</summary>
    public static long Room(CfgMgr tables, int item, long held) => item == E_ITEM_EASY.explorePoint
        ? Math.Max(0, PubUtils.ToInt(tables.globalParCfg[(int)E_GLOBALPAR.探索点道具上限].parameter) - held)
        : long.MaxValue;

    /// <summary>Why something that is paid for can't be had.</summary>
    public static string Objection(CfgMgr tables, int item) => $"{tables.itemCfg[item].name}超过上限，放不下了";
}
