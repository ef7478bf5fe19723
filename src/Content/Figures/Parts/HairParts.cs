/*
 * Builds a hero's hair in head coordinates that already include the height of the body. Add lays
 * down a cap of hair, then locks on the forehead through Fringe, then the solids of one style,
 * leaving out what the hat would cover. The style methods expect the hair joint and a gloss of .25
 * from Add. Where they raise the gloss for an ornament, they lower it again before the next hair.
 */
using Toybox.Content.Kit;
using static System.MathF;

namespace Toybox.Content.Figures.Parts;

/// <summary>The hairstyles of heroes: a cap of hair with thick locks.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. Gloss and joint hold for all following solids, until they are
/// set again.
/// </remarks>
internal static class HairParts
{
    /// <summary>
    /// The first four spikes hang forward over the forehead, the next three rise from the top, four
    /// stand out at the sides and the last points straight back. Because of the first four, Fringe
    /// adds no locks to spiky hair without a hat.
    /// </summary>
    private static readonly (Vector3 Root, Vector3 Tip, float Radius)[] Spikes =
    [
        (new(-.28f, 1.6f, .18f), new(-.36f, 1.40f, .46f), .15f), (new(-.08f, 1.66f, .24f), new(-.10f, 1.42f, .52f), .16f),
        (new(.14f, 1.66f, .22f), new(.20f, 1.43f, .50f), .15f), (new(.32f, 1.56f, .12f), new(.45f, 1.36f, .36f), .14f),
        (new(0, 1.68f, 0), new(.12f, 2.02f, -.06f), .20f), (new(-.22f, 1.62f, -.05f), new(-.40f, 1.92f, -.10f), .18f),
        (new(.25f, 1.60f, -.08f), new(.50f, 1.82f, -.16f), .18f), (new(-.38f, 1.42f, -.10f), new(-.68f, 1.56f, -.22f), .17f),
        (new(.40f, 1.38f, -.14f), new(.70f, 1.42f, -.26f), .17f), (new(-.36f, 1.2f, -.2f), new(-.60f, 1.10f, -.36f), .16f),
        (new(.36f, 1.2f, -.2f), new(.60f, 1.06f, -.36f), .16f), (new(0, 1.45f, -.36f), new(0, 1.50f, -.78f), .20f),
    ];

    /// <summary>
    /// Joint and gloss are set even for a bald hero, who gets no solids. After a style the gloss is
    /// .25 again and the joint is still the hair.
    /// </summary>
    public static void Add(MeshBuilder b, HeroLook look)
    {
        var (hair, trim) = (look.Paint.Hair, look.Paint.Trim);
        b.Joint = Limb.Hair;
        b.Gloss = .25f;
        if (look.Hair == Hair.Bald) return;
        // A fur cap hides the cap of hair, and a closed helmet the locks on the forehead too. What hangs out below stays visible.
        if (look.Hat is not (Hat.Helmet or Hat.Beak or Hat.Fur))
            b.Ball(new(0, 1.36f, -.07f), radius: new(.505f, .42f, .465f), hair, roundness: .95f, faces: (20, 12), shade: .25f);
        if (look.Hat is not (Hat.Helmet or Hat.Beak)) Fringe(b, look);
        switch (look.Hair)
        {
            // With a hat on, the guard fails and no other case matches, so spiky hair is just the
            // cap and plain locks, as far as the hat allows them. Short hair has no case either:
            // the cap and the fringe are the whole style.
            case Hair.Spiky when look.Hat == Hat.None: Spiky(b, hair); break;
            case Hair.Long: Long(b, hair); break;
            case Hair.Topknot: Topknot(b, hair, trim, look.Hat); break;
            case Hair.TwinBuns: TwinBuns(b, hair, trim); break;
            case Hair.Ponytail: Ponytail(b, hair, trim); break;
            case Hair.Flame: Flame(b, hair, trim); break;
            case Hair.Loose: Loose(b, hair); break;
            case Hair.LoopBuns: LoopBuns(b, hair, trim); break;
        }
        // Twin buns end with the dull .1 of their ribbons, so the value is set back here for
        // whatever follows.
        b.Gloss = .25f;
    }

