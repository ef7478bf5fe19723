namespace Toybox.Client;

/// <summary>What the player can do on the growth road. Used by its dialog and its red dot.</summary>
public static class GrowRoadRules
{
    private const long MsPerSecond = 1000;

    public static int LastRank => CfgMgr.inst.growRewardCfg.cfgData.Count;

    extension(HttpGrowRoadInfo road)
    {
        /// <summary>Whether today's reward can still be claimed.</summary>
        public bool HasDailyReward => !ServerCalendar.inst.IsToday(road.last_claim_daily * MsPerSecond);

        public bool CanRankUp => road.rank_id < LastRank && road.Tasks.TrueForAll(static task => task.rewarded);
    }

    [RedDot(Dot.Road, E_SYSTEM_TYPE.Road)]
    public static async Task<bool> HasSomethingToClaim()
    {
        var player = NetworkMgr.inst;
        if (!await player.InBackground(player.getGrowRoadInfo)) return false;
        var road = player.m_httpGrowRoadInfo!;
        return road.HasDailyReward || road.CanRankUp || road.Tasks.Exists(NetworkTask.IsClaimable);
    }
}
