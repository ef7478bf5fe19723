/*
 * Adds a hero's body up to the collar to a shared MeshBuilder, solid by solid. Add runs the torso,
 * the skirt and, if wanted, the beads, then an arm and a leg for either side. The dress in
 * look.Body chooses the solids, and look.Paint most of the colours. The builder's Joint and Gloss
 * are the shared state: the part methods set both before their first solid, so none relies on what
 * the previous one left. A side of 1 or -1 multiplies x, which mirrors the shape.
 */
using Toybox.Content.Kit;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Parts;

/// <summary>Torso, skirt, arms and legs for each kind of dress.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. The points of a lathe are (radius, height). Gloss and joint
/// hold for all following solids, until they are set again.
/// </remarks>
internal static class BodyParts
{
    /// <summary>
    /// Nothing is restored at the end: after the last leg the joint is the foot of side -1 and the
    /// gloss is .15, so code that adds more solids to this builder has to set its own.
    /// </summary>
    public static void Add(MeshBuilder b, HeroLook look)
    {
        Torso(b, look);
        Skirt(b, look);
        if (look.Beads) Beads(b, look.Paint.Trim);
        for (int side = 1; side >= -1; side -= 2)
        {
            Arm(b, look, side);
            Leg(b, look, side);
        }
    }

    private static void Torso(MeshBuilder b, HeroLook look)
    {
        var (cloth, cloth2, trim, skin) = (look.Paint.Cloth, look.Paint.Cloth2, look.Paint.Trim, look.Paint.Skin);
        b.Joint = Limb.Torso;
        b.Gloss = .1f;
        b.Lathe(default, top: cloth, bottom: cloth.Shade(.84f), depthRatio: .82f, sides: 18, (.02f, .36f), (.22f, .38f), (.245f, .46f),
            (.245f, .58f), (.235f, .70f), (.19f, .80f), (.10f, .87f), (0, .88f));
        switch (look.Body)
        {
            case Body.Bare:
                // The bare chest with a leather strap.
                b.Ball(new(0, .60f, .05f), radius: new(.235f, .22f, .20f), skin, roundness: .95f, shade: .1f);
                // The strap runs from the shoulder at x -.2 down to the other side at x .22. Its
                // bend at z .27 keeps it in front of the chest, whose ball ends at z .05 + .20 =
                // .25.
                b.Horn(new(-.2f, .80f, .1f), bend: new(0, .70f, .27f), tip: new(.22f, .46f, .18f), radius: .06f, Paint.Leather, faces: (7, 5),
                    flatness: .6f, rootExtra: .04f);
                break;
            case Body.Armour:
                b.Gloss = .9f;
                // A breastplate with a star.
                b.Ball(new(0, .64f, .07f), radius: new(.235f, .19f, .18f), Paint.Steel, roundness: .7f, shade: .3f);
                b.Gloss = .8f;
                // The breastplate ends at z .07 + .18 = .25. The star spans z .24 to .28, so its
                // back is sunk in the steel and no gap shows behind it.
                b.Plate(new(0, .66f, .26f), Outline.Star(4, outer: .09f, inner: .045f), halfDepth: .02f, bevel: .01f, trim);
                break;
            case Body.Apron:
                // The bib of the apron with its straps.
                b.Ball(new(0, .60f, .12f), radius: new(.175f, .19f, .125f), cloth2, roundness: .6f, faces: (12, 8), shade: .1f);
                for (int side = -1; side <= 1; side += 2)
                    b.Horn(new(.13f * side, .74f, .18f), bend: new(.15f * side, .82f, .12f), tip: new(.14f * side, .86f, 0), radius: .03f, cloth2,
                        faces: (6, 4));
                break;
            case Body.Robe:
                for (int side = -1; side <= 1; side += 2)
                    // The two sides cross in front.
                    b.Horn(new(.17f * side, .82f, .08f), bend: new(.10f * side, .68f, .24f), tip: new(-.05f * side, .46f, .20f), radius: .055f,
                        cloth2, faces: (7, 5), flatness: .5f, rootExtra: .03f);
                break;
            default:
                // A shirt front with a brooch.
                b.Ball(new(0, .63f, .13f), radius: new(.135f, .15f, .09f), cloth2, roundness: .6f, faces: (12, 8));
                b.Gloss = .6f;
                if (b.HasSmallParts) b.Ball(new(0, .67f, .215f), radius: new(.05f, .06f, .03f), trim, roundness: .9f, faces: (8, 6), shade: 0);
                break;
        }
        // The dresses leave different values behind, such as .8 for armour, and the collar is to
        // be matt for all of them.
        b.Gloss = 0;
        // A collar, except for a robe without a cape.
        if (look.Back != Back.Cape && look.Body == Body.Robe) return;
        // A cape gives the collar its own colour, even over a robe; without a cape the collar has
        // the trim colour. The heights below count from y .80, so the collar spans y .76 to .87
        // and hides the shoulder line of the torso.
        var collar = look.Back == Back.Cape ? look.Paint.Back : trim;
        b.Lathe(new(0, .80f, 0), top: collar, bottom: collar.Shade(.85f), depthRatio: .9f, sides: 16, (.15f, -.04f), (.25f, -.035f), (.27f, .02f),
            (.20f, .07f), (.12f, .07f));
    }

