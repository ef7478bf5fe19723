/*
 * Builds weapons and tools out of simple solids that it appends to a MeshBuilder. Add picks the
 * builder method by kind; TiltInHand gives a separate matrix for the lean in the hand, which Add
 * does not apply, so the bare model stays upright. Several long weapons begin with Pole and then
 * put a head over its upper end. Gloss is state shared through the builder: a method has to set it
 * before its first solid, and again after a glowing part. The joint is not set here and is up to
 * the caller. OffHands also uses Puppet.
 */
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Parts;

/// <summary>Everything that a right hand holds, and that icons show: grip at the origin, upright, its face to the front.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. The points of a lathe are (radius, height). A gloss holds for
/// all following solids, until the next one is set. From a gloss of 2 on, parts glow. Solids without ink have no dark outline.
/// </remarks>
internal static class Weapons
{
    /// <summary>How the weapon is tilted in the hand. Long ones lean away from the head, so that their tips stay visible.</summary>
    public static Matrix4x4 TiltInHand(Weapon kind) => kind switch
    {
        Weapon.None or Weapon.Orb or Weapon.Skull or Weapon.Bow or Weapon.Lute => Matrix4x4.Identity,
        Weapon.Sword or Weapon.Sabre => Pitch(.75f) * Roll(.62f),
        Weapon.Hammer or Weapon.Axe or Weapon.Pickaxe => Pitch(.5f) * Roll(.25f),
        Weapon.Fan => Pitch(.1f) * Roll(.35f),
        Weapon.Brush or Weapon.Ladle or Weapon.Puppets => Pitch(.3f) * Roll(.35f),
        _ => Pitch(.20f) * Roll(.27f),
    };

    /// <summary>
    /// Kinds without a case, such as None, add nothing. The trim colours a gem, ribbon or similar
    /// part of some weapons; the others use fixed colours only.
    /// </summary>
    public static void Add(MeshBuilder b, Weapon kind, HeroPaint paint)
    {
        var trim = paint.Trim;
        switch (kind)
        {
            case Weapon.Sword: Sword(b, trim); break;
            case Weapon.Staff: b.At(Move(0, 0, .05f), () => Staff(b, trim)); break;
            case Weapon.Hammer: Hammer(b); break;
            case Weapon.Spear: Spear(b); break;
            case Weapon.Fan: Fan(b, trim); break;
            case Weapon.Bow: Bow(b); break;
            case Weapon.Orb: Orb(b, trim); break;
            case Weapon.Brush: Brush(b); break;
            case Weapon.Axe: Axe(b, trim); break;
            case Weapon.Sabre: Sabre(b); break;
            // TiltInHand gives the identity for the lute, so its slant across the body is part of
            // the model here. It is rolled about its own origin first and then moved; the other
            // order would swing it away from its place.
            case Weapon.Lute: b.At(Roll(.75f) * Move(.16f, .20f, .16f), () => Lute(b)); break;
            case Weapon.Lantern: Lantern(b); break;
            case Weapon.Trident: Trident(b, trim); break;
            case Weapon.Glaive: Glaive(b, trim); break;
            case Weapon.Cudgel: Cudgel(b, trim); break;
            case Weapon.Ladle: Ladle(b); break;
            case Weapon.FireSpear: FireSpear(b); break;
            case Weapon.Pickaxe: Pickaxe(b); break;
            case Weapon.Fireworks: Fireworks(b); break;
            case Weapon.Puppets: Puppet(b, cloth: 0xE0503C, trim: 0xFFD65A); break;
            case Weapon.RingStaff: RingStaff(b); break;
            case Weapon.KnottedStaff: KnottedStaff(b); break;
            case Weapon.NeedleStaff: NeedleStaff(b, trim); break;
            case Weapon.Skull: Skull(b, trim); break;
        }
    }

    /// <summary>
    /// The shaft of many long weapons, from -.44 below the grip up to the given top; wood if no
    /// colour is given. The profile stops at radius .031 instead of closing at 0, so callers cover
    /// the upper end with a head. It leaves the gloss at .1, which the next solid inherits unless
    /// the caller sets another.
    /// </summary>
    private static void Pole(MeshBuilder b, float top, Rgba? color = null)
    {
        b.Gloss = .1f;
        b.Lathe(default, top: color ?? Paint.Wood, bottom: (color ?? Paint.Wood).Shade(.72f), sides: 8, (.02f, -.44f), (.033f, -.42f), (.031f, top));
    }

