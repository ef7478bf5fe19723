using Toybox.Content.Kit;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Monsters;

internal static class Golem
{
    public static void Add(MeshBuilder b, MonsterPaint paint)
    {
        var (stone, moss, dark) = (paint.Main, paint.Light, paint.Dark);
        b.Joint = Limb.Torso;
        b.Gloss = .05f;
        b.Box(0, .78f, 0, .46f, .38f, .36f, stone, .10f, 1.16f);
        b.Box(0, .40f, 0, .30f, .14f, .26f, dark, .06f);
        b.Gloss = 2.1f;
        b.Plate(new(0, .80f, .40f), Outline.Star(4, .17f, .08f), .03f, .02f, paint.Accent);
        b.Joint = Limb.Head;
        b.Gloss = .05f;
        b.Box(0, 1.40f, .06f, .33f, .25f, .29f, stone, .08f);
        b.Box(0, 1.53f, .30f, .31f, .06f, .08f, dark, .03f);
        b.WithoutInk(() =>
        {
            b.Gloss = 2.2f;
            for (int s = -1; s <= 1; s += 2) b.Ball(new(.14f * s, 1.40f, .345f), new(.075f, .06f, .03f), paint.Eye, .8f, 8, 6, 0);
        });
        b.Gloss = 0;
        b.Ball(new(-.05f, 1.66f, 0), new(.30f, .09f, .26f), moss, 1, 10, 6, .3f);
        b.Horn(new(.1f, 1.68f, 0), new(.12f, 1.85f, 0), new(.22f, 1.92f, 0), .025f, dark, 5, 3);
        b.Ball(new(.24f, 1.93f, 0), new(.07f), paint.Accent, 1, 7, 5);
        for (int s = -1; s <= 1; s += 2) Side(b, paint, s);
    }

    private static void Side(MeshBuilder b, MonsterPaint paint, int s)
    {
        var (stone, moss, dark) = (paint.Main, paint.Light, paint.Dark);
        b.Joint = Limb.Arm(s);
        b.Gloss = .05f;
        b.Box(.66f * s, 1.02f, 0, .20f, .20f, .22f, dark, .07f);
        b.Ball(new(.66f * s, 1.22f, 0), new(.18f, .07f, .18f), moss, 1, 10, 6, .3f);
        b.Joint = Limb.Hand(s);
        b.Box(.76f * s, .52f, .08f, .25f, .28f, .26f, stone, .09f, .85f);
        for (int i = 0; i < 3; i++) b.Box((.66f + .11f * i) * s, .24f, .22f, .05f, .08f, .09f, dark, .03f);
        b.Joint = Limb.Leg(s);
        b.Box(.24f * s, .16f, .02f, .20f, .17f, .23f, dark, .07f);
        b.Joint = Limb.Torso;
        b.Gloss = 1;
        b.At(Roll(-.4f * s) * Move(.36f * s, 1.18f, -.26f), () =>
            b.Lathe(default, Rgba.Mix(paint.Accent, Paint.White, .5f), paint.Accent, 1, 6, (.05f, -.1f), (.11f, .10f), (.09f, .30f), (0, .46f)));
    }
}
