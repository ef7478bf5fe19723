using System.Numerics;
using SkiaSharp;
using Toybox.Engine;
using Toybox.UiKit;
using Toybox.UiKit.Drawing;

[assembly: CollectionBehavior(DisableTestParallelization = true)]

namespace Toybox.Desktop.Tests;

/// <summary>Renders pictures in an invisible window, with the same code that draws the game.</summary>
public class WindowTests
{
    private static readonly Rgba Sky = 0x4080C0;

    /// <summary>A square that faces +z, two units wide.</summary>
    private static MeshData Board(Rgba color) => new(
        [.. new[] { (-1, -1), (1, -1), (1, 1), (-1, 1) }.Select(p => new MeshVertex(new(p.Item1, p.Item2, 0), Vector3.UnitZ, color, 0, 2))],
        [0, 1, 2, 0, 2, 3]);

    private static SceneObject Add(MeshModel mesh, Vector3 at, SceneObject? parent = null)
    {
        var o = new SceneObject("board", parent) { Position = at };
        o.Add(new MeshRenderer(mesh) { Ink = false });
        return o;
    }

    private static GameWindow WithInterface(GameHost host, int width, int height)
    {
        var window = GameWindow.Offscreen(width, height);
        window.Layer = host.Run(() => new StageLayer());
        return window;
    }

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
            }.Add(new Camera { FieldOfView = 60, Look = new SceneLook { Ink = 0, Sky = [new(0, Sky)] } });
        });
        return host;
    }

    private static void AssertNear(SKColor expected, SKColor actual) =>
        Assert.True(Math.Abs(expected.Red - actual.Red) + Math.Abs(expected.Green - actual.Green)
            + Math.Abs(expected.Blue - actual.Blue) < 12, $"{actual} instead of {expected}");

    private static SKColor Color(Rgba c) => new(c.R, c.G, c.B);

    [Theory]
    [InlineData(558, 993)]
    [InlineData(500, 1001)]
    public void The_canvas_covers_the_last_row_of_pixels(int width, int height)
    {
        using var host = World();
        using var window = WithInterface(host, width, height);
        window.Frame(host, 0);
        host.Run(static () => UiRoot.Ins.AddChild(new UiGraph { Shape = GraphShape.Rect, Color = SKColors.Black, Size = UiRoot.Ins.Size }));
        window.Frame(host, 0);
        using var shot = window.Screenshot();
        AssertNear(SKColors.Black, shot.GetPixel(width / 2, height - 1));
    }

    [Fact]
    public void The_interface_lies_over_the_world_and_neither_spoils_the_other()
    {
        using var host = World();
        host.Run(() => Add(Board(0xF04020), default));
        using var window = WithInterface(host, 360, 640);
        window.Frame(host, 0);
        using var before = window.Screenshot();
        AssertNear(Color(Sky), before.GetPixel(20, 20));
        AssertNear(Color(0xF04020), before.GetPixel(180, 320));

        var box = host.Run(() =>
        {
            var box = new UiGraph { Shape = GraphShape.Rect, Color = SKColors.Lime };
            box.SetSize(200, 100);
            UiRoot.Ins.AddChild(box);
            return box;
        });
        for (int i = 0; i < 3; i++) window.Frame(host, .01);
        using var with = window.Screenshot();
        AssertNear(SKColors.Lime, with.GetPixel(50, 25));
        AssertNear(Color(0xF04020), with.GetPixel(180, 320));

        host.Run(box.Dispose);
        for (int i = 0; i < 3; i++) window.Frame(host, .01);
        using var after = window.Screenshot();
        Assert.True(before.Bytes.AsSpan().SequenceEqual(after.Bytes), "The picture of the world has changed.");
    }

    [Theory]
    [InlineData(720, 1280, 1280, 0, 0)]
    [InlineData(360, 800, 1600, 0, 0)]
    [InlineData(360, 1000, 1660, 0, 85)]
    [InlineData(1000, 640, 1280, 320, 0)]
    public void The_canvas_follows_the_shape_of_the_window_and_leaves_bars_beyond_its_limits(int width, int height, float canvas, int barX, int barY)
    {
        using var host = World();
        using var window = GameWindow.Offscreen(width, height);
        window.Frame(host, 0);
        Assert.Equal(canvas, host.Run(() => GameScreen.Current.Height));
        using var shot = window.Screenshot();
        AssertNear(Color(Sky), shot.GetPixel(width / 2, height / 2));
        AssertNear(Color(Sky), shot.GetPixel(barX + 2, barY + 2));
        var bars = Color(0x1E1438);
        if (barX > 0) AssertNear(bars, shot.GetPixel(barX - 3, height / 2));
        if (barY > 0) AssertNear(bars, shot.GetPixel(width / 2, barY - 3));
    }

    [Fact]
    public void Photographs_come_when_asked_for_and_live_views_show_only_their_own_things()
    {
        using var host = World();
        using var window = WithInterface(host, 360, 640);
        var ready = new List<string>();
        SceneObject stage = host.Run(() =>
        {
            PhotoBook.Current.Add(name => name != "badge"
                ? null
                : new Photo(32, 32, () => [new(Board(0x20C040), Matrix4x4.CreateTranslation(5, 5, 0))]) { Eye = new(0, 0, 6), Fill = .8f });
            var stage = new SceneObject("stage");
            var view = stage.Add(new RenderView
            {
                Width = 200, Height = 200, Eye = new(0, 0, 4), Target = default, FieldOfView = 60,
                Look = new SceneLook { Ink = 0 }
            });
            Add(Board(0x2040F0), default, stage);
            var graph = new UiGraph { View = view };
            graph.SetSize(200, 200);
            UiRoot.Ins.AddChild(graph);
            return stage;
        });
        window.Frame(host, 0);
        host.Run(() =>
        {
            var source = IImageSource.Current!;
            source.Ready += ready.Add;
            Assert.False(source.Has("nothing"));
            Assert.Null(source.Find("nothing"));
            Assert.True(source.Has("badge"));
            Assert.Null(source.Find("badge"));
        });
        SpinWait.SpinUntil(() =>
        {
            window.Frame(host, .01);
            return ready.Count > 0;
        }, 20_000);
        window.Frame(host, .01);
        Assert.Equal(["badge"], ready);
        Assert.NotNull(host.Run(() => IImageSource.Current!.Find("badge")));
        using (var photo = window.RenderPhoto(host, "badge"))
        {
            AssertNear(Color(0x20C040), photo!.GetPixel(16, 16));
            Assert.Equal(0, photo.GetPixel(0, 0).Alpha);
        }
        using var shot = window.Screenshot();
        AssertNear(Color(0x2040F0), shot.GetPixel(50, 50));
        AssertNear(Color(Sky), shot.GetPixel(2, 2));
        AssertNear(Color(Sky), shot.GetPixel(180, 320));
        host.Run(stage.Destroy);
        for (int i = 0; i < 3; i++) window.Frame(host, .01);
        using var gone = window.Screenshot();
        AssertNear(Color(Sky), gone.GetPixel(50, 50));
    }

    [Fact]
    public void A_small_thing_that_moves_through_a_wide_live_view_is_shown_whole_and_leaves_no_trace()
    {
        using var host = World();
        using var window = WithInterface(host, 360, 640);
        var (view, thing) = host.Run(() =>
        {
            var stage = new SceneObject("stage");
            var view = stage.Add(new RenderView
            {
                Width = 700, Height = 700, Origin = new(350, 350), FieldOfView = 0,
                Look = new SceneLook { Ink = 0 }
            });
            UiRoot.Ins.AddChild(new UiGraph { View = view, ViewMargin = 300, Size = new(100, 100), Position = new(300, 300) });
            var thing = Add(Board(0x2040F0), default, stage);
            thing.Angles = new(0, 180, 0);
            return (view, thing);
        });
        // The object's position in the view, half its width, and the expected position of its centre in the window.
        foreach (var (at, half, x, y) in new[] { (new Vector3(200, 200, 0), 20, 75, 75),
            (new(-200, -100, 0), 80, 275, 225), (default, 20, 175, 175) })
        {
            host.Run(() => (thing.Position, thing.Scale) = (at, new(half)));
            for (int i = 0; i < 2; i++) window.Frame(host, .01);
            using var shot = window.Screenshot();
            AssertNear(Color(0x2040F0), shot.GetPixel(x - half / 2 + 1, y - half / 2 + 1));
            AssertNear(Color(0x2040F0), shot.GetPixel(x + half / 2 - 2, y + half / 2 - 2));
            Assert.InRange(shot.Pixels.Count(static pixel => pixel.Blue > 0xD8), half * half * .9, half * half * 1.1);
            Assert.InRange(view.Covered.Width, 0, .5f);
        }
    }

    [Fact]
    public void The_processor_draws_the_same_interface_as_a_graphics_card()
    {
        using SKBitmap byProcessor = Drawn(asWithCard: false), byCard = Drawn(asWithCard: true);
        int unlike = byProcessor.Pixels.Zip(byCard.Pixels).Count(static pair =>
            Math.Abs(pair.First.Red - pair.Second.Red) + Math.Abs(pair.First.Green - pair.Second.Green)
                + Math.Abs(pair.First.Blue - pair.Second.Blue) > 60);
        // The two antialias edges differently.
        Assert.InRange(unlike, 0, 1500);
        AssertNear(Color(0xF04020), byProcessor.GetPixel(250, 85));
        AssertNear(Color(0x2040F0), byProcessor.GetPixel(100, 500));

        static SKBitmap Drawn(bool asWithCard)
        {
            using var host = World();
            // Wider than the canvas, so that it has bars.
            using var window = GameWindow.Offscreen(400, 640, asWithCard: asWithCard);
            var panel = host.Run(() =>
            {
                window.Layer = new StageLayer();
                PhotoBook.Current.Add(static name => name != "badge"
                    ? null
                    : new Photo(200, 200, static () => [new(Board(0xF04020), Matrix4x4.CreateTranslation(0, 1, 0))]) { Eye = new(0, 0, 10) });
                var stage = new SceneObject("stage");
                Add(Board(0x2040F0), new(0, -1, 0), stage);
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
            window.Frame(host, 0);
            window.RenderAllPhotos(host);
            window.Frame(host, .01);
            host.Run(() => (panel.Position, panel.alpha) = (new(150, 420), .5f));
            window.Frame(host, .01);
            return window.Screenshot();
        }
    }

    [Fact]
    public void A_veil_darkens_all_but_what_stands_above_it()
    {
        using var host = World();
        host.Run(() =>
        {
            Add(Board(0xF0F0F0), new(-1.5f, 2, 0));
            Add(Board(0xF0F0F0), new(1.5f, 2, 0)).Get<MeshRenderer>()!.Material.Queue = Material.AboveVeils;
            new SceneObject("veil").Add(new MeshRenderer(Board(0))
            {
                Material = new Material(MaterialKind.Veil).With(Material.Color,
                new Vector4(0, 0, 0, .8f))
            });
        });
        using var window = GameWindow.Offscreen(360, 640);
        window.Frame(host, 0);
        using var shot = window.Screenshot();
        var (left, right) = host.Run(() => (Camera.Main!.WorldToScreen(new(-1.5f, 2, 0)), Camera.Main.WorldToScreen(new(1.5f, 2, 0))));
        Assert.InRange(shot.GetPixel((int)left.X / 2, 640 - (int)left.Y / 2).Red, 30, 70);
        Assert.InRange(shot.GetPixel((int)right.X / 2, 640 - (int)right.Y / 2).Red, 220, 255);
    }

    [Fact]
    public void What_the_player_does_can_close_the_window()
    {
        using var host = new HeadlessHost();
        using var window = GameWindow.Offscreen(90, 160);
        window.Layer = new QuitButton(window);
        window.Frame(host, 0);
        Assert.True(window.IsClosing);
    }

    [Fact]
    public void Keys_that_write_something_do_nothing_else()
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
    public void Tab_goes_round_the_fields_of_a_view_that_can_be_typed_into()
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
        long Shown()
        {
            long before = window.FramesShown;
            for (int i = 0; i < 5; i++) window.Frame(host, .01);
            return window.FramesShown - before;
        }
        Shown();
        Assert.Equal(0, Shown());
        host.Run(static () => UiRoot.Ins.AddChild(new UiGraph { Shape = GraphShape.Rect, Size = new(100, 100) }));
        Assert.Equal(1, Shown());
        var eye = host.Run(static () => new SceneObject("eye").Add(new Camera()).Object);
        Assert.Equal(5, Shown());
        host.Run(eye.Destroy);
        Assert.InRange(Shown(), 1, 2);
    }

    [Fact]
    public void Scenes_that_come_and_go_leave_nothing_on_the_graphics_card()
    {
        using var host = World();
        using var window = GameWindow.Offscreen(90, 160);
        for (int scene = 0; scene < 100; scene++)
        {
            var things = host.Run(() => Enumerable.Range(0, 10).Select(i => Add(Board(0xFFFFFF), new(i * .1f, 0, 0))).ToArray());
            window.Frame(host, .01);
            host.Run(() =>
            {
                foreach (var thing in things) thing.Destroy();
            });
        }
        Assert.True(window.MeshCount > 100);
        for (int i = 0; i < 900; i++) window.Frame(host, .001);
        Assert.Equal(0, window.MeshCount);
    }

    /// <summary>Closes the window while it is handling input.</summary>
    private sealed class QuitButton(GameWindow window) : IScreenLayer
    {
        public bool CoversWorld => false;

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
