using System.Numerics;
using Main;
using Toybox.Client;
using Toybox.Game;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The real program with its server. A new player has logged in and stands at the hub, the main screen over the town.</summary>
public abstract class HubGame : IDisposable
{
    // How long the program may take to show a screen, in milliseconds of game time.
    private const double LimitMs = 20_000;

    private static readonly string[] ExitNames = ["close", "back", "return"];

    private readonly string folder = Directory.CreateTempSubdirectory("toybox-hub").FullName;

    protected HubGame()
    {
        program = new(new()
        {
            Folder = folder, Inhabitants = 5, User = "爱逛街的小满", Developer = true, NoTutorial = true, NoPopUps = true,
            Seed = 1, ClockOffset = TestDate.ClockOffset(TimeZoneInfo.Local)
        });
        program.Until(() => Game(IsStartButtonVisible), LimitMs, "the start button");
        program.Pass(500);
        Tap("LoadingUI.m_start");
        program.Until(IsOpen<StartUI>, LimitMs, "the hub");
        program.Pass(2_000);

        static bool IsStartButtonVisible() => UiPath.FindOrNull("LoadingUI.m_start") is { } start && UiReader.IsVisible(start);
    }

    protected GameProgram program { get; }

    protected PlayerSetup Player => PlayerSetup.Of(program);

    protected static StartUI Hub => UIMgr.Ins.getView<StartUI>()!;

    protected bool IsOpen<T>() where T : UiComponent => Game(static () => UIMgr.Ins.isOpen<T>());

    /// <summary>Runs code inside the game, where the game's global names can be used.</summary>
    protected T Game<T>(Func<T> action) => program.Host.Run(action);
    protected void Game(Action action) => program.Host.Run(action);

    /// <param name="thenMs">The game time that passes after the tap.</param>
    protected void Tap(string path, double thenMs = 0)
    {
        Game(() => new TouchSimulator(program.Pass).Tap(UiPath.Find(path)));
        program.Pass(thenMs);
    }

    protected void TapAt(float x, float y) => Game(() => new TouchSimulator(program.Pass).Tap(new Vector2(x, y)));

    /// <summary>The open screens and windows, the lowest first.</summary>
    protected static IEnumerable<UiComponent> Views() =>
        UiRoot.Ins._children.OfType<UiComponent>().Where(static view => view.visible && (view is UiWindow || UIMgr.Ins.UIPool.ContainsValue(view)));

    protected static UiComponent? Topmost() => Views().LastOrDefault();

    /// <summary>The visible buttons that lead out of a view, found by their names.</summary>
    protected static IEnumerable<UiObject> Exits(UiComponent view)
    {
        foreach (var child in view._children.Where(static child => child.IsShown))
        {
            if (child is UiButton && ExitNames.Any(word => child.Name.Contains(word, StringComparison.OrdinalIgnoreCase))) yield return child;
            else if (child is UiComponent inner)
                foreach (var exit in Exits(inner)) yield return exit;
        }
    }

    public void Dispose()
    {
        program.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
