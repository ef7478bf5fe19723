/*
 * Adds the one piece of headgear that look.Hat names. Add sets the joint of the hair, so that hat
 * and hair move together, clears the gloss and calls the method for that hat. Some hats are built
 * around the origin and placed by Add with a transform; the others use the height of the head
 * directly, about y 1.4 to 1.8. The methods change the gloss as they go and don't restore it, so
 * the order of their solids matters. Band is shared by several hats and takes the gloss that its
 * caller has set.
 */
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Parts;

/// <summary>Hats, helmets, crowns and other things on the head of a hero.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. The points of a lathe are (radius, height). Gloss and joint
/// hold for all following solids, until they are set again. Solids without ink have no dark outline.
/// </remarks>
internal static class HatParts
{
    /// <summary>
    /// A value without a case, such as Hat.None, adds no solids, though joint and gloss are still
    /// set. A new hat needs its case here, and perhaps one in HairParts if it hides hair.
    /// </summary>
    public static void Add(MeshBuilder b, HeroLook look)
    {
        b.Joint = Limb.Hair;
        b.Gloss = 0;
        var paint = look.Paint;
        switch (look.Hat)
        {
            // The hat is tilted around its own origin at the brim and then lifted to the head, so
            // a change of the tilt doesn't shift it.
            case Hat.Wizard: b.At(Pitch(-.14f) * Move(0, 1.54f, -.02f), () => Wizard(b, paint.Cloth, paint.Trim)); break;
            case Hat.Helmet: Helmet(b, paint); break;
            case Hat.Straw: b.At(Pitch(-.10f) * Move(0, 1.50f, 0), () => Straw(b)); break;
            case Hat.Official: Official(b, paint); break;
            case Hat.Crown: b.At(Move(0, 1.70f, -.02f), () => Crown(b, paint.Trim)); break;
            case Hat.Headband: Headband(b, paint.Trim); break;
            case Hat.Flowers: Flowers(b, paint.Trim); break;
            case Hat.Plumes: Plumes(b, paint); break;
            case Hat.Lotus: Lotus(b, paint.Trim); break;
            case Hat.Kerchief: Kerchief(b, paint); break;
            case Hat.PhoenixCrown: PhoenixCrown(b, paint); break;
            case Hat.Mushroom: Mushroom(b, paint); break;
            case Hat.Beak: Beak(b, paint); break;
            case Hat.Bones: Bones(b); break;
            case Hat.Fur: Fur(b, paint); break;
            case Hat.Merchant: Merchant(b, paint); break;
            case Hat.MonkeyBand: MonkeyBand(b, paint.Trim); break;
        }
    }

    /// <summary>A thin band around the head.</summary>
    private static void Band(MeshBuilder b, Rgba color, float y = 1.52f) =>
        b.Lathe(new(0, y, -.02f), top: color, bottom: color.Shade(.85f), depthRatio: .95f, sides: 20, (.495f, -.03f), (.52f, -.02f), (.515f, .025f));

    /// <summary>A pointed hat: the brim, a band with a star, and the bent tip with a golden ball.</summary>
    private static void Wizard(MeshBuilder b, Rgba cloth, Rgba trim)
    {
        b.Lathe(default, top: cloth, bottom: cloth.Shade(.8f), sides: 24, (.30f, -.05f), (.72f, -.04f), (.78f, -.005f), (.72f, .03f), (.48f, .07f),
            (.46f, .10f));
        // The band spans heights .07 to .19. It covers both the inner edge of the brim at .10 and
        // the start of the cone at .15, so neither join shows.
        b.Lathe(default, top: trim, bottom: trim, sides: 20, (.475f, .07f), (.475f, .17f), (.43f, .19f));
        b.Lathe(default, top: cloth.Shade(1.1f), bottom: cloth, sides: 18, (.45f, .15f), (.38f, .30f), (.28f, .48f), (.22f, .58f));
        // The bent tip starts at height .52, inside the cone, which goes on to .58. The overlap
        // hides the change from one solid to the other.
        b.Horn(new(0, .52f, 0), bend: new(.02f, .86f, -.04f), tip: new(.34f, .92f, -.16f), radius: .235f, cloth.Shade(1.05f), faces: (12, 7));
        b.Ball(new(.35f, .92f, -.16f), radius: new(.07f), Paint.Gold, faces: (10, 6));
        // Raised just for the star; the cloth, the band and the ball before it are matt.
        b.Gloss = .6f;
        b.Plate(new(0, .13f, .475f), Outline.Star(5, outer: .12f, inner: .055f), halfDepth: .025f, bevel: .012f, Paint.Gold);
    }

