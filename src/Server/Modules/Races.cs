using System.Globalization;

namespace Toybox.Server;

/// <summary>
/// The two races in a world's first week: who summons the most heroes, and who wins the most story stages. Each place needs a minimum score
/// from the table "rankingList". A player who doesn't reach it gets a lower place, and the place stays empty. At the end the standings are
/// frozen and the prizes are mailed. Inhabitants, the players whom the server has invented, take part but get no prizes.
/// </summary>
public sealed class Races : Module
{
    /// <summary>The name under which the results are stored.</summary>
    private const string StoredName = "races";

    private static readonly int[] Boards = [Board.SummonRace, Board.StageRace];

    /// <summary>
    /// What the last check found: false while the races run, true when they are over and the prizes are sent. Null when the next tick must
    /// check again.
    /// </summary>
    private bool? areSettled;

    /// <summary>Runs after the module that creates the inhabitants.</summary>
    public override int Order => 30;

    /// <summary>If a race ended while the server was off, its standings are frozen before anybody continues to play.</summary>
    public override Task Started() => Advance();

    public override async Task Advance()
    {
        bool areOver = World.Age > Board.RaceMs;
        if (areSettled == areOver) return;
        var results = World.Load<Results>(StoredName);
        if (!areOver)
        {
            // A clock that was far ahead had ended the races too early. Players who already got a prize then get no second one.
            if (results != null) await World.Save<Results>(StoredName, value: null);
            areSettled = false;
            return;
        }
        if (results == null)
        {
            results = new() { standings = Boards.ToDictionary(board => board, board => Standings(World, board)) };
            await World.Save(StoredName, results);
        }
        areSettled = null;
        if (!results.isPaid)
        {
            // Prizes can't be taken back, so they wait while the date is in doubt.
            if (World.Clock.IsDoubtful) return;
            List<Task<bool>> sent = [];
            foreach (var (board, rows) in results.standings) sent.AddRange(rows.Select(row => SendPrize(board, row)));
            // Who couldn't get his prize, because his account is damaged, gets it at the next start of the server after the repair.
            results.isPaid = (await Task.WhenAll(sent)).All(static isSent => isSent);
            // Stored in any case: if the disk is full, this fails like the prizes, and the next tick sends them again.
            await World.Save(StoredName, results);
        }
        areSettled = true;
    }

    /// <summary>The board of a race as the client shows it. An empty place has an empty row.</summary>
    internal static RankInfos Page(Player player, int board)
    {
        var world = player.World;
        var rows = world.Load<Results>(StoredName)?.standings[board] ?? Standings(world, board);
        var rowsByPlace = rows.Where(row => row.rank > 0).ToDictionary(row => row.rank);
        int lastPlace = rowsByPlace.Keys.DefaultIfEmpty(0).Max();
        return new()
        {
            playerInfo = rows.Find(row => row.username == player.Uid) ?? RowOf(world, board, world.People[player.Uid], place: 0, score: 0),
            rankInfo = [.. Enumerable.Range(1, lastPlace).Select(place => rowsByPlace.GetValueOrDefault(place) ?? new())],
        };
    }

    /// <summary>The current rows of a race: all players with a place, and the real players without one.</summary>
    private static List<RankPlayerInfo> Standings(World world, int board)
    {
        var prizes = world.Tables.rankingCfg.getGroup(board) ?? [];
        var inhabitantPaces = InhabitantGrowth.Paces(world);
        long age = Math.Min(world.Age, Board.RaceMs);
        var cards = world.People.Values.Select(card => (Card: card, Score: ScoreOf(card)));
        // A real player ranks above an inhabitant with the same score, and above a real player who got to the same stage later.
        var bestFirst = cards.OrderByDescending(entry => entry.Score).ThenBy(entry => entry.Card.IsInhabitant())
            .ThenBy(entry => board == Board.StageRace ? entry.Card.playersBefore : 0).ThenBy(entry => entry.Card.id);

        List<RankPlayerInfo> rows = [];
        int place = 0;
        foreach (var (card, score) in bestFirst)
        {
            // Skips the places for which the score is too low. They stay empty.
            do place++;
            while (place <= Board.RacePlaces && score < ScoreNeededFor(place));
            bool hasPlace = place <= Board.RacePlaces;
            if (hasPlace || !card.IsInhabitant()) rows.Add(RowOf(world, board, card, hasPlace ? place : 0, score));
        }
        return rows;

        long ScoreNeededFor(int place) => Math.Max(1, prizes.Find(prize => prize.Covers(place))?.parameter ?? 0);

        long ScoreOf(Card card)
        {
            if (!card.IsInhabitant()) return board == Board.SummonRace ? card.summons : card.PassedStage();
            // Calculated for the time of the race, because inhabitants continue to grow after it.
            var figures = InhabitantGrowth.FiguresAt(world.Tables, inhabitantPaces[card.id], age);
            return board == Board.SummonRace ? figures.Summons : figures.PassedStage;
        }
    }

    private static RankPlayerInfo RowOf(World world, int board, Card card, int place, long score)
    {
        var row = Leaderboards.RowOf(card, place, score);
        // The stage as players know it, such as "3-12".
        if (board == Board.StageRace) row.num = score > 0 ? world.Tables.mapCfg[(int)score].num : "0";
        return row;
    }

    /// <summary>The account stores that it got its prize. So after a stop halfway, the server can simply send all prizes again.</summary>
    private Task<bool> SendPrize(int board, RankPlayerInfo row)
    {
        var prize = Tables.rankingCfg.getGroup(board)?.Find(prize => prize.Covers(row.rank));
        if (prize == null || World.People[row.uid].IsInhabitant()) return Task.FromResult(true);
        string race = Board.NameOf(board);
        return World.TryChange(row.uid, player =>
        {
            if (!player.Part<RacePrizes>().mailed.Add(board)) return;
            player.SendMail($"{race}排名奖励", string.Create(CultureInfo.InvariantCulture, $"{race}结束了，你获得第{row.rank}名。请收下这份奖励！"),
                prize.Reward ?? []);
        });
    }

    private sealed class Results
    {
        /// <summary>The rows at the end of each race, by board.</summary>
        public Dictionary<int, List<RankPlayerInfo>> standings = [];

        /// <summary>All prizes were sent.</summary>
        public bool isPaid;
    }
}

[Part("races")]
public sealed class RacePrizes
{
    /// <summary>The boards of the races whose prize the player has got.</summary>
    public HashSet<int> mailed = [];
}
