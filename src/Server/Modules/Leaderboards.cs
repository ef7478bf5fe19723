using System.Globalization;

namespace Toybox.Server;

/// <summary>
/// Boards of everybody: 1 combat power, 2 story, 3 tower, 4 to 7 the best hero of each camp, 8 to 12 the phantom realms,
/// 13 and 14 the races of summons and stages.
/// </summary>
public sealed class Leaderboards : Module
{
    public const int Power = 1, StoryStage = 2, Tower = 3, FirstCamp = 4, LastCamp = 7, FirstPhantom = 8, LastPhantom = 12, SummonRace = 13, StageRace = 14;
    private const int Listed = 50;

    private static readonly string[] Names = ["", "战力榜", "主线榜", "爬塔榜", "神仙榜", "妖魔榜", "凡人榜", "名士榜"];

    /// <summary>How far somebody came in a phantom realm, as one number to compare.</summary>
    public static long PhantomScore(int stageId, int wave) => stageId * 100L + wave;

    [Call("leaderboard.AllLeaderboard")]
    private List<RankTypeInfo> All(Player player) =>
        [.. Enumerable.Range(Power, LastCamp).Select(board => (board, Rows: Best(board)))
            .Where(board => board.Rows.Count > 0)
            .Select(board => new RankTypeInfo { id = board.board, name = Names[board.board], topPlayer = Row(board.board, board.Rows[0], 1) })];

    [Call("leaderboard.LeaderboardById")]
    private RankInfos One(Player player, Board request)
    {
        int board = request.leaderboardId;
        Refusal.If(board is < Power or > StageRace, "没有这个排行榜");
        var rows = Best(board);
        int own = rows.FindIndex(card => card.id == player.Id);
        return new()
        {
            playerInfo = own < 0 ? new() { uid = "", playerInfo = new() } : Row(board, rows[own], own + 1),
            rankInfo = [.. rows.Take(Listed).Select((card, at) => Row(board, card, at + 1))],
        };
    }

    private List<Card> Best(int board) =>
        [.. World.People.Values.Where(card => Score(board, card) > 0).OrderByDescending(card => Score(board, card)).ThenBy(card => card.id)];

    private static long Score(int board, Card card) => board switch
    {
        Power => card.CE,
        StoryStage or StageRace => card.stage,
        >= FirstCamp and <= LastCamp => HeroOf(board, card)?.CE ?? 0,
        _ => card.scores.GetValueOrDefault(board),
    };

    private static CardHero? HeroOf(int board, Card card) => card.best.Find(hero => hero.camp == board - FirstCamp + 1);

    private RankPlayerInfo Row(int board, Card card, int place)
    {
        long score = Score(board, card);
        string uid = card.id.ToString(CultureInfo.InvariantCulture);
        var row = new RankPlayerInfo
        {
            uid = uid, username = uid, displayName = card.name, avatarUrl = card.avatar.ToString(CultureInfo.InvariantCulture),
            level = card.level, CE = card.CE, rank = place, score = (int)score, num = Tables.mapCfg[card.stage].num,
        };
        if (board is >= FirstCamp and <= LastCamp && HeroOf(board, card) is { } hero)
            row.hero = new()
            {
                id = hero.id, heroId = hero.heroId, name = Tables.roleCfg[hero.heroId].name, quality = (int)Tables.roleCfg[hero.heroId].Quality,
                camp = hero.camp, level = hero.level, star = hero.star, advance = hero.advance, CE = hero.CE,
            };
        if (board is >= FirstPhantom and <= LastPhantom)
        {
            int stage = (int)(score / 100);
            row.playerInfo = new() { stageId = stage, lv = Tables.phantomCfg[stage].lv, type = board - FirstPhantom, maxWave = (int)(score % 100) };
        }
        return row;
    }

    private sealed record Board(int leaderboardId);
}
