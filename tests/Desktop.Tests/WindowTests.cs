using System.Numerics;
using SkiaSharp;
using Toybox.Desktop.Gl;
using Toybox.Engine;
using Toybox.UiKit;
using Toybox.UiKit.Drawing;

[assembly: CollectionBehavior(DisableTestParallelization = true)]

namespace Toybox.Desktop.Tests;

/// <summary>
/// Renders pictures in an invisible window, with the same code that draws the game. The canvas of the interface is 720 wide, so in a window
/// with a width of 360 a canvas pixel is half a pixel.
/// </summary>
public class WindowTests
{
    private static readonly Rgba SkyBlue = 0x4080C0, Red = 0xF04020, Green = 0x20C040, Blue = 0x2040F0, LightGrey = 0xF0F0F0;

    /// <summary>A square that faces +z, two units wide. It glows, so that light and shade don't change its colour.</summary>
    private static MeshData Square(Rgba color)
    {
        const float Glowing = 2;
        MeshVertex Corner(float x, float y) => new(new(x, y, 0), Vector3.UnitZ, color, Joint: 0, Gloss: Glowing);
        return new([Corner(-1, -1), Corner(1, -1), Corner(1, 1), Corner(-1, 1)], [0, 1, 2, 0, 2, 3]);
    }

    private static SceneObject Add(MeshModel mesh, Vector3 at, SceneObject? parent = null)
    {
        var o = new SceneObject("square", parent) { Position = at };
        // Without the ink, which draws outlines.
        o.Add(new MeshRenderer(mesh) { Ink = false });
        return o;
    }

    private static GameWindow WithInterface(GameHost host, int width, int height)
    {
        var window = GameWindow.Offscreen(width, height);
        window.Layer = host.Run(() => new StageLayer());
        return window;
    }

    /// <summary>A game whose camera looks from the front at the middle of an empty world.</summary>
    private static HeadlessHost World()
    {
        var host = new HeadlessHost();
        host.Run(() =>
        {
            Fog.Current.Enabled = false;
            new SceneObject("eye")
            {
                Position = new(0, 0, 10),
                Angles = new(0, 180, 0)
            }.Add(new Camera { FieldOfView = 60, Look = new SceneLook { Ink = 0, Sky = [new(0, SkyBlue)] } });
        });
        return host;
    }

    private static int Difference(SKColor one, SKColor other) =>
        Math.Abs(one.Red - other.Red) + Math.Abs(one.Green - other.Green) + Math.Abs(one.Blue - other.Blue);

    private static void AssertNear(SKColor expected, SKColor actual) =>
        Assert.True(Difference(expected, actual) < 12, $"{actual} instead of {expected}");

    private static void AssertNear(Rgba expected, SKColor actual) => AssertNear(new SKColor(expected.R, expected.G, expected.B), actual);

    // In windows of these sizes, the height or the width of the canvas isn't a whole number.
    [Theory]
    [InlineData(558, 993)]
    [InlineData(500, 1001)]
    [InlineData(1000, 673)]
    public void The_canvas_covers_the_last_row_and_column_of_pixels(int width, int height)
    {
        using var host = World();
        using var window = WithInterface(host, width, height);
        window.Frame(host, seconds: 0);
        host.Run(static () => UiRoot.Ins.AddChild(new UiGraph { Shape = GraphShape.Rect, Color = SKColors.Black, Size = UiRoot.Ins.Size }));
        window.Frame(host, seconds: 0);
        using var shot = window.Screenshot();
        AssertNear(SKColors.Black, shot.GetPixel(width / 2, height - 1));
        // The canvas and the bars at its sides are dark, but the world behind them is bright.
        for (int x = 0; x < width; x++) Assert.InRange(shot.GetPixel(x, height / 2).Green, 0, 40);
    }

    [Fact]
    public void The_interface_is_drawn_over_the_world_and_leaves_no_trace_when_it_is_removed()
    {
        using var host = World();
        host.Run(() => Add(Square(Red), default));
        using var window = WithInterface(host, 360, 640);
        window.Frame(host, seconds: 0);
        using var before = window.Screenshot();
        AssertNear(SkyBlue, before.GetPixel(20, 20));
        AssertNear(Red, before.GetPixel(180, 320));

        var box = host.Run(() =>
        {
            var box = new UiGraph { Shape = GraphShape.Rect, Color = SKColors.Lime };
            box.SetSize(200, 100);
            UiRoot.Ins.AddChild(box);
            return box;
        });
        // Several frames, because only what has changed is painted, over the last picture.
        for (int i = 0; i < 3; i++) window.Frame(host, seconds: .01);
        using var withBox = window.Screenshot();
        AssertNear(SKColors.Lime, withBox.GetPixel(50, 25));
        AssertNear(Red, withBox.GetPixel(180, 320));

        host.Run(box.Dispose);
        for (int i = 0; i < 3; i++) window.Frame(host, seconds: .01);
        using var after = window.Screenshot();
        Assert.True(before.Bytes.AsSpan().SequenceEqual(after.Bytes), "The picture of the world has changed.");
    }

