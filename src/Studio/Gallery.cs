using SkiaSharp;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit;
using Toybox.UiKit.Drawing;

namespace Toybox.Studio;

/// <summary>Shows gallery scenes in a window, with a button for each step. Saved changes of a layout or the theme are shown immediately.</summary>
internal sealed class Gallery : IDisposable
{
    private const double FrameSeconds = 1 / 60.0;
    private static readonly string[] Folders = ["ui", "tests/Scenes/ui"];

    private readonly GameWindow window;
    private readonly IReadOnlyList<GalleryScene> scenes;
    private int scene, step;
    private GalleryScene current = null!;
    private GameHost host = null!;
    private GalleryBar bar = null!;
    private DateTime saved;
    private Action? next;

    private Gallery(GameWindow window, IReadOnlyList<GalleryScene> scenes)
    {
        (this.window, this.scenes) = (window, scenes);
        saved = LastSaved();
        Begin(0);
    }

    public static int Run(string[] words)
    {
        var scenes = SceneBook.Find(words, words.Length == 0);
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
        var clock = System.Diagnostics.Stopwatch.StartNew();
        double last = 0, looked = 0;
        while (!window.IsClosing)
        {
            double now = clock.Elapsed.TotalSeconds;
            window.Frame(host, Math.Min(.1, now - last));
            last = now;
            if (now - looked > .3)
            {
                looked = now;
                if (LastSaved() is var time && time > saved)
                {
                    saved = time;
                    Begin(step);
                }
            }
            // Between two frames, because a step lets time pass itself.
            if (next is { } action)
            {
                next = null;
                action();
            }
            double left = FrameSeconds - (clock.Elapsed.TotalSeconds - now);
            if (left > .001) Thread.Sleep(TimeSpan.FromSeconds(left));
        }
    }

    /// <summary>Restarts the scene and plays its first steps.</summary>
    private void Begin(int steps)
    {
        host?.Dispose();
        host = new GameHost();
        host.Log.Written += static entry => { if (entry.Level >= LogLevel.Warning) Console.WriteLine(entry); };
        current = (GalleryScene)Activator.CreateInstance(scenes[scene].GetType())!;
        current.UseClock(Pass);
        step = 0;
        host.Run(() =>
        {
            host.Clock.SetDate(DateTimeOffset.UtcNow, TimeZoneInfo.Local);
            window.Layer = new StageLayer();
            UiFactory.Current.Folders = Folders;
            if (Directory.Exists("ui")) Theme.Reload("ui");
            current.Prepare();
            bar = new GalleryBar(current, $"{scene + 1}/{scenes.Count}", i => next = () => PlayTo(i), by => next = () => Turn(by));
            UiRoot.Ins.AddChild(bar);
        });
        for (int i = 0; i < steps && i < current.AllSteps.Count; i++) Play(i);
    }

    private void Turn(int by)
    {
        scene = (scene + by + scenes.Count) % scenes.Count;
        Begin(0);
    }

    /// <summary>Continues to a step, or restarts the scene if that step was already played.</summary>
    private void PlayTo(int index)
    {
        if (index < step) Begin(0);
        while (step <= index && !window.IsClosing) Play(step);
    }

    private void Play(int index)
    {
        var played = current.AllSteps[index];
        step = index + 1;
        bar.visible = false;
        try
        {
            host.Run(played.Action);
            for (double passed = 0; played.Condition is { } condition && !host.Run(condition); passed += FrameSeconds * 1000)
            {
                if (passed > played.LimitMs || window.IsClosing) throw new TimeoutException("it doesn't become true");
                Pass(FrameSeconds * 1000);
            }
        }
        catch (Exception e)
        {
            Console.WriteLine($"{current.Name}, \"{played.Name}\": {e.Message}");
        }
        bar.visible = true;
        host.Run(() => bar.Mark(step));
    }

    private void Pass(double ms)
    {
        for (double left = ms / 1000; left > 0 && !window.IsClosing; left -= FrameSeconds)
        {
            window.Frame(host, Math.Min(left, FrameSeconds));
            Thread.Sleep(TimeSpan.FromSeconds(Math.Min(left, FrameSeconds)));
        }
    }

    private static DateTime LastSaved() =>
        Folders.Where(Directory.Exists).SelectMany(static folder => Directory.EnumerateFiles(folder, "*.xml", SearchOption.AllDirectories))
            .Max(File.GetLastWriteTimeUtc);

    public void Dispose() => host.Dispose();
}

/// <summary>The strip of buttons at the top: the scenes before and after, and the steps of this one.</summary>
internal sealed class GalleryBar : UiComponent
{
    private readonly UiList steps;

    public GalleryBar(GalleryScene scene, string place, Action<int> play, Action<int> turn)
    {
        DrawOrder = int.MaxValue;
        SetSize(Canvas.Width, 52);
        opaque = false;
        var shade = (UiGraph)AddChild(new UiGraph { Shape = GraphShape.Rect, Color = new SKColor(0xC01E1438), Size = Size });
        float x = 4;
        foreach (var (label, by) in new[] { ("‹", -1), ("›", 1) }) x = Button(this, label, x, 40, () => turn(by)) + 4;
        var name = new UiText { Style = "text.plate", FontSize = 20, text = $"{place} {scene.Name}", Position = new(x, 12) };
        AddChild(name);
        // A tap on the scene's name hides the steps, to show what is below them.
        name.onClick.Add(() => steps!.visible = shade.visible = !shade.visible);
        steps = new UiList { Flow = ListFlow.Row, ColumnGap = 4, SelectionMode = SelectionMode.None, Position = new(x + name.width + 10, 4) };
        steps.MakeScrollable(ScrollDirection.Horizontal);
        steps.SetSize(Canvas.Width - steps.x - 4, 44);
        AddChild(steps);
        for (int i = 0; i < scene.AllSteps.Count; i++)
        {
            int index = i;
            Button(steps, $"{i + 1} {scene.AllSteps[i].Name}", 0, 0, () => play(index));
        }
    }

    public void Mark(int played)
    {
        for (int i = 0; i < steps.ChildCount; i++) ((UiButton)steps.ChildAt(i)).Style = i < played ? "button.free" : "button.night";
        steps.ScrollToItem(Math.Min(played, steps.ChildCount - 1));
    }

    private static float Button(UiComponent to, string label, float x, float width, Action tapped)
    {
        var text = new UiText { text = label, FontSize = 18 };
        var button = new UiButton { Position = new(x, 4), TitleSize = 18 };
        button.SetSize(width > 0 ? width : text.width + 32, 42);
        button.Style = "button.night";
        button.title = label;
        button.onClick.Add(tapped);
        to.AddChild(button);
        return x + button.width;
    }
}
