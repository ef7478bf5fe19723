/*
 * Models five large monsters out of simple solids, one method for each, all added to the mesh
 * builder that the caller passes in. The methods keep no state and don't call each other; what
 * carries over from line to line is the builder's current joint and gloss, so the order of
 * statements matters. A joint is set before the solids that shall move with it, and a loop has to
 * set both again at its start, since the previous pass leaves its last values behind. Paired parts
 * come from loops in which side is -1 and then 1 and multiplies x, which mirrors them. The face
 * comes from Face.Add, and the ghost king is built on the sheet of the ordinary ghost.
 */
using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Monsters;

/// <summary>The bosses. Each has one body colour, one colour that glows like flames, and gold.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. The points of a lathe are (radius, height). Gloss and joint
/// hold for all following solids, until they are set again. From a gloss of 2 on, parts glow. Solids without ink have no dark outline.
/// </remarks>
internal static class Bosses
{
    public static void Ape(MeshBuilder b, MonsterPaint paint)
    {
        // The four colours of the paint get local names because their roles differ from boss to
        // boss: Light is the bare face here, but the leaves of the tree and the mark of the
        // spider.
        var (fur, face, dark, red) = (paint.Main, paint.Light, paint.Dark, paint.Accent);
        b.Joint = Limb.Torso;
        b.Gloss = .1f;
        // Body, golden breastplate with a red star, and a skirt.
        b.Ball(new(0, .86f, -.02f), radius: new(.56f, .56f, .42f), fur, roundness: .9f, faces: (18, 12), shade: .3f);
        b.Gloss = .9f;
        // Layers are told apart by how far they reach forward. The fur ends at z = -.02 + .42 =
        // .40 and the breastplate at .16 + .32 = .48, so the gold shows in front, while its
        // smaller half width of .46 against .56 leaves fur at the sides.
        b.Ball(new(0, .98f, .16f), radius: new(.46f, .32f, .32f), Paint.Gold, roundness: .7f, faces: (18, 10), shade: .3f);
        // The star spans z from .47 to .53, so its back is sunk into the breastplate, which ends
        // at .48, and no gap shows.
        b.Plate(new(0, 1.0f, .50f), Outline.Star(8, outer: .17f, inner: .10f), halfDepth: .03f, bevel: .02f, red);
        // The profile runs from the hem up to the waist. Its first two points differ by only .01
        // in height, which makes a nearly flat underside from radius .40 to .52.
        b.Lathe(default, top: red, bottom: red.Shade(.75f), depthRatio: .8f, sides: 18, (.40f, .26f), (.52f, .27f), (.50f, .48f), (.54f, .56f),
            (.44f, .60f));
        for (int side = -1; side <= 1; side += 2)
        {
            b.Joint = Limb.Arm(side);
            b.Gloss = .9f;
            // Shoulder plate and arm.
            b.Ball(new(.62f * side, 1.34f, 0), radius: new(.30f, .24f, .30f), Paint.Gold, roundness: .85f, faces: (15, 9), shade: .3f);
            b.Gloss = .1f;
            // The tip of the arm ends inside the fist that follows. This overlap hides the seam
            // between two solids that hang on different joints; keep it when you move either of
            // them.
            b.Horn(new(.58f * side, 1.26f, .04f), bend: new(1.02f * side, .98f, .10f), tip: new(.92f * side, .46f, .24f), radius: .21f, fur,
                faces: (10, 6), rootExtra: .10f);
            b.Joint = Limb.Hand(side);
            // Fist and bracelet.
            b.Ball(new(.90f * side, .40f, .26f), radius: new(.25f, .22f, .24f), dark, roundness: .9f, faces: (12, 8), shade: .2f);
            b.Gloss = .8f;
            // The roll is multiplied by side as well. With x alone mirrored, both bracelets would
            // tilt the same way instead of mirroring each other.
            b.At(Roll(.2f * side) * Move(.95f * side, .62f, .22f), () => b.Ring(default, radius: .20f, tubeRadius: .06f, Paint.Gold, faces: (16, 6)));
            b.Joint = Limb.Leg(side);
            b.Gloss = .1f;
            // Leg and foot.
            b.Ball(new(.28f * side, .20f, .04f), radius: new(.22f, .24f, .26f), fur, roundness: .9f, faces: (12, 8), shade: .3f);
            b.Ball(new(.30f * side, .08f, .18f), radius: new(.20f, .10f, .26f), dark, roundness: .9f, faces: (11, 7), shade: .2f);
        }
        b.Joint = Limb.Head;
        // Head, face and snout.
        b.Ball(new(0, 1.62f, .16f), radius: new(.50f, .44f, .42f), fur, roundness: .92f, faces: (20, 13), shade: .2f);
        b.Ball(new(0, 1.54f, .34f), radius: new(.36f, .32f, .28f), face, roundness: .9f, faces: (16, 11), shade: .08f);
        // Head, face and snout reach z = .58, .62 and .72, so each lies in front of the one
        // before. The mouth below reaches .73 and thus stands out of the snout by only .01; a
        // longer snout would swallow it.
        b.Ball(new(0, 1.38f, .54f), radius: new(.26f, .17f, .18f), face.Shade(1.04f), roundness: .9f, faces: (13, 8), shade: .08f);
        b.WithoutInk(() =>
        {
            // The mouth with its lower fangs, and the nostrils.
            b.Ball(new(0, 1.36f, .70f), radius: new(.14f, .05f, .03f), 0x7A2034, faces: (10, 6), shade: 0);
            for (int side = -1; side <= 1; side += 2)
            {
                b.Horn(new(.08f * side, 1.34f, .71f), bend: new(.08f * side, 1.40f, .73f), tip: new(.08f * side, 1.46f, .71f), radius: .035f,
                    Paint.White, faces: (6, 4));
                b.Ball(new(.05f * side, 1.47f, .70f), radius: new(.025f, .018f, .012f), Paint.Ink, faces: (6, 4), shade: 0);
            }
        });
        // Cheeks and mouth are switched off because the snout fills that place and has a mouth of
        // its own.
        Face.Add(b, new(0, 1.62f, .585f), size: .95f, gap: .165f, paint.Eye, dark, Mood.Angry, cheeks: false, mouth: false, curve: .35f);
        // The mane.
        for (int i = 0; i < 7; i++)
        {
            // Seven tufts fan out over the head from -.3 to 3.42 radians. The middle one, at 1.56,
            // points almost straight up, and the outer two point slightly below the horizontal on
            // either side.
            float turn = -.3f + i * .62f;
            b.Horn(new(Cos(turn) * .36f, 1.62f + Sin(turn) * .30f, .04f), bend: new(Cos(turn) * .62f, 1.64f + Sin(turn) * .50f, -.04f),
                tip: new(Cos(turn) * .80f, 1.62f + Sin(turn) * .68f, -.14f), radius: .16f, fur, faces: (8, 5), tipColor: 0xFFD65A);
        }
        // The crown is scaled around its own origin first and then moved, so the size doesn't
        // change the height of 2.04. That is just below the top of the head at 1.62 + .44 = 2.06,
        // so the crown sits on it without a gap.
        b.At(Size(.92f) * Move(0, 2.04f, .12f), () => HatParts.Crown(b, red));
    }

