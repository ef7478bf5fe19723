using Toybox.Content.Effects;
using Toybox.Content.Kit;

namespace Toybox.Content.Scenes.Battlefields;

/// <summary>
/// Builds the scene of a battle: two sides with nine seats each, the camera on its rig, and the surroundings. The positions of the seats come
/// from <see cref="FieldPlan"/>. Names in quotes are given: the fight's classes find objects and members by them.
/// </summary>
public static class Battlefield
{
    // The fight's classes find what was tapped by these layers.
    private const int GroundLayer = 6, TileLayer = 7;

    // How the fight's classes number the sides.
    private const int OwnSide = 0, EnemySide = 1;

    /// <summary>The dark veil that covers the field during an ultimate.</summary>
    private const string Shroud = "BlackScr";

    /// <summary>The scale of the figures on the field.</summary>
    public const float FigureSize = 2.3f;

    // The tiles under the fighters: the player's, the enemy's, and those that can't be used.
    private static readonly MeshData OwnTile = FieldGround.Tile(0x4AA0F0), EnemyTile = FieldGround.Tile(0xF2635A),
        ClosedTile = FieldGround.Tile(0xB4B0C4);

    public static void Register(AssetCatalog catalog)
    {
        foreach (var (key, look) in FieldLook.All) catalog.AddScene(key, scene => Build(look));
        catalog.AddTemplate(Shroud, MakeShroud, "Prefabs");
    }

    private static IEnumerable<float> Build(FieldLook look)
    {
        // Not simply returned: the object must be made while the scene is built, or it would belong to another one.
        foreach (float progress in Build(look, new SceneObject("Land"))) yield return progress;
    }

    /// <summary>Builds the field step by step, and returns the progress from 0 to 1 after each step.</summary>
    /// <param name="land">The parent of everything visible except the seats.</param>
    internal static IEnumerable<float> Build(FieldLook look, SceneObject land)
    {
        float detail = Detail.Current.Scenery;
        // The ground has no dark outlines ("ink").
        land.Add(new MeshRenderer(FieldGround.Court(look, detail)) { Ink = false, TakesShadow = true });
        yield return .2f;
        new SceneObject("Things", land).Add(new MeshRenderer(FieldGround.Things(look, detail)) { CastsShadow = true, TakesShadow = true });
        yield return .5f;
        if (look.Air is { } air)
            new SceneObject("Air", land).Add(new SpriteEffect((pen, time) => DrawDrifting(pen, time, air.Shape, air.Color, air.Light)));
        var ground = new SceneObject("Ground", land) { Layer = GroundLayer };
        ground.Add(new BoxCollider { Center = new(0, -.5f, 0), Size = new(120, 1, 160) });

        var control = new SceneObject("Control");
        var own = AddSide(control, "TeamA", own: true);
        yield return .7f;
        var enemies = AddSide(control, "TeamB", own: false);
        var camera = AddCamera(control, look);
        var effects = new SceneObject("EffectBox", control);
        control.Add("BattleControl", ("mainCamera", camera), ("effectBox", effects), ("teams", new[] { own, enemies }));
    }

    private static SceneObject AddSide(SceneObject control, string name, bool own)
    {
        var side = new SceneObject(name, control);
        var seats = Enumerable.Range(0, FieldPlan.Seats).Select(seat => AddSeat(side, own, seat)).ToArray();
        const int MiddleSeat = 4;
        Vector3 middle = FieldPlan.Seat(own, MiddleSeat);
        // Points for effects that concern the whole side.
        foreach (var (number, at) in FieldPlan.SidePoints) new SceneObject($"EP_{number}", side) { Position = middle + at, Scale = new(FigureSize) };
        side.Add("TeamControl", ("side", own ? OwnSide : EnemySide), ("seats", seats), ("effectParent", new SceneObject("Effects", side)));
        return side;
    }

