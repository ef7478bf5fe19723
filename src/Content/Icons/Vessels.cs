/*
 * Models containers and similar items from simple solids, which each method adds to the
 * MeshBuilder that the caller passes in. The methods don't call one another and keep nothing
 * between calls; the builder's gloss is the state to watch, as it stays at the last value set.
 * Parts are made to overlap a little, or a ring or band covers the joint, so sizes and positions
 * that belong together have to change together.
 */
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Icons;

/// <summary>The icons of bottles, chests, keys and hourglasses.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; an icon reaches about one unit to each side. The points of a lathe are (radius, height).
/// A surface is given by functions of u (across) and v (up), both from 0 to 1. A gloss holds for all following solids, until the next one is
/// set. From a gloss of 2 on, parts glow. Solids without ink have no dark outline.
/// </remarks>
internal static class Vessels
{
    public static void Potion(MeshBuilder b, Rgba color)
    {
        b.Gloss = 1;
        b.Lathe(default, top: Rgba.Mix(color, Paint.White, .25f), bottom: color.Shade(.8f), sides: 20, (.25f, -.78f), (.55f, -.72f), (.70f, -.35f),
            (.62f, .02f), (.30f, .28f));
        // The neck starts at .26, just below the top of the body at .28 and with the same radius,
        // so no gap opens.
        b.Lathe(default, top: 0xEAF8FF, bottom: 0xCFE8F8, sides: 16, (.30f, .26f), (.24f, .34f), (.23f, .56f), (.30f, .60f), (.30f, .68f),
            (.22f, .70f));
        b.Gloss = .1f;
        b.Drum(new(0, .64f, 0), radius: .19f, topRadius: .22f, height: .24f, 0xB8743E, sides: 12);
        // Makes the highlight and the bubbles glow. It has to be lowered again before the ring, or
        // the gold would glow too.
        b.Gloss = 2;
        b.WithoutInk(() =>
        {
            b.Ball(new(-.28f, -.05f, .46f), radius: new(.10f, .16f, .05f), Paint.White, faces: (8, 6), shade: 0);
            b.Bead(new(.18f, -.42f, .56f), radius: .06f, Rgba.Mix(color, Paint.White, .7f), faces: (6, 5), shade: 0);
            b.Bead(new(.05f, -.20f, .60f), radius: .04f, Rgba.Mix(color, Paint.White, .7f), faces: (6, 5), shade: 0);
        });
        b.Gloss = .5f;
        // Covers the seam between body and neck.
        b.Ring(new(0, .30f, 0), radius: .27f, tubeRadius: .05f, Paint.Gold, faces: (16, 5));
    }

    public static void Chest(MeshBuilder b, Rgba wood, Rgba metal)
    {
        b.Gloss = .2f;
        b.Box(new(0, -.32f, 0), half: new(.82f, .38f, .52f), wood, bevel: .06f);
        // Half an ellipse in 10 equal steps, from (radius, 0) over (0, height) to (-radius, 0);
        // the straight lower edge closes it.
        Vector2[] Lid(float radius, float height) =>
            [.. Enumerable.Range(0, 11).Select(i => new Vector2(Cos(i * PI / 10) * radius, Sin(i * PI / 10) * height))];
        // The curved top of the lid: u leads from the back edge (z = -.52) over the top (y = .52)
        // to the front edge, and v along the chest. Its 10 faces use the same angles as the 11
        // points of Lid, so the end plates fit its edges; change both numbers together.
        b.Surface(faces: (10, 2), (u, v) => new(-.82f + 1.64f * v, .06f + Sin(u * PI) * .46f, -Cos(u * PI) * .52f), (u, _) =>
            wood.Shade(.9f + .2f * Sin(u * PI)));
        for (int side = -1; side <= 1; side += 2)
        {
            b.Gloss = .2f;
            // A plate faces the viewer, so a quarter turn makes it face sideways before it moves
            // to its end of the chest.
            b.At(Yaw(PI / 2) * Move(.80f * side, .06f, 0), () =>
                b.Plate(default, Lid(radius: .52f, height: .46f), halfDepth: .04f, bevel: .02f, wood.Shade(.9f)));
            b.Gloss = .8f;
            // The band is .05 larger than the lid all round, so it stands out from the wood. The
            // box below continues it down the chest at the same x and width.
            b.At(Yaw(PI / 2) * Move(.56f * side, .06f, 0), () =>
                b.Plate(default, Lid(radius: .57f, height: .51f), halfDepth: .08f, bevel: .03f, metal));
            b.Box(new(.56f * side, -.32f, 0), half: new(.08f, .40f, .57f), metal, bevel: .03f);
        }
        // Hides the joint at y = .06 between the chest and its lid.
        b.Box(new(0, .04f, 0), half: new(.86f, .07f, .56f), metal, bevel: .03f);
        b.Plate(new(0, -.04f, .56f), Outline.FromXY(-.17f, -.22f, .17f, -.22f, .20f, .14f, 0, .22f, -.20f, .14f), halfDepth: .08f, bevel: .03f,
            Rgba.Mix(metal, Paint.White, .35f));
        b.Gloss = 0;
        b.Ball(new(0, -.04f, .65f), radius: new(.05f, .07f, .03f), Paint.Ink, faces: (8, 6), shade: 0);
    }

