using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Monsters;

/// <summary>A dragon: a coil on a ring of clouds, with one huge head.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a hero is 1.8 units high. Gloss and joint hold for all following solids, until they are
/// set again. From a gloss of 2 on, parts glow. Solids without ink have no dark outline.
/// </remarks>
internal static class Dragon
{
    /// <summary>The number of rings that the body is made of.</summary>
    private const int Rings = 34;

    public static void Add(MeshBuilder b, MonsterPaint paint)
    {
        var (body, belly, flame) = (paint.Main, paint.Light, paint.Accent);
        b.Joint = Limb.Torso;
        b.Gloss = .35f;
        b.Tube(ring => body.Shade(ring % 2 == 0 ? 1.06f : .86f), sides: 14,
            [.. Enumerable.Range(0, Rings + 1).Select(ring => (Spine(ring / (float)Rings), Thickness(ring / (float)Rings)))]);
        // The crest along its back.
        for (int ring = 1; ring < Rings; ring += 3)
        {
            float t = ring / (float)Rings, radius = Thickness(t);
            var at = Spine(t);
            b.Horn(at + new Vector3(0, radius * .8f, 0), bend: at + new Vector3(0, radius + .14f, -.02f),
                tip: at + new Vector3(0, radius + .26f, -.10f), radius: .10f, flame, faces: (6, 4), tipColor: Paint.Gold);
        }
        // The scales of the belly, then the tuft at the end of the tail.
        b.Gloss = .2f;
        for (int i = 0; i < 5; i++)
            b.Ball(new(0, .92f + i * .17f, .40f - i * .01f), radius: new(.30f, .10f, .12f), belly, roundness: .8f, faces: (10, 6), shade: .2f);
        b.Horn(Spine(0), bend: Spine(0) + new Vector3(.2f, .1f, .2f), tip: Spine(0) + new Vector3(.5f, .45f, .25f), radius: .16f, flame,
            faces: (8, 5), flatness: 1.5f, tipColor: Paint.Gold);
        b.Joint = Limb.Head;
        b.At(Move(0, 2.05f, .18f), () => Head(b, paint));
        for (int side = -1; side <= 1; side += 2) Arm(b, body, side);
        // The pearl that it holds.
        b.Joint = Limb.ArmL;
        b.Gloss = 2.05f;
        b.Ball(new(.74f, 1.42f, .92f), radius: new(.22f), 0xFFE9A0, faces: (14, 10), shade: .25f);
        b.Gloss = .2f;
        // The clouds.
        b.Joint = Limb.Root;
        for (int i = 0; i < 9; i++)
        {
            float turn = i / 9f * 2 * PI;
            b.Ball(new(Cos(turn) * 1.25f, .14f + .05f * (i % 2), Sin(turn) * 1.0f - .1f), radius: new(.38f + .08f * (i % 3), .22f, .34f), 0xF6FAFF,
                faces: (10, 7), shade: .2f);
        }
    }

    /// <summary>A point of the body, from the tail (0) to the neck (1): a coil that ends in an upright neck.</summary>
    private static Vector3 Spine(float t)
    {
        float turn = -1.2f + t * 7.2f, radius = 1.15f - .45f * t;
        var coil = new Vector3(Cos(turn) * radius, .34f + t * .95f, Sin(turn) * radius * .8f - .2f);
        if (t < .72f) return coil;
        float up = (t - .72f) / .28f;
        return Vector3.Lerp(coil, new(0, 1.0f + up * .75f, .05f), up * up * (3 - 2 * up));
    }

    /// <summary>The radius of the body there. It grows from the tail to the middle.</summary>
    private static float Thickness(float t)
    {
        t = Math.Clamp(t * 2, 0, 1);
        return .08f + .38f * t * t * (3 - 2 * t);
    }

    private static void Arm(MeshBuilder b, Rgba body, int side)
    {
        b.Joint = Limb.Arm(side);
        b.Gloss = .35f;
        b.Horn(new(.30f * side, 1.22f, .2f), bend: new(.78f * side, 1.05f, .42f), tip: new(.74f * side, 1.18f, .80f), radius: .15f, body,
            faces: (9, 6), rootExtra: .05f);
        for (int i = 0; i < 3; i++)
            b.Horn(new((.66f + .08f * i) * side, 1.18f, .80f), bend: new((.64f + .10f * i) * side, 1.24f, .95f),
                tip: new((.65f + .09f * i) * side, 1.12f, 1.02f), radius: .05f, Paint.Ivory, faces: (6, 4));
    }

