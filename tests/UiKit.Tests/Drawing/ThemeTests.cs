/*
 * Checks that mistakes in a theme's XML are reported with their line, that state and argument
 * decide what a frame draws, and that pictures from the cache look like direct drawing and keep to
 * a memory limit. Some tests parse a small theme of their own, the others use Theme.Current. The
 * constructor enters the host's game context before each test, and Dispose leaves it. To compare
 * whole images, Draw paints on a new surface and hands it to Pixels, whose Bytes are then read.
 */
using SkiaSharp;
using Toybox.Engine;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit.Tests.Drawing;

/// <summary>The frames of the theme, and the cache for their pictures.</summary>
public sealed class ThemeTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope contextScope;

    /// <summary>
    /// xUnit makes a new instance for each test case, so each has its own host. The field
    /// initialiser has created it before this body runs.
    /// </summary>
    public ThemeTests() => contextScope = host.Context.Enter();

    public void Dispose()
    {
        contextScope.Dispose();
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
    [InlineData("<frame name='a'><fill color='grren'/></frame>", "the colour \"grren\" isn't defined")]
    [InlineData("<frame name='a'><fill color='FFFFFF' colour='FFFFFF'/></frame>", "\"colour\" is unknown here")]
    [InlineData("<frame name='a'><fill color='FFFFFF 3'/></frame>", "\"3\" must be an opacity")]
    [InlineData("<frame name='a' radius='h * .34 + '><fill color='FFFFFF'/></frame>", "ends too early")]
    [InlineData("<frame name='a' radius='size'><fill color='FFFFFF'/></frame>", "the measure \"size\" isn't defined")]
    [InlineData("<frame name='a' size='size'><line width='size' color='FFFFFF'/></frame>", "\"size\" refers to itself")]
    [InlineData("<frame name='a' like='b'/>", "there is no such frame")]
    [InlineData("<frame name='a' off='b'><fill color='FFFFFF'/></frame>", "there is no frame \"b\"")]
    [InlineData("<frame name='a'><use style='a'/></frame>", "uses itself")]
    [InlineData("<frame name='a' padddding='3'><fill color='FFFFFF'/></frame>", "\"padddding\" is set for \"a\", but nothing uses it")]
    [InlineData("<text name='a' colour='FFFFFF'/>", "\"colour\" is unknown here")]
    [InlineData("<frame name='a'/><frame name='a'/>", "defined twice")]
    [InlineData("<frame name='a'>", "")]
    public void A_mistake_is_reported_with_its_line_and_the_frame_can_still_be_drawn(string xml, string message)
    {
        // The tested tag is in line 3.
        var theme = new Theme("<theme>\n<color name='ink' value='000000'/>\n" + xml + "\n</theme>", "test.xml");
        var mistake = Assert.Single(theme.Check());
        Assert.Contains(message, mistake.Message);
        // For a tag that isn't closed, the next closing tag is the mistake.
        bool isUnclosed = xml == "<frame name='a'>";
        Assert.StartsWith(isUnclosed ? "test.xml(4)" : "test.xml(3)", mistake.ToString());
        using var surface = SKSurface.Create(new SKImageInfo(60, 30));
        // Nothing is asserted here, so only an exception can fail. In the row with the text tag,
        // no frame tag defines "a", and Frame must still return something that can be drawn.
        theme.Frame("a").Draw(surface.Canvas, new(5, 5, 50, 25));
    }

    [Fact]
    public void The_state_and_the_argument_determine_what_is_drawn()
    {
        // The value "at" is 0, or 5 while pressed, and as the second inset it moves the upper
        // edge. The frame a.green takes everything from a but the tone.
        var theme = new Theme("""
            <theme>
              <frame name="a" tone="FF0000" off="b"><let name="at" value="0" pressed="5"/><inner inset="0 at 0 0"><fill color="tone"/></inner></frame>
              <frame name="a.green" like="a" tone="00FF00"/>
              <frame name="b"><fill color="888888"/></frame>
              <frame name="bar"><fill color="000000"/><meter to="w * value"><fill color="FFFFFF"/></meter></frame>
            </theme>
            """, "test.xml");
        Assert.Empty(theme.Check());
        // Draws on a fresh surface of 20 x 20 that the box fills, so a pixel that nothing has
        // painted stays transparent, with alpha 0.
        SKColor ColorAt(int x, int y, string style, FrameState state = FrameState.Normal, string? param = null)
        {
            using var surface = SKSurface.Create(new SKImageInfo(20, 20));
            theme.Frame(style).Draw(surface.Canvas, new(0, 0, 20, 20), state, param);
            using var pixels = surface.PeekPixels();
            return pixels.GetPixelColor(x, y);
        }

        Assert.Equal(new SKColor(0xFFFF0000), ColorAt(10, 2, "a"));
        // The pressed frame begins 5 pixels lower, and the disabled one is replaced by frame b.
        Assert.Equal(0, ColorAt(10, 2, "a", FrameState.Pressed).Alpha);
        Assert.Equal(new SKColor(0xFF888888), ColorAt(10, 2, "a", FrameState.Off));
        // With this argument, the frame "a.green" is drawn.
        Assert.Equal(new SKColor(0xFF00FF00), ColorAt(10, 2, "a", param: "green"));
        // The half full bar ends at 10.
        Assert.Equal(SKColors.White, ColorAt(9, 9, "bar", param: "0.5"));
        // The box is 20 wide and 20 * 0.5 = 10, so x = 11 is past the end of the meter and shows
        // the black fill beneath.
        Assert.Equal(SKColors.Black, ColorAt(11, 9, "bar", param: "0.5"));
    }

    [Theory]
    [InlineData(1f)]
    [InlineData(1.37f)]
    public void A_cached_picture_looks_like_a_frame_that_is_drawn_directly(float scale)
    {
        Theme.Current.PixelScale = scale;
        var different = new List<string>();
        foreach (string name in Theme.Current.FrameNames.Where(name => !name.StartsWith("backdrop")))
        {
            var style = Theme.Current.Frame(name);
            // The box begins and ends on whole pixels of the picture.
            float RoundToPixels(float length) => MathF.Round(length * scale) / scale;
            // At scale 1.37, 30 becomes 41.1 pixels, is rounded to 41 and divided again to about
            // 29.93. Without this, edges would fall between pixels and be smoothed.
            float width = style.Stretches ? 320 : 80;
            var box = SKRect.Create(RoundToPixels(30), RoundToPixels(30), RoundToPixels(width), RoundToPixels(80));
            const string BarValues = "0.6 0.8";
            using var cached = Draw(scale, canvas => style.Draw(canvas, box, FrameState.Normal, BarValues));
            // Draws the frame without the cache. The recipe takes arguments that are already
            // parsed, so ReadArguments reads the string first, while style.Draw takes it as it is.
            var recipe = style.Recipe(FrameState.Normal);
            using var direct = Draw(scale, canvas => recipe.Draw(canvas, box, recipe.ReadArguments(BarValues)));
            int largestDifference = 0;
            // Bytes copies the whole image at each call, so both are read once before the loop.
            var (cachedBytes, directBytes) = (cached.Bytes, direct.Bytes);
            for (int i = 0; i < cachedBytes.Length; i++)
                largestDifference = Math.Max(largestDifference, Math.Abs(cachedBytes[i] - directBytes[i]));
            // Edges may be smoothed slightly differently.
            if (largestDifference > 60) different.Add($"{name} {largestDifference}");
        }
        Assert.True(different.Count == 0, string.Join(", ", different));
    }

    [Fact]
    public void The_picture_cache_stays_within_its_limit()
    {
        var cache = PictureCache.Current;
        cache.Limit = 400_000;
        using var surface = SKSurface.Create(new SKImageInfo(400, 400));
        // The sizes run from 50 to 240 in steps of 10. The second round asks again for those that
        // had to make room.
        for (int round = 0; round < 2; round++)
            for (int size = 50; size < 250; size += 10)
            {
                Theme.Current.Frame("cell.q5").Draw(surface.Canvas, SKRect.Create(5, 5, size, size));
                Assert.InRange(cache.Bytes, 1, cache.Limit);
            }
        // Of the twenty sizes, only the last ones fit into the limit.
        Assert.InRange(cache.Count, 1, 10);
        // The last size is still in the cache.
        int countBefore = cache.Count;
        // 240 was the last size of the loop. The box has moved from 5 to 90, so an unchanged count
        // also shows that another place needs no further picture.
        Theme.Current.Frame("cell.q5").Draw(surface.Canvas, SKRect.Create(90, 90, 240, 240));
        Assert.Equal(countBefore, cache.Count);
    }

    [Fact]
    public void A_picture_keeps_its_pixels_while_it_is_used_even_after_it_was_removed_from_the_cache()
    {
        static void DrawCell(SKCanvas canvas, int width) => Theme.Current.Frame("cell.q5").Draw(canvas, SKRect.Create(5, 5, width, 120));
        // i * 77 % 280 gives 40 different multiples of 7 in mixed order: 0, 77, 154, 231, 28 and
        // so on up to 273. So all widths differ and lie between 100 and 373.
        int[] widths = [.. Enumerable.Range(0, 40).Select(static i => 100 + i * 77 % 280)];
        byte[][] expected = [.. widths.Select(static width => BytesOf(canvas => DrawCell(canvas, width)))];
        var cache = PictureCache.Current;
        // Removes the pictures drawn for the expected pixels, so that those below are made anew
        // under the small limit.
        cache.Clear();
        cache.Limit = 600_000;
        cache.ReservePixels(scale: 1);
        // A recording, like that of a dialog that is closing.
        using var recorder = new SKPictureRecorder();
        // A recording keeps commands, not finished pixels. The picture for width 100 is therefore
        // needed again in the last assertion, after the loop has drawn 39 other widths.
        DrawCell(recorder.BeginRecording(SKRect.Create(400, 140)), widths[0]);
        using var recording = recorder.EndRecording();
        for (int i = 0; i < widths.Length; i++) Assert.Equal(expected[i], BytesOf(canvas => DrawCell(canvas, widths[i])));
        Assert.Equal(expected[0], BytesOf(canvas => canvas.DrawPicture(recording)));

        static byte[] BytesOf(Action<SKCanvas> draw)
        {
            using var pixels = Draw(scale: 1, draw);
            return pixels.Bytes;
        }
    }

    [Fact]
    public void If_the_window_has_grown_the_cache_uses_more_memory_than_was_reserved()
    {
        var cache = PictureCache.Current;
        cache.Clear();
        cache.Limit = 2_000_000;
        // At this scale, it reserves space for only some of the ten pictures.
        cache.ReservePixels(scale: .4f);
        for (int i = 0; i < 10; i++)
        {
            var box = SKRect.Create(5, 5, 100 + i, 120);
            Draw(scale: 1, canvas => Theme.Current.Frame("cell.q5").Draw(canvas, box)).Dispose();
        }
        // The ten widths from 100 to 109 need ten pictures, so this count means that none had to
        // go, although the reserved space was too small.
        Assert.Equal(10, cache.Count);
    }

    [Fact]
    public void The_gradient_of_a_whole_screen_has_the_right_colours_without_gaps_or_visible_steps()
    {
        using var bitmap = new SKBitmap(720, 1280);
        using var canvas = new SKCanvas(bitmap);
        Theme.Current.Frame("backdrop.maze").Draw(canvas, SKRect.Create(720, 1280));
        var column = Enumerable.Range(0, 1280).Select(y => bitmap.GetPixel(360, y)).ToList();
        Assert.All(column, static pixel => Assert.Equal(255, pixel.Alpha));
        // Each pixel is paired with the one below it. Green goes from 42 to 140 in the upper half,
        // about 0.15 per row, so it must not fall, and a step of 2 is the most allowed.
        Assert.All(column.Zip(column.Skip(1)), static pair => Assert.InRange(pair.Second.Green - pair.First.Green, 0, 2));
        // The green parts of the three colours that ui/theme.xml sets for this backdrop.
        foreach (var (y, green) in ((int, int)[])[(0, 0x2A), (640, 0x8C), (1279, 0xCB)]) Assert.InRange(column[y].Green, green - 1, green + 1);
    }

    /// <summary>
    /// The surface passes to the returned Pixels, which the caller has to dispose.
    /// </summary>
    private static Pixels Draw(float scale, Action<SKCanvas> draw)
    {
        var surface = SKSurface.Create(new SKImageInfo((int)(400 * scale), (int)(140 * scale)));
        // Transparent parts of a frame mix with the same opaque ground in each image, so two
        // images can be compared byte by byte.
        surface.Canvas.Clear(new SKColor(0xFF80A0C0));
        surface.Canvas.Scale(scale);
        draw(surface.Canvas);
        return new(surface);
    }

    private sealed class Pixels(SKSurface surface) : IDisposable
    {
        /// <summary>
        /// Refers to the memory of the surface without a copy, so the surface must live as long and
        /// is disposed after it.
        /// </summary>
        private readonly SKPixmap pixmap = surface.PeekPixels();

        public byte[] Bytes => pixmap.GetPixelSpan().ToArray();

        public void Dispose()
        {
            pixmap.Dispose();
            surface.Dispose();
        }
    }
}
