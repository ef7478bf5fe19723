using Toybox.Content.Kit;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Monsters;

/// <summary>A giant of stone blocks with moss and crystals on them.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. The points of a lathe are (radius, height). Gloss and joint
/// hold for all following solids, until they are set again. From a gloss of 2 on, parts glow. Solids without ink have no dark outline.
/// </remarks>
internal static class Golem
{
    public static void Add(MeshBuilder b, MonsterPaint paint)
    {
        var (stone, moss, dark) = (paint.Main, paint.Light, paint.Dark);
        b.Joint = Limb.Torso;
        b.Gloss = .05f;
        // Chest and waist, with a glowing star on the chest.
        b.Box(new(0, .78f, 0), half: new(.46f, .38f, .36f), stone, bevel: .10f, taper: 1.16f);
        b.Box(new(0, .40f, 0), half: new(.30f, .14f, .26f), dark, bevel: .06f);
        b.Gloss = 2.1f;
        b.Plate(new(0, .80f, .40f), Outline.Star(4, outer: .17f, inner: .08f), halfDepth: .03f, bevel: .02f, paint.Accent);
        b.Joint = Limb.Head;
        b.Gloss = .05f;
        // Head and brow.
        b.Box(new(0, 1.40f, .06f), half: new(.33f, .25f, .29f), stone, bevel: .08f);
        b.Box(new(0, 1.53f, .30f), half: new(.31f, .06f, .08f), dark, bevel: .03f);
        b.WithoutInk(() =>
        {
            b.Gloss = 2.2f;
            for (int side = -1; side <= 1; side += 2)
                b.Ball(new(.14f * side, 1.40f, .345f), radius: new(.075f, .06f, .03f), paint.Eye, roundness: .8f, faces: (8, 6), shade: 0);
        });
        b.Gloss = 0;
        // Moss on the head, and a flower in it.
        b.Ball(new(-.05f, 1.66f, 0), radius: new(.30f, .09f, .26f), moss, faces: (10, 6), shade: .3f);
        b.Horn(new(.1f, 1.68f, 0), bend: new(.12f, 1.85f, 0), tip: new(.22f, 1.92f, 0), radius: .025f, dark, faces: (5, 3));
        b.Ball(new(.24f, 1.93f, 0), radius: new(.07f), paint.Accent, faces: (7, 5));
        for (int side = -1; side <= 1; side += 2) AddSide(b, paint, side);
    }

    /// <summary>The arm, the leg and the crystal of one side.</summary>
    private static void AddSide(MeshBuilder b, MonsterPaint paint, int side)
    {
        var (stone, moss, dark) = (paint.Main, paint.Light, paint.Dark);
        b.Joint = Limb.Arm(side);
        b.Gloss = .05f;
        // The shoulder with moss on it.
        b.Box(new(.66f * side, 1.02f, 0), half: new(.20f, .20f, .22f), dark, bevel: .07f);
        b.Ball(new(.66f * side, 1.22f, 0), radius: new(.18f, .07f, .18f), moss, faces: (10, 6), shade: .3f);
        b.Joint = Limb.Hand(side);
        // Fist and fingers.
        b.Box(new(.76f * side, .52f, .08f), half: new(.25f, .28f, .26f), stone, bevel: .09f, taper: .85f);
        for (int i = 0; i < 3; i++) b.Box(new((.66f + .11f * i) * side, .24f, .22f), half: new(.05f, .08f, .09f), dark, bevel: .03f);
        b.Joint = Limb.Leg(side);
        b.Box(new(.24f * side, .16f, .02f), half: new(.20f, .17f, .23f), dark, bevel: .07f);
        b.Joint = Limb.Torso;
        b.Gloss = 1;
        // A crystal on the back.
        b.At(Roll(-.4f * side) * Move(.36f * side, 1.18f, -.26f), () => b.Lathe(default, top: Rgba.Mix(paint.Accent, Paint.White, .5f),
            bottom: paint.Accent, sides: 6, (.05f, -.1f), (.11f, .10f), (.09f, .30f), (0, .46f)));
    }
}
