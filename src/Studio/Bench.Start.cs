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
        new("the slowest first opening of a screen, up to its picture", "ms", 50, FirstOpenings, IsAlone: true),
        new("memory in a fight", "MB", 400, FightMemory, IsAlone: true),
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

    /// <summary>Screens that a new player opens in his first minutes, each once. Says how long each of them took.</summary>
    private static double FirstOpenings()
    {
        double slowest = 0;
        InHub((program, window) =>
        {
            foreach (var (name, open) in new (string, Action)[]
            {
                ("story", static () => Hub.m_storyBtn.FireClick()),
                ("idle rewards", static () => UIMgr.Ins.openDialog<global::Main.AfkInfoUI>()),
                ("heroes", static () => Hub.m_heroBtn.FireClick()),
                ("a hero", static () => Hub.m_heroUI.m_growthBtn.FireClick()),
                ("tasks", static () => UIMgr.Ins.OpenView<global::Main.TaskUI>()),
                ("shop", static () => UIMgr.Ins.OpenView<global::Main.ShopUI>()),
            })
            {
                double ms = Best(1, () =>
                {
                    program.Host.Run(open);
                    window.Frame(program.Host, 1 / 60.0);
                    window.WaitForPicture();
                });
                Console.WriteLine($"  {name,-30} {ms:0} ms");
                slowest = Math.Max(slowest, ms);
                program.Pass(2000);
            }
        });
        return slowest;
    }

    private static global::Main.StartUI Hub => UIMgr.Ins.getView<global::Main.StartUI>()!;

    /// <summary>Of the whole process, with the game's own server.</summary>
    private static double FightMemory()
    {
        double most = 0;
        InHub((program, _) =>
        {
            program.Host.Run(static () => StartMgr.inst.LoadBattleScene("map1", Toybox.Battle.E_BATTLE_STAGE.Story));
            program.Until(static () => UIMgr.Ins.isOpen<global::Main.ReadyUI>(), 60_000, "the formation screen");
            program.Pass(2000);
            program.Host.Run(static () => UIMgr.Ins.getView<global::Main.ReadyUI>()!.m_fightBtn.FireClick());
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
        var window = GameWindow.Unseen();
        using (var program = new GameProgram(new() { Folder = folder }, window))
        {
            program.Until(static () => UIMgr.Ins.isOpen<global::Main.LoginUI>(), 60_000, "the login screen");
            program.Host.Run(static () => UIMgr.Ins.getView<global::Main.LoginUI>()!.m_startBtn.FireClick());
            program.Until(static () => UIMgr.Ins.isOpen<global::Main.StartUI>(), 60_000, "the hub");
            program.Pass(3000);
            act(program, window);
        }
        Directory.Delete(folder, true);
    }
}
