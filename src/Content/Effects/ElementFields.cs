using static System.MathF;
using static Toybox.Content.Effects.Painting;

namespace Toybox.Content.Effects;

/// <summary>
/// Each element's effect on a whole side, drawn from the side's centre on the ground: 6 wide and 5 deep. It is strongest at the start, when
/// the damage numbers appear.
/// </summary>
/// <remarks>
/// In the drawing code, "done" is the share of the effect's time that has passed, "life" that of a single shape, and "fade" the opacity. Sizes
/// are half the width of a shape; a hero is 1.8 units high. Angles ("turn") are in radians. The pen keeps its settings: after Light() all shapes
/// add light to the picture, after Solid() they cover it, and TowardsEye moves them in front of the body.
/// </remarks>
internal static class ElementFields
{
    public const double Seconds = 1.2;

    /// <summary>Half the size of the area in which shapes appear.</summary>
    private const float HalfWidth = 2.7f, HalfDepth = 2.3f;

    private static float FadeAt(float time) => Math.Clamp((float)(Seconds - time) / .45f, 0, 1);

    /// <summary>Positions spread evenly over the side, from back to front, so that near shapes cover distant ones.</summary>
    private static Vector3 Spot(int i, int count) => new((i * GoldenStep % 1 * 2 - 1) * HalfWidth, 0, ((i + .5f) / count * 2 - 1) * HalfDepth);

    /// <summary>What all elements have in common: a dark disc, a magic circle and a glow on the ground.</summary>
    private static void DrawGround(SpritePen pen, Rgba dark, Rgba glow, float time)
    {
        float fade = FadeAt(time);
        pen.Solid().Flat(SpriteShape.Disc, new(0, .02f, 0), size: 3, dark.Fade(.5f * fade));
        pen.Flat(SpriteShape.MagicCircle, new(0, .03f, 0), size: 3 * EaseOutBack(.4f + time * 4), glow.Fade(fade), turn: time * .5f);
        pen.Light().Flat(SpriteShape.Glow, new(0, .05f, 0), size: 3.8f, glow.Fade(.8f * fade));
    }

    /// <summary>Flames that slowly get lower, and sparks that rise.</summary>
    public static void Fire(SpritePen pen, float time)
    {
        DrawGround(pen, dark: 0x5A1A1E, glow: 0xFF7A2C, time);
        float fade = FadeAt(time);
        for (int i = 0; i < 16; i++)
        {
            float lick = 1 + .2f * Sin(time * 17 + i * 2.1f), high = (1.05f - .28f * time) * lick * (.8f + .35f * (i % 3));
            var at = Spot(i, count: 16) + new Vector3(0, high * .85f, 0);
            pen.Rimmed(SpriteShape.Flame, at, size: .62f * high, 0xFF7A2C, rim: 0xC8283C, fade, turn: .12f * Sin(time * 9 + i), stretch: 1.7f);
            pen.Facing(SpriteShape.Flame, at - new Vector3(0, high * .22f, -.05f), size: .38f * high, ((Rgba)0xFFE27A).Fade(fade), stretch: 1.6f);
        }
        pen.Light();
        for (int i = 0; i < 18; i++)
            pen.Facing(SpriteShape.Glow, Spot(i, count: 18) + new Vector3(0, .3f + (time * 2.4f + i * .37f) % 2.6f, 0), size: .12f,
                ((Rgba)0xFFC05A).Fade(fade));
    }

    /// <summary>Crystals that shoot up one after another and sink again from .8 seconds on, in falling snow.</summary>
    public static void Ice(SpritePen pen, float time)
    {
        DrawGround(pen, dark: 0x2A6AC8, glow: 0x9AE0FF, time);
        float sink = Math.Clamp((time - .8f) / .4f, 0, 1);
        for (int i = 0; i < 15; i++)
        {
            float grown = EaseOutBack((time + .06f) / (.10f + .012f * i)) * (1 - sink), size = .42f + .14f * (i * 3 % 4);
            if (grown <= 0) continue;
            pen.Rimmed(SpriteShape.Crystal, Spot(i, count: 15) + new Vector3(0, size * 1.9f * grown * .85f, 0), size,
                i % 2 == 0 ? 0x9AE0FF : 0xD0F2FF, rim: 0x2A5CC0, fade: 1 - sink * sink, turn: .24f * Sin(i * 2.4f), stretch: 1.9f * grown);
        }
        pen.Solid();
        for (int i = 0; i < 14; i++)
            pen.Facing(SpriteShape.Snow, Spot(i, count: 14) + new Vector3(.2f * Sin(time * 4 + i), 2.9f - (time * 1.6f + i * .41f) % 2.8f, 0),
                size: .16f, Rgba.White.Fade(FadeAt(time)), turn: time * 2 + i);
    }

