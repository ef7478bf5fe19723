using System.Globalization;

namespace Toybox.Server;

/// <summary>
/// The leaderboards, which <see cref="Board"/> lists, and the likes that players give to their rows. The boards of the two races come from
/// <see cref="Races"/>.
/// </summary>
public sealed class Leaderboards : Module
{
    private const int RowsShown = 50;

    private Shared<Likes> likes = null!;

    /// <summary>The progress in a phantom realm as one number that can be compared: the stage's id, then two digits for the wave.</summary>
    public static long PhantomScore(int stageId, int wave) => stageId * 100L + wave;

    private static (int StageId, int Wave) StageAndWave(int phantomScore) => Math.DivRem(phantomScore, 100);

    public override Task Started()
    {
        likes = new(World, "likes");
        return Task.CompletedTask;
    }

    /// <summary>The first row of each board up to those of the camps. The client reads the boards of the phantom realms and races as a whole.</summary>
    [Call("leaderboard.AllLeaderboard")]
    private List<RankTypeInfo> All(Player player)
    {
        List<RankTypeInfo> boards = [];
        for (int board = Board.Power; board <= Board.LastCamp; board++)
        {
            var leader = World.People.Values.MinBy(card => SortKey(board, card));
            if (leader != null && Score(board, leader) > 0)
                boards.Add(new() { id = board, name = Board.NameOf(board), topPlayer = RowOf(board, leader, place: 1) });
        }
        return boards;
    }

    [Call("leaderboard.LeaderboardById")]
    private RankInfos OneBoard(Player player, BoardRequest request)
    {
        int board = request.leaderboardId;
        Refusal.If(board is < Board.Power or > Board.StageRace, "没有这个排行榜");
        if (board is Board.SummonRace or Board.StageRace) return Races.Page(player, board);

        var page = new RankInfos { rankInfo = [.. TopRows(board)] };
        page.playerInfo = page.rankInfo.Find(row => row.uid == player.Uid) ?? OwnRow(board, World.People[player.Uid]);
        var allLikes = likes.Read();
        foreach (var row in page.rankInfo.Append(page.playerInfo)) allLikes.WriteTo(row, board, reader: player);
        return page;
    }

    [Call("leaderboard.Like")]
    private RankPlayerInfo Like(Player player, LikeRequest request)
    {
        int board = request.leaderboardId;
        Refusal.If(board is < Board.Power or > Board.LastPhantom, "没有这个排行榜");
        player.RequireOpen(E_SYSTEM_TYPE.Rank);
        var row = TopRows(board).FirstOrDefault(row => row.uid == request.uid) ?? throw new Refusal("这位玩家不在榜上");
        return likes.Change(player, allLikes =>
        {
            bool isFirstLike = allLikes.FansOf(board, row.uid).Add(player.Id);
            Refusal.If(!isFirstLike, "已经点过赞了");
            allLikes.WriteTo(row, board, reader: player);
            return row;
        });
    }

    /// <summary>A player's row on a board.</summary>
    /// <param name="place">0 when the player isn't on the board. Then his row has no uid.</param>
    internal static RankPlayerInfo RowOf(Card card, int place, long score)
    {
        string uid = card.Uid();
        return new()
        {
            uid = place > 0 ? uid : "",
            username = uid,
            displayName = card.name,
            avatarUrl = card.avatar.ToString(CultureInfo.InvariantCulture),
            level = card.level,
            CE = card.CE,
            rank = place,
            score = (int)score,
        };
    }

    private IEnumerable<RankPlayerInfo> TopRows(int board)
    {
        // OrderBy with Take finds the first players without sorting all of them.
        var best = World.People.Values.Where(card => Score(board, card) > 0).OrderBy(card => SortKey(board, card)).Take(RowsShown);
        return best.Select((card, index) => RowOf(board, card, place: index + 1));
    }

    /// <summary>The row of a player who isn't among the first.</summary>
    private RankPlayerInfo OwnRow(int board, Card card)
    {
        if (Score(board, card) <= 0) return RowOf(board, card, place: 0);
        var key = SortKey(board, card);
        int playersAhead = World.People.Values.Count(other => SortKey(board, other).CompareTo(key) < 0);
        return RowOf(board, card, place: playersAhead + 1);
    }

    /// <summary>
    /// The best player has the smallest key. As in the races, a real player ranks above an inhabitant with the same score, and above a real
    /// player who got to the same stage later.
    /// </summary>
    private static (long, bool, int, long) SortKey(int board, Card card) =>
        (-Score(board, card), card.IsInhabitant(), board == Board.Story ? card.playersBefore : 0, card.id);

    private static long Score(int board, Card card) => board switch
    {
        Board.Power => card.CE,
        Board.Story => card.PassedStage(),
        >= Board.FirstCamp and <= Board.LastCamp => BestHeroOf(board, card)?.CE ?? 0,
        _ => card.scores.GetValueOrDefault(board),
    };

    /// <summary>The player's strongest hero of the board's camp. Camps are numbered from 1.</summary>
    private static CardHero? BestHeroOf(int board, Card card) => card.best.Find(hero => hero.camp == board - Board.FirstCamp + 1);

    private RankPlayerInfo RowOf(int board, Card card, int place)
    {
        var row = RowOf(card, place, Score(board, card));
        if (board is >= Board.FirstCamp and <= Board.LastCamp && BestHeroOf(board, card) is { } hero)
            row.hero = new()
            {
                id = hero.id, heroId = hero.heroId, name = Tables.roleCfg[hero.heroId].name, quality = (int)Tables.roleCfg[hero.heroId].Quality,
                camp = hero.camp, level = hero.level, star = hero.star, advance = hero.advance, CE = hero.CE,
            };
        if (board is >= Board.FirstPhantom and <= Board.LastPhantom)
        {
            var (stage, wave) = StageAndWave(row.score);
            row.playerInfo = new()
            {
                stageId = stage, lv = Tables.phantomCfg[stage].lv,
                type = board - Board.FirstPhantom, maxWave = wave,
            };
        }
        return row;
    }

    private sealed record BoardRequest(int leaderboardId);
    private sealed record LikeRequest(int leaderboardId, string uid);

    private sealed class Likes
    {
        /// <summary>The ids of the players who have liked a row, by the row's board and uid.</summary>
        public Dictionary<string, HashSet<long>> fans = [];

        public HashSet<long> FansOf(int board, string uid)
        {
            string key = $"{board}/{uid}";
            return fans.GetValueOrDefault(key) ?? (fans[key] = []);
        }

        /// <summary>Sets the row's likes as the reader sees them.</summary>
        public void WriteTo(RankPlayerInfo row, int board, Player reader)
        {
            var rowFans = FansOf(board, row.uid);
            row.likeCount = rowFans.Count;
            row.likedByMe = rowFans.Contains(reader.Id);
        }
    }
}
