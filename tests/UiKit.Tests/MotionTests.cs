using SkiaSharp;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Tests animations as they appear in a window: with the pictures of consecutive frames.</summary>
public sealed class MotionTests : ToolkitTest
{
    private const double FrameMs = 50;

    /// <summary>The content of the window, at half the size of the canvas.</summary>
    private readonly SKSurface window = SKSurface.Create(new SKImageInfo(360, 640));

    public MotionTests() => window.Canvas.Scale(.5f);

    /// <summary>Draws all frames of this time, and returns the number of those in which anything changed.</summary>
    private int DrawFrames(double ms)
    {
        int changedFrames = 0;
        for (; ms > 0; ms -= FrameMs)
        {
            host.Advance(FrameMs);
            if (Stage.Paint(window.Canvas).Count > 0) changedFrames++;
        }
        return changedFrames;
    }

    private SKColor ColorAt(int x, int y)
    {
        using var pixels = window.PeekPixels();
        return pixels.GetPixelColor(x / 2, y / 2);
    }

    /// <summary>Adds a red square of 100 x 100 at the top.</summary>
    private static UiGraph AddSquare(UiComponent to, float x) => Add(new UiGraph { Shape = GraphShape.Rect, Color = SKColors.Red }, x, to: to);

    /// <param name="minFrames">At least so many of 96 frames are drawn, because the frame of the theme moves.</param>
    [Theory]
    [InlineData("mark.red", 28, false, 10, 20)]
    [InlineData("rays.reward", 300, false, 96, 96)]
    [InlineData("glow.chest", 140, false, 68, 76)]
    [InlineData("button.primary", 96, false, 8, 24)]
    // Disabled buttons and those in rows, which are lower, don't move.
    [InlineData("button.primary", 96, true, 0, 0)]
    [InlineData("button.primary", 64, false, 0, 0)]
    public void Some_styles_move_permanently_and_are_only_drawn_while_they_move(
        string style, float size, bool isGreyed, int minFrames, int maxFrames)
    {
        const double Ms = 96 * FrameMs;
        var frame = Add(new UiFrame { Style = style, greyed = isGreyed }, 100, 100, size, size);
        DrawFrames(1000);
        Assert.InRange(DrawFrames(Ms), minFrames, maxFrames);
        frame.visible = false;
        DrawFrames(FrameMs);
        Assert.Equal(0, DrawFrames(Ms));
    }

    [Fact]
    public void A_pressed_button_moves_down_over_several_frames_and_springs_back()
    {
        // How far a button of this style moves down.
        const int Depth = 6;
        var button = Add(new UiButton { Style = "button.secondary" }, 100, 100, 200, 80);
        int normalTop = TopOfButton();
        Stage.StartTouch(id: 0, new(200, 140));
        int[] goingDown = TopsInFrames(6);
        Stage.EndTouch(id: 0, new(200, 140));
        int[] goingUp = TopsInFrames(14);

        Assert.Contains(goingDown, top => top > normalTop && top < normalTop + Depth);
        Assert.Equal(normalTop + Depth, goingDown[^1]);
        Assert.Contains(goingUp, top => top > normalTop && top < normalTop + Depth);
        Assert.Equal(normalTop, goingUp[^1]);
        Assert.Equal(0, button.ContentShift.Y);

        int[] TopsInFrames(int frames) => [.. Enumerable.Range(0, frames).Select(_ =>
        {
            host.Advance(12);
            return TopOfButton();
        })];

        // The first row of pixels in which the button is visible.
        static int TopOfButton()
        {
            using var picture = Stage.Picture();
            using var pixels = picture.PeekPixels();
            return Enumerable.Range(0, 200).First(y => pixels.GetPixelColor(200, y).Alpha > 200);
        }
    }

    [Fact]
    public void Every_animation_is_visible_and_leaves_the_element_as_it_was()
    {
        var square = AddSquare(Root, 100);
        DrawFrames(FrameMs);
        foreach (var kind in Enum.GetValues<UiAnimation>().Where(static kind => kind != UiAnimation.None))
        {
            square.Play(kind);
            Assert.True(DrawFrames(400) >= 2, $"{kind} isn't visible");
            Assert.Equal(0, DrawFrames(200));
            // Two corners of the square, and a point beside it.
            Assert.Equal((SKColors.Red, SKColors.Red, SKColors.Empty), (ColorAt(102, 2), ColorAt(196, 96), ColorAt(204, 50)));
        }
    }

    /// <summary>Otherwise they would flash after each tap.</summary>
    [Theory, InlineData(UiAnimation.Row), InlineData(UiAnimation.Pop)]
    public void Rows_that_appear_while_the_player_taps_quickly_are_there_at_once_and_stay(UiAnimation entrance)
    {
        var button = Add(new UiButton(), 500);
        for (int i = 0; i < 2; i++) Finger.Tap(button);
        var list = Add(new UiList { Entrance = entrance }, width: 200, height: 400);
        for (int i = 0; i < 3; i++) AddSquare(list, 0);
        for (int frame = 0; frame < 12; frame++)
        {
            DrawFrames(FrameMs);
            foreach (int y in (int[])[10, 110, 210]) Assert.Equal(SKColors.Red, ColorAt(10, y));
        }
    }

    [Fact]
    public void A_closed_view_fades_out_and_the_views_that_it_has_hidden_are_visible_again()
    {
        AddSquare(Add(new UiComponent(), width: 720, height: 1280), 0);
        var upperView = Add(new UiComponent { HidesViewsBelow = true }, width: 720, height: 1280);
        AddSquare(upperView, 300);
        DrawFrames(300);
        Assert.Equal((SKColors.Empty, SKColors.Red), (ColorAt(50, 50), ColorAt(350, 50)));

        Stage.AnimateLeaving(upperView, backdrop: null);
        upperView.Dispose();
        DrawFrames(2 * FrameMs);
        Assert.Equal(SKColors.Red, ColorAt(50, 50));
        Assert.InRange(ColorAt(350, 50).Alpha, 1, 254);
        DrawFrames(300);
        Assert.Equal(SKColors.Empty, ColorAt(350, 50));
    }

    public override void Dispose()
    {
        window.Dispose();
        base.Dispose();
    }
}
