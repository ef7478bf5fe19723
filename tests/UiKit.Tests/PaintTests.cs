/*
 * Compares pixels to check that partial redrawing leaves the right picture. Stage.Paint draws into
 * a surface that a test keeps between calls and returns the rectangles it drew, while
 * Stage.Picture gives a complete image. Two tests change elements, paint into the kept surface and
 * hand both images to AssertSame; the third reads a column of pixels from one complete picture.
 * The surface must live from paint to paint, because pixels outside the changed parts come from
 * earlier calls, and its scale must match the one given to Stage.Picture.
 */
using SkiaSharp;
using Test;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The window keeps the last frame, and only the changed parts are drawn again. The layouts are in tests/Scenes/ui/Test.</summary>
public sealed class PaintTests : ToolkitTest
{
    [Fact]
    public void Drawing_only_the_changed_parts_gives_the_same_picture_as_drawing_everything()
    {
        var page = Stage.Views.OpenView<ListPage>();
        page.m_rows.FillRow = (index, row) =>
        {
            ((GoodsRow)row).title = $"第 {index} 个";
            ((GoodsRow)row).m_state.selectedIndex = index % 3;
        };
        page.m_rows.numItems = 40;
        var floating = Add(GoodsCell.CreateInstance(), 200, 300, 120, 120);
        var text = Add(new UiText { text = "一二三" }, 100, 900, 0, 0);
        const float Scale = .75f;
        const int Width = 540, Height = 960;
        using var window = SKSurface.Create(new SKImageInfo(Width, Height));
        window.Canvas.Scale(Scale);
        // The rectangles are in pixels: 720 x 1280 units at .75 give 540 x 960. With nothing
        // changed since, the second paint draws nothing.
        Assert.Equal(new SKRectI(0, 0, Width, Height), Assert.Single(Stage.Paint(window.Canvas)));
        Assert.Empty(Stage.Paint(window.Canvas));
        Assert.True(Stage.CoversWorld);

        // The fixed seed repeats the same changes on each run, so a failing round can be
        // reproduced.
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
        // The area that was drawn, in whole screens.
        double drawnScreens = 0;
        for (int i = 0; i < 60; i++)
        {
            // A change may pick the value that is already set, so the paint below may return no
            // parts.
            changes[dice.Range(0, changes.Length)]();
            // Sometimes two changes at once.
            if (i % 3 == 0) changes[dice.Range(0, changes.Length)]();
            var parts = Stage.Paint(window.Canvas);
            Assert.InRange(parts.Count, 0, 8);
            // A part of 270 x 480 pixels adds .25.
            drawnScreens += parts.Sum(part => (double)part.Width * part.Height) / (Width * Height);
            using var updated = window.Snapshot();
            using var complete = Stage.Picture(Scale);
            AssertSame(updated, complete, i);
            // After a picture, everything is drawn again. That doesn't count.
            Stage.Paint(window.Canvas);
        }
        // Redrawing everything each time would pass the comparisons too, but would add up to 60
        // here.
        Assert.True(drawnScreens < 40, $"{drawnScreens:0} whole screens were drawn for 60 changes");
    }

    [Theory]
    [InlineData(.75f)]
    [InlineData(1.6f)]
    public void Outlines_disappear_together_with_what_they_surround(float scale)
    {
        Add(new UiFrame { Style = "panel" }, 0, 0, 720, 400);
        UiObject[] outlined =
        [
            Add(new UiLoader { Url = "star" }, 100, 100, 64, 64),
            Add(new UiImage { icon = "T1" }, 300, 100, 63, 51),
            Add(new UiGraph { Shape = GraphShape.Ellipse, LineWidth = 8 }, 500, 100, 64, 64),
        ];
        using var window = SKSurface.Create(new SKImageInfo((int)(720 * scale), (int)(1280 * scale)));
        window.Canvas.Scale(scale);
        Stage.Paint(window.Canvas);
        // Each element is hidden and painted on its own, so that its outline has to be cleared by
        // its own small repaint. Remains would stay in the window until the comparison.
        foreach (var element in outlined)
        {
            element.visible = false;
            Stage.Paint(window.Canvas);
        }
        using var updated = window.Snapshot();
        using var complete = Stage.Picture(scale);
        AssertSame(updated, complete, round: 0);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(.74f)]
    [InlineData(.6f)]
    public void A_list_fades_gradually_into_the_panel_behind_it(float scale)
    {
        Add(new UiFrame { Style = "panel" }, 0, 0, 500, 500);
        // With 401, the edge of the list lies between two pixels at the smaller scales.
        var pane = Add(new UiComponent(), 50, 50, 400, 401);
        pane.MakeScrollable(ScrollDirection.Vertical);
        pane.scrollPane!.FadeLength = 40;
        Add(new UiGraph { Shape = GraphShape.Rect, Color = SKColors.Black }, 0, 0, 400, 900, pane);
        using var picture = SKBitmap.FromImage(Stage.Picture(scale));
        // A column of pixels from the black content down to the light panel below the list.
        int x = (int)(250 * scale), top = (int)(300 * scale), height = (int)(155 * scale);
        // At .6 this reads the rows 180 to 272. The list ends at 451 * .6 = 270.6, so the last
        // rows show only the panel.
        int[] greens = [.. Enumerable.Range(top, height).Select(y => (int)picture.GetPixel(x, y).Green)];
        Assert.Equal((0, true), (greens[0], greens[^1] > 200));
        // Equals its sorted copy only if green never falls on the way down. A dark line at the
        // edge, such as 0, 90, 80, 210, would fail.
        Assert.Equal(greens.Order(), greens);
    }

    /// <summary>
    /// Both images need the same size, because one index runs through both. It counts bytes, not
    /// pixels, so one pixel can count several times. A byte may be off by 6, and up to 40 bytes by
    /// more.
    /// </summary>
    private static void AssertSame(SKImage actual, SKImage expected, int round)
    {
        using var actualBitmap = SKBitmap.FromImage(actual);
        using var expectedBitmap = SKBitmap.FromImage(expected);
        var actualBytes = actualBitmap.GetPixelSpan();
        var expectedBytes = expectedBitmap.GetPixelSpan();
        int differences = 0;
        for (int i = 0; i < actualBytes.Length; i++)
            if (Math.Abs(actualBytes[i] - expectedBytes[i]) > 6) differences++;
        // A few pixels at the edges of redrawn parts may differ slightly.
        if (differences > 40) Assert.Fail($"round {round}: {differences} bytes differ");
    }
}