    public static void Key(MeshBuilder b, Rgba metal) => b.At(Roll(.7f), () =>
    {
        b.Gloss = .9f;
        // A ring lies flat at first, so a quarter turn sets it upright. Its lowest part spans
        // heights from .12 to .32 and takes in the end of the shaft at .25.
        b.At(Pitch(PI / 2) * Move(0, .52f, 0), () => b.Ring(default, radius: .30f, tubeRadius: .10f, metal, faces: (22, 8)));
        b.Ball(new(0, .92f, 0), radius: new(.09f), Paint.Red, faces: (8, 6));
        b.Box(new(0, -.25f, 0), half: new(.09f, .50f, .08f), metal, bevel: .04f);
        b.Box(new(.17f, -.62f, 0), half: new(.14f, .07f, .07f), metal, bevel: .03f);
        b.Box(new(.14f, -.40f, 0), half: new(.11f, .06f, .07f), metal, bevel: .03f);
    });

    public static void Hourglass(MeshBuilder b, Rgba metal, Rgba sand)
    {
        b.Gloss = .6f;
        // A drum stands on its given position, hence the shift by half its height: the plates
        // reach from -.81 to -.63 and from .63 to .81.
        for (int side = -1; side <= 1; side += 2)
            b.Drum(new(0, .72f * side - .09f, 0), radius: .56f, topRadius: .56f, height: .18f, metal, sides: 20, bevel: .05f);
        b.Gloss = 1;
        b.Lathe(default, top: 0xEAF8FF, bottom: 0xBFE0F8, sides: 20, (.40f, -.64f), (.44f, -.40f), (.10f, 0), (.44f, .40f), (.40f, .64f));
        b.Gloss = .3f;
        // Three posts, about a third of a turn apart. They reach .02 into both plates and, at .50
        // + .05, stay just within the plates' radius of .56.
        for (int i = 0; i < 3; i++)
            b.Drum(new(Cos(i * 2.09f + .5f) * .50f, -.65f, Sin(i * 2.09f + .5f) * .50f), radius: .05f, topRadius: .05f, height: 1.3f, Paint.Wood,
                sides: 8, bevel: .01f);
        b.Gloss = 0;
        // Near the bottom the sand is slightly wider than the glass (.42 against about .40 at
        // height -.62), so it shows on the outside. The heap then narrows faster than the glass
        // and ends in a point below the neck.
        b.Lathe(default, top: sand, bottom: sand.Shade(.85f), sides: 18, (.42f, -.62f), (.452f, -.42f), (.24f, -.20f), (0, -.16f));
    }

    public static void Sprout(MeshBuilder b)
    {
        b.Gloss = .6f;
        // The last two points share a height, which makes the flat rim, from radius .66 in to .50.
        b.Lathe(default, top: 0xF28A5A, bottom: 0xB8503A, sides: 18, (.40f, -.90f), (.58f, -.34f), (.66f, -.32f), (.66f, -.16f), (.50f, -.16f));
        b.Gloss = .1f;
        // The earth's edge lies beneath the rim, at radius .54, and its middle rises to -.12,
        // which buries the foot of the stem.
        b.Lathe(default, top: 0x7A4A2B, bottom: 0x7A4A2B, sides: 16, (.54f, -.20f), (.001f, -.12f));
        b.Gloss = .5f;
        b.Horn(new(0, -.16f, 0), bend: new(.03f, .3f, 0), tip: new(0, .62f, 0), radius: .09f, 0x5FB84A, faces: (8, 5));
        // Two mirrored leaves that leave the stem at .34, arch up and droop to tips at .58.
        for (int side = -1; side <= 1; side += 2)
            b.Horn(new(0, .34f, 0), bend: new(.42f * side, .86f, .08f), tip: new(.92f * side, .58f, .12f), radius: .12f, 0x8AE06A, faces: (9, 7),
                flatness: 2.0f, tipColor: 0xC8F88A);
    }
}
