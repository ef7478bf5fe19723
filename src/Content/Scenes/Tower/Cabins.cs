using Toybox.Content.Kit;
using static System.MathF;

namespace Toybox.Content.Scenes.Tower;

/// <summary>The cabins of the tower's lift, and the digits on their signs.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer. The points of a lathe are (radius, height). A surface is given by functions of u (across)
/// and v (up), both from 0 to 1. A gloss holds for all following solids, until the next one is set. Solids with a gloss of -1 never shine.
/// From a gloss of 2 on, parts glow. Solids without ink have no dark outline.
/// </remarks>
internal static class Cabins
{
    /// <summary>The height of the roof's lower edge.</summary>
    private const float RoofY = 1.62f;

    /// <summary>In radians; the sign leans towards the viewer.</summary>
    private const float SignTilt = -.30f;

    // Parts with a gloss from 2 glow in the material's colour "_Light02", and from 4 in "_Light01".
    private const float LampGloss = 2, BeaconGloss = 4.6f;

    private static readonly Vector3 SignAt = new(0, 1.84f, 1.24f);

    // The bars of each digit, as on a pocket calculator: a is the top one, then clockwise; g is the one in the middle.
    private static readonly string[] Bars = ["abcdef", "bc", "abged", "abgcd", "fgbc", "afgcd", "afgedc", "abc", "abcdefg", "abcdfg"];

    private sealed record Look(Rgba Light, Rgba Dark, Rgba Glow, bool HasHorns);

    public static void Register(AssetCatalog catalog)
    {
        var lamps = new MeshModel("cabin lamps", Lamps);
        Add(TowerPlan.NormalCabin, new(Light: 0x3F78D8, Dark: 0x2A4A9E, Glow: 0x7AE6FF, HasHorns: false));
        Add(TowerPlan.EliteCabin, new(Light: 0xD8404A, Dark: 0x8E2436, Glow: 0xFFA06A, HasHorns: true));
        foreach (var (digit, bars) in Bars.Index())
        {
            var model = new MeshModel($"digit {digit}", detail => Digit(detail, bars));
            catalog.AddTemplate(TowerPlan.Digit(digit), () =>
            {
                var made = new SceneObject(TowerPlan.Digit(digit));
                made.Add(new MeshRenderer(model) { Ink = false });
                return made;
            });
        }

        void Add(string key, Look look)
        {
            var body = new MeshModel(key, detail => Body(detail, look));
            catalog.AddTemplate(key, () => Make(key, body, lamps));
        }
    }

    /// <summary>A cabin with its lamps, the places of the digits on its sign, and those of the two fighters.</summary>
    private static SceneObject Make(string key, MeshModel body, MeshModel lamps)
    {
        var cabin = new SceneObject(key) { Scale = new(TowerScene.Size) };
        // More faces than usual, because the camera comes close.
        cabin.Add(new MeshRenderer(body) { DetailFactor = 1.5f });
        var glow = new SceneObject("Lamps", cabin);
        glow.Add(new MeshRenderer(lamps) { Material = new Material().With(Material.Light1, Vector4.One).With(Material.Light2, Vector4.One) });
        for (int i = 0; i < TowerPlan.Digits; i++)
            new SceneObject(TowerPlan.DigitAnchor(i), cabin)
            {
                Position = Vector3.Transform(new((i - 1) * .30f, 0, .12f), Place.Pitch(SignTilt)) + SignAt,
                Angles = new(SignTilt * 180 / PI, 0, 0),
            };
        // A component of the client, with the objects for its members of these names.
        cabin.Add("TowerElevatorControl", ("effectMeshRender", glow), ("climberPlace", Stand(cabin, "Climber", x: -.45f, turn: 22)),
            ("guardPlace", Stand(cabin, "Guard", x: .45f, turn: -22)));
        return cabin;
    }

    /// <summary>A place for a figure, hidden until the game adds the figure. The first child is its shadow.</summary>
    /// <param name="turn">In degrees.</param>
    private static SceneObject Stand(SceneObject cabin, string name, float x, float turn)
    {
        var stand = new SceneObject(name, cabin) { Position = new(x, .06f, .35f), Angles = new(0, turn, 0), Scale = new(.52f), Active = false };
        Blob.Make(stand);
        return stand;
    }