    /// <param name="canvasHeight">The expected height of the canvas, in canvas pixels.</param>
    /// <param name="barX">The expected width of the bars at the sides, in pixels.</param>
    /// <param name="barY">The expected height of the bars above and below.</param>
    [Theory]
    [InlineData(720, 1280, 1280, 0, 0)]
    [InlineData(360, 800, 1600, 0, 0)]
    [InlineData(360, 1000, 1660, 0, 85)]
    [InlineData(1000, 640, 1280, 320, 0)]
    public void The_canvas_follows_the_shape_of_the_window_and_leaves_bars_beyond_its_limits(int width, int height, float canvasHeight,
        int barX, int barY)
    {
        using var host = World();
        using var window = GameWindow.Offscreen(width, height);
        window.Frame(host, seconds: 0);
        Assert.Equal(canvasHeight, host.Run(() => GameScreen.Current.Height));
        using var shot = window.Screenshot();
        AssertNear(SkyBlue, shot.GetPixel(width / 2, height / 2));
        AssertNear(SkyBlue, shot.GetPixel(barX + 2, barY + 2));
        // The theme's colour for "backdrop.bars".
        Rgba bars = 0x1E1438;
        if (barX > 0) AssertNear(bars, shot.GetPixel(barX - 3, height / 2));
        if (barY > 0) AssertNear(bars, shot.GetPixel(width / 2, barY - 3));
    }

    [Fact]
    public void Photos_are_rendered_on_request_and_live_views_show_only_their_own_objects()
    {
        using var host = World();
        using var window = WithInterface(host, 360, 640);
        var ready = new List<string>();
        SceneObject stage = host.Run(() =>
        {
            PhotoBook.Current.Add(name => name != "badge"
                ? null
                : new Photo(32, 32, () => [new(Square(Green), Matrix4x4.CreateTranslation(5, 5, 0))]) { Eye = new(0, 0, 6), Fill = .8f });
            var stage = new SceneObject("stage");
            var view = stage.Add(new RenderView
            {
                Width = 200, Height = 200, Eye = new(0, 0, 4), Target = default, FieldOfView = 60,
                Look = new SceneLook { Ink = 0 }
            });
            Add(Square(Blue), default, stage);
            var graph = new UiGraph { View = view };
            graph.SetSize(200, 200);
            UiRoot.Ins.AddChild(graph);
            return stage;
        });
        window.Frame(host, seconds: 0);
        host.Run(() =>
        {
            var source = IImageSource.Current!;
            source.Ready += ready.Add;
            Assert.False(source.Has("nothing"));
            Assert.Null(source.Find("nothing"));
            Assert.True(source.Has("badge"));
            // This call requests the photo.
            Assert.Null(source.Find("badge"));
        });
        SpinWait.SpinUntil(() =>
        {
            window.Frame(host, seconds: .01);
            return ready.Count > 0;
        }, millisecondsTimeout: 20_000);
        window.Frame(host, seconds: .01);
        Assert.Equal(["badge"], ready);
        Assert.NotNull(host.Run(() => IImageSource.Current!.Find("badge")));
        using (var photo = window.RenderPhoto(host, "badge"))
        {
            AssertNear(Green, photo!.GetPixel(16, 16));
            Assert.Equal(0, photo.GetPixel(0, 0).Alpha);
        }
        using var shot = window.Screenshot();
        AssertNear(Blue, shot.GetPixel(50, 50));
        AssertNear(SkyBlue, shot.GetPixel(2, 2));
        // The square of the live view stands in the middle of the world, but the window's camera must not show it.
        AssertNear(SkyBlue, shot.GetPixel(180, 320));
        host.Run(stage.Destroy);
        for (int i = 0; i < 3; i++) window.Frame(host, seconds: .01);
        using var gone = window.Screenshot();
        AssertNear(SkyBlue, gone.GetPixel(50, 50));
    }