    private static SceneObject AddSeat(SceneObject side, bool own, int number)
    {
        Vector3 at = FieldPlan.Seat(own, number);
        var seat = new SceneObject($"Seat{number}", side) { Position = at };
        // Fighters who face away from the camera are turned so that a cheek is visible. The others look towards the centre.
        float towardsCentre = at.X switch { < 0 => 14, > 0 => -14, _ => 4 };
        float turn = own ? 160 : towardsCentre;
        var stand = new SceneObject("RoleParent", seat) { Position = new(0, .1f, 0), Angles = new(0, turn, 0) };
        var forward = new SceneObject("Forward", seat) { Position = FieldPlan.Forward(own, number) - at + new Vector3(0, .1f, 0) };
        var effect = new SceneObject("Effect", seat) { Position = new(0, .1f, 0), Scale = new(FigureSize) };
        var shadow = Blob.Make(stand, radius: FigureSize * .62f);
        shadow.Position = new(0, .06f, 0);
        // The place of the health bar.
        new SceneObject("Blood", seat) { Position = new(0, 5, 0) };

        var tile = new SceneObject("Tile", seat) { Layer = TileLayer, Position = new(0, .05f, 0) };
        tile.Add(new BoxCollider { Center = new(0, .2f, 0), Size = new(4.9f, .5f, 4.9f) });
        SceneObject Face(string name, MeshData mesh)
        {
            var face = new SceneObject(name, tile) { Active = false };
            face.Add(new MeshRenderer(mesh));
            return face;
        }
        // The misspelt "Gird" (grid) is given.
        tile.Add("TeamGirdControl", ("redColor", Face("Red", EnemyTile)), ("blueColor", Face("Blue", OwnTile)),
            ("grayColor", Face("Gray", ClosedTile)));
        seat.Add("SeatControl", ("seatId", number), ("side", own ? OwnSide : EnemySide), ("RoleParent", stand), ("forward", forward),
            ("effect", effect), ("shadow", shadow), ("girdControl", tile));
        return seat;
    }

    private static SceneObject AddCamera(SceneObject control, FieldLook look)
    {
        var rig = new SceneObject("Rig", control) { Position = new(0, -3, 1), Angles = new(-35, 0, 0) };
        var eye = new SceneObject("Camera", rig) { Position = new(0, 7.5f, 102), Angles = new(3.8f, -180, 0) };
        eye.Add(new Camera
        {
            // Wide enough for the outer seats of the last row.
            FieldOfView = 28, Near = 40, Far = 190, Depth = 1,
            Look = new SceneLook
            {
                Sky = look.Sky, Sun = look.Sun, SunColor = look.SunColor, ShadeColor = look.Shade, Ink = .00052f, FogAmount = .6f,
                Shadows = new(Center: new(0, 0, -4), HalfSize: 30, Depth: 90),
            },
        });
        eye.Add("BattleCameraControl");
        return eye;
    }

    private static SceneObject MakeShroud()
    {
        var shroud = new SceneObject(Shroud);
        // The material covers the whole picture, whatever the size of the mesh is.
        var b = new MeshBuilder();
        b.Surface(faces: (1, 1), (u, v) => new(u - .5f, 0, .5f - v), (_, _) => 0x1A1038);
        shroud.Add(new MeshRenderer(b.Build())
        {
            Ink = false,
            Material = new Material(MaterialKind.Veil).With(Material.Color, new Vector4(0, 0, 0, 0))
        });
        shroud.Add("BlackMaskControl");
        return shroud;
    }

    /// <summary>Shapes that sink slowly and drift to the right. "life" is the age of a shape, from 0 to 1.</summary>
    private static void DrawDrifting(SpritePen pen, float time, SpriteShape shape, Rgba color, bool light)
    {
        if (light) pen.Light();
        else pen.Solid();
        for (int i = 0; i < 22; i++)
        {
            float life = (time * .045f + i * Painting.GoldenStep) % 1, sway = MathF.Sin(time * .8f + i * 2.1f);
            float fade = MathF.Min(1, MathF.Min(life, 1 - life) * 5);
            // The factors of i only scatter the shapes.
            var at = new Vector3(-16 + i * 7.31f % 32 + sway * 1.6f + life * 5, 17 - life * 16, -30 + i * 11.7f % 46);
            pen.Facing(shape, at, size: .30f + i % 3 * .09f, color.Fade(fade * .85f), turn: time * (i % 2 == 0 ? 1.1f : -.9f) + i);
        }
    }
}
