using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Town;

/// <summary>A pagoda of stacked drums, with a lift in front of it.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a person is 1 unit high. The points of a lathe are (radius, height). A gloss holds for
/// all following solids, until the next one is set. From a gloss of 2 on, parts glow.
/// </remarks>
internal static class HighTower
{
    private const int Floors = 5;
    private static readonly Rgba Eaves = 0x1F6E88;
    private static readonly Vector2[] Pane = Outline.FromXY(-.17f, -.32f, .17f, -.32f, .17f, .16f, 0, .35f, -.17f, .16f);

    /// <summary>The middle of the glow around the lamp on top.</summary>
    public static readonly Vector3 Lamp = new(0, 9.5f, 0);

    public static void Add(MeshBuilder b)
    {
        b.Gloss = .05f;
        b.Drum(default, radius: 2.1f, topRadius: 2, height: .32f, Stone, sides: 24, bevel: .06f);
        Steps(b, x: 0, bottom: 0, top: .32f, z: 2.25f, halfWidth: .6f, PaleStone, count: 2);
        float y = .32f;
        for (int floor = 0; floor < Floors; floor++)
        {
            float radius = 1.42f - floor * .135f, height = 1.34f - .05f * floor;
            b.Gloss = .05f;
            b.Lathe(new(0, y, 0), top: 0xF0ECFF, bottom: 0xB8B0E0, sides: 20, (radius, 0), (radius * .97f, height));
            b.Gloss = 2.1f;
            // Only the windows that can be seen; the lift runs in front of the middle one.
            foreach (int side in (int[])[0, 1, 3, 4])
            {
                float turn = side * PI / 4;
                b.At(Place.Yaw(PI / 2 - turn) * Place.Move(OnCircle(turn, radius * .97f, y + height * .48f)), () =>
                    b.Plate(default, Pane, halfDepth: .05f, bevel: .02f, floor % 2 == 1 ? WindowLight : 0x8AF0FF, edgeColor: 0x5A4AA8));
            }
            b.Gloss = .12f;
            y += height;
            b.Roof(new(0, y - .10f, 0), halfX: radius + .40f, halfZ: radius + .40f, height: .40f, floor % 2 == 0 ? 0x2FB5A8 : 0x38A0D8,
                cornerLift: .14f, faces: (24, 4), undersideColor: Eaves, halfTop: radius * .80f, roundness: .8f);
            y += .12f;
        }
        // The top roof, and a ring, a lamp and a tip above it.
        b.Roof(new(0, y + .05f, 0), halfX: .95f, halfZ: .95f, height: 1.25f, 0x2FB5A8, cornerLift: .15f, undersideColor: Eaves, halfTop: .05f,
            roundness: .8f);
        b.Gloss = .9f;
        b.Ring(new(0, y + 1.45f, 0), radius: .20f, tubeRadius: .05f, Paint.Gold, faces: (14, 5));
        b.Horn(new(0, y + 1.9f, 0), bend: new(0, y + 2.2f, 0), tip: new(0, y + 2.5f, 0), radius: .08f, Paint.Gold, faces: (6, 3));
        b.Gloss = 2.25f;
        b.Bead(new(0, y + 1.75f, 0), radius: .24f, 0x9AF6FF, shade: 0);
        b.Gloss = .7f;
        // The rails of the lift.
        foreach (int side in BothSides) b.Tube(Paint.Gold, sides: 6, (new(.38f * side, .3f, 2.02f), .05f), (new(.38f * side, y - .3f, 1.30f), .05f));
        b.Gloss = 0;
    }

    /// <summary>The cabin that goes up and down on the golden rails.</summary>
    public static MeshData Lift(float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = .3f };
        b.Box(default, half: new(.34f, .40f, .28f), Vermilion, bevel: .06f);
        b.Gloss = 2.1f;
        b.Box(new(0, .02f, .26f), half: new(.22f, .24f, .04f), WindowLight, bevel: .02f);
        b.Gloss = .8f;
        b.Roof(new(0, .40f, 0), halfX: .46f, halfZ: .40f, height: .28f, Paint.Gold, cornerLift: .05f, faces: (14, 3));
        return b.Build();
    }

    /// <summary>Where the cabin is at a moment of game time. It rests at both ends.</summary>
    public static Matrix4x4 LiftAt(float time)
    {
        float way = Math.Clamp(.5f - .75f * Cos(time * .45f), 0, 1);
        return Place.Pitch(-.08f) * Place.Move(0, 1.1f + way * 4.6f, 2.02f - way * .52f);
    }
}
