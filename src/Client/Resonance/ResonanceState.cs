namespace Toybox.Client;

/// <summary>
/// The player's resonance (共鸣, "sync" in other names), as last received from the server, and what he can pay for. Heroes in resonance slots get
/// the resonance level, which follows the player's five strongest heroes. Later, in super resonance, the player buys its levels.
/// </summary>
public static class ResonanceState
{
    public static HttpSyncInfo Info => NetworkMgr.inst.m_syncInfo ?? new();
    /// <summary>The resonance slots, locked ones included.</summary>
    public static List<HttpSyncCell> Cells => NetworkMgr.inst.m_syncCells ?? [];
    public static bool IsSuper => Info.sync_super > 0;

    /// <summary>The ids of the five strongest heroes; an empty string where there is none.</summary>
    public static string[] Leaders
    {
        get
        {
            var info = Info;
            return [info.top_hero_1 ?? "", info.top_hero_2 ?? "", info.top_hero_3 ?? "", info.top_hero_4 ?? "", info.top_hero_5 ?? ""];
        }
    }

    /// <summary>The level at which a hero fights: the resonance level if he is in a resonance slot, otherwise his own.</summary>
    public static int LevelOf(HttpRoleInfo hero) => CfgMgr.inst.getGrowth(hero, Info.sync_lv).Level;

    /// <summary>The prices of the next slot: <c>cost1</c> in diamonds, or <c>cost2</c> in resonance stones.</summary>
    public static SyncUnlockCfg NextSlot => CfgMgr.inst.GetNextSyncUnlock(Info, Cells);
    public static bool HasLockedSlot => Cells.Exists(static cell => cell.lock_state == 0);
    /// <summary>What the next resonance level costs; empty when there is none.</summary>
    public static (int Item, long Count)[] LevelCost => CfgMgr.inst.GetSyncLvCost(Info.sync_lv);

    /// <summary>Whether the player can buy the next slot with resonance stones.</summary>
    [RedDot(Dot.Resonance, E_SYSTEM_TYPE.Sync)]
    public static bool CanUnlockWithStones() => HasLockedSlot && Has(E_ITEM_EASY.syncStone, NextSlot.cost2);

    /// <summary>Whether the player has super resonance and can pay for its next level.</summary>
    [RedDot(Dot.Resonance, E_SYSTEM_TYPE.Sync)]
    public static bool CanRaiseSuperLevel()
    {
        if (!IsSuper) return false;
        var costs = LevelCost;
        return costs.Length > 0 && costs.All(static cost => Has(cost.Item, cost.Count));
    }

    /// <summary>Whether the player has this many of an item.</summary>
    public static bool Has(int item, long count) => NetworkMgr.inst.getItemCount(item) >= count;
}