    public static void GhostKing(MeshBuilder b, MonsterPaint paint)
    {
        // The sheet brings the body and the face, and sets joint and gloss for its own use. The
        // loop below therefore chooses both anew.
        Ghost.Sheet(b, paint);
        for (int side = -1; side <= 1; side += 2)
        {
            b.Joint = Limb.Arm(side);
            // This has to be set in each pass: the ghost lights at the end of the first pass leave
            // the gloss at 2.0, and the second arm would glow.
            b.Gloss = .3f;
            // An arm with three claws.
            b.Horn(new(.38f * side, .80f, .08f), bend: new(.74f * side, .98f, .16f), tip: new(.96f * side, .74f, .40f), radius: .15f, paint.Light,
                faces: (9, 6));
            // The claws spread because their tips are .09 apart and their roots only .05.
            for (int i = 0; i < 3; i++)
                b.Horn(new((.88f + .05f * i) * side, .76f, .36f), bend: new((.94f + .07f * i) * side, .74f, .50f),
                    tip: new((.92f + .09f * i) * side, .60f, .58f), radius: .04f, Paint.Ivory, faces: (6, 4));
            // Back to the torso, so that the veil and the lights stay with the body when the arm
            // moves.
            b.Joint = Limb.Torso;
            // A dark veil behind the shoulder, and two ghost lights.
            b.Horn(new(.20f * side, .70f, -.30f), bend: new(.72f * side, 1.10f, -.46f), tip: new(.98f * side, 1.72f, -.42f), radius: .17f,
                paint.Dark, faces: (9, 7), tipColor: paint.Accent);
            b.Gloss = 2.0f;
            // The second light is .30 further out and .44 higher than the first: they rise from
            // .38 to .74 and from .82 to 1.18.
            for (int i = 0; i < 2; i++)
                b.Horn(new((.74f + .30f * i) * side, .38f + .44f * i, -.2f), bend: new((.80f + .30f * i) * side, .56f + .44f * i, -.2f),
                    tip: new((.74f + .30f * i) * side, .74f + .44f * i, -.2f), radius: .10f, paint.Accent, tipColor: Paint.White);
        }
        b.Joint = Limb.Head;
        // The top of the sheet is at .22 + 1.18 = 1.40, so the crown starts just inside it.
        b.At(Size(.95f) * Move(0, 1.38f, 0), () => HatParts.Crown(b, paint.Accent));
        // Strings of pearls that hang from the flat top of an emperor's crown.
        b.Gloss = .5f;
        b.Box(new(0, 1.70f, .04f), half: new(.32f, .035f, .46f), 0x2E2440, bevel: .02f);
        // Five strings of three pearls hang just inside the front edge of the box, which is at z =
        // .04 + .46 = .50. The pearls are .085 apart and .068 thick, which leaves a small gap
        // between them. The lowest, k = 2, takes the accent colour.
        for (int i = -2; i <= 2; i++)
            for (int k = 0; k < 3; k++)
                b.Ball(new(.13f * i, 1.61f - .085f * k, .49f), radius: new(.034f), k == 2 ? paint.Accent : Paint.Gold, faces: (6, 4));
    }

