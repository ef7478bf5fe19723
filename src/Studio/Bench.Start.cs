using System.Diagnostics;
using System.Globalization;
using Toybox.Client;
using Toybox.Desktop;
using Toybox.Game;

namespace Toybox.Studio;

// ./dev bench: the start of the program, the login, and the first screens.
internal static partial class Bench
{
    private static IEnumerable<Measurement> StartMeasurements =>
    [
        new("program start to the loading screen", "ms", Goal: 400, ToLoadingScreen),
        new("./dev run to the login, nothing changed", "s", Goal: 2, RunToLogin),
        new("the login of a grown account, through all its services", "ms", Goal: 300, WholeLogin, NeedsOwnProcess: true),
        new("a frame of the login screen, 720 x 1280", "ms", Goal: 16, static () => FrameOf(static _ => { })),
        new("a frame of the hub over the whole town, 720 x 1280", "ms", Goal: 16, static () => FrameOf(ToHub)),
        new("a frame of the trials, with five heroes in the ring", "ms", Goal: 16, static () => FrameOf(ToTrials)),
        new("memory in a fight", "MB", Goal: 400, FightMemory, NeedsOwnProcess: true),
    ];

    /// <summary>The median time of a frame in milliseconds.</summary>
    /// <param name="goThere">Goes from the login screen to the place that is measured.</param>
    private static double FrameOf(Action<GameProgram> goThere)
    {
        string folder = Directory.CreateTempSubdirectory("toybox-frame").FullName;
        double frame;
        // The program disposes its window.
        var window = GameWindow.Offscreen();
        using (var program = new GameProgram(new() { Folder = folder, Inhabitants = 5, NoTutorial = true, NoPopUps = true }, window))
        {
            program.Until(() => UIMgr.Ins.isOpen<global::Main.LoginUI>(), limitMs: 60_000, "the login screen");
            goThere(program);
            // Until the place has opened completely.
            program.Pass(ms: 3000);
            frame = Median(rounds: 100, () =>
            {
                window.Frame(program.Host, FrameSeconds);
                window.WaitForDrawing();
            });
        }
        Directory.Delete(folder, recursive: true);
        return frame;
    }

    private static void ToHub(GameProgram program)
    {
        program.Host.Run(static () => UIMgr.Ins.getView<global::Main.LoginUI>()!.m_startBtn.SimulateClick());
        program.Until(() => UIMgr.Ins.isOpen<global::Main.StartUI>(), limitMs: 60_000, "the hub");
        program.Host.Run(static () =>
        {
            // In the last stage of the story, all buildings are unlocked. Opening the hub again shows them.
            NetworkMgr.inst.m_HttpAfkCheck!.stageId = Toybox.Config.JsonManager.mapCfgs[^1].id;
            UIMgr.Ins.OpenView<global::Main.StartUI>();
        });
    }

    private static void ToTrials(GameProgram program)
    {
        LogInGrown(program);
        program.Host.Run(static () => global::Main.StartUI.Open(global::Main.StartUI.TrialsArea));
    }

    private static double ToLoadingScreen()
    {
        string game = Path.Combine(AppContext.BaseDirectory, "Toybox.Game.dll");
        return Median([.. StartGame(rounds: 5, "dotnet", game).Select(static start => start.LoadingMs)]);
    }

    /// <summary>The first round doesn't count, because it builds the program if anything has changed.</summary>
    private static double RunToLogin() => Median([.. StartGame(rounds: 4, "./dev", "run").Skip(1).Select(static start => start.LoginSeconds)]);

