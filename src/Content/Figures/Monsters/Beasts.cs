/*
 * Builds three animals out of simple solids, which each method adds to the mesh builder it is
 * given. A method picks its colours from the paint, then goes from joint to joint: it sets Joint,
 * so that the next solids move with that limb of the shared rig, and Gloss, and then adds the
 * solids. Both settings stay on the builder, so moving a block can change the joint or shine of
 * what follows. Tiger and Tortoise get their legs from Wolf.Paws, and Tiger hands its head to
 * TigerHead. Paired pieces come from loops in which side, -1 or 1, mirrors x.
 */
using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Monsters;

/// <summary>The three beasts that go along with a team.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. The points of a lathe are (radius, height). Gloss and joint
/// hold for all following solids, until they are set again.
/// </remarks>
internal static class Beasts
{
    /// <summary>
    /// The body is also the head: the face is added while the joint is Torso, and only the crest
    /// follows Head.
    /// </summary>
    public static void Phoenix(MeshBuilder b, MonsterPaint paint)
    {
        var (red, yellow, orange) = (paint.Main, paint.Light, paint.Accent);
        b.Joint = Limb.Torso;
        b.Gloss = .15f;
        // Body, breast and face, then the beak.
        b.Ball(new(0, .62f, 0), radius: new(.46f, .46f, .42f), red, roundness: .95f, faces: (20, 13), shade: .15f);
        // The front of this ball is at z = .16 + .29 = .45, beyond the .42 of the red body, so it
        // shows as a breast while its back stays hidden inside.
        b.Ball(new(0, .50f, .16f), radius: new(.33f, .33f, .29f), yellow, faces: (14, 9), shade: .2f);
        // Taken as a plain ellipsoid, the body has its surface at z = .42 * sqrt(1 - (.16 /
        // .46)²), about .394, at this height. The face has to move along if the body changes.
        Face.Add(b, new(0, .78f, .395f), size: 1, gap: .19f, paint.Eye, paint.Dark, mouth: false);
        b.Gloss = .4f;
        b.Horn(new(0, .70f, .38f), bend: new(0, .72f, .52f), tip: new(0, .62f, .58f), radius: .08f, 0xFFB02C, faces: (8, 5));
        // The crest.
        b.Joint = Limb.Head;
        b.Gloss = .15f;
        // The tips are at x = -.34, 0 and .34, the middle one .08 higher.
        for (int i = -1; i < 2; i++)
            b.Horn(new(.08f * i, 1.02f, 0), bend: new(.16f * i, 1.32f, .04f), tip: new(.34f * i, 1.50f - .08f * Abs(i), -.06f), radius: .09f,
                orange, faces: (7, 5), tipColor: yellow);
        for (int side = -1; side <= 1; side += 2)
        {
            // The feathers of a wing.
            b.Joint = Limb.Arm(side);
            for (int i = 0; i < 4; i++)
            {
                // The angles are .75, .33, -.09 and -.51 radians, so the feathers fan out from top
                // to bottom: the first tip is at a height of about 1.10, the last at about .38.
                float turn = .75f - i * .42f;
                b.Horn(new(.38f * side, .74f - .05f * i, -.02f), bend: new(side * (.38f + Cos(turn) * .36f), .74f + Sin(turn) * .40f + .08f,
                    -.08f), tip: new(side * (.38f + Cos(turn) * .72f), .68f + Sin(turn) * .62f, -.14f), radius: .05f, i % 2 == 0 ? red : orange,
                    faces: (8, 5), flatness: 2.6f, rootExtra: .01f, tipColor: yellow);
            }
            // A leg with three toes.
            b.Joint = Limb.Leg(side);
            // The leg ends at .22, inside the body, which hides its upper end.
            b.Lathe(new(.16f * side, 0, 0), top: yellow, bottom: 0xE89A2C, sides: 8, (.04f, .05f), (.045f, .22f));
            for (int i = -1; i < 2; i++)
                b.Horn(new(.16f * side, .05f, .02f), bend: new(.16f * side + .05f * i, .07f, .12f), tip: new(.16f * side + .09f * i, .03f, .19f),
                    radius: .03f, 0xE89A2C, faces: (5, 3));
        }
        // The tail feathers, each with an eye as on a peacock.
        b.Joint = Limb.Back;
        for (int i = 0; i < 5; i++)
        {
            // The angles go from -.84 to .84 around the upright middle feather. The tips drop by
            // .22 per step from the middle, from 1.42 to .98.
            float turn = (i - 2) * .42f;
            // Set anew in each pass, because the eye of the previous feather left the gloss at .8.
            b.Gloss = .15f;
            b.Horn(new(0, .50f, -.34f), bend: new(Sin(turn) * .55f, .92f, -.78f), tip: new(Sin(turn) * 1.10f, 1.42f - Abs(i - 2) * .22f, -.72f),
                radius: .055f, red, faces: (8, 7), flatness: 2.6f, rootExtra: .01f, tipColor: yellow);
            b.Gloss = .8f;
            // Slightly below the tip of the feather and .04 in front of it, so that the feather
            // doesn't cover the eye.
            b.Ball(new(Sin(turn) * 1.02f, 1.33f - Abs(i - 2) * .21f, -.68f), radius: new(.07f, .09f, .04f), 0x4AD0E8, faces: (8, 6));
        }
    }

