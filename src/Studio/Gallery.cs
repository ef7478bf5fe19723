using SkiaSharp;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit;
using Toybox.UiKit.Drawing;

namespace Toybox.Studio;

/// <summary>
/// ./dev gallery: shows gallery scenes in a window, with a button for each step. Saved changes of a layout or the theme are shown immediately.
/// </summary>
internal sealed class Gallery : IDisposable
{
    private const double FrameSeconds = 1 / 60.0;

    /// <summary>Where the layouts and the theme are.</summary>
    private static readonly string[] LayoutFolders = ["ui", "tests/Scenes/ui"];

    private readonly GameWindow window;
    private readonly IReadOnlyList<GalleryScene> scenes;
    private int sceneIndex, stepsPlayed;
    private GalleryScene scene = null!;
    private GameHost host = null!;
    private GalleryBar bar = null!;

    /// <summary>When the shown layouts were saved.</summary>
    private DateTime layoutsSavedAt;

    /// <summary>What the last tapped button does. It runs between two frames.</summary>
    private Action? nextAction;

    private Gallery(GameWindow window, IReadOnlyList<GalleryScene> scenes)
    {
        (this.window, this.scenes) = (window, scenes);
        layoutsSavedAt = LastSaved();
        Restart(steps: 0);
    }

    public static int Run(string[] words)
    {
        var scenes = SceneBook.Find(words, all: words.Length == 0);
        if (scenes.Count == 0)
        {
            Console.WriteLine("No such scene. There are: " + string.Join(", ", SceneBook.All.Select(scene => scene.Name)));
            return 2;
        }
        try
        {
            using var window = GameWindow.Open("Toybox Pantheon");
            using var gallery = new Gallery(window, scenes);
            gallery.Loop();
            return 0;
        }
        catch (NoWindowException e)
        {
            Console.WriteLine(e.Message);
            return 1;
        }
    }

    private void Loop()
    {
        const double SecondsBetweenChecks = .3, LongestFrame = .1;
        var clock = System.Diagnostics.Stopwatch.StartNew();
        double lastFrameAt = 0, filesCheckedAt = 0;
        while (!window.IsClosing)
        {
            double now = clock.Elapsed.TotalSeconds;
            window.Frame(host, Math.Min(LongestFrame, now - lastFrameAt));
            lastFrameAt = now;
            if (now - filesCheckedAt > SecondsBetweenChecks)
            {
                filesCheckedAt = now;
                RestartAfterChange();
            }
            // Between two frames, because a step lets time pass itself.
            if (nextAction is { } action)
            {
                nextAction = null;
                action();
            }
            double secondsLeft = FrameSeconds - (clock.Elapsed.TotalSeconds - now);
            if (secondsLeft > .001) Thread.Sleep(TimeSpan.FromSeconds(secondsLeft));
        }
    }

    /// <summary>If a layout or the theme was saved, shows the same step again with it.</summary>
    private void RestartAfterChange()
    {
        var lastSaved = LastSaved();
        if (lastSaved <= layoutsSavedAt) return;
        layoutsSavedAt = lastSaved;
        Restart(stepsPlayed);
    }

    /// <summary>Restarts the scene and plays its first steps.</summary>
    private void Restart(int steps)
    {
        host?.Dispose();
        host = new GameHost();
        host.Log.Written += static entry => { if (entry.Level >= LogLevel.Warning) Console.WriteLine(entry); };
        // A new object, because the old one remembers the screens of the last game.
        scene = (GalleryScene)Activator.CreateInstance(scenes[sceneIndex].GetType())!;
        // When a step waits, the window shows the game meanwhile.
        scene.UseClock(Pass);
        stepsPlayed = 0;
        host.Run(() =>
        {
            host.Clock.SetDate(DateTimeOffset.UtcNow, TimeZoneInfo.Local);
            window.Layer = new StageLayer();
            // With these folders, layouts are read from their files instead of the program.
            UiFactory.Current.Folders = LayoutFolders;
            if (Directory.Exists("ui")) Theme.Reload("ui");
            scene.Prepare();
            bar = new GalleryBar(scene, place: $"{sceneIndex + 1}/{scenes.Count}",
                playStep: index => nextAction = () => PlayTo(index), changeScene: by => nextAction = () => ChangeScene(by));
            UiRoot.Ins.AddChild(bar);
        });
        for (int i = 0; i < steps && i < scene.AllSteps.Count; i++) Play(i);
    }

    /// <param name="by">1 shows the next scene, -1 the one before.</param>
    private void ChangeScene(int by)
    {
        sceneIndex = (sceneIndex + by + scenes.Count) % scenes.Count;
        Restart(steps: 0);
    }

