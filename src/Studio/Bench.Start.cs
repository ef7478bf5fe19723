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
        new("program start to the loading screen", "ms", 400, ToLoadingScreen),
        new("./dev run to the login, nothing changed", "s", 2, RunToLogin),
        new("the login of a grown account, through all its services", "ms", 300, WholeLogin, IsAlone: true),
        new("a frame of the login screen, 720 x 1280", "ms", 16, static () => FrameOf(static _ => { })),
        new("a frame of the hub over the whole town, 720 x 1280", "ms", 16, static () => FrameOf(ToHub)),
        new("a frame of the trials, with five heroes in the ring", "ms", 16, static () => FrameOf(ToTrials)),
        new("memory in a fight", "MB", 400, FightMemory, IsAlone: true),
    ];

    /// <summary>The time per frame at the place that is reached from the login screen by the given function.</summary>
    private static double FrameOf(Action<GameProgram> way)
    {
        string folder = Directory.CreateTempSubdirectory("toybox-frame").FullName;
        double frame;
        var window = GameWindow.Offscreen();
        using (var program = new GameProgram(new() { Folder = folder, Inhabitants = 5, NoTutorial = true, NoPopUps = true }, window))
        {
            program.Until(() => UIMgr.Ins.isOpen<global::Main.LoginUI>(), 60_000, "the login screen");
            way(program);
            program.Pass(3000);
            frame = Median(100, () =>
            {
                window.Frame(program.Host, 1 / 60.0);
                window.WaitForDrawing();
            });
        }
        Directory.Delete(folder, true);
        return frame;
    }

    private static void ToHub(GameProgram program)
    {
        program.Host.Run(static () => UIMgr.Ins.getView<global::Main.LoginUI>()!.m_startBtn.SimulateClick());
        program.Until(() => UIMgr.Ins.isOpen<global::Main.StartUI>(), 60_000, "the hub");
        program.Host.Run(static () =>
        {
            // With all buildings unlocked.
            NetworkMgr.inst.m_HttpAfkCheck!.stageId = Toybox.Config.JsonManager.mapCfgs[^1].id;
            UIMgr.Ins.OpenView<global::Main.StartUI>();
        });
    }

    private static void ToTrials(GameProgram program)
    {
        LogInGrown(program);
        program.Host.Run(static () => global::Main.StartUI.Open(2));
    }

    /// <summary>Starts the program itself, in a window of its own.</summary>
    private static double ToLoadingScreen() =>
        Median([.. Starts(5, "dotnet", Path.Combine(AppContext.BaseDirectory, "Toybox.Game.dll")).Select(static start => start.LoadingMs)]);

    /// <summary>The first round builds, if anything has changed.</summary>
    private static double RunToLogin() => Median([.. Starts(4, "./dev", "run").Skip(1).Select(static start => start.LoginSeconds)]);

    private static List<(double LoadingMs, double LoginSeconds)> Starts(int rounds, string command, string first)
    {
        string folder = Directory.CreateTempSubdirectory("toybox-start").FullName;
        List<(double, double)> starts = [];
        for (int i = 0; i < rounds; i++)
        {
            var clock = Stopwatch.StartNew();
            using var program = Process.Start(new ProcessStartInfo(command, [first, "--time", "--data", folder]) { RedirectStandardOutput = true })!;
            string? loading = program.StandardOutput.ReadLine(), login = program.StandardOutput.ReadLine();
            starts.Add(login == null ? (double.NaN, double.NaN) : (double.Parse(loading!, CultureInfo.InvariantCulture), clock.Elapsed.TotalSeconds));
            program.WaitForExit();
        }
        Directory.Delete(folder, true);
        return starts;
    }

    /// <summary>From the first call to the last service's answer, with frames drawn meanwhile; without the pauses of the loading screen.</summary>
    private static double WholeLogin()
    {
        string folder = Directory.CreateTempSubdirectory("toybox-login").FullName;
        var options = new GameOptions { Folder = folder, NoTutorial = true, NoPopUps = true };
        using (var program = new GameProgram(options)) LogInGrown(program);
        var times = new double[3];
        for (int i = 0; i < times.Length; i++)
        {
            using var program = new GameProgram(options, RealWindow());
            program.Until(static () => UIMgr.Ins.isOpen<global::Main.LoginUI>(), 60_000, "the login screen");
            program.Pass(3000);
            var login = program.Host.Run(async () =>
            {
                var clock = Stopwatch.StartNew();
                await UIMgr.Ins.getView<global::Main.LoginUI>()!.Login(GrownName);
                await StartServices.Current.Run(LoadingStep.GlobalInfo);
                await StartServices.Current.Run(LoadingStep.UserInfo);
                return clock.Elapsed.TotalMilliseconds;
            });
            program.Until(() => login.IsCompleted, 60_000, "the login");
            Console.WriteLine($"  {login.Result:0} ms");
            times[i] = login.Result;
        }
        Directory.Delete(folder, true);
        return Median(times);
    }

    /// <summary>The memory of the whole process, including the game's own server.</summary>
    private static double FightMemory()
    {
        double most = 0;
        InHub((program, _) =>
        {
            program.Host.Run(static () => StartMgr.inst.LoadBattleScene("map1", Toybox.Config.E_BATTLE_STAGE.Story));
            program.Until(static () => UIMgr.Ins.isOpen<global::Main.ReadyUI>(), 60_000, "the formation screen");
            program.Pass(2000);
            program.Host.Run(static () => UIMgr.Ins.getView<global::Main.ReadyUI>()!.m_fightBtn.SimulateClick());
            for (int second = 0; second < 8; second++)
            {
                program.Pass(1000);
                using var process = Process.GetCurrentProcess();
                most = Math.Max(most, process.WorkingSet64 / 1e6);
            }
        });
        return most;
    }

    private static void InHub(Action<GameProgram, GameWindow> act)
    {
        string folder = Directory.CreateTempSubdirectory("toybox-hub").FullName;
        var window = GameWindow.Offscreen();
        using (var program = new GameProgram(new() { Folder = folder, NoTutorial = true, NoPopUps = true }, window))
        {
            program.Until(static () => UIMgr.Ins.isOpen<global::Main.LoginUI>(), 60_000, "the login screen");
            program.Host.Run(static () => UIMgr.Ins.getView<global::Main.LoginUI>()!.m_startBtn.SimulateClick());
            program.Until(static () => UIMgr.Ins.isOpen<global::Main.StartUI>(), 60_000, "the hub");
            program.Pass(3000);
            act(program, window);
        }
        Directory.Delete(folder, true);
    }
}