    [Fact]
    public void A_small_object_that_moves_through_a_wide_live_view_is_completely_visible_and_leaves_no_trace()
    {
        using var host = World();
        using var window = WithInterface(host, 360, 640);
        var (view, square) = host.Run(() =>
        {
            var stage = new SceneObject("stage");
            // Without a field of view, it has no perspective: a unit of the world is a canvas pixel.
            var view = stage.Add(new RenderView
            {
                Width = 700, Height = 700, Origin = new(350, 350), FieldOfView = 0,
                Look = new SceneLook { Ink = 0 }
            });
            UiRoot.Ins.AddChild(new UiGraph { View = view, ViewMargin = 300, Size = new(100, 100), Position = new(300, 300) });
            var square = Add(Square(Blue), default, stage);
            square.Angles = new(0, 180, 0);
            return (view, square);
        });
        // The square's position in the view, its width in the window, and the expected position of its centre in the window.
        foreach (var (at, width, x, y) in new[] { (new Vector3(200, 200, 0), 20, 75, 75),
            (new(-200, -100, 0), 80, 275, 225), (default, 20, 175, 175) })
        {
            // The mesh is two units wide, and a pixel of the window is two canvas pixels, so the scale is the width in the window.
            host.Run(() => (square.Position, square.Scale) = (at, new(width)));
            for (int i = 0; i < 2; i++) window.Frame(host, seconds: .01);
            using var shot = window.Screenshot();
            AssertNear(Blue, shot.GetPixel(x - width / 2 + 1, y - width / 2 + 1));
            AssertNear(Blue, shot.GetPixel(x + width / 2 - 2, y + width / 2 - 2));
            // The square is bluer than the sky, so this counts its pixels.
            Assert.InRange(shot.Pixels.Count(static pixel => pixel.Blue > 0xD8), width * width * .9, width * width * 1.1);
            Assert.InRange(view.Covered.Width, 0, .5f);
        }
    }

    [Fact]
    public void The_interface_looks_the_same_with_and_without_a_graphics_card()
    {
        using SKBitmap byProcessor = Drawn(asWithCard: false), byCard = Drawn(asWithCard: true);
        int differentPixels = byProcessor.Pixels.Zip(byCard.Pixels).Count(static pair => Difference(pair.First, pair.Second) > 60);
        // Some pixels differ, because the two antialias edges in different ways.
        Assert.InRange(differentPixels, 0, 1500);
        AssertNear(Red, byProcessor.GetPixel(250, 85));
        AssertNear(Blue, byProcessor.GetPixel(100, 500));

        static SKBitmap Drawn(bool asWithCard)
        {
            using var host = World();
            // Wider than the widest canvas, so that it has bars.
            using var window = GameWindow.Offscreen(400, 640, asWithCard: asWithCard);
            var panel = host.Run(() =>
            {
                window.Layer = new StageLayer();
                PhotoBook.Current.Add(static name => name != "badge"
                    ? null
                    : new Photo(200, 200, static () => [new(Square(Red), Matrix4x4.CreateTranslation(0, 1, 0))]) { Eye = new(0, 0, 10) });
                var stage = new SceneObject("stage");
                Add(Square(Blue), new(0, -1, 0), stage);
                var view = stage.Add(new RenderView
                {
                    Width = 200, Height = 200, Eye = new(0, 0, 4), Target = default, FieldOfView = 60,
                    Look = new SceneLook { Ink = 0 }
                });
                var panel = new UiFrame { Style = "panel", Position = new(60, 300), Size = new(500, 400) };
                UiRoot.Ins.AddChild(panel);
                UiRoot.Ins.AddChild(new UiLoader { Url = "badge", Position = new(360, 120), Size = new(200, 200) });
                UiRoot.Ins.AddChild(new UiGraph { View = view, Position = new(60, 850), Size = new(200, 200) });
                return panel;
            });
            window.Frame(host, seconds: 0);
            window.RenderAllPhotos(host);
            window.Frame(host, seconds: .01);
            // A change, so that the second picture is painted over a part of the first one.
            host.Run(() => (panel.Position, panel.alpha) = (new(150, 420), .5f));
            window.Frame(host, seconds: .01);
            return window.Screenshot();
        }
    }