    /// <summary>
    /// The parts overlap along y: the pommel reaches up to -.10 into the grip, which ends at ±.13,
    /// and the blade starts at .16 inside the guard, whose top is at .182.
    /// </summary>
    private static void Sword(MeshBuilder b, Rgba gem)
    {
        b.Gloss = .1f;
        b.Ball(default, radius: new(.032f, .13f, .032f), Paint.Leather, roundness: .7f, faces: (8, 6));
        b.Gloss = .8f;
        b.Ball(new(0, -.15f, 0), radius: new(.05f), Paint.Gold, faces: (8, 6));
        b.Ball(new(0, .14f, 0), radius: new(.18f, .042f, .055f), Paint.Gold, roundness: .5f, faces: (12, 6));
        // The gem reaches z = .08 and so stands out of the guard, which is .055 deep.
        b.Ball(new(0, .14f, .05f), radius: new(.045f, .045f, .03f), gem, faces: (8, 6));
        b.Gloss = 1;
        // A lathe pressed flat: the depth ratio of .28 makes the blade .10 wide but only .028 deep
        // to each side. The last radius of 0 closes the tip, at .16 + .87 = 1.03.
        b.Lathe(new(0, .16f, 0), top: 0xF4FAFF, bottom: 0xC4D4EA, depthRatio: .28f, sides: 8, (.085f, 0), (.092f, .1f), (.10f, .55f),
            (.085f, .70f), (.045f, .80f), (0, .87f));
    }

    /// <summary>
    /// Two golden horns curve round the gem like a claw. They spring from y = .70, just below the
    /// end of the shaft at .72, and hide it.
    /// </summary>
    private static void Staff(MeshBuilder b, Rgba gem)
    {
        b.Gloss = .1f;
        b.Lathe(default, top: Paint.Wood, bottom: Paint.DarkWood, sides: 8, (.025f, -.42f), (.034f, -.40f), (.032f, .3f), (.04f, .72f));
        b.Gloss = .8f;
        for (int side = -1; side <= 1; side += 2)
            b.Horn(new(0, .70f, 0), bend: new(.26f * side, .86f, 0), tip: new(.09f * side, 1.12f, 0), radius: .055f, Paint.Gold, faces: (7, 5));
        b.Gloss = 1;
        // Spans y from .78 to 1.06, between the roots of the horns and their tips at 1.12, so that
        // they seem to hold it.
        b.Ball(new(0, .92f, 0), radius: new(.12f, .14f, .12f), gem, roundness: 1.15f, faces: (10, 8), shade: -.3f);
    }

    private static void Hammer(MeshBuilder b)
    {
        b.Gloss = .1f;
        // The handle closes at .82, just inside the head, whose top is at .66 + .17 = .83. A
        // longer handle would poke out.
        b.Lathe(default, top: Paint.Leather, bottom: Paint.Leather.Shade(.7f), sides: 8, (.03f, -.28f), (.04f, -.26f), (.036f, .78f), (0, .82f));
        b.Gloss = .9f;
        b.Box(new(0, .66f, 0), half: new(.26f, .17f, .16f), Paint.Steel, bevel: .05f);
        b.Gloss = .6f;
        // The band is larger than the head by .015 in height and depth, but narrower in width. So
        // it shows as a strap round the middle; with equal sizes the faces would coincide.
        b.Box(new(0, .66f, 0), half: new(.09f, .185f, .175f), Paint.Gold, bevel: .03f);
    }

