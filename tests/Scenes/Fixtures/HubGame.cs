using System.Numerics;
using Main;
using Toybox.Client;
using Toybox.Game;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The real program with its server, and a new player in the town.</summary>
public abstract class HubGame : IDisposable
{
    private readonly string folder = Directory.CreateTempSubdirectory("toybox-hub").FullName;

    protected HubGame()
    {
        program = new(new()
        {
            Folder = folder, Inhabitants = 5, User = "爱逛街的小满", Developer = true, NoTutorial = true, NoPopUps = true,
            Seed = 1, ClockOffset = TestDate.ClockOffset(TimeZoneInfo.Local)
        });
        program.Until(() => Game(() => UiPath.FindOrNull("LoadingUI.m_start") is { } start && UiReader.IsVisible(start)), 20_000, "the start button");
        program.Pass(500);
        Tap("LoadingUI.m_start");
        program.Until(IsOpen<StartUI>, 20_000, "the hub");
        program.Pass(2_000);
    }

    protected GameProgram program { get; }

    protected PlayerSetup Player => PlayerSetup.Of(program);

    protected static StartUI Hub => UIMgr.Ins.getView<StartUI>()!;

    protected bool IsOpen<T>() where T : UiComponent => Game(static () => UIMgr.Ins.isOpen<T>());
    protected T Game<T>(Func<T> action) => program.Host.Run(action);
    protected void Game(Action action) => program.Host.Run(action);

    protected void Tap(string path, double pass = 0)
    {
        Game(() => new TouchSimulator(program.Pass).Tap(UiPath.Find(path)));
        program.Pass(pass);
    }

    protected void TapAt(float x, float y) => Game(() => new TouchSimulator(program.Pass).Tap(new Vector2(x, y)));

    /// <summary>The open screens and windows, the lowest first.</summary>
    protected static IEnumerable<UiComponent> Views() =>
        UiRoot.Ins._children.OfType<UiComponent>().Where(static view => view.visible && (view is UiWindow || UIMgr.Ins.UIPool.ContainsValue(view)));

    protected static UiComponent? Topmost() => Views().LastOrDefault();

    protected static IEnumerable<UiObject> Exits(UiComponent view) =>
        view._children.Where(static child => child.IsShown).SelectMany(static child => child switch
    {
        UiButton when child.Name.Contains("close", StringComparison.OrdinalIgnoreCase)
            || child.Name.Contains("back", StringComparison.OrdinalIgnoreCase)
            || child.Name.Contains("return", StringComparison.OrdinalIgnoreCase) => [child],
        UiComponent inner => Exits(inner),
        _ => [],
    });

    public void Dispose()
    {
        program.Dispose();
        Directory.Delete(folder, true);
    }
}
