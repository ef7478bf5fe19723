using Toybox.Battle;
using Toybox.Config;
using Toybox.Content;

namespace Toybox.Studio;

/// <summary>./dev fight: a fight as text, what many of them come to, and the recorded ones.</summary>
internal static class Fights
{
    private const string Recorded = "tests/Battle.Tests/Recorded";

    private const string Usage = """
        ./dev fight --stage 12 [--seed 7]       a stage against the starter team, step by step
          --times 1000                          how often it is won, in how many turns, and what each fighter did
          --heroes 30001:10001:0:10002:40001    others, by position; 0 leaves one free
          --level 20 --star 5                   stronger or weaker ones; without it they have the enemy's level
        ./dev fight FILE                        a fight written as text, to try out new rows: see tests/Battle.Tests/Recorded
        ./dev fight --accept                    the recorded fights go as they do now; read the difference before you commit it
        """;

    public static int Run(string[] words)
    {
        try
        {
            switch (words)
            {
                case ["--accept"]: return Accept();
                case [var file] when File.Exists(file): Console.Write(RecordedFight.Read(file).Play()); return 0;
            }
            var options = Options(words);
            return options is not null && options.ContainsKey("stage") ? Stage(options) : Help();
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
        string[] known = ["stage", "seed", "times", "heroes", "level", "star"];
        if (words.Length % 2 != 0 || words.Where((_, i) => i % 2 == 0).Any(word => !known.Contains(word.TrimStart('-')))) return null;
        return words.Chunk(2).ToDictionary(pair => pair[0].TrimStart('-'), pair => pair[1]);
    }

    /// <summary>The tables as the game reads them.</summary>
    internal static TrialTeam Team(Func<CfgMgr, BattleTables, TrialTeam> make)
    {
        var cfg = new CfgMgr(TableSet.Load(new TableSources().Json));
        return make(cfg, new(cfg));
    }

    private static int Stage(Dictionary<string, string> options)
    {
        int? Number(string name) => options.TryGetValue(name, out string? text) ? int.Parse(text) : null;
        var team = Team((cfg, tables) => new(cfg, tables)
        {
            Heroes = options.TryGetValue("heroes", out string? heroes) ? [.. heroes.Split(':').Select(int.Parse)] : TrialTeam.Starters,
            Level = Number("level"), Star = Number("star"),
        });
        var setup = team.Against(Number("stage")!.Value) with { Seed = (ulong)(Number("seed") ?? 1) };
        if (Number("times") is { } times) Console.Write(FightStatistics.Of(setup, times));
        else Console.Write(FightText.Of(new(setup)));
        return 0;
    }

    /// <summary>Milliseconds of a fight of some ninety turns, with everything that happens in it being told.</summary>
    internal static double Measure()
    {
        const int fights = 10;
        var script = FightScript.Parse(RecordedFight.Read(Path.Combine(Recorded, "brawl.txt")).Script);
        int events = 0;
        return Bench.Best(50, () =>
        {
            for (int i = 0; i < fights; i++)
            {
                var fight = script.Fight();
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