    /// <summary>
    /// The red tuft hides the joint: it spans .86 to 1.06, while the pole ends at 1.0 and the blade
    /// starts at 1.24 - .22 = 1.02.
    /// </summary>
    private static void Spear(MeshBuilder b)
    {
        Pole(b, top: 1.0f, 0xC0503A);
        b.Gloss = .2f;
        b.Ball(new(0, .96f, 0), radius: new(.09f, .10f, .09f), Paint.Red, faces: (8, 6));
        b.Gloss = 1;
        b.Plate(new(0, 1.24f, 0), Outline.FromXY(0, -.22f, .10f, -.06f, .05f, .12f, 0, .27f, -.05f, .12f, -.10f, -.06f), halfDepth: .035f,
            bevel: .03f, 0xEAF2FB, edgeColor: Paint.SteelEdge);
    }

    /// <summary>
    /// Seven flat feathers spread from the grip, with a golden knob over their common root and a
    /// handle below.
    /// </summary>
    private static void Fan(MeshBuilder b, Rgba color)
    {
        b.Gloss = .15f;
        for (int i = 0; i < 7; i++)
        {
            // Angle from upright, in radians: i = 0 gives -.81, i = 3 gives 0 and i = 6 gives .81,
            // about 46 degrees to each side. Since 0 means up, x takes the sine and y the cosine.
            float turn = (i - 3) * .27f;
            // The bend moves forward by .01 with each feather, so that neighbours lie over each
            // other instead of in one plane. Even ones are white, thus both outer ones as well.
            b.Horn(default, bend: new(Sin(turn) * .28f, Cos(turn) * .28f, .01f * i), tip: new(Sin(turn) * .62f, Cos(turn) * .62f, 0),
                radius: .026f, i % 2 == 0 ? Paint.White : color.Shade(1.05f), faces: (7, 5), flatness: 3.6f, rootExtra: .008f);
        }
        b.Gloss = .7f;
        b.Ball(new(0, .03f, .03f), radius: new(.07f, .09f, .05f), Paint.Gold, faces: (8, 6));
        b.Horn(default, bend: new(0, -.1f, 0), tip: new(0, -.22f, 0), radius: .03f, Paint.Leather, faces: (6, 3));
    }

    /// <summary>
    /// The bow lies in the plane of x and y, and its points are mirrored about y = 0; change upper
    /// and lower ones together. The grip is near the origin, the limbs bulge to the left and the
    /// tips turn back to the right.
    /// </summary>
    private static void Bow(MeshBuilder b)
    {
        b.Gloss = .3f;
        b.Tube(Paint.Wood, sides: 7, (new(.12f, .62f, 0), .015f), (new(.02f, .50f, 0), .032f), (new(-.13f, .24f, 0), .04f),
            (new(-.06f, 0, 0), .045f), (new(-.13f, -.24f, 0), .04f), (new(.02f, -.50f, 0), .032f), (new(.12f, -.62f, 0), .015f));
        b.Gloss = .8f;
        b.Ball(new(-.07f, 0, 0), radius: new(.055f, .10f, .055f), Paint.Gold, roundness: .8f, faces: (8, 6));
        // The string ends at y = ±.60, just within the tips at ±.62, and keeps their x of .12. Its
        // middle at .10 bends it slightly towards the grip.
        b.Tube(Paint.White, sides: 4, (new(.12f, .60f, 0), .008f), (new(.10f, 0, 0), .008f), (new(.12f, -.60f, 0), .008f));
    }

    /// <summary>
    /// The orb floats above the hand, with a tilted ring round it that does not touch it: the
    /// ring's inner edge is at .24 - .022 = .218, the orb's radius .15.
    /// </summary>
    private static void Orb(MeshBuilder b, Rgba color)
    {
        b.Gloss = 2.1f;
        b.Ball(new(0, .30f, .10f), radius: new(.15f), color, faces: (12, 9), shade: -.35f);
        b.Gloss = .9f;
        // The ring is tilted about its own centre and then moved to that of the orb. If the orb
        // moves, this position has to follow. The lower gloss set before keeps the gold from
        // glowing.
        b.At(Pitch(.5f) * Roll(.3f) * Move(0, .30f, .10f), () => b.Ring(default, radius: .24f, tubeRadius: .022f, Paint.Gold, faces: (20, 5)));
    }

