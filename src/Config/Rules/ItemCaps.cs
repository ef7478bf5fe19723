namespace Toybox.Config;

/// <summary>The maximum amounts of some items. Idle rewards and purchases can't exceed them, but gifts can.</summary>
public static class ItemCaps
{
    /// <summary>How many more of an item the player can get; unlimited for items without a cap.</summary>
    public static long FreeSpace(CfgMgr tables, int item, long held) => item == E_ITEM_EASY.explorePoint
        ? Math.Max(0, PubUtils.ToInt(tables.globalParCfg[(int)E_GLOBALPAR.探索点道具上限].parameter) - held)
        : long.MaxValue;

    /// <summary>The message when a purchase exceeds the cap.</summary>
    public static string OverCapMessage(CfgMgr tables, int item) => $"{tables.itemCfg[item].name}超过上限，放不下了";
}
