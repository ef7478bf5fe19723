using System.Diagnostics;
using Toybox.Engine;

namespace Toybox.Studio;

/// <summary>
/// ./dev bench: measures speed and memory, and compares each value with its goal. The median of several rounds counts, unless the name of a
/// measurement says otherwise.
/// </summary>
internal static partial class Bench
{
    /// <param name="Goal">The highest value that is good enough.</param>
    /// <param name="NeedsOwnProcess">Whether earlier measurements in the same process would affect it.</param>
    /// <param name="Group">A text in the names of all measurements that are made together in one separate process.</param>
    private sealed record Measurement(
        string Name, string Unit, double Goal, Func<double> Measure, bool NeedsOwnProcess = false, string? Group = null);

    /// <summary>Tells a separate process of the bench that it must not start another one.</summary>
    private const string InThisProcess = "--here";

    private const double FrameSeconds = 1 / 60.0;

    /// <summary>What the separate processes printed, by the names or groups that they measured.</summary>
    private static readonly Dictionary<string, string> OutputsOfProcesses = [];

    private static IEnumerable<Measurement> AllMeasurements =>
    [
        new("a second of an idle game, 500 objects, 200 timers", "ms", Goal: 2, IdleGame),
        .. StartMeasurements,
        .. OpeningMeasurements,
        .. WindowMeasurements,
        .. TableMeasurements,
        .. UiMeasurements,
        .. WidgetMeasurements,
        .. HeroMeasurements,
        new("the first music, rendered beside the start", "ms", Goal: 600, Sounds.FirstMusic),
        new("a whole fight of five against five", "ms", Goal: 3, Fights.Measure),
        .. ServerMeasurements,
        .. SummonMeasurements,
        .. ExpeditionMeasurements,
        .. WorldMeasurements,
        .. TowerMeasurements,
    ];

    public static int Run(string[] words)
    {
        // This process was started by another one, to open every screen for the first time.
        if (words is [OneRound]) return OpenAllOnce();
        bool IsWanted(Measurement measurement) =>
            words.Length == 0 || words.Any(word => measurement.Name.Contains(word, StringComparison.OrdinalIgnoreCase));
        var wanted = AllMeasurements.Where(IsWanted).ToList();
        // Then no earlier measurement affects the first one.
        bool isProcessFresh = wanted.Count == 1 || words.Contains(InThisProcess);
        bool areAllGoalsMet = true;
        foreach (var measurement in wanted)
        {
            double value = measurement.NeedsOwnProcess && !isProcessFresh ? MeasureInOwnProcess(measurement) : measurement.Measure();
            bool isGoalMet = value <= measurement.Goal;
            areAllGoalsMet &= isGoalMet;
            Console.WriteLine(
                $"{measurement.Name,-64} {value,9:0.###} {measurement.Unit,-5} goal {measurement.Goal:0.###} {(isGoalMet ? "" : "  MISSED")}");
        }
        return areAllGoalsMet ? 0 : 1;
    }

    private static double MeasureInOwnProcess(Measurement measurement)
    {
        string wanted = measurement.Group ?? measurement.Name;
        if (!OutputsOfProcesses.TryGetValue(wanted, out string? output))
        {
            output = OutputsOfProcesses[wanted] = RunInOwnProcess(InThisProcess, wanted);
            // Details are the indented lines.
            foreach (string detail in output.Split('\n').Where(static line => line.StartsWith(' '))) Console.WriteLine(detail);
        }
        // The value follows the name, as Run() prints it.
        int nameStart = output.IndexOf(measurement.Name, StringComparison.Ordinal);
        // Without a result, the goal is missed: NaN is never below it.
        if (nameStart < 0) return double.NaN;
        string afterName = output[(nameStart + measurement.Name.Length)..];
        return double.Parse(afterName.Split(' ', StringSplitOptions.RemoveEmptyEntries)[0]);
    }

    /// <summary>Runs the bench in a separate process, and returns its output.</summary>
    private static string RunInOwnProcess(params string[] words)
    {
        string program = Path.Combine(AppContext.BaseDirectory, "Toybox.Studio.dll");
        using var process = Process.Start(new ProcessStartInfo("dotnet", [program, "bench", .. words]) { RedirectStandardOutput = true })!;
        string output = process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        return output;
    }

    /// <summary>The median time of the given number of rounds, in milliseconds.</summary>
    internal static double Median(int rounds, Action action) => Median([.. Enumerable.Range(0, rounds).Select(_ => Time(action))]);

    private static double Median(double[] values) => values.Order().ElementAt(values.Length / 2);

    /// <summary>How many milliseconds the action takes.</summary>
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
            for (int i = 0; i < 200; i++) TimerManager.instance.doLoop(100 + i * 10, DoNothing);
        });
        return Median(rounds: 30, () => host.Advance(ms: 1000));
    }

    private static void DoNothing() { }

    private sealed class Turning : SceneComponent
    {
        private float turn;
        protected override void OnFrame() => turn += (float)GameClock.Current.FrameSeconds;
    }
}
