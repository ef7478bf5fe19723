/*
 * Checks how UIMgr puts 3D models and effects on UI graphs, how labels follow world objects, how a
 * drag turns a model, and the curve formulas of BezierHelper. The constructor fills the asset
 * catalogue of a headless host with figures and a small nested effect, and xUnit creates the class
 * anew for each test. Work that needs the game context goes through host.Run, or host.Wait if its
 * result is awaited. Time is moved by host.Advance, so a test can look at the state before and
 * after a load or a timed end.
 */
using System.Numerics;
using Toybox.Client;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Client.Tests;

/// <summary>Models and effects on screens, and elements that follow objects of the 3D world.</summary>
public sealed class ModelTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public ModelTests() => host.Run(() =>
    {
        Content.Figures.FigureTemplates.Register(AssetCatalog.Current);
        // An effect with two nested parts.
        AssetCatalog.Current.AddTemplate("spark", () =>
        {
            var spark = new SceneObject("spark");
            // The second argument is the parent, so the chain is spark, outer, inner. The effect
            // test looks up "outer/inner" and depends on these names.
            new SceneObject("inner", new SceneObject("outer", spark));
            return spark;
        });
    });

    public void Dispose() => host.Dispose();

    private UiGraph AddGraph(float width = 300, float height = 400) => host.Run(() =>
    {
        var graph = new UiGraph();
        graph.SetSize(width, height);
        UiRoot.Ins.AddChild(graph);
        return graph;
    });

    /// <summary>How many models of this name exist.</summary>
    private int CountModels(string name) => host.Run(() =>
    {
        // Counts by the animator's object, searching below each root of the world. A model without
        // an animator would not be counted.
        var animators = SceneWorld.Current.Roots.SelectMany(root => root.AllInChildren<Animator>());
        return animators.Count(animator => animator.Object.Name == name);
    });

    [Fact]
    public void A_preview_shows_only_the_last_of_several_models_and_ends_with_its_screen()
    {
        var graph = AddGraph();
        var first = host.Run(() => UIMgr.Ins.CreateModel3D("hero10001", graph, default));
        // The second request starts before time has advanced, so the first is still loading when
        // it is overtaken. Both calls yield the same image, which ends up with the later model.
        var second = host.Run(() => UIMgr.Ins.CreateModel3D("hero10402", graph, default));
        host.Advance(200);
        var image = second.Result;
        Assert.Same(image, first.Result);
        Assert.Equal("hero10402", image.model!.Name);
        Assert.Equal(0, CountModels("hero10001"));
        Assert.Equal(1, CountModels("hero10402"));
        // The body and the place of the health bar.
        Assert.True(image.model.Children[0].Active && image.model.Children[1].Active);
        Assert.Equal("UIShow", image.model.Get<Animator>()!.State);

        // This load is still pending when its graph is disposed. It must complete without an error
        // and leave no model in the world.
        var late = host.Run(() => UIMgr.Ins.CreateModel3D("hero20001", graph, default));
        host.Run(graph.Dispose);
        host.Advance(200);
        Assert.True(late.IsCompletedSuccessfully && image.IsGone);
        Assert.Equal(0, CountModels("hero10402"));
        Assert.Equal(0, CountModels("hero20001"));
    }

    [Fact]
    public void An_effect_replaces_the_previous_one_and_ends_after_its_time()
    {
        var graph = AddGraph();
        var holder = host.Wait(() => UIMgr.Ins.CreateVFX("spark", graph, new Vector3(2)));
        var old = holder.Content!;
        // The effect and each nested part are scaled by 2.
        Assert.Equal(new Vector3(8), old.Find("outer/inner")!.WorldScale);
        // Given the holder instead of a graph, the call swaps the content of that holder, which is
        // why the old content was kept in a variable. The time of 1000 ms is checked from both
        // sides, at 900 and at 1100.
        host.Wait(() => UIMgr.Ins.CreateVFX("spark", holder, Vector3.One, time: 1000));
        Assert.True(old.IsDestroyed);
        var timed = holder.Content!;
        host.Advance(900);
        Assert.False(timed.IsDestroyed);
        host.Advance(200);
        Assert.True(timed.IsDestroyed);

        // An effect without a graph gets one of its own on the root. The child count shows that
        // this graph goes away again, both after the effect's time and when the asset is missing.
        int before = host.Run(() => UiRoot.Ins.ChildCount);
        var onTop = host.Wait(() => UIMgr.Ins.CreateVFX("spark", new Vector2(100, 300), Vector3.One, time: 500));
        // The point was measured from the lower edge of the canvas, which is 1280 pixels high.
        Assert.Equal(100, onTop.Graph.x);
        // The UI measures y from the upper edge, so 300 from below becomes 980.
        Assert.Equal(1280 - 300, onTop.Graph.y);
        host.Advance(600);
        Assert.Equal(before, host.Run(() => UiRoot.Ins.ChildCount));
        Assert.Throws<MissingAssetException>(() => host.Wait(() => UIMgr.Ins.CreateVFX("missing effect", new Vector2(1, 1), Vector3.One)));
        Assert.Equal(before, host.Run(() => UiRoot.Ins.ChildCount));
    }

    [Fact]
    public void An_element_follows_an_object_of_the_world()
    {
        var label = AddGraph(100, 40);
        host.Run(() =>
        {
            // The camera stands at z = 10 and is turned round to face the origin, so the house
            // appears in the centre of the canvas.
            var camera = new SceneObject("eye") { Position = new(0, 0, 10), Angles = new(0, 180, 0) }.Add(new Camera { FieldOfView = 60 });
            var house = new SceneObject("house") { Position = new(0, 0, 0) };
            UIMgr.Ins.bindImgToGo(label, house, camera);
            // The label is 100 x 40 pixels large, and the centre of the canvas is at (360, 640).
            Assert.Equal(360 - 50, MathF.Round(label.x));
            Assert.Equal(640 - 20, MathF.Round(label.y));
            house.Position = new(1, 1, 0);
            UIMgr.Ins.bindUiToObject(label, house, camera, new(0, -10));
            // The label was at (310, 620). The offset of -10 alone would give y = 610, so only a
            // smaller value proves that the house's step upwards counts too.
            Assert.True(label.x > 310 && label.y < 610);
        });
    }

    [Fact]
    public void Dragging_turns_a_model_half_a_degree_for_each_pixel()
    {
        var area = AddGraph();
        var model = host.Run(() =>
        {
            var model = new SceneObject("model");
            model.Add<TouchMoveGraph>().gg = area;
            return model;
        });
        host.Advance(50);
        host.Run(() =>
        {
            var stage = UiStage.Current;
            stage.StartTouch(0, new(150, 100));
            stage.MoveTouch(0, new(110, 100));
            // The finger moved 40 pixels to the left, and 40 * 0.5 = 20 degrees.
            Assert.Equal(20, model.Angles.Y, 3);
            stage.EndTouch(0, new(110, 100));
            // The touch has ended, so these further 100 pixels must not turn the model.
            stage.MoveTouch(0, new(10, 100));
            Assert.Equal(20, model.Angles.Y, 3);
        });
    }

    [Fact]
    public void Lines_and_quadratic_curves_end_at_their_last_point_and_cubic_ones_continue()
    {
        Vector3 a = new(0, 0, 0), b = new(2, 4, 0), c = new(4, 0, 0), d = new(6, 4, 2);
        // The parameter is limited to 1 here: 1.5 gives the last point, not one beyond it.
        Assert.Equal(b, BezierHelper.GetPoint(a, b, 1.5f));
        Assert.Equal(c, BezierHelper.GetPoint_TwoPower(a, b, c, 1.5f));
        // Halfway, the weights are 1/4, 1/2 and 1/4, which gives (2, 2, 0) for these points.
        Assert.Equal(.25f * a + .5f * b + .25f * c, BezierHelper.GetPoint_TwoPower(a, b, c, .5f));
        // For velocities it is the other way round: this one also continues beyond the curve, and the cubic one below is that of the end.
        Assert.Equal(4 * (b - a) - 2 * (c - b), BezierHelper.GetVelocity_TwoPower(a, b, c, -1));
        // The x values 0, 2, 4, 6 are evenly spaced, so x is 6t: at 1.5 it is 9, beyond the 6 of
        // the last point.
        Assert.True(BezierHelper.GetPoint_ThreePower(a, b, c, d, 1.5f).X > d.X);
        // A parameter of 2 is treated as 1, where the velocity is three times the last leg: (6,
        // 12, 6).
        Assert.Equal(3 * (d - c), BezierHelper.GetVelocity_ThreePower(a, b, c, d, 2));
    }

    [Fact]
    public void An_effect_on_a_screen_is_measured_in_pixels_whatever_its_scale()
    {
        var graph = AddGraph();
        host.Run(static () => Content.Effects.EffectBook.Register(AssetCatalog.Current));
        var effect = host.Run(() => UIMgr.Ins.CreateVFX("Eff_UIBurst", graph, new Vector3(.5f)));
        host.Advance(300);
        var pen = new SpritePen();
        // The two unit vectors are the right and up directions for the sprites, so the length of a
        // sprite's Right can be read directly as pixels.
        host.Run(() => effect.Result.Content!.GetInChildren<SpriteEffect>()!.Paint(pen, Vector3.UnitX, Vector3.UnitY));
        // Half the width of the largest sprite: between one and two units of 100 pixels, halved by the scale.
        Assert.InRange(pen.Sprites.Max(static sprite => sprite.Right.Length()), 50, 100);
    }
}
