using System.Diagnostics;
using Toybox.Engine;

namespace Toybox.Studio;

/// <summary>Measures what has a goal. The middle one of several rounds counts, unless a figure's name says otherwise.</summary>
internal static partial class Bench
{
    /// <param name="IsAlone">Whether it needs its own process, because earlier measurements would affect it.</param>
    /// <param name="Shared">A text in the names of figures that need their own process but come from the same measurement.</param>
    private sealed record Figure(string Name, string Unit, double Goal, Func<double> Measure, bool IsAlone = false, string? Shared = null);

    private const string Here = "--here";

    private static readonly Dictionary<string, string> SaidAlone = [];

    private static IEnumerable<Figure> Figures =>
    [
        new("a second of an idle game, 500 objects, 200 timers", "ms", 2, IdleGame),
        .. StartFigures,
        .. OpeningFigures,
        .. WindowFigures,
        .. TableFigures,
        .. UiFigures,
        .. WidgetFigures,
        .. HeroFigures,
        new("the first music, rendered beside the start", "ms", 600, Sounds.FirstMusic),
        new("a whole fight of five against five", "ms", 3, Fights.Measure),
        .. ServerFigures,
        .. SummonFigures,
        .. ExpeditionFigures,
        .. World(),
        .. TowerFigures,
    ];

    public static int Run(string[] words)
    {
        if (words is [OneRound]) return OpenAllOnce();
        bool met = true;
        var figures = Figures.Where(f => words.Length == 0 || words.Any(w => f.Name.Contains(w, StringComparison.OrdinalIgnoreCase))).ToList();
        foreach (var figure in figures)
        {
            double value = figure.IsAlone && figures.Count > 1 && !words.Contains(Here) ? MeasureAlone(figure) : figure.Measure();
            bool good = value <= figure.Goal;
            met &= good;
            Console.WriteLine($"{figure.Name,-64} {value,9:0.###} {figure.Unit,-5} goal {figure.Goal:0.###} {(good ? "" : "  MISSED")}");
        }
        return met ? 0 : 1;
    }

    private static double MeasureAlone(Figure figure)
    {
        string words = figure.Shared ?? figure.Name;
        if (!SaidAlone.TryGetValue(words, out string? said))
        {
            said = SaidAlone[words] = RunAlone(Here, words);
            foreach (string detail in said.Split('\n').Where(static line => line.StartsWith(' '))) Console.WriteLine(detail);
        }
        int at = said.IndexOf(figure.Name, StringComparison.Ordinal);
        return at < 0 ? double.NaN : double.Parse(said[(at + figure.Name.Length)..].Split(' ', StringSplitOptions.RemoveEmptyEntries)[0]);
    }

    /// <summary>The output of the bench in a separate process.</summary>
    private static string RunAlone(params string[] words)
    {
        string program = Path.Combine(AppContext.BaseDirectory, "Toybox.Studio.dll");
        using var alone = Process.Start(new ProcessStartInfo("dotnet", [program, "bench", .. words]) { RedirectStandardOutput = true })!;
        string said = alone.StandardOutput.ReadToEnd();
        alone.WaitForExit();
        return said;
    }

    /// <summary>The median time of the given number of rounds, in milliseconds.</summary>
    internal static double Median(int rounds, Action action) => Median([.. Enumerable.Range(0, rounds).Select(_ => Time(action))]);

    private static double Median(double[] values) => values.Order().ElementAt(values.Length / 2);

    internal static double Time(Action action)
    {
        long started = Stopwatch.GetTimestamp();
        action();
        return Stopwatch.GetElapsedTime(started).TotalMilliseconds;
    }

    private static double IdleGame()
    {
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            for (int i = 0; i < 500; i++) new SceneObject("thing").Add<Turning>();
            for (int i = 0; i < 200; i++) TimerManager.instance.doLoop(100 + i * 10, Nothing);
        });
        return Median(30, () => host.Advance(1000));
    }

    private static void Nothing() { }

    private sealed class Turning : SceneComponent
    {
        private float turn;
        protected override void OnFrame() => turn += (float)GameClock.Current.FrameSeconds;
    }
}
