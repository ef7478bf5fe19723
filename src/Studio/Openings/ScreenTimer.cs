using System.Diagnostics;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Game;
using Toybox.Scenes;
using Toybox.Tests;
using Toybox.UiKit;

namespace Toybox.Studio;

/// <summary>
/// Measures the screens that can only be reached by a script or a gallery scene, because they need certain items or a certain place on a
/// map. The game runs on a simulated clock, and is drawn in the window a few times after each change of its screens.
/// </summary>
internal sealed class ScreenTimer
{
    private const double SecondsBetweenPictures = .25, SecondsToSettle = 1;

    private readonly GameHost host;
    private readonly GameWindow window;
    private readonly FirstOpenings openings;
    private string[] come = [];
    private long frameEndedAt, tappedAt;
    private double shownAt, changedAt;
    private (Camera? Camera, int Screens) stage;

    private ScreenTimer(GameHost host, GameWindow window, FirstOpenings openings)
    {
        (this.host, this.window, this.openings) = (host, window, openings);
        window.Layer = host.Run(static () => new StageLayer());
        host.Run(static () => SceneWorld.Current.BuildBudget = GameProgram.TimeForScenes);
        window.Frame(host, 0);
        frameEndedAt = Stopwatch.GetTimestamp();
        host.Loop.Add(FramePhase.Draw, new AfterFrame(this));
    }

    public static void Play(string name, GameWindow window, FirstOpenings openings)
    {
        using var script = new PlayScript(name, pictures: null, options =>
        {
            var program = new GameProgram(options);
            _ = new ScreenTimer(program.Host, window, openings);
            return program;
        });
        // Only the part before the restart is needed; after it, scripts only check what was saved.
        script.Play(File.ReadAllText(Path.Combine("tests", "plays", name + ".txt")).Split("\nrestart")[0]);
    }

    public static void Play(GalleryScene scene, GameWindow window, FirstOpenings openings)
    {
        using var player = new ScenePlayer(scene, Canvas.LowestHeight);
        _ = new ScreenTimer(player.Host, window, openings);
        foreach (var step in scene.All) player.Play(step);
    }

    private void EndFrame(GameClock clock)
    {
        // A screen that fades in is visible only one frame later.
        if (come.Length > 0 && clock.RealTime > shownAt)
        {
            Show(clock);
            openings.Add(come, "in a script", tappedAt);
            come = [];
        }
        else if (come.Length == 0 && (come = openings.TakeNew()).Length > 0) (tappedAt, shownAt) = (frameEndedAt, clock.RealTime);
        else if (come.Length == 0
            && (HasChanged(clock) || clock.RealTime - shownAt > SecondsBetweenPictures && shownAt < changedAt + SecondsToSettle))
            Show(clock);
        frameEndedAt = Stopwatch.GetTimestamp();
    }

    private bool HasChanged(GameClock clock)
    {
        var now = (Camera.Main, FirstOpenings.Views.Count);
        if (now == stage) return false;
        (stage, changedAt) = (now, clock.RealTime);
        return true;
    }

    private void Show(GameClock clock)
    {
        shownAt = clock.RealTime;
        window.Show(host);
        window.WaitForDrawing();
    }

    private sealed class AfterFrame(ScreenTimer timer) : IFrameSystem
    {
        public void Step(GameClock clock) => timer.EndFrame(clock);
        public double DueIn(GameClock clock) => timer.come.Length > 0 ? 0 : SecondsBetweenPictures;
    }
}
