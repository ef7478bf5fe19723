using SkiaSharp;
using Test;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Studio;

// What the 2D toolkit costs without a window, drawn by the processor.
internal static partial class Bench
{
    private static IEnumerable<Figure> UiFigures =>
    [
        new("toolkit: an unchanged full screen, a frame", "ms", 4, () => Frames(static (_, _) => { })),
        new("toolkit: a list of 300 scrolling, a frame", "ms", 6, () => Frames(static (page, i) => page.m_rows.scrollPane!.posY = i * 17 % 20_000)),
        new("toolkit: a component with 200 elements", "ms", 5, BuildLarge),
    ];

    private static double Frames(Action<ListPage, int> change)
    {
        using var host = new HeadlessHost();
        using var layer = SKSurface.Create(new SKImageInfo(Canvas.Width, Canvas.LowestHeight));
        return host.Run(() =>
        {
            TestBinder.BindAll();
            var page = UiStage.Current.Views.OpenView<ListPage>(null);
            page.m_rows.itemRenderer = static (index, item) => item.text = $"第 {index} 个任务";
            page.m_rows.numItems = 300;
            int i = 0;
            return Best(60, () =>
            {
                change(page, i++);
                UiStage.Current.Step(host.Clock);
                UiStage.Current.Paint(layer.Canvas);
            });
        });
    }

    private static double BuildLarge()
    {
        using var host = new HeadlessHost();
        return host.Run(() =>
        {
            TestBinder.BindAll();
            return Best(40, static () => LargePage.CreateInstance().Dispose());
        });
    }
}
