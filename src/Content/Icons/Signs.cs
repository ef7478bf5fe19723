/*
 * Models icon motifs from simple solids, which each drawing method adds to the MeshBuilder that
 * the caller passes in. The outlines at the top are plain point lists that can go straight into a
 * plate or be resized first with Scaled. The methods return nothing and share no state except the
 * builder, whose gloss stays at the last value set, so statements can't be reordered freely and a
 * caller has to set its own gloss before adding more. Products of transforms apply from left to
 * right: size or turn first, then move.
 */
using Toybox.Content.Figures;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Icons;

/// <summary>The icons of skills and buffs.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; an icon reaches about one unit to each side. A surface is given by functions of u
/// (across) and v (up), both from 0 to 1. A gloss holds for all following solids, until the next one is set. From a gloss of 2 on, parts
/// glow. Solids without ink have no dark outline.
/// </remarks>
internal static class Signs
{
    /// <summary>
    /// Pairs of x and y, counterclockwise as the viewer sees them, like the other outlines written
    /// out here. The arrays are shared and their elements can be overwritten, so make a changed
    /// shape as a new array, as Scaled does.
    /// </summary>
    public static readonly Vector2[] Chevron = Outline.FromXY(-.70f, -.38f, 0, .02f, .70f, -.38f, .70f, .06f, 0, .52f, -.70f, .06f);
    public static readonly Vector2[] Bolt = Outline.FromXY(-.05f, -.98f, .55f, .16f, .12f, .18f, .38f, .95f, -.30f, .95f, -.55f, -.10f, -.08f, -.12f);
    public static readonly Vector2[] Shield = Outline.FromXY(0, -.46f, .34f, -.18f, .38f, .32f, 0, .44f, -.38f, .32f, -.34f, -.18f);

    /// <summary>
    /// Scales about the origin, not about the middle of the shape: at .5, the lowest point of Bolt
    /// goes from (-.05, -.98) to (-.025, -.49).
    /// </summary>
    public static Vector2[] Scaled(Vector2[] outline, float size) => [.. outline.Select(p => p * size)];

    /// <summary>A thick plate with the shape of an outline.</summary>
    public static void FlatSign(MeshBuilder b, Vector2[] outline, Rgba color, float gloss = .8f)
    {
        b.Gloss = gloss;
        b.Plate(default, outline, halfDepth: .20f, bevel: .10f, color, edgeColor: color.Shade(.62f), dome: .05f);
    }

    /// <summary>Two arrows above one another, pointing up or down.</summary>
    public static void Chevrons(MeshBuilder b, Rgba dark, Rgba light, bool down = false)
    {
        b.Gloss = .5f;
        for (int i = 0; i < 2; i++)
        {
            // Pointing up, the arrows sit at -.35 and .27; pointing down, at .35 and -.27. So the
            // light second one leads in either direction, and it also stands .1 further in front.
            // The step of .62 exceeds the arrow's thickness of .50 in the middle, which leaves a
            // gap of .12.
            float y = (-.35f + i * .62f) * (down ? -1 : 1);
            b.Plate(new(0, y, .1f * i), down ? Outline.Turned(Chevron, PI) : Chevron, halfDepth: .18f, bevel: .09f, i == 0 ? dark : light,
                edgeColor: dark.Shade(.66f));
        }
    }

    /// <summary>
    /// The arrow points down: the head hangs at the lower end of the shaft and the feathers sit at
    /// the upper end.
    /// </summary>
    public static void Arrow(MeshBuilder b, Rgba feathers)
    {
        b.Gloss = .1f;
        b.Box(new(0, .05f, 0), half: new(.055f, .78f, .055f), Paint.Wood, bevel: .02f);
        b.Gloss = 1;
        b.Plate(new(0, -.86f, 0), Outline.FromXY(0, -.30f, .20f, .14f, 0, .06f, -.20f, .14f), halfDepth: .06f, bevel: .035f, Paint.Steel);
        // Back to dull, or the feathers would shine like the steel head.
        b.Gloss = .1f;
        var feather = Outline.FromXY(-.10f, -.20f, .10f, -.06f, .10f, .28f, -.10f, .14f);
        // The feather reaches from x = .02 to .22, so its inner edge is sunk into the shaft, which
        // is .055 wide to each side.
        b.Plate(new(.12f, .68f, 0), feather, halfDepth: .035f, bevel: .02f, feathers);
        b.Plate(new(-.12f, .68f, 0), Outline.Mirrored(feather), halfDepth: .035f, bevel: .02f, feathers);
    }

