namespace Toybox.Server;

/// <summary>
/// The road of growth (成长之路): the player climbs from rank to rank. Each rank has tasks, a daily reward, and a reward for leaving it.
/// </summary>
public sealed class GrowRoadModule : Module
{
    public override void NewAccount(Player player) => SetRank(player, Tables.growRewardCfg.cfgData.Min(row => row.id));

    [Call("grow.GetGrowRoadInfo")]
    private HttpGrowRoadInfo Info(Player player)
    {
        var info = player.ReadOnly<GrowRoad>().info;
        return new()
        {
            user_id = info.user_id, rank_id = info.rank_id,
            // The client checks whether this time, in seconds, lies in the current day.
            last_claim_daily = HasClaimedDaily(player) ? (int)(World.Clock.StartOfDay(player.Today) / 1000) : 0,
            Tasks = TaskProgress.Describe(player, info.Tasks),
        };
    }

    /// <summary>Gives the reward of a task, and growth points that depend on the task's position in its rank.</summary>
    [Call("grow.ClaimGrowTask", Feature = E_SYSTEM_TYPE.Road)]
    private List<HttpResultItem> ClaimTask(Player player, TaskRequest request)
    {
        var info = player.Part<GrowRoad>().info;
        var lines = TaskProgress.Claim(player, info.Tasks, request.tid);
        int position = info.Tasks.FindIndex(task => task.id == request.tid);
        int points = UsefulStuff.toCfgInt(Tables.growRewardCfg[info.rank_id].growScore, position, ':');
        lines.AddRange(player.Give(Player.ItemReward(E_ITEM_EASY.growScore, points)));
        // After the last rank there is no rank-up that would give its reward, so it is given here.
        bool isLastRank = NextRank(info) == 0;
        if (isLastRank && IsComplete(info)) lines.AddRange(GiveRankReward(player, info));
        return lines;
    }

    [Call("grow.ClaimGrowDaily", Feature = E_SYSTEM_TYPE.Road)]
    private List<HttpResultItem> ClaimDaily(Player player)
    {
        var info = player.Part<GrowRoad>().info;
        Refusal.If(HasClaimedDaily(player), "今天的奖励已经领取");
        info.last_claim_daily = player.Today;
        return player.Give(rewardItem.Plain(Tables.growRewardCfg[info.rank_id].everydayReward));
    }

    [Call("grow.UpgradeGrowRank", Feature = E_SYSTEM_TYPE.Road)]
    private List<HttpResultItem> RankUp(Player player)
    {
        var info = player.Part<GrowRoad>().info;
        Refusal.If(!IsComplete(info), "还有任务没有完成");
        int next = NextRank(info);
        Refusal.If(next == 0, "已经是最高阶");
        var lines = GiveRankReward(player, info);
        SetRank(player, next);
        return lines;
    }

    /// <summary>The account stores the day of the last claim; accounts from older versions store a time in seconds.</summary>
    private bool HasClaimedDaily(Player player) =>
        player.IsToday(World.Clock.DayOfStored(player.ReadOnly<GrowRoad>().info.last_claim_daily));

    private static bool IsComplete(HttpGrowRoadInfo info) => info.Tasks.TrueForAll(task => task.rewarded);

    /// <summary>0 after the last rank.</summary>
    private int NextRank(HttpGrowRoadInfo info) =>
        Tables.growRewardCfg.cfgData.Where(row => row.id > info.rank_id).Select(row => row.id).DefaultIfEmpty(0).Min();

    private List<HttpResultItem> GiveRankReward(Player player, HttpGrowRoadInfo info) =>
        player.Give(rewardItem.Plain(Tables.growRewardCfg[info.rank_id].lifetimeReward));

    /// <param name="tid">The task's id.</param>
    private sealed record TaskRequest(int tid);

    /// <summary>Puts the player on a rank, with its three tasks open.</summary>
    private void SetRank(Player player, int rank)
    {
        var info = player.Part<GrowRoad>().info;
        info.user_id = player.Uid;
        info.rank_id = rank;
        var taskIds = Tables.growRewardCfg[rank].growTask.Split(':', StringSplitOptions.RemoveEmptyEntries).Select(PubUtils.ToInt);
        info.Tasks = [.. taskIds.Select(id => new HttpTaskInfo { id = id, unlocked = true })];
    }
}

[Part("growRoad")]
public sealed class GrowRoad
{
    public HttpGrowRoadInfo info = new();
}
