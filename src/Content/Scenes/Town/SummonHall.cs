using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Town;

/// <summary>A moon gate with a swirling portal, on a round dais.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a person is 1 unit high. The points of a lathe are (radius, height). A surface is given
/// by functions of u (across) and v (up), both from 0 to 1. A gloss holds for all following solids, until the next one is set. From a gloss
/// of 2 on, parts glow. Solids without ink have no dark outline.
/// </remarks>
internal static class SummonHall
{
    public static readonly Vector3 PortalAt = new(0, 2.15f, -.16f);

    private static readonly Rgba Violet = 0x7A5CD8;

    public static void Add(MeshBuilder b)
    {
        Dais(b);
        Gate(b);
        b.Gloss = .1f;
        // Lanterns on both sides, and three crystals floating above the gate.
        foreach (int side in BothSides) b.At(Place.Move(1.85f * side, .26f, .1f), () => Lantern(b));
        b.Gloss = 1;
        b.Lathe(new(0, 4.25f, -.25f), top: 0xE8FAFF, bottom: 0x6AB8F8, sides: 6, (0, -.5f), (.30f, 0), (0, .62f));
        foreach (int side in BothSides)
            b.At(Place.Roll(-.3f * side) * Place.Move(1.15f * side, 4, -.25f), () =>
                b.Lathe(default, top: 0xFFE0F6, bottom: 0xE88AD8, sides: 6, (0, -.26f), (.16f, 0), (0, .34f)));
    }

    private static void Dais(MeshBuilder b)
    {
        b.Gloss = .1f;
        b.Drum(default, radius: 2.55f, topRadius: 2.45f, height: .26f, Stone, sides: 30, bevel: .06f);
        b.Drum(new(0, .26f, 0), radius: 2.05f, topRadius: 1.97f, height: .24f, PaleStone, sides: 28, bevel: .06f);
        b.Gloss = .8f;
        b.Ring(new(0, .50f, 0), radius: 1.72f, tubeRadius: .06f, Paint.Gold, faces: (30, 5));
        b.Gloss = 2;
        b.WithoutInk(() => b.Ring(new(0, .50f, 0), radius: 1.40f, tubeRadius: .05f, 0x9AE8FF, faces: (30, 4), flatness: .3f));
        b.Gloss = .1f;
        Steps(b, x: 0, bottom: 0, top: .5f, z: 2.75f, halfWidth: .75f, PaleStone, count: 3);
    }

    private static void Gate(MeshBuilder b)
    {
        b.At(Place.Pitch(PI / 2) * Place.Move(0, 2.15f, -.25f), () =>
        {
            b.Gloss = .35f;
            b.Ring(default, radius: 1.50f, tubeRadius: .30f, Violet, faces: (34, 9), flatness: .8f);
            b.Gloss = .8f;
            b.Ring(new(0, .02f, 0), radius: 1.50f, tubeRadius: .11f, Paint.Gold, faces: (32, 6), flatness: 3);
            b.Ring(new(0, .22f, 0), radius: 1.22f, tubeRadius: .05f, Paint.Gold, faces: (30, 5));
            b.Gloss = 1;
            for (int i = 0; i < 8; i++)
                b.Ball(OnCircle(i * PI / 4 + PI / 8, 1.50f, .26f), radius: new(.13f, .08f, .13f), i % 2 == 0 ? 0x7AF0FF : 0xFF8AD0, faces: (8, 6));
        });
    }

    /// <summary>The swirl inside the gate, which turns by itself. Its middle is the origin.</summary>
    public static MeshData Portal(float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = 2.05f, HasInk = false };
        b.Surface(faces: (40, 7), (u, v) => new(Cos(-u * 2 * PI) * 1.26f * v, Sin(-u * 2 * PI) * 1.26f * v, -.12f * (1 - v)), (u, v) =>
        {
            float swirl = Sin(u * 6 * PI + v * 7.5f) * .5f + .5f;
            return Rgba.Mix(Rgba.Mix(Paint.White, 0x8AE8FF, v / .35f), Rgba.Mix(0x5A6CF0, 0xB86AF8, swirl), (v - .15f) / .6f);
        });
        return b.Build();
    }

    private static void Lantern(MeshBuilder b)
    {
        b.Drum(default, radius: .26f, topRadius: .20f, height: 1, Cream, sides: 10);
        b.Roof(new(0, 1.05f, 0), halfX: .42f, halfZ: .42f, height: .42f, Violet, cornerLift: .08f, faces: (16, 4), undersideColor: Paint.Gold);
        b.Gloss = 2.2f;
        b.Bead(new(0, .86f, 0), radius: .17f, 0xBFF6FF, faces: (8, 6), shade: 0);
        b.Gloss = .8f;
        b.Bead(new(0, 1.55f, 0), radius: .08f, Paint.Gold, faces: (6, 5));
        b.Gloss = .1f;
    }
}
