using static System.MathF;
using static Toybox.Content.Effects.Painting;

namespace Toybox.Content.Effects;

/// <summary>Each element's effect on a single fighter. All start at full strength, at the moment of the hit.</summary>
internal static class ElementHits
{
    public const double Seconds = .6;
    private const float Fore = .9f;

    private static (float F, float K, float Fade) Begin(SpritePen pen, float time)
    {
        float f = time / (float)Seconds;
        pen.TowardsEye = Fore;
        pen.Solid();
        return (f, Out(f), Math.Clamp(2.4f - 2.4f * f, 0, 1));
    }

    public static void Fire(SpritePen pen, float time)
    {
        var (f, k, fade) = Begin(pen, time);
        // Flames always burn upwards.
        for (int i = 0; i < 9; i++)
        {
            float x = (i * 4 % 9 - 4) * .21f * (.6f + .5f * k),
                lick = (1.15f - .55f * f) * (1 + .18f * Sin(time * 30 + i * 2)) * (1 - .09f * Abs(i * 4 % 9 - 4));
            pen.Rimmed(SpriteShape.Flame, new Vector2(x, .30f * lick + .25f * f + (i % 2 == 0 ? .12f : -.22f)), .42f * lick,
                i % 3 == 0 ? 0xFFA83C : 0xFF7A2C, 0xC8283C, fade, -x * .45f, 1.5f);
        }
        pen.Beside(SpriteShape.Burst, default, .72f * (.4f + .6f * k), ((Rgba)0xFF9A2C).Fade(fade), .4f);
        pen.Beside(SpriteShape.Burst, default, .46f * (.5f + .5f * k), ((Rgba)0xFFF2A8).Fade(fade), 1);
        pen.Light().Beside(SpriteShape.Glow, default, 1.7f, ((Rgba)0xFF6A2C).Fade(.8f * (1 - f)));
        for (int i = 0; i < 10; i++)
            pen.Beside(SpriteShape.Glow, Ray(i * Golden, .3f + k) + new Vector2(0, f * .5f), .10f, ((Rgba)0xFFC05A).Fade(fade));
    }

    public static void Ice(SpritePen pen, float time)
    {
        var (f, k, fade) = Begin(pen, time);
        pen.Shards(SpriteShape.Crystal, 9, .30f + .34f * k, .27f, 0xA8E6FF, 0x2A5CC0, fade, .15f, 1.8f);
        pen.Beside(SpriteShape.Snow, default, .55f * Pop(f * 3), Rgba.White.Fade(fade), time);
        pen.Light().Beside(SpriteShape.Glow, default, 1.5f, ((Rgba)0x4AA8FF).Fade(.7f * (1 - f)));
        for (int i = 0; i < 9; i++)
            pen.Beside(SpriteShape.Snow, Ray(i * Golden, .5f + .8f * k) - new Vector2(0, f * f * .7f), .10f, Rgba.White.Fade(fade), time * 4 + i);
    }

    public static void Thunder(SpritePen pen, float time)
    {
        var (f, k, fade) = Begin(pen, time);
        // The bolts change their place all the time.
        int flicker = (int)(time / .06f);
        for (int i = 0; i < 3; i++)
        {
            float turn = (i + flicker * .37f) * 2.1f;
            pen.Rimmed(SpriteShape.Bolt, Ray(turn + PI / 2, .38f), .52f, i == 0 ? 0xFFFDE0 : 0xFFDC3C, 0x4A2AA8, fade, turn, 1.25f);
        }
        pen.Light().Beside(SpriteShape.Glow, default, 1.9f, ((Rgba)0xA86AFF).Fade(flicker % 2 == 0 ? .9f * (1 - f) : .4f * (1 - f)));
        for (int i = 0; i < 9; i++)
            pen.Beside(SpriteShape.Spark, Ray(i * .7f + flicker, .5f + .6f * k), .20f * (1.2f - f), ((Rgba)0xFFF6A0).Fade(fade));
    }

    public static void Poison(SpritePen pen, float time)
    {
        var (f, k, fade) = Begin(pen, time);
        for (int i = 0; i < 11; i++)
        {
            var at = Ray(i * 2 * PI / 11, (.30f + .42f * k) * (1 + .25f * (i % 3))) - new Vector2(0, f * f * .6f);
            pen.Rimmed(SpriteShape.Disc, at, .19f - .04f * (i % 3), 0x7ADA3A, 0x2A5A24, fade);
        }
        pen.Rimmed(SpriteShape.Disc, default(Vector2), .42f * (1.1f - .4f * f), 0x9AEA4A, 0x2A5A24, fade);
        pen.Beside(SpriteShape.Disc, new(-.12f, .14f), .11f, ((Rgba)0xF0FFC8).Fade(fade));
        for (int i = 0; i < 6; i++)
            pen.Beside(SpriteShape.Bubble, new(.5f * Sin(i * 2.3f), .1f + f * (1 + .2f * i)), .15f, ((Rgba)0xC8FF7A).Fade(fade));
        pen.Light().Beside(SpriteShape.Glow, default, 1.3f, ((Rgba)0x5AE03A).Fade(.5f * (1 - f)));
    }