    /// <summary>A steel helmet with a golden rim, a gem and a plume.</summary>
    private static void Helmet(MeshBuilder b, HeroPaint paint)
    {
        b.Gloss = .9f;
        // Heights count from y 1.36: the rim is at 1.20 and the top, closed with radius 0, at
        // 1.81.
        b.Lathe(new(0, 1.36f, -.01f), top: Paint.Steel, bottom: Paint.Steel.Shade(.74f), depthRatio: .96f, sides: 24, (.50f, -.16f),
            (.535f, -.12f), (.535f, -.04f), (.515f, .08f), (.46f, .22f), (.34f, .35f), (.18f, .425f), (0, .45f));
        b.Gloss = .5f;
        // The golden rim is wider than the steel, .555 against .535, so it lies on top of it and
        // the two surfaces don't coincide.
        b.Lathe(new(0, 1.36f, -.01f), top: Paint.Gold, bottom: Paint.Gold.Shade(.8f), depthRatio: .96f, sides: 24, (.53f, .02f), (.555f, .035f),
            (.55f, .11f), (.515f, .125f));
        b.Ball(new(0, 1.47f, .49f), radius: new(.07f, .13f, .05f), paint.Trim, roundness: .8f, faces: (8, 6));
        b.Gloss = 0;
        // The plume starts at y 1.78, just under the top of the dome, rises and then falls behind
        // the head to z -.66. The gloss was cleared before, so it is matt against the steel.
        b.Horn(new(0, 1.78f, .12f), bend: new(0, 2.18f, -.02f), tip: new(0, 1.78f, -.66f), radius: .17f, paint.Back, faces: (9, 8));
    }

    /// <summary>A wide straw hat.</summary>
    private static void Straw(MeshBuilder b)
    {
        b.Lathe(default, top: 0xF2D58A, bottom: 0xD9AE5A, sides: 22, (.70f, -.02f), (.80f, -.01f), (.78f, .03f), (.45f, .26f), (.12f, .46f),
            (0, .50f));
        // The ribbon starts a little inside the straw, whose radius at this height is about .63,
        // and then stands out by almost .03. Its radii follow the slope of the hat and have to
        // change with it.
        b.Lathe(default, top: 0xC08A3E, bottom: 0xC08A3E, sides: 20, (.62f, .135f), (.60f, .175f), (.54f, .215f));
        b.Gloss = .2f;
        b.Ball(new(0, .50f, 0), radius: new(.06f), 0xC9503C, faces: (8, 6));
    }

    /// <summary>The black cap of an official, with a wing on each side.</summary>
    private static void Official(MeshBuilder b, HeroPaint paint)
    {
        // The parts of the cap are darker shades of the dress's own cloth, from .6 to .8, so its
        // colour follows the hero's paint.
        var cloth = paint.Cloth;
        b.Gloss = .15f;
        b.Lathe(new(0, 1.52f, -.02f), top: cloth.Shade(.75f), bottom: cloth.Shade(.6f), depthRatio: .95f, sides: 20, (.49f, -.02f), (.505f, .02f),
            (.49f, .14f), (.42f, .18f));
        b.Ball(new(0, 1.76f, -.10f), radius: new(.36f, .22f, .30f), cloth.Shade(.7f), roundness: .8f, faces: (16, 8));
        // The oval is shifted outwards by .34 before the turn. It therefore tilts around its inner
        // end at x .42, where it meets the cap, and not around its own middle.
        for (int side = -1; side <= 1; side += 2)
            b.At(Roll(.08f * side) * Move(.42f * side, 1.62f, -.12f), () =>
                b.Plate(new(.34f * side, 0, 0), Outline.Oval(corners: 14, .36f, .10f), halfDepth: .025f, bevel: .015f, cloth.Shade(.8f)));
        b.Gloss = .8f;
        b.Ball(new(0, 1.60f, .47f), radius: new(.085f, .085f, .04f), paint.Trim, roundness: .8f, faces: (10, 6));
        // Comes last to share the gloss of .8 set for the badge.
        Band(b, Paint.Gold);
    }

