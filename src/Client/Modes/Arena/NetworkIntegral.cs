namespace Toybox.Client;

/// <summary>
/// Caches the arena's data from the server, and the current fight. "Integral" (积分) means arena points; "fright" in names means "fight".
/// </summary>
public sealed class NetworkIntegral : IStartService
{
    /// <summary>The text for the log before the server's reason.</summary>
    private const string InfoFailed = "获取积分赛信息失败:";

    /// <summary>Called when the player's own record or the opponents have changed.</summary>
    public readonly ActionHandler onRefresh = ActionHandler.Create();

    /// <summary>Called when a chest has been opened.</summary>
    public readonly ActionHandler onRefreshTreasure = ActionHandler.Create();

    public ChallengePlayerInfo selfChallengeInfo = new();
    /// <summary>The opponents to choose from.</summary>
    public List<ChallengePlayerInfo> challengeList = [];
    /// <summary>The season's chests, by the number of fights.</summary>
    public List<FightRewardItem> fightReward = [];
    public List<IntegralFrightRecord> frightRecord = [];

    /// <summary>When the season ends, in milliseconds of server time.</summary>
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

    /// <summary>How many calls of <see cref="Reload"/> are waiting for new opponents.</summary>
    private int runningReloads;

    public static NetworkIntegral inst => GameContext.Current.Get<NetworkIntegral>();

    public bool HasFreeChallenge => selfChallengeInfo.freeChallengeCount > 0;

    /// <summary>Whether new opponents are being loaded.</summary>
    public bool IsReloading => runningReloads > 0;

    public static bool HasTicket => NetworkMgr.inst.getItemCount(ArenaRules.Ticket) > 0;

    [RedDot(Dot.Arena, E_SYSTEM_TYPE.JJC)]
    public static bool IsChallengeRed() => inst.HasFreeChallenge || HasTicket && !inst.isEnterView;

    [RedDot(Dot.Arena, E_SYSTEM_TYPE.JJC)]
    public static bool IsTreasureRed() => inst.fightReward.Exists(static chest => chest is { valid: true, received: false });

    public Task Init() => Requests.KeepFresh(Reload);

    /// <summary>Reloads everything. Data that can't be loaded stays as it was.</summary>
    public async Task Reload()
    {
        bool isLoaded;
        runningReloads++;
        try
        {
            isLoaded = await OnGetIntegralInfo();
        }
        finally
        {
            runningReloads--;
        }
        // Also after a failure: the arena's screen shows no opponents while they are loading.
        NotifyScreens();
        if (isLoaded) await GameTask.WhenAll([OnFrightRecord(), OnRankList()]);
    }

    public Task<bool> OnGetIntegralInfo() => Requests.Refresh<AllIntegralInfo>("pointLeague.Info", request: null, info =>
    {
        endTime = info.endTime;
        selfChallengeInfo = info.playerInfo;
        challengeList = info.challengeList;
        fightReward = info.fightReward;
    }, failure: InfoFailed);

    public Task<bool> OnGetIntegralTreasure() =>
        Requests.Refresh<List<FightRewardItem>>("pointLeague.FightReward", request: null, chests => fightReward = chests);

    // In log texts, Requests replaces "{0}" by the code of the server's reply.
    public Task<bool> OnGetPlayerInfo() => Requests.Refresh<ChallengePlayerInfo>("pointLeague.PlayerInfo", request: null,
        own => selfChallengeInfo = own, failure: "pointLeague.PlayerInfo 获取错误,code:{0},message:");

    /// <param name="wait">True when the player has requested new opponents, and must be told about a failure.</param>
    public Task<bool> OnGetChallengeList(bool wait = false) => Requests.Refresh<List<ChallengePlayerInfo>>("pointLeague.ChallengeList",
        request: null, opponents => challengeList = opponents, wait, InfoFailed);

    /// <summary>Reads an opponent's line-up. <c>ChangeAndGet</c>, because the player waits for it, and must be told about a failure.</summary>
    public Task<FormationInfo?> OnEnemyFormation(string uuid) => Requests.ChangeAndGet<FormationInfo>("pointLeague.EnemyFormation", new EnemeyId(uuid));

    public Task<bool> OnFrightRecord() => Requests.Refresh<List<IntegralFrightRecord>>("pointLeague.FightHistory", request: null,
        records => frightRecord = records, failure: InfoFailed);

    public Task<bool> OnRankList() => Requests.Refresh<IntegralRankInfo>("pointLeague.RankList", request: null, ranks =>
    {
        rankListInfo = ranks.rankList;
        likeCount = ranks.likeCountLeft;
    });

    /// <summary>Likes another player. Returns that player's new number of likes; -1 when the server refused.</summary>
    public async Task<int> OnLikePlayer(string uid)
    {
        if (await Requests.ChangeAndGet<IntegralLikeInfo>("pointLeague.LikePlayerInRank", new PlayerId(uid)) is not { } liked) return -1;
        likeCount = liked.likeCountLeft;
        return liked.likeCount;
    }

    /// <summary>
    /// Reports the fight against <see cref="challenged"/>, and loads what has changed. Returns null when the server didn't accept the report.
    /// </summary>
    public async Task<ChallengeCallBack?> OnIntegralChallenge(bool isWin)
    {
        challengeCallBack = null;
        var report = new ChallengeInfo(challenged!.uid, isWin);
        if (await Requests.ChangeAndGet<ChallengeCallBack>("pointLeague.Fight", report, failure: "挑战接口code:{0},msg:") is not { } answer) return null;
        challengeCallBack = answer;
        // The requests below also load this, but they may fail.
        var own = selfChallengeInfo;
        own.point = answer.newPoint;
        own.rank = answer.newRank;
        own.totalFightCount = answer.totalFightCount;
        own.freeChallengeCount = answer.freeChallengeCount;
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

    // The member names of these requests are part of the server's protocol.
    private sealed record EnemeyId(string enemyUid);
    private sealed record PlayerId(string uid);
    private sealed record TreasureCount(int totalFightCount);
}
