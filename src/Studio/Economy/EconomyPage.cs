using System.Text;
using Toybox.Config;
using static System.FormattableString;
using static Toybox.Studio.SimulatedPlayer;

namespace Toybox.Studio;

/// <summary>./dev data economy: simulates players with the current tables, and prints the results as the page economy.md.</summary>
/// <param name="casualPlayers">Players who don't summon heroes.</param>
internal sealed class EconomyPage(CfgMgr cfg, PlayerHistory[] players, PlayerHistory[] casualPlayers)
{
    public const int Days = 30;
    private const int OrdinaryPlayers = 20, TacticalPlayers = 4, CasualPlayers = 4, CasualDays = 7;

    /// <summary>The times after a player's start for which the page shows his progress.</summary>
    private static readonly (string Name, double Minutes)[] Moments =
    [
        ("10分钟", 10), ("30分钟", 30), ("1小时", FirstHour), ("1天", Day), ("2天", 2 * Day), ("3天", 3 * Day),
        ("1周", 7 * Day), ("2周", 14 * Day), ("3周", 21 * Day), ("30天", Days * Day),
    ];

    private const int NormalSummonTicket = 203, HighSummonTicket = 204;

    /// <summary>The items whose income the page shows.</summary>
    private static readonly int[] ItemsShown =
    [
        E_ITEM_EASY.gold, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone, E_ITEM_EASY.gem, HighSummonTicket, NormalSummonTicket,
        E_ITEM_EASY.explorePoint, E_ITEM_EASY.book, E_ITEM_EASY.syncStone, E_ITEM_EASY.equipRank1,
    ];

    private readonly StringBuilder page = new();

    /// <summary>Prints the page; fails when a goal is missed.</summary>
    /// <param name="firstSeed">Another seed tests the tables with different random numbers.</param>
    /// <param name="force">The strength of all enemies in percent. With much weaker or stronger enemies, goals must be missed.</param>
    public static int Run(int firstSeed = 1, int force = 100)
    {
        var tables = TablesWith(force);
        var cfg = new CfgMgr(tables);
        PlayerHistory[] players =
        [
            .. Simulate(tables, OrdinaryPlayers, Days, firstSeed),
            .. Simulate(tables, TacticalPlayers, Days, firstSeed, PlayStyle.Tactical),
        ];
        var casualPlayers = Simulate(tables, CasualPlayers, CasualDays, firstSeed, PlayStyle.Casual);
        var goals = new EconomyGoals(cfg, players, casualPlayers).Measure();
        Console.Write(new EconomyPage(cfg, players, casualPlayers).Write(goals));
        foreach (var goal in goals.Where(goal => !goal.IsMet)) Console.Error.WriteLine($"MISSED: {goal.What}: {goal.Measured}, wanted {goal.Wanted}");
        return goals.TrueForAll(goal => goal.IsMet) ? 0 : 1;
    }

    /// <summary>The tables with all enemies at this strength in percent of their own. In map.txt, the strength is the column "force".</summary>
    public static TableSet TablesWith(int force)
    {
        var tables = TableSet.Load(TableFiles.Read().Json);
        var strengths = tables.Rows<EnemyDifficultCfg>();
        // The row for this strength contains the factors on an enemy's stats. They are copied, because the loop also changes this row.
        var row = strengths.First(row => row.id == force);
        var (hp, atk, def) = (row.hpPc, row.atkPc, row.defPc);
        foreach (var strength in strengths)
        {
            strength.hpPc *= hp;
            strength.atkPc *= atk;
            strength.defPc *= def;
        }
        return tables;
    }

    /// <summary>Lets some players play, each in a world of his own.</summary>
    public static PlayerHistory[] Simulate(TableSet tables, int players, int days, int firstSeed = 1, PlayStyle style = PlayStyle.Ordinary)
    {
        // Each simulation has its own thread, because its server blocks it while waiting for the thread pool.
        var simulations = Enumerable.Range(firstSeed, players).Select(seed =>
            Task.Factory.StartNew(() => Play(tables, (ulong)seed, days, style), TaskCreationOptions.LongRunning));
        return Task.WhenAll(simulations).GetAwaiter().GetResult();
    }

    private string Write(List<EconomyGoals.Goal> goals)
    {
        Line($"# What the numbers come to\n");
        Paragraph(
            $"Written by `./dev data economy`, which lets {OrdinaryPlayers + TacticalPlayers} invented players play {Days} days, each in a world of his own:",
            $"an hour and half an hour more on the first day, later twice up to half an hour, free of charge.",
            $"They make real calls to the server's rules, watch real fights, and use every feature.",
            $"{OrdinaryPlayers} of them are ordinary people, who always fight in the same order and formation:",
            $"after a defeat they get stronger and try again, up to three times before they leave the stage for the next session or for more power.",
            $"The other {TacticalPlayers} try each formation with several orders in their heads after a defeat, and take the best;",
            $"no real player does as well. In the tables the middle one counts; \"from to\" are the slowest and the fastest.",
            $"Don't edit this page: change the tables and write it anew.\n");
        Paragraph(
            $"## Goals\n\nThe player who fares worst counts, unless it says otherwise, and the command fails when a goal is missed.",
            $"Walls, and lost fights in which all five still stand, are those of the ordinary players.\n");
        Table(["", "wanted", "measured", ""],
            goals.Select(goal => new[] { goal.What, goal.Wanted, goal.Measured, goal.IsMet ? "met" : "**MISSED**" }));
        Pace();
        WithoutSummoning();
        Novelties();
        Chapters();
        Income();
        Costs();
        return page.ToString();
    }

