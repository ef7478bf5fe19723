using static Toybox.Studio.FirstOpenings;

namespace Toybox.Studio;

// Within one process, a screen can only be opened for the first time once, so each round runs in its own process. The median of the three
// times counts.
internal static partial class Bench
{
    private const string OneRound = "--openings";
    private const int OpeningRounds = 3, OpeningsListed = 15;

    private static readonly string[] OpeningPlays =
    [
        "growth", "gear", "bag", "expedition", "expedition-lost", "dispatch", "activities", "races", "arena", "adventure", "social", "summon", "road", "fight", "tutorial",
    ];

    private static readonly string[] OpeningScenes =
    [
        "AccountPanel", "ActivityPanel", "CheckIn", "ConfigChecker", "Dispatch", "EquipGrowth", "ExpeditionCare", "ExpeditionFinds", "ExpeditionMap", "Fight", "Gear", "HeroAwake",
        "HeroGear", "HeroTalent", "ItemCell", "Leaderboard", "Map", "Phantom", "ResonanceSlots", "SceneProgress", "ServerList", "StoryDialogue", "TestBench",
    ];

    private static readonly Lazy<List<Opening>> Openings = new(MeasureOpenings);

    private static IEnumerable<Figure> OpeningFigures =>
    [
        new("the slowest first opening of a screen, up to its picture", "ms", 50, static () => Openings.Value.Max(static opening => opening.Ms)),
        new("the first opening of the shop", "ms", 50, static () => Openings.Value.Single(static opening => opening.Name == nameof(Main.ShopUI)).Ms),
        new("the first opening of the tasks", "ms", 50, static () => Openings.Value.Single(static opening => opening.Name == nameof(Main.TaskUI)).Ms),
    ];

    private static List<Opening> MeasureOpenings()
    {
        var rounds = Enumerable.Range(0, OpeningRounds)
            .Select(static _ => RunAlone(OneRound).Split('\n').Select(Opening.Read).OfType<Opening>().ToList()).ToList();
        var screens = rounds.SelectMany(static round => round).GroupBy(static opening => opening.Name)
            .Select(static times => (Middle: times.First() with { Ms = Median([.. times.Select(static time => time.Ms)]) }, Times: times))
            .OrderByDescending(static screen => screen.Middle.Ms).ToList();
        string ways = string.Join(", ", screens.CountBy(static screen => screen.Middle.Way).Select(static way => $"{way.Value} {way.Key}"));
        Console.WriteLine($"  {screens.Count} screens: {ways}; median {screens[screens.Count / 2].Middle.Ms:0} ms");
        foreach (var (middle, times) in screens.Take(OpeningsListed))
            Console.WriteLine($"  {middle.Name,-30} {middle.Ms,4:0} ms of {string.Join(", ", times.Select(static time => $"{time.Ms:0}"))}");
        return [.. screens.Select(static screen => screen.Middle)];
    }

    private static int OpenAllOnce()
    {
        var openings = new FirstOpenings();
        InRealWindow((program, window) =>
        {
            var walk = new ScreenWalk(program, window, openings);
            walk.Walk();
            foreach (string play in OpeningPlays) ScreenTimer.Play(play, window, openings);
            foreach (var scene in Scenes.SceneBook.Find(OpeningScenes)) ScreenTimer.Play(scene, window, openings);
            walk.OpenRestBare();
            return 0;
        }, logIn: (program, window) =>
        {
            program.Until(() => window.FramesShown > 1, 60_000, "the loading screen");
            new ScreenWalk(program, window, openings).LogIn(GrownName);
        });
        openings.All.ForEach(Console.WriteLine);
        return 0;
    }
}