    public static void Flame(MeshBuilder b, Rgba outer, Rgba middle, Rgba core)
    {
        // The depths are staggered so that the inner colours stay visible: z plus radius gives .60
        // for the outer flame, .70 for the middle one and .78 for the core. Moved back or made
        // thinner, an inner flame would vanish inside the larger one.
        b.Gloss = 2.0f;
        b.Horn(new(0, -.85f, 0), bend: new(.18f, .1f, 0), tip: new(-.08f, 1.05f, 0), radius: .60f, outer, faces: (14, 9));
        b.Horn(new(-.34f, -.62f, .1f), bend: new(-.58f, 0, .1f), tip: new(-.46f, .55f, .1f), radius: .27f, outer.Shade(1.1f), faces: (10, 7));
        b.Horn(new(.36f, -.62f, .1f), bend: new(.58f, -.06f, .1f), tip: new(.54f, .42f, .1f), radius: .25f, outer.Shade(1.1f), faces: (10, 7));
        b.Horn(new(0, -.72f, .34f), bend: new(.06f, -.1f, .34f), tip: new(-.02f, .50f, .34f), radius: .36f, middle, faces: (12, 7));
        b.Horn(new(0, -.68f, .56f), bend: new(.03f, -.3f, .56f), tip: new(0, .06f, .56f), radius: .22f, core, faces: (10, 6));
    }

    /// <summary>A weapon with the bright trace of its stroke.</summary>
    public static void BladeStroke(MeshBuilder b, Weapon weapon, Rgba light)
    {
        GearIcons.DiagonalWeapon(b, weapon, size: 1.45f, turn: -.7f, y: -.55f);
        b.Gloss = 2.2f;
        b.WithoutInk(() =>
        {
            // A crescent, narrow at both ends. As a surface has only a front, it is drawn twice, once in the other direction.
            foreach (bool isBack in (bool[])[false, true])
                b.Surface(faces: (18, 2), (u, v) =>
                {
                    // The angle runs from -.75 to 1.75 radians. The sine makes the width 0 at both
                    // ends and .30 halfway, where the crescent spans radii from 1 (v = 0, in the
                    // light's colour) to .70 (v = 1, white). Reversing u for the back turns the
                    // surface round without changing its shape.
                    float along = isBack ? 1 - u : u, turn = -.75f + along * 2.5f, width = Sin(along * PI) * .30f;
                    return new(.05f + Cos(turn) * (1 - width * v), Sin(turn) * (1 - width * v), isBack ? .30f : .34f);
                }, (_, v) => Rgba.Mix(light, Paint.White, v));
        });
    }

    public static void Snowflake(MeshBuilder b, Rgba color)
    {
        b.Gloss = 1;
        // Six arms, 60 degrees apart. Each is built upright, and the roll about the origin puts it
        // in its place.
        for (int i = 0; i < 6; i++)
            b.At(Roll(i * PI / 3), () =>
            {
                b.Box(new(0, .46f, 0), half: new(.075f, .44f, .075f), color, bevel: .03f);
                // A pair of twigs for each arm: each tilts about its own middle and is then moved
                // up to .66. In the other order it would swing round the centre of the flake.
                for (int side = -1; side <= 1; side += 2)
                    b.At(Roll(-.9f * side) * Move(.13f * side, .66f, 0), () => b.Box(default, half: new(.055f, .17f, .06f), color, bevel: .02f));
            });
        // Covers the middle, where the inner ends of the arms meet.
        b.Ball(default, radius: new(.18f, .18f, .14f), Paint.White, faces: (10, 7));
    }