    private static void Head(MeshBuilder b, MonsterPaint paint)
    {
        var (body, belly, flame) = (paint.Main, paint.Light, paint.Accent);
        b.Gloss = .35f;
        // Skull, snout and lower jaw.
        b.Ball(new(0, .05f, 0), radius: new(.66f, .52f, .54f), body, roundness: .9f, faces: (22, 14), shade: .15f);
        b.Ball(new(0, -.16f, .48f), radius: new(.42f, .22f, .36f), body.Shade(1.1f), roundness: .85f, shade: .1f);
        b.Ball(new(0, -.33f, .42f), radius: new(.36f, .11f, .30f), belly, roundness: .9f, faces: (14, 8), shade: .2f);
        // The crest and the beard.
        b.Horn(new(0, .5f, .1f), bend: new(0, .86f, -.05f), tip: new(0, .96f, -.4f), radius: .2f, flame, tipColor: Paint.Gold);
        b.Horn(new(0, -.38f, .52f), bend: new(0, -.62f, .62f), tip: new(0, -.78f, .5f), radius: .10f, flame, faces: (7, 5), tipColor: Paint.Gold);
        Face.Add(b, new(0, .17f, .50f), size: 1.45f, gap: .31f, paint.Eye, paint.Dark, Mood.Angry, cheeks: false, mouth: false, curve: .45f);
        for (int side = -1; side <= 1; side += 2)
        {
            b.Gloss = .4f;
            // Nostril and fang.
            b.Ball(new(.17f * side, .0f, .78f), radius: new(.11f, .09f, .08f), body.Shade(1.15f), faces: (8, 6));
            b.WithoutInk(() =>
            {
                b.Ball(new(.18f * side, .0f, .855f), radius: new(.04f, .03f, .02f), Paint.Ink, faces: (6, 5), shade: 0);
                b.Horn(new(.24f * side, -.24f, .72f), bend: new(.245f * side, -.32f, .74f), tip: new(.24f * side, -.42f, .72f), radius: .05f,
                    Paint.White, faces: (6, 4));
            });
            // A horn with its branch.
            b.Horn(new(.30f * side, .44f, -.05f), bend: new(.50f * side, .95f, -.15f), tip: new(.92f * side, 1.32f, -.25f), radius: .11f,
                Paint.Gold, faces: (9, 7), tipColor: 0xFFF0C0);
            b.Horn(new(.47f * side, .80f, -.12f), bend: new(.42f * side, 1.05f, -.05f), tip: new(.46f * side, 1.26f, 0), radius: .07f, Paint.Gold,
                faces: (7, 5), tipColor: 0xFFF0C0);
            b.Gloss = .2f;
            // The whisker and the ear.
            b.Tube(flame, sides: 6, (new(.34f * side, -.10f, .72f), .05f), (new(.52f * side, .02f, .80f), .048f),
                (new(.72f * side, .06f, .82f), .044f), (new(.90f * side, -.02f, .80f), .038f), (new(1.04f * side, -.12f, .74f), .032f),
                (new(1.18f * side, -.10f, .68f), .024f), (new(1.30f * side, .04f, .62f), .012f));
            b.Horn(new(.58f * side, .05f, -.05f), bend: new(.86f * side, .20f, -.05f), tip: new(1.04f * side, .46f, -.10f), radius: .12f,
                body.Shade(1.1f), faces: (8, 5), flatness: 1.6f, rootExtra: .01f, tipColor: belly);
            // The mane.
            for (int i = 0; i < 5; i++)
            {
                float turn = .9f - i * .55f;
                b.Horn(new(.46f * side * (1 - .1f * i), .15f + Sin(turn) * .25f, -.25f),
                    bend: new(side * (.72f + .05f * i), .20f + Sin(turn) * .55f, -.42f),
                    tip: new(side * (.95f + .02f * i), .15f + Sin(turn) * .85f, -.55f), radius: .16f, flame, faces: (7, 5), tipColor: Paint.Gold);
            }
        }
    }
}
