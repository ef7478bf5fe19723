using System.Text;
using Toybox.Config;
using static System.FormattableString;
using static Toybox.Studio.SimulatedPlayer;

namespace Toybox.Studio;

/// <summary>./dev data economy: simulates players with the current tables, and prints the results as the page economy.md.</summary>
internal sealed class EconomyPage(CfgMgr cfg, PlayerHistory[] players, PlayerHistory[] casuals)
{
    public const int Days = 30;
    private const int Ordinary = 20, Tactical = 4, Casuals = 4, CasualDays = 7;

    private static readonly (string Name, double Minutes)[] Moments =
    [
        ("10分钟", 10), ("30分钟", 30), ("1小时", FirstHour), ("1天", Day), ("2天", 2 * Day), ("3天", 3 * Day), ("1周", 7 * Day), ("2周", 14 * Day), ("3周", 21 * Day), ("30天", Days * Day),
    ];

    private static readonly int[] Goods =
    [
        E_ITEM_EASY.gold, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone, E_ITEM_EASY.gem, 204, 203, E_ITEM_EASY.explorePoint, E_ITEM_EASY.book, E_ITEM_EASY.syncStone, E_ITEM_EASY.equipRank1,
    ];

    private readonly StringBuilder page = new();

    /// <summary>Prints the page; fails when a goal is missed.</summary>
    /// <param name="firstSeed">Another seed tests the tables with different random numbers.</param>
    /// <param name="force">The strength of all enemies in percent. With much weaker or stronger enemies, goals must be missed.</param>
    public static int Run(int firstSeed = 1, int force = 100)
    {
        var tables = TablesWith(force);
        var cfg = new CfgMgr(tables);
        PlayerHistory[] players = [.. Simulate(tables, Ordinary, Days, firstSeed), .. Simulate(tables, Tactical, Days, firstSeed, PlayStyle.Tactical)];
        var casuals = Simulate(tables, Casuals, CasualDays, firstSeed, PlayStyle.Casual);
        var goals = new EconomyGoals(cfg, players, casuals).Measure();
        Console.Write(new EconomyPage(cfg, players, casuals).Write(goals));
        foreach (var goal in goals.Where(goal => !goal.IsMet)) Console.Error.WriteLine($"MISSED: {goal.What}: {goal.Measured}, wanted {goal.Wanted}");
        return goals.TrueForAll(goal => goal.IsMet) ? 0 : 1;
    }

