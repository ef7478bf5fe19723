using System.Globalization;

namespace Toybox.Server;

/// <summary>
/// The races of summons and stages in a server's first week. Each place needs a minimum score from "rankingList". A player below it gets a
/// lower place, and the place stays empty. At the end the standings are frozen and the prizes are mailed.
/// </summary>
public sealed class Races : Module
{
    private const string Stored = "races";
    private static readonly int[] Boards = [Board.SummonRace, Board.StageRace];

    /// <summary>Null until it was checked, and while the date is in doubt.</summary>
    private bool? isSettled;

    /// <summary>Runs after the inhabitants were created.</summary>
    public override int Order => 30;

    /// <summary>If a race ended while the server was off, its standings are frozen before anybody continues to play.</summary>
    public override Task Started() => Advance();

    public override async Task Advance()
    {
        bool isOver = World.Age > Board.RaceMs;
        if (isSettled == isOver) return;
        var results = World.Load<Results>(Stored);
        if (!isOver)
        {
            // A clock that was far ahead had ended the races too early. Players who already got a prize then get no second one.
            if (results != null) await World.Save<Results>(Stored, null);
            isSettled = false;
            return;
        }
        if (results == null)
        {
            results = new() { standings = Boards.ToDictionary(board => board, board => Standings(World, board)) };
            await World.Save(Stored, results);
        }
        isSettled = null;
        if (!results.isPaid)
        {
            // Prizes can't be taken back, so they wait while the date is in doubt.
            if (World.Clock.IsDoubtful) return;
            await Task.WhenAll(results.standings.SelectMany(race => race.Value.Select(row => Pay(race.Key, row))).ToList());
            results.isPaid = true;
            await World.Save(Stored, results);
        }
        isSettled = true;
    }

    internal static RankInfos Page(Player player, int board)
    {
        var world = player.World;
        var rows = world.Load<Results>(Stored)?.standings[board] ?? Standings(world, board);
        var placed = rows.Where(row => row.rank > 0).ToDictionary(row => row.rank);
        var card = world.People[player.Uid];
        return new()
        {
            playerInfo = rows.Find(row => row.username == player.Uid) ?? Row(world, board, card, 0, 0),
            rankInfo = [.. Enumerable.Range(1, placed.Keys.DefaultIfEmpty(0).Max()).Select(place => placed.GetValueOrDefault(place) ?? new())],
        };
    }

    /// <summary>All who have a place, and the players who have none.</summary>
    private static List<RankPlayerInfo> Standings(World world, int board)
    {
        var prizes = world.Tables.rankingCfg.getGroup(board) ?? [];
        var paces = InhabitantGrowth.Paces(world);
        long age = Math.Min(world.Age, Board.RaceMs);
        long ScoreOf(Card card) => (board, card.invented) switch
        {
            (Board.SummonRace, true) => InhabitantGrowth.At(world.Tables, paces[card.id], age).Summons,
            (Board.SummonRace, false) => card.summons,
            (_, true) => InhabitantGrowth.At(world.Tables, paces[card.id], age).PassedStage,
            _ => card.PassedStage(),
        };

        List<RankPlayerInfo> rows = [];
        int place = 0;
        var runners = world.People.Values.Select(card => (Card: card, Score: ScoreOf(card)));
        // A player ranks above an inhabitant with the same score.
        foreach (var (card, score) in runners.OrderByDescending(one => one.Score).ThenBy(one => one.Card.invented).ThenBy(one => one.Card.id))
        {
            do place++;
            while (place <= Board.RacePlaces && score < Math.Max(1, prizes.Find(prize => prize.Covers(place))?.parameter ?? 0));
            bool isPlaced = place <= Board.RacePlaces;
            if (isPlaced || !card.invented) rows.Add(Row(world, board, card, isPlaced ? place : 0, score));
        }
        return rows;
    }

    private static RankPlayerInfo Row(World world, int board, Card card, int place, long score)
    {
        var row = Leaderboards.Row(card, place, score);
        if (board == Board.StageRace) row.num = score > 0 ? world.Tables.mapCfg[(int)score].num : "0";
        return row;
    }

    /// <summary>The account stores that it got its prize. So after a stop halfway, the server can simply pay all prizes again.</summary>
    private Task Pay(int board, RankPlayerInfo row)
    {
        var prize = Tables.rankingCfg.getGroup(board)?.Find(prize => prize.Covers(row.rank));
        if (prize == null || World.People[row.uid].invented) return Task.CompletedTask;
        string race = Board.NameOf(board);
        return World.Change(row.uid, player =>
        {
            if (!player.Part<RacePrizes>().mailed.Add(board)) return;
            player.SendMail($"{race}排名奖励", string.Create(CultureInfo.InvariantCulture, $"{race}结束了，你获得第{row.rank}名。请收下这份奖励！"),
                prize.Reward ?? []);
        });
    }

    private sealed class Results
    {
        public Dictionary<int, List<RankPlayerInfo>> standings = [];
        public bool isPaid;
    }
}

[Part("races")]
public sealed class RacePrizes
{
    public HashSet<int> mailed = [];
}
