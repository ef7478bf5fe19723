using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Monsters;

/// <summary>A wolf with a collar.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. The points of a lathe are (radius, height). Gloss and joint
/// hold for all following solids, until they are set again. Solids without ink have no dark outline.
/// </remarks>
internal static class Wolf
{
    public static void Add(MeshBuilder b, MonsterPaint paint)
    {
        var (coat, light) = (paint.Main, paint.Light);
        b.Joint = Limb.Torso;
        b.Gloss = .1f;
        // Body, chest, the ruff around the neck, and the collar.
        b.Ball(new(0, .55f, -.18f), radius: new(.33f, .31f, .55f), coat, roundness: .95f, shade: .25f);
        b.Ball(new(0, .62f, .22f), radius: new(.34f, .34f, .30f), light, faces: (12, 8), shade: .2f);
        for (int i = 0; i < 6; i++)
        {
            float turn = i / 5f * PI;
            b.Horn(new(Cos(turn) * .24f, .72f + Sin(turn) * .12f, .16f), bend: new(Cos(turn) * .42f, .68f + Sin(turn) * .24f, .16f),
                tip: new(Cos(turn) * .50f, .50f + Sin(turn) * .36f, .05f), radius: .11f, i % 2 == 0 ? light : coat, faces: (7, 4));
        }
        b.At(Pitch(.35f) * Move(0, .80f, .20f), () => b.Ring(default, radius: .30f, tubeRadius: .075f, paint.Accent, faces: (18, 6)));
        Paws(b, x: .20f, z: .30f, height: .42f, radius: .095f, coat, light);
        b.Joint = Limb.Back;
        b.Gloss = .1f;
        // The tail.
        b.Horn(new(0, .66f, -.66f), bend: new(.15f, .80f, -1.15f), tip: new(.30f, 1.28f, -1.05f), radius: .18f, coat, faces: (8, 7), tipColor: light);
        Head(b, paint);
    }

    private static void Head(MeshBuilder b, MonsterPaint paint)
    {
        var (coat, light, dark) = (paint.Main, paint.Light, paint.Dark);
        b.Joint = Limb.Head;
        // Head, snout and nose.
        b.Ball(new(0, 1.08f, .34f), radius: new(.42f, .36f, .36f), coat, roundness: .95f, faces: (18, 12), shade: .1f);
        b.Ball(new(0, .96f, .62f), radius: new(.20f, .15f, .20f), light, faces: (12, 8), shade: .1f);
        b.Gloss = .9f;
        b.Ball(new(0, 1.04f, .80f), radius: new(.07f, .05f, .05f), Paint.Ink, faces: (8, 6), shade: 0);
        b.Gloss = .1f;
        for (int side = -1; side <= 1; side += 2)
        {
            // Ear, cheek and fang.
            b.Horn(new(.26f * side, 1.34f, .28f), bend: new(.34f * side, 1.56f, .28f), tip: new(.36f * side, 1.74f, .24f), radius: .09f, coat,
                faces: (9, 5), flatness: 1.7f, rootExtra: .01f, tipColor: dark);
            b.Horn(new(.38f * side, 1.0f, .36f), bend: new(.54f * side, .98f, .36f), tip: new(.60f * side, .86f, .38f), radius: .11f, light,
                faces: (7, 4));
            b.WithoutInk(() => b.Horn(new(.07f * side, .90f, .78f), bend: new(.075f * side, .86f, .80f), tip: new(.07f * side, .80f, .79f),
                radius: .025f, Paint.White, faces: (5, 3)));
        }
        Face.Add(b, new(0, 1.14f, .655f), size: .85f, gap: .20f, paint.Eye, dark, Mood.Angry, cheeks: false, mouth: false, curve: .45f);
    }

    /// <summary>Four legs; the front ones move like arms.</summary>
    public static void Paws(MeshBuilder b, float x, float z, float height, float radius, Rgba color, Rgba paw)
    {
        for (int side = -1; side <= 1; side += 2)
            for (int front = 1; front >= -1; front -= 2)
            {
                b.Joint = front > 0 ? Limb.Arm(side) : Limb.Leg(side);
                b.Lathe(new(x * side, 0, z * front), top: color, bottom: color.Shade(.85f), sides: 10, (radius * .9f, .05f),
                    (radius, height * .5f), (radius * 1.15f, height));
                b.Ball(new(x * side, .08f, z * front + .05f), radius: new(radius * 1.15f, .09f, radius * 1.4f), paw, roundness: .9f,
                    faces: (10, 7), shade: .25f);
            }
    }
}
