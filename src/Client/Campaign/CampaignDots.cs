using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Client;

public static class CampaignDots
{
    private const int FirstStage = 1, MuchIdleSeconds = 7200;

    private static NetworkMgr Player => NetworkMgr.inst;

    [RedDot(Dot.Story, ByClock = true)]
    public static bool StoryCalls() => Player.m_HttpAfkCheck is { } idle && (idle.stageId <= FirstStage || Player.checkAfkTime() > MuchIdleSeconds);

    [RedDot(Dot.Story, AfkQuick, ByClock = true)]
    public static bool HasFreeQuickClaim() => Player.m_HttpAfkCheck != null && Player.checkAfkFreeCount() > 0;

    [RedDot(Dot.Rent, Rent)]
    public static async Task<bool> HasRentLeft()
    {
        await Player.InBackground(Player.getRentInfo);
        return Player.m_httpRentInfos is [{ left: > 0 }, ..];
    }
}