    /// <summary>
    /// The bristles start at .60, inside the end of the handle at .62, and the golden ring covers
    /// this joint. The colour runs from white at the root to ink at the tip.
    /// </summary>
    private static void Brush(MeshBuilder b)
    {
        b.Gloss = .3f;
        b.Lathe(default, top: 0x6A2E2E, bottom: 0x4A1E22, sides: 8, (0, -.34f), (.03f, -.32f), (.034f, .62f));
        b.Gloss = .8f;
        b.Ring(new(0, .60f, 0), radius: .04f, tubeRadius: .022f, Paint.Gold, faces: (10, 5));
        b.Gloss = .1f;
        b.Horn(new(0, .60f, 0), bend: new(0, .76f, .02f), tip: new(.04f, .98f, .02f), radius: .10f, Paint.White, tipColor: Paint.Ink);
    }

    private static void Axe(MeshBuilder b, Rgba gem)
    {
        b.Gloss = .1f;
        b.Lathe(default, top: Paint.Wood, bottom: Paint.DarkWood, sides: 8, (.03f, -.28f), (.04f, -.26f), (.036f, .80f), (0, .84f));
        b.Gloss = .9f;
        // The outline has its narrow neck at the left and its cutting edge at the right, around
        // its own centre. Moved by .20, the right blade reaches from x = .03 to .36, so its neck
        // is stuck in the handle, which is about .036 thick there.
        var blade = Outline.FromXY(-.17f, -.07f, .10f, -.24f, .16f, 0, .10f, .24f, -.17f, .07f);
        b.Plate(new(.20f, .64f, 0), blade, halfDepth: .045f, bevel: .04f, Paint.Steel, edgeColor: 0xAFBFD8);
        // Mirrored turns the same outline round for the left side, so both blades keep one shape;
        // the position has to change its sign along with it.
        b.Plate(new(-.20f, .64f, 0), Outline.Mirrored(blade), halfDepth: .045f, bevel: .04f, Paint.Steel, edgeColor: 0xAFBFD8);
        b.Ball(new(0, .64f, 0), radius: new(.07f, .09f, .08f), gem, faces: (8, 6));
    }

    /// <summary>
    /// The guard ring covers y from .11 to .17 and so hides the foot of the blade at .60 - .44 =
    /// .16. The tassel hangs from the lower end of the grip.
    /// </summary>
    private static void Sabre(MeshBuilder b)
    {
        b.Gloss = .1f;
        b.Ball(default, radius: new(.034f, .15f, .034f), 0x7A2E2E, roundness: .7f, faces: (8, 6));
        b.Gloss = .8f;
        b.Ring(new(0, .14f, 0), radius: .07f, tubeRadius: .03f, Paint.Gold, faces: (12, 5));
        b.Gloss = 1;
        // The outline is lopsided on purpose of its shape: its points move to the right with
        // height, which gives the curve, and the tip lies at (.12, 1.04).
        b.Plate(new(0, .60f, 0), Outline.FromXY(-.06f, -.44f, .07f, -.44f, .13f, -.10f, .20f, .22f, .12f, .44f, -.03f, .30f, -.09f, 0),
            halfDepth: .03f, bevel: .028f, 0xF0F6FD, edgeColor: Paint.SteelEdge);
        b.Gloss = .1f;
        b.Horn(new(0, -.16f, 0), bend: new(0, -.3f, .02f), tip: new(-.05f, -.42f, 0), radius: .04f, Paint.Red, faces: (6, 4));
    }

    /// <summary>
    /// Modelled upright around the middle of its body; Add rolls it. The neck starts at .22, inside
    /// the body that ends at .26, and runs up to the centre of the head at .74.
    /// </summary>
    private static void Lute(MeshBuilder b)
    {
        b.Gloss = .3f;
        b.Plate(default, Outline.FromXY(.0f, -.32f, .17f, -.26f, .21f, -.08f, .12f, .14f, .05f, .26f, -.05f, .26f, -.12f, .14f, -.21f, -.08f,
            -.17f, -.26f), halfDepth: .07f, bevel: .04f, 0xD98F4A, edgeColor: 0x8A4E28);
        b.Box(new(0, .48f, 0), half: new(.035f, .26f, .04f), Paint.DarkWood);
        b.Box(new(0, .74f, -.02f), half: new(.06f, .06f, .04f), Paint.Gold);
        b.Box(new(0, -.18f, .08f), half: new(.09f, .02f, .015f), Paint.DarkWood);
        // The strings are only .008 thick, so a dark outline would drown them. They lie at z =
        // .085, in front of the body's half depth of .07, and end at y = -.20, level with the
        // lower edge of the bridge.
        b.WithoutInk(() =>
        {
            for (int i = -1; i < 2; i++) b.Box(new(i * .022f, .2f, .085f), half: new(.004f, .40f, .004f), Paint.White, bevel: .001f);
        });
    }

