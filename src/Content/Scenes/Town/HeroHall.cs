using Toybox.Content.Figures;
using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Town;

/// <summary>A hall of two storeys with blue roofs and a great shield in front of crossed swords.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a person is 1 unit high. A gloss holds for all following solids, until the next one is
/// set.
/// </remarks>
internal static class HeroHall
{
    private static readonly Rgba Eaves = 0x2A5AA8, Hips = 0x9AD0FF;

    public static void Add(MeshBuilder b)
    {
        b.Gloss = .05f;
        // The base with steps, and the lower storey.
        b.Box(new(0, .22f, 0), half: new(2.05f, .22f, 1.65f), Stone, bevel: .07f);
        Steps(b, x: 0, bottom: 0, top: .44f, z: 2.15f, halfWidth: .70f, PaleStone, count: 3);
        b.Box(new(0, 1.10f, -.1f), half: new(1.50f, .70f, 1.12f), Cream, bevel: .05f);
        // Columns and windows on both sides.
        foreach (int side in BothSides)
        {
            foreach (float z in (float[])[1.18f, -1.35f])
                b.Drum(new(1.62f * side, .44f, z), radius: .13f, topRadius: .12f, height: 1.35f, Vermilion, sides: 9, bevel: .03f);
            b.Drum(new(.70f * side, .44f, 1.18f), radius: .13f, topRadius: .12f, height: 1.35f, Vermilion, sides: 9, bevel: .03f);
            b.At(Place.Yaw(PI / 2 * side), () => Window(b, 0, 1.15f, 1.52f, size: .24f));
            Window(b, 1.1f * side, 1.15f, 1.04f, size: .22f);
        }
        Door(b, y: .44f, z: 1.04f, halfWidth: .38f, height: 1.05f, 0xFFC06A);
        Roof(b, new(0, 1.80f, -.08f), halfX: 2.35f, halfZ: 1.95f, height: .95f, 0x3F86E8, halfRidge: 1, cornerLift: .26f, halfTop: .30f);
        b.Gloss = .05f;
        // The upper storey with its columns.
        b.Box(new(0, 2.85f, -.08f), half: new(.98f, .45f, .75f), Cream, bevel: .04f);
        foreach (int side in BothSides)
            foreach (float z in (float[])[.70f, -.86f])
                b.Drum(new(side, 2.5f, z), radius: .09f, topRadius: .09f, height: .85f, Vermilion, sides: 8, bevel: .02f);
        Roof(b, new(0, 3.30f, -.08f), halfX: 1.60f, halfZ: 1.32f, height: 1, 0x4A96F2, halfRidge: .55f, cornerLift: .24f, halfTop: .06f);
        b.Gloss = .9f;
        // The ornament on top, and the coat of arms.
        b.Bead(new(0, 4.5f, -.08f), radius: .17f, Paint.Gold, faces: (10, 7));
        b.Horn(new(0, 4.6f, -.08f), bend: new(0, 4.8f, -.08f), tip: new(0, 5, -.08f), radius: .06f, Paint.Gold, faces: (6, 3));
        b.At(Place.Size(1.3f) * Place.Pitch(-.22f) * Place.Move(0, 2.95f, 1.66f), () =>
            Arms(b, OffHand.TallShield, new HeroPaint { Cloth = 0xE0503C, Trim = Paint.Gold }));
    }

    private static void Roof(MeshBuilder b, Vector3 at, float halfX, float halfZ, float height, Rgba color, float halfRidge, float cornerLift,
        float halfTop)
    {
        b.Gloss = .12f;
        b.Roof(at, halfX, halfZ, height, color, halfRidge, cornerLift, faces: (28, 5), undersideColor: Eaves, halfTop: halfTop);
        Ridge(b, at, halfX, halfZ, height, halfRidge, cornerLift, Hips);
    }

    /// <summary>A shield in front of crossed swords.</summary>
    public static void Arms(MeshBuilder b, OffHand shield, HeroPaint paint)
    {
        foreach (int side in BothSides)
            b.At(Place.Size(1.25f) * Place.Roll(.80f * side) * Place.Move(.42f * side, -.30f, -.03f), () => Weapons.Add(b, Weapon.Sword, paint));
        b.At(Place.Size(1.05f) * Place.Move(0, 0, .08f), () => OffHands.Add(b, shield, paint));
        b.Gloss = 0;
    }
}
