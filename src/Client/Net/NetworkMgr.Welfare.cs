namespace Toybox.Client;

/// <summary>
/// Claims the rewards of the daily check-in (签到), of a new player's first seven days (新手报到),
/// the free gold (收租, rent) and the rewards of the growth road (成长之路).
/// </summary>
public sealed partial class NetworkMgr
{
    public Task<bool> claimDailyGift(int day) => CheckIn("commonCheckin.MonthlyCheckin", day, "领取签到奖励", getDailyGiftInfo, "reward_sign2");
    public Task<bool> claimNewbeeSeven(int day) =>
        CheckIn("commonCheckin.FreshPlayerCheckin", day, "领取新手报到", getNewbeeSevenInfo, "reward_sign1");

    public Task<bool> claimRentReward(int rentType) =>
        Change("item.Rental", new { type = rentType }, "领取收租奖励失败:", "领取收租奖励成功", async reply =>
    {
        // The reward is the gold, if the server gives any.
        if (Read<List<HttpResultItem>>(reply.data!.Value) is [var gold, ..]) Screens.ShowMessage(gold);
        await IgnoreLostConnection(getRentInfo);
        TrakMgr.inst.traceEvent("addcoin" + rentType);
    });

    public Task<bool> ClaimGrowTask(int taskID) => ChangeGrowRoad("grow.ClaimGrowTask", new { tid = Text(taskID) }, "成长之路任务领取");
    public Task<bool> ClaimGrowDaily() => ChangeGrowRoad("grow.ClaimGrowDaily", new { }, "成长之路日常领取");

    public Task<bool> UpgradeGrowRank() =>
        ChangeGrowRoad("grow.UpgradeGrowRank", new { }, "成长之路升阶", () => TrakMgr.inst.traceEvent("playerlv2", Text(m_httpGrowRoadInfo!.rank_id)));

    /// <param name="action">The name of the change, for the log.</param>
    /// <param name="readCalendar">Reads the calendar again after the claim.</param>
    private Task<bool> CheckIn(string rpcID, int day, string action, Func<Task<bool>> readCalendar, string analytics) =>
        Change(rpcID, new { day }, action + "失败:", action + "成功", async reply =>
        {
            Screens.ShowRewards([.. Read<HttpRewardItem>(reply.data!.Value).rewards]);
            await IgnoreLostConnection(readCalendar);
            TrakMgr.inst.traceEvent(analytics, Text(day));
        });

    private Task<bool> ChangeGrowRoad(string rpcID, object request, string action, Action? then = null) =>
        Change(rpcID, request, action + "失败:", action + "成功", async reply =>
    {
        Screens.ShowRewards(Read<List<HttpResultItem>>(reply.data!.Value));
        await IgnoreLostConnection(getGrowRoadInfo);
        then?.Invoke();
    });
}