    /// <summary>
    /// The hook leaves the pole at .88 and bends forward to z = .26. Lamp, caps and tassel all hang
    /// at this depth, so they have to move together with the tip of the hook.
    /// </summary>
    private static void Lantern(MeshBuilder b)
    {
        Pole(b, top: .92f);
        // No gloss is set here, so the hook keeps the .1 of the pole.
        b.Horn(new(0, .88f, 0), bend: new(0, 1.06f, .02f), tip: new(.0f, 1.0f, .26f), radius: .035f, Paint.Wood, faces: (6, 5));
        b.Gloss = 2.1f;
        b.Ball(new(0, .76f, .26f), radius: new(.125f, .14f, .125f), 0xFFB347, roundness: .9f, faces: (12, 8), shade: .25f);
        b.Gloss = .7f;
        b.Drum(new(0, .88f, .26f), radius: .08f, topRadius: .05f, height: .05f, Paint.Gold, sides: 8, bevel: .01f);
        // Narrow at the bottom and wide at the top, the reverse of the upper cap, so that both
        // open towards the lamp. It spans .60 to .65 and the lamp begins at .62, so they overlap.
        b.Drum(new(0, .60f, .26f), radius: .05f, topRadius: .08f, height: .05f, Paint.Gold, sides: 8, bevel: .01f);
        b.Horn(new(0, .60f, .26f), bend: new(0, .5f, .26f), tip: new(0, .40f, .26f), radius: .03f, Paint.Red, faces: (5, 3));
    }

    /// <summary>
    /// The three prongs start at .76 and .78, below the end of the pole at .80, and hide it. The
    /// middle one is longer, up to 1.28 against 1.14.
    /// </summary>
    private static void Trident(MeshBuilder b, Rgba color)
    {
        Pole(b, top: .80f);
        b.Gloss = .8f;
        b.Horn(new(0, .76f, 0), bend: new(0, 1.0f, 0), tip: new(0, 1.28f, 0), radius: .055f, color, faces: (7, 4));
        // The bend lies further out than the tip, .24 against .17, and hardly higher than the
        // root. So the prong first goes sideways and then turns up.
        for (int side = -1; side <= 1; side += 2)
            b.Horn(new(0, .78f, 0), bend: new(.24f * side, .80f, 0), tip: new(.17f * side, 1.14f, 0), radius: .05f, color, faces: (7, 5));
    }

    /// <summary>
    /// The golden knob reaches up to .89 and covers both the end of the pole at .84 and the foot of
    /// the blade at 1.16 - .30 = .86.
    /// </summary>
    private static void Glaive(MeshBuilder b, Rgba gem)
    {
        Pole(b, top: .84f, 0x8E3328);
        b.Gloss = .8f;
        b.Ball(new(0, .82f, 0), radius: new(.09f, .07f, .07f), Paint.Gold, roundness: .8f, faces: (9, 6));
        b.Ball(new(.02f, .82f, .06f), radius: new(.035f), gem, faces: (7, 5));
        b.Gloss = 1;
        b.Plate(new(.05f, 1.16f, 0), Outline.FromXY(-.08f, -.30f, .06f, -.30f, .16f, -.08f, .19f, .14f, .08f, .40f, -.02f, .20f, -.14f, .16f,
            -.06f, .02f), halfDepth: .035f, bevel: .03f, 0xEAF4FB, edgeColor: Paint.SteelEdge);
    }