    /// <summary>
    /// Bolts that strike again and again, each time in other places. No place may flash more than three times in a second, which could cause a
    /// seizure.
    /// </summary>
    public static void Thunder(SpritePen pen, float time)
    {
        DrawGround(pen, dark: 0x2E1A66, glow: 0xA86AFF, time);
        int flicker = (int)(time / .12f);
        float fade = FadeAt(time);
        for (int i = 0; i < 6; i++)
        {
            // At first all bolts strike at once, then two of three in turn.
            if ((i * 5 + flicker) % 3 == 2 && time > .2f) continue;
            var at = Spot((i * 3 + flicker / 3 * 5) % 12, count: 12);
            // Two pieces, the upper one mirrored, so that it looks torn.
            foreach (var (high, lean) in ((float, float)[])[(3.1f, PI + .16f), (1.05f, .10f)])
                pen.Rimmed(SpriteShape.Bolt, at + new Vector3(0, high, 0), size: .85f, i % 2 == 0 ? 0xFFFDE0 : 0xFFDC3C, rim: 0x4A2AA8, fade,
                    turn: lean, stretch: 1.3f);
            pen.Light().Flat(SpriteShape.Glow, at + new Vector3(0, .08f, 0), size: 1.1f, ((Rgba)0xFFF0A0).Fade(fade));
            pen.Facing(SpriteShape.Spark, at + new Vector3(0, .35f, .1f), size: .7f, Rgba.White.Fade(fade));
            pen.Facing(SpriteShape.Glow, at + new Vector3(0, 2, 0), size: 1.3f, ((Rgba)0xA86AFF).Fade(.5f * fade), stretch: 1.8f);
        }
    }

    /// <summary>Clouds that swell and rise, with bubbles in them.</summary>
    public static void Poison(SpritePen pen, float time)
    {
        DrawGround(pen, dark: 0x1E4A1E, glow: 0x5AE03A, time);
        float fade = FadeAt(time);
        for (int i = 0; i < 18; i++)
        {
            float swell = .55f + .12f * (i % 4) + .25f * time;
            pen.Rimmed(SpriteShape.Puff, Spot(i, count: 18) + new Vector3(.15f * Sin(time * 3 + i), .35f + .25f * (i % 3) + .5f * time, 0), swell,
                i % 2 == 0 ? 0x6AC83A : 0x8ADA4A, rim: 0x2A5A24, fade: .8f * fade);
        }
        for (int i = 0; i < 14; i++)
        {
            float life = (time * 1.3f + i * .37f) % 1;
            pen.Facing(SpriteShape.Bubble, Spot(i, count: 14) + new Vector3(0, .6f + 2 * life, .2f), size: .20f + .05f * (i % 3),
                ((Rgba)0xE0FF9A).Fade(fade * Sin(life * PI)));
        }
    }

    /// <summary>Beams from above that get narrower, and falling feathers.</summary>
    public static void Light(SpritePen pen, float time)
    {
        DrawGround(pen, dark: 0xC8802C, glow: 0xFFD66A, time);
        float fade = FadeAt(time);
        for (int i = 0; i < 11; i++)
        {
            var at = Spot(i, count: 11);
            float wide = (.42f + .1f * (i % 3)) * (1 - .4f * time);
            pen.Light().Standing(SpriteShape.Ray, at + new Vector3(0, 2.3f, 0), new(wide, 0, 0), new(0, -2.3f, 0), ((Rgba)0xFFC84A).Fade(fade));
            pen.Standing(SpriteShape.Ray, at + new Vector3(0, 2.3f, .02f), new(wide * .45f, 0, 0), new(0, -2.3f, 0), Rgba.White.Fade(.9f * fade));
        }
        for (int i = 0; i < 13; i++)
            pen.Rimmed(SpriteShape.Feather, Spot(i, count: 13) + new Vector3(.3f * Sin(time * 3 + i), 3 - (time * 1.5f + i * .43f) % 2.7f, .1f),
                size: .24f, 0xFFFDF0, rim: 0xC8802C, fade, turn: Sin(time * 3 + i * 2) * .9f, stretch: 1.5f);
    }

