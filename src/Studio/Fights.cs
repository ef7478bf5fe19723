using Toybox.Battle;
using Toybox.Config;
using Toybox.Content;

namespace Toybox.Studio;

/// <summary>./dev fight: shows a fight as text, statistics over many fights, or the recorded fights.</summary>
internal static class Fights
{
    private const string Recorded = "tests/Battle.Tests/Recorded";

    private const string Usage = """
        ./dev fight --stage 12 [--seed 7]       a stage against the starter team, step by step
          --steps                               with every step of the rules: results tried, conditions failed; also for a FILE
          --times 1000                          how often it is won, in how many turns, and what each fighter did
          --heroes 30001:10001:0:10002:40001    others, by position; 0 leaves one free
          --level 20 --star 5                   stronger or weaker ones; without it they have the enemy's level
          --foes 10402:0:131                    heroes or monsters in place of a stage
        ./dev fight --league 5000 [--level 60 --star 5]   all heroes in random teams: who wins too often (!) or too seldom, compared with its quality
        ./dev fight FILE                        a fight written as text, to try out new rows: see tests/Battle.Tests/Recorded
        ./dev fight --accept                    the recorded fights go as they do now; read the difference before you commit it
        """;

    public static int Run(string[] words)
    {
        bool withSteps = words.Contains("--steps");
        words = [.. words.Where(static word => word != "--steps")];
        try
        {
            switch (words)
            {
                case ["--accept"]: return Accept();
                case [var file] when File.Exists(file): Console.Write(RecordedFight.Read(file).Play(withSteps)); return 0;
            }
            var options = Options(words);
            if (options is null) return Help();
            return options.ContainsKey("stage") || options.ContainsKey("foes")
                ? Stage(options, withSteps)
                : options.ContainsKey("league") ? League(options)
                : Help();
        }
        catch (Exception e) when (e is FormatException or ArgumentException or InvalidOperationException or TableException)
        {
            Console.WriteLine(e.Message);
            return 1;
        }
    }

    private static int Help()
    {
        Console.WriteLine(Usage);
        return 2;
    }

    private static Dictionary<string, string>? Options(string[] words)
    {
        string[] known = ["stage", "league", "seed", "times", "heroes", "foes", "level", "star"];
        if (words.Length % 2 != 0 || words.Where((_, i) => i % 2 == 0).Any(word => !known.Contains(word.TrimStart('-')))) return null;
        return words.Chunk(2).ToDictionary(pair => pair[0].TrimStart('-'), pair => pair[1]);
    }

    private static int[]? Ids(Dictionary<string, string> options, string name) =>
        options.TryGetValue(name, out string? text) ? [.. text.Split(':').Select(int.Parse)] : null;

    private static int? Number(Dictionary<string, string> options, string name) =>
        options.TryGetValue(name, out string? text) ? int.Parse(text) : null;

    private static int Stage(Dictionary<string, string> options, bool withSteps)
    {
        var cfg = new CfgMgr(TableSet.Load(TableFiles.Read().Json));
        var team = new ReferenceTeam(cfg, new(cfg))
        {
            Heroes = Ids(options, "heroes") ?? ReferenceTeam.Starters,
            Level = Number(options, "level"), Star = Number(options, "star"),
        };
        var setup = Ids(options, "foes") is { } foes ? team.Against(foes) : team.Against(int.Parse(options["stage"]));
        setup = setup with { Seed = (ulong)(Number(options, "seed") ?? 1) };
        if (Number(options, "times") is { } times) Console.Write(FightStatistics.Of(setup, times));
        else Console.Write(FightText.Of(new(setup), withSteps));
        return 0;
    }

    private static int League(Dictionary<string, string> options)
    {
        var cfg = new CfgMgr(TableSet.Load(TableFiles.Read().Json));
        var league = new HeroLeague(cfg, new(cfg)) { Level = Number(options, "level") ?? 100, Star = Number(options, "star") };
        Console.Write(league.Play(int.Parse(options["league"]), (ulong)(Number(options, "seed") ?? 1)));
        return 0;
    }

    /// <summary>The milliseconds for a fight of about ninety turns, with a listener for all its events.</summary>
    internal static double Measure()
    {
        const int fights = 10;
        var script = FightScript.Parse(RecordedFight.Read(Path.Combine(Recorded, "brawl.txt")).Script);
        int events = 0;
        return Bench.Median(50, () =>
        {
            for (int i = 0; i < fights; i++)
            {
                var fight = script.CreateFight();
                fight.Happened += _ => events++;
                fight.Start();
                fight.RunToEnd();
            }
        }) / fights;
    }

    private static int Accept()
    {
        int changed = 0;
        foreach (string file in Directory.GetFiles(Recorded, "*.txt").Order())
        {
            if (!RecordedFight.Read(file).Accept(file)) continue;
            changed++;
            Console.WriteLine($"{file} has changed. See: git diff {file}");
        }
        if (changed == 0) Console.WriteLine("All recorded fights go as before.");
        return 0;
    }
}
