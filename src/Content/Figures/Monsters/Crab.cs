using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Monsters;

/// <summary>A crab with raised claws, and a general's flag on its shell.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. Gloss and joint hold for all following solids, until they are
/// set again.
/// </remarks>
internal static class Crab
{
    public static void Add(MeshBuilder b, MonsterPaint paint)
    {
        b.Joint = Limb.Torso;
        b.Gloss = .7f;
        // Shell and belly, and spots on the shell.
        b.Ball(new(0, .56f, 0), radius: new(.64f, .36f, .48f), paint.Main, roundness: .9f, faces: (20, 11), shade: .25f);
        b.Ball(new(0, .44f, .10f), radius: new(.50f, .24f, .42f), paint.Light, roundness: .9f, faces: (14, 8), shade: .1f);
        b.Gloss = .5f;
        foreach (var (x, z) in ((float, float)[])[(-.30f, .0f), (.30f, .0f), (0, -.16f)])
            b.Ball(new(x, .87f - x * x * .4f, z), radius: new(.11f, .05f, .10f), paint.Accent, faces: (9, 5), shade: .1f);
        Face.Add(b, new(0, .62f, .475f), size: 1.05f, gap: .20f, paint.Eye, paint.Dark, Mood.Angry, curve: .35f);
        // The flag of a general.
        b.Gloss = .3f;
        b.Tube(Paint.Gold, sides: 6, (new(0, .86f, -.12f), .025f), (new(0, 1.36f, -.16f), .02f));
        b.At(Move(.16f, 1.20f, -.15f), () => b.Plate(default, Outline.FromXY(-.16f, -.14f, .28f, 0, -.16f, .14f), halfDepth: .02f, bevel: .012f,
            paint.Accent));
        for (int side = -1; side <= 1; side += 2)
        {
            // Three legs.
            b.Joint = Limb.Leg(side);
            b.Gloss = .5f;
            for (int i = 0; i < 3; i++)
            {
                float z = .22f - i * .24f;
                b.Tube(paint.Dark, sides: 6, (new(.46f * side, .46f, z * .8f), .065f), (new(.82f * side, .52f, z * 1.3f), .06f),
                    (new(.98f * side, .06f, z * 1.7f), .03f));
            }
            // An arm with its claw.
            b.Joint = Limb.Arm(side);
            b.Tube(paint.Dark, sides: 8, (new(.50f * side, .58f, .22f), .08f), (new(.86f * side, .62f, .36f), .09f),
                (new(.92f * side, .84f, .48f), .09f));
            b.Gloss = .7f;
            b.Ball(new(.92f * side, 1.02f, .50f), radius: new(.25f, .23f, .17f), paint.Main, roundness: .95f, faces: (13, 9), shade: .2f);
            b.Horn(new(.80f * side, 1.14f, .52f), bend: new(.66f * side, 1.34f, .54f), tip: new(.90f * side, 1.46f, .54f), radius: .10f,
                paint.Main, faces: (8, 5), flatness: .8f);
            b.Horn(new(1.04f * side, 1.14f, .52f), bend: new(1.22f * side, 1.36f, .54f), tip: new(.98f * side, 1.52f, .54f), radius: .12f,
                paint.Main, faces: (8, 5), flatness: .8f);
        }
    }
}