    public static void Tiger(MeshBuilder b, MonsterPaint paint)
    {
        var (white, stripe, jade) = (paint.Main, paint.Dark, paint.Accent);
        b.Joint = Limb.Torso;
        b.Gloss = .1f;
        // Body and legs, and three stripes across the back.
        b.Ball(new(0, .46f, -.10f), radius: new(.33f, .33f, .42f), white, roundness: .95f, shade: .2f);
        Wolf.Paws(b, x: .21f, z: .24f, height: .32f, radius: .105f, white, paint.Light);
        // The legs belong to other joints, so Torso is set again before the stripes and the
        // collar.
        b.Joint = Limb.Torso;
        // The stripes are at z = -.02, -.19 and -.36 with radii .318, .306 and .294, as the body
        // narrows to the rear. The lambda reads the loop's own i, so it must run within its pass.
        for (int i = 0; i < 3; i++)
            b.At(Pitch(PI / 2) * Move(0, .46f, -.02f - .17f * i), () =>
                b.Ring(default, radius: .318f - .012f * i, tubeRadius: .028f, stripe, faces: (18, 5), arc: .5f));
        // A collar with a jade pendant, and small wings.
        b.Gloss = .7f;
        b.At(Pitch(.3f) * Move(0, .68f, .10f), () => b.Ring(default, radius: .27f, tubeRadius: .06f, Paint.Gold, faces: (18, 6)));
        b.Ball(new(0, .58f, .40f), radius: new(.10f, .12f, .05f), jade, faces: (10, 7));
        // These wings stay on Torso: the arm joints are the front legs here, and wings on them
        // would swing with each step.
        for (int side = -1; side <= 1; side += 2)
            b.Horn(new(.26f * side, .62f, -.12f), bend: new(.52f * side, .86f, -.22f), tip: new(.66f * side, 1.02f, -.5f), radius: .05f, jade,
                faces: (8, 5), flatness: 2.4f, rootExtra: .01f, tipColor: 0xD8FFF0);
        // The tail with its dark tip.
        b.Joint = Limb.Back;
        b.Gloss = .1f;
        // The tube starts inside the body, whose back is at z = -.52, and the dark ball, wider
        // than the tube, covers its other end.
        b.Tube(white, sides: 8, (new(0, .50f, -.48f), .06f), (new(.12f, .52f, -.80f), .075f), (new(.30f, .86f, -.88f), .08f),
            (new(.22f, 1.14f, -.78f), .06f));
        b.Ball(new(.21f, 1.18f, -.77f), radius: new(.10f, .12f, .10f), stripe, faces: (8, 6));
        TigerHead(b, paint);
    }

    /// <summary>
    /// Expects the low gloss that Tiger set for the tail, and sets the joint itself.
    /// </summary>
    private static void TigerHead(MeshBuilder b, MonsterPaint paint)
    {
        var (white, stripe) = (paint.Main, paint.Dark);
        b.Joint = Limb.Head;
        b.Ball(new(0, 1.02f, .16f), radius: new(.50f, .43f, .42f), white, roundness: .92f, faces: (22, 14), shade: .08f);
        for (int side = -1; side <= 1; side += 2)
        {
            // The ear and its inner side, half of the snout, two stripes and a tuft on the cheek.
            b.Ball(new(.36f * side, 1.38f, .08f), radius: new(.15f, .15f, .08f), white, faces: (12, 8));
            // Reaches z = .19, the ear behind it only .16, so the pink stays visible.
            b.Ball(new(.36f * side, 1.37f, .14f), radius: new(.09f, .09f, .05f), 0xFFB8C8, faces: (10, 6));
            b.Ball(new(.10f * side, .87f, .54f), radius: new(.13f, .10f, .10f), white, faces: (10, 7), shade: .05f);
            for (int i = 0; i < 2; i++)
                b.Horn(new(.44f * side, .98f - .14f * i, .32f), bend: new(.54f * side, .97f - .15f * i, .22f),
                    tip: new(.56f * side, .93f - .15f * i, .05f), radius: .05f, stripe, faces: (6, 4));
            b.Horn(new(.34f * side, .86f, .30f), bend: new(.54f * side, .82f, .28f), tip: new(.66f * side, .68f, .24f), radius: .11f, white,
                faces: (7, 4));
        }
        b.Gloss = .8f;
        // The nose, and three stripes on the forehead.
        b.Ball(new(0, .95f, .63f), radius: new(.05f, .036f, .03f), 0xF2708A, faces: (8, 5), shade: 0);
        // Back to dull fur after the shiny nose, for the stripes and the face.
        b.Gloss = .1f;
        for (int i = -1; i <= 1; i++)
            b.Horn(new(i * .13f, 1.30f, .45f), bend: new(i * .14f, 1.40f, .34f), tip: new(i * .15f, 1.46f, .18f), radius: .042f, stripe,
                faces: (6, 4));
        Face.Add(b, new(0, 1.05f, .535f), size: 1, gap: .21f, paint.Eye, stripe, mouth: false);
    }

