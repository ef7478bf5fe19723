using Test;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Studio;

// ./dev bench: the 2D toolkit, in an invisible window of 720 x 1280. The pages are test layouts of tests/Scenes/ui/Test.
internal static partial class Bench
{
    private static IEnumerable<Measurement> UiMeasurements =>
    [
        new("toolkit: an unchanged full screen, a frame", "ms", Goal: 4, () => Frames(static (_, _) => { })),
        new("toolkit: a list of 300 scrolling, a frame", "ms", Goal: 6,
            () => Frames(static (page, frame) => page.m_rows.scrollPane!.ScrollY = 500 + frame * 17 % 20_000)),
        new("toolkit: a component with 200 elements", "ms", Goal: 5, BuildLarge),
    ];

    /// <summary>The median time of a frame in milliseconds.</summary>
    /// <param name="change">Changes the page before each frame. Gets the number of the frame.</param>
    private static double Frames(Action<ListPage, int> change)
    {
        using var window = GameWindow.Offscreen();
        using var host = new GameHost();
        var page = host.Run(() =>
        {
            window.Layer = new StageLayer();
            TestBinder.BindAll();
            var opened = UiStage.Current.Views.OpenView<ListPage>();
            opened.m_rows.FillRow = static (index, item) => item.text = $"第 {index} 个任务";
            opened.m_rows.numItems = 300;
            return opened;
        });
        int frame = 0;
        void DrawFrame()
        {
            host.Run(() => change(page, ++frame));
            window.Frame(host, FrameSeconds);
            window.WaitForDrawing();
        }
        // The first frames are slower, until the driver and the compiler have optimised their code.
        for (int i = 0; i < 300; i++) DrawFrame();
        return Median(rounds: 200, DrawFrame);
    }

    private static double BuildLarge()
    {
        using var host = new HeadlessHost();
        return host.Run(() =>
        {
            TestBinder.BindAll();
            return Median(rounds: 40, static () => LargePage.CreateInstance().Dispose());
        });
    }
}
