using System.Globalization;

namespace Toybox.Server;

/// <summary>The arena: a season a week, points for fights against the line-ups of others.</summary>
public sealed class Arena : Module
{
    /// <summary>The board of arena points on the cards.</summary>
    public const int Board = 100;

    public const int FirstPoints = 1000;

    private const int FreePerDay = 5, LikesPerDay = 5, Opponents = 5, Listed = 50;

    public override void NewAccount(Player player) => player.Part<Card>().scores[Board] = FirstPoints;

    public override void NewDay(Player player)
    {
        var state = player.Part<ArenaState>();
        (state.free, state.likes, state.today, state.liked) = (FreePerDay, LikesPerDay, 0, []);
    }

    public override void NewWeek(Player player)
    {
        var state = player.Part<ArenaState>();
        (state.fights, state.opened) = (0, []);
    }

    [Call("pointLeague.Info")]
    private AllIntegralInfo Info(Player player) => new()
    {
        id = World.Clock.ThisWeek.ToString(CultureInfo.InvariantCulture), name = $"第{World.Clock.ThisWeek % 52 + 1}赛季", endTime = World.Clock.NextWeek,
        playerInfo = Own(player), challengeList = Challengers(player), fightReward = Rewards(player),
    };

    [Call("pointLeague.PlayerInfo")]
    private ChallengePlayerInfo Own(Player player)
    {
        var state = player.Look<ArenaState>();
        var info = Row(player, World.People[player.Uid], Ranked().FindIndex(card => card.id == player.Id) + 1);
        (info.todayFightCount, info.totalFightCount, info.freeChallengeCount) = (state.today, state.fights, state.free);
        return info;
    }

    /// <summary>Opponents of about the player's points, each time others.</summary>
    [Call("pointLeague.ChallengeList")]
    private List<ChallengePlayerInfo> Challengers(Player player)
    {
        var ranked = Ranked();
        int own = ranked.FindIndex(card => card.id == player.Id);
        var near = ranked.Select((card, at) => (card, at)).Where(one => one.at != own).OrderBy(one => Math.Abs(one.at - own)).Take(Opponents * 4).ToList();
        return [.. PubUtils.DisTurb(near).Take(Opponents).OrderBy(one => one.at).Select(one => Row(player, one.card, one.at + 1))];
    }

    [Call("pointLeague.FightHistory")]
    private List<IntegralFrightRecord> History(Player player) => player.Look<ArenaState>().history;

    [Call("pointLeague.RankList")]
    private IntegralRankInfo Ranking(Player player) => new()
    {
        likeCountLeft = player.Look<ArenaState>().likes,
        rankList = [.. Ranked().Take(Listed).Select((card, at) => Row(player, card, at + 1))],
    };

    [Call("pointLeague.FightReward")]
    private List<FightRewardItem> Rewards(Player player)
    {
        var state = player.Look<ArenaState>();
        return [.. Tables.Numbers(E_GLOBALPAR.竞技场赛季场次).Zip(Tables.Numbers(E_GLOBALPAR.竞技场赛季宝箱), (fights, box) => new FightRewardItem
        {
            totalFightCount = fights, valid = state.fights >= fights, received = state.opened.Contains(fights),
            rewards = [.. player.Draw(box).Select(player.Line)],
        })];
    }

    private List<Card> Ranked() => [.. World.People.Values.OrderByDescending(card => card.scores.GetValueOrDefault(Board)).ThenBy(card => card.id)];

    private static ChallengePlayerInfo Row(Player player, Card card, int place)
    {
        string uid = card.id.ToString(CultureInfo.InvariantCulture);
        return new()
        {
            uid = uid, username = uid, displayName = card.name, avatarUrl = card.avatar.ToString(CultureInfo.InvariantCulture), level = card.level,
            CE = card.CE, point = (int)card.scores.GetValueOrDefault(Board), rank = place, likedByMe = player.Look<ArenaState>().liked.Contains(uid),
        };
    }
}

[Part("arena")]
public sealed class ArenaState
{
    public int fights, today, free, likes;
    public HashSet<int> opened = [];
    public HashSet<string> liked = [];
    public List<IntegralFrightRecord> history = [];
}
