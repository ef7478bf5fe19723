using System.Diagnostics;
using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Desktop;
using Toybox.Game;
using Toybox.Tests;
using Toybox.UiKit;

namespace Toybox.Studio;

// ./dev bench: the processor time and memory of the whole program in a visible window of 720 x 1280, with its own server and the account of a
// player who has got far in the game.
internal static partial class Bench
{
    /// <summary>The login name of the player who has got far: "a traveller who has played for long".</summary>
    private const string GrownName = "玩了很久的旅人";

    /// <summary>The memory of the process in megabytes after each of thirty fights.</summary>
    private static readonly Lazy<double[]> MemoryByFight = new(MeasureFights);

    private static IEnumerable<Measurement> WindowMeasurements =>
    [
        new("processor time without focus, of that with focus", "%", Goal: 10, WithoutFocus, NeedsOwnProcess: true),
        new("a page on which nothing moves, of one core", "%", Goal: 5, StillPage, NeedsOwnProcess: true),
        new("frames a second that the settings of 30 and 60 are off by", "", Goal: 1, FramesOff, NeedsOwnProcess: true),
        new("memory after thirty fights", "MB", Goal: 500, static () => MemoryByFight.Value[^1], NeedsOwnProcess: true, Group: "thirty fights"),
        new("memory that the last ten of thirty fights add", "MB", Goal: 10,
            static () => MemoryByFight.Value[^1] - MemoryByFight.Value[^11], NeedsOwnProcess: true, Group: "thirty fights"),
    ];

    private static GameWindow RealWindow() => GameWindow.Open("bench", (720, 1280));

    /// <summary>From the program's start to the hub.</summary>
    private static void LogIn(GameProgram program)
    {
        program.Until(static () => UIMgr.Ins.isOpen<LoginUI>(), limitMs: 60_000, "the login screen");
        program.Host.Run(static () => UIMgr.Ins.getView<LoginUI>()!.startBtnOnClick(GrownName));
        program.Until(static () => UIMgr.Ins.isOpen<StartUI>(), limitMs: 60_000, "the hub");
    }

    private static void LogInGrown(GameProgram program)
    {
        LogIn(program);
        GrowAccount(program);
    }

    /// <summary>Unlocks everything, and gives the player many heroes, much equipment and many items.</summary>
    private static void GrowAccount(GameProgram program)
    {
        PlayerSetup.Of(program).Stage(100).Team(level: 100).Change(static account =>
        {
            var tables = account.World.Tables;
            foreach (var hero in tables.roleCfg.cfgData.Where(static row => row.IsHero)) account.AddHero(hero.id);
            foreach (var piece in tables.equipCfg.cfgData) account.AddGear(piece.id, 1);
            const int HighSummonTicket = 204;
            foreach (int item in (int[])[E_ITEM_EASY.gold, E_ITEM_EASY.gem, E_ITEM_EASY.lvStone, HighSummonTicket]) account.AddItem(item, 100_000);
        });
    }

    /// <summary>Measures something in the hub, for a player who has got far.</summary>
    /// <param name="logIn">Leads from the program's start to the hub; by default <see cref="LogIn"/>.</param>
    private static T InRealWindow<T>(Func<GameProgram, GameWindow, T> measure, Action<GameProgram, GameWindow>? logIn = null)
    {
        string folder = Directory.CreateTempSubdirectory("toybox-window").FullName;
        // The program disposes its window.
        var window = RealWindow();
        T result;
        using (var program = new GameProgram(new() { Folder = folder, Seed = 7, NoTutorial = true, NoPopUps = true }, window))
        {
            if (logIn == null) LogIn(program);
            else logIn(program, window);
            GrowAccount(program);
            program.Pass(ms: 3000);
            program.Host.Run(static () => UIMgr.Ins.CloseScreens());
            result = measure(program, window);
        }
        Directory.Delete(folder, recursive: true);
        return result;
    }

