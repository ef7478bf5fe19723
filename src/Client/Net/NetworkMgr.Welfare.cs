namespace Toybox.Client;

/// <summary>Claims the daily check-in, the new player's seven days, the free gold and the growth road's rewards.</summary>
public sealed partial class NetworkMgr
{
    public Task<bool> claimDailyGift(int day) => CheckIn("commonCheckin.MonthlyCheckin", day, "领取签到奖励", getDailyGiftInfo, "reward_sign2");
    public Task<bool> claimNewbeeSeven(int day) =>
        CheckIn("commonCheckin.FreshPlayerCheckin", day, "领取新手报到", getNewbeeSevenInfo, "reward_sign1");

    public Task<bool> claimRentReward(int rentType) =>
        Change("item.Rental", new { type = rentType }, "领取收租奖励失败:", "领取收租奖励成功", async reply =>
    {
        if (Read<List<HttpResultItem>>(reply.data!.Value) is [var first, ..]) Screens.ShowMessage(first);
        await IgnoreLostConnection(getRentInfo);
        TrakMgr.inst.traceEvent("addcoin" + rentType);
    });

    public Task<bool> ClaimGrowTask(int taskID) => Grow("grow.ClaimGrowTask", new { tid = Text(taskID) }, "成长之路任务领取");
    public Task<bool> ClaimGrowDaily() => Grow("grow.ClaimGrowDaily", new { }, "成长之路日常领取");

    public Task<bool> UpgradeGrowRank() =>
        Grow("grow.UpgradeGrowRank", new { }, "成长之路升阶", () => TrakMgr.inst.traceEvent("playerlv2", Text(m_httpGrowRoadInfo!.rank_id)));

    private Task<bool> CheckIn(string rpcID, int day, string what, Func<Task<bool>> status, string analytics) =>
        Change(rpcID, new { day }, what + "失败:", what + "成功", async reply =>
        {
            Screens.ShowRewards([.. Read<HttpRewardItem>(reply.data!.Value).rewards]);
            await IgnoreLostConnection(status);
            TrakMgr.inst.traceEvent(analytics, Text(day));
        });

    private Task<bool> Grow(string rpcID, object request, string what, Action? then = null) =>
        Change(rpcID, request, what + "失败:", what + "成功", async reply =>
    {
        Screens.ShowRewards(Read<List<HttpResultItem>>(reply.data!.Value));
        await IgnoreLostConnection(getGrowRoadInfo);
        then?.Invoke();
    });
}
