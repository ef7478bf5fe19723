using Toybox.Content.Kit;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Town;

/// <summary>Replaces a building that is still locked: it looks like a gift-wrapped building.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a person is 1 unit high. The points of a lathe are (radius, height). A gloss holds for
/// all following solids, until the next one is set. Solids with a gloss of -1 never shine.
/// </remarks>
internal static class GiftPile
{
    private const float QuarterTurn = 1.5708f;

    public static MeshData Build(float detail)
    {
        var b = new MeshBuilder(detail);
        b.Gloss = -1;
        // The sandy ground.
        b.Lathe(default, top: 0xF6E6C4, bottom: 0xE8CE98, sides: 22, (1.95f, 0), (1.85f, .04f), (.02f, .05f));
        Gift(b, x: 0, z: 0, size: 1, paper: 0x8E7BE0, ribbon: 0xFFD24A, turn: .2f);
        Gift(b, x: -1.25f, z: .75f, size: .48f, paper: 0xF28AA0, ribbon: 0xFFFFFF, turn: -.3f);
        Gift(b, x: 1.2f, z: .85f, size: .40f, paper: 0x5FC8E0, ribbon: 0xF2574A, turn: .5f);
        return b.Build();
    }

    private static void Gift(MeshBuilder b, float x, float z, float size, Rgba paper, Rgba ribbon, float turn) =>
        b.At(Place.Size(size) * Place.Yaw(turn) * Place.Move(x, .04f, z), () =>
        {
            b.Gloss = .3f;
            // Box, lid and ribbons.
            b.Box(new(0, .75f, 0), half: new(.95f, .75f, .95f), paper, bevel: .08f);
            b.Box(new(0, 1.56f, 0), half: new(1.03f, .20f, 1.03f), paper.Shade(1.12f), bevel: .06f);
            b.Gloss = .6f;
            b.Box(new(0, .88f, 0), half: new(.16f, .90f, 1.06f), ribbon, bevel: .03f);
            b.Box(new(0, .88f, 0), half: new(1.06f, .90f, .16f), ribbon, bevel: .03f);
            // The bow.
            foreach (int side in BothSides)
            {
                b.At(Place.Roll(-.45f * side) * Place.Move(.34f * side, 2.02f, 0), () =>
                    b.At(Place.Pitch(QuarterTurn), () => b.Ring(default, radius: .26f, tubeRadius: .09f, ribbon, faces: (14, 6), flatness: 1.5f)));
                b.Horn(new(.1f * side, 1.85f, .1f), bend: new(.45f * side, 1.9f, .5f), tip: new(.6f * side, 1.6f, .95f), radius: .12f, ribbon,
                    faces: (6, 4), flatness: 1.6f);
            }
            b.Bead(new(0, 1.92f, 0), radius: .17f, ribbon, faces: (10, 7));
            b.Gloss = 0;
        });
}
