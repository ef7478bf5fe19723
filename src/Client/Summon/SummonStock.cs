namespace Toybox.Client;

/// <summary>What the player can summon with: tickets and free summons.</summary>
public static class SummonStock
{
    public const int Ten = 10;

    public static DrawCfg Row(int pool) => CfgMgr.inst.drawCfg.getItem(pool);

    public static long Held(int pool) => NetworkMgr.inst.getItemCount(Row(pool).item);

    public static string TicketIcon(int pool) => UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(Row(pool).item).icon);

    public static bool HasMoreThanTen(int pool) => Held(pool) > Row(pool).num * Ten;

    /// <summary>Seconds until the pool's next free summon; 0 or less when it is available, null for a pool without free summons.</summary>
    public static double? SecondsToFree(int pool) => NetworkMgr.inst.m_httpSummonInfoDic.GetValueOrDefault(pool) is { freeDraw: > 0 } info
        ? info.infoTime + info.freeDrawCountDown - GameClock.Current.RealTime
        : null;

    public static bool isSummonFree(int pool) => SecondsToFree(pool) <= 0;

    [RedDot(Dot.Summon, E_SYSTEM_TYPE.Summon, ByClock = true)]
    public static bool IsWorthAVisit() => ((int[])[SummonPools.Normal, SummonPools.High, SummonPools.Friend]).Any(IsWorthADraw);

    public static bool IsWorthADraw(int pool) =>
        UsefulStuff.checkOpen((int)SummonPools.FeatureOf(pool)) && (HasMoreThanTen(pool) || isSummonFree(pool));
}