    public static void Tortoise(MeshBuilder b, MonsterPaint paint)
    {
        // The paint has other roles here: Light colours the plates and Dark the shell.
        var (skin, scale, shell) = (paint.Main, paint.Light, paint.Dark);
        b.Joint = Limb.Torso;
        b.Gloss = .25f;
        // The shell, its golden rim, and six plates on it.
        b.Lathe(new(0, .22f, -.08f), top: shell.Shade(1.35f), bottom: shell.Shade(.8f), depthRatio: 1.05f, sides: 24, (.40f, -.04f), (.60f, 0),
            (.64f, .08f), (.56f, .28f), (.38f, .44f), (.18f, .52f), (0, .54f));
        b.Gloss = .5f;
        // With the centre and depth ratio of the shell, the rim keeps an even distance: its radius
        // of .67 stands out .03 beyond the widest .64.
        b.Lathe(new(0, .22f, -.08f), top: Paint.Gold, bottom: Paint.Gold.Shade(.8f), depthRatio: 1.05f, sides: 24, (.60f, -.02f), (.67f, .02f),
            (.67f, .08f), (.62f, .10f));
        b.Gloss = .25f;
        for (int i = 0; i < 6; i++)
        {
            // The plates are 60 degrees apart, with an offset of .5 radians. The yaw cancels out
            // at a turn of PI / 2, the front, so each plate faces outwards; the pitch then tilts
            // it upwards.
            float turn = i * PI / 3 + .5f;
            b.At(Pitch(-.85f) * Yaw(-turn + PI / 2) * Move(Cos(turn) * .46f, .52f, Sin(turn) * .48f - .08f), () =>
                b.Plate(default, Outline.Oval(corners: 6, .16f, .16f), halfDepth: .03f, bevel: .025f, scale, edgeColor: shell));
        }
        // Each crystal leans away from the middle in proportion to its position: x = .18 gives a
        // roll of -.216. The first has its widest radius, .16, at a height of .155 and its tip at
        // .62.
        b.Gloss = 1;
        // Crystals on top of the shell.
        foreach (var (x, y, z, radius, height) in ((float, float, float, float, float)[])[(0, .70f, -.08f, .16f, .62f),
            (.18f, .66f, -.02f, .11f, .38f), (-.19f, .66f, -.10f, .11f, .42f), (.02f, .66f, .12f, .09f, .28f)])
            b.At(Roll(-x * 1.2f) * Pitch(z * 1.2f) * Move(x, y, z), () => b.Lathe(default, top: paint.Accent, bottom: 0x3FA0E0, sides: 6,
                (radius * .7f, 0), (radius, height * .25f), (radius * .75f, height * .7f), (0, height)));
        b.Gloss = .1f;
        Wolf.Paws(b, x: .38f, z: .32f, height: .24f, radius: .12f, skin, skin.Shade(.9f));
        // The tail.
        b.Joint = Limb.Back;
        // The root lies inside the shell, so no gap shows.
        b.Horn(new(0, .25f, -.66f), bend: new(0, .26f, -.86f), tip: new(.1f, .38f, -1.0f), radius: .08f, skin);
        b.Joint = Limb.Head;
        // Head and neck, then two small horns.
        b.Ball(new(0, .62f, .62f), radius: new(.38f, .34f, .34f), skin, roundness: .95f, faces: (20, 13), shade: .1f);
        // The neck starts inside the shell and ends inside the head, which hides both ends. It
        // moves with the head.
        b.Horn(new(0, .35f, .35f), bend: new(0, .38f, .5f), tip: new(0, .5f, .6f), radius: .2f, skin);
        // Darkened skin takes the place of paint.Dark, which is the colour of the shell here.
        Face.Add(b, new(0, .66f, .925f), size: .92f, gap: .155f, paint.Eye, skin.Shade(.5f));
        b.Gloss = .5f;
        for (int side = -1; side <= 1; side += 2)
            b.Horn(new(.20f * side, .90f, .56f), bend: new(.28f * side, 1.06f, .5f), tip: new(.36f * side, 1.10f, .36f), radius: .06f, Paint.Gold,
                faces: (7, 5));
    }
}
