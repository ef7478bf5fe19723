using Toybox.Content.Figures;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Icons;

/// <summary>The icons of skills and buffs.</summary>
internal static class Signs
{
    public static readonly Vector2[] Chevron = Outline.Of(-.70f, -.38f, 0, .02f, .70f, -.38f, .70f, .06f, 0, .52f, -.70f, .06f);
    public static readonly Vector2[] Bolt = Outline.Of(-.05f, -.98f, .55f, .16f, .12f, .18f, .38f, .95f, -.30f, .95f, -.55f, -.10f, -.08f, -.12f);
    public static readonly Vector2[] Shield = Outline.Of(0, -.46f, .34f, -.18f, .38f, .32f, 0, .44f, -.38f, .32f, -.34f, -.18f);

    public static Vector2[] Small(Vector2[] outline, float size) => [.. outline.Select(p => p * size)];

    public static void Flat(MeshBuilder b, Vector2[] outline, Rgba color, float gloss = .8f)
    {
        b.Gloss = gloss;
        b.Plate(default, outline, .20f, .10f, color, color.Shade(.62f), .05f);
    }

    /// <summary>Two arrows above one another, pointing up or down.</summary>
    public static void Chevrons(MeshBuilder b, Rgba front, Rgba back, bool down = false)
    {
        b.Gloss = .5f;
        for (int i = 0; i < 2; i++)
        {
            float y = (-.35f + i * .62f) * (down ? -1 : 1);
            b.Plate(new(0, y, .1f * i), down ? Outline.Turned(Chevron, PI) : Chevron, .18f, .09f, i == 0 ? front : back, front.Shade(.66f));
        }
    }

    public static void Arrow(MeshBuilder b, Rgba feathers)
    {
        b.Gloss = .1f;
        b.Box(0, .05f, 0, .055f, .78f, .055f, Paint.Wood, .02f);
        b.Gloss = 1;
        b.Plate(new(0, -.86f, 0), Outline.Of(0, -.30f, .20f, .14f, 0, .06f, -.20f, .14f), .06f, .035f, Paint.Steel);
        b.Gloss = .1f;
        var feather = Outline.Of(-.10f, -.20f, .10f, -.06f, .10f, .28f, -.10f, .14f);
        b.Plate(new(.12f, .68f, 0), feather, .035f, .02f, feathers);
        b.Plate(new(-.12f, .68f, 0), Outline.Mirrored(feather), .035f, .02f, feathers);
    }

    public static void Flame(MeshBuilder b, Rgba outer, Rgba middle, Rgba core)
    {
        b.Gloss = 2.0f;
        b.Horn(new(0, -.85f, 0), new(.18f, .1f, 0), new(-.08f, 1.05f, 0), .60f, outer, 14, 9);
        b.Horn(new(-.34f, -.62f, .1f), new(-.58f, 0, .1f), new(-.46f, .55f, .1f), .27f, outer.Shade(1.1f), 10, 7);
        b.Horn(new(.36f, -.62f, .1f), new(.58f, -.06f, .1f), new(.54f, .42f, .1f), .25f, outer.Shade(1.1f), 10, 7);
        b.Horn(new(0, -.72f, .34f), new(.06f, -.1f, .34f), new(-.02f, .50f, .34f), .36f, middle, 12, 7);
        b.Horn(new(0, -.68f, .56f), new(.03f, -.3f, .56f), new(0, .06f, .56f), .22f, core, 10, 6);
    }

    /// <summary>A blade with the bright trace of its stroke.</summary>
    public static void Stroke(MeshBuilder b, Weapon weapon, Rgba light)
    {
        GearIcons.Held(b, weapon, 1.45f, -.7f, -.55f);
        b.Gloss = 2.2f;
        b.WithoutInk(() =>
        {
            for (int side = 0; side < 2; side++)
                b.Surface(18, 2, (u, v) =>
                {
                    float t = side == 0 ? u : 1 - u, a = -.75f + t * 2.5f, width = Sin(t * PI) * .30f;
                    return new(.05f + Cos(a) * (1 - width * v), Sin(a) * (1 - width * v), .34f - .04f * side);
                }, (_, v) => Rgba.Mix(light, Paint.White, v));
        });
    }

    public static void Snowflake(MeshBuilder b, Rgba color)
    {
        b.Gloss = 1;
        for (int i = 0; i < 6; i++)
            b.At(Roll(i * PI / 3), () =>
            {
                b.Box(0, .46f, 0, .075f, .44f, .075f, color, .03f);
                for (int s = -1; s <= 1; s += 2)
                    b.At(Roll(-.9f * s) * Move(.13f * s, .66f, 0), () => b.Box(default, new(.055f, .17f, .06f), color, .02f));
            });
        b.Ball(default, new(.18f, .18f, .14f), Paint.White, 1, 10, 7);
    }

    public static void Wind(MeshBuilder b, Rgba color)
    {
        b.Gloss = .6f;
        for (int i = 0; i < 3; i++)
        {
            float y = .48f - i * .46f, length = i == 1 ? .95f : .68f, up = i == 2 ? -1 : 1;
            b.Tube(ring => Rgba.Mix(Paint.White, color, ring / 9f), 9, 1, [.. Enumerable.Range(0, 10).Select(k =>
            {
                if (k < 4) return (new Vector3(-.92f + (length + .62f) * k / 4f, y, i * .08f), .035f + .025f * k);
                float a = -PI / 2 + (k - 4) * .82f;
                return (new Vector3(-.30f + length + Cos(a) * .24f, y + up * (.24f + Sin(a) * .24f), i * .08f), .13f - .012f * (k - 4));
            })]);
        }
    }

