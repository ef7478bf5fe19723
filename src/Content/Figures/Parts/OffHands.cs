/*
 * Builds the item in a hero's left hand out of simple solids that it appends to a MeshBuilder. Add
 * picks one builder method by kind, and turns some items with b.At, so that each method can model
 * its solid in the simplest position, for example a shield lying flat. PlaceInHand gives the
 * separate matrix from item to hero space; Add does not apply it. The solids share the builder's
 * state: each method sets a gloss before its first solid, since the previous one may have left a
 * glowing value. No joint is set here, so the one that the caller has set applies.
 */
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Parts;

/// <summary>Items in the left hand of heroes.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. The points of a lathe are (radius, height). A gloss holds for
/// all following solids, until the next one is set. From a gloss of 2 on, parts glow.
/// </remarks>
internal static class OffHands
{
    /// <summary>The position of an item, including that of the hand: shields and the like in front of the arm, all others in the hand.</summary>
    public static Matrix4x4 PlaceInHand(OffHand kind) =>
        kind is OffHand.RoundShield or OffHand.TallShield or OffHand.Pan or OffHand.HotBlade or OffHand.GearShield
            ? Yaw(.25f) * Move(.47f, .53f, .17f)
            : Move(.46f, .50f, .14f);

    /// <summary>
    /// Kinds without a case add nothing. In a product of matrices the left one acts first, so the
    /// book is pitched and then yawed. Only some items take the hero's colours; the others use
    /// fixed ones.
    /// </summary>
    public static void Add(MeshBuilder b, OffHand kind, HeroPaint paint)
    {
        var (cloth, trim) = (paint.Cloth, paint.Trim);
        switch (kind)
        {
            // A lathe turns about the y axis, so the disc is modelled lying flat. A quarter turn
            // of pitch stands it up; the pan and the hoop need the same.
            case OffHand.RoundShield: b.At(Pitch(PI / 2), () => RoundShield(b, cloth)); break;
            case OffHand.TallShield: TallShield(b, cloth, trim); break;
            case OffHand.Book: b.At(Pitch(-.5f) * Yaw(-.2f), () => Book(b, cloth, trim)); break;
            case OffHand.Scroll: b.At(Roll(.3f) * Pitch(.2f), () => Scroll(b, trim)); break;
            case OffHand.Gourd: Gourd(b); break;
            case OffHand.Pagoda: Pagoda(b, trim); break;
            case OffHand.Pan: b.At(Pitch(PI / 2), () => Pan(b)); break;
            case OffHand.HotBlade: HotBlade(b); break;
            case OffHand.GearShield: GearShield(b); break;
            case OffHand.Hoop: b.At(Pitch(PI / 2 - .2f) * Yaw(.4f), () => Hoop(b)); break;
            // Shares its model with the puppet of the right hand, so a change of shape there shows
            // in both hands. The colours are fixed here to tell the two apart, and do not come
            // from the paint.
            case OffHand.Puppet: b.At(Pitch(.2f) * Roll(-.35f), () => Weapons.Puppet(b, cloth: 0x4A8AE0, trim: 0xF28AA0)); break;
        }
    }

    /// <summary>
    /// Modelled lying flat, with y as the later depth. The depth ratio of 1.12 must be the same for
    /// rim and cloth, or the two ovals would no longer fit each other.
    /// </summary>
    private static void RoundShield(MeshBuilder b, Rgba cloth)
    {
        b.Gloss = .8f;
        b.Lathe(default, top: Paint.Gold, bottom: Paint.Gold.Shade(.8f), depthRatio: 1.12f, sides: 22, (.02f, -.03f), (.27f, -.03f), (.285f, 0),
            (.27f, .035f), (.235f, .04f));
        b.Gloss = .3f;
        // The cloth starts at radius .24 and height .03, just under the inner lip of the rim at
        // (.235, .04), so that no gap shows between them. From there it rises to a dome of height
        // .09.
        b.Lathe(default, top: cloth.Shade(1.12f), bottom: cloth, depthRatio: 1.12f, sides: 20, (.24f, .03f), (.20f, .055f), (.11f, .08f), (0, .09f));
        b.Gloss = .9f;
        // The boss reaches .085 + .05 = .135 high, thus .045 above the top of the dome.
        b.Ball(new(0, .085f, 0), radius: new(.075f, .05f, .075f), Paint.Gold, faces: (8, 6));
    }