    /// <summary>The crown alone, its rim at the origin; also worn by kings among monsters.</summary>
    public static void Crown(MeshBuilder b, Rgba gem)
    {
        // Sets its own gloss but neither joint nor place: the caller chooses both, and gets the
        // gloss back as .9.
        b.Gloss = .9f;
        b.Lathe(default, top: Paint.Gold, bottom: Paint.Gold.Shade(.85f), depthRatio: .95f, sides: 20, (.36f, -.05f), (.38f, -.03f), (.38f, .05f),
            (.35f, .06f));
        for (int i = 0; i < 7; i++)
        {
            // Point 3 is the middle one, straight ahead and .30 high. Its neighbours are .18, .16
            // and .14 high towards the back. The seven points cover 6 * .55 = 3.3 radians, about
            // half the circle, so the back of the rim stays plain.
            float turn = PI / 2 + (i - 3) * .55f, high = i == 3 ? .30f : .20f - Abs(i - 3) * .02f;
            b.Horn(new(Cos(turn) * .37f, .02f, Sin(turn) * .35f), bend: new(Cos(turn) * .40f, high * .6f, Sin(turn) * .38f),
                tip: new(Cos(turn) * .37f, high, Sin(turn) * .35f), radius: .075f, Paint.Gold, faces: (7, 4));
        }
        b.Ball(new(0, .07f, .37f), radius: new(.06f, .075f, .04f), gem, faces: (10, 6));
    }

    /// <summary>A headband with two loose ends.</summary>
    private static void Headband(MeshBuilder b, Rgba trim)
    {
        b.Lathe(new(0, 1.50f, -.03f), top: trim, bottom: trim.Shade(.85f), depthRatio: .95f, sides: 22, (.505f, -.05f), (.525f, -.03f),
            (.51f, .05f), (.48f, .07f));
        // Both ends start from the same knot at the back. The first tip is at (.50, 1.25) and the
        // second at (.68, 1.45), so they spread apart.
        for (int i = 0; i < 2; i++)
            b.Horn(new(.30f, 1.52f, -.42f), bend: new(.45f, 1.55f, -.62f), tip: new(.50f + .18f * i, 1.25f + .2f * i, -.78f), radius: .08f, trim,
                faces: (6, 4), flatness: .5f);
    }

    /// <summary>A wreath of flowers.</summary>
    private static void Flowers(MeshBuilder b, Rgba trim)
    {
        b.Gloss = .1f;
        for (int i = 0; i < 12; i++)
        {
            // Twelve flowers stand 30 degrees apart. Twelve can be divided by both 2 and 3, so the
            // change of height and the row of three colours close without a seam; another count
            // may put two equal flowers side by side.
            float turn = i / 12f * 2 * PI;
            b.Ball(new(Cos(turn) * .47f, 1.60f + .02f * (i % 2), Sin(turn) * .44f - .03f), radius: new(.095f, .075f, .095f),
                (i % 3) switch { 0 => trim, 1 => 0xFF9DB8, _ => 0x79C55A }, faces: (8, 5));
        }
    }

    /// <summary>Two long pheasant feathers over a general's cap.</summary>
    private static void Plumes(MeshBuilder b, HeroPaint paint)
    {
        b.Gloss = .7f;
        b.Lathe(new(0, 1.52f, -.02f), top: Paint.Gold, bottom: Paint.Gold.Shade(.8f), depthRatio: .95f, sides: 20, (.50f, -.04f), (.53f, -.02f),
            (.52f, .10f), (.44f, .20f), (.22f, .30f), (0, .33f));
        b.Ball(new(0, 1.66f, .44f), radius: new(.09f, .12f, .05f), paint.Trim, faces: (10, 7));
        for (int side = -1; side <= 1; side += 2)
        {
            b.Gloss = .2f;
            // The ball covers the place where the feather leaves the cap.
            b.Ball(new(.26f * side, 1.84f, .02f), radius: new(.09f), paint.Trim, faces: (9, 6));
            // The colour function gets an index along the tube, so the feather is striped: the
            // cape colour for even indexes and ivory for odd ones. The second value of each point
            // is the radius, which shrinks to .015 at the end.
            b.Tube(i => i % 2 == 0 ? paint.Back : Paint.Ivory, sides: 6, flatness: .5f, (new(.26f * side, 1.86f, 0), .045f),
                (new(.40f * side, 2.16f, -.08f), .06f), (new(.62f * side, 2.40f, -.20f), .065f), (new(.92f * side, 2.48f, -.36f), .06f),
                (new(1.20f * side, 2.34f, -.52f), .045f), (new(1.36f * side, 2.08f, -.62f), .015f));
        }
    }

