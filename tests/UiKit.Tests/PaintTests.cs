using SkiaSharp;
using Test;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class PaintTests : ToolkitTest
{
    [Fact]
    public void Only_what_has_changed_is_drawn_again_and_that_is_all_of_it()
    {
        var page = Stage.Views.OpenView<ListPage>();
        page.m_rows.FillRow = (index, item) =>
        {
            ((GoodsRow)item).title = $"第 {index} 个";
            ((GoodsRow)item).m_state.selectedIndex = index % 3;
        };
        page.m_rows.numItems = 40;
        var floating = Add(GoodsCell.CreateInstance(), 200, 300, 120, 120);
        var text = Add(new UiText { text = "一二三" }, 100, 900, 0, 0);
        using var layer = SKSurface.Create(new SKImageInfo(540, 960));
        layer.Canvas.Scale(.75f);
        Assert.Equal(new SKRectI(0, 0, 540, 960), Assert.Single(Stage.Paint(layer.Canvas)));
        Assert.Empty(Stage.Paint(layer.Canvas));
        Assert.True(Stage.CoversWorld);

        var dice = new Dice();
        dice.Seed(5);
        Action[] changes =
        [
            () => floating.Position = new(dice.Range(-50, 700), dice.Range(0, 1200)),
            () => floating.Rotation += 30,
            () => floating.alpha = floating.alpha < 1 ? 1 : .5f,
            () => floating.selected = !floating.selected,
            () => page.m_rows.scrollPane!.ScrollY += dice.Range(-300, 400),
            () => page.m_kind.selectedIndex = dice.Range(0, 2),
            () => page.greyed = !page.greyed,
            () => text.text = new string('字', dice.Range(0, 12)),
            () => text.visible = !text.visible,
            () => Root.InsertChild(text, dice.Range(0, 3)),
            () => Root.InsertChild(floating, dice.Range(0, 3)),
            () => ((GoodsRow)page.m_rows.ChildAt(1)).m_state.selectedIndex = dice.Range(0, 3),
        ];
        double drawn = 0;
        for (int i = 0; i < 60; i++)
        {
            changes[dice.Range(0, changes.Length)]();
            if (i % 3 == 0) changes[dice.Range(0, changes.Length)]();
            var parts = Stage.Paint(layer.Canvas);
            Assert.InRange(parts.Count, 0, 8);
            drawn += parts.Sum(part => (double)part.Width * part.Height) / (540 * 960);
            using var step = layer.Snapshot();
            using var whole = Stage.Picture(.75f);
            AssertSame(step, whole, i);
            Stage.Paint(layer.Canvas);
        }
        Assert.True(drawn < 40, $"{drawn:0} whole screens were drawn for 60 changes");
    }

    [Theory]
    [InlineData(1)]
    [InlineData(.74f)]
    [InlineData(.6f)]
    public void A_list_fades_into_its_panel_without_a_seam(float scale)
    {
        Add(new UiFrame { Style = "panel" }, 0, 0, 500, 500);
        var pane = Add(new UiComponent(), 50, 50, 400, 401);
        pane.MakeScrollable(ScrollDirection.Vertical);
        pane.scrollPane!.FadeLength = 40;
        Add(new UiGraph { Shape = GraphShape.Rect, Color = SKColors.Black }, 0, 0, 400, 900, pane);
        using var picture = SKBitmap.FromImage(Stage.Picture(scale));
        int[] greens = [.. Enumerable.Range((int)(300 * scale), (int)(155 * scale)).Select(y => (int)picture.GetPixel((int)(250 * scale), y).Green)];
        Assert.Equal((0, true), (greens[0], greens[^1] > 200));
        Assert.Equal(greens.Order(), greens);
    }

    private static void AssertSame(SKImage step, SKImage whole, int round)
    {
        using var a = SKBitmap.FromImage(step);
        using var b = SKBitmap.FromImage(whole);
        var one = a.GetPixelSpan();
        var two = b.GetPixelSpan();
        int wrong = 0;
        for (int i = 0; i < one.Length; i++)
            if (Math.Abs(one[i] - two[i]) > 6) wrong++;
        // Edges of clipped parts may differ by a shade here and there.
        if (wrong > 40) Assert.Fail($"round {round}: {wrong} bytes differ");
    }
}
