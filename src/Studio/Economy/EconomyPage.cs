using System.Globalization;
using System.Text;
using Toybox.Battle;
using Toybox.Config;

namespace Toybox.Studio;

/// <summary>./dev data economy: what the tables come to for nine invented players, as the page economy.md.</summary>
internal sealed class EconomyPage
{
    private const int Players = 9, Days = 30;

    private static readonly (string Name, double Minutes)[] Moments =
        [("10分钟", 10), ("30分钟", 30), ("1小时", 60), ("1天", 1440), ("2天", 2880), ("3天", 4320), ("1周", 10080), ("2周", 20160), ("30天", 43200)];

    private static readonly (int Item, string Name)[] Goods =
        [(1, "金币"), (201, "英雄经验"), (202, "进阶石"), (2, "钻石"), (204, "高级召唤券"), (203, "普通召唤券"), (3, "探索点"), (213, "天赋残页"), (207, "共鸣石")];

    private readonly CfgMgr cfg = new(TableSet.Load(TableFiles.Read().Json));
    private readonly ModelPlayer[] players = new ModelPlayer[Players], plain = new ModelPlayer[Players];
    private readonly StringBuilder page = new();

    public static string Write()
    {
        var page = new EconomyPage();
        var fights = new BattleTables(page.cfg);
        Parallel.For(0, Players, i => (page.players[i] = new(page.cfg, fights, (ulong)i + 1) { Moments = [.. Moments.Select(moment => moment.Minutes)] }).PlayDays(Days));
        Parallel.For(0, Players, i => (page.plain[i] = new(page.cfg, fights, (ulong)i + 1) { Moments = [.. Moments.Select(moment => moment.Minutes)], KeepsFirstHeroes = true }).PlayDays(7));
        page.Pace();
        page.WithoutSummoning();
        page.FirstHour();
        page.Fights();
        page.Income();
        page.Costs();
        return page.page.ToString();
    }

    private void Line(string text) => page.Append(text).Append('\n');
    private static string Text(FormattableString text) => text.ToString(CultureInfo.InvariantCulture);
    private static string Short(double number) => number switch { >= 1e6 => Text($"{number / 1e6:0.#}M"), >= 1e4 => Text($"{number / 1e3:0}k"), >= 10 => Text($"{number:0}"), _ => Text($"{number:0.#}") };
    private static double Middle(IEnumerable<double> values) => values.Order().ElementAt(Players / 2);
    private double Middle(int moment, Func<ModelPlayer.Look, double> value) => Middle(players.Select(player => value(player.Looks[moment])));
    private string Num(double stage) => stage > cfg.mapCfg.cfgData.Count ? "通关" : cfg.mapCfg[(int)stage].num;

    private void Pace()
    {
        Line("# What the numbers come to\n");
        Line(Text($"Written by `./dev data economy`, which lets {Players} invented players play {Days} days: an hour and half an hour more on the first day, later twice 25 minutes, free of charge. They fight real fights and draw real heroes, but use no runes, talents, awakening, beasts or ranks of gear. The middle one counts; \"from to\" are the slowest and the fastest. Don't edit this page: change the tables and write it anew.\n"));
        Line("| after | next stage | from to | tower | realm | heroes' level | stars | gear, stars | player | power |\n|---|---|---|---|---|---|---|---|---|---|");
        for (int i = 0; i < Moments.Length; i++)
            Line(Text($"| {Moments[i].Name} | {Num(Middle(i, look => look.Stage))} | {Num(players.Min(player => player.Looks[i].Stage))} {Num(players.Max(player => player.Looks[i].Stage))} | {Middle(i, look => look.Floor):0} | {Middle(i, look => look.Realm):0} | {Middle(i, look => look.Level):0} | {Middle(i, look => look.Star):0.#} | {Middle(i, look => look.GearGrade):0}, {Middle(i, look => look.GearStar):0} | {Middle(i, look => look.PlayerLevel):0} | {Short(Middle(i, look => look.Power))} |"));
    }

    private void WithoutSummoning()
    {
        Line("\n## Without summoning\n");
        Line("Nobody has to understand everything on the first evening: with five first heroes, their levels, found gear and idle rewards alone the story goes on as well.\n");
        Line("| after | next stage | from to | heroes' level | gear | player | power |\n|---|---|---|---|---|---|---|");
        for (int i = 0; i < plain[0].Looks.Count; i++)
        {
            var looks = plain.Select(player => player.Looks[i]).OrderBy(look => look.Stage).ToList();
            var middle = looks[Players / 2];
            Line(Text($"| {Moments[i].Name} | {Num(middle.Stage)} | {Num(looks[0].Stage)} {Num(looks[^1].Stage)} | {middle.Level:0} | {middle.GearGrade} | {middle.PlayerLevel} | {Short(middle.Power)} |"));
        }
    }

    private void FirstHour()
    {
        Line("\n## Something new in the first hour\n");
        foreach (var opening in cfg.systemCfg.cfgData.Where(feature => feature.openType == 1).GroupBy(feature => feature.openValue).OrderBy(group => group.Key))
        {
            double at = Middle(players.Select(player => player.Wins.Find(win => win.Stage == opening.Key - 1) is { Stage: > 0 } win ? win.At : 1e9));
            if (at <= 60) Line(Text($"- {at:0}分钟，{Num(opening.Key)}：{string.Join('、', opening.Select(feature => feature.name))}"));
        }
    }