    /// <summary>A lotus blossom: two rings of petals on a golden band.</summary>
    private static void Lotus(MeshBuilder b, Rgba trim)
    {
        b.Gloss = .3f;
        for (int ring = 0; ring < 2; ring++)
            for (int i = 0; i < 6; i++)
            {
                // Petals stand 60 degrees apart. The inner ring is turned by 30 degrees, so its
                // petals fill the gaps of the outer one.
                float turn = i * PI / 3 + ring * PI / 6, radius = ring == 0 ? .26f : .15f;
                var root = new Vector3(Cos(turn) * radius * .5f, 1.74f, Sin(turn) * radius * .5f - .05f);
                // The outer petals lean out, with tips .286 outwards and .26 up from the root. The
                // inner ones stand steeper, with .09 outwards and .36 up.
                b.Horn(root, bend: root + new Vector3(Cos(turn) * radius, .10f, Sin(turn) * radius),
                    tip: root + new Vector3(Cos(turn) * radius * (1.1f - .5f * ring), .26f + .10f * ring,
                        Sin(turn) * radius * (1.1f - .5f * ring)), radius: .095f, trim, faces: (7, 5), tipColor: Paint.White);
            }
        b.Gloss = .8f;
        Band(b, Paint.Gold, y: 1.60f);
    }

    /// <summary>A scholar's square cloth cap with two hanging ends.</summary>
    private static void Kerchief(MeshBuilder b, HeroPaint paint)
    {
        b.Gloss = .05f;
        b.Box(new(0, 1.80f, -.08f), half: new(.34f, .22f, .28f), paint.Back, bevel: .07f, shade: .2f, taper: 1.14f);
        // The box of the cap begins at y 1.58. This band reaches from y 1.50 to 1.66, so it hides
        // the lower edge of the box and its flat underside.
        b.Lathe(new(0, 1.55f, -.03f), top: paint.Trim, bottom: paint.Trim.Shade(.85f), depthRatio: .95f, sides: 20, (.50f, -.05f), (.525f, -.03f),
            (.50f, .07f), (.42f, .11f));
        for (int side = -1; side <= 1; side += 2)
            b.Tube(paint.Back, sides: 6, flatness: .35f, (new(.18f * side, 1.66f, -.40f), .06f), (new(.30f * side, 1.36f, -.62f), .075f),
                (new(.32f * side, .96f, -.62f), .08f), (new(.34f * side, .74f, -.58f), .02f));
        b.Gloss = .8f;
        b.Ball(new(0, 1.62f, .46f), radius: new(.06f, .08f, .03f), 0x4FD0B0, faces: (9, 6));
    }

    /// <summary>A golden crown of feathers, with strings of pearls at both sides.</summary>
    private static void PhoenixCrown(MeshBuilder b, HeroPaint paint)
    {
        b.Gloss = .8f;
        Band(b, Paint.Gold, y: 1.58f);
        for (int i = -2; i <= 2; i++)
        {
            // The sine of this angle spreads the feathers sideways, and the middle one, at 0,
            // stands upright. Tips fall by .09 for each step from the middle: 2.12, 2.03 and 1.94.
            float turn = i * .42f;
            b.Horn(new(Sin(turn) * .30f, 1.66f, .22f), bend: new(Sin(turn) * .46f, 1.92f, .24f), tip: new(Sin(turn) * .62f, 2.12f - Abs(i) * .09f,
                .14f), radius: .055f, Paint.Gold, faces: (8, 5), flatness: 2.4f, rootExtra: .01f, tipColor: paint.Trim);
            // The jewel falls by the same .09 as the feather and so stays .07 below its tip;
            // change both numbers together.
            b.Ball(new(Sin(turn) * .57f, 2.05f - Abs(i) * .09f, .19f), radius: new(.05f), paint.Trim, faces: (8, 5));
        }
        b.Ball(new(0, 1.72f, .40f), radius: new(.08f, .10f, .05f), 0xE0413C, faces: (9, 7));
        // Four pearls hang on each side at y 1.50, 1.40, 1.30 and 1.20, the lowest in the trim
        // colour. At x .54 they clear the cap of hair, which is .505 wide.
        for (int side = -1; side <= 1; side += 2)
            for (int i = 0; i < 4; i++)
                b.Ball(new(.54f * side, 1.50f - i * .10f, .10f), radius: new(.04f), i == 3 ? paint.Trim : Paint.Ivory, faces: (6, 4));
    }

