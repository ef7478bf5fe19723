using Toybox.Content.Kit;
using static Toybox.Content.Scenes.Town.Details;

namespace Toybox.Content.Scenes.Town;

/// <summary>Replaces a building that is still locked: it looks like a gift-wrapped building.</summary>
internal static class GiftPile
{
    public static MeshData Build(float detail)
    {
        var b = new MeshBuilder(detail);
        b.Gloss = -1;
        b.Lathe(default, 0xF6E6C4, 0xE8CE98, 1, 22, (1.95f, 0), (1.85f, .04f), (.02f, .05f));
        Gift(b, 0, 0, 1, 0x8E7BE0, 0xFFD24A, .2f);
        Gift(b, -1.25f, .75f, .48f, 0xF28AA0, 0xFFFFFF, -.3f);
        Gift(b, 1.2f, .85f, .40f, 0x5FC8E0, 0xF2574A, .5f);
        return b.Build();
    }

    private static void Gift(MeshBuilder b, float x, float z, float size, Rgba paper, Rgba ribbon, float turn) =>
        b.At(Place.Size(size) * Place.Yaw(turn) * Place.Move(x, .04f, z), () =>
        {
            b.Gloss = .3f;
            b.Box(0, .75f, 0, .95f, .75f, .95f, paper, .08f);
            b.Box(0, 1.56f, 0, 1.03f, .20f, 1.03f, paper.Shade(1.12f), .06f);
            b.Gloss = .6f;
            b.Box(0, .88f, 0, .16f, .90f, 1.06f, ribbon, .03f);
            b.Box(0, .88f, 0, 1.06f, .90f, .16f, ribbon, .03f);
            foreach (int side in Sides)
            {
                b.At(Place.Roll(-.45f * side) * Place.Move(.34f * side, 2.02f, 0),
                    () => b.At(Place.Pitch(1.5708f), () => b.Ring(default, .26f, .09f, ribbon, 14, 6, 1, 1.5f)));
                b.Horn(new(.1f * side, 1.85f, .1f), new(.45f * side, 1.9f, .5f), new(.6f * side, 1.6f, .95f), .12f, ribbon, 6, 4, 1.6f);
            }
            b.Bead(0, 1.92f, 0, .17f, ribbon, 10, 7);
            b.Gloss = 0;
        });
}
