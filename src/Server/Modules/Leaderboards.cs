using System.Globalization;

namespace Toybox.Server;

/// <summary>The boards of <see cref="Board"/>, and the likes that their rows get. The places of the races come from <see cref="Races"/>.</summary>
public sealed class Leaderboards : Module
{
    private const int Listed = 50;

    private Shared<Likes> likes = null!;

    /// <summary>The progress in a phantom realm as one number that can be compared.</summary>
    public static long PhantomScore(int stageId, int wave) => stageId * 100L + wave;

    public override Task Started()
    {
        likes = new(World, "likes");
        return Task.CompletedTask;
    }

    [Call("leaderboard.AllLeaderboard")]
    private List<RankTypeInfo> All(Player player) =>
    [
        .. from board in Enumerable.Range(Board.Power, Board.LastCamp)
           let leader = World.People.Values.MinBy(card => Standing(board, card))
           where leader != null && Score(board, leader) > 0
           select new RankTypeInfo { id = board, name = Board.NameOf(board), topPlayer = Row(board, leader, 1) },
    ];

    [Call("leaderboard.LeaderboardById")]
    private RankInfos One(Player player, BoardId request)
    {
        int board = request.leaderboardId;
        Refusal.If(board is < Board.Power or > Board.StageRace, "没有这个排行榜");
        if (board is Board.SummonRace or Board.StageRace) return Races.Page(player, board);

        var page = new RankInfos { rankInfo = [.. Best(board)] };
        page.playerInfo = page.rankInfo.Find(row => row.uid == player.Uid) ?? Own(board, World.People[player.Uid]);
        var given = likes.Read();
        foreach (var row in page.rankInfo.Append(page.playerInfo)) given.Count(board, row, player);
        return page;
    }

    [Call("leaderboard.Like")]
    private RankPlayerInfo Like(Player player, RowId request)
    {
        int board = request.leaderboardId;
        Refusal.If(board is < Board.Power or > Board.LastPhantom, "没有这个排行榜");
        player.RequireOpen(E_SYSTEM_TYPE.Rank);
        var row = Best(board).FirstOrDefault(row => row.uid == request.uid) ?? throw new Refusal("这位玩家不在榜上");
        return likes.Change(player, given =>
        {
            Refusal.If(!given.Of(board, row.uid).Add(player.Id), "已经点过赞了");
            given.Count(board, row, player);
            return row;
        });
    }

    /// <summary>A player's row on a board. A row without a place has no uid.</summary>
    internal static RankPlayerInfo Row(Card card, int place, long score)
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

    // OrderBy with Take finds the first players without sorting all of them.
    private IEnumerable<RankPlayerInfo> Best(int board) =>
        World.People.Values.Where(card => Score(board, card) > 0).OrderBy(card => Standing(board, card)).Take(Listed)
            .Select((card, at) => Row(board, card, at + 1));

    private RankPlayerInfo Own(int board, Card card)
    {
        var own = Standing(board, card);
        return Row(board, card, Score(board, card) > 0 ? World.People.Values.Count(other => Standing(board, other).CompareTo(own) < 0) + 1 : 0);
    }

    /// <summary>The sort key. As in the races, a player ranks above an inhabitant with the same score.</summary>
    private static (long, bool, long) Standing(int board, Card card) => (-Score(board, card), card.invented, card.id);

    private static long Score(int board, Card card) => board switch
    {
        Board.Power => card.CE,
        Board.Story => card.PassedStage(),
        >= Board.FirstCamp and <= Board.LastCamp => HeroOf(board, card)?.CE ?? 0,
        _ => card.scores.GetValueOrDefault(board),
    };

    private static CardHero? HeroOf(int board, Card card) => card.best.Find(hero => hero.camp == board - Board.FirstCamp + 1);

    private RankPlayerInfo Row(int board, Card card, int place)
    {
        var row = Row(card, place, Score(board, card));
        if (board is >= Board.FirstCamp and <= Board.LastCamp && HeroOf(board, card) is { } hero)
            row.hero = new()
            {
                id = hero.id, heroId = hero.heroId, name = Tables.roleCfg[hero.heroId].name, quality = (int)Tables.roleCfg[hero.heroId].Quality,
                camp = hero.camp, level = hero.level, star = hero.star, advance = hero.advance, CE = hero.CE,
            };
        if (board is >= Board.FirstPhantom and <= Board.LastPhantom)
        {
            int stage = row.score / 100;
            row.playerInfo = new()
            {
                stageId = stage, lv = Tables.phantomCfg[stage].lv,
                type = board - Board.FirstPhantom, maxWave = row.score % 100
            };
        }
        return row;
    }

    private sealed record BoardId(int leaderboardId);
    private sealed record RowId(int leaderboardId, string uid);

    private sealed class Likes
    {
        /// <summary>The players who have liked a row, by board and uid.</summary>
        public Dictionary<string, HashSet<long>> fans = [];

        public HashSet<long> Of(int board, string uid)
        {
            string key = $"{board}/{uid}";
            return fans.GetValueOrDefault(key) ?? (fans[key] = []);
        }

        public void Count(int board, RankPlayerInfo row, Player reader)
        {
            row.likeCount = Of(board, row.uid).Count;
            row.likedByMe = Of(board, row.uid).Contains(reader.Id);
        }
    }
}
