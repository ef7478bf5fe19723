namespace Toybox.Client;

/// <summary>What the player can summon with: his tickets, and the free summons. The pools are those of <see cref="SummonPools"/>.</summary>
public static class SummonStock
{
    /// <summary>The size of the large summon.</summary>
    public const int Ten = 10;

    public static DrawCfg Row(int pool) => CfgMgr.inst.drawCfg.getItem(pool);

    public static long OwnedTickets(int pool) => NetworkMgr.inst.getItemCount(Row(pool).item);

    public static string TicketIcon(int pool) => UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(Row(pool).item).icon);

    /// <summary>Whether the player has more tickets than a summon of ten costs. Exactly as many don't count as plenty, and give no red dot.</summary>
    public static bool HasMoreThanTen(int pool) => OwnedTickets(pool) > Row(pool).num * Ten;

    /// <summary>Seconds until the pool's next free summon; 0 or less when it is available, null for a pool without free summons.</summary>
    public static double? SecondsToFree(int pool) => NetworkMgr.inst.m_httpSummonInfoDic.GetValueOrDefault(pool) is { freeDraw: > 0 } info
        ? info.infoTime + info.freeDrawCountDown - GameClock.Current.RealTime
        : null;

    /// <summary>False for a pool without free summons: a comparison with null is false.</summary>
    public static bool isSummonFree(int pool) => SecondsToFree(pool) <= 0;

    /// <summary>The hub's red dot for summons.</summary>
    [RedDot(Dot.Summon, E_SYSTEM_TYPE.Summon, ByClock = true)]
    public static bool HasPoolWithRedDot() =>
        HasRedDot(SummonPools.Normal) || HasRedDot(SummonPools.High) || HasRedDot(SummonPools.Friend);

    /// <summary>Whether the pool is unlocked, and the player has a free summon or many tickets for it.</summary>
    public static bool HasRedDot(int pool) =>
        UsefulStuff.checkOpen((int)SummonPools.FeatureOf(pool)) && (HasMoreThanTen(pool) || isSummonFree(pool));
}