    private static void Fringe(MeshBuilder b, HeroLook look)
    {
        // The number of locks on the forehead, their length relative to the usual one, and their radius.
        var (locks, length, radius) = look.Hair switch
        {
            // Under a hat, the spikes are replaced by plain locks.
            Hair.Spiky when look.Hat != Hat.None => (4, 1, .12f),
            Hair.Long => (5, 1, .12f),
            Hair.Topknot => (4, .8f, .12f),
            Hair.TwinBuns => (5, .9f, .12f),
            Hair.Ponytail => (4, 1, .12f),
            Hair.Short => (3, .7f, .16f),
            Hair.Loose => (3, .8f, .13f),
            Hair.LoopBuns => (5, .85f, .12f),
            _ => (0, 0, 0),
        };
        for (int i = 0; i < locks; i++)
        {
            // Spreads the locks evenly from x -.28 to .28: five locks stand at -.28, -.14, 0, .14
            // and .28. The division needs at least two locks; a count of 0 is harmless because the
            // loop then doesn't run, but 1 would divide zero by zero.
            float x = -.28f + .56f * i / (locks - 1);
            // The outer locks hang lower, to frame the face. At length 1 the tip in the middle is
            // at y 1.39, and the one at x .28 at about 1.33.
            b.Horn(new(x * .8f, 1.57f, .20f), bend: new(x, 1.55f, .47f), tip: new(x * 1.2f, 1.60f - .21f * length - Abs(x) * .2f, .45f), radius,
                look.Paint.Hair);
        }
    }

    private static void Spiky(MeshBuilder b, Rgba hair)
    {
        // The bend is the midpoint of the spike, pushed .09 away from the point (0, 1.25, 0)
        // inside the head, so spikes curve outwards. The last one has its midpoint at (0, 1.475,
        // -.57) and bends at about (0, 1.52, -.65). A root at that inner point would have no
        // direction.
        foreach (var (root, tip, radius) in Spikes)
            b.Horn(root, bend: (root + tip) / 2 + Vector3.Normalize(root - new Vector3(0, 1.25f, 0)) * .09f, tip, radius, hair);
    }

    private static void Long(MeshBuilder b, Rgba hair)
    {
        for (int side = -1; side <= 1; side += 2)
        {
            b.Horn(new(.33f * side, 1.62f, .05f), bend: new(.64f * side, 1.34f, .16f), tip: new(.45f * side, .74f, .17f), radius: .12f, hair,
                faces: (9, 7));
            b.Horn(new(.24f * side, 1.56f, -.2f), bend: new(.70f * side, 1.16f, -.30f), tip: new(.36f * side, .50f, -.34f), radius: .20f, hair,
                faces: (9, 7));
        }
        // One thick lock fills the middle of the back, between the two thinner ones at the sides.
        b.Horn(new(0, 1.4f, -.3f), bend: new(0, 1.0f, -.52f), tip: new(0, .46f, -.42f), radius: .30f, hair, faces: (10, 7));
    }

    private static void Topknot(MeshBuilder b, Rgba hair, Rgba trim, Hat hat)
    {
        // The knot needs a hat that leaves the top of the head free. Under other hats the knot,
        // its ring and the pin are left out, and the side locks below remain.
        if (hat is Hat.None or Hat.Crown or Hat.Headband or Hat.Lotus)
        {
            b.Ball(new(0, 1.86f, -.10f), radius: new(.19f, .17f, .19f), hair, faces: (12, 8), shade: .3f);
            b.Gloss = .8f;
            b.Ring(new(0, 1.74f, -.09f), radius: .12f, tubeRadius: .045f, trim, faces: (14, 6));
            // The pin passes through the centre of the knot. It reaches from x -.34 to .36 while
            // the knot has a radius of .19, so both ends stick out.
            b.Horn(new(-.34f, 1.86f, -.1f), bend: new(0, 1.87f, -.1f), tip: new(.36f, 1.89f, -.1f), radius: .026f, trim, faces: (6, 3));
            b.Gloss = .25f;
        }
        for (int side = -1; side <= 1; side += 2)
            b.Horn(new(.42f * side, 1.45f, .05f), bend: new(.55f * side, 1.2f, .12f), tip: new(.46f * side, .92f, .14f), radius: .09f, hair);
    }