    private void Line(FormattableString text) => page.Append(Invariant(text)).Append('\n');

    /// <summary>A line of text that is too long for one line of code. The parts are joined by spaces.</summary>
    private void Paragraph(params FormattableString[] parts) => page.AppendJoin(' ', parts.Select(Invariant)).Append('\n');

    private void Table(string[] heads, IEnumerable<IEnumerable<string>> rows)
    {
        Line($"| {string.Join(" | ", heads)} |\n|{string.Concat(heads.Select(_ => "---|"))}");
        foreach (var row in rows) Line($"| {string.Join(" | ", row)} |");
    }

    /// <summary>A number with few digits, such as 12k or 3.4M.</summary>
    private static string Short(double number) => number switch
    {
        >= 1e6 => Invariant($"{number / 1e6:0.#}M"),
        >= 1e4 => Invariant($"{number / 1e3:0}k"),
        >= 10 => Invariant($"{number:0}"),
        _ => Invariant($"{number:0.#}"),
    };

    private static double Median(IEnumerable<double> values)
    {
        double[] sorted = [.. values.Order()];
        return sorted.Length == 0 ? 0 : sorted[sorted.Length / 2];
    }

    /// <summary>The stage as players know it, such as 2-5. After the last stage, the story is finished (通关).</summary>
    private string StageName(double stage) => stage > cfg.mapCfg.cfgData.Count ? "通关" : cfg.mapCfg[(int)stage].num;

    /// <summary>A table with a row for each moment: the next stage, and the medians of the given values.</summary>
    /// <param name="histories">All of the same length.</param>
    private void Progress(PlayerHistory[] histories, params (string Head, Func<PlayerHistory.Snapshot, double> Value)[] columns) =>
        Table(["after", "next stage", "from to", .. columns.Select(column => column.Head)],
            Moments.Where(moment => moment.Minutes <= histories[0].End).Select(moment =>
        {
            var snapshots = histories.Select(history => history.SnapshotAt(moment.Minutes)).ToList();
            string range = $"{StageName(snapshots.Min(snapshot => snapshot.Stage))} {StageName(snapshots.Max(snapshot => snapshot.Stage))}";
            return (string[])[moment.Name, StageName(Median(snapshots.Select(snapshot => (double)snapshot.Stage))), range,
                .. columns.Select(column => Short(Median(snapshots.Select(column.Value))))];
        }));

    private void Pace()
    {
        Line($"\n## Pace\n");
        Progress(players,
            ("tower", snapshot => snapshot.Floor), ("realm stages", snapshot => snapshot.Realms), ("player", snapshot => snapshot.PlayerLevel),
            ("heroes' level", snapshot => snapshot.Team.Level),
            ("stars", snapshot => snapshot.Team.Star), ("gear", snapshot => snapshot.GearGrade), ("its stars", snapshot => snapshot.GearStar),
            ("its rank", snapshot => snapshot.GearRank),
            ("runes", snapshot => snapshot.RuneQuality), ("talents", snapshot => snapshot.Talents), ("awakened", snapshot => snapshot.Awakenings),
            ("beasts", snapshot => snapshot.BeastLevels),
            ("power", snapshot => snapshot.Team.Power));
        var minutes = Enumerable.Range(0, Days).Select(day => Short(Median(players.Select(player => player.WorthwhileMinutes[day]))));
        Paragraph(
            $"\nWorthwhile minutes, day by day: {string.Join(' ', minutes)}. These are taps and fights that bring something;",
            $"waiting and lost fights don't count.",
            $"Fights are watched at the fast speed, except second tries and, in the first week, those of arena, bosses and maze.");
    }

    private void WithoutSummoning()
    {
        Line($"\n## Without summoning\n");
        Paragraph(
            $"Nobody has to understand everything on the first evening:",
            $"with five first heroes, their levels, found gear and idle rewards alone the story goes on as well.\n");
        Progress(casualPlayers,
            ("player", snapshot => snapshot.PlayerLevel), ("heroes' level", snapshot => snapshot.Team.Level),
            ("gear", snapshot => snapshot.GearGrade), ("power", snapshot => snapshot.Team.Power));
    }

    private void Novelties()
    {
        Paragraph(
            $"\n## Something new in the first hour\n\nFor the first player:",
            $"features that open, chapters that begin, and what he does for the first time (第一次).\n");
        foreach (var minute in players[0].Novelties.Where(novelty => novelty.At < FirstHour).GroupBy(novelty => (int)novelty.At))
            Line($"- {minute.Key}分钟：{string.Join('、', minute.Select(novelty => novelty.What))}");
    }