    /// <summary>Three gusts: each is a straight line whose end is rolled up.</summary>
    public static void Wind(MeshBuilder b, Rgba color)
    {
        b.Gloss = .6f;
        for (int i = 0; i < 3; i++)
        {
            // The gusts lie at heights .48, .02 and -.44. The middle one is longer, and the lowest
            // curls down instead of up.
            float y = .48f - i * .46f, length = i == 1 ? .95f : .68f, up = i == 2 ? -1 : 1;
            // The colour goes from white at ring 0 to the full colour at ring 9, so the divisor
            // must stay one less than the number of points.
            b.Tube(ring => Rgba.Mix(Paint.White, color, ring / 9f), sides: 9, [.. Enumerable.Range(0, 10).Select(k =>
            {
                // Points 0 to 3 form the line and 4 to 9 the curl. At k = 4 the angle is -PI / 2,
                // which gives x = length - .30 and the height y, just where the line would arrive,
                // so there is no kink. The tube swells from .035 to about .13 and thins to .07 at
                // the end.
                bool isStraight = k < 4;
                if (isStraight) return (new Vector3(-.92f + (length + .62f) * k / 4f, y, i * .08f), .035f + .025f * k);
                float turn = -PI / 2 + (k - 4) * .82f;
                return (new Vector3(-.30f + length + Cos(turn) * .24f, y + up * (.24f + Sin(turn) * .24f), i * .08f), .13f - .012f * (k - 4));
            })]);
        }
    }

    public static void Drop(MeshBuilder b, Rgba color, bool withSkull)
    {
        b.Gloss = 1;
        b.Ball(new(0, -.18f, 0), radius: new(.64f, .60f, .55f), color, faces: (20, 13), shade: .3f);
        // The foot of the horn lies inside the ball, which is about .57 wide to each side at that
        // height, so only the tapering tip emerges.
        b.Horn(new(0, .1f, 0), bend: new(0, .6f, 0), tip: new(.08f, .98f, 0), radius: .42f, color, faces: (14, 7));
        if (withSkull)
            b.WithoutInk(() =>
            {
                // Dull, so that the holes of the face look dark. They are solids that stick
                // slightly out of the ball, not cuts.
                b.Gloss = 0;
                for (int side = -1; side <= 1; side += 2)
                    b.Ball(new(.23f * side, -.10f, .50f), radius: new(.15f, .18f, .08f), Paint.Ink, faces: (10, 8), shade: 0);
                b.Ball(new(0, -.34f, .53f), radius: new(.06f, .05f, .05f), Paint.Ink, faces: (8, 6), shade: 0);
                for (int i = -1; i < 2; i++) b.Box(new(i * .12f, -.55f, .46f), half: new(.035f, .08f, .05f), Paint.Ink, bevel: .01f);
            });
        // Needed after the skull, which leaves the gloss at 0; otherwise the beads would be dull
        // in that case only.
        b.Gloss = 1;
        b.Bead(new(.72f, .42f, .1f), radius: .14f, Rgba.Mix(color, Paint.White, .4f));
        b.Bead(new(-.70f, .50f, .1f), radius: .10f, Rgba.Mix(color, Paint.White, .4f));
    }

    public static void Sun(MeshBuilder b, Rgba color, Rgba core)
    {
        b.Gloss = 2.05f;
        b.Plate(default, Outline.Star(12, outer: .98f, inner: .66f), halfDepth: .12f, bevel: .06f, color, edgeColor: color.Shade(.75f));
        // Its front reaches z = .34, ahead of the star's .12, and its radius of .50 stays within
        // the inner corners at .66.
        b.Ball(new(0, 0, .10f), radius: new(.50f, .50f, .24f), core, shade: .1f);
    }

    /// <summary>Three stars in a ring, for a stunned fighter.</summary>
    public static void Stars(MeshBuilder b)
    {
        b.Gloss = .8f;
        for (int i = 0; i < 3; i++)
        {
            // About a third of a full turn for each star. The positions form a flattened ring, and
            // the negated sine puts the lower stars nearer: the last one, at the bottom, comes to
            // z = .4.
            float turn = i * 2.09f + .5f;
            b.At(Size(i == 0 ? .72f : .62f) * Move(Cos(turn) * .62f, Sin(turn) * .34f + .02f, Sin(-turn) * .4f), () =>
                b.Plate(default, Outline.Star(5, outer: .72f, inner: .36f), halfDepth: .14f, bevel: .09f, 0xFFD94A, edgeColor: 0xE8962C, dome: .10f));
        }
        b.Gloss = 2;
        b.At(Pitch(.55f), () => b.Ring(default, radius: .80f, tubeRadius: .045f, 0xFFF3B0, faces: (30, 5)));
    }