    /// <summary>
    /// Three plates stacked towards the viewer. Each outline lists x, y pairs counterclockwise from
    /// the lowest point, as seen from the front.
    /// </summary>
    private static void TallShield(MeshBuilder b, Rgba cloth, Rgba trim)
    {
        b.Gloss = .8f;
        b.Plate(new(0, .02f, 0), Outline.FromXY(0, -.52f, .22f, -.34f, .31f, 0, .31f, .36f, .16f, .42f, 0, .47f, -.16f, .42f, -.31f, .36f, -.31f,
            0, -.22f, -.34f), halfDepth: .035f, bevel: .03f, Paint.Gold, edgeColor: Paint.Gold.Shade(.8f));
        b.Gloss = .4f;
        // The cloth is narrower than the gold, .245 against .31 at the side, which leaves a golden
        // border. Its centre lies .035 further forward, at the half depth of the gold plate, so
        // that it stands out from it.
        b.Plate(new(0, .02f, .035f), Outline.FromXY(0, -.43f, .16f, -.29f, .245f, 0, .245f, .30f, 0, .38f, -.245f, .30f, -.245f, 0, -.16f, -.29f),
            halfDepth: .035f, bevel: .03f, cloth, dome: .03f);
        b.Gloss = .9f;
        // The back of the star lies at .10 - .025 = .075, close to the cloth's front at .035 +
        // .035 = .07 before its dome, so that the domed middle closes the gap.
        b.Plate(new(0, .06f, .10f), Outline.Star(4, outer: .16f, inner: .06f), halfDepth: .025f, bevel: .02f, trim);
    }

    /// <summary>
    /// Modelled lying flat, its thickness along y; Add tilts it afterwards.
    /// </summary>
    private static void Book(MeshBuilder b, Rgba cloth, Rgba trim)
    {
        b.Gloss = .1f;
        b.Box(default, half: new(.17f, .035f, .21f), cloth, bevel: .02f);
        // The pages reach from 0 to .06, above the cover's top at .035, and are smaller than the
        // cover on all sides, so that its edge frames them.
        b.Box(new(0, .03f, 0), half: new(.155f, .03f, .19f), Paint.Ivory, bevel: .015f);
        b.Gloss = .7f;
        // Sunk by .01 into the pages: it spans .052 to .072 and stands .012 above them.
        b.Box(new(0, .062f, 0), half: new(.05f, .01f, .05f), trim);
    }

    private static void Scroll(MeshBuilder b, Rgba trim)
    {
        b.Gloss = .1f;
        b.Tube(Paint.Ivory, sides: 10, (new(-.22f, 0, 0), .065f), (new(.22f, 0, 0), .065f));
        b.Gloss = .7f;
        for (int side = -1; side <= 1; side += 2)
        {
            // The cap reaches from .20 to .26 and is wider than the paper, .075 against .065, so
            // it hides the end of the tube at .22. The golden knob starts at .24, inside the cap.
            b.Ball(new(.23f * side, 0, 0), radius: new(.03f, .075f, .075f), trim, faces: (8, 6));
            b.Ball(new(.28f * side, 0, 0), radius: new(.04f), Paint.Gold, faces: (6, 5));
        }
    }

    /// <summary>
    /// The two balls overlap between y = .10 and .13. The ring sits in this waist at .11, where the
    /// lower ball is about .069 wide, so its radius of .07 hugs the seam.
    /// </summary>
    private static void Gourd(MeshBuilder b)
    {
        b.Gloss = .3f;
        b.Ball(new(0, .02f, .05f), radius: new(.12f, .11f, .12f), 0xC9793E, faces: (10, 8), shade: .3f);
        b.Ball(new(0, .17f, .05f), radius: new(.075f, .07f, .075f), 0xC9793E, faces: (8, 6));
        b.Ring(new(0, .11f, .05f), radius: .07f, tubeRadius: .022f, Paint.Red, faces: (12, 5));
        b.Drum(new(0, .22f, .05f), radius: .03f, topRadius: .03f, height: .05f, Paint.Leather, sides: 8, bevel: .01f);
    }

    /// <summary>
    /// A drum stands on its position instead of being centred there: the base starts at -.04, is
    /// .06 high and ends at .02, just where the first storey begins.
    /// </summary>
    private static void Pagoda(MeshBuilder b, Rgba trim)
    {
        b.Gloss = .8f;
        b.Drum(new(0, -.04f, .05f), radius: .15f, topRadius: .15f, height: .06f, Paint.Gold, sides: 8, bevel: .015f);
        for (int i = 0; i < 3; i++)
        {
            // The storeys shrink as they rise: the radii are .11, .085 and .06, the floors .02,
            // .17 and .32.
            float radius = .11f - .025f * i, y = .02f + i * .15f;
            b.Gloss = .4f;
            b.Drum(new(0, y, .05f), radius, topRadius: radius * .92f, height: .10f, trim, sides: 8, bevel: .01f);
            b.Gloss = .8f;
            // The roof's eaves jut out .06 beyond the wall. Its top lies at y + .16, .01 above the
            // next floor at y + .15, so that the storeys join without a gap. Keep this in mind
            // when changing the step of .15.
            b.Lathe(new(0, y + .09f, .05f), top: Paint.Gold, bottom: Paint.Gold.Shade(.75f), sides: 8, (radius + .03f, -.01f), (radius + .06f, 0),
                (radius * .6f, .07f));
        }
        b.Ball(new(0, .52f, .05f), radius: new(.035f, .055f, .035f), Paint.Gold, faces: (7, 5));
    }