    /// <summary>The tables with all enemies set to this strength, which is "force" in map.txt.</summary>
    public static TableSet TablesWith(int force)
    {
        var tables = TableSet.Load(TableFiles.Read().Json);
        var strengths = tables.Rows<EnemyDifficultCfg>();
        // The row for this strength contains the factors on an enemy's stats.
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

    /// <summary>Each simulation has its own thread, because its server blocks it while waiting for the thread pool.</summary>
    public static PlayerHistory[] Simulate(TableSet tables, int count, int days, int firstSeed = 1, PlayStyle style = PlayStyle.Ordinary) =>
        Task.WhenAll(Enumerable.Range(firstSeed, count).Select(seed =>
            Task.Factory.StartNew(() => Play(tables, (ulong)seed, days, style), TaskCreationOptions.LongRunning))).GetAwaiter().GetResult();

    private string Write(List<EconomyGoals.Goal> goals)
    {
        Line($"# What the numbers come to\n");
        Line($"Written by `./dev data economy`, which lets {Ordinary + Tactical} invented players play {Days} days, each in a world of his own: an hour and half an hour more on the first day, later twice up to half an hour, free of charge. They make real calls to the server's rules, watch real fights, and use every feature. {Ordinary} of them are ordinary people, who always fight in the same order and formation: after a defeat they get stronger and try again, up to three times before they leave the stage for the next session or for more power. The other {Tactical} try each formation with several orders in their heads after a defeat, and take the best; no real player does as well. In the tables the middle one counts; \"from to\" are the slowest and the fastest. Don't edit this page: change the tables and write it anew.\n");
        Line($"## Goals\n\nThe player who fares worst counts, unless it says otherwise, and the command fails when a goal is missed. Walls, and lost fights in which all five still stand, are those of the ordinary players.\n");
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

    private void Table(string[] heads, IEnumerable<IEnumerable<string>> rows)
    {
        Line($"| {string.Join(" | ", heads)} |\n|{string.Concat(heads.Select(_ => "---|"))}");
        foreach (var row in rows) Line($"| {string.Join(" | ", row)} |");
    }

    private static string Short(double number) => number switch
    {
        >= 1e6 => Invariant($"{number / 1e6:0.#}M"),
        >= 1e4 => Invariant($"{number / 1e3:0}k"),
        >= 10 => Invariant($"{number:0}"),
        _ => Invariant($"{number:0.#}"),
    };

    private static double Middle(IEnumerable<double> values) => values.Order().ToList() is { Count: > 0 } sorted ? sorted[sorted.Count / 2] : 0;
    private string Num(double stage) => stage > cfg.mapCfg.cfgData.Count ? "通关" : cfg.mapCfg[(int)stage].num;

    private void Progress(PlayerHistory[] histories, params (string Head, Func<PlayerHistory.Look, double> Value)[] columns) =>
        Table(["after", "next stage", "from to", .. columns.Select(column => column.Head)],
            Moments.Where(moment => moment.Minutes <= histories[0].End).Select(moment =>
        {
            var looks = histories.Select(history => history.LookAt(moment.Minutes)).ToList();
            string range = $"{Num(looks.Min(look => look.Stage))} {Num(looks.Max(look => look.Stage))}";
            return (string[])[moment.Name, Num(Middle(looks.Select(look => (double)look.Stage))), range,
                .. columns.Select(column => Short(Middle(looks.Select(column.Value))))];
        }));

    private void Pace()
    {
        Line($"\n## Pace\n");
        Progress(players,
            ("tower", look => look.Floor), ("realm stages", look => look.Realms), ("player", look => look.PlayerLevel),
            ("heroes' level", look => look.Team.Level),
            ("stars", look => look.Team.Star), ("gear", look => look.GearGrade), ("its stars", look => look.GearStar),
            ("its rank", look => look.GearRank),
            ("runes", look => look.RuneQuality), ("talents", look => look.Talents), ("awakened", look => look.Awakenings),
            ("beasts", look => look.BeastLevels),
            ("power", look => look.Team.Power));
        var minutes = Enumerable.Range(0, Days).Select(day => Short(Middle(players.Select(player => player.WorthwhileMinutes[day]))));
        Line($"\nWorthwhile minutes, day by day: {string.Join(' ', minutes)}. These are taps and fights that bring something; waiting and lost fights don't count. Fights are watched at the fast speed, except second tries and, in the first week, those of arena, bosses and maze.");
    }

    private void WithoutSummoning()
    {
        Line($"\n## Without summoning\n");
        Line($"Nobody has to understand everything on the first evening: with five first heroes, their levels, found gear and idle rewards alone the story goes on as well.\n");
        Progress(casuals, ("player", look => look.PlayerLevel), ("heroes' level", look => look.Team.Level), ("gear", look => look.GearGrade),
            ("power", look => look.Team.Power));
    }

    private void Novelties()
    {
        Line($"\n## Something new in the first hour\n\nFor the first player: features that open, chapters that begin, and what he does for the first time (第一次).\n");
        foreach (var minute in players[0].Novelties.Where(novelty => novelty.At < FirstHour).GroupBy(novelty => (int)novelty.At))
            Line($"- {minute.Key}分钟：{string.Join('、', minute.Select(novelty => novelty.What))}");
    }

    private void Chapters()
    {
        Line($"\n## How often a stage is fought\n");
        var chapters = players.SelectMany(player => player.Wins).GroupBy(win => cfg.mapCfg[win.Stage].chapter).OrderBy(wins => wins.Key);
        Table(["stages", "won at once", "at the second try", "later", "longest wait of anybody"], chapters.Select(wins =>
        {
            var (stage, _, hours) = players.SelectMany(player => player.Waits(cfg.mapCfg.cfgData.Count))
                .Where(wait => cfg.mapCfg[wait.Stage].chapter == wins.Key).MaxBy(wait => wait.Hours);
            string Share(Func<int, bool> tries) => Invariant($"{100.0 * wins.Count(win => tries(win.Tries)) / wins.Count():0}%");
            return new[] { $"chapter {wins.Key}", Share(tries => tries == 1), Share(tries => tries == 2), Share(tries => tries > 2),
                Invariant($"{hours:0} h before {Num(stage)}") };
        }));
    }

    private void Income()
    {
        Line($"\n## Income\n");
        (string Name, int From, int To)[] spans =
        [
            ("first hour", 0, FirstHour), ("rest of the first day", FirstHour, Day), ("a day of the first week", Day, 7 * Day),
            ("a day of the second week", 7 * Day, 14 * Day), ("a day of the third and fourth", 14 * Day, Days * Day),
        ];
        Table(["", .. Goods.Select(item => cfg.itemCfg[item].name)], spans.Select(span => Goods.Select(item =>
            Short(Middle(players.Select(player => Earned(player, span.To, item)
                - Earned(player, span.From, item))) / Math.Max(1, (span.To - span.From) / Day))).Prepend(span.Name)));

        Line($"\nWhere it comes from in the first month, and how much of it is spent:\n");
        foreach (int item in Goods)
        {
            var sources = players.SelectMany(player => player.Earned).Where(entry => entry.Key.Item == item)
                .GroupBy(entry => cfg.systemCfg[(int)entry.Key.Source].name,
                    (name, entries) => (Name: name, Sum: entries.Sum(entry => (double)entry.Value))).ToList();
            double all = sources.Sum(source => source.Sum), spent = players.Sum(player => player.Spent.GetValueOrDefault(item));
            var large = sources.Where(source => source.Sum > all * 0.03).OrderByDescending(source => source.Sum)
                .Select(source => Invariant($"{source.Name} {100 * source.Sum / all:0}%"));
            if (all > 0) Line($"- {cfg.itemCfg[item].name}: {string.Join(", ", large)}; {Math.Min(100, 100 * spent / all):0}% spent");
        }

        static double Earned(PlayerHistory player, int minute, int item) =>
            minute == 0 ? 0 : player.LookAt(minute).Earned.Where(entry => entry.Key.Item == item).Sum(entry => entry.Value);
    }

    private void Costs()
    {
        Line($"\n## Costs\n\nFive heroes from one level to another, and when they were there:\n");
        int[] levels = [1, 10, 20, 40, 60, 80, 100, 120, 140], items = [E_ITEM_EASY.gold, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone];
        Table(["level", .. items.Select(item => cfg.itemCfg[item].name), "after"], levels.Zip(levels.Skip(1), (from, to) =>
        {
            var ranks = cfg.heroAdvanceCfg.cfgData.Where(rank => rank.lv >= from && rank.lv < to).SelectMany(rank => rank.Costs);
            var costs = Enumerable.Range(from, to - from).SelectMany(level => cfg.heroLevelCfg[level].Costs).Concat(ranks)
                .ToLookup(cost => cost.Item, cost => (double)cost.Count);
            double at = Middle(players.Select(player => player.Teams.Where(team => team.Team.Level >= to).Select(team => team.At)
                .FirstOrDefault(double.PositiveInfinity)));
            string when = at > Days * Day ? "later" : at < 2 * FirstHour ? Invariant($"{at:0} min") : Invariant($"{at / Day:0.#} days");
            return (string[])[$"{from} to {to}", .. items.Select(item => Short(FieldPlan.Positions * costs[item].Sum())), when];
        }));
    }
}