    public static void Skull(MeshBuilder b, Rgba glow)
    {
        b.Gloss = .4f;
        b.Ball(new(0, .14f, 0), radius: new(.70f, .64f, .60f), Paint.Ivory, roundness: .95f, faces: (18, 12), shade: .15f);
        b.Box(new(0, -.52f, .14f), half: new(.36f, .22f, .30f), Paint.Ivory, bevel: .08f);
        b.WithoutInk(() =>
        {
            // Only the eyes glow; the gloss must drop to 0 before the nose and the gaps between
            // the teeth.
            b.Gloss = 2.2f;
            for (int side = -1; side <= 1; side += 2)
                b.Ball(new(.27f * side, .06f, .53f), radius: new(.18f, .21f, .08f), glow, faces: (10, 8), shade: 0);
            b.Gloss = 0;
            b.Ball(new(0, -.20f, .58f), radius: new(.07f, .09f, .04f), Paint.Ink, faces: (8, 6), shade: 0);
            // The jaw's front is at z = .44, so these bars stick out by only .02. Further back
            // they would disappear in it.
            for (int i = -1; i <= 1; i++) b.Box(new(i * .17f, -.54f, .44f), half: new(.03f, .13f, .02f), Paint.Ink, bevel: .01f);
        });
    }

    /// <summary>Three letters Z, for sleep.</summary>
    public static void Letters(MeshBuilder b, Rgba color)
    {
        b.Gloss = .5f;
        float size = .52f;
        foreach (var (x, y) in ((float, float)[])[(-.46f, -.40f), (.06f, .06f), (.58f, .52f)])
        {
            // Sizes are .52, .44 and .36. Scaling comes before the move, so the spacing doesn't
            // shrink along with the letters.
            b.At(Size(size) * Move(x, y, 0), () =>
                b.Plate(default, Outline.FromXY(-.55f, -.60f, .55f, -.60f, .55f, -.28f, -.02f, -.28f, .55f, .30f, .55f, .60f, -.55f, .60f, -.55f,
                    .28f, .02f, .28f, -.55f, -.30f), halfDepth: .16f, bevel: .06f, color, edgeColor: color.Shade(.62f)));
            size -= .08f;
        }
    }

    /// <summary>Lips with a cross of tape on them, for silence.</summary>
    public static void Lips(MeshBuilder b)
    {
        b.Gloss = .6f;
        b.Ball(default, radius: new(.74f, .58f, .30f), 0xFFD9B8, roundness: .9f, faces: (18, 11), shade: .1f);
        b.Gloss = .8f;
        b.Ball(new(0, -.06f, .24f), radius: new(.42f, .20f, .14f), 0xE0607A, roundness: .9f, faces: (14, 8), shade: .2f);
        b.Gloss = .2f;
        // Two strips, tilted .75 radians either way. They reach z = .49, in front of the lips at
        // .38.
        for (int side = -1; side <= 1; side += 2)
            b.At(Roll(.75f * side) * Move(0, -.04f, .42f), () => b.Box(default, half: new(.72f, .11f, .07f), 0xF2F2FA, bevel: .03f));
    }

    public static void Clover(MeshBuilder b)
    {
        b.Gloss = .5f;
        // The move comes before the roll, so the leaves spread round the centre at 45, 135, 225
        // and 315 degrees. That leaves the space straight below free for the stem, and opposite
        // leaves share a green.
        for (int i = 0; i < 4; i++)
            b.At(Size(.60f) * Move(0, .46f, 0) * Roll(i * PI / 2 + PI / 4), () =>
                b.Plate(default, Outline.Heart(size: .80f, corners: 22), halfDepth: .16f, bevel: .07f,
                    i % 2 == 0 ? 0x6AD06A : 0x8AE07A, edgeColor: 0x2E8E4A, dome: .08f));
        b.Horn(new(0, -.10f, -.1f), bend: new(.08f, -.6f, -.1f), tip: new(.30f, -1.0f, -.1f), radius: .08f, 0x3A9A4A, faces: (7, 5));
    }
}
