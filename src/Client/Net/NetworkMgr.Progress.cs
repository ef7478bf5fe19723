namespace Toybox.Client;

/// <summary>State that the start of the game and many screens ask for: resonance, idle time, summons, beasts, welfare.</summary>
public sealed partial class NetworkMgr
{
    private static float Now => (float)GameClock.Current.RealTime;

    public async Task<bool> getSyncInfo()
    {
        m_syncInfo = await Fetch<HttpSyncInfo>("sync.GetSyncInfo");
        TrakMgr.inst.traceEvent("schoollv1", $"{m_syncInfo.sync_lv}");
        return true;
    }

    public async Task<bool> getSyncCell()
    {
        var cells = await Fetch<List<HttpSyncCell>>("sync.GetSyncCell");
        m_syncCells = [.. cells.OrderBy(cell => cell.pos)];
        m_unlockCellCount = cells.Count(cell => cell.lock_state > 0);
        m_syncHeroCount = cells.Count(cell => cell.lock_state > 0 && !string.IsNullOrEmpty(cell.sync_hero_id));
        return true;
    }

    public async Task<HttpSummonInfo> getSummonInfo(int sceneId)
    {
        var info = await Fetch<HttpSummonInfo>("lottery.PlayerStatus", new { sceneId });
        info.infoTime = Now;
        return m_httpSummonInfoDic[sceneId] = info;
    }

    public async Task<HttpAfkReward> CheckAfkList()
    {
        var status = await Fetch<HttpAfkReward>("hangon.CheckMyRewardList");
        status.receiveTime = Now;
        m_HttpAfkCheck = status;
        Send(E_HttpEvent.REFRESH_AFK);
        return status;
    }

    /// <summary>Seconds that the heroes have been idle by now.</summary>
    public int checkAfkTime() => Math.Min(m_HttpAfkCheck!.maxHangOnTime, m_HttpAfkCheck.duration + (int)(Now - m_HttpAfkCheck.receiveTime));

    /// <summary>Quick claims of today that still cost nothing.</summary>
    public int checkAfkFreeCount() => m_HttpAfkCheck!.quickWithdrawCostItemCount.Skip(m_HttpAfkCheck.quickWithdrawCount).Count(price => price == 0);

    public Task<bool> getBeastInfo() =>
        Load<List<HttpBeastInfo>>("beast.GetBeastInfo", "获取神兽信息失败:", "获取神兽信息成功", beasts => m_httpBeastInfo = beasts);

    public Task<bool> getGrowRoadInfo() =>
        Load<HttpGrowRoadInfo>("grow.GetGrowRoadInfo", "获取成长之路失败:", "获取成长之路成功", info => m_httpGrowRoadInfo = info, E_HttpEvent.REFRESH_GROWROAD);

    public Task<bool> getDailyGiftInfo() => Load<HttpDailyGiftInfo>("commonCheckin.MonthlyStatus", "获取签到信息失败:", "获取签到信息成功",
        info => m_httpDailyGiftInfo = Normal(info), E_HttpEvent.REFRESH_DAILY);

    public Task<bool> getNewbeeSevenInfo() => Load<HttpDailyGiftInfo>("commonCheckin.FreshPlayerStatus", "获取新手报到失败:", "获取新手报到成功",
        info => m_httpNewbeeSevenInfo = Normal(info), E_HttpEvent.REFRESH_NEWBEE);

    public Task<bool> getRentInfo() =>
        Load<List<HttpRentInfo>>("item.RentalStatus", "获取收租状态失败:", "获取收租状态成功", infos => m_httpRentInfos = infos, E_HttpEvent.REFRESH_RENT);

    /// <summary>A status that is stored and announced; false leaves the old one.</summary>
    private Task<bool> Load<T>(string rpcID, string failure, string success, Action<T> store, E_HttpEvent? announce = null) =>
        Change(rpcID, new { }, failure, success, reply =>
        {
            store(Read<T>(reply.data!.Value));
            if (announce is { } type) Send(type);
            return Task.CompletedTask;
        });

    /// <summary>A day that is neither claimed nor claimable is tomorrow: what counts is yesterday's claim.</summary>
    private static HttpDailyGiftInfo Normal(HttpDailyGiftInfo info)
    {
        if (info.couldCheckin || info.isChecked) return info;
        info.day--;
        info.taskId--;
        info.isChecked = true;
        return info;
    }
}
