using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Client;

/// <summary>The hub's red dots for the story, the idle rewards and the rent.</summary>
public static class CampaignDots
{
    private const int FirstStage = 1;
    /// <summary>After this time, the collected idle rewards are worth a red dot.</summary>
    private const int MuchIdleSeconds = 7200;

    private static NetworkMgr Player => NetworkMgr.inst;

    /// <summary>Whether the player is still at the first stage, or has many idle rewards to claim.</summary>
    [RedDot(Dot.Story, ByClock = true)]
    public static bool ShouldVisitStory()
    {
        if (Player.m_HttpAfkCheck is not { } idle) return false;
        return idle.stageId <= FirstStage || Player.checkAfkTime() > MuchIdleSeconds;
    }

    [RedDot(Dot.Story, AfkQuick, ByClock = true)]
    public static bool HasFreeQuickClaim() => Player.m_HttpAfkCheck != null && Player.checkAfkFreeCount() > 0;

    /// <summary>Whether the free rent of today can still be claimed.</summary>
    [RedDot(Dot.Rent, Rent)]
    public static async Task<bool> HasFreeRent()
    {
        await Player.InBackground(Player.getRentInfo);
        // The first type of rent is free.
        return Player.m_httpRentInfos is [{ left: > 0 }, ..];
    }
}
