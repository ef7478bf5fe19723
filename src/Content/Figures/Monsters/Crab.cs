using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Monsters;

internal static class Crab
{
    public static void Add(MeshBuilder b, MonsterPaint paint)
    {
        b.Joint = Limb.Torso;
        b.Gloss = .7f;
        b.Ball(new(0, .56f, 0), new(.64f, .36f, .48f), paint.Main, .9f, 20, 11, .25f);
        b.Ball(new(0, .44f, .10f), new(.50f, .24f, .42f), paint.Light, .9f, 14, 8, .1f);
        b.Gloss = .5f;
        foreach (var (x, z) in ((float, float)[])[(-.30f, .0f), (.30f, .0f), (0, -.16f)])
            b.Ball(new(x, .87f - x * x * .4f, z), new(.11f, .05f, .10f), paint.Accent, 1, 9, 5, .1f);
        Face.Add(b, new(0, .62f, .475f), 1.05f, .20f, paint.Eye, paint.Dark, Mood.Angry, curve: .35f);
        // A general's topknot flag.
        b.Gloss = .3f;
        b.Tube(Paint.Gold, 6, 1, (new(0, .86f, -.12f), .025f), (new(0, 1.36f, -.16f), .02f));
        b.At(Move(.16f, 1.20f, -.15f), () => b.Plate(default, Outline.Of(-.16f, -.14f, .28f, 0, -.16f, .14f), .02f, .012f, paint.Accent));
        for (int s = -1; s <= 1; s += 2)
        {
            b.Joint = Limb.Leg(s);
            b.Gloss = .5f;
            for (int i = 0; i < 3; i++)
            {
                float z = .22f - i * .24f;
                b.Tube(paint.Dark, 6, 1, (new(.46f * s, .46f, z * .8f), .065f), (new(.82f * s, .52f, z * 1.3f), .06f),
                    (new(.98f * s, .06f, z * 1.7f), .03f));
            }
            b.Joint = Limb.Arm(s);
            b.Tube(paint.Dark, 8, 1, (new(.50f * s, .58f, .22f), .08f), (new(.86f * s, .62f, .36f), .09f), (new(.92f * s, .84f, .48f), .09f));
            b.Gloss = .7f;
            b.Ball(new(.92f * s, 1.02f, .50f), new(.25f, .23f, .17f), paint.Main, .95f, 13, 9, .2f);
            b.Horn(new(.80f * s, 1.14f, .52f), new(.66f * s, 1.34f, .54f), new(.90f * s, 1.46f, .54f), .10f, paint.Main, 8, 5, .8f);
            b.Horn(new(1.04f * s, 1.14f, .52f), new(1.22f * s, 1.36f, .54f), new(.98f * s, 1.52f, .54f), .12f, paint.Main, 8, 5, .8f);
        }
    }
}