    /// <summary>
    /// Modelled lying flat with the handle along z. The first lathe is the outside up to the rim,
    /// the second the inside.
    /// </summary>
    private static void Pan(MeshBuilder b)
    {
        b.Gloss = .7f;
        b.Lathe(default, top: 0x5A6280, bottom: 0x3E4660, sides: 20, (.0f, -.06f), (.20f, -.05f), (.29f, .02f), (.30f, .05f), (.27f, .05f));
        // Starts at (.27, .05), the very point where the outside ends, so that the rim closes. The
        // points now run inwards and down, going on in the same direction round the profile.
        b.Lathe(default, top: 0x6E789A, bottom: 0x55607E, sides: 18, (.27f, .05f), (.20f, .02f), (.001f, .01f));
        b.Gloss = .1f;
        // The handle starts at z = .28, within the rim's radius of .30, so that it is joined to
        // the pan.
        b.Tube(Paint.Wood, sides: 7, (new(0, .03f, .28f), .035f), (new(0, .04f, .58f), .045f));
        b.Gloss = .4f;
        // A fried egg.
        b.Ball(new(.03f, .03f, -.02f), radius: new(.13f, .03f, .12f), Paint.White, faces: (10, 5), shade: 0);
        b.Ball(new(.03f, .05f, -.02f), radius: new(.055f, .04f, .055f), 0xFFC23C, faces: (8, 5), shade: 0);
    }

    /// <summary>A sword fresh from the forge, as broad as a shield.</summary>
    private static void HotBlade(MeshBuilder b)
    {
        // Above 2, so the blade glows. The gloss has to drop again before the guard, or the guard
        // and grip would glow too.
        b.Gloss = 2.05f;
        // The tip points down: the blade reaches from .10 - .62 = -.52 up to .44, where the guard,
        // starting at .43, covers its end.
        b.Plate(new(0, .10f, 0), Outline.FromXY(0, -.62f, .17f, -.44f, .20f, .34f, -.20f, .34f, -.17f, -.44f), halfDepth: .04f, bevel: .03f,
            0xFFB04A, edgeColor: 0xF2602C);
        b.Gloss = .8f;
        b.Box(new(0, .48f, 0), half: new(.29f, .05f, .07f), 0x6E7EA8, bevel: .02f);
        b.Gloss = .1f;
        b.Box(new(0, .62f, 0), half: new(.045f, .12f, .045f), Paint.Leather, bevel: .015f);
        b.Ball(new(0, .76f, 0), radius: new(.065f), Paint.Gold, faces: (8, 6));
    }

    /// <summary>
    /// The layers rise towards the viewer, their fronts at .045, .08 and .11, so that wood, gear
    /// and hub each stay visible.
    /// </summary>
    private static void GearShield(MeshBuilder b)
    {
        b.Gloss = .2f;
        b.Plate(default, Outline.Cushion(corners: 20, half: .36f), halfDepth: .045f, bevel: .03f, 0xD9954E, edgeColor: 0x8E5A2E);
        b.Gloss = .8f;
        b.Plate(new(0, 0, .04f), Outline.Gear(teeth: 8, outer: .27f, inner: .20f), halfDepth: .04f, bevel: .015f, Paint.Gold,
            edgeColor: Paint.Gold.Shade(.7f));
        b.Plate(new(0, 0, .07f), Outline.Oval(corners: 12, .09f, .09f), halfDepth: .04f, bevel: .02f, 0x4FD0B0);
        // A rivet in each corner.
        for (int i = 0; i < 4; i++) b.Ball(new((i & 1) * .52f - .26f, (i >> 1) * .52f - .26f, .05f), radius: new(.035f), Paint.Steel, faces: (7, 5));
    }

    /// <summary>
    /// The ring lies in the plane of x and z, and so do the beads: i = 0 to 3 puts them at (.25,
    /// 0), (0, .25), (-.25, 0) and (0, -.25), on the middle of the tube. Add stands the hoop up.
    /// </summary>
    private static void Hoop(MeshBuilder b)
    {
        b.Gloss = 1;
        b.Ring(default, radius: .25f, tubeRadius: .045f, Paint.Gold, faces: (26, 7));
        b.Gloss = .5f;
        for (int i = 0; i < 4; i++) b.Ball(new(Cos(i * PI / 2) * .25f, 0, Sin(i * PI / 2) * .25f), radius: new(.065f), Paint.Red, faces: (8, 6));
    }
}
