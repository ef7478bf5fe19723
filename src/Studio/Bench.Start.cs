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
        new("a frame of the login screen, 720 x 1280", "ms", 16, static () => FrameOf(static _ => { })),
        new("a frame of the hub over the whole town, 720 x 1280", "ms", 16, static () => FrameOf(ToHub)),
    ];

    /// <summary>A frame of the place to which the way leads from the login screen.</summary>
    private static double FrameOf(Action<GameProgram> way)
    {
        string folder = Directory.CreateTempSubdirectory("toybox-frame").FullName;
        double best;
        var window = GameWindow.Unseen();
        using (var program = new GameProgram(new() { Folder = folder, Inhabitants = 5 }, window))
        {
            program.Until(() => UIMgr.Ins.isOpen<global::Main.LoginUI>(), 60_000, "the login screen");
            way(program);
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

    private static void ToHub(GameProgram program)
    {
        program.Host.Run(static () => UIMgr.Ins.getView<global::Main.LoginUI>()!.m_startBtn.FireClick());
        program.Until(() => UIMgr.Ins.isOpen<global::Main.StartUI>(), 60_000, "the hub");
        program.Host.Run(static () =>
        {
            // With all houses.
            NetworkMgr.inst.m_HttpAfkCheck!.stageId = Toybox.Config.JsonManager.mapCfgs[^1].id;
            UIMgr.Ins.OpenView<global::Main.StartUI>();
        });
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
