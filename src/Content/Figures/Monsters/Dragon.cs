using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Figures.Monsters;

/// <summary>A coil on a ring of clouds, with one huge head.</summary>
internal static class Dragon
{
    private const int Rings = 34;

    public static void Add(MeshBuilder b, MonsterPaint paint)
    {
        var (body, belly, flame) = (paint.Main, paint.Light, paint.Accent);
        b.Joint = Limb.Torso;
        b.Gloss = .35f;
        b.Tube(ring => body.Shade(ring % 2 == 0 ? 1.06f : .86f), 14, 1,
            [.. Enumerable.Range(0, Rings + 1).Select(ring => (Spine(ring / (float)Rings), Thickness(ring / (float)Rings)))]);
        for (int ring = 1; ring < Rings; ring += 3)
        {
            float t = ring / (float)Rings, r = Thickness(t);
            var at = Spine(t);
            b.Horn(at + new Vector3(0, r * .8f, 0), at + new Vector3(0, r + .14f, -.02f), at + new Vector3(0, r + .26f, -.10f), .10f,
                flame, 6, 4, 1, .02f, Paint.Gold);
        }
        b.Gloss = .2f;
        for (int i = 0; i < 5; i++) b.Ball(new(0, .92f + i * .17f, .40f - i * .01f), new(.30f, .10f, .12f), belly, .8f, 10, 6, .2f);
        b.Horn(Spine(0), Spine(0) + new Vector3(.2f, .1f, .2f), Spine(0) + new Vector3(.5f, .45f, .25f), .16f, flame, 8, 5, 1.5f, .02f, Paint.Gold);
        b.Joint = Limb.Head;
        b.At(Move(0, 2.05f, .18f), () => Head(b, paint));
        for (int s = -1; s <= 1; s += 2) Arm(b, body, s);
        b.Joint = Limb.ArmL;
        b.Gloss = 2.05f;
        b.Ball(new(.74f, 1.42f, .92f), new(.22f), 0xFFE9A0, 1, 14, 10, .25f);
        b.Gloss = .2f;
        b.Joint = Limb.Root;
        for (int i = 0; i < 9; i++)
        {
            float a = i / 9f * 2 * PI;
            b.Ball(new(Cos(a) * 1.25f, .14f + .05f * (i % 2), Sin(a) * 1.0f - .1f), new(.38f + .08f * (i % 3), .22f, .34f), 0xF6FAFF, 1, 10, 7, .2f);
        }
    }

    private static Vector3 Spine(float t)
    {
        float a = -1.2f + t * 7.2f, r = 1.15f - .45f * t;
        var coil = new Vector3(Cos(a) * r, .34f + t * .95f, Sin(a) * r * .8f - .2f);
        if (t < .72f) return coil;
        float up = (t - .72f) / .28f;
        return Vector3.Lerp(coil, new(0, 1.0f + up * .75f, .05f), up * up * (3 - 2 * up));
    }

    private static float Thickness(float t)
    {
        t = Math.Clamp(t * 2, 0, 1);
        return .08f + .38f * t * t * (3 - 2 * t);
    }

    private static void Arm(MeshBuilder b, Rgba body, int s)
    {
        b.Joint = Limb.Arm(s);
        b.Gloss = .35f;
        b.Horn(new(.30f * s, 1.22f, .2f), new(.78f * s, 1.05f, .42f), new(.74f * s, 1.18f, .80f), .15f, body, 9, 6, 1, .05f);
        for (int i = 0; i < 3; i++)
            b.Horn(new((.66f + .08f * i) * s, 1.18f, .80f), new((.64f + .10f * i) * s, 1.24f, .95f),
                new((.65f + .09f * i) * s, 1.12f, 1.02f), .05f, Paint.Ivory, 6, 4);
    }

    private static void Head(MeshBuilder b, MonsterPaint paint)
    {
        var (body, belly, flame) = (paint.Main, paint.Light, paint.Accent);
        b.Gloss = .35f;
        b.Ball(new(0, .05f, 0), new(.66f, .52f, .54f), body, .9f, 22, 14, .15f);
        b.Ball(new(0, -.16f, .48f), new(.42f, .22f, .36f), body.Shade(1.1f), .85f, 16, 10, .1f);
        b.Ball(new(0, -.33f, .42f), new(.36f, .11f, .30f), belly, .9f, 14, 8, .2f);
        b.Horn(new(0, .5f, .1f), new(0, .86f, -.05f), new(0, .96f, -.4f), .2f, flame, 8, 6, 1, .02f, Paint.Gold);
        b.Horn(new(0, -.38f, .52f), new(0, -.62f, .62f), new(0, -.78f, .5f), .10f, flame, 7, 5, 1, .02f, Paint.Gold);
        Face.Add(b, new(0, .17f, .50f), 1.45f, .31f, paint.Eye, paint.Dark, Mood.Angry, cheeks: false, mouth: false, curve: .45f);
        for (int s = -1; s <= 1; s += 2)
        {
            b.Gloss = .4f;
            b.Ball(new(.17f * s, .0f, .78f), new(.11f, .09f, .08f), body.Shade(1.15f), 1, 8, 6);
            b.WithoutInk(() =>
            {
                b.Ball(new(.18f * s, .0f, .855f), new(.04f, .03f, .02f), Paint.Ink, 1, 6, 5, 0);
                b.Horn(new(.24f * s, -.24f, .72f), new(.245f * s, -.32f, .74f), new(.24f * s, -.42f, .72f), .05f, Paint.White, 6, 4);
            });
            b.Horn(new(.30f * s, .44f, -.05f), new(.50f * s, .95f, -.15f), new(.92f * s, 1.32f, -.25f), .11f, Paint.Gold, 9, 7, 1, .02f, 0xFFF0C0);
            b.Horn(new(.47f * s, .80f, -.12f), new(.42f * s, 1.05f, -.05f), new(.46f * s, 1.26f, 0), .07f, Paint.Gold, 7, 5, 1, .02f, 0xFFF0C0);
            b.Gloss = .2f;
            b.Tube(flame, 6, 1, (new(.34f * s, -.10f, .72f), .05f), (new(.52f * s, .02f, .80f), .048f), (new(.72f * s, .06f, .82f), .044f),
                (new(.90f * s, -.02f, .80f), .038f),
                (new(1.04f * s, -.12f, .74f), .032f), (new(1.18f * s, -.10f, .68f), .024f), (new(1.30f * s, .04f, .62f), .012f));
            b.Horn(new(.58f * s, .05f, -.05f), new(.86f * s, .20f, -.05f), new(1.04f * s, .46f, -.10f), .12f, body.Shade(1.1f), 8, 5,
                1.6f, .01f, belly);
            for (int i = 0; i < 5; i++)
            {
                float a = .9f - i * .55f;
                b.Horn(new(.46f * s * (1 - .1f * i), .15f + Sin(a) * .25f, -.25f), new(s * (.72f + .05f * i), .20f + Sin(a) * .55f, -.42f),
                    new(s * (.95f + .02f * i), .15f + Sin(a) * .85f, -.55f), .16f, flame, 7, 5, 1, .02f, Paint.Gold);
            }
        }
    }
}
