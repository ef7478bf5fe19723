namespace Toybox.Client;

/// <summary>The player's resonance as last received from the server, and what he can pay for.</summary>
public static class ResonanceState
{
    public static HttpSyncInfo Info => NetworkMgr.inst.m_syncInfo ?? new();
    public static List<HttpSyncCell> Cells => NetworkMgr.inst.m_syncCells ?? [];
    public static bool IsSuper => Info.sync_super > 0;

    /// <summary>The ids of the five strongest heroes; an empty string where there is none.</summary>
    public static string[] Leaders =>
        [.. ((string?[])[Info.top_hero_1, Info.top_hero_2, Info.top_hero_3, Info.top_hero_4, Info.top_hero_5]).Select(static uid => uid ?? "")];

    /// <summary>The level at which a hero fights.</summary>
    public static int LevelOf(HttpRoleInfo hero) => CfgMgr.inst.getGrowth(hero, Info.sync_lv).Level;

    public static SyncUnlockCfg NextSlot => CfgMgr.inst.GetNextSyncUnlock(Info, Cells);
    public static bool HasLockedSlot => Cells.Exists(static cell => cell.lock_state == 0);
    public static (int Item, long Count)[] LevelCost => CfgMgr.inst.GetSyncLvCost(Info.sync_lv);

    [RedDot(Dot.Resonance, E_SYSTEM_TYPE.Sync)]
    public static bool CanUnlockWithStones() => HasLockedSlot && Has(E_ITEM_EASY.syncStone, NextSlot.cost2);

    [RedDot(Dot.Resonance, E_SYSTEM_TYPE.Sync)]
    public static bool CanRaiseSuperLevel() => IsSuper && LevelCost is { Length: > 0 } cost && cost.All(static part => Has(part.Item, part.Count));

    public static bool Has(int item, long count) => NetworkMgr.inst.getItemCount(item) >= count;
}
