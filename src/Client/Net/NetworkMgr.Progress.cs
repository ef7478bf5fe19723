namespace Toybox.Client;

/// <summary>
/// State that is needed at game start and on many screens: the resonance (共鸣), the
/// idle rewards, the summons, the beasts, the growth road and the free daily gifts. The texts "失败" and "成功" are for the log.
/// </summary>
public sealed partial class NetworkMgr
{
    /// <summary>The game's real time in seconds.</summary>
    private static float Now => (float)GameClock.Current.RealTime;

    /// <summary>Reads the level of the resonance. Always returns true: a failure throws.</summary>
    public async Task<bool> getSyncInfo()
    {
        m_syncInfo = await Fetch<HttpSyncInfo>("sync.GetSyncInfo");
        TrakMgr.inst.traceEvent("schoollv1", $"{m_syncInfo.sync_lv}");
        return true;
    }

    /// <summary>Reads the slots for heroes in resonance. Always returns true: a failure throws.</summary>
    public async Task<bool> getSyncCell()
    {
        var cells = await Fetch<List<HttpSyncCell>>("sync.GetSyncCell");
        m_syncCells = [.. cells.OrderBy(cell => cell.pos)];
        m_unlockCellCount = cells.Count(cell => cell.lock_state > 0);
        m_syncHeroCount = cells.Count(cell => cell.lock_state > 0 && !string.IsNullOrEmpty(cell.sync_hero_id));
        return true;
    }

    /// <summary>Unlocks the next slot: 1 pays with diamonds, 2 with resonance stones.</summary>
    public Task<bool> unlockSyncCell(int costType) =>
        ChangeCell("sync.UnlockSyncCell", new { costType = Text(costType) }, "解锁共鸣位失败:", "解锁共鸣位成功",
            () => TrakMgr.inst.traceEvent("schooladdpos"));

    public Task<bool> setSyncCellHero(int pos, string heroUid) =>
        Change("sync.SetSyncCellHero", new { pos = Text(pos), heroUid }, "设置共鸣失败:", "设置共鸣成功", async _ =>
        {
            await GameTask.WhenAll(getSyncCell(), getRoleSingle(heroUid));
            Send(E_HttpEvent.REFRESH_SYNCCELL);
        });

    // The hero isn't read again here: the server's notification about him comes before the reply.
    public Task<bool> removeSyncCellHero(int pos) => ChangeCell("sync.RemoveSyncCellHero", new { pos = Text(pos) }, "移出共鸣失败:", "移出共鸣成功");

    public Task<bool> upgradeSyncLv() => Change("sync.UpgradeSyncLv", new { }, "共鸣升级失败:", "共鸣升级成功", async _ =>
    {
        // The first bought level also unlocks some slots.
        await GameTask.WhenAll(getSyncInfo(), getSyncCell(), getItemsSingle(E_ITEM_EASY.gold, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone));
        Send(E_HttpEvent.REFRESH_SYNCINFO);
        TrakMgr.inst.traceEvent("schoollv2", Text(m_syncInfo!.sync_lv));
    });

    private Task<bool> ChangeCell(string rpcID, object request, string failure, string success, Action? then = null) =>
        Change(rpcID, request, failure, success, async _ =>
        {
            await getSyncCell();
            Send(E_HttpEvent.REFRESH_SYNCCELL);
            then?.Invoke();
        });

    /// <param name="sceneId">One of the <see cref="SummonPools"/>.</param>
    public async Task<HttpSummonInfo> getSummonInfo(int sceneId)
    {
        var info = await Fetch<HttpSummonInfo>("lottery.PlayerStatus", new { sceneId });
        info.infoTime = Now;
        return m_httpSummonInfoDic[sceneId] = info;
    }

    /// <summary>Reads the pools that can have a free summon.</summary>
    public Task GetSummonInfos() =>
        GameTask.WhenAll(getSummonInfo(SummonPools.Normal), getSummonInfo(SummonPools.High), getSummonInfo(SummonPools.Friend));

    /// <summary>The results of a summon; null when the server refused.</summary>
    public async Task<List<HttpResultItem>?> getSummonResult(int sceneId, int count)
    {
        var results = await ChangeAndGet<List<HttpResultItem>>("lottery.start", new { sceneId, count });
        if (results == null) return null;
        m_HttpResultItems = results;
        TrakMgr.inst.traceEvent("callhero" + sceneId);
        return results;
    }

    /// <summary>Reads the idle rewards that are waiting, without claiming them.</summary>
    public async Task<HttpAfkReward> CheckAfkList()
    {
        var status = await Fetch<HttpAfkReward>("hangon.CheckMyRewardList");
        status.receiveTime = Now;
        m_HttpAfkCheck = status;
        Send(E_HttpEvent.REFRESH_AFK);
        return status;
    }

    /// <summary>Reads the idle time again after a claim or a victory. When that fails, the caches stay unchanged.</summary>
    public Task RefreshAfk() => IgnoreLostConnection(CheckAfkList);