    /// <summary>Arms of smoke that reach out of a black pool. Some have eyes.</summary>
    public static void Dark(SpritePen pen, float time)
    {
        DrawGround(pen, dark: 0x0E0620, glow: 0x8A3AE0, time);
        float fade = FadeAt(time);
        pen.Solid().Flat(SpriteShape.Disc, new(0, .06f, 0), size: 2.6f, ((Rgba)0x160828).Fade(.85f * fade));
        for (int i = 0; i < 15; i++)
        {
            var foot = Spot(i, count: 15);
            for (int k = 0; k < 4; k++)
            {
                float high = (.25f + k * .42f) * EaseOutBack((time + .1f) * 5);
                pen.Rimmed(SpriteShape.Puff, foot + new Vector3(.22f * Sin(time * 5 + k * .9f + i), high, 0), size: .40f - .075f * k,
                    k % 2 == 0 ? 0x5E3096 : 0x40206E, rim: 0x1E0C34, fade: .95f * fade);
            }
            if (i % 2 == 0) Elements.DrawEyes(pen, foot + new Vector3(.22f * Sin(time * 5 + .9f + i), .72f, .2f), size: .15f, fade);
        }
    }

    /// <summary>Three great strokes and a seal that comes down on them.</summary>
    public static void Ink(SpritePen pen, float time)
    {
        float fade = FadeAt(time);
        pen.Solid().Flat(SpriteShape.Disc, new(0, .02f, 0), size: 3.1f, ((Rgba)0xFFF6E4).Fade(.75f * fade));
        for (int i = 0; i < 3; i++)
        {
            // The first stroke is complete at the start.
            float drawn = Math.Clamp((time + .09f - i * .05f) / .09f, 0, 1), z = -1.7f + i * 1.5f;
            if (drawn == 0) continue;
            float half = 3 * drawn, x = (i % 2 == 0 ? -1 : 1) * (3 - half), way = i % 2 == 0 ? 1 : -1;
            pen.Standing(SpriteShape.Stroke, new(x, .55f + .1f * i, z), new(half * way, .35f * way, 0), new(0, 1.35f, -.4f),
                ((Rgba)0x1C1824).Fade(fade));
        }
        for (int i = 0; i < 16; i++)
            pen.Facing(SpriteShape.Disc, Spot(i, count: 16) + new Vector3(0, .3f + .9f * (i % 4) * .4f, 0), size: .07f + .04f * (i % 3),
                ((Rgba)0x1C1824).Fade(fade));
        float stamp = Math.Clamp((time - .14f) / .10f, 0, 1);
        if (stamp > 0)
            pen.Facing(SpriteShape.Seal, new(0, 1.35f + 1.6f * (1 - stamp), 1), size: 1.15f * (1.5f - .5f * stamp),
                ((Rgba)0xE0382C).Fade(fade * stamp), turn: -.08f);
    }

    /// <summary>The ground breaks open and throws rocks into the air.</summary>
    public static void Earth(SpritePen pen, float time)
    {
        float fade = FadeAt(time), done = time / (float)Seconds;
        pen.Solid().Flat(SpriteShape.Burst, new(0, .03f, 0), size: 3.3f * EaseOutBack(.5f + time * 5), ((Rgba)0x5A3820).Fade(.8f * fade), turn: .3f);
        pen.Flat(SpriteShape.Burst, new(0, .04f, 0), size: 2.4f * EaseOutBack(.5f + time * 5), ((Rgba)0x8A5A34).Fade(.8f * fade), turn: .8f);
        for (int i = 0; i < 14; i++)
            pen.Facing(SpriteShape.Puff, Spot(i, count: 14) + new Vector3(0, .25f + .7f * done, 0), size: .45f + .35f * done,
                ((Rgba)0xE8CFA4).Fade(.8f * fade));
        for (int i = 0; i < 19; i++)
        {
            float speed = 4.4f + .9f * (i % 4), high = .4f + speed * time - 5.2f * time * time;
            if (high < 0) continue;
            pen.Rimmed(SpriteShape.Rock, Spot(i, count: 19) * (1 + .3f * done) + new Vector3(0, high, 0), size: .27f + .11f * (i % 4),
                i % 2 == 0 ? 0xC08A54 : 0xA87444, rim: 0x5A3820, fade, turn: time * 6 + i);
        }
    }
}
