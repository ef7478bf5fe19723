namespace Toybox.Config;

/// <summary>The rows of the table "draw" that are used in code. The camps' pools follow after the friends' pool.</summary>
public static class SummonPools
{
    public const int Normal = 1, High = 2, Friend = 3;

    /// <summary>The pool of a <see cref="RoleCamp"/>.</summary>
    public static int OfCamp(int camp) => Friend + camp;

    public static E_SYSTEM_TYPE FeatureOf(int pool) => pool switch
    {
        Normal => E_SYSTEM_TYPE.NormalSummon,
        High => E_SYSTEM_TYPE.HighSummon,
        Friend => E_SYSTEM_TYPE.FriendSummon,
        _ => E_SYSTEM_TYPE.CampSummon,
    };
}
