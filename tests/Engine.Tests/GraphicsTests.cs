using System.Numerics;

namespace Toybox.Engine.Tests;

public class GraphicsTests
{
    private static readonly MeshData Dot = new(
        [new(new(-.1f, 0, 0), Vector3.UnitZ, 0xFFFFFF, 0, 0), new(new(.1f, 0, 0), Vector3.UnitZ, 0xFFFFFF, 0, 0),
            new(new(0, .1f, 0), Vector3.UnitZ, 0xFFFFFF, 0, 0)],
        [0, 1, 2]);

    private sealed class Seat : SceneComponent
    {
        public int seatId = -1;
        public DayOfWeek side;
        public Animator? model;
        public List<SceneObject>? anchors;
        public MeshRenderer[]? renderers;
        public int SeatWhenWoken;
        protected override void OnWake() => SeatWhenWoken = seatId;
    }

    [Fact]
    public void A_camera_turned_round_sees_the_right_side_at_the_right_and_sends_rays_back_through_its_points()
    {
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            var rig = new SceneObject("rig") { Position = new(0, -3, 1), Angles = new(-35, 0, 0) };
            var camera = new SceneObject("camera", rig) { Position = new(.25f, .97f, 71), Angles = new(-3.34f, -180, 0) }
                .Add(new Camera { FieldOfView = 26, Near = 40, Far = 160 });
            Assert.Same(camera, Camera.Main);
            var at = camera.Object.WorldPosition;
            Assert.Equal((.25f, 38.5f, 58.6f), (MathF.Round(at.X, 2), MathF.Round(at.Y, 1), MathF.Round(at.Z, 1)));

            var point = new Vector3(5.3f, 2, -11);
            var seen = camera.WorldToScreen(point);
            Assert.InRange(seen.X, 361, 719);
            Assert.InRange(seen.Y, 641, 1279);
            var ray = camera.ScreenRay(new(seen.X, seen.Y));
            Assert.True(Vector3.Distance(ray.At(Vector3.Distance(ray.Origin, point)), point) < .05f);

            camera.Object.Active = false;
            Assert.Null(Camera.Main);
        });
    }

    [Fact]
    public void A_ray_finds_the_nearest_shape_on_its_layers_wherever_the_object_stands()
    {
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            var ground = new SceneObject("ground") { Layer = 6 };
            ground.Add(new BoxCollider { Size = new(40, .2f, 40) });
            var tile = new SceneObject("tile") { Layer = 7, Position = new(3, 1, 0), Scale = new(2), Angles = new(0, 45, 0) };
            tile.Add(new BoxCollider { Size = new(1, .5f, 1) });
            var down = new Ray(new(3.9f, 10, 0), -Vector3.UnitY);
            Assert.Equal("tile", Colliders.Current.FindHit(down)!.Value.Object.Name);
            Assert.Equal(8.5f, Colliders.Current.FindHit(down, 1 << 7)!.Value.Distance, 3);
            Assert.Equal(.1f, Colliders.Current.FindHit(down, 1 << 6)!.Value.Point.Y, 3);
            tile.Active = false;
            Assert.Null(Colliders.Current.FindHit(down, 1 << 7));
            new SceneObject("ball") { Position = new(0, 5, 0) }.Add(new SphereCollider { Radius = 1 });
            Assert.Equal(4f, Colliders.Current.FindHit(new(new(0, 10, 0), -Vector3.UnitY))!.Value.Distance, 3);
        });
    }

    [Fact]
    public void A_figure_takes_the_poses_of_its_clip_blends_from_the_last_one_and_carries_its_anchors()
    {
        using var host = new HeadlessHost();
        var poses = new PoseBook
        {
            ["Wait"] = [new(0, new())],
            ["Jump"] = [new(0, new() { Move = new(0, 2, 0) }), new(1, new() { Move = new(0, 4, 0) })]
        };
        var (figure, animator, hand) = host.Run(() =>
        {
            var o = new SceneObject("hero");
            var animator = o.Add(new Animator(new ClipSet("Wait", new Clip("Wait", 1, true), new Clip("Jump", 1) { Next = "Wait" })));
            var renderer = new SceneObject("body", o).Add(new FigureRenderer(Dot, new Rig(new Joint("Root", -1, default)), poses));
            var hand = new SceneObject("hand", o) { Position = new(1, 1, 0) };
            renderer.Carry(hand, "Root");
            return (renderer, animator, hand);
        });
        float Height() => host.Run(() => figure.Place((float)GameClock.Current.Time).Translation.Y);
        host.Run(() => animator.Play("Jump"));
        host.Advance(50);
        Assert.InRange(Height(), .8f, 1.2f);
        host.Advance(450);
        Assert.Equal(3, Height(), 2);
        Assert.Equal(4, hand.Position.Y, 2);
        host.Advance(700);
        Assert.Equal(0, Height(), 2);
    }

    [Fact]
    public void The_list_of_what_is_drawn_leaves_out_hidden_faded_and_unseen_things_and_those_of_other_views()
    {
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            SceneObject Add(string name, Vector3 at, SceneObject? parent = null)
            {
                var o = new SceneObject(name, parent) { Position = at };
                o.Add(new MeshRenderer(Dot));
                return o;
            }
            Add("far", new(0, 0, -5));
            Add("near", default);
            Add("behind", new(0, 0, 50));
            Add("beside", new(60, 0, 0));
            Add("off", default).Active = false;
            Add("gone", default).Get<MeshRenderer>()!.Material.SetFloat(Material.Visible, 0);
            Add("half", default).Get<MeshRenderer>()!.Material.SetColor(Material.Color, new(1, 1, 1, .5f));
            Add("top", default).Get<MeshRenderer>()!.Material.Queue = Material.AboveVeils;
            Add("hidden", default).Layer = Camera.HiddenLayer;
            var view = new SceneObject("view");
            view.Add(new RenderView());
            Add("portrait", default, view);
            new SceneObject("fire").Add(new SpriteEffect((pen, time) => pen.Light().Facing(SpriteShape.Glow, default, 1, 0xFF8000)));

            var list = new DrawList();
            list.Collect(SceneWorld.Current.Roots, Lens.Perspective(new(0, 0, 10), default, 40, 1), ~(1 << Camera.HiddenLayer));
            string Names(List<DrawItem> items) => string.Join(' ', items.Select(item => item.Renderer.Object.Name));
            Assert.Equal("near far", Names(list.Solids));
            Assert.Equal("half", Names(list.Soft));
            Assert.Equal("top", Names(list.AboveVeils));
            Assert.Equal(SpriteShape.Glow, Assert.Single(list.Sprites).Shape);

            list.Collect(view.Get<RenderView>()!);
            Assert.Equal("portrait", Names(list.Solids));
        });
    }

    [Fact]
    public void A_scene_sets_up_components_that_it_only_knows_by_name()
    {
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            var body = new SceneObject("body");
            body.Add(new MeshRenderer(Dot));
            var model = new SceneObject("model");
            model.Add<Animator>();
            var o = new SceneObject("seat");
            Assert.Null(o.Add("SeatControl", ("seatId", 4)));
            ComponentCatalog.Current.Add<Seat>("SeatControl");
            var seat = Assert.IsType<Seat>(o.Add("SeatControl", ("seatId", 4), ("side", "Friday"), ("model", model),
                ("anchors", new[] { body, model }), ("renderers", new[] { body }), ("unknown", 1)));
            Assert.Equal((4, 4, DayOfWeek.Friday, "model"), (seat.seatId, seat.SeatWhenWoken, seat.side, seat.model!.Object.Name));
            Assert.Equal(2, seat.anchors!.Count);
            Assert.Same(body.Get<MeshRenderer>(), Assert.Single(seat.renderers!));
        });
    }
}