    public static void TreeElder(MeshBuilder b, MonsterPaint paint)
    {
        var (bark, leaf, dark, flower) = (paint.Main, paint.Light, paint.Dark, paint.Accent);
        b.Joint = Limb.Torso;
        b.Gloss = .05f;
        // Trunk and roots.
        b.Lathe(default, top: bark, bottom: dark, depthRatio: .9f, sides: 18, (.62f, 0), (.56f, .10f), (.46f, .40f), (.45f, .90f), (.50f, 1.40f),
            (.40f, 1.80f), (.20f, 1.95f));
        for (int i = 0; i < 6; i++)
        {
            // The roots are 60 degrees apart. Their tips end at a height of .02, almost on the
            // ground.
            float turn = i * PI / 3 + .4f;
            b.Horn(new(Cos(turn) * .40f, .16f, Sin(turn) * .36f), bend: new(Cos(turn) * .74f, .14f, Sin(turn) * .68f),
                tip: new(Cos(turn) * .96f, .02f, Sin(turn) * .88f), radius: .14f, dark, faces: (7, 5));
        }
        // At this height the trunk has a radius of about .48, and the depth ratio of .9 makes that
        // about .43 towards the viewer. The face lies right there, so its z has to follow any
        // change to the trunk's profile.
        Face.Add(b, new(0, 1.20f, .435f), size: 1.25f, gap: .20f, paint.Eye, leaf.Shade(.7f), Mood.Angry, cheeks: false, mouth: false, curve: .30f);
        // The nose, and a beard of leaves.
        b.Horn(new(0, 1.10f, .42f), bend: new(0, 1.08f, .66f), tip: new(.02f, .98f, .74f), radius: .10f, bark.Shade(1.1f), faces: (8, 5));
        // The beard hangs lowest in the middle: the tips are at .40, .34, .28, .34 and .40. The
        // remainder is compared with 0 because in C# -1 % 2 is -1, so a test for 1 would miss the
        // left odd strand.
        for (int i = -2; i <= 2; i++)
            b.Horn(new(.10f * i, .98f, .40f), bend: new(.15f * i, .76f, .52f), tip: new(.11f * i, .40f - .06f * (2 - Abs(i)), .46f), radius: .10f,
                i % 2 == 0 ? leaf : leaf.Shade(.85f), faces: (7, 5));
        b.Joint = Limb.Head;
        // The crown of the tree, with blossoms.
        foreach (var (x, y, z, radius) in ((float, float, float, float)[])[(0, 2.26f, 0, .56f), (-.54f, 2.02f, .06f, .42f),
            (.54f, 2.04f, .04f, .44f), (-.28f, 2.46f, -.16f, .38f), (.32f, 2.48f, -.12f, .36f), (0, 2.06f, -.42f, .46f), (.02f, 2.0f, .34f, .36f)])
            b.Ball(new(x, y, z), radius: new(radius, radius * .86f, radius), leaf, faces: (13, 8), shade: .35f);
        for (int i = 0; i < 10; i++)
        {
            // A step of 2.4 radians is close to the golden angle, so the blossoms spread around
            // the crown without forming rows. Heights repeat after five, but blossoms i and i + 5
            // are still about 32 degrees apart.
            float turn = i * 2.4f;
            b.Ball(new(Cos(turn) * .66f, 2.12f + .10f * (i % 5), Sin(turn) * .50f + .10f), radius: new(.09f), flower, faces: (7, 5), shade: .1f);
        }
        for (int side = -1; side <= 1; side += 2)
        {
            b.Joint = Limb.Arm(side);
            // A branch as an arm, with three fingers and some leaves.
            b.Tube(bark, sides: 9, (new(.40f * side, 1.16f, 0), .14f), (new(.78f * side, 1.22f, .10f), .13f),
                (new(1.02f * side, .90f, .26f), .12f), (new(1.04f * side, .58f, .36f), .13f));
            for (int i = -1; i <= 1; i++)
                b.Horn(new((1.04f + .06f * i) * side, .60f, .36f), bend: new((1.06f + .14f * i) * side, .42f, .48f),
                    tip: new((1.04f + .18f * i) * side, .28f, .58f), radius: .07f, dark, faces: (7, 4));
            b.Ball(new(.74f * side, 1.36f, .06f), radius: new(.20f, .14f, .18f), leaf, faces: (10, 6), shade: .3f);
        }
    }