    private static void TwinBuns(MeshBuilder b, Rgba hair, Rgba trim)
    {
        for (int side = -1; side <= 1; side += 2)
        {
            // Set in each pass, because the ribbon of the first side leaves the gloss at .1.
            b.Gloss = .25f;
            b.Ball(new(.40f * side, 1.72f, -.08f), radius: new(.19f, .19f, .18f), hair, faces: (12, 8), shade: .3f);
            b.Gloss = .1f;
            b.Ring(new(.34f * side, 1.63f, -.07f), radius: .11f, tubeRadius: .04f, trim, faces: (12, 5));
            b.Tube(trim, sides: 5, flatness: .4f, (new(.42f * side, 1.6f, .02f), .03f), (new(.58f * side, 1.38f, .05f), .045f),
                (new(.56f * side, 1.12f, .08f), .05f));
        }
    }

    private static void Ponytail(MeshBuilder b, Rgba hair, Rgba trim)
    {
        b.Horn(new(0, 1.70f, -.25f), bend: new(.10f, 2.05f, -.75f), tip: new(.18f, 1.1f, -.85f), radius: .19f, hair, faces: (9, 8));
        b.Ring(new(0, 1.70f, -.32f), radius: .13f, tubeRadius: .05f, trim, faces: (12, 5));
        for (int side = -1; side <= 1; side += 2)
            b.Horn(new(.42f * side, 1.42f, .05f), bend: new(.53f * side, 1.2f, .16f), tip: new(.45f * side, 1.0f, .18f), radius: .085f, hair);
    }

    private static void Flame(MeshBuilder b, Rgba hair, Rgba trim)
    {
        for (int i = 0; i < 9; i++)
        {
            float turn = i / 9f * 2 * PI;
            var root = new Vector3(Cos(turn) * .30f, 1.55f, Sin(turn) * .28f - .05f);
            // The tip is turned half a radian further than the root, which makes the ring of
            // flames swirl. Tips alternate between y 2.0 and 2.13; as nine is odd, the last and
            // the first flame are both low.
            b.Horn(root, bend: root + new Vector3(Cos(turn) * .22f, .25f, Sin(turn) * .18f), tip: new(Cos(turn + .5f) * .22f,
                2.0f + .13f * (i % 2), Sin(turn + .5f) * .2f - .08f), radius: .17f, hair, faces: (7, 5), tipColor: trim);
        }
        b.Horn(new(0, 1.7f, -.05f), bend: new(.05f, 2.1f, -.05f), tip: new(-.05f, 2.38f, -.1f), radius: .22f, hair, tipColor: trim);
    }

    private static void Loose(MeshBuilder b, Rgba hair)
    {
        for (int side = -1; side <= 1; side += 2)
        {
            // Not quite the same on both sides, as if it had never been combed.
            b.Horn(new(.36f * side, 1.60f, .04f), bend: new(.70f * side, 1.30f, .04f), tip: new((side > 0 ? .66f : .52f) * side, .78f, .10f),
                radius: .13f, hair, faces: (9, 7));
            b.Horn(new(.26f * side, 1.54f, -.22f), bend: new(.74f * side, 1.18f, -.42f), tip: new(.62f * side, .62f, -.62f), radius: .20f, hair,
                faces: (9, 7));
        }
        b.Horn(new(0, 1.5f, -.3f), bend: new(.05f, 1.1f, -.72f), tip: new(.12f, .56f, -.80f), radius: .28f, hair, faces: (10, 7));
    }

    private static void LoopBuns(MeshBuilder b, Rgba hair, Rgba trim)
    {
        for (int side = -1; side <= 1; side += 2)
        {
            var loop = new (Vector3, float)[9];
            for (int i = 0; i < 9; i++)
            {
                // Starts at the lowest point of the loop and covers 96 percent of the circle in
                // eight steps. The ends stay about .04 apart, less than the tube's radius of .075,
                // so the thickness of the tube closes the loop.
                float turn = -PI / 2 + i / 8f * 2 * PI * .96f;
                // The factor .8 makes the loop narrower than high: .16 to each side of its centre,
                // but .24 up and down.
                loop[i] = (new((.24f + .20f * Cos(turn) * .8f) * side, 1.98f + .24f * Sin(turn), -.10f), .075f);
            }
            b.Tube(hair, sides: 8, loop);
            b.Gloss = .8f;
            // The ball sits in front of the spot where the ends of the loop meet.
            b.Ball(new(.20f * side, 1.74f, .02f), radius: new(.06f), trim, faces: (8, 6));
            b.Gloss = .25f;
            b.Horn(new(.42f * side, 1.42f, .05f), bend: new(.55f * side, 1.16f, .14f), tip: new(.46f * side, .80f, .16f), radius: .09f, hair);
        }
    }
}
