using System.Diagnostics;
using System.Globalization;

namespace Toybox.Studio;

internal static partial class Bench
{
    private static IEnumerable<Figure> StartFigures => [new("program start to the loading screen", "ms", 1000, ToLoadingScreen)];

    /// <summary>Starts the program itself, in a window of its own.</summary>
    private static double ToLoadingScreen()
    {
        string folder = Directory.CreateTempSubdirectory("toybox-start").FullName;
        string game = Path.Combine(AppContext.BaseDirectory, "Toybox.Game.dll");
        double best = double.MaxValue;
        for (int i = 0; i < 5; i++)
        {
            using var program = Process.Start(new ProcessStartInfo("dotnet", [game, "--time", "--data", folder]) { RedirectStandardOutput = true })!;
            string said = program.StandardOutput.ReadToEnd();
            program.WaitForExit();
            if (double.TryParse(said, CultureInfo.InvariantCulture, out double ms)) best = Math.Min(best, ms);
        }
        Directory.Delete(folder, true);
        return best;
    }
}
