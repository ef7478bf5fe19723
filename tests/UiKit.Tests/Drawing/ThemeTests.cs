using SkiaSharp;
using Toybox.Engine;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit.Tests.Drawing;

public sealed class ThemeTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope entered;

    public ThemeTests() => entered = host.Context.Enter();

    public void Dispose()
    {
        entered.Dispose();
        host.Dispose();
    }

    [Fact]
    public void Theme_and_icons_have_no_mistakes()
    {
        Assert.Empty(Theme.Current.Check());
        Assert.All(IconSet.Current.IconNames, name => Assert.NotNull(IconSet.Current.Find(name)));
        Assert.All(IconSet.Current.GlyphNames, name => Assert.NotNull(IconSet.Current.FindGlyph(name)));
        Assert.Empty(host.Log.Errors);
    }

    [Theory]
    [InlineData("<frame name='a'><fil color='FFFFFF'/></frame>", "fil: there is no such drawing step")]
    [InlineData("<frame name='a'><fill/></frame>", "fill: \"color\" is missing")]
    [InlineData("<frame name='a'><fill color='grren'/></frame>", "the colour \"grren\" is set nowhere")]
    [InlineData("<frame name='a'><fill color='FFFFFF' colour='FFFFFF'/></frame>", "\"colour\" is unknown here")]
    [InlineData("<frame name='a'><fill color='FFFFFF 3'/></frame>", "no opacity")]
    [InlineData("<frame name='a' radius='h * .34 + '><fill color='FFFFFF'/></frame>", "ends too early")]
    [InlineData("<frame name='a' radius='size'><fill color='FFFFFF'/></frame>", "the measure \"size\" is set nowhere")]
    [InlineData("<frame name='a' size='size'><line width='size' color='FFFFFF'/></frame>", "\"size\" refers to itself")]
    [InlineData("<frame name='a' like='b'/>", "there is no frame \"b\"")]
    [InlineData("<frame name='a' off='b'><fill color='FFFFFF'/></frame>", "there is no frame \"b\"")]
    [InlineData("<frame name='a'><use style='a'/></frame>", "uses itself")]
    [InlineData("<frame name='a' padddding='3'><fill color='FFFFFF'/></frame>", "\"padddding\" is set for \"a\", but nothing uses it")]
    [InlineData("<text name='a' colour='FFFFFF'/>", "\"colour\" is unknown here")]
    [InlineData("<frame name='a'/><frame name='a'/>", "stands here twice")]
    [InlineData("<frame name='a'>", "")]
    public void A_mistake_is_reported_with_its_line_and_stops_nothing(string xml, string message)
    {
        var theme = new Theme("<theme>\n<color name='ink' value='000000'/>\n" + xml + "\n</theme>", "test.xml");
        var mistake = Assert.Single(theme.Check());
        Assert.Contains(message, mistake.Message);
        Assert.StartsWith(xml == "<frame name='a'>" ? "test.xml(4)" : "test.xml(3)", mistake.ToString());
        using var surface = SKSurface.Create(new SKImageInfo(60, 30));
        theme.Frame("a").Draw(surface.Canvas, new(5, 5, 50, 25));
    }

    [Fact]
    public void States_and_given_values_choose_what_is_drawn()
    {
        var theme = new Theme("""
            <theme>
              <frame name="a" tone="FF0000" off="b"><let name="at" value="0" pressed="5"/><inner inset="0 at 0 0"><fill color="tone"/></inner></frame>
              <frame name="a.green" like="a" tone="00FF00"/>
              <frame name="b"><fill color="888888"/></frame>
              <frame name="bar"><fill color="000000"/><meter to="w * value"><fill color="FFFFFF"/></meter></frame>
            </theme>
            """, "test.xml");
        Assert.Empty(theme.Check());
        SKColor At(string style, int x, int y, FrameState state, string? param)
        {
            using var surface = SKSurface.Create(new SKImageInfo(20, 20));
            theme.Frame(style).Draw(surface.Canvas, new(0, 0, 20, 20), state, param);
            using var pixels = surface.PeekPixels();
            return pixels.GetPixelColor(x, y);
        }

        Assert.Equal(new SKColor(0xFFFF0000), At("a", 10, 2, FrameState.Normal, null));
        Assert.Equal(0, At("a", 10, 2, FrameState.Pressed, null).Alpha);
        Assert.Equal(new SKColor(0xFF888888), At("a", 10, 2, FrameState.Off, null));
        Assert.Equal(new SKColor(0xFF00FF00), At("a", 10, 2, FrameState.Normal, "green"));
        Assert.Equal(SKColors.White, At("bar", 9, 9, FrameState.Normal, "0.5"));
        Assert.Equal(SKColors.Black, At("bar", 11, 9, FrameState.Normal, "0.5"));
    }

    [Theory]
    [InlineData(1f)]
    [InlineData(1.37f)]
    public void A_kept_picture_looks_like_the_frame_itself(float scale)
    {
        Theme.Current.PixelScale = scale;
        var different = new List<string>();
        foreach (string name in Theme.Current.FrameNames.Where(name => !name.StartsWith("backdrop")))
        {
            var style = Theme.Current.Frame(name);
            if (scale != 1 && !style.Stretches) continue;
            // The place is chosen so that the box begins and ends on whole pixels.
            float Whole(float length) => MathF.Round(length * scale) / scale;
            var box = SKRect.Create(Whole(30), Whole(30), Whole(style.Stretches ? 320 : 80), Whole(80));
            using var kept = Drawn(scale, canvas => style.Draw(canvas, box, FrameState.Normal, "0.6 0.8"));
            var recipe = style.Recipe(FrameState.Normal);
            using var direct = Drawn(scale, canvas => recipe.Draw(canvas, box, recipe.Read("0.6 0.8")));
            // Edges may be smoothed a little differently at another place of a surface.
            int worst = 0;
            var (one, other) = (kept.Bytes, direct.Bytes);
            for (int i = 0; i < one.Length; i++) worst = Math.Max(worst, Math.Abs(one[i] - other[i]));
            if (worst > 60) different.Add($"{name} {worst}");
        }
        Assert.True(different.Count == 0, string.Join(", ", different));
    }

    [Fact]
    public void Kept_pictures_stay_within_their_limit()
    {
        var kept = PictureCache.Current;
        kept.Limit = 400_000;
        using var surface = SKSurface.Create(new SKImageInfo(400, 400));
        for (int round = 0; round < 2; round++)
            for (int size = 50; size < 250; size += 10)
            {
                Theme.Current.Frame("cell.q5").Draw(surface.Canvas, SKRect.Create(5, 5, size, size));
                Assert.InRange(kept.Bytes, 1, kept.Limit);
            }
        Assert.InRange(kept.Count, 1, 10);
        int before = kept.Count;
        Theme.Current.Frame("cell.q5").Draw(surface.Canvas, SKRect.Create(90, 90, 240, 240));
        Assert.Equal(before, kept.Count);
    }

    [Fact]
    public void Pictures_that_share_reserved_memory_never_spoil_one_that_is_still_shown()
    {
        static void Draw(SKCanvas canvas, int size) => Theme.Current.Frame("cell.q5").Draw(canvas, SKRect.Create(5, 5, size, 120));
        int[] sizes = [.. Enumerable.Range(0, 40).Select(static i => 100 + i * 77 % 280)];
        byte[][] expected = [.. sizes.Select(static size => Bytes(canvas => Draw(canvas, size)))];
        var kept = PictureCache.Current;
        kept.Clear();
        kept.Limit = 600_000;
        kept.ReservePixels(1);
        // A recording, like that of a dialog that is closing.
        using var recorder = new SKPictureRecorder();
        Draw(recorder.BeginRecording(SKRect.Create(400, 140)), sizes[0]);
        using var leaving = recorder.EndRecording();
        for (int i = 0; i < sizes.Length; i++) Assert.Equal(expected[i], Bytes(canvas => Draw(canvas, sizes[i])));
        Assert.Equal(expected[0], Bytes(canvas => canvas.DrawPicture(leaving)));

        static byte[] Bytes(Action<SKCanvas> draw)
        {
            using var pixels = Drawn(1, draw);
            return pixels.Bytes;
        }
    }

    [Fact]
    public void Memory_reserved_for_a_small_window_pushes_no_pictures_of_a_large_one_out()
    {
        var kept = PictureCache.Current;
        kept.Clear();
        kept.Limit = 2_000_000;
        kept.ReservePixels(.4f);
        for (int i = 0; i < 10; i++) Drawn(1, canvas => Theme.Current.Frame("cell.q5").Draw(canvas, SKRect.Create(5, 5, 100 + i, 120))).Dispose();
        Assert.Equal(10, kept.Count);
    }

    [Fact]
    public void The_gradient_of_a_whole_screen_runs_through_its_colours_without_gaps_or_steps()
    {
        using var bitmap = new SKBitmap(720, 1280);
        using var canvas = new SKCanvas(bitmap);
        Theme.Current.Frame("backdrop.maze").Draw(canvas, SKRect.Create(720, 1280));
        var column = Enumerable.Range(0, 1280).Select(y => bitmap.GetPixel(360, y)).ToList();
        Assert.All(column, static pixel => Assert.Equal(255, pixel.Alpha));
        Assert.All(column.Zip(column.Skip(1)), static pair => Assert.InRange(pair.Second.Green - pair.First.Green, 0, 2));
        foreach (var (y, green) in ((int, int)[])[(0, 0x2A), (640, 0x8C), (1279, 0xCB)]) Assert.InRange(column[y].Green, green - 1, green + 1);
    }

    private static Pixels Drawn(float scale, Action<SKCanvas> draw)
    {
        var surface = SKSurface.Create(new SKImageInfo((int)(400 * scale), (int)(140 * scale)));
        surface.Canvas.Clear(new SKColor(0xFF80A0C0));
        surface.Canvas.Scale(scale);
        draw(surface.Canvas);
        return new(surface);
    }

    private sealed class Pixels(SKSurface surface) : IDisposable
    {
        private readonly SKPixmap pixmap = surface.PeekPixels();

        public byte[] Bytes => pixmap.GetPixelSpan().ToArray();

        public void Dispose()
        {
            pixmap.Dispose();
            surface.Dispose();
        }
    }
}