    /// <summary>The cap of a mushroom with white spots.</summary>
    private static void Mushroom(MeshBuilder b, HeroPaint paint)
    {
        b.Gloss = .5f;
        b.Lathe(new(0, 1.50f, -.02f), top: paint.Trim, bottom: paint.Trim.Shade(.8f), depthRatio: .95f, sides: 24, (.40f, -.02f), (.84f, -.10f),
            (.90f, -.02f), (.84f, .16f), (.62f, .38f), (.32f, .50f), (0, .53f));
        b.Gloss = .1f;
        // A pale disc under the cap. At radius .46 it reaches down to y 1.42, while the cap there
        // ends at about 1.47, so the disc is what one sees from below.
        b.Lathe(new(0, 1.44f, -.02f), top: Paint.Ivory, bottom: 0xD8C8B0, depthRatio: .95f, sides: 20, (.46f, -.02f), (.80f, -.03f), (.46f, .05f));
        // Each entry is a centre and a radius, and the balls are flattened to .62 of their height.
        // The centres lie inside the cap, so just the outer part of a spot shows. They were placed
        // for this profile: after a change of the lathe above, spots may sink in or float.
        foreach (var (x, y, z, radius) in ((float, float, float, float)[])[(0, 1.84f, .46f, .15f), (.44f, 1.74f, .34f, .11f),
            (-.46f, 1.78f, .26f, .13f), (-.16f, 2.00f, .12f, .11f), (.28f, 1.96f, .05f, .12f), (.10f, 1.82f, -.58f, .16f),
            (-.50f, 1.76f, -.36f, .13f)])
            b.Ball(new(x, y, z), radius: new(radius, radius * .62f, radius), Paint.Ivory, faces: (9, 6), shade: .1f);
    }

    /// <summary>A golden helmet shaped like the head of a bird of prey, with wings.</summary>
    private static void Beak(MeshBuilder b, HeroPaint paint)
    {
        b.Gloss = .9f;
        b.Lathe(new(0, 1.38f, -.01f), top: Paint.Gold, bottom: Paint.Gold.Shade(.74f), depthRatio: .96f, sides: 24, (.50f, -.14f), (.535f, -.10f),
            (.53f, .02f), (.50f, .16f), (.40f, .32f), (.20f, .42f), (0, .44f));
        // The beak reaches forward to z .92 and hooks down, from y 1.74 at the bend to 1.36 at the
        // tip.
        b.Horn(new(0, 1.62f, .34f), bend: new(0, 1.74f, .74f), tip: new(0, 1.36f, .92f), radius: .17f, 0xF2863C, faces: (9, 7), tipColor: 0xFFD65A);
        for (int side = -1; side <= 1; side += 2)
        {
            b.Ball(new(.24f * side, 1.60f, .40f), radius: new(.07f, .05f, .04f), paint.Trim, faces: (8, 5), shade: 0);
            // Three feathers make a wing. Their roots are .08 apart in height but their tips .24,
            // at y 2.06, 1.82 and 1.58, so the wing opens like a fan.
            for (int i = 0; i < 3; i++)
                b.Horn(new(.34f * side, 1.62f - .08f * i, -.02f), bend: new((.62f + .04f * i) * side, 1.78f - .10f * i, -.18f),
                    tip: new((.82f + .04f * i) * side, 2.06f - .24f * i, -.34f), radius: .055f, Paint.Gold, faces: (8, 5), flatness: 2.4f,
                    rootExtra: .01f, tipColor: paint.Trim);
        }
        b.Horn(new(0, 1.80f, .1f), bend: new(0, 2.10f, -.05f), tip: new(0, 2.0f, -.45f), radius: .13f, paint.Trim);
    }

    /// <summary>A crown of bones with a small skull.</summary>
    private static void Bones(MeshBuilder b)
    {
        b.Gloss = .3f;
        Band(b, Paint.Ivory, y: 1.60f);
        for (int i = -2; i <= 2; i++)
        {
            // Here the sine gives x and the cosine z, so angle 0 is the front. Five bones cover
            // one radian to each side; their tips fall from 2.10 in the middle to 1.90 at the
            // ends.
            float turn = i * .50f;
            b.Horn(new(Sin(turn) * .46f, 1.62f, Cos(turn) * .42f - .02f), bend: new(Sin(turn) * .56f, 1.82f, Cos(turn) * .46f),
                tip: new(Sin(turn) * .50f, 2.10f - .10f * Abs(i), Cos(turn) * .34f), radius: .07f, Paint.Ivory, faces: (7, 5), tipColor: 0xD8C8D8);
        }
        // The skull is small, and its eyes reach just past its front, to z .525 against .52. An
        // outline around each of these solids would crowd them.
        b.WithoutInk(() =>
        {
            b.Ball(new(0, 1.66f, .45f), radius: new(.12f, .11f, .07f), Paint.Ivory, roundness: .9f, faces: (10, 7), shade: .1f);
            for (int side = -1; side <= 1; side += 2)
                b.Ball(new(.045f * side, 1.66f, .51f), radius: new(.03f, .036f, .015f), 0x8E2AC0, faces: (7, 5), shade: 0);
        });
    }