    /// <summary>
    /// A robe falls to y .05, other dresses end at y .25. Both shapes close at radius .235 and
    /// height .48, which lets one belt fit them all; keep these end points equal when a profile
    /// changes.
    /// </summary>
    private static void Skirt(MeshBuilder b, HeroLook look)
    {
        var (cloth, cloth2, trim) = (look.Paint.Cloth, look.Paint.Cloth2, look.Paint.Trim);
        bool isRobe = look.Body == Body.Robe;
        b.Joint = Limb.Skirt;
        if (isRobe)
        {
            b.Lathe(default, top: cloth, bottom: cloth.Shade(.74f), depthRatio: .88f, sides: 20, (.30f, .05f), (.40f, .05f), (.405f, .09f),
                (.34f, .24f), (.27f, .40f), (.235f, .48f));
            b.Lathe(default, top: trim, bottom: trim, depthRatio: .88f, sides: 20, (.38f, .04f), (.415f, .05f), (.405f, .10f), (.385f, .105f));
            b.Ball(new(0, .26f, .235f), radius: new(.085f, .19f, .075f), cloth2, roundness: .6f, faces: (8, 8));
        }
        else
        {
            b.Lathe(default, top: cloth, bottom: cloth.Shade(.78f), depthRatio: .86f, sides: 20, (.16f, .26f), (.33f, .25f), (.335f, .28f),
                (.28f, .38f), (.235f, .48f));
            b.Lathe(default, top: trim, bottom: trim, depthRatio: .86f, sides: 20, (.32f, .245f), (.345f, .25f), (.34f, .285f), (.32f, .29f));
            if (look.Body == Body.Apron)
                b.Ball(new(0, .33f, .16f), radius: new(.24f, .13f, .145f), cloth2, roundness: .6f, faces: (12, 8), shade: .1f);
            if (look.Body == Body.Armour)
                for (int side = -1; side <= 1; side += 2)
                {
                    b.Gloss = .7f;
                    // The box is built at the origin, turned there and then moved to the hip. With
                    // the two factors swapped, the turn would swing it around the hero's origin
                    // instead.
                    b.At(Roll(.25f * side) * Move(.24f * side, .34f, .12f), () => b.Box(default, half: new(.10f, .12f, .05f), Paint.Steel));
                }
        }
        b.Gloss = .1f;
        // Belt and buckle.
        var belt = isRobe ? trim : Paint.Leather;
        // The belt covers heights .42 to .50 and so hides the upper edge of the skirt at .48.
        b.Lathe(default, top: belt, bottom: belt, depthRatio: .84f, sides: 18, (.24f, .42f), (.272f, .43f), (.272f, .49f), (.24f, .50f));
        b.Gloss = .8f;
        b.Ball(new(0, .46f, .225f), radius: new(.065f, .052f, .03f), Paint.Gold, roundness: .4f, faces: (8, 6));
    }

    /// <summary>A string of large beads around the neck.</summary>
    private static void Beads(MeshBuilder b, Rgba color)
    {
        // The skirt came before and left its own joint, but the beads have to move with the chest.
        b.Joint = Limb.Torso;
        b.Gloss = .6f;
        for (int i = 0; i < 9; i++)
        {
            // Bead 4 is the middle one, at a quarter turn, which is straight ahead: (0, .58, .27).
            // The nine beads cover 8 * .46 = 3.68 radians, a little more than half a circle, so
            // the string stays open at the back.
            float turn = MathF.PI / 2 + (i - 4) * .46f;
            // Max stops the sag behind the neck. Bead 0 has a sine of about -.27 and stays at y
            // .80; without Max it would rise to about .86.
            b.Ball(new(MathF.Cos(turn) * .25f, .80f - .22f * MathF.Max(0, MathF.Sin(turn)), MathF.Sin(turn) * .27f), radius: new(.062f), color,
                faces: (8, 5));
        }
    }

