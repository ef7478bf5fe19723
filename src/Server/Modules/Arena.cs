using System.Globalization;

namespace Toybox.Server;

/// <summary>
/// The arena (竞技场, "JJC"): players win points in fights against the line-ups of others. A season lasts a week, but the points are kept. Most
/// opponents are inhabitants, players whom the server has invented.
/// </summary>
public sealed partial class Arena : Module
{
    /// <summary>The keys of arena points and of likes in <see cref="Card.scores"/>.</summary>
    public const int PointsBoard = 100, LikesBoard = 101;

    /// <summary>The points of a player who hasn't fought yet.</summary>
    public const int FirstPoints = 1000;

    private const int FreeFightsPerDay = 5, LikesPerDay = 5, RowsShown = 50;

    /// <summary>
    /// An inhabitant's points are shown up to this much above or below the stored ones, differently every day, as if he had fought others.
    /// </summary>
    private const int MaxDrift = 30;

    public override void NewAccount(Player player) => player.Part<Card>().scores[PointsBoard] = FirstPoints;

    public override void NewDay(Player player)
    {
        // Inhabitants fight only in other players' calls, so they have no fights to count and get no prizes.
        if (player.ReadOnly<Card>().IsInhabitant()) return;
        var state = player.Part<ArenaState>();
        (state.free, state.likes, state.today, state.liked) = (FreeFightsPerDay, LikesPerDay, 0, []);
        SendPrizes(player);
    }

    public override void NewWeek(Player player)
    {
        var state = player.Part<ArenaState>();
        var unopened = Chests().Where(chest => state.fights >= chest.Fights && !state.opened.Contains(chest.Fights));
        var rewards = unopened.SelectMany(chest => player.Draw(chest.Box)).ToList();
        if (rewards.Count > 0) player.SendMail("竞技场宝箱", "赛季结束了，你还有宝箱没有打开。里面的奖励都在这里，请收下！", rewards);
        (state.fights, state.opened) = (0, []);
    }

    [Call("pointLeague.Info")]
    private AllIntegralInfo Info(Player player)
    {
        // Results of other players' fights are normally applied right after those, unless that has failed.
        ApplyPendingResults(player);
        SimulateDueRaid(player);
        // The season's name has a small number, which begins again after a year.
        int season = player.ThisWeek % 52 + 1;
        return new()
        {
            id = player.ThisWeek.ToString(CultureInfo.InvariantCulture), name = $"第{season}赛季", endTime = player.WeekEnd,
            playerInfo = OwnRow(player), challengeList = OfferOpponents(player), fightReward = DescribeChests(player),
        };
    }

    [Call("pointLeague.PlayerInfo")]
    private ChallengePlayerInfo OwnRow(Player player)
    {
        var state = player.ReadOnly<ArenaState>();
        var card = player.ReadOnly<Card>();
        var row = RowOf(card, PlaceIn(CardsByPoints(player), card), reader: player);
        // The screen compares this with the power of opponents, so it is that of the player's five best heroes, not of his defence line-up.
        row.CE = card.CE;
        (row.todayFightCount, row.totalFightCount, row.freeChallengeCount) = (state.today, state.fights, state.free);
        return row;
    }

    [Call("pointLeague.FightHistory")]
    private List<IntegralFrightRecord> History(Player player) => player.ReadOnly<ArenaState>().history;

    [Call("pointLeague.RankList")]
    private IntegralRankInfo Ranking(Player player) => new()
    {
        likeCountLeft = player.ReadOnly<ArenaState>().likes,
        rankList = [.. CardsByPoints(player).Take(RowsShown).Select((card, index) => RowOf(card, place: index + 1, reader: player))],
    };

    [Call("pointLeague.LikePlayerInRank", Feature = E_SYSTEM_TYPE.JJC)]
    private IntegralLikeInfo Like(Player player, LikeRequest request)
    {
        Refusal.If(request.uid == player.Uid, "不能给自己点赞");
        var card = Opponent(request.uid);
        var state = player.Part<ArenaState>();
        // A refusal further down undoes this.
        Refusal.If(!state.liked.Add(request.uid), "今天已经给他点过赞了");
        Refusal.If(state.likes <= 0, "今天的点赞次数已经用完");
        state.likes--;
        QueueResult(player, request.uid, static pending => pending.likes++);
        // The other player's card gets this like only after the call.
        return new() { likeCount = LikesOf(card) + 1, likeCountLeft = state.likes };
    }

    [Call("pointLeague.FightReward")]
    private List<FightRewardItem> DescribeChests(Player player)
    {
        var state = player.ReadOnly<ArenaState>();
        return [.. Chests().Select(chest => new FightRewardItem
        {
            totalFightCount = chest.Fights, valid = state.fights >= chest.Fights, received = state.opened.Contains(chest.Fights),
            rewards = [.. player.Draw(chest.Box).Select(player.ToResultItem)],
        })];
    }