    /// <summary>How many processor cores the whole process keeps busy while the game runs at its own pace.</summary>
    private static double CoresBusy(GameProgram program)
    {
        // Until animations and loading have ended.
        program.Pass(ms: 5000);
        var cpuBefore = Environment.CpuUsage.TotalTime;
        var clock = Stopwatch.StartNew();
        program.Pass(ms: 8000);
        return (Environment.CpuUsage.TotalTime - cpuBefore) / clock.Elapsed;
    }

    private static double WithoutFocus() => InRealWindow(static (program, window) =>
    {
        double coresWithFocus = CoresBusy(program);
        // A new window takes the focus.
        using var otherWindow = GameWindow.Open("another window", (270, 480));
        program.Until(() => window.IsIdle, limitMs: 5000, "the loss of the focus");
        var clock = program.Host.Clock;
        double lagBefore = clock.RealTime - clock.Time;
        double coresWithoutFocus = CoresBusy(program);
        double lag = clock.RealTime - clock.Time - lagBefore;
        Console.WriteLine($"  {coresWithFocus:0.00} cores, then {coresWithoutFocus:0.00}; game time fell behind by {lag:0.00} s");
        // A game that stands still needs no processor time, but that wouldn't be right.
        return lag > .5 ? double.NaN : coresWithoutFocus / coresWithFocus * 100;
    });

    private static double StillPage() => InRealWindow(static (program, window) =>
    {
        program.Host.Run(static () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop1));
        program.Until(() => window.Layer!.CoversWorld, limitMs: 5000, "a page without the world");
        return CoresBusy(program) * 100;
    });

    /// <summary>
    /// How far the frame rate is from the one that the player has set. Measured on the login screen in a small window, which any machine can
    /// draw fast enough.
    /// </summary>
    private static double FramesOff()
    {
        const int Seconds = 4;
        string folder = Directory.CreateTempSubdirectory("toybox-rate").FullName;
        var window = GameWindow.Open("bench", (270, 480));
        double largestDifference = 0;
        using (var program = new GameProgram(new() { Folder = folder }, window))
        {
            program.Pass(ms: 6000);
            foreach (int rate in (int[])[30, 60])
            {
                program.Host.Run(() => GameSettings.Current.highFrame = rate == 60);
                long before = window.FramesShown;
                program.Pass(ms: Seconds * 1000);
                double shown = (window.FramesShown - before) / (double)Seconds;
                Console.WriteLine($"  {shown:0.0} for {rate}");
                largestDifference = Math.Max(largestDifference, Math.Abs(shown - rate));
            }
        }
        Directory.Delete(folder, recursive: true);
        return largestDifference;
    }

    /// <summary>Fights in thirty stages. The clock runs faster than real time.</summary>
    private static double[] MeasureFights() => InRealWindow(static (program, window) =>
    {
        var memory = new double[30];
        for (int i = 0; i < memory.Length; i++)
        {
            PlayerSetup.Of(program).Stage(1 + i * 3).Team(level: 20 + i * 3);
            program.Host.Run(static () =>
            {
                var stage = CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId);
                StartMgr.inst.LoadBattleScene(stage.scence, E_BATTLE_STAGE.Story);
            });
            PlayFastUntil(static () => UIMgr.Ins.isOpen<ReadyUI>());
            // The player is back in the hub after the fight.
            PlayFastUntil(static () => UIMgr.Ins.isOpen<StartUI>());
            memory[i] = Environment.WorkingSet / 1e6;
        }
        Console.WriteLine("  " + string.Join(" ", memory.Select(static megabytes => $"{megabytes:0}")));
        return memory;

        void PlayFastUntil(Func<bool> isDone)
        {
            for (int frame = 1; !program.Host.Run(isDone); frame++)
            {
                if (frame > 5000)
                    throw new TimeoutException("The fight doesn't end: " + program.Host.Run(static () => string.Join(" ", UiReader.Texts())));
                window.Frame(program.Host, seconds: .1);
                if (frame % 10 == 0) program.Host.Run(ScreenWalk.TapThroughFight);
            }
        }
    });
}