    private static void Arm(MeshBuilder b, HeroLook look, int side)
    {
        var (cloth, cloth2, trim, skin) = (look.Paint.Cloth, look.Paint.Cloth2, look.Paint.Trim, look.Paint.Skin);
        b.Joint = Limb.Arm(side);
        b.Gloss = 0;
        // The arm, then what covers it.
        var sleeve = look.Body switch { Body.Bare => skin, Body.Robe or Body.Apron => cloth, _ => cloth2 };
        // The arm ends at (.455, .48), inside the ball of the hand, so the two stay joined
        // although they belong to different joints.
        b.Horn(new(.22f * side, .77f, 0), bend: new(.36f * side, .70f, 0), tip: new(.455f * side, .48f, .035f), radius: .10f, sleeve,
            faces: (9, 5), rootExtra: .05f);
        // Bare arms have no case here and get no cover.
        switch (look.Body)
        {
            case Body.Robe:
                b.At(Roll(.42f * side) * Move(.40f * side, .56f, .03f), () =>
                {
                    b.Lathe(default, top: cloth, bottom: cloth.Shade(.85f), sides: 14, (.10f, -.13f), (.185f, -.12f), (.17f, -.02f), (.10f, .16f));
                    b.Lathe(default, top: trim, bottom: trim, sides: 14, (.17f, -.135f), (.197f, -.125f), (.188f, -.085f));
                });
                break;
            case Body.Armour:
                b.Gloss = .9f;
                b.Ball(new(.31f * side, .80f, 0), radius: new(.19f, .15f, .18f), Paint.Steel, roundness: .8f, faces: (14, 9), shade: .3f);
                b.Gloss = .6f;
                b.Ring(new(.32f * side, .73f, 0), radius: .175f, tubeRadius: .028f, trim, faces: (14, 5));
                break;
            // Both dresses get a puffed shoulder in the main cloth. On a tunic it stands out from
            // the sleeve in the second cloth; on an apron the sleeve has the same colour.
            case Body.Tunic or Body.Apron:
                b.Gloss = .3f;
                b.Ball(new(.29f * side, .775f, 0), radius: new(.145f, .115f, .14f), cloth, roundness: .9f, faces: (12, 8), shade: .3f);
                if (b.HasSmallParts)
                    b.Lathe(new(.29f * side, .70f, 0), top: trim, bottom: trim, sides: 12, (.13f, 0), (.15f, .01f), (.148f, .035f), (.12f, .04f));
                break;
        }
        // From here on the solids follow the hand, so the cuff turns with it and not with the arm.
        b.Joint = Limb.Hand(side);
        b.Gloss = .1f;
        // The wide sleeves of a robe hide the cuffs.
        if (look.Body != Body.Robe)
        {
            var cuff = look.Body == Body.Armour ? Paint.Steel : Paint.Leather;
            b.At(Roll(.35f * side) * Move(.405f * side, .535f, .025f), () =>
                b.Lathe(default, top: cuff, bottom: cuff.Shade(.85f), sides: 12, (.07f, -.05f), (.098f, -.04f), (.115f, .04f), (.09f, .05f)));
        }
        b.Ball(new(.43f * side, .455f, .04f), radius: new(.095f, .09f, .095f), skin, roundness: .95f, faces: (10, 7));
    }

    /// <summary>
    /// Under a robe the leg itself is left out, since the skirt hides it, and the method returns
    /// after the shoe.
    /// </summary>
    private static void Leg(MeshBuilder b, HeroLook look, int side)
    {
        var leather = Paint.Leather;
        b.Joint = Limb.Leg(side);
        b.Gloss = 0;
        bool isRobe = look.Body == Body.Robe;
        if (!isRobe)
            b.Lathe(new(.125f * side, 0, 0), top: look.Paint.Cloth2.Shade(.8f), bottom: look.Paint.Cloth2.Shade(.7f), sides: 10, (.095f, .10f),
                (.105f, .2f), (.115f, .36f));
        b.Joint = Limb.Foot(side);
        b.Gloss = .15f;
        if (isRobe)
        {
            // Only the tip of the shoe shows below the hem.
            b.Ball(new(.14f * side, .055f, .27f), radius: new(.10f, .06f, .14f), leather, roundness: .85f, faces: (10, 6), shade: .3f);
            return;
        }
        b.Lathe(new(.13f * side, 0, 0), top: leather.Shade(1.15f), bottom: leather, sides: 12, (.11f, .05f), (.122f, .12f), (.128f, .19f),
            (.145f, .20f), (.145f, .235f), (.11f, .24f));
        // Bare heroes keep the leather shaft around the shin, but the foot below it is in a darker
        // skin colour.
        b.Ball(new(.135f * side, .075f, .06f), radius: new(.125f, .085f, .18f), look.Body == Body.Bare ? look.Paint.Skin.Shade(.9f) : leather,
            roundness: .85f, faces: (12, 8), shade: .3f);
    }
}
