using static System.MathF;
using static Toybox.Content.Effects.Painting;

namespace Toybox.Content.Effects;

/// <summary>Each element's effect on a single fighter. All start at full strength, at the moment of the hit.</summary>
/// <remarks>
/// In the drawing code, "done" is the share of the effect's time that has passed, "life" that of a single shape, and "fade" the opacity. Sizes
/// are half the width of a shape; a hero is 1.8 units high. Angles ("turn") are in radians. The pen keeps its settings: after Light() all shapes
/// add light to the picture, after Solid() they cover it, and TowardsEye moves them in front of the body.
/// </remarks>
internal static class ElementHits
{
    public const double Seconds = .6;
    /// <summary>How far the shapes are moved towards the viewer, so that the fighter doesn't hide them.</summary>
    private const float InFrontOfBody = .9f;

    /// <summary>
    /// Prepares the pen, and returns the share of the time that has passed, how far the shapes have spread (quick at first), and the opacity.
    /// </summary>
    private static (float Done, float Spread, float Fade) Begin(SpritePen pen, float time)
    {
        float done = time / (float)Seconds;
        pen.TowardsEye = InFrontOfBody;
        pen.Solid();
        return (done, EaseOut(done), Math.Clamp(2.4f - 2.4f * done, 0, 1));
    }

    /// <summary>Flames around a flash.</summary>
    public static void Fire(SpritePen pen, float time)
    {
        var (done, spread, fade) = Begin(pen, time);
        // Flames always burn upwards.
        for (int i = 0; i < 9; i++)
        {
            // From -4 (left) to 4 (right), in mixed order, so that they don't cover each other like tiles.
            int place = i * 4 % 9 - 4;
            float x = place * .21f * (.6f + .5f * spread),
                lick = (1.15f - .55f * done) * (1 + .18f * Sin(time * 30 + i * 2)) * (1 - .09f * Abs(place));
            pen.Rimmed(SpriteShape.Flame, new Vector2(x, .30f * lick + .25f * done + (i % 2 == 0 ? .12f : -.22f)), size: .42f * lick,
                i % 3 == 0 ? 0xFFA83C : 0xFF7A2C, rim: 0xC8283C, fade, turn: -x * .45f, stretch: 1.5f);
        }
        pen.Beside(SpriteShape.Burst, default, size: .72f * (.4f + .6f * spread), ((Rgba)0xFF9A2C).Fade(fade), turn: .4f);
        pen.Beside(SpriteShape.Burst, default, size: .46f * (.5f + .5f * spread), ((Rgba)0xFFF2A8).Fade(fade), turn: 1);
        pen.Light().Beside(SpriteShape.Glow, default, size: 1.7f, ((Rgba)0xFF6A2C).Fade(.8f * (1 - done)));
        for (int i = 0; i < 10; i++)
            pen.Beside(SpriteShape.Glow, Polar(i * GoldenAngle, .3f + spread) + new Vector2(0, done * .5f), size: .10f, ((Rgba)0xFFC05A).Fade(fade));
    }

    /// <summary>A ring of crystals that bursts apart, with snow.</summary>
    public static void Ice(SpritePen pen, float time)
    {
        var (done, spread, fade) = Begin(pen, time);
        pen.Shards(SpriteShape.Crystal, count: 9, distance: .30f + .34f * spread, size: .27f, 0xA8E6FF, rim: 0x2A5CC0, fade, turned: .15f,
            stretch: 1.8f);
        pen.Beside(SpriteShape.Snow, default, size: .55f * EaseOutBack(done * 3), Rgba.White.Fade(fade), turn: time);
        pen.Light().Beside(SpriteShape.Glow, default, size: 1.5f, ((Rgba)0x4AA8FF).Fade(.7f * (1 - done)));
        for (int i = 0; i < 9; i++)
            pen.Beside(SpriteShape.Snow, Polar(i * GoldenAngle, .5f + .8f * spread) - new Vector2(0, done * done * .7f), size: .10f,
                Rgba.White.Fade(fade), turn: time * 4 + i);
    }

    /// <summary>Bolts that flicker around the body.</summary>
    public static void Thunder(SpritePen pen, float time)
    {
        var (done, spread, fade) = Begin(pen, time);
        // The bolts change their place all the time.
        int flicker = (int)(time / .1f);
        for (int i = 0; i < 3; i++)
        {
            float turn = (i + flicker * .37f) * 2.1f;
            pen.Rimmed(SpriteShape.Bolt, Polar(turn + PI / 2, .38f), size: .52f, i == 0 ? 0xFFFDE0 : 0xFFDC3C, rim: 0x4A2AA8, fade, turn,
                stretch: 1.25f);
        }
        pen.Light().Beside(SpriteShape.Glow, default, size: 1.9f, ((Rgba)0xA86AFF).Fade(flicker % 2 == 0 ? .9f * (1 - done) : .4f * (1 - done)));
        for (int i = 0; i < 9; i++)
            pen.Beside(SpriteShape.Spark, Polar(i * .7f + flicker, .5f + .6f * spread), size: .20f * (1.2f - done), ((Rgba)0xFFF6A0).Fade(fade));
    }