    /// <summary>Starts the game several times as its own process, and returns how long each start took to the loading and the login screen.</summary>
    private static List<(double LoadingMs, double LoginSeconds)> StartGame(int rounds, string command, string firstArgument)
    {
        string folder = Directory.CreateTempSubdirectory("toybox-start").FullName;
        List<(double, double)> starts = [];
        for (int i = 0; i < rounds; i++)
        {
            var clock = Stopwatch.StartNew();
            var processStart = new ProcessStartInfo(command, [firstArgument, "--time", "--data", folder]) { RedirectStandardOutput = true };
            using var program = Process.Start(processStart)!;
            // With --time, the game prints one line when the loading screen is visible, one at the login screen, and ends.
            string? loadingMs = program.StandardOutput.ReadLine();
            string? loginMs = program.StandardOutput.ReadLine();
            // The clock also counts what ./dev does before the program starts.
            double loginSeconds = clock.Elapsed.TotalSeconds;
            bool hasStarted = loginMs != null;
            starts.Add(hasStarted ? (double.Parse(loadingMs!, CultureInfo.InvariantCulture), loginSeconds) : (double.NaN, double.NaN));
            program.WaitForExit();
        }
        Directory.Delete(folder, recursive: true);
        return starts;
    }

    /// <summary>From the first call to the last service's answer, with frames drawn meanwhile; without the pauses of the loading screen.</summary>
    private static double WholeLogin()
    {
        string folder = Directory.CreateTempSubdirectory("toybox-login").FullName;
        var options = new GameOptions { Folder = folder, NoTutorial = true, NoPopUps = true };
        // Creates the account, and saves it in the folder. The measured logins load it from there.
        using (var program = new GameProgram(options)) LogInGrown(program);
        var times = new double[3];
        for (int i = 0; i < times.Length; i++)
        {
            using var program = new GameProgram(options, RealWindow());
            program.Until(static () => UIMgr.Ins.isOpen<global::Main.LoginUI>(), limitMs: 60_000, "the login screen");
            // About the time that a player needs to type a name.
            program.Pass(ms: 3000);
            var login = program.Host.Run(async () =>
            {
                var clock = Stopwatch.StartNew();
                await UIMgr.Ins.getView<global::Main.LoginUI>()!.Login(GrownName);
                await StartServices.Current.Run(LoadingStep.GlobalInfo);
                await StartServices.Current.Run(LoadingStep.UserInfo);
                return clock.Elapsed.TotalMilliseconds;
            });
            program.Until(() => login.IsCompleted, limitMs: 60_000, "the login");
            Console.WriteLine($"  {login.Result:0} ms");
            times[i] = login.Result;
        }
        Directory.Delete(folder, recursive: true);
        return Median(times);
    }

    /// <summary>The most memory that the whole process uses during a fight, in MB. The game's own server is part of the process.</summary>
    private static double FightMemory()
    {
        double highest = 0;
        InHub(program =>
        {
            program.Host.Run(static () => StartMgr.inst.LoadBattleScene("map1", Toybox.Config.E_BATTLE_STAGE.Story));
            program.Until(static () => UIMgr.Ins.isOpen<global::Main.ReadyUI>(), limitMs: 60_000, "the formation screen");
            program.Pass(ms: 2000);
            program.Host.Run(static () => UIMgr.Ins.getView<global::Main.ReadyUI>()!.m_fightBtn.SimulateClick());
            for (int second = 0; second < 8; second++)
            {
                program.Pass(ms: 1000);
                using var process = Process.GetCurrentProcess();
                highest = Math.Max(highest, process.WorkingSet64 / 1e6);
            }
        });
        return highest;
    }

    /// <summary>Logs a new player in, and measures something from the hub on.</summary>
    private static void InHub(Action<GameProgram> measure)
    {
        string folder = Directory.CreateTempSubdirectory("toybox-hub").FullName;
        var window = GameWindow.Offscreen();
        using (var program = new GameProgram(new() { Folder = folder, NoTutorial = true, NoPopUps = true }, window))
        {
            program.Until(static () => UIMgr.Ins.isOpen<global::Main.LoginUI>(), limitMs: 60_000, "the login screen");
            program.Host.Run(static () => UIMgr.Ins.getView<global::Main.LoginUI>()!.m_startBtn.SimulateClick());
            program.Until(static () => UIMgr.Ins.isOpen<global::Main.StartUI>(), limitMs: 60_000, "the hub");
            program.Pass(ms: 3000);
            measure(program);
        }
        Directory.Delete(folder, recursive: true);
    }
}
