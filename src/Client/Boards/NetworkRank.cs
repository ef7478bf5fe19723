namespace Toybox.Client;

/// <summary>Caches the leaderboards. The server pushes no changes: a screen requests them when it opens, and redraws when they arrive.</summary>
public sealed class NetworkRank : IStartService
{
    /// <summary>The leader of each board, by the board's id.</summary>
    public readonly Dictionary<int, RankTypeInfo> rankTypeInfos = [];
    /// <summary>The rows of each board, by the board's id.</summary>
    public readonly Dictionary<int, RankInfos> rankInfos = [];

    /// <summary>Called when the leaders of the boards have arrived.</summary>
    public readonly ActionHandler onRefreshRankNode = new();

    /// <summary>Called with the id of the board whose rows have arrived.</summary>
    public readonly ActionHandler<int> OnRefreshRankInfoNode = new();

    public static NetworkRank inst => GameContext.Current.Get<NetworkRank>();

    public async Task Init()
    {
        rankInfos.Clear();
        rankTypeInfos.Clear();
        // The boards of the phantom and of the races, because the races show their standings outside the board's own screen
        // too. The other boards are read when their screen opens.
        for (int board = Board.FirstPhantom; board <= Board.StageRace; board++)
            await NetworkMgr.inst.ThrowIfUnanswered(() => LeaderboardById(board));
    }

    public RankTypeInfo? GetRankInfo(int id) => rankTypeInfos.GetValueOrDefault(id);

    // In the texts for the log, Requests replaces {0} by the reply's code.

    public Task AllLeaderboard() => Requests.Refresh<List<RankTypeInfo>>("leaderboard.AllLeaderboard", request: null, leaders =>
    {
        foreach (var leader in leaders) rankTypeInfos[leader.id] = leader;
        onRefreshRankNode.Invoke();
    }, failure: "获取怕排行榜列表错误,code:{0},msg:");

    public Task LeaderboardById(int rankId) => Requests.Refresh<RankInfos>("leaderboard.LeaderboardById", new RankId(rankId), board =>
    {
        rankInfos[rankId] = board;
        OnRefreshRankInfoNode.Invoke(rankId);
    }, failure: "获取指定排行榜列表错误,code:{0},msg:");

    /// <summary>Likes a player on a board. Updates the cached row in place, without notifying any screen.</summary>
    public async Task<bool> DoLike(int rankId, string uId)
    {
        var liked = await Requests.ChangeAndGet<RankPlayerInfo>("leaderboard.Like", new RankId(rankId, uId),
            wait: false, "排行榜玩家点赞错误,code:{0},msg:");
        if (liked == null) return false;
        if (rankInfos.GetValueOrDefault(rankId)?.rankInfo.Find(row => row.uid == uId) is { } cached)
            (cached.likeCount, cached.likedByMe) = (liked.likeCount, liked.likedByMe);
        return true;
    }

    /// <summary>The data of a request: a board, and for a like the player on it.</summary>
    private sealed record RankId(int leaderboardId, string? uid = null);
}