    public static void Octopus(MeshBuilder b, MonsterPaint paint)
    {
        var (skin, light, dark) = (paint.Main, paint.Light, paint.Dark);
        b.Joint = Limb.Torso;
        b.Gloss = .7f;
        // Head, body and three light spots.
        b.Ball(new(0, 1.22f, -.06f), radius: new(.66f, .64f, .58f), skin, roundness: .95f, faces: (22, 14), shade: .2f);
        b.Ball(new(0, .74f, .04f), radius: new(.48f, .30f, .44f), skin, roundness: .95f, faces: (16, 9), shade: .2f);
        foreach (var (x, y, z) in ((float, float, float)[])[(-.34f, 1.60f, .26f), (.38f, 1.56f, .24f), (.10f, 1.78f, .14f)])
            b.Ball(new(x, y, z), radius: new(.10f, .08f, .08f), light, faces: (9, 6), shade: 0);
        Face.Add(b, new(0, 1.06f, .53f), size: 1.4f, gap: .25f, paint.Eye, dark, Mood.Angry, mouth: false, curve: .40f);
        // The funnel below the eyes.
        b.Ball(new(0, .80f, .50f), radius: new(.10f, .11f, .08f), light, faces: (10, 7), shade: .1f);
        // The dark opening reaches z = .595 and the funnel .58, so it shows as a thin disc in
        // front.
        b.WithoutInk(() => b.Ball(new(0, .80f, .575f), radius: new(.05f, .06f, .02f), 0x3A1E4A, faces: (8, 6), shade: 0));
        // Eight arms with suckers. Those in front move like arms, those behind like legs.
        for (int i = 0; i < 8; i++)
        {
            // The offset of PI / 8 keeps every arm off the axes, so x and z are never 0 and the
            // choice of side and joint is clear. Arms 0 to 3 lie in front and 4 to 7 behind, and
            // each of the four joints gets two.
            float turn = PI / 8 + i * PI / 4, x = Cos(turn), z = Sin(turn);
            int side = x > 0 ? 1 : -1;
            b.Joint = z > 0 ? Limb.Arm(side) : Limb.Leg(side);
            // Even arms raise their tips to .18 + .46 = .64, odd ones only to .32. The last point
            // lies further in than the one before it, 1.28 against 1.40, so the ends curl back.
            float lift = i % 2 == 0 ? .46f : .14f;
            b.Tube(ring => ring % 2 == 0 ? skin : skin.Shade(.88f), sides: 8, (new(x * .30f, .62f, z * .28f), .17f),
                (new(x * .64f, .40f, z * .60f), .16f), (new(x * .98f, .12f, z * .92f), .14f), (new(x * 1.26f, .16f, z * 1.16f), .11f),
                (new(x * 1.40f, .14f + lift * .6f, z * 1.22f), .08f), (new(x * 1.28f, .18f + lift, z * 1.10f), .045f));
            // The .10 is added after z is scaled, which moves the suckers towards the viewer on
            // the rear arms too.
            for (int k = 0; k < 3; k++)
                b.Ball(new(x * (.74f + .24f * k), .20f - .05f * k, z * (.70f + .22f * k) + .10f), radius: new(.05f, .04f, .05f), light,
                    faces: (6, 4), shade: 0);
        }
        b.Joint = Limb.Head;
        b.At(Size(1.1f) * Roll(-.12f) * Move(.06f, 1.86f, -.06f), () => HatParts.Crown(b, 0x4AD0E8));
    }