    /// <summary>
    /// The trim colours the whole shaft here, not just a gem.
    /// </summary>
    private static void Cudgel(MeshBuilder b, Rgba color)
    {
        b.Gloss = .5f;
        b.Lathe(default, top: color, bottom: color.Shade(.8f), sides: 9, (.03f, -.50f), (.045f, -.48f), (.045f, 1.10f), (.03f, 1.12f));
        b.Gloss = .9f;
        // These are the centres of the bands. A drum grows up from its position, hence the shift
        // by half the height of .18. The bands span -.55 to -.37 and .97 to 1.15, so they cover
        // the ends of the shaft at -.50 and 1.12.
        foreach (float y in (float[])[-.46f, 1.06f])
        {
            b.Drum(new(0, y - .09f, 0), radius: .065f, topRadius: .065f, height: .18f, Paint.Gold, sides: 10, bevel: .02f);
        }
    }

    /// <summary>
    /// The bowl is a whole ball, not a hollow one.
    /// </summary>
    private static void Ladle(MeshBuilder b)
    {
        b.Gloss = .8f;
        b.Lathe(default, top: Paint.Steel, bottom: Paint.Wood, sides: 7, (.02f, -.28f), (.032f, -.26f), (.024f, .10f), (.022f, .72f));
        b.Ball(new(0, .78f, .08f), radius: new(.17f, .12f, .17f), Paint.Steel, faces: (12, 8), shade: .35f);
        b.Gloss = .3f;
        // The soup is a smaller ball moved up and forward by .04 inside the bowl. Just its upper
        // front comes through the steel, by about .01; a small change of place or radius makes it
        // vanish or bulge.
        b.Ball(new(0, .82f, .12f), radius: new(.13f, .08f, .13f), 0xF28A3C, faces: (10, 6), shade: 0);
    }

    /// <summary>
    /// The flames start at .98, just below the end of the pole at 1.0, and the ring holds them
    /// there.
    /// </summary>
    private static void FireSpear(MeshBuilder b)
    {
        Pole(b, top: 1.0f, 0xE0413C);
        b.Gloss = .8f;
        b.Ring(new(0, .96f, 0), radius: .05f, tubeRadius: .025f, Paint.Gold, faces: (12, 5));
        // Holds for the three flames, which all glow. The gold of the ring therefore has to come
        // before it.
        b.Gloss = 2.05f;
        b.Horn(new(0, .98f, 0), bend: new(.05f, 1.22f, 0), tip: new(0, 1.52f, 0), radius: .12f, 0xFF7A2C, flatness: .6f, tipColor: 0xFFE27A);
        // The side flames are lower than the middle one, 1.32 against 1.52. Their roots at x =
        // ±.02 lie inside its root, which has a radius of .12.
        for (int side = -1; side <= 1; side += 2)
            b.Horn(new(.02f * side, .98f, 0), bend: new(.20f * side, 1.08f, 0), tip: new(.16f * side, 1.32f, 0), radius: .07f, 0xF2503C,
                faces: (7, 5), flatness: .6f, tipColor: 0xFFC24A);
    }

    /// <summary>
    /// The hub hides the roots of both spikes, and the handle passes through it and closes just
    /// above, at 1.02 against .98.
    /// </summary>
    private static void Pickaxe(MeshBuilder b)
    {
        b.Gloss = .1f;
        b.Lathe(default, top: Paint.Wood, bottom: Paint.DarkWood, sides: 8, (.03f, -.32f), (.045f, -.30f), (.042f, .98f), (0, 1.02f));
        b.Gloss = .8f;
        b.Ball(new(0, .88f, 0), radius: new(.11f, .10f, .09f), 0x8FA0CC, roundness: .7f, faces: (9, 6));
        // Each spike rises from .90 to its bend at .98 and then falls to .70, which gives the
        // arched shape.
        for (int side = -1; side <= 1; side += 2)
            b.Horn(new(.04f * side, .90f, 0), bend: new(.36f * side, .98f, 0), tip: new(.60f * side, .70f, 0), radius: .095f, Paint.Steel,
                flatness: .8f);
    }