    [Call("pointLeague.OpenRewardBox", Feature = E_SYSTEM_TYPE.JJC)]
    private ChallengeCallBack OpenChest(Player player, ChestRequest request)
    {
        var state = player.Part<ArenaState>();
        var (fights, box) = Chests().FirstOrDefault(chest => chest.Fights == request.totalFightCount);
        // Both numbers are 0 when no chest was found.
        Refusal.If(box == 0, "没有这个宝箱");
        Refusal.If(state.fights < fights, "挑战次数还不够");
        Refusal.If(!state.opened.Add(fights), "这个宝箱已经打开了");
        return new() { success = true, totalFightCount = state.fights, freeChallengeCount = state.free, rewards = player.Open(box) };
    }

    /// <summary>The chests of a season: how many fights each one needs, and the reward box in it.</summary>
    private IEnumerable<(int Fights, int Box)> Chests() => Tables.Numbers(E_GLOBALPAR.竞技场赛季场次).Zip(Tables.Numbers(E_GLOBALPAR.竞技场赛季宝箱));

    /// <summary>Real players appear in the arena once they have unlocked it.</summary>
    private bool IsInArena(Card card) => card.IsInhabitant() || Tables.CheckSystemOpen((int)E_SYSTEM_TYPE.JJC, card.stage);

    private Card Opponent(string uid) =>
        World.People.GetValueOrDefault(uid) is { } card && IsInArena(card) ? card : throw new Refusal("没有找到这个对手");

    /// <summary>All players in the arena, the best first. The player's own card is the current one of this call.</summary>
    private List<Card> CardsByPoints(Player player)
    {
        var others = World.People.Values.Where(card => card.id != player.Id && IsInArena(card));
        return CardsByPoints(others.Append(player.ReadOnly<Card>()), World.Clock.Today);
    }

    private static List<Card> CardsByPoints(IEnumerable<Card> cards, int day) =>
        [.. cards.OrderByDescending(card => PointsOf(card, day)).ThenBy(card => card.id)];

    /// <summary>The card's place in the list, counted from 1.</summary>
    private static int PlaceIn(List<Card> cardsByPoints, Card card) => cardsByPoints.FindIndex(other => other.id == card.id) + 1;

    private static int PointsOf(Card card, int day)
    {
        long points = card.scores.GetValueOrDefault(PointsBoard, FirstPoints);
        if (card.IsInhabitant())
        {
            // The seed makes the drift the same whenever it is asked for on that day.
            ulong seed = (ulong)card.id * 1_000_003 + (ulong)day;
            points += new Dice(seed).Range(-MaxDrift, MaxDrift + 1);
        }
        return (int)Math.Max(0, points);
    }

    private static int LikesOf(Card card) => (int)card.scores.GetValueOrDefault(LikesBoard);

    /// <summary>The combat power of the defence line-up. Cards from older versions don't have it.</summary>
    private static int DefenceOf(Card card) => card.defence > 0 ? card.defence : card.CE;

    /// <summary>A player in the arena's lists, as the reader's client shows him.</summary>
    private ChallengePlayerInfo RowOf(Card card, int place, Player reader)
    {
        string uid = card.Uid();
        return new()
        {
            uid = uid, username = uid, displayName = card.name, avatarUrl = card.avatar.ToString(CultureInfo.InvariantCulture), level = card.level,
            CE = DefenceOf(card), point = PointsOf(card, World.Clock.Today), rank = place,
            likeCount = LikesOf(card), likedByMe = reader.ReadOnly<ArenaState>().liked.Contains(uid),
        };
    }

    private sealed record LikeRequest(string uid);

    /// <param name="totalFightCount">The number of fights that the chest needs. It tells the chests apart.</param>
    private sealed record ChestRequest(int totalFightCount);
}

[Part("arena")]
public sealed class ArenaState
{
    /// <summary>The player's fights in this season, and today.</summary>
    public int fights, today;

    /// <summary>The free fights and the likes that are left today.</summary>
    public int free, likes;

    /// <summary>The chests that were opened in this season, by the number of fights that they need.</summary>
    public HashSet<int> opened = [];

    /// <summary>The players whom he has liked today, by user id.</summary>
    public HashSet<string> liked = [];

    /// <summary>The newest first, each from this player's point of view.</summary>
    public List<IntegralFrightRecord> history = [];

    /// <summary>The player has fought, and the prize for that day or season hasn't been sent yet.</summary>
    public bool awaitsDayPrize, awaitsSeasonPrize;

    /// <summary>When an inhabitant attacks next; 0 before the player's first fight.</summary>
    [StoredTime] public long nextRaid;
}
