using System.Diagnostics;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Game;
using Toybox.Scenes;
using Toybox.Tests;
using Toybox.UiKit;

namespace Toybox.Studio;

/// <summary>
/// Measures, for ./dev bench, the first openings of screens that can only be reached by a script or a gallery scene, because they need certain
/// items or a certain place on a map. The game runs on a simulated clock, and is drawn in the window a few times after each change of its
/// screens.
/// </summary>
internal sealed class ScreenTimer
{
    private const double SecondsBetweenPictures = .25, SecondsOfPicturesAfterChange = 1;

    private readonly GameHost host;
    private readonly GameWindow window;
    private readonly FirstOpenings openings;

    /// <summary>Screens that were opened in the last frame, but not drawn yet.</summary>
    private string[] newScreens = [];

    // Timestamps of the computer's clock. The tap that opens a screen comes just after the end of a frame.
    private long frameEndedAt, tappedAt;

    // Seconds on the game's simulated clock.
    private double drawnAt, changedAt;
    private (Camera? Camera, int Views) lastState;

    private ScreenTimer(GameHost host, GameWindow window, FirstOpenings openings)
    {
        (this.host, this.window, this.openings) = (host, window, openings);
        window.Layer = host.Run(static () => new StageLayer());
        // Scenes are built a little in each frame, as in the real program.
        host.Run(static () => SceneWorld.Current.BuildBudget = GameProgram.TimeForScenes);
        window.Frame(host, seconds: 0);
        frameEndedAt = Stopwatch.GetTimestamp();
        host.Loop.Add(FramePhase.Draw, new AfterFrame(this));
    }

    /// <summary>Plays a script of tests/plays.</summary>
    public static void Play(string name, GameWindow window, FirstOpenings openings)
    {
        using var script = new PlayScript(name, pictures: null, options =>
        {
            var program = new GameProgram(options);
            // The game's loop keeps the timer.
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
        foreach (var step in scene.AllSteps) player.Play(step);
    }

    private void EndFrame(GameClock clock)
    {
        if (newScreens.Length > 0) DrawNewScreens(clock);
        else
        {
            newScreens = openings.TakeNew();
            // The new screens aren't drawn yet, but "drawnAt" is set all the same: DrawNewScreens() waits until the clock has moved on from there.
            if (newScreens.Length > 0) (tappedAt, drawnAt) = (frameEndedAt, clock.RealTime);
            else if (HasChanged(clock) || IsPictureDue(clock)) Draw(clock);
        }
        frameEndedAt = Stopwatch.GetTimestamp();
    }

    private void DrawNewScreens(GameClock clock)
    {
        // A screen that fades in is visible only after the clock has moved on.
        if (clock.RealTime <= drawnAt) return;
        Draw(clock);
        openings.Add(newScreens, "in a script", tappedAt);
        newScreens = [];
    }

    private bool IsPictureDue(GameClock clock) =>
        clock.RealTime - drawnAt > SecondsBetweenPictures && drawnAt < changedAt + SecondsOfPicturesAfterChange;

    /// <summary>Whether the scene or the number of views is another than at the last call.</summary>
    private bool HasChanged(GameClock clock)
    {
        var state = (Camera.Main, FirstOpenings.VisibleViews.Count);
        if (state == lastState) return false;
        (lastState, changedAt) = (state, clock.RealTime);
        return true;
    }

    private void Draw(GameClock clock)
    {
        drawnAt = clock.RealTime;
        window.Show(host);
        window.WaitForDrawing();
    }

    private sealed class AfterFrame(ScreenTimer timer) : IFrameSystem
    {
        public void Step(GameClock clock) => timer.EndFrame(clock);

        /// <summary>New screens are drawn in the very next frame.</summary>
        public double DueIn(GameClock clock) => timer.newScreens.Length > 0 ? 0 : SecondsBetweenPictures;
    }
}