    [Fact]
    public void A_veil_darkens_everything_except_objects_above_it()
    {
        Vector3 belowVeil = new(-1.5f, 2, 0), aboveVeil = new(1.5f, 2, 0);
        using var host = World();
        host.Run(() =>
        {
            Add(Square(LightGrey), belowVeil);
            Add(Square(LightGrey), aboveVeil).Get<MeshRenderer>()!.Material.Queue = Material.AboveVeils;
            var darkening = new Vector4(0, 0, 0, .8f);
            // A veil covers the whole picture, whatever its mesh is.
            new SceneObject("veil").Add(new MeshRenderer(Square(LightGrey))
            {
                Material = new Material(MaterialKind.Veil).With(Material.Color, darkening)
            });
        });
        using var window = GameWindow.Offscreen(360, 640);
        window.Frame(host, seconds: 0);
        using var shot = window.Screenshot();
        // The squares have a brightness of 240. The veil leaves a fifth of it.
        Assert.InRange(BrightnessAt(belowVeil), 30, 70);
        Assert.InRange(BrightnessAt(aboveVeil), 220, 255);

        int BrightnessAt(Vector3 point)
        {
            // In canvas pixels, from the lower left corner.
            var at = host.Run(() => Camera.Main!.WorldToScreen(point));
            return shot.GetPixel((int)at.X / 2, 640 - (int)at.Y / 2).Red;
        }
    }

    private static void AddWallWithShadow()
    {
        var camera = Camera.Main!;
        camera.Look = camera.Look with { Sun = new(0, .6f, .8f), Shadows = new(Center: default, HalfSize: 8) };
        var square = Square(LightGrey);
        var wall = Add(new MeshData(Array.ConvertAll(square.Vertices, static corner => corner with { Gloss = 0 }), square.Triangles), default);
        wall.Scale = new(5);
        wall.Get<MeshRenderer>()!.TakesShadow = true;
        // It faces the wall, so the camera doesn't see it. The sun stands above it, so its shadow is below it.
        var caster = Add(square, new(0, 1.5f, 2));
        caster.Angles = new(0, 180, 0);
        caster.Get<MeshRenderer>()!.CastsShadow = true;
    }

    [Fact]
    public void An_object_casts_a_shadow_on_the_wall_behind_it()
    {
        using var host = World();
        host.Run(AddWallWithShadow);
        using var window = GameWindow.Offscreen(360, 640);
        window.Frame(host, seconds: 0);
        using var shot = window.Screenshot();
        int inShadow = shot.GetPixel(180, 320).Red, inLight = shot.GetPixel(180, 480).Red;
        Assert.True(inShadow < inLight - 20, $"The brightness is {inShadow} in the shadow, and {inLight} in the light.");
    }

    [Fact]
    public void Pictures_that_the_graphics_card_has_lost_are_drawn_again()
    {
        using var host = World();
        // Wider than the widest canvas, so that it has bars.
        using var window = GameWindow.Offscreen(400, 640, asWithCard: true);
        host.Run(() =>
        {
            AddWallWithShadow();
            window.Layer = new StageLayer();
            PhotoBook.Current.Add(static name => name != "badge" ? null : new Photo(200, 200, static () => [new(Square(Red), Matrix4x4.Identity)]));
            UiRoot.Ins.AddChild(new UiLoader { Url = "badge", Size = new(200, 200) });
        });
        using SKBitmap before = Drawn();
        OverwriteTextures();
        window.DrawAnew();
        using SKBitmap after = Drawn();
        Assert.DoesNotContain(before.Pixels.Zip(after.Pixels), static pair => Difference(pair.First, pair.Second) > 12);

        SKBitmap Drawn()
        {
            window.Frame(host, seconds: 0);
            window.RenderAllPhotos(host);
            window.Frame(host, seconds: 0);
            return window.Screenshot();
        }

        static void OverwriteTextures()
        {
            int framebuffer = GL.NewFramebuffer();
            GL.BindFramebuffer(GL.Framebuffer, framebuffer);
            ClearAll(GL.ColorAttachment0);
            GL.UseNoColors();
            ClearAll(GL.DepthAttachment);
            GL.DeleteFramebuffer(framebuffer);
            // Not every number is a texture, and not every texture can be attached.
            while (GL.GetError() != 0) { }
        }

        static void ClearAll(int attachment)
        {
            for (int texture = 1; texture < 100; texture++)
            {
                GL.AttachTexture(attachment, texture);
                GL.Clear(GL.ColorBufferBit | GL.DepthBufferBit, r: 1, b: 1, a: 1);
            }
            GL.AttachTexture(attachment, texture: 0);
        }
    }

    /// <summary>Some players name a driver for all programs, such as "wayland". It may have no desktop, as over ssh.</summary>
    [Fact]
    public void Pictures_need_no_display_whatever_driver_the_player_prefers()
    {
        const string PreferredDriver = "SDL_VIDEO_DRIVER";
        SDL.SDL3.SDL_setenv_unsafe(PreferredDriver, "missing", overwrite: 1);
        try
        {
            GameWindow.Offscreen(90, 160).Dispose();
        }
        finally
        {
            SDL.SDL3.SDL_unsetenv_unsafe(PreferredDriver);
        }
    }

