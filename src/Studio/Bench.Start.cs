using System.Diagnostics;
using System.Globalization;
using Toybox.Client;
using Toybox.Desktop;
using Toybox.Game;

namespace Toybox.Studio;

internal static partial class Bench
{
    private static IEnumerable<Figure> StartFigures => 
    [
        new("program start to the loading screen", "ms", 1000, ToLoadingScreen),
        new("a frame of the login screen, 720 x 1280", "ms", 16, LoginFrame),
    ];

    private static double LoginFrame()
    {
        string folder = Directory.CreateTempSubdirectory("toybox-login").FullName;
        double best;
        var window = GameWindow.Unseen();
        using (var program = new GameProgram(new() { Folder = folder, Inhabitants = 5 }, window))
        {
            program.Until(() => UIMgr.Ins.isOpen<global::Main.LoginUI>(), 60_000, "the login screen");
            program.Pass(3000);
            best = Best(100, () =>
            {
                window.Frame(program.Host, 1 / 60.0);
                window.WaitForPicture();
            });
        }
        Directory.Delete(folder, true);
        return best;
    }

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