    public static void Spider(MeshBuilder b, MonsterPaint paint)
    {
        var (body, mark, dark, poison) = (paint.Main, paint.Light, paint.Dark, paint.Accent);
        b.Joint = Limb.Back;
        b.Gloss = .6f;
        // The abdomen with a mark like an hourglass, and a row of poison blisters.
        b.Ball(new(0, .98f, -.66f), radius: new(.68f, .62f, .70f), body, roundness: .95f, faces: (20, 13), shade: .25f);
        // The outline is drawn flat around the origin, with its waist at x = .07 and -.07. It is
        // then tilted back to follow the curve of the abdomen, and only after that moved into
        // place.
        b.At(Pitch(-.60f) * Move(0, 1.52f, -.42f), () =>
            b.Plate(default, Outline.FromXY(0, -.30f, .20f, -.08f, .07f, .0f, .20f, .12f, 0, .32f, -.20f, .12f, -.07f, .0f, -.20f, -.08f),
                halfDepth: .05f, bevel: .03f, mark));
        // The blisters form an arch: the middle one is at 1.34, the outer ones at 1.18.
        for (int i = 0; i < 5; i++)
            b.Ball(new((i - 2) * .24f, 1.34f - .08f * Abs(i - 2), -1.02f), radius: new(.10f), poison, faces: (8, 5), shade: .1f);
        b.Joint = Limb.Torso;
        // Breast and head.
        b.Ball(new(0, .72f, .10f), radius: new(.40f, .32f, .38f), dark, roundness: .95f, faces: (14, 9), shade: .25f);
        b.Joint = Limb.Head;
        b.Ball(new(0, .80f, .56f), radius: new(.42f, .37f, .35f), body, roundness: .95f, faces: (18, 12), shade: .15f);
        Face.Add(b, new(0, .82f, .87f), size: 1, gap: .17f, paint.Eye, mark, Mood.Angry, cheeks: false, mouth: false);
        b.WithoutInk(() =>
        {
            // Four more eyes.
            b.Gloss = 2.1f;
            for (int side = -1; side <= 1; side += 2)
                for (int i = 0; i < 2; i++)
                    b.Ball(new((.10f + .16f * i) * side, 1.06f + .03f * i, .80f - .08f * i), radius: new(.045f), paint.Eye, faces: (7, 5), shade: 0);
        });
        // The gloss of 2.1 for the extra eyes outlasts the block without ink, so it is taken back
        // here.
        b.Gloss = .6f;
        b.At(Size(.62f) * Move(0, 1.16f, .52f), () => HatParts.Crown(b, poison));
        for (int side = -1; side <= 1; side += 2)
        {
            // Needed in the second pass, where the joint is still that of the last leg and the
            // fang would move with it.
            b.Joint = Limb.Head;
            // A fang, then four legs.
            b.Horn(new(.12f * side, .62f, .84f), bend: new(.17f * side, .48f, .98f), tip: new(.07f * side, .34f, .96f), radius: .06f, mark,
                faces: (7, 5), tipColor: poison);
            for (int i = 0; i < 4; i++)
            {
                // Eight legs share four joints: the front two on each side move as an arm, the
                // rear two as a leg.
                b.Joint = i < 2 ? Limb.Arm(side) : Limb.Leg(side);
                // The legs start close together but spread out: z runs through .62, .18, -.26 and
                // -.70, and the reach through 1.05, 1.15, 1.25 and 1.05, so the third leg
                // stretches furthest to the side.
                float z = .62f - i * .44f, reach = 1.05f + .10f * (i % 3);
                // Each leg climbs from .70 to a knee at 1.26, above the head's centre, and drops
                // to a foot at .02. Ring 2 is that highest point, so the mark colour forms a band
                // at the knee.
                b.Tube(ring => ring == 2 ? mark : body, sides: 7, (new(.28f * side, .70f, .18f - .10f * i), .08f),
                    (new(reach * .62f * side, 1.22f, z * .8f), .085f), (new(reach * .80f * side, 1.26f, z), .085f),
                    (new(reach * 1.16f * side, .56f, z * 1.3f), .06f), (new(reach * 1.22f * side, .02f, z * 1.4f), .025f));
            }
        }
    }
}