    /// <summary>
    /// Three rockets on a pole with a burst above them. Their feet at .74 hide the end of the pole
    /// at .78.
    /// </summary>
    private static void Fireworks(MeshBuilder b)
    {
        Pole(b, top: .78f);
        b.Gloss = .4f;
        // The middle rocket, i = 0, stands straight, .05 further forward and .08 longer. The outer
        // ones are shifted to the sides and rolled by opposite angles, so they mirror each other.
        // The lambda captures i itself and not a copy, so At has to run it before the loop goes
        // on; run later, it would see i = 2.
        for (int i = -1; i <= 1; i++)
            b.At(Roll(-.24f * i) * Move(.10f * i, .74f, i == 0 ? .05f : 0), () =>
            {
                b.Drum(default, radius: .07f, topRadius: .07f, height: .30f + (i == 0 ? .08f : 0), i == 0 ? 0xE0413C : 0xF2863C, sides: 9,
                    bevel: .015f);
                // The cone stands on top of its drum, so it repeats the same height: .38 in the
                // middle, .30 at the sides. Its radius of .09 juts out over the drum's .07.
                b.Lathe(new(0, .30f + (i == 0 ? .08f : 0), 0), top: Paint.Gold, bottom: 0xF2C02C, sides: 9, (.09f, 0), (0, .13f));
            });
        b.Gloss = 2.1f;
        b.At(Move(0, 1.40f, .04f), () => b.Plate(default, Outline.Star(8, outer: .19f, inner: .08f), halfDepth: .03f, bevel: .02f, 0xFFE27A));
    }

    /// <summary>A flat figure of coloured leather on a stick.</summary>
    public static void Puppet(MeshBuilder b, Rgba cloth, Rgba trim)
    {
        // Public since OffHands builds its puppet here too. The parts overlap from bottom to top:
        // the stick ends at .40 inside the body, which spans .34 to .72, the head begins at .70
        // and the crown at .90, below the top of the head at .94.
        b.Gloss = .1f;
        b.Lathe(default, top: Paint.Wood, bottom: Paint.DarkWood, sides: 6, (.018f, -.30f), (.022f, -.28f), (.02f, .40f));
        b.Gloss = .4f;
        b.At(Move(0, .52f, 0), () =>
            b.Plate(default, Outline.FromXY(-.20f, -.18f, .20f, -.18f, .13f, .04f, .26f, .12f, .12f, .20f, -.12f, .20f, -.26f, .12f, -.13f, .04f),
                halfDepth: .022f, bevel: .012f, cloth));
        b.At(Move(0, .82f, .01f), () => b.Plate(default, Outline.Oval(corners: 12, .12f, .12f), halfDepth: .022f, bevel: .012f, 0xFFE0C0));
        // Slightly thicker than the head at the same z, .028 against .022 in half depth, so that
        // the crown shows in front of it where both overlap.
        b.At(Move(0, .95f, .01f), () =>
            b.Plate(default, Outline.FromXY(-.14f, -.05f, .14f, -.05f, .16f, .10f, .05f, .04f, 0, .16f, -.05f, .04f, -.16f, .10f),
                halfDepth: .028f, bevel: .012f, trim));
        // The eyes are tiny, so they get no outline. They reach z = .043 and stand out of the
        // face, whose front is at .01 + .022 = .032.
        b.WithoutInk(() =>
        {
            for (int side = -1; side <= 1; side += 2)
                b.Ball(new(.045f * side, .82f, .035f), radius: new(.018f, .026f, .008f), Paint.Ink, faces: (6, 4), shade: 0);
        });
    }

    private static void RingStaff(MeshBuilder b)
    {
        Pole(b, top: .86f, 0x8E6A3E);
        b.Gloss = .9f;
        // A ring is built lying flat, so it is pitched upright first and then raised. It reaches
        // from 1.08 - .22 = .86, the end of the pole, up to 1.30, where the knob sits on it.
        b.At(Pitch(PI / 2) * Move(0, 1.08f, 0), () => b.Ring(default, radius: .22f, tubeRadius: .04f, Paint.Gold, faces: (20, 6)));
        // The small rings hang on the large one, whose tube is about .196 from the middle at this
        // height. The yaw of .5, between standing up and moving, turns them out of its plane, so
        // that they link with it instead of lying in it.
        for (int side = -1; side <= 1; side += 2)
            b.At(Pitch(PI / 2) * Yaw(.5f) * Move(.22f * side, .98f, 0), () =>
                b.Ring(default, radius: .08f, tubeRadius: .02f, 0xFFE27A, faces: (12, 5)));
        b.Ball(new(0, 1.34f, 0), radius: new(.05f, .08f, .05f), Paint.Gold, faces: (8, 6));
    }

