using System.Globalization;

namespace Toybox.Server;

/// <summary>The arena: players win points in fights against the line-ups of others. A season lasts a week, but the points are kept.</summary>
public sealed partial class Arena : Module
{
    /// <summary>The keys of arena points and of likes in <see cref="Card.scores"/>.</summary>
    public const int Board = 100, LikesBoard = 101;

    public const int FirstPoints = 1000;

    private const int FreePerDay = 5, LikesPerDay = 5, Listed = 50;

    /// <summary>How far an inhabitant's points can be from the stored ones. It changes every day, as if he had fought others.</summary>
    private const int Drift = 30;

    public override void NewAccount(Player player) => player.Part<Card>().scores[Board] = FirstPoints;

    public override void NewDay(Player player)
    {
        if (player.ReadOnly<Card>().invented) return;
        var state = player.Part<ArenaState>();
        (state.free, state.likes, state.today, state.liked) = (FreePerDay, LikesPerDay, 0, []);
        SendPrizes(player);
    }

    public override void NewWeek(Player player)
    {
        var state = player.Part<ArenaState>();
        var earned = Boxes().Where(chest => state.fights >= chest.Fights && !state.opened.Contains(chest.Fights))
            .SelectMany(chest => player.Draw(chest.Box)).ToList();
        if (earned.Count > 0) player.SendMail("竞技场宝箱", "赛季结束了，你还有宝箱没有打开。里面的奖励都在这里，请收下！", earned);
        (state.fights, state.opened) = (0, []);
    }

    [Call("pointLeague.Info")]
    private AllIntegralInfo Info(Player player)
    {
        ApplyPendingResults(player);
        SimulateDueRaid(player);
        return new()
        {
            id = player.ThisWeek.ToString(CultureInfo.InvariantCulture), name = $"第{player.ThisWeek % 52 + 1}赛季", endTime = player.WeekEnd,
            playerInfo = Own(player), challengeList = Challengers(player), fightReward = Chests(player),
        };
    }

    [Call("pointLeague.PlayerInfo")]
    private ChallengePlayerInfo Own(Player player)
    {
        var state = player.ReadOnly<ArenaState>();
        var card = player.ReadOnly<Card>();
        var info = Row(player, card, PlaceIn(Ranked(player), card));
        // Opponents are compared with the player's five best heroes, not with the defence line-up.
        info.CE = card.CE;
        (info.todayFightCount, info.totalFightCount, info.freeChallengeCount) = (state.today, state.fights, state.free);
        return info;
    }

    [Call("pointLeague.FightHistory")]
    private List<IntegralFrightRecord> History(Player player) => player.ReadOnly<ArenaState>().history;

    [Call("pointLeague.RankList")]
    private IntegralRankInfo Ranking(Player player) => new()
    {
        likeCountLeft = player.ReadOnly<ArenaState>().likes,
        rankList = [.. Ranked(player).Take(Listed).Select((card, at) => Row(player, card, at + 1))],
    };

    [Call("pointLeague.LikePlayerInRank", Feature = E_SYSTEM_TYPE.JJC)]
    private IntegralLikeInfo Like(Player player, PlayerId request)
    {
        Refusal.If(request.uid == player.Uid, "不能给自己点赞");
        var card = Opponent(request.uid);
        var state = player.Part<ArenaState>();
        Refusal.If(!state.liked.Add(request.uid), "今天已经给他点过赞了");
        Refusal.If(state.likes <= 0, "今天的点赞次数已经用完");
        state.likes--;
        QueueResult(player, request.uid, static news => news.likes++);
        return new() { likeCount = LikesOf(card) + 1, likeCountLeft = state.likes };
    }

    [Call("pointLeague.FightReward")]
    private List<FightRewardItem> Chests(Player player)
    {
        var state = player.ReadOnly<ArenaState>();
        return [.. Boxes().Select(chest => new FightRewardItem
        {
            totalFightCount = chest.Fights, valid = state.fights >= chest.Fights, received = state.opened.Contains(chest.Fights),
            rewards = [.. player.Draw(chest.Box).Select(player.ToResultItem)],
        })];
    }

    [Call("pointLeague.OpenRewardBox", Feature = E_SYSTEM_TYPE.JJC)]
    private ChallengeCallBack OpenChest(Player player, TreasureCount request)
    {
        var state = player.Part<ArenaState>();
        var (fights, box) = Boxes().FirstOrDefault(chest => chest.Fights == request.totalFightCount);
        Refusal.If(box == 0, "没有这个宝箱");
        Refusal.If(state.fights < fights, "挑战次数还不够");
        Refusal.If(!state.opened.Add(fights), "这个宝箱已经打开了");
        return new() { success = true, totalFightCount = state.fights, freeChallengeCount = state.free, rewards = player.Open(box) };
    }

    private IEnumerable<(int Fights, int Box)> Boxes() => Tables.Numbers(E_GLOBALPAR.竞技场赛季场次).Zip(Tables.Numbers(E_GLOBALPAR.竞技场赛季宝箱));

    private bool IsInArena(Card card) => card.invented || Tables.CheckSystemOpen((int)E_SYSTEM_TYPE.JJC, card.stage);

    private Card Opponent(string uid) =>
        World.People.GetValueOrDefault(uid) is { } card && IsInArena(card) ? card : throw new Refusal("没有找到这个对手");

    /// <summary>All players in the arena, the best first. The player's own card is the current one of this call.</summary>
    private List<Card> Ranked(Player player) =>
        Ranked(World.People.Values.Where(card => card.id != player.Id && IsInArena(card)).Append(player.ReadOnly<Card>()), World.Clock.Today);

    private static List<Card> Ranked(IEnumerable<Card> cards, int day) =>
        [.. cards.OrderByDescending(card => PointsOf(card, day)).ThenBy(card => card.id)];

    private static int PlaceIn(List<Card> ranked, Card card) => ranked.FindIndex(other => other.id == card.id) + 1;

    private int PointsOf(Card card) => PointsOf(card, World.Clock.Today);

    private static int PointsOf(Card card, int day)
    {
        long points = card.scores.GetValueOrDefault(Board, FirstPoints);
        if (card.invented) points += new Dice((ulong)card.id * 1_000_003 + (ulong)day).Range(-Drift, Drift + 1);
        return (int)Math.Max(0, points);
    }

    private static int LikesOf(Card card) => (int)card.scores.GetValueOrDefault(LikesBoard);

    private static int DefenceOf(Card card) => card.defence > 0 ? card.defence : card.CE;

    private ChallengePlayerInfo Row(Player player, Card card, int place)
    {
        string uid = card.Uid();
        return new()
        {
            uid = uid, username = uid, displayName = card.name, avatarUrl = card.avatar.ToString(CultureInfo.InvariantCulture), level = card.level,
            CE = DefenceOf(card), point = PointsOf(card), rank = place,
            likeCount = LikesOf(card), likedByMe = player.ReadOnly<ArenaState>().liked.Contains(uid),
        };
    }

    private sealed record PlayerId(string uid);

    private sealed record TreasureCount(int totalFightCount);
}

[Part("arena")]
public sealed class ArenaState
{
    public int fights, today, free, likes;
    public HashSet<int> opened = [];
    public HashSet<string> liked = [];

    /// <summary>The newest first, each from this player's point of view.</summary>
    public List<IntegralFrightRecord> history = [];

    /// <summary>The player has fought, and the prize for that day or season hasn't been sent yet.</summary>
    public bool awaitsDayPrize, awaitsSeasonPrize;

    /// <summary>When an inhabitant attacks next; 0 before the player's first fight.</summary>
    [StoredTime] public long nextRaid;
}