    private void Chapters()
    {
        Line($"\n## How often a stage is fought\n");
        int ChapterOf(int stage) => cfg.mapCfg[stage].chapter;
        var waits = players.SelectMany(player => player.Waits(lastStage: cfg.mapCfg.cfgData.Count)).ToList();
        var rows = new List<string[]>();
        foreach (var wins in players.SelectMany(player => player.Wins).GroupBy(win => ChapterOf(win.Stage)).OrderBy(wins => wins.Key))
        {
            int chapter = wins.Key;
            string Share(Func<int, bool> hasTries) => Invariant($"{100.0 * wins.Count(win => hasTries(win.Tries)) / wins.Count():0}%");
            var (stage, _, hours) = waits.Where(wait => ChapterOf(wait.Stage) == chapter).MaxBy(wait => wait.Hours);
            rows.Add([$"chapter {chapter}", Share(tries => tries == 1), Share(tries => tries == 2), Share(tries => tries > 2),
                Invariant($"{hours:0} h before {StageName(stage)}")]);
        }
        Table(["stages", "won at once", "at the second try", "later", "longest wait of anybody"], rows);
    }

    private void Income()
    {
        Line($"\n## Income\n");
        // In minutes since the player's start.
        (string Name, int From, int To)[] spans =
        [
            ("first hour", 0, FirstHour), ("rest of the first day", FirstHour, Day), ("a day of the first week", Day, 7 * Day),
            ("a day of the second week", 7 * Day, 14 * Day), ("a day of the third and fourth", 14 * Day, Days * Day),
        ];
        Table(["", .. ItemsShown.Select(item => cfg.itemCfg[item].name)], spans.Select(span =>
        {
            // Spans longer than a day show the income of one day.
            int days = Math.Max(1, (span.To - span.From) / Day);
            double PerDay(int item) =>
                Median(players.Select(player => EarnedUntil(span.To, player, item) - EarnedUntil(span.From, player, item))) / days;
            return (string[])[span.Name, .. ItemsShown.Select(item => Short(PerDay(item)))];
        }));

        Line($"\nWhere it comes from in the first month, and how much of it is spent:\n");
        foreach (int item in ItemsShown)
        {
            var sources = players.SelectMany(player => player.Earned).Where(entry => entry.Key.Item == item)
                .GroupBy(entry => cfg.systemCfg[(int)entry.Key.Source].name,
                    (name, entries) => (Name: name, Sum: entries.Sum(entry => (double)entry.Value))).ToList();
            double earned = sources.Sum(source => source.Sum), spent = players.Sum(player => player.Spent.GetValueOrDefault(item));
            // Sources of less than 3% would only make the line longer.
            var largeSources = sources.Where(source => source.Sum > earned * 0.03).OrderByDescending(source => source.Sum)
                .Select(source => Invariant($"{source.Name} {100 * source.Sum / earned:0}%"));
            // What a player has at the start counts as spent, but not as earned.
            double spentPercent = Math.Min(100, 100 * spent / earned);
            if (earned > 0) Line($"- {cfg.itemCfg[item].name}: {string.Join(", ", largeSources)}; {spentPercent:0}% spent");
        }

        static double EarnedUntil(int minute, PlayerHistory player, int item) =>
            minute == 0 ? 0 : player.SnapshotAt(minute).Earned.Where(entry => entry.Key.Item == item).Sum(entry => entry.Value);
    }

    private void Costs()
    {
        Line($"\n## Costs\n\nFive heroes from one level to another, and when they were there:\n");
        int[] levels = [1, 10, 20, 40, 60, 80, 100, 120, 140];
        int[] items = [E_ITEM_EASY.gold, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone];
        Table(["level", .. items.Select(item => cfg.itemCfg[item].name), "after"], levels.Zip(levels.Skip(1), (from, to) =>
        {
            var costsOfLevels = Enumerable.Range(from, to - from).SelectMany(level => cfg.heroLevelCfg[level].Costs);
            // On the way, the heroes also need higher ranks.
            var costsOfRanks = cfg.heroAdvanceCfg.cfgData.Where(rank => rank.lv >= from && rank.lv < to).SelectMany(rank => rank.Costs);
            var costs = costsOfLevels.Concat(costsOfRanks).ToLookup(cost => cost.Item, cost => (double)cost.Count);
            return (string[])[$"{from} to {to}", .. items.Select(item => Short(FieldPlan.Positions * costs[item].Sum())), TimeToReach(to)];
        }));
    }

    /// <summary>When the median player's team reaches a level.</summary>
    private string TimeToReach(int level)
    {
        double minutes = Median(players.Select(player =>
            player.Teams.Where(team => team.Team.Level >= level).Select(team => team.At).FirstOrDefault(double.PositiveInfinity)));
        if (minutes > Days * Day) return "later";
        return minutes < 2 * FirstHour ? Invariant($"{minutes:0} min") : Invariant($"{minutes / Day:0.#} days");
    }
}