    /// <summary>A drop that splashes, with rising bubbles.</summary>
    public static void Poison(SpritePen pen, float time)
    {
        var (done, spread, fade) = Begin(pen, time);
        for (int i = 0; i < 11; i++)
        {
            var at = Polar(i * 2 * PI / 11, (.30f + .42f * spread) * (1 + .25f * (i % 3))) - new Vector2(0, done * done * .6f);
            pen.Rimmed(SpriteShape.Disc, at, size: .19f - .04f * (i % 3), 0x7ADA3A, rim: 0x2A5A24, fade);
        }
        pen.Rimmed(SpriteShape.Disc, default(Vector2), size: .42f * (1.1f - .4f * done), 0x9AEA4A, rim: 0x2A5A24, fade);
        pen.Beside(SpriteShape.Disc, new(-.12f, .14f), size: .11f, ((Rgba)0xF0FFC8).Fade(fade));
        for (int i = 0; i < 6; i++)
            pen.Beside(SpriteShape.Bubble, new(.5f * Sin(i * 2.3f), .1f + done * (1 + .2f * i)), size: .15f, ((Rgba)0xC8FF7A).Fade(fade));
        pen.Light().Beside(SpriteShape.Glow, default, size: 1.3f, ((Rgba)0x5AE03A).Fade(.5f * (1 - done)));
    }

    /// <summary>A star with rays and feathers.</summary>
    public static void Light(SpritePen pen, float time)
    {
        var (done, spread, fade) = Begin(pen, time);
        pen.Rimmed(SpriteShape.Star, default(Vector2), size: .50f * EaseOutBack(done * 3), 0xFFF6C0, rim: 0xE89A2C, fade, turn: time * 2);
        for (int i = 0; i < 6; i++)
            pen.Rimmed(SpriteShape.Feather, Polar(i * PI / 3 + .5f, .4f + .6f * spread) - new Vector2(0, done * .2f), size: .22f, 0xFFFDF0,
                rim: 0xC8802C, fade, turn: i * 1.1f + Sin(time * 6 + i) * .5f, stretch: 1.5f);
        pen.Light().Beside(SpriteShape.Glow, default, size: 1.7f, ((Rgba)0xFFC84A).Fade(.9f * (1 - done)));
        for (int i = 0; i < 12; i++)
        {
            float turn = i * PI / 6 + time * .8f, distance = .55f + .35f * (i % 2) + .3f * spread;
            pen.Beside(SpriteShape.Ray, Polar(turn, distance * .5f + .3f), size: .13f, ((Rgba)0xFFD66A).Fade(.9f * fade), turn: turn + PI / 2,
                stretch: distance * 4);
        }
    }

    /// <summary>A ring of dark smoke with two eyes in the middle.</summary>
    public static void Dark(SpritePen pen, float time)
    {
        var (done, spread, fade) = Begin(pen, time);
        for (int i = 0; i < 10; i++)
        {
            float turn = i * 2 * PI / 10 + time * 3;
            pen.Rimmed(SpriteShape.Puff, Polar(turn, .42f + .32f * spread), size: .30f * (1.15f - .6f * done), i % 2 == 0 ? 0x5E3096 : 0x40206E,
                rim: 0x1E0C34, fade);
        }
        pen.Rimmed(SpriteShape.Puff, default(Vector2), size: .46f, 0x2A1046, rim: 0x1E0C34, fade);
        foreach (int side in (int[])[-1, 1])
            pen.Beside(SpriteShape.Eye, new(side * .20f, .03f), size: .20f * EaseOutBack(done * 4), ((Rgba)0xFF8AE8).Fade(fade), turn: side * .35f);
        pen.Light().Beside(SpriteShape.Glow, default, size: 1.6f, ((Rgba)0x8A3AE0).Fade(.6f * (1 - done)));
    }

    /// <summary>Two strokes that cross, one after the other, and a seal stamped on them.</summary>
    public static void Ink(SpritePen pen, float time)
    {
        var (done, _, fade) = Begin(pen, time);
        for (int i = 0; i < 2; i++)
        {
            float drawn = Math.Clamp((time - i * .07f) / .09f, 0, 1), turn = i == 0 ? .7f : -.75f;
            if (drawn > 0)
                pen.Rimmed(SpriteShape.Stroke, Polar(turn, (drawn - 1) * .5f), size: .95f * drawn, 0x1C1824, rim: 0xFFF6E4, fade, turn,
                    stretch: 1 / Max(.3f, drawn) * .62f);
        }
        for (int i = 0; i < 9; i++)
            pen.Beside(SpriteShape.Disc, Polar(i * GoldenAngle, .65f + .25f * (i % 3) + .2f * done), size: .05f + .02f * (i % 3),
                ((Rgba)0x1C1824).Fade(fade));
        float stamp = Math.Clamp((time - .17f) / .08f, 0, 1);
        if (stamp > 0)
            pen.Beside(SpriteShape.Seal, new(.12f, -.05f), size: .33f * (1.8f - .8f * stamp), ((Rgba)0xE0382C).Fade(fade * stamp), turn: -.12f);
    }

    /// <summary>Rocks and dust that fly apart and fall.</summary>
    public static void Earth(SpritePen pen, float time)
    {
        var (done, spread, fade) = Begin(pen, time);
        for (int i = 0; i < 7; i++)
            pen.Beside(SpriteShape.Puff, Polar(i * .9f, .35f + .5f * spread) - new Vector2(0, .1f), size: .26f + .18f * done,
                ((Rgba)0xE8CFA4).Fade(.85f * fade));
        for (int i = 0; i < 9; i++)
        {
            var at = Polar(i * 2 * PI / 9 + .3f, .25f + .95f * spread) + new Vector2(0, .5f * done - 1.3f * done * done);
            pen.Rimmed(SpriteShape.Rock, at, size: .20f - .03f * (i % 3), i % 2 == 0 ? 0xC08A54 : 0xA87444, rim: 0x5A3820, fade, turn: time * 8 + i);
        }
        pen.Beside(SpriteShape.Burst, default, size: .55f * EaseOut(Min(1, done * 2)), ((Rgba)0xFFF0CC).Fade(fade), turn: .3f);
    }
}
