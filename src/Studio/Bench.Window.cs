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

// The cost of the whole program in a visible window of 720 x 1280, with its own server and an advanced account.
internal static partial class Bench
{
    private const string GrownName = "玩了很久的旅人";

    private static readonly Lazy<double[]> MemoryByFight = new(MeasureFights);

    private static IEnumerable<Figure> WindowFigures =>
    [
        new("processor time without focus, of that with focus", "%", 10, WithoutFocus, IsAlone: true),
        new("a page on which nothing moves, of one core", "%", 5, StillPage, IsAlone: true),
        new("frames a second that the settings of 30 and 60 are off by", "", 1, FramesOff, IsAlone: true),
        new("memory after thirty fights", "MB", 500, static () => MemoryByFight.Value[^1], IsAlone: true, Shared: "thirty fights"),
        new("memory that the last ten of thirty fights add", "MB", 10,
            static () => MemoryByFight.Value[^1] - MemoryByFight.Value[^11], IsAlone: true, Shared: "thirty fights"),
    ];

    private static GameWindow RealWindow() => GameWindow.Open("bench", (720, 1280));

    private static void LogIn(GameProgram program)
    {
        program.Until(static () => UIMgr.Ins.isOpen<LoginUI>(), 60_000, "the login screen");
        program.Host.Run(static () => UIMgr.Ins.getView<LoginUI>()!.startBtnOnClick(GrownName));
        program.Until(static () => UIMgr.Ins.isOpen<StartUI>(), 60_000, "the hub");
    }

    private static void LogInGrown(GameProgram program)
    {
        LogIn(program);
        Grow(program);
    }

    /// <summary>Everything is unlocked, and hall and bag are well filled.</summary>
    private static void Grow(GameProgram program)
    {
        PlayerSetup.Of(program).Stage(100).Team(100).Change(static account =>
        {
            var tables = account.World.Tables;
            foreach (var hero in tables.roleCfg.cfgData.Where(static row => row.IsHero)) account.AddHero(hero.id);
            foreach (var piece in tables.equipCfg.cfgData) account.AddGear(piece.id, 1);
            foreach (int item in (int[])[1, 2, 202, 204]) account.AddItem(item, 100_000);
        });
    }

    private static T InRealWindow<T>(Func<GameProgram, GameWindow, T> measure, Action<GameProgram, GameWindow>? logIn = null)
    {
        string folder = Directory.CreateTempSubdirectory("toybox-window").FullName;
        var window = RealWindow();
        T result;
        using (var program = new GameProgram(new() { Folder = folder, Seed = 7, NoTutorial = true, NoPopUps = true }, window))
        {
            if (logIn == null) LogIn(program);
            else logIn(program, window);
            Grow(program);
            program.Pass(3000);
            program.Host.Run(static () => UIMgr.Ins.CloseScreens());
            result = measure(program, window);
        }
        Directory.Delete(folder, true);
        return result;
    }

    /// <summary>Cores that the whole process keeps busy while the game runs at its own pace.</summary>
    private static double CoresBusy(GameProgram program)
    {
        program.Pass(5000);
        var (before, clock) = (Environment.CpuUsage.TotalTime, Stopwatch.StartNew());
        program.Pass(8000);
        return (Environment.CpuUsage.TotalTime - before) / clock.Elapsed;
    }

    private static double WithoutFocus() => InRealWindow(static (program, window) =>
    {
        double with = CoresBusy(program);
        using var other = GameWindow.Open("another window", (270, 480));
        program.Until(() => window.IsIdle, 5000, "the loss of the focus");
        var clock = program.Host.Clock;
        double lag = clock.RealTime - clock.Time, without = CoresBusy(program);
        lag = clock.RealTime - clock.Time - lag;
        Console.WriteLine($"  {with:0.00} cores, then {without:0.00}; game time fell behind by {lag:0.00} s");
        return lag > .5 ? double.NaN : without / with * 100;
    });

    private static double StillPage() => InRealWindow(static (program, window) =>
    {
        program.Host.Run(static () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop1));
        program.Until(() => window.Layer!.CoversWorld, 5000, "a page without the world");
        return CoresBusy(program) * 100;
    });

    /// <summary>Measured on the login screen in a small window, which any machine can draw fast enough.</summary>
    private static double FramesOff()
    {
        const int Seconds = 4;
        string folder = Directory.CreateTempSubdirectory("toybox-rate").FullName;
        var window = GameWindow.Open("bench", (270, 480));
        double off = 0;
        using (var program = new GameProgram(new() { Folder = folder }, window))
        {
            program.Pass(6000);
            foreach (int rate in (int[])[30, 60])
            {
                program.Host.Run(() => GameSettings.Current.highFrame = rate == 60);
                long before = window.FramesShown;
                program.Pass(Seconds * 1000);
                double shown = (window.FramesShown - before) / (double)Seconds;
                Console.WriteLine($"  {shown:0.0} for {rate}");
                off = Math.Max(off, Math.Abs(shown - rate));
            }
        }
        Directory.Delete(folder, true);
        return off;
    }

    /// <summary>The memory of the process in megabytes after each of thirty stages. The clock runs faster than real time.</summary>
    private static double[] MeasureFights() => InRealWindow(static (program, window) =>
    {
        var memory = new double[30];
        for (int i = 0; i < memory.Length; i++)
        {
            PlayerSetup.Of(program).Stage(1 + i * 3).Team(20 + i * 3);
            program.Host.Run(static () => StartMgr.inst.LoadBattleScene(CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId).scence,
                E_BATTLE_STAGE.Story));
            Hurry(static () => UIMgr.Ins.isOpen<ReadyUI>());
            Hurry(static () => UIMgr.Ins.isOpen<StartUI>());
            memory[i] = Environment.WorkingSet / 1e6;
        }
        Console.WriteLine("  " + string.Join(" ", memory.Select(static megabytes => $"{megabytes:0}")));
        return memory;

        void Hurry(Func<bool> isDone)
        {
            for (int frame = 1; !program.Host.Run(isDone); frame++)
            {
                if (frame > 5000)
                    throw new TimeoutException("The fight doesn't end: " + program.Host.Run(static () => string.Join(" ", UiReader.Texts())));
                window.Frame(program.Host, .1);
                if (frame % 10 == 0) program.Host.Run(ScreenWalk.TapThroughFight);
            }
        }
    });
}
