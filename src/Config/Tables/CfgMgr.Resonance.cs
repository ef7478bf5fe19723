namespace Toybox.Config;

// Resonance (共鸣): heroes in its slots fight with the shared level that the player's five strongest heroes determine.
public sealed partial class CfgMgr
{
    /// <summary>The number of heroes whose level the others share.</summary>
    public const int SyncLeaders = 5;

    /// <summary>Up to this level, the shared level follows the leaders. Further levels are bought, which is called super resonance.</summary>
    public const int SyncFollowsUpTo = 255;

    /// <summary>
    /// The level and rank that a hero has in fights. In resonance these are the shared ones; the hero's own level and rank are kept.
    /// </summary>
    public (int Level, int Rank) getGrowth(HttpRoleInfo hero, int syncLevel) =>
        hero.sync > 0 ? (syncLevel, Math.Max(hero.advance, getLvNeedAdv(syncLevel))) : (hero.level, hero.advance);

    /// <summary>What the next resonance slot costs. With super resonance the leaders get slots too, which don't raise the price.</summary>
    public SyncUnlockCfg GetNextSyncUnlock(HttpSyncInfo info, IEnumerable<HttpSyncCell> cells)
    {
        int openSlots = cells.Count(static cell => cell.lock_state > 0);
        int slotsOfLeaders = info.sync_super > 0 ? SyncLeaders : 0;
        return syncUnlockCfg[openSlots - slotsOfLeaders + 1];
    }

    /// <summary>The cost of the next resonance level; empty when it can't be bought.</summary>
    public (int Item, long Count)[] GetSyncLvCost(int level)
    {
        // A missing row has the id 0. Levels below the first row aren't bought, and nothing comes after the last one.
        var row = syncLvCfg[level];
        return row.id == 0 || syncLvCfg[level + 1].id == 0
            ? []
            : [(E_ITEM_EASY.heroExp, row.exp), (E_ITEM_EASY.gold, row.coin), (E_ITEM_EASY.lvStone, row.stone)];
    }

    /// <summary>How many seconds a slot stays closed after its hero was removed.</summary>
    public int GetSyncCooldown() => PubUtils.ToInt(globalParCfg[(int)E_GLOBALPAR.syncCD].parameter);
}