    public static void Light(SpritePen pen, float time)
    {
        var (f, k, fade) = Begin(pen, time);
        pen.Rimmed(SpriteShape.Star, default(Vector2), .50f * Pop(f * 3), 0xFFF6C0, 0xE89A2C, fade, time * 2);
        for (int i = 0; i < 6; i++)
            pen.Rimmed(SpriteShape.Feather, Ray(i * PI / 3 + .5f, .4f + .6f * k) - new Vector2(0, f * .2f), .22f, 0xFFFDF0, 0xC8802C, fade,
                i * 1.1f + Sin(time * 6 + i) * .5f, 1.5f);
        pen.Light().Beside(SpriteShape.Glow, default, 1.7f, ((Rgba)0xFFC84A).Fade(.9f * (1 - f)));
        for (int i = 0; i < 12; i++)
        {
            float turn = i * PI / 6 + time * .8f, far = .55f + .35f * (i % 2) + .3f * k;
            pen.Beside(SpriteShape.Ray, Ray(turn, far * .5f + .3f), .13f, ((Rgba)0xFFD66A).Fade(.9f * fade), turn + PI / 2, far * 4);
        }
    }

    public static void Dark(SpritePen pen, float time)
    {
        var (f, k, fade) = Begin(pen, time);
        for (int i = 0; i < 10; i++)
        {
            float turn = i * 2 * PI / 10 + time * 3;
            pen.Rimmed(SpriteShape.Puff, Ray(turn, .42f + .32f * k), .30f * (1.15f - .6f * f), i % 2 == 0 ? 0x5E3096 : 0x40206E, 0x1E0C34, fade);
        }
        pen.Rimmed(SpriteShape.Puff, default(Vector2), .46f, 0x2A1046, 0x1E0C34, fade);
        foreach (int side in (int[])[-1, 1])
            pen.Beside(SpriteShape.Eye, new(side * .20f, .03f), .20f * Pop(f * 4), ((Rgba)0xFF8AE8).Fade(fade), side * .35f);
        pen.Light().Beside(SpriteShape.Glow, default, 1.6f, ((Rgba)0x8A3AE0).Fade(.6f * (1 - f)));
    }

    /// <summary>Two strokes that cross, one after the other, and a seal stamped on them.</summary>
    public static void Ink(SpritePen pen, float time)
    {
        var (f, _, fade) = Begin(pen, time);
        for (int i = 0; i < 2; i++)
        {
            float drawn = Math.Clamp((time - i * .07f) / .09f, 0, 1), turn = i == 0 ? .7f : -.75f;
            if (drawn > 0)
                pen.Rimmed(SpriteShape.Stroke, Ray(turn, (drawn - 1) * .5f), .95f * drawn, 0x1C1824, 0xFFF6E4, fade,
                    turn, 1 / Max(.3f, drawn) * .62f);
        }
        for (int i = 0; i < 9; i++)
            pen.Beside(SpriteShape.Disc, Ray(i * Golden, .65f + .25f * (i % 3) + .2f * f), .05f + .02f * (i % 3), ((Rgba)0x1C1824).Fade(fade));
        float stamp = Math.Clamp((time - .17f) / .08f, 0, 1);
        if (stamp > 0) pen.Beside(SpriteShape.Seal, new(.12f, -.05f), .33f * (1.8f - .8f * stamp), ((Rgba)0xE0382C).Fade(fade * stamp), -.12f);
    }

    public static void Earth(SpritePen pen, float time)
    {
        var (f, k, fade) = Begin(pen, time);
        for (int i = 0; i < 7; i++)
            pen.Beside(SpriteShape.Puff, Ray(i * .9f, .35f + .5f * k) - new Vector2(0, .1f), .26f + .18f * f, ((Rgba)0xE8CFA4).Fade(.85f * fade));
        for (int i = 0; i < 9; i++)
        {
            var at = Ray(i * 2 * PI / 9 + .3f, .25f + .95f * k) + new Vector2(0, .5f * f - 1.3f * f * f);
            pen.Rimmed(SpriteShape.Rock, at, .20f - .03f * (i % 3), i % 2 == 0 ? 0xC08A54 : 0xA87444, 0x5A3820, fade, time * 8 + i);
        }
        pen.Beside(SpriteShape.Burst, default, .55f * Out(f * 2 > 1 ? 1 : f * 2), ((Rgba)0xFFF0CC).Fade(fade), .3f);
    }
}