    /// <summary>Claims the collected idle rewards. Returns null when the server refused.</summary>
    public async Task<HttpAfkReward?> ClaimAfkReward()
    {
        var reward = await ChangeAndGet<HttpAfkReward>("hangon.WithdrawReward");
        if (reward == null) return null;
        reward.receiveTime = Now;
        TrakMgr.inst.traceEvent("reward_nomarl");
        return m_HttpAfkReward = reward;
    }

    /// <summary>Claims the idle rewards of two hours at once. Returns null when the server refused.</summary>
    public async Task<HttpQuickReward?> ClaimQuickReward()
    {
        var reward = await ChangeAndGet<HttpQuickReward>("hangon.QuickWithdrawReward");
        if (reward == null) return null;
        TrakMgr.inst.traceEvent("reward_quick");
        return m_HttpQuickReward = reward;
    }

    /// <summary>For how many seconds the heroes have collected idle rewards.</summary>
    public int checkAfkTime()
    {
        var afk = m_HttpAfkCheck!;
        return Math.Min(afk.maxHangOnTime, afk.duration + (int)(Now - afk.receiveTime));
    }

    /// <summary>How many free quick claims are left today.</summary>
    public int checkAfkFreeCount()
    {
        // The server sends the price of each quick claim of a day.
        var remainingPrices = m_HttpAfkCheck!.quickWithdrawCostItemCount.Skip(m_HttpAfkCheck.quickWithdrawCount);
        return remainingPrices.Count(static price => price == 0);
    }

    public Task<bool> getBeastInfo() =>
        Load<List<HttpBeastInfo>>("beast.GetBeastInfo", "获取神兽信息失败:", "获取神兽信息成功",
            beasts => m_httpBeastInfo = beasts, E_HttpEvent.REFRESH_BEASTINFO);

    // "bid" is the beast's id, "tid" the id of the task that is claimed.

    public Task<bool> ClaimBeast(int bid, int tid) => ChangeBeast("beast.ClaimBeast", new { bid = Text(bid), tid = Text(tid) }, "领取神兽奖励");
    public Task<bool> UpgradeBeast(int bid) => ChangeBeast("beast.UpgradeBeast", new { bid = Text(bid) }, "升级神兽");
    public Task<bool> UnlockBeast(int bid) => ChangeBeast("beast.UnlockBeast", new { bid = Text(bid) }, "解锁神兽");

    /// <param name="action">The name of the change, for the log.</param>
    private Task<bool> ChangeBeast(string rpcID, object request, string action) =>
        Change(rpcID, request, action + "失败:", action + "成功", async reply =>
        {
            // Only a claim has rewards.
            if (reply.data is { ValueKind: System.Text.Json.JsonValueKind.Array } rewards) Screens.ShowRewards(Read<List<HttpResultItem>>(rewards));
            await getBeastInfo();
        });

    public Task<bool> getGrowRoadInfo() =>
        Load<HttpGrowRoadInfo>("grow.GetGrowRoadInfo", "获取成长之路失败:", "获取成长之路成功",
            info => m_httpGrowRoadInfo = info, E_HttpEvent.REFRESH_GROWROAD);

    public Task<bool> getDailyGiftInfo() => Load<HttpDailyGiftInfo>("commonCheckin.MonthlyStatus", "获取签到信息失败:", "获取签到信息成功",
        info => m_httpDailyGiftInfo = ShownDay(info), E_HttpEvent.REFRESH_DAILY);

    public Task<bool> getNewbeeSevenInfo() => Load<HttpDailyGiftInfo>("commonCheckin.FreshPlayerStatus", "获取新手报到失败:", "获取新手报到成功",
        info => m_httpNewbeeSevenInfo = ShownDay(info), E_HttpEvent.REFRESH_NEWBEE);

    public Task<bool> getRentInfo() =>
        Load<List<HttpRentInfo>>("item.RentalStatus", "获取收租状态失败:", "获取收租状态成功",
            infos => m_httpRentInfos = infos, E_HttpEvent.REFRESH_RENT);

    /// <summary>Loads and stores a state, and sends an event about it. Returns false on failure, and keeps the old state.</summary>
    private static Task<bool> Load<T>(string rpcID, string failure, string success, Action<T> store, E_HttpEvent? changeEvent = null) =>
        Requests.Refresh<T>(rpcID, request: null, state =>
        {
            Log.Info(success);
            store(state);
            if (changeEvent != null) Send(changeEvent.Value);
        }, wait: true, failure);

    /// <summary>
    /// After a claim, the server sends the next day, which is neither claimed nor
    /// claimable yet. The screens show the previous day instead, as claimed.
    /// </summary>
    private static HttpDailyGiftInfo ShownDay(HttpDailyGiftInfo info)
    {
        if (info.couldCheckin || info.isChecked) return info;
        info.day--;
        info.taskId--;
        info.isChecked = true;
        return info;
    }
}