    private static MeshData Body(float detail, Look look)
    {
        var b = new MeshBuilder(detail) { Gloss = .4f };
        // The floor, which gets narrower below.
        b.Lathe(default, top: look.Light, bottom: look.Dark, sides: 28, (0, -.42f), (.35f, -.40f), (.80f, -.20f), (1.10f, -.10f), (1.14f, -.04f),
            (1.10f, .04f));
        b.Gloss = -1;
        b.Lathe(default, top: 0xE6DCFA, bottom: 0xE6DCFA, sides: 26, (1.10f, .04f), (.01f, .05f));
        b.Gloss = LampGloss;
        // The glowing back wall.
        b.WithoutInk(() => b.Surface(faces: (14, 4), (u, v) => OnCircle(PI + .15f + (PI - .3f) * u, 1, .05f + v * RoofY), (u, v) =>
            Rgba.Mix(look.Glow.Shade(.9f), look.Glow.Shade(.42f), Min(1, v * .7f + Abs(u - .5f)))));
        b.Gloss = .25f;
        // The roof, golden rims and four columns.
        b.Lathe(new(0, RoofY, 0), top: look.Light, bottom: look.Dark, sides: 28, (0, -.02f), (1.02f, -.02f), (1.32f, 0), (1.34f, .06f), (1, .22f),
            (.52f, .46f), (.20f, .72f), (0, .78f));
        b.Gloss = .8f;
        b.Ring(default, radius: 1.12f, tubeRadius: .055f, Paint.Gold, faces: (28, 6));
        b.Ring(new(0, RoofY + .02f, 0), radius: 1.31f, tubeRadius: .05f, Paint.Gold, faces: (28, 5));
        foreach (float turn in (float[])[.12f, PI - .12f, PI + .9f, Tau - .9f])
            b.Drum(OnCircle(turn, 1.03f, .04f), radius: .06f, topRadius: .06f, height: RoofY, Paint.Gold, sides: 8, bevel: .01f);
        b.Gloss = .5f;
        if (look.HasHorns)
            foreach (int side in (int[])[-1, 1])
                b.Horn(new(.75f * side, 1.86f, .15f), bend: new(1.25f * side, 2.10f, .15f), tip: new(1.20f * side, 2.55f, .2f), radius: .17f,
                    0xFFF3D6, faces: (9, 6), tipColor: Paint.Gold);
        // The sign.
        b.At(Place.Pitch(SignTilt) * Place.Move(SignAt), () =>
        {
            b.Plate(default, Outline.FromXY(-.62f, -.24f, .62f, -.24f, .70f, 0, .62f, .24f, -.62f, .24f, -.70f, 0), halfDepth: .07f, bevel: .04f,
                Paint.Gold);
            b.Gloss = .1f;
            b.Plate(new(0, 0, .04f), Outline.FromXY(-.54f, -.17f, .54f, -.17f, .60f, 0, .54f, .17f, -.54f, .17f, -.60f, 0), halfDepth: .06f,
                bevel: .02f, look.Dark);
        });
        return b.Build();
    }

    /// <summary>The lamps are white, so that they take the colour of the light.</summary>
    private static MeshData Lamps(float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = LampGloss };
        foreach (float turn in (float[])[.15f, .75f, PI - .75f, PI - .15f])
            b.Ball(OnCircle(turn, 1.32f, RoofY - .10f), radius: new(.08f, .11f, .08f), Paint.White, faces: (10, 7));
        for (int i = 0; i < 7; i++) b.Ball(OnCircle(.3f + i * (PI - .6f) / 6, 1.17f, 0), radius: new(.055f), Paint.White, faces: (8, 6));
        b.Gloss = BeaconGloss;
        b.Bead(new(0, 2.45f, 0), radius: .13f, Paint.Gold);
        return b.Build();
    }

    private static MeshData Digit(float detail, string bars)
    {
        var b = new MeshBuilder(detail) { Gloss = 2.05f };
        b.At(Place.Size(.19f), () =>
        {
            foreach (char bar in bars)
            {
                bool isHorizontal = bar is 'a' or 'g' or 'd';
                float x = bar switch { 'b' or 'c' => .30f, 'e' or 'f' => -.30f, _ => 0 };
                float y = bar switch { 'a' => .60f, 'b' or 'f' => .30f, 'g' => 0, 'd' => -.60f, _ => -.30f };
                b.Box(new(x, y, 0), half: new(isHorizontal ? .36f : .13f, isHorizontal ? .13f : .38f, .09f), 0xFFF6D0, bevel: .05f);
            }
        });
        return b.Build();
    }

    private static Vector3 OnCircle(float turn, float radius, float y) => new(Cos(turn) * radius, y, Sin(turn) * radius);
}