    /// <summary>
    /// One tube makes the whole staff. Its centre sways from side to side on the way up, thickens
    /// towards .92 and then curls over to the right, tapering into a crook.
    /// </summary>
    private static void KnottedStaff(MeshBuilder b)
    {
        b.Gloss = .15f;
        b.Tube(0xA8703E, sides: 8, (new(.02f, -.44f, 0), .03f), (new(-.02f, -.1f, 0), .045f), (new(.03f, .3f, 0), .04f), (new(-.03f, .66f, 0),
            .055f), (new(.04f, .92f, 0), .07f), (new(.20f, 1.08f, 0), .065f), (new(.32f, .98f, 0), .05f), (new(.28f, .86f, 0), .025f));
        // Heights of the knots. The upper one, at .68, sits at the left since the shaft sways to
        // -.03 there; the other two sit at the right. A new height needs a check against this
        // sway.
        foreach (float y in (float[])[-.08f, .34f, .68f])
            b.Ball(new(y > .5f ? -.05f : .03f, y, .02f), radius: new(.07f, .055f, .07f), 0x8E5A2E, faces: (8, 5));
        b.Horn(new(.02f, .95f, .03f), bend: new(-.08f, 1.10f, .06f), tip: new(-.20f, 1.12f, .04f), radius: .045f, 0x7AD06A, faces: (7, 4),
            flatness: 2.2f);
    }

    /// <summary>
    /// A pincushion on a pole: the ball spans .81 to 1.03, so it hides the end of the pole at .86
    /// and the feet of the needles at .98.
    /// </summary>
    private static void NeedleStaff(MeshBuilder b, Rgba ribbon)
    {
        Pole(b, top: .86f, 0x6E9E5A);
        b.Gloss = .5f;
        b.Ball(new(0, .92f, 0), radius: new(.13f, .11f, .13f), ribbon, faces: (10, 7), shade: .3f);
        b.Gloss = 1;
        for (int i = 0; i < 7; i++)
        {
            // The first needle stands in the middle, the others around it.
            float turn = i * 2 * PI / 7, outside = i == 0 ? 0 : 1;
            b.Tube(Paint.Steel, sides: 5, (new(Cos(turn) * .05f * outside, .98f, Sin(turn) * .05f * outside), .014f),
                (new(Cos(turn) * .20f * outside, 1.26f, Sin(turn) * .20f * outside), .006f));
            // Repeats the x and z of the needle's tip, .01 higher, so that the head sits on the
            // point. Change both together.
            b.Ball(new(Cos(turn) * .20f * outside, 1.27f, Sin(turn) * .20f * outside), radius: new(.024f), Paint.Gold, faces: (6, 4));
        }
    }

    /// <summary>
    /// Modelled around its own centre and then lifted above the hand as a whole, so all positions
    /// within are relative to the skull.
    /// </summary>
    private static void Skull(MeshBuilder b, Rgba glow)
    {
        b.At(Move(0, .30f, .10f), () =>
        {
            b.Gloss = .4f;
            b.Ball(new(0, .03f, 0), radius: new(.18f, .17f, .17f), Paint.Ivory, roundness: .95f, faces: (12, 9), shade: .15f);
            // The jaw spans y from -.18 to -.06 and overlaps the ball above, which reaches down to
            // -.14.
            b.Box(new(0, -.12f, .05f), half: new(.09f, .06f, .08f), Paint.Ivory, bevel: .02f);
            b.Gloss = 2.2f;
            b.WithoutInk(() =>
            {
                // The eyes are centred at z = .15, close to the surface of the skull there, about
                // .157, so their front halves stand out. They glow and have no outline; the bone
                // is added before with a lower gloss.
                for (int side = -1; side <= 1; side += 2)
                    b.Ball(new(.07f * side, .02f, .15f), radius: new(.045f, .055f, .03f), glow, faces: (8, 6), shade: 0);
            });
        });
    }
}
