/*
 * Builds small scenes in a headless game and checks the numbers and lists that a renderer would
 * work with. The tests create scene objects inside host.Run, where the scene, the colliders and
 * the component catalogue of that game are the current ones. Expected positions and distances
 * follow from the sizes, scales and angles in the scene, so a changed number there needs a new
 * result in the assertion. The test of the figure also advances the clock between its calls of
 * host.Run, because poses depend on game time.
 */
using System.Numerics;

namespace Toybox.Engine.Tests;

/// <summary>Cameras, colliders, animated figures and the list of what is drawn. Nothing is rendered here.</summary>
public class GraphicsTests
{
    /// <summary>
    /// Only 0.2 wide and 0.1 high, so in the test of the draw list the position of an object
    /// decides whether it is in view, not its size.
    /// </summary>
    private static readonly MeshData SmallTriangle = new([Vertex(-.1f, 0), Vertex(.1f, 0), Vertex(0, .1f)], [0, 1, 2]);

    private static MeshVertex Vertex(float x, float y) => new(new(x, y, 0), Vector3.UnitZ, 0xFFFFFF, Joint: 0, Gloss: 0);

    /// <summary>A component whose fields a scene sets by their names.</summary>
    private sealed class Seat : SceneComponent
    {
        /// <summary>
        /// Differs from the 4 that the scene sets, so a field that was left alone can be told from
        /// one that was filled.
        /// </summary>
        public int seatId = -1;
        public DayOfWeek side;
        public Animator? model;
        public List<SceneObject>? anchors;
        public MeshRenderer[]? renderers;
        public int SeatWhenWoken;
        /// <summary>
        /// Keeps the number as it was on waking. This shows whether the fields were set before the
        /// hook ran or after it.
        /// </summary>
        protected override void OnWake() => SeatWhenWoken = seatId;
    }

