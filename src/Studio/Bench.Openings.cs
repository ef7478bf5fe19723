using static Toybox.Studio.FirstOpenings;

namespace Toybox.Studio;

// ./dev bench: how long screens take when they are opened for the first time. Within one process, each screen has only one first opening,
// so each round runs in its own process. The median of the three times counts. A round begins with a "walk", which taps the buttons of the whole
// game.
internal static partial class Bench
{
    /// <summary>With this word, the process opens every screen once, and prints the times.</summary>
    private const string OneRound = "--openings";
    private const int OpeningRounds = 3, SlowestPrinted = 15;

    /// <summary>Scripts of tests/plays that reach screens which the walk doesn't.</summary>
    private static readonly string[] OpeningPlays =
    [
        "growth", "gear", "bag", "expedition", "expedition-lost", "dispatch", "activities", "races", "arena", "adventure", "social", "summon",
        "road", "fight", "tutorial",
    ];

    /// <summary>Gallery scenes with screens that neither the walk nor a script reaches.</summary>
    private static readonly string[] OpeningScenes =
    [
        "AccountPanel", "ActivityPanel", "CheckIn", "ConfigChecker", "Dispatch", "EquipGrowth", "ExpeditionCare", "ExpeditionFinds", "ExpeditionMap",
        "Fight", "Gear", "HeroAwake", "HeroGear", "HeroTalent", "ItemCell", "Leaderboard", "Map", "Phantom", "ResonanceSlots", "SceneProgress",
        "ServerList", "StoryDialogue", "TestBench",
    ];

    private static readonly Lazy<List<Opening>> Openings = new(MeasureOpenings);

    private static IEnumerable<Measurement> OpeningMeasurements =>
    [
        new("the slowest first opening of a screen, up to its picture", "ms", Goal: 50, static () => Openings.Value.Max(static o => o.Ms)),
        new("the first opening of the shop", "ms", Goal: 50, static () => OpeningMs(nameof(Main.ShopUI))),
        new("the first opening of the tasks", "ms", Goal: 50, static () => OpeningMs(nameof(Main.TaskUI))),
    ];

    private static double OpeningMs(string screen) => Openings.Value.Single(opening => opening.Name == screen).Ms;

    /// <summary>For each screen, one opening with the median time of all rounds.</summary>
    private static List<Opening> MeasureOpenings()
    {
        var all = new List<Opening>();
        for (int round = 0; round < OpeningRounds; round++)
        {
            string[] lines = RunInOwnProcess(OneRound).Split('\n');
            // Read() returns null for the other lines of the output.
            all.AddRange(lines.Select(Opening.Read).OfType<Opening>());
        }
        var screens = all.GroupBy(static opening => opening.Name).Select(static rounds => (Median: WithMedianTime(rounds), Rounds: rounds))
            .OrderByDescending(static screen => screen.Median.Ms).ToList();
        string ways = string.Join(", ", screens.CountBy(static screen => screen.Median.Way).Select(static way => $"{way.Value} {way.Key}"));
        Console.WriteLine($"  {screens.Count} screens: {ways}; median {screens[screens.Count / 2].Median.Ms:0} ms");
        foreach (var (median, rounds) in screens.Take(SlowestPrinted))
            Console.WriteLine($"  {median.Name,-30} {median.Ms,4:0} ms of {string.Join(", ", rounds.Select(static round => $"{round.Ms:0}"))}");
        return [.. screens.Select(static screen => screen.Median)];

        static Opening WithMedianTime(IEnumerable<Opening> rounds) =>
            rounds.First() with { Ms = Median([.. rounds.Select(static round => round.Ms)]) };
    }

    /// <summary>One round, in a process of its own: prints each opening on a line.</summary>
    private static int OpenAllOnce()
    {
        var openings = new FirstOpenings();
        InRealWindow((program, window) =>
        {
            var walk = new ScreenWalk(program, window, openings);
            walk.Walk();
            foreach (string play in OpeningPlays) ScreenTimer.Play(play, window, openings);
            foreach (var scene in Scenes.SceneBook.Find(OpeningScenes)) ScreenTimer.Play(scene, window, openings);
            walk.OpenRemainingScreens();
            return 0; // There is no value to measure.
        }, logIn: (program, window) =>
        {
            // The program's start has its own measurement.
            program.Until(() => window.FramesShown > 1, limitMs: 60_000, "the loading screen");
            new ScreenWalk(program, window, openings).LogIn(GrownName);
        });
        openings.All.ForEach(Console.WriteLine);
        return 0;
    }
}
