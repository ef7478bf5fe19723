using Toybox.Content.Effects;
using Toybox.Content.Figures;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Town;

/// <summary>A small colosseum, full of people.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a person is 1 unit high. The points of a lathe are (radius, height). A gloss holds for
/// all following solids, until the next one is set.
/// </remarks>
internal static class ArenaRing
{
    private static readonly Rgba Wall = 0xF2D8A8, DarkWall = 0xE0B87A, Seats = 0xE8703C;
    private static readonly Rgba[] Crowd = [0xFFD9B8, 0x5AB4F0, 0xFFC93F, 0xF28AA0, 0x6AD86A];
    private static readonly Vector2[] Arch = Outline.FromXY(-.27f, -.50f, .27f, -.50f, .27f, .15f, .19f, .38f, 0, .47f, -.19f, .38f, -.27f, .15f);

    public static void Add(MeshBuilder b)
    {
        b.Gloss = .05f;
        // From outside to inside: the outer wall, its top, three rows of seats, the inner wall, and the sand.
        b.Lathe(default, top: Wall, bottom: DarkWall.Shade(.85f), sides: 36, (3.25f, 0), (3.18f, .25f), (3.10f, 1.65f), (3.18f, 1.72f),
            (3.18f, 1.90f));
        b.Lathe(default, top: Wall, bottom: Wall, sides: 36, (3.18f, 1.90f), (2.78f, 1.90f));
        b.Lathe(default, top: Seats, bottom: Seats, sides: 36, (2.78f, 1.90f), (2.76f, 1.48f), (2.50f, 1.46f), (2.48f, 1.10f), (2.22f, 1.08f));
        b.Lathe(default, top: DarkWall, bottom: DarkWall, sides: 36, (2.22f, 1.08f), (2.18f, .32f));
        b.Lathe(default, top: 0xF6E2B0, bottom: 0xEACB8A, sides: 30, (2.18f, .32f), (1, .33f), (.01f, .34f));
        for (int i = 0; i < 16; i++)
        {
            float turn = i * PI / 8 + PI / 16;
            // The gate is here, and the back is never visible.
            if (Abs(turn - PI / 2) < .35f || turn > PI + .3f && turn < 2 * PI - .3f) continue;
            b.At(Place.Yaw(PI / 2 - turn) * Place.Move(OnCircle(turn, 3.15f)), () =>
                b.Plate(new(0, .78f, 0), Arch, halfDepth: .05f, bevel: .02f, 0x8A4A5E, edgeColor: Cream));
        }
        b.Gloss = 0;
        // The crowd.
        for (int i = 0; i < 40; i++)
        {
            bool isInLastRow = i % 2 == 0;
            var at = OnCircle(i * Painting.GoldenAngle, isInLastRow ? 2.62f : 2.35f, isInLastRow ? 1.60f : 1.22f);
            b.Ball(at, radius: new(.10f, .13f, .10f), Crowd[i % 5], faces: (6, 4));
        }
        b.At(Place.Move(0, 0, 3.05f), () => Gate(b));
        foreach (int side in BothSides)
        {
            b.Gloss = .1f;
            // Fires beside the gate.
            b.Drum(new(1.35f * side, 0, 3.45f), radius: .16f, topRadius: .12f, height: .55f, Stone, sides: 8, bevel: .02f);
            Flame(b, 1.35f * side, .55f, 3.45f, size: .14f);
        }
    }

    private static void Gate(MeshBuilder b)
    {
        b.Gloss = .05f;
        // The gatehouse with its roof, the dark gateway, and a coat of arms.
        b.Box(new(0, 1.15f, 0), half: new(.95f, 1.15f, .34f), Wall, bevel: .07f);
        b.Roof(new(0, 2.28f, 0), halfX: 1.20f, halfZ: .55f, height: .48f, Vermilion, halfRidge: .55f, cornerLift: .12f, faces: (20, 4),
            undersideColor: 0xA8342C);
        b.Gloss = .1f;
        b.Plate(new(0, .70f, .33f), Outline.FromXY(-.48f, -.70f, .48f, -.70f, .48f, .15f, .33f, .48f, 0, .62f, -.33f, .48f, -.48f, .15f),
            halfDepth: .05f, bevel: .02f, 0x6A2E42);
        b.At(Place.Pitch(-.2f) * Place.Move(0, 2.62f, .78f), () =>
            HeroHall.Arms(b, OffHand.RoundShield, new HeroPaint { Cloth = 0x3F86E8, Trim = Paint.Gold }));
    }
}
