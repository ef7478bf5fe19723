using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Town;

/// <summary>A workshop in the shape of a horned beast's head, with a chimney and a nest of eggs.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a person is 1 unit high. A gloss holds for all following solids, until the next one is
/// set. From a gloss of 2 on, parts glow.
/// </remarks>
internal static class BeastWorkshop
{
    private static readonly Rgba Fur = 0xF59A4A, DarkFur = 0xE87A2C;

    /// <summary>Where the smoke comes out.</summary>
    public static readonly Vector3 Chimney = new(-1, 3.1f, -.85f);

    public static void Add(MeshBuilder b)
    {
        b.Gloss = .05f;
        // The base, the head, and the snout with the door in it.
        b.Drum(default, radius: 1.95f, topRadius: 1.88f, height: .20f, Stone, sides: 26, bevel: .05f);
        b.Gloss = .15f;
        b.Ball(new(0, 1.12f, -.1f), radius: new(1.55f, 1.40f, 1.38f), Fur, roundness: .85f, faces: (26, 14), shade: .25f);
        b.Ball(new(0, .62f, .95f), radius: new(1.02f, .60f, .50f), 0xFFE6C0, roundness: .75f, faces: (18, 9), shade: .2f);
        foreach (int side in BothSides) Half(b, side);
        b.Gloss = .05f;
        Door(b, y: .18f, z: 1.42f, halfWidth: .34f, height: .62f, 0xFFB04A);
        // The chimney.
        b.Box(new(-1, 2.35f, -.85f), half: new(.24f, .62f, .24f), 0xB8705A, bevel: .04f);
        b.Box(new(-1, 2.98f, -.85f), half: new(.31f, .08f, .31f), Stone, bevel: .03f);
        Nest(b);
        // A golden gear that leans against the wall.
        b.At(Place.Yaw(.3f) * Place.Move(-1.62f, .82f, .98f), () =>
        {
            b.Gloss = .8f;
            b.Plate(default, Outline.Gear(teeth: 9, outer: .48f, inner: .36f), halfDepth: .09f, bevel: .03f, Paint.Gold, edgeColor: 0xC88A2C);
            b.Gloss = 0;
            b.Plate(new(0, 0, .03f), Outline.Oval(corners: 12, .16f, .16f), halfDepth: .09f, bevel: .02f, DarkTimber);
        });
    }

    private static void Half(MeshBuilder b, int side)
    {
        b.Gloss = .15f;
        // Ear and horn.
        b.Horn(new(.95f * side, 2.10f, -.1f), bend: new(1.35f * side, 2.55f, -.05f), tip: new(1.50f * side, 3.02f, .02f), radius: .22f, Fur,
            faces: (9, 5), flatness: 1.7f, tipColor: DarkFur);
        b.Gloss = .5f;
        b.Horn(new(.45f * side, 2.35f, .1f), bend: new(.70f * side, 3, .1f), tip: new(.38f * side, 3.45f, .25f), radius: .17f, 0xFFF3D6,
            faces: (9, 6), tipColor: Paint.Gold);
        // A window as an eye.
        b.At(Place.Yaw(.38f * side) * Place.Pitch(-.12f) * Place.Move(.62f * side, 1.50f, 1.13f), () =>
        {
            b.Gloss = .1f;
            b.Plate(default, Outline.Oval(corners: 18, .33f, .35f), halfDepth: .05f, bevel: .03f, Timber);
            b.Gloss = 2.15f;
            b.Plate(new(0, 0, .03f), Outline.Oval(corners: 16, .25f, .27f), halfDepth: .05f, bevel: .02f, WindowLight);
            b.Gloss = 0;
            b.Plate(new(0, -.02f, .06f), Outline.Oval(corners: 10, .09f, .17f), halfDepth: .05f, bevel: .02f, Paint.Ink);
        });
        b.Gloss = .2f;
        // Fang, nostril and two strands of the mane.
        b.Horn(new(.50f * side, .92f, 1.42f), bend: new(.51f * side, .74f, 1.48f), tip: new(.48f * side, .55f, 1.44f), radius: .10f, Paint.White,
            faces: (7, 4));
        b.Ball(new(.18f * side, 1.08f, 1.40f), radius: new(.09f, .07f, .05f), Paint.Ink, faces: (8, 5), shade: 0);
        for (int i = 0; i < 2; i++)
            b.Horn(new(1.15f * side, 1.25f - .35f * i, .75f), bend: new(1.42f * side, 1.25f - .36f * i, .45f),
                tip: new(1.52f * side, 1.22f - .38f * i, -.1f), radius: .10f, DarkFur, faces: (7, 4));
    }

    private static void Nest(MeshBuilder b) => b.At(Place.Move(1.95f, 0, 1.30f), () =>
    {
        b.Gloss = 0;
        b.Ring(new(0, .16f, 0), radius: .40f, tubeRadius: .17f, 0xC99A4E, faces: (14, 6));
        b.Gloss = .7f;
        b.Ball(new(-.10f, .42f, 0), radius: new(.21f, .28f, .21f), 0x7AD8F0, faces: (10, 7));
        b.Ball(new(.20f, .36f, .08f), radius: new(.17f, .23f, .17f), 0xFF9DB8, faces: (10, 7));
    });
}