    [Fact]
    public void A_rotated_camera_finds_the_canvas_position_of_a_point_and_the_ray_back_to_it()
    {
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            // The rig tilts the arm of the camera upwards. The height is -3 + 0.97 * cos 35° + 71
            // * sin 35° = 38.5, and the depth 1 - 0.97 * sin 35° + 71 * cos 35° = 58.6. The tilt
            // is around the X axis, so X stays at 0.25.
            var rig = new SceneObject("rig") { Position = new(0, -3, 1), Angles = new(-35, 0, 0) };
            var camera = new SceneObject("camera", rig) { Position = new(.25f, .97f, 71), Angles = new(-3.34f, -180, 0) }
                .Add(new Camera { FieldOfView = 26, Near = 40, Far = 160 });
            Assert.Same(camera, Camera.Main);
            var at = camera.Object.WorldPosition;
            Assert.Equal((.25f, 38.5f, 58.6f), (MathF.Round(at.X, 2), MathF.Round(at.Y, 1), MathF.Round(at.Z, 1)));

            var point = new Vector3(5.3f, 2, -11);
            var seen = camera.WorldToScreen(point);
            // In the upper right quarter of the canvas, which is 720 by 1280.
            Assert.InRange(seen.X, 361, 719);
            Assert.InRange(seen.Y, 641, 1279);
            var ray = camera.ScreenRay(new(seen.X, seen.Y));
            // Goes the way back: at the distance of the point from the origin of the ray, the ray
            // has to meet the point again. The small tolerance allows for rounding on the way
            // through the canvas.
            Assert.True(Vector3.Distance(ray.At(Vector3.Distance(ray.Origin, point)), point) < .05f);

            // An inactive object takes its camera out of the choice, and with no other camera
            // there is no main one.
            camera.Object.Active = false;
            Assert.Null(Camera.Main);
        });
    }

    [Fact]
    public void A_ray_finds_the_nearest_collider_on_its_layers()
    {
        const int GroundLayer = 6, TileLayer = 7;
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            var ground = new SceneObject("ground") { Layer = GroundLayer };
            ground.Add(new BoxCollider { Size = new(40, .2f, 40) });
            var tile = new SceneObject("tile") { Layer = TileLayer, Position = new(3, 1, 0), Scale = new(2), Angles = new(0, 45, 0) };
            // The scale doubles the box to a height of 1. Around its centre at 1, it reaches from
            // 0.5 to 1.5. The ray is 0.9 beside the centre, within the half width of 1, and the
            // turn by 45 degrees only widens the tile along this axis.
            tile.Add(new BoxCollider { Size = new(1, .5f, 1) });
            // It starts at a height of 10. The upper side of the tile is at 1.5, and that of the ground at 0.1.
            var down = new Ray(new(3.9f, 10, 0), -Vector3.UnitY);
            Assert.Equal("tile", Colliders.Current.FindHit(down)!.Value.Object.Name);
            // The mask has one bit for each layer, so layer 7 is 1 << 7. The distance is 10 - 1.5
            // = 8.5.
            Assert.Equal(8.5f, Colliders.Current.FindHit(down, layerMask: 1 << TileLayer)!.Value.Distance, 3);
            // With the tile's layer left out, the ray passes through the tile and meets the ground
            // below it.
            Assert.Equal(.1f, Colliders.Current.FindHit(down, layerMask: 1 << GroundLayer)!.Value.Point.Y, 3);
            tile.Active = false;
            Assert.Null(Colliders.Current.FindHit(down, layerMask: 1 << TileLayer));
            new SceneObject("ball") { Position = new(0, 5, 0) }.Add(new SphereCollider { Radius = 1 });
            // The top of the ball is at 5 + 1 = 6, which is 4 below the start. The ground is hit
            // by this ray too, but farther away.
            Assert.Equal(4f, Colliders.Current.FindHit(new(new(0, 10, 0), -Vector3.UnitY))!.Value.Distance, 3);
        });
    }

    [Fact]
    public void A_figure_follows_the_poses_of_its_clip_and_moves_the_objects_attached_to_it()
    {
        using var host = new HeadlessHost();
        // While it waits, the figure stands on the ground. A jump begins at a height of 2 and ends after a second at 4.
        var poses = new PoseBook
        {
            ["Wait"] = [new(0, new())],
            ["Jump"] = [new(0, new() { Move = new(0, 2, 0) }), new(1, new() { Move = new(0, 4, 0) })]
        };
        var (figure, animator, hand) = host.Run(() =>
        {
            var o = new SceneObject("hero");
            // "Jump" doesn't loop and names "Wait" as its successor, so the figure comes back to
            // the ground without another call.
            var animator = o.Add(new Animator(new ClipSet("Wait", new Clip("Wait", 1, Loop: true), new Clip("Jump", 1) { Next = "Wait" })));
            var rig = new Rig(new Joint("Root", Parent: -1, Pivot: default));
            var renderer = new SceneObject("body", o).Add(new FigureRenderer(SmallTriangle, rig, poses));
            var hand = new SceneObject("hand", o) { Position = new(1, 1, 0) };
            renderer.Carry(hand, "Root");
            return (renderer, animator, hand);
        });
        // The host must be entered again for each reading, since both the clock and the pose
        // belong to the running game.
        float Height() => host.Run(() => figure.Place((float)GameClock.Current.Time).Translation.Y);
        host.Run(() => animator.Play("Jump"));
        // In the first tenth of a second, the figure blends from one clip to the next.
        host.Advance(50);
        // Half of the blend is over: "Wait" gives 0 and "Jump" about 2.1 by now, so the height is
        // near 1.05.
        Assert.InRange(Height(), .8f, 1.2f);
        host.Advance(450);
        // Halfway through the jump, between 2 and 4. The blend has ended and has no more
        // influence.
        Assert.Equal(3, Height(), 2);
        // The hand keeps its own height of 1 and is lifted by the 3 of the joint that carries it.
        Assert.Equal(4, hand.Position.Y, 2);
        host.Advance(700);
        // 1.2 seconds after the start, the jump has been over for 0.2 seconds, which is longer
        // than the blend back to "Wait".
        Assert.Equal(0, Height(), 2);
    }

    [Fact]
    public void Only_visible_objects_are_drawn_each_in_its_layer_and_in_its_own_view()
    {
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            SceneObject Add(string name, Vector3 at, SceneObject? parent = null)
            {
                var o = new SceneObject(name, parent) { Position = at };
                o.Add(new MeshRenderer(SmallTriangle));
                return o;
            }
            // Added before "near" on purpose: the expected order "near far" then comes from
            // sorting by distance, not from the order of creation.
            Add("far", new(0, 0, -5));
            Add("near", default);
            Add("behind", new(0, 0, 50));
            // The eye is 10 away and sees 20 degrees to either side, so the view ends at about 3.6
            // beside the centre. 60 is far outside.
            Add("beside", new(60, 0, 0));
            Add("off", default).Active = false;
            Add("gone", default).Get<MeshRenderer>()!.Material.SetFloat(Material.Visible, 0);
            // With an alpha of one half, the object belongs in the list of soft items instead of
            // the solid ones.
            Add("half", default).Get<MeshRenderer>()!.Material.SetColor(Material.Color, new(1, 1, 1, .5f));
            Add("top", default).Get<MeshRenderer>()!.Material.Queue = Material.AboveVeils;
            Add("hidden", default).Layer = Camera.HiddenLayer;
            var view = new SceneObject("view");
            view.Add(new RenderView());
            // As a child of an object with a RenderView, it is left out of the main list and turns
            // up when that view is collected.
            Add("portrait", default, view);
            new SceneObject("fire").Add(new SpriteEffect((pen, time) => pen.Light().Facing(SpriteShape.Glow, default, 1, 0xFF8000)));

            var list = new DrawList();
            var lens = Lens.Perspective(eye: new(0, 0, 10), target: default, fieldOfView: 40, aspect: 1);
            int allButHidden = ~(1 << Camera.HiddenLayer);
            list.Collect(SceneWorld.Current.Roots, lens, allButHidden);
            string Names(List<DrawItem> items) => string.Join(' ', items.Select(item => item.Renderer.Object.Name));
            Assert.Equal("near far", Names(list.Solids));
            Assert.Equal("half", Names(list.Soft));
            Assert.Equal("top", Names(list.AboveVeils));
            Assert.Equal(SpriteShape.Glow, Assert.Single(list.Sprites).Shape);

            // Uses the same list again. "near" and "far" must be gone from it, so collecting
            // starts by emptying what was there.
            list.Collect(view.Get<RenderView>()!);
            Assert.Equal("portrait", Names(list.Solids));
        });
    }

    [Fact]
    public void A_component_can_be_added_and_its_fields_set_by_their_names()
    {
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            var body = new SceneObject("body");
            body.Add(new MeshRenderer(SmallTriangle));
            var model = new SceneObject("model");
            model.Add<Animator>();
            var o = new SceneObject("seat");
            // Nothing is added as long as the name isn't known.
            Assert.Null(o.Add("SeatControl", ("seatId", 4)));
            ComponentCatalog.Current.Add<Seat>("SeatControl");
            // The values are converted to the types of the fields: a text to an enum value, an
            // object to its component of the wanted type, and an array to a list or to an array of
            // components. A name without a field is passed over.
            var seat = Assert.IsType<Seat>(o.Add("SeatControl", ("seatId", 4), ("side", "Friday"), ("model", model),
                ("anchors", new[] { body, model }), ("renderers", new[] { body }), ("unknown", 1)));
            Assert.Equal((4, 4, DayOfWeek.Friday, "model"), (seat.seatId, seat.SeatWhenWoken, seat.side, seat.model!.Object.Name));
            Assert.Equal(2, seat.anchors!.Count);
            Assert.Same(body.Get<MeshRenderer>(), Assert.Single(seat.renderers!));
        });
    }
}