    /// <summary>Continues to a step, or restarts the scene if that step was already played.</summary>
    private void PlayTo(int index)
    {
        if (index < stepsPlayed) Restart(steps: 0);
        while (stepsPlayed <= index && !window.IsClosing) Play(stepsPlayed);
    }

    /// <summary>Plays one step, and waits until its condition is true.</summary>
    private void Play(int index)
    {
        var step = scene.AllSteps[index];
        stepsPlayed = index + 1;
        // The bar must not lie over the buttons that the step taps.
        bar.visible = false;
        try
        {
            host.Run(step.Action);
            double passedMs = 0;
            while (step.Condition != null && !host.Run(step.Condition))
            {
                if (passedMs > step.LimitMs || window.IsClosing) throw new TimeoutException("the condition doesn't become true");
                Pass(FrameSeconds * 1000);
                passedMs += FrameSeconds * 1000;
            }
        }
        catch (Exception e)
        {
            Console.WriteLine($"{scene.Name}, \"{step.Name}\": {e.Message}");
        }
        bar.visible = true;
        // Inside the game, because it looks up styles in the game's theme.
        host.Run(() => bar.MarkPlayed(stepsPlayed));
    }

    /// <summary>Shows the game for some time.</summary>
    private void Pass(double ms)
    {
        for (double secondsLeft = ms / 1000; secondsLeft > 0 && !window.IsClosing; secondsLeft -= FrameSeconds)
        {
            double seconds = Math.Min(secondsLeft, FrameSeconds);
            window.Frame(host, seconds);
            Thread.Sleep(TimeSpan.FromSeconds(seconds));
        }
    }

    private static DateTime LastSaved() =>
        LayoutFolders.Where(Directory.Exists).SelectMany(static folder => Directory.EnumerateFiles(folder, "*.xml", SearchOption.AllDirectories))
            .Max(File.GetLastWriteTimeUtc);

    public void Dispose() => host.Dispose();
}

/// <summary>The strip of buttons at the top: the scenes before and after, and the steps of this one.</summary>
internal sealed class GalleryBar : UiComponent
{
    private const float Gap = 4;
    private readonly UiList steps;

    /// <param name="place">Which of how many scenes this is, such as "3/12".</param>
    /// <param name="playStep">Gets the index of a step.</param>
    /// <param name="changeScene">Gets 1 for the next scene, and -1 for the one before.</param>
    public GalleryBar(GalleryScene scene, string place, Action<int> playStep, Action<int> changeScene)
    {
        DrawOrder = int.MaxValue;
        SetSize(Canvas.Width, 52);
        // Taps between the buttons reach the scene.
        opaque = false;
        var background = (UiGraph)AddChild(new UiGraph { Shape = GraphShape.Rect, Color = new SKColor(0xC01E1438), Size = Size });
        float x = Gap;
        foreach (var (label, by) in new[] { ("‹", -1), ("›", 1) })
        {
            var button = AddButton(this, label, () => changeScene(by), x, width: 40);
            x += button.width + Gap;
        }
        var name = new UiText { Style = "text.plate", FontSize = 20, text = $"{place} {scene.Name}", Position = new(x, 12) };
        AddChild(name);
        // A tap on the scene's name hides the steps, to show what is below them.
        name.onClick.Add(() => steps!.visible = background.visible = !background.visible);
        steps = new UiList { Flow = ListFlow.Row, ColumnGap = Gap, SelectionMode = SelectionMode.None, Position = new(x + name.width + 10, 4) };
        steps.MakeScrollable(ScrollDirection.Horizontal);
        steps.SetSize(Canvas.Width - steps.x - Gap, 44);
        AddChild(steps);
        for (int i = 0; i < scene.AllSteps.Count; i++)
        {
            int index = i;
            AddButton(steps, $"{i + 1} {scene.AllSteps[i].Name}", () => playStep(index));
        }
    }

    /// <summary>Colours the steps that were played, and scrolls to the next one.</summary>
    public void MarkPlayed(int stepsPlayed)
    {
        for (int i = 0; i < steps.ChildCount; i++) ((UiButton)steps.ChildAt(i)).Style = i < stepsPlayed ? "button.free" : "button.night";
        steps.ScrollToItem(Math.Min(stepsPlayed, steps.ChildCount - 1));
    }

    /// <param name="x">Not needed in a list, which arranges its buttons itself.</param>
    /// <param name="width">If null, the button is as wide as its label needs.</param>
    private static UiButton AddButton(UiComponent parent, string label, Action tapped, float x = 0, float? width = null)
    {
        // Only measures the label.
        var text = new UiText { text = label, FontSize = 18 };
        var button = new UiButton { Position = new(x, 4), TitleSize = 18 };
        button.SetSize(width ?? text.width + 32, 42);
        button.Style = "button.night";
        button.title = label;
        button.onClick.Add(tapped);
        parent.AddChild(button);
        return button;
    }
}
