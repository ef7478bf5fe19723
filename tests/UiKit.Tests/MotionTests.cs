using SkiaSharp;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Tests animations as they appear in a window: with the pictures of consecutive frames.</summary>
public sealed class MotionTests : ToolkitTest
{
    private const double FrameMs = 50;

    private readonly SKSurface layer = SKSurface.Create(new SKImageInfo(360, 640));

    public MotionTests() => layer.Canvas.Scale(.5f);

    /// <summary>The number of frames during this time in which anything was drawn.</summary>
    private int Watch(double ms)
    {
        int drawn = 0;
        for (; ms > 0; ms -= FrameMs)
        {
            host.Advance(FrameMs);
            if (Stage.Paint(layer.Canvas).Count > 0) drawn++;
        }
        return drawn;
    }

    private SKColor ColorAt(int x, int y)
    {
        using var pixels = layer.PeekPixels();
        return pixels.GetPixelColor(x / 2, y / 2);
    }

    private static UiGraph Block(UiComponent to, float x) => Add(new UiGraph { Shape = GraphShape.Rect, Color = SKColors.Red }, x, to: to);

    [Theory]
    [InlineData("mark.red", 28, false, 10, 20)]
    [InlineData("rays.reward", 300, false, 96, 96)]
    [InlineData("glow.chest", 140, false, 68, 76)]
    [InlineData("button.primary", 96, false, 8, 24)]
    [InlineData("button.primary", 96, true, 0, 0)]
    [InlineData("button.primary", 64, false, 0, 0)]
    public void A_frame_moves_by_its_style_and_rests_in_between(string style, float size, bool isGreyed, int fewest, int most)
    {
        var frame = Add(new UiFrame { Style = style, greyed = isGreyed }, 100, 100, size, size);
        Watch(1000);
        Assert.InRange(Watch(4800), fewest, most);
        frame.visible = false;
        Watch(FrameMs);
        Assert.Equal(0, Watch(4800));
    }

    [Fact]
    public void A_face_sinks_over_several_frames_and_springs_back()
    {
        var button = Add(new UiButton { Style = "button.secondary" }, 100, 100, 200, 80);
        int rest = TopOfInk();
        Stage.StartTouch(0, new(200, 140));
        int[] down = Tops(6);
        Stage.EndTouch(0, new(200, 140));
        int[] up = Tops(14);

        Assert.Contains(down, top => top > rest && top < rest + 6);
        Assert.Equal(rest + 6, down[^1]);
        Assert.Contains(up, top => top > rest && top < rest + 6);
        Assert.Equal(rest, up[^1]);
        Assert.Equal(0, button.ContentShift.Y);

        int[] Tops(int frames) => [.. Enumerable.Range(0, frames).Select(_ =>
        {
            host.Advance(12);
            return TopOfInk();
        })];

        static int TopOfInk()
        {
            using var picture = Stage.Picture();
            using var pixels = picture.PeekPixels();
            return Enumerable.Range(0, 200).First(y => pixels.GetPixelColor(200, y).Alpha > 200);
        }
    }

    [Fact]
    public void Every_flourish_is_seen_and_leaves_the_element_as_it_was()
    {
        var block = Block(Root, 100);
        Watch(FrameMs);
        foreach (var kind in Enum.GetValues<UiAnimation>().Skip(1))
        {
            block.Play(kind);
            Assert.True(Watch(400) >= 2, $"{kind} is not seen");
            Assert.Equal((0, SKColors.Red, SKColors.Red, SKColors.Empty), (Watch(200), ColorAt(102, 2), ColorAt(196, 96), ColorAt(204, 50)));
        }
    }

    [Fact]
    public void A_view_that_has_closed_is_seen_leaving_and_a_solo_hides_what_lies_below()
    {
        Block(Add(new UiComponent(), width: 720, height: 1280), 0);
        var upper = Add(new UiComponent { HidesViewsBelow = true }, width: 720, height: 1280);
        Block(upper, 300);
        Watch(300);
        Assert.Equal((SKColors.Empty, SKColors.Red), (ColorAt(50, 50), ColorAt(350, 50)));

        Stage.AnimateLeaving(upper, null);
        upper.Dispose();
        Watch(2 * FrameMs);
        Assert.Equal(SKColors.Red, ColorAt(50, 50));
        Assert.InRange(ColorAt(350, 50).Alpha, 1, 254);
        Watch(300);
        Assert.Equal(SKColors.Empty, ColorAt(350, 50));
    }

    public override void Dispose()
    {
        layer.Dispose();
        base.Dispose();
    }
}
