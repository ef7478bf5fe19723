using Test;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Studio;

// The cost of the 2D toolkit, measured in an invisible window of 720 x 1280.
internal static partial class Bench
{
    private static IEnumerable<Figure> UiFigures =>
    [
        new("toolkit: an unchanged full screen, a frame", "ms", 4, () => Frames(static (_, _) => { })),
        new("toolkit: a list of 300 scrolling, a frame", "ms", 6,
            () => Frames(static (page, i) => page.m_rows.scrollPane!.ScrollY = 500 + i * 17 % 20_000)),
        new("toolkit: a component with 200 elements", "ms", 5, BuildLarge),
    ];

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
        int round = 0;
        void Frame()
        {
            host.Run(() => change(page, ++round));
            window.Frame(host, 1 / 60.0);
            window.WaitForDrawing();
        }
        // The driver and the compiler need a while to reach their pace.
        for (int i = 0; i < 300; i++) Frame();
        return Median(200, Frame);
    }

    private static double BuildLarge()
    {
        using var host = new HeadlessHost();
        return host.Run(() =>
        {
            TestBinder.BindAll();
            return Median(40, static () => LargePage.CreateInstance().Dispose());
        });
    }
}
