/*
 * Runs fights from the command line and prints their outcome. Run sorts the words into one of four
 * jobs: rewriting the recorded fights, playing one file, fighting a stage or chosen foes, or
 * playing a league. The last two read their options from name and value pairs and load the tables
 * anew before they build a setup. Exit codes are 0 for a finished job, 1 for an error that is
 * printed as a message, and 2 when the usage is shown. Measure stands apart from the command and
 * times one recorded fight. RecordedFolder is a relative path, so it depends on the working
 * directory.
 */
using Toybox.Battle;
using Toybox.Config;
using Toybox.Content;

namespace Toybox.Studio;

/// <summary>./dev fight: shows a fight as text, statistics over many fights, or the recorded fights.</summary>
internal static class Fights
{
    /// <summary>The folder with fights that a test compares with how they go now.</summary>
    private const string RecordedFolder = "tests/Battle.Tests/Recorded";

    /// <summary>
    /// Options that take a value must also be listed in ReadOptions, or they lead back to this
    /// text. The two without a value, --steps and --accept, are handled in Run.
    /// </summary>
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
        // This switch has no value, so it is taken out before the other words are paired. It may
        // therefore stand anywhere.
        bool withSteps = words.Contains("--steps");
        words = [.. words.Where(static word => word != "--steps")];
        try
        {
            if (words is ["--accept"]) return AcceptRecordedFights();
            // A single word that isn't an existing file goes on to ReadOptions, where the odd
            // count leads to the usage.
            if (words is [var file] && File.Exists(file))
            {
                Console.Write(RecordedFight.Read(file).Play(withSteps));
                return 0;
            }
            var options = ReadOptions(words);
            if (options is null) return PrintUsage();
            // If --league is given together with --stage or --foes, the league is ignored. No
            // words at all give an empty dictionary, which ends in the usage.
            if (options.ContainsKey("stage") || options.ContainsKey("foes")) return FightEnemies(options, withSteps);
            return options.ContainsKey("league") ? FightLeague(options) : PrintUsage();
        }
        catch (Exception e) when (e is FormatException or ArgumentException or InvalidOperationException or TableException)
        {
            // Bad input ends here with its message only, for example a number that int.Parse can't
            // read or an option given twice. Other kinds of exceptions pass through.
            Console.WriteLine(e.Message);
            return 1;
        }
    }

    private static int PrintUsage()
    {
        Console.WriteLine(Usage);
        return 2;
    }

    /// <summary>Reads pairs of a name and a value, such as "--stage 12". Returns null if there is anything else.</summary>
    private static Dictionary<string, string>? ReadOptions(string[] words)
    {
        string[] known = ["stage", "league", "seed", "times", "heroes", "foes", "level", "star"];
        if (words.Length % 2 != 0) return null;
        // "--stage 12 --seed 7" becomes (stage, 12) and (seed, 7). All leading dashes are cut, so
        // "-seed" works too. A repeated name makes ToDictionary throw an ArgumentException, which
        // Run reports.
        var pairs = words.Chunk(2).Select(pair => (Name: pair[0].TrimStart('-'), Value: pair[1])).ToList();
        return pairs.TrueForAll(pair => known.Contains(pair.Name)) ? pairs.ToDictionary(pair => pair.Name, pair => pair.Value) : null;
    }

    /// <summary>
    /// Keeps the order and the zeros, because the index is the position: "30001:0:10002" gives
    /// three entries with the middle one free. Null means that the option is absent, so that
    /// callers can choose a default with ??.
    /// </summary>
    private static int[]? Ids(Dictionary<string, string> options, string name) =>
        options.TryGetValue(name, out string? text) ? [.. text.Split(':').Select(int.Parse)] : null;

    private static int? Number(Dictionary<string, string> options, string name) =>
        options.TryGetValue(name, out string? text) ? int.Parse(text) : null;

    /// <summary>Prints a fight, or the statistics of many fights with --times.</summary>
    private static int FightEnemies(Dictionary<string, string> options, bool withSteps)
    {
        var cfg = new CfgMgr(TableSet.Load(TableFiles.Read().Json));
        var team = new ReferenceTeam(cfg, new(cfg))
        {
            Heroes = Ids(options, "heroes") ?? ReferenceTeam.Starters,
            Level = Number(options, "level"), Star = Number(options, "star"),
        };
        // Foes take precedence over a stage. Reading options["stage"] directly relies on Run,
        // which comes here only if one of the two is present.
        var setup = Ids(options, "foes") is { } foes ? team.Against(foes) : team.Against(int.Parse(options["stage"]));
        setup = setup with { Seed = (ulong)(Number(options, "seed") ?? 1) };
        // With --times only the statistics are printed, and --steps has no effect.
        if (Number(options, "times") is { } times) Console.Write(FightStatistics.Of(setup, times));
        else Console.Write(FightText.Of(new(setup), withSteps));
        return 0;
    }

    private static int FightLeague(Dictionary<string, string> options)
    {
        var cfg = new CfgMgr(TableSet.Load(TableFiles.Read().Json));
        // The level falls back to 100, but a missing star is passed on as null.
        var league = new HeroLeague(cfg, new(cfg)) { Level = Number(options, "level") ?? 100, Star = Number(options, "star") };
        Console.Write(league.Play(int.Parse(options["league"]), (ulong)(Number(options, "seed") ?? 1)));
        return 0;
    }

    /// <summary>The milliseconds for a fight of about ninety turns, with a listener for all its events.</summary>
    internal static double Measure()
    {
        const int FightsPerRound = 10;
        // Read and parsed once outside the timed rounds, so that only creating and playing the
        // fights is measured.
        var script = FightScript.Parse(RecordedFight.Read(Path.Combine(RecordedFolder, "brawl.txt")).Script);
        int events = 0;
        return Bench.Median(rounds: 50, () =>
        {
            for (int i = 0; i < FightsPerRound; i++)
            {
                var fight = script.CreateFight();
                // Added before Start, so that events raised while the fight starts are counted
                // too.
                fight.Happened += _ => events++;
                fight.Start();
                fight.RunToEnd();
            }
        }) / FightsPerRound;
    }

    /// <summary>Writes the recorded fights anew, as they go now.</summary>
    private static int AcceptRecordedFights()
    {
        int changed = 0;
        // The list of files is complete before the first one is rewritten, and sorting keeps the
        // output in the same order on each run.
        foreach (string file in Directory.GetFiles(RecordedFolder, "*.txt").Order())
        {
            // Returns whether the file has changed.
            if (!RecordedFight.Read(file).Accept(file)) continue;
            changed++;
            Console.WriteLine($"{file} has changed. See: git diff {file}");
        }
        if (changed == 0) Console.WriteLine("All recorded fights go as before.");
        return 0;
    }
}