    [Fact]
    public void The_interface_can_close_the_window_while_it_handles_input()
    {
        using var host = new HeadlessHost();
        using var window = GameWindow.Offscreen(90, 160);
        window.Layer = new ClosingLayer(window);
        window.Frame(host, seconds: 0);
        Assert.True(window.IsClosing);
    }

    // A digit must not count as the number of a UiKey, such as Enter, which would submit the text.
    [Fact]
    public void Letters_and_digits_are_only_typed()
    {
        using var host = new HeadlessHost();
        Assert.Equal("a1234567890x", host.Run(() =>
        {
            var layer = new StageLayer();
            var field = new UiInput();
            field.SetSize(300, 40);
            UiRoot.Ins.AddChild(field);
            field.Submitted.Add(() => field.text += " sent");
            field.TakeFocus();
            foreach (string key in (string[])["A", .. "1234567890".Select(char.ToString), "X"])
            {
                layer.Key(key, isDown: true, withControl: false, withShift: false);
                layer.Text(key.ToLowerInvariant());
            }
            return field.text;
        }));
    }

    [Fact]
    public void Tab_moves_through_the_visible_text_fields_of_a_view_and_starts_again()
    {
        using var host = new HeadlessHost();
        using var entered = host.Enter();
        var layer = new StageLayer();
        UiInput name = new(), hidden = new() { visible = false }, password = new() { text = "old" }, third = new(), elsewhere = new();
        var view = new UiComponent();
        foreach (var field in (UiInput[])[name, hidden, password, third]) view.AddChild(field);
        UiRoot.Ins.AddChild(view);
        UiRoot.Ins.AddChild(elsewhere);
        name.TakeFocus();
        foreach (var (backwards, expected) in new[] { (false, password), (false, third), (false, name), (true, third), (true, password) })
        {
            layer.Key("Tab", isDown: true, withControl: false, withShift: backwards);
            Assert.Same(expected, UiStage.Current.Focus);
        }
        layer.Text("secret");
        Assert.Equal(("", "secret"), (name.text, password.text));
    }

    [Fact]
    public void A_picture_is_only_shown_again_when_it_has_changed()
    {
        using var host = new HeadlessHost();
        using var window = WithInterface(host, 90, 160);
        long ShownOfFiveFrames()
        {
            long before = window.FramesShown;
            for (int i = 0; i < 5; i++) window.Frame(host, seconds: .01);
            return window.FramesShown - before;
        }
        ShownOfFiveFrames();
        Assert.Equal(0, ShownOfFiveFrames());
        host.Run(static () => UiRoot.Ins.AddChild(new UiGraph { Shape = GraphShape.Rect, Size = new(100, 100) }));
        Assert.Equal(1, ShownOfFiveFrames());
        // While the world is visible, every frame counts as changed.
        var camera = host.Run(static () => new SceneObject("camera").Add(new Camera()).Object);
        Assert.Equal(5, ShownOfFiveFrames());
        host.Run(camera.Destroy);
        Assert.InRange(ShownOfFiveFrames(), 1, 2);
    }

    [Fact]
    public void Scenes_that_come_and_go_leave_nothing_on_the_graphics_card()
    {
        using var host = World();
        using var window = GameWindow.Offscreen(90, 160);
        for (int scene = 0; scene < 100; scene++)
        {
            var squares = host.Run(() => Enumerable.Range(0, 10).Select(i => Add(Square(LightGrey), new(i * .1f, 0, 0))).ToArray());
            window.Frame(host, seconds: .01);
            host.Run(() =>
            {
                foreach (var square in squares) square.Destroy();
            });
        }
        Assert.True(window.MeshCount > 100);
        // The window removes a mesh that it hasn't drawn for 600 frames, and looks for such meshes every 200 frames.
        for (int i = 0; i < 900; i++) window.Frame(host, seconds: .001);
        Assert.Equal(0, window.MeshCount);
    }

    /// <summary>Closes the window while the window handles input, as a button of the game would.</summary>
    private sealed class ClosingLayer(GameWindow window) : IScreenLayer
    {
        public bool CoversWorld => false;

        // An invisible window gets no input, but it still asks for this after each round of events.
        public SKRect? Typing
        {
            get
            {
                window.IsClosing = true;
                return null;
            }
        }

        public IReadOnlyList<SKRectI> Paint(SKCanvas canvas, bool isNew) => [];
        public void Pointer(PointerAction action, float x, float y, int button) { }
        public void Wheel(float x, float y, float steps) { }
        public void Key(string key, bool isDown, bool withControl, bool withShift) { }
        public void Text(string typed) { }
        public void Composing(string text) { }
    }
}
