namespace Toybox.Client;

/// <summary>Caches the arena's data from the server, and the current fight.</summary>
public sealed class NetworkIntegral : IStartService
{
    private const string InfoFailed = "获取积分赛信息失败:";

    /// <summary>Called when the player's own record or the opponents have changed.</summary>
    public readonly ActionHandler onRefresh = ActionHandler.Create();

    public readonly ActionHandler onRefreshTreasure = ActionHandler.Create();

    public ChallengePlayerInfo selfChallengeInfo = new();
    public List<ChallengePlayerInfo> challengeList = [];
    public List<FightRewardItem> fightReward = [];
    public List<IntegralFrightRecord> frightRecord = [];

    /// <summary>When the season ends, in server time.</summary>
    public long endTime;

    public List<ChallengePlayerInfo> rankListInfo = [];

    /// <summary>The number of likes that the player can still give today.</summary>
    public int likeCount;

    /// <summary>The opponent of the fight that is prepared, fought or shown.</summary>
    public ChallengePlayerInfo? challenged;

    /// <summary>The reply to the last report; null when the server didn't accept it.</summary>
    public ChallengeCallBack? challengeCallBack;

    /// <summary>True after the first visit to the arena's screen. From then on, tickets alone don't light the red dot.</summary>
    public bool isEnterView;

    private int reloads;

    public static NetworkIntegral inst => GameContext.Current.Get<NetworkIntegral>();

    public bool HasFreeChallenge => selfChallengeInfo.freeChallengeCount > 0;

    /// <summary>Whether new opponents are being loaded.</summary>
    public bool IsReloading => reloads > 0;

    public static bool HasTicket => NetworkMgr.inst.getItemCount(ArenaRules.Ticket) > 0;

    [RedDot(Dot.Arena, E_SYSTEM_TYPE.JJC)]
    public static bool IsChallengeRed() => inst.HasFreeChallenge || HasTicket && !inst.isEnterView;

    [RedDot(Dot.Arena, E_SYSTEM_TYPE.JJC)]
    public static bool IsTreasureRed() => inst.fightReward.Exists(static chest => chest is { valid: true, received: false });

    public Task Init() => Requests.KeepFresh(Reload);

    /// <summary>Reloads everything. Data that can't be loaded stays as it was.</summary>
    public async Task Reload()
    {
        bool isRead;
        reloads++;
        try
        {
            isRead = await OnGetIntegralInfo();
        }
        finally
        {
            reloads--;
        }
        NotifyScreens();
        if (isRead) await GameTask.WhenAll([OnFrightRecord(), OnRankList()]);
    }

    public Task<bool> OnGetIntegralInfo() => Requests.Refresh<AllIntegralInfo>("pointLeague.Info", null, info =>
        (endTime, selfChallengeInfo, challengeList, fightReward) = (info.endTime, info.playerInfo, info.challengeList, info.fightReward),
        failure: InfoFailed);

    public Task<bool> OnGetIntegralTreasure() =>
        Requests.Refresh<List<FightRewardItem>>("pointLeague.FightReward", null, chests => fightReward = chests);

    public Task<bool> OnGetPlayerInfo() => Requests.Refresh<ChallengePlayerInfo>("pointLeague.PlayerInfo", null,
        own => selfChallengeInfo = own, failure: "pointLeague.PlayerInfo 获取错误,code:{0},message:");

    /// <param name="wait">True when the player has requested it, so that he is told about a failure.</param>
    public Task<bool> OnGetChallengeList(bool wait = false) =>
        Requests.Refresh<List<ChallengePlayerInfo>>("pointLeague.ChallengeList", null, list => challengeList = list, wait, InfoFailed);

    public Task<FormationInfo?> OnEnemyFormation(string uuid) => Requests.ChangeAndGet<FormationInfo>("pointLeague.EnemyFormation", new EnemeyId(uuid));

    public Task<bool> OnFrightRecord() =>
        Requests.Refresh<List<IntegralFrightRecord>>("pointLeague.FightHistory", null, records => frightRecord = records, failure: InfoFailed);

    public Task<bool> OnRankList() =>
        Requests.Refresh<IntegralRankInfo>("pointLeague.RankList", null, ranks => (rankListInfo, likeCount) = (ranks.rankList, ranks.likeCountLeft));

    /// <summary>The player's new number of likes; -1 when the server refused.</summary>
    public async Task<int> OnLikePlayer(string uid)
    {
        if (await Requests.ChangeAndGet<IntegralLikeInfo>("pointLeague.LikePlayerInRank", new PlayerId(uid)) is not { } liked) return -1;
        likeCount = liked.likeCountLeft;
        return liked.likeCount;
    }

    /// <summary>Reports the fight against <see cref="challenged"/> and reads what has changed. Returns null when the server didn't accept the report.</summary>
    public async Task<ChallengeCallBack?> OnIntegralChallenge(bool isWin)
    {
        challengeCallBack = null;
        var report = new ChallengeInfo(challenged!.uid, isWin);
        if (await Requests.ChangeAndGet<ChallengeCallBack>("pointLeague.Fight", report, failure: "挑战接口code:{0},msg:") is not { } answer) return null;
        challengeCallBack = answer;
        var own = selfChallengeInfo;
        (own.point, own.rank) = (answer.newPoint, answer.newRank);
        (own.totalFightCount, own.freeChallengeCount) = (answer.totalFightCount, answer.freeChallengeCount);
        await GameTask.WhenAll([OnGetChallengeList(), OnGetIntegralTreasure(), OnGetPlayerInfo()]);
        NotifyScreens();
        return answer;
    }

    /// <summary>Opens the chest for this number of fights, and shows its rewards.</summary>
    public Task<bool> OnOpenTreasure(int frightCount) =>
        Requests.Change<ChallengeCallBack>("pointLeague.OpenRewardBox", new TreasureCount(frightCount), opened =>
        {
            fightReward.Find(chest => chest.totalFightCount == frightCount)?.received = true;
            NetworkScreens.Ins.ShowRewards(opened.rewards);
            onRefreshTreasure.Invoke();
            RedDots.Changed();
            return Task.CompletedTask;
        });

    private void NotifyScreens()
    {
        onRefresh.Invoke();
        RedDots.Changed();
    }

    private sealed record EnemeyId(string enemyUid);
    private sealed record PlayerId(string uid);
    private sealed record TreasureCount(int totalFightCount);
}
