using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Monsters;

/// <summary>A floating ghost with a small hat and a lantern.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. The points of a lathe are (radius, height). A surface is given
/// by functions of u (across) and v (up), both from 0 to 1. Gloss and joint hold for all following solids, until they are set again. From a
/// gloss of 2 on, parts glow. Solids without ink have no dark outline.
/// </remarks>
internal static class Ghost
{
    public static void Add(MeshBuilder b, MonsterPaint paint)
    {
        Sheet(b, paint);
        for (int side = -1; side <= 1; side += 2)
        {
            b.Joint = Limb.Arm(side);
            b.Horn(new(.38f * side, .80f, .1f), bend: new(.62f * side, .82f, .22f), tip: new(.70f * side, .62f, .36f), radius: .11f, paint.Light,
                faces: (8, 5));
        }
        // The lantern in its right hand.
        b.Joint = Limb.ArmR;
        b.At(Move(-.72f, .55f, .40f), () =>
        {
            b.Gloss = .7f;
            b.Ring(new(0, .02f, 0), radius: .05f, tubeRadius: .015f, Paint.Gold, faces: (10, 4));
            b.Drum(new(0, -.08f, 0), radius: .13f, topRadius: .06f, height: .07f, 0x5A4A8E, sides: 10, bevel: .01f);
            b.Gloss = 2.0f;
            b.Ball(new(0, -.19f, 0), radius: new(.11f, .12f, .11f), paint.Accent, faces: (10, 7), shade: 0);
            b.Gloss = .7f;
            b.Drum(new(0, -.36f, 0), radius: .10f, topRadius: .12f, height: .05f, 0x5A4A8E, sides: 10, bevel: .01f);
        });
        // A small hat with a golden band.
        b.Joint = Limb.Head;
        b.Gloss = .1f;
        b.At(Roll(-.22f) * Move(.12f, 1.39f, 0), () =>
        {
            b.Drum(new(0, -.02f, 0), radius: .30f, topRadius: .30f, height: .035f, 0x4A3A78, sides: 18, bevel: .01f);
            b.Drum(new(0, .01f, 0), radius: .19f, topRadius: .17f, height: .24f, 0x5A4A8E, sides: 16, bevel: .03f);
            b.Lathe(default, top: Paint.Gold, bottom: Paint.Gold, sides: 16, (.19f, .03f), (.203f, .035f), (.198f, .085f), (.18f, .09f));
        });
    }

    /// <summary>A bell with a hem of six waves, and a startled face.</summary>
    public static void Sheet(MeshBuilder b, MonsterPaint paint)
    {
        b.Joint = Limb.Torso;
        b.Gloss = .4f;
        b.Surface(faces: (28, 10), (u, v) =>
        {
            // From bottom to top: the hem gets narrower, the body bulges a little, and the head is round.
            float turn = -u * 2 * PI, radius = v < .25f ? .52f - .10f * Noise.SmoothStep(0, .25f, v) : .42f + .08f * Sin((v - .25f) / .75f * PI);
            if (v > .6f) radius = .49f * Sqrt(Max(0, 1 - Pow((v - .6f) / .4f, 2)));
            // The waves fade out on the way up.
            radius += (1 - Noise.SmoothStep(0, .4f, v)) * .07f * Sin(turn * 6);
            return new(Cos(turn) * radius, .22f + v * 1.18f + (1 - Noise.SmoothStep(0, .2f, v)) * .07f * Cos(turn * 6), Sin(turn) * radius * .95f);
        }, (_, v) => v < .35f ? Rgba.Mix(paint.Dark, paint.Light, v / .35f) : Rgba.Mix(paint.Light, paint.Main, (v - .35f) / .4f));
        Face.Add(b, new(0, 1.02f, .435f), size: 1.05f, gap: .175f, paint.Eye, paint.Dark, mouth: false, curve: .38f);
        b.WithoutInk(() =>
        {
            b.Gloss = 0;
            b.Ball(new(0, .84f, .455f), radius: new(.075f, .085f, .03f), 0x5A2A5E, faces: (10, 7), shade: 0);
            b.Ball(new(0, .805f, .475f), radius: new(.045f, .045f, .02f), 0xFF7A9A, faces: (8, 5), shade: 0);
        });
        b.Gloss = .4f;
    }
}