    /// <summary>A fur cap with ear flaps and a tail.</summary>
    private static void Fur(MeshBuilder b, HeroPaint paint)
    {
        // Wider than the usual cap of hair in every direction, .55 against .505 to the side, which
        // is why HairParts leaves that cap out under this hat.
        b.Ball(new(0, 1.42f, -.06f), radius: new(.55f, .44f, .50f), paint.Cloth, roundness: .9f, faces: (18, 10), shade: .25f);
        b.At(Pitch(-.10f) * Move(0, 1.46f, -.02f), () =>
        {
            for (int i = 0; i < 11; i++)
            {
                // Eleven tufts make the rim. Neighbours are at most about .28 apart and .32 or
                // more wide, so they overlap into a closed ring; fewer or smaller ones would leave
                // gaps.
                float turn = i * 2 * PI / 11;
                b.Ball(new(Cos(turn) * .50f, .02f * (i % 2), Sin(turn) * .46f), radius: new(.17f, .13f, .16f), paint.Back, faces: (8, 5), shade: .3f);
            }
        });
        // The flaps hang from y 1.38 down to .90 and are outside the transform above, so the tilt
        // of the rim doesn't move them.
        for (int side = -1; side <= 1; side += 2)
            b.Ball(new(.50f * side, 1.14f, -.02f), radius: new(.11f, .24f, .16f), paint.Back, roundness: .9f, faces: (10, 7), shade: .3f);
        b.Horn(new(.20f, 1.74f, -.25f), bend: new(.40f, 2.0f, -.55f), tip: new(.64f, 1.74f, -.80f), radius: .15f, paint.Back, faces: (8, 7),
            tipColor: Paint.Ivory);
    }

    /// <summary>The soft round cap of a kind old landlord.</summary>
    private static void Merchant(MeshBuilder b, HeroPaint paint)
    {
        b.Ball(new(0, 1.72f, -.04f), radius: new(.48f, .24f, .44f), paint.Cloth, roundness: .8f, faces: (16, 8), shade: .3f);
        b.Ball(new(0, 1.92f, -.10f), radius: new(.26f, .15f, .24f), paint.Cloth.Shade(1.1f), roundness: .9f, faces: (12, 7), shade: .2f);
        // The band comes before the gloss is raised, so it is as matt as the cloth; the plate
        // after it shines.
        Band(b, paint.Trim, y: 1.58f);
        b.Gloss = .8f;
        b.Plate(new(0, 1.66f, .47f), Outline.Oval(corners: 4, .09f, .09f), halfDepth: .03f, bevel: .015f, 0x4FD0B0);
    }

    /// <summary>A thin golden band that can't be taken off, and two long plumes.</summary>
    private static void MonkeyBand(MeshBuilder b, Rgba plume)
    {
        // Full gloss for the ring and for the first golden ball.
        b.Gloss = 1;
        b.At(Pitch(-.08f) * Move(0, 1.54f, -.03f), () => b.Ring(default, radius: .50f, tubeRadius: .045f, Paint.Gold, faces: (26, 7)));
        for (int side = -1; side <= 1; side += 2)
        {
            b.Ball(new(.10f * side, 1.60f, .47f), radius: new(.06f), Paint.Gold, faces: (8, 6));
            b.Gloss = .2f;
            // The index along the tube alternates the plume colour with gold, and the radius
            // shrinks to .014 at the end.
            b.Tube(i => i % 2 == 0 ? plume : Paint.Gold, sides: 6, flatness: .5f, (new(.16f * side, 1.66f, .34f), .04f),
                (new(.28f * side, 2.06f, .22f), .055f), (new(.48f * side, 2.42f, 0), .06f), (new(.78f * side, 2.60f, -.28f), .055f),
                (new(1.08f * side, 2.52f, -.55f), .042f), (new(1.28f * side, 2.26f, -.74f), .014f));
            // The next pass begins with a golden ball, which would otherwise get the dull .2 of
            // the plume.
            b.Gloss = 1;
        }
    }
}