    public static void Drop(MeshBuilder b, Rgba color, bool withSkull)
    {
        b.Gloss = 1;
        b.Ball(new(0, -.18f, 0), new(.64f, .60f, .55f), color, 1, 20, 13, .3f);
        b.Horn(new(0, .1f, 0), new(0, .6f, 0), new(.08f, .98f, 0), .42f, color, 14, 7);
        if (withSkull)
            b.WithoutInk(() =>
            {
                b.Gloss = 0;
                for (int s = -1; s <= 1; s += 2) b.Ball(new(.23f * s, -.10f, .50f), new(.15f, .18f, .08f), Paint.Ink, 1, 10, 8, 0);
                b.Ball(new(0, -.34f, .53f), new(.06f, .05f, .05f), Paint.Ink, 1, 8, 6, 0);
                for (int i = -1; i < 2; i++) b.Box(i * .12f, -.55f, .46f, .035f, .08f, .05f, Paint.Ink, .01f);
            });
        b.Gloss = 1;
        b.Bead(.72f, .42f, .1f, .14f, Rgba.Mix(color, Paint.White, .4f));
        b.Bead(-.70f, .50f, .1f, .10f, Rgba.Mix(color, Paint.White, .4f));
    }

    public static void Sun(MeshBuilder b, Rgba color, Rgba core)
    {
        b.Gloss = 2.05f;
        b.Plate(default, Outline.Star(12, .98f, .66f), .12f, .06f, color, color.Shade(.75f));
        b.Ball(new(0, 0, .10f), new(.50f, .50f, .24f), core, 1, 16, 10, .1f);
    }

    public static void Stars(MeshBuilder b)
    {
        b.Gloss = .8f;
        for (int i = 0; i < 3; i++)
        {
            float a = i * 2.09f + .5f;
            b.At(Size(i == 0 ? .72f : .62f) * Move(Cos(a) * .62f, Sin(a) * .34f + .02f, Sin(-a) * .4f),
                () => b.Plate(default, Outline.Star(5, .72f, .36f), .14f, .09f, 0xFFD94A, 0xE8962C, .10f));
        }
        b.Gloss = 2;
        b.At(Pitch(.55f), () => b.Ring(default, .80f, .045f, 0xFFF3B0, 30, 5));
    }

    public static void Skull(MeshBuilder b, Rgba glow)
    {
        b.Gloss = .4f;
        b.Ball(new(0, .14f, 0), new(.70f, .64f, .60f), Paint.Ivory, .95f, 18, 12, .15f);
        b.Box(0, -.52f, .14f, .36f, .22f, .30f, Paint.Ivory, .08f);
        b.WithoutInk(() =>
        {
            b.Gloss = 2.2f;
            for (int s = -1; s <= 1; s += 2) b.Ball(new(.27f * s, .06f, .53f), new(.18f, .21f, .08f), glow, 1, 10, 8, 0);
            b.Gloss = 0;
            b.Ball(new(0, -.20f, .58f), new(.07f, .09f, .04f), Paint.Ink, 1, 8, 6, 0);
            for (int i = -1; i <= 1; i++) b.Box(i * .17f, -.54f, .44f, .03f, .13f, .02f, Paint.Ink, .01f);
        });
    }

    public static void Letters(MeshBuilder b, Rgba color)
    {
        b.Gloss = .5f;
        float size = .52f;
        foreach (var (x, y) in ((float, float)[])[(-.46f, -.40f), (.06f, .06f), (.58f, .52f)])
        {
            b.At(Size(size) * Move(x, y, 0),
                () => b.Plate(default, Outline.Of(-.55f, -.60f, .55f, -.60f, .55f, -.28f, -.02f, -.28f, .55f, .30f, .55f, .60f, -.55f, .60f,
                    -.55f, .28f, .02f, .28f, -.55f, -.30f), .16f, .06f, color, color.Shade(.62f)));
            size -= .08f;
        }
    }

    public static void Lips(MeshBuilder b)
    {
        b.Gloss = .6f;
        b.Ball(default, new(.74f, .58f, .30f), 0xFFD9B8, .9f, 18, 11, .1f);
        b.Gloss = .8f;
        b.Ball(new(0, -.06f, .24f), new(.42f, .20f, .14f), 0xE0607A, .9f, 14, 8, .2f);
        b.Gloss = .2f;
        for (int s = -1; s <= 1; s += 2) b.At(Roll(.75f * s) * Move(0, -.04f, .42f), () => b.Box(default, new(.72f, .11f, .07f), 0xF2F2FA, .03f));
    }

    public static void Clover(MeshBuilder b)
    {
        b.Gloss = .5f;
        for (int i = 0; i < 4; i++)
            b.At(Size(.60f) * Move(0, .46f, 0) * Roll(i * PI / 2 + PI / 4),
                () => b.Plate(default, Outline.Turned(Outline.Heart(.80f, 22), 0), .16f, .07f, i % 2 == 0 ? 0x6AD06A : 0x8AE07A, 0x2E8E4A, .08f));
        b.Horn(new(0, -.10f, -.1f), new(.08f, -.6f, -.1f), new(.30f, -1.0f, -.1f), .08f, 0x3A9A4A, 7, 5);
    }
}