    private void Fights()
    {
        Line("\n## How often a stage is fought\n\n| stages | won at once | at the second try | later | longest wait |\n|---|---|---|---|---|");
        foreach (var chapter in Enumerable.Range(1, 10))
        {
            var wins = players.SelectMany(player => player.Wins.Where(win => cfg.mapCfg[win.Stage].chapter == chapter)).ToList();
            if (wins.Count == 0) continue;
            var waits = players.SelectMany(player => player.Wins.Zip(player.Wins.Skip(1), (before, win) => (win.Stage, Hours: (win.At - before.At) / 60)))
                .Where(wait => cfg.mapCfg[wait.Stage].chapter == chapter).GroupBy(wait => wait.Stage).Select(stage => (stage.Key, Hours: stage.Select(wait => wait.Hours).Order().ElementAt(stage.Count() / 2))).MaxBy(wait => wait.Hours);
            Line(Text($"| chapter {chapter} | {100.0 * wins.Count(win => win.Tries == 1) / wins.Count:0}% | {100.0 * wins.Count(win => win.Tries == 2) / wins.Count:0}% | {100.0 * wins.Count(win => win.Tries > 2) / wins.Count:0}% | {waits.Hours:0} h before {Num(waits.Key)} |"));
        }
    }

    private void Income()
    {
        Line("\n## Income\n");
        (string Name, int From, int To)[] spans = [("first hour", -1, 2), ("rest of the first day", 2, 3), ("a day of the first week", 3, 6), ("a day of the second week", 6, 7), ("a day of the third and fourth", 7, 8)];
        Line("| | " + string.Join(" | ", Goods.Select(goods => goods.Name)) + " |\n|---|" + string.Concat(Goods.Select(_ => "---|")));
        foreach (var (name, from, to) in spans)
        {
            double days = to < 4 ? 1 : (Moments[to].Minutes - Moments[from].Minutes) / 1440;
            Line($"| {name} | " + string.Join(" | ", Goods.Select(goods => Short(Middle(players.Select(player => (Sum(player, to, goods.Item) - Sum(player, from, goods.Item)) / days))))) + " |");
        }
        Line("\nWhere it comes from in the first month:\n");
        foreach (var (item, name) in Goods)
        {
            var sources = players.SelectMany(player => player.Looks[^1].Earned).Where(entry => entry.Key.Item == item).GroupBy(entry => entry.Key.Source, entry => entry.Value).Select(source => (source.Key, Sum: source.Sum())).OrderByDescending(source => source.Sum).ToList();
            double all = sources.Sum(source => source.Sum);
            if (all > 0) Line($"- {name}: " + string.Join(", ", sources.Where(source => source.Sum > all * 0.03).Select(source => Text($"{source.Key} {100 * source.Sum / all:0}%"))));
        }

        static double Sum(ModelPlayer player, int look, int item) => look < 0 ? 0 : player.Looks[look].Earned.Where(entry => entry.Key.Item == item).Sum(entry => entry.Value);
    }

    private void Costs()
    {
        Line("\n## Costs\n\nFive heroes from one level to another, and when they were there:\n");
        Line("| level | gold | hero experience | advance stones | after |\n|---|---|---|---|---|");
        int[] levels = [1, 10, 20, 40, 60, 80, 100, 120, 140];
        foreach (var (from, to) in levels.Zip(levels.Skip(1)))
        {
            var rows = Enumerable.Range(from, to - from).Select(level => cfg.heroLevelCfg[level]).ToList();
            var ranks = cfg.heroAdvanceCfg.cfgData.Where(rank => rank.lv >= from && rank.lv < to).ToList();
            double days = Middle(players.Select(player => player.LevelAt.GetValueOrDefault(to, 1e9))) / 1440;
            Line($"| {from} to {to} | {Short(5 * (rows.Sum(row => (double)row.coin) + ranks.Sum(rank => (double)rank.coin)))} | {Short(5 * (rows.Sum(row => (double)row.item1) + ranks.Sum(rank => (double)rank.item1)))} | "
                + $"{Short(5 * ranks.Sum(rank => (double)rank.item2))} | {(days > Days ? "later" : days < 0.1 ? Text($"{days * 1440:0} min") : Text($"{days:0.#} days"))} |");
        }
        Line("\nWhat else gold goes into:\n");
        foreach (var grade in cfg.equipLvCfg.cfgData.Where(grade => grade.id > 2))
        {
            int stars = int.Parse(grade.maxStar.Split(':')[^1], CultureInfo.InvariantCulture);
            double exp = grade.needExp.Split(':').Take(stars).Sum(double.Parse);
            Line($"- four pieces of gear of grade {grade.id} to {stars} stars: {Short(4 * exp * grade.expChange + 4 * grade.needGold.Split(':').Sum(double.Parse))}, and {Short(4 * exp)} experience");
        }
        Line($"- a rune of quality 6 out of {Math.Pow(5, 4)} of quality 2: {Short(Enumerable.Range(2, 4).Sum(rune => Math.Pow(5, 5 - rune) * UsefulStuff.toCfgInt(cfg.runeInfoCfg[rune].mergeCost, 1, ':')))}");
        foreach (int level in new[] { 10, 30, 50 })
            Line($"- a beast to level {level}: {Short(Enumerable.Range(1, level - 1).Sum(row => (double)cfg.beastLvCfg[row].getCoinCount(1)))}, and {Short(Enumerable.Range(1, level - 1).Sum(row => (double)cfg.beastLvCfg[row].getExpCount(1)))} eggs");
    }
}
