using static System.MathF;
using static Toybox.Content.Effects.Painting;

namespace Toybox.Content.Effects;

/// <summary>Effects on screens and around the heroes shown there.</summary>
/// <remarks>
/// In the drawing code, "done" is the share of the effect's time that has passed, "life" that of a single shape, and "fade" the opacity. Sizes
/// are half the width of a shape; a hero is 1.8 units high. Angles ("turn") are in radians. The pen keeps its settings: after Light() all shapes
/// add light to the picture, after Solid() they cover it, and TowardsEye moves them in front of the body.
/// </remarks>
internal static class OnScreens
{
    // One unit on a screen is one pixel, while the drawing code here uses units of 100 pixels.
    private const float PixelsPerUnit = 100;

    private const double ClickSeconds = .3, LevelUpSeconds = 1.2;

    /// <summary>The colours of the effects "Eff_UILevel1" to "Eff_UILevel4".</summary>
    private static readonly (Rgba Main, Rgba Bright)[] Levels = [(0xE83C4A, 0xFFC0A8), (0xFF9A2C, 0xFFE9A0),
        (0xA85AF0, 0xF0C8FF), (0x3F8CE8, 0xBFE8FF)];

    // The list AssetKeys says where each effect is shown. In the given names, Kuang (框) means frame and FuWen (符文) rune.
    public static IEnumerable<Effect> All =>
    [
        OnScreen("Eff_UIclick", ClickSeconds, Click),
        // Burst gets the share of the time that has passed, so the time is divided by the duration.
        OnScreen("Eff_UIclickup", seconds: .7, static (pen, time) => Burst(pen, time / .7f, reach: 1.1f, main: 0xFFB02C, bright: 0xFFF0A0)),
        OnScreen("Eff_UIKuangBurst", seconds: .8, static (pen, time) => Burst(pen, time / .8f, reach: 1.7f, main: 0xFFA02C, bright: 0xFFF2B0)),
        OnScreen("Eff_UIBurst", seconds: .8, static (pen, time) => Burst(pen, time / .8f, reach: 1.3f, main: 0x4AA8FF, bright: 0xE0F8FF)),
        OnScreen("Eff_FuWenBurst", seconds: .8, static (pen, time) => Burst(pen, time / .8f, reach: 1.2f, main: 0x9A5AF0, bright: 0xF0D8FF)),
        OnScreen("Eff_FuWenBurst2", seconds: 1, static (pen, time) => Burst(pen, time, reach: 1.9f, main: 0xFF9A2C, bright: 0xFFF0B0)),
        OnScreen("Eff_UISphereBurst3", seconds: 1.2, static (pen, time) => Burst(pen, time / 1.2f, reach: 1.5f, main: 0xFF7A3C, bright: 0xFFE9A0)),
        OnScreen("Eff_UIWord", Effect.UntilRemoved, static (pen, time) => Twinkle(pen, time, halfWide: 3.2f, halfHigh: .55f, 0xFFF0B0, count: 14)),
        OnScreen("Eff_UIAwardHold", Effect.UntilRemoved, static (pen, time) => Rays(pen, time, reach: 2.9f, one: 0xFFC84A, other: 0xFF9A3C)),
        OnScreen("Eff_UIkuangHoldB", Effect.UntilRemoved, static (pen, time) => Frame(pen, time, halfWide: .58f, halfHigh: .58f, 0xFFC84A)),
        OnScreen("Eff_UIDirection", Effect.UntilRemoved, Direction),
        OnScreen("Eff_FuWenBackground", Effect.UntilRemoved, RuneCircle),
        OnScreen("Eff_planeword", Effect.UntilRemoved, static (pen, time) => Twinkle(pen, time, halfWide: 1.2f, halfHigh: .35f, 0xFFE9A0, count: 8)),
        .. Levels.Select(static (level, i) =>
            OnScreen($"Eff_UILevel{i + 1}", Effect.UntilRemoved, (pen, time) => Quality(pen, time, level.Main, level.Bright))),
        .. AroundCard("2", rayLength: 2, rays: (0xC88AFF, 0x8A5AE0), stars: 9, starColor: 0xF0D8FF, burstReach: 1.3f, burst: (0xA86AF0, 0xF4E0FF)),
        .. AroundCard("", rayLength: 2.5f, rays: (0xFFC84A, 0xFF8A3C), stars: 16, starColor: 0xFFF0B0, burstReach: 1.9f,
            burst: (0xFFA02C, 0xFFF4C0)),
        // Used both in the world and in front of a hero on a screen.
        new("Eff_UIUpgrade", LevelUpSeconds, LevelUp, "ui_level"),
        new("Eff_SyncSuper", Effect.UntilRemoved, SuperResonance),
        // One effect with two given keys.
        new("Eff_UISphereBurst", Seconds: 1.5, static (pen, time) => City(pen, time / 1.5f), "ui_unlock"),
        new("Eff_UISphereBurst2", Seconds: 1.5, static (pen, time) => City(pen, time / 1.5f), "ui_unlock"),
        new("Eff_UISphereBurstHold", Effect.UntilRemoved, static (pen, time) =>
            pen.Sparks(count: 9, radius: 1.5f, height: 1.6f, 0xFFE9A0, time, size: .2f)),
    ];

    /// <summary>The effects behind and in front of a summoned card, and when it opens. Those of rare cards have no suffix.</summary>
    private static Effect[] AroundCard(string suffix, float rayLength, (Rgba One, Rgba Other) rays, int stars, Rgba starColor, float burstReach,
        (Rgba Main, Rgba Bright) burst) =>
    [
        OnScreen("Eff_CardHoldBot" + suffix, Effect.UntilRemoved, (pen, time) => Rays(pen, time, rayLength, rays.One, rays.Other)),
        OnScreen("Eff_CardHoldUp" + suffix, Effect.UntilRemoved,
            (pen, time) => Twinkle(pen, time, halfWide: .95f, halfHigh: 1.3f, starColor, count: stars)),
        // The misspelt "Brust" (burst) is given.
        OnScreen("Eff_CardBrustStar" + suffix, seconds: 1, (pen, time) => Burst(pen, time, burstReach, burst.Main, burst.Bright)),
    ];

    private static Effect OnScreen(string key, double seconds, SpriteRecipe paint) => new(key, seconds, paint) { Size = PixelsPerUnit };

    /// <summary>A small ring where the player has tapped.</summary>
    private static void Click(SpritePen pen, float time)
    {
        float done = time / (float)ClickSeconds, spread = EaseOut(done), fade = 1 - done;
        pen.Solid().Beside(SpriteShape.Ring, default, size: .18f + .28f * spread, ((Rgba)0xFFB02C).Fade(.7f * fade));
        pen.Light().Beside(SpriteShape.Ring, default, size: .16f + .30f * spread, Rgba.White.Fade(fade));
        pen.Beside(SpriteShape.Ring, default, size: .10f + .20f * spread, ((Rgba)0xFFE27A).Fade(fade));
        for (int i = 0; i < 6; i++)
            pen.Beside(SpriteShape.Spark, Polar(i * PI / 3 + .3f, .16f + .38f * spread), size: .11f * (1.2f - done),
                ((Rgba)0xFFF0A0).Fade(fade * 1.5f), turn: i * PI / 3);
    }

    /// <summary>Stars and rays from the centre of an item that was upgraded.</summary>
    private static void Burst(SpritePen pen, float done, float reach, Rgba main, Rgba bright)
    {
        float spread = EaseOut(done), fade = Math.Clamp(2 - 2 * done, 0, 1);
        pen.Shards(SpriteShape.Star, count: 8, distance: reach * (.25f + .65f * spread), size: reach * .12f * (1.3f - done), bright,
            main.Shade(.6f), fade, turned: done * 2);
        pen.Light().Beside(SpriteShape.Glow, default, size: reach * 1.1f, main.Fade(.9f * (1 - done)));
        pen.Beside(SpriteShape.Ring, default, size: reach * (.2f + .75f * spread), bright.Fade(fade));
        for (int i = 0; i < 12; i++)
        {
            float turn = i * PI / 6 + done * .4f;
            pen.Beside(SpriteShape.Ray, Polar(turn, reach * .42f), size: reach * .09f, main.Fade(fade), turn: turn + PI / 2, stretch: 4.5f + i % 2);
            pen.Beside(SpriteShape.Spark, Polar(turn + .26f, reach * (.3f + .7f * spread)), size: reach * .10f * (1.3f - done), bright.Fade(fade));
        }
    }

    /// <summary>Rays that turn slowly behind a reward.</summary>
    private static void Rays(SpritePen pen, float time, float reach, Rgba one, Rgba other)
    {
        float open = EaseOutBack(time / .4f);
        pen.Light().Beside(SpriteShape.Glow, default, size: reach * .9f * open, other.Fade(.6f));
        for (int i = 0; i < 12; i++)
        {
            float turn = i * PI / 6 + time * .6f, distance = reach * open * (i % 2 == 0 ? .5f : .42f);
            // The sprite is rotated so that its bright end is at the centre.
            pen.Beside(SpriteShape.Ray, Polar(turn, distance), size: reach * .13f, (i % 2 == 0 ? one : other).Fade(.65f), turn: turn + PI / 2,
                stretch: distance / (reach * .13f));
        }
        Twinkle(pen, time, halfWide: reach * .6f, halfHigh: reach * .5f, 0xFFF6D0, count: 10);
    }

    /// <summary>Stars that light up at changing places in a rectangle.</summary>
    private static void Twinkle(SpritePen pen, float time, float halfWide, float halfHigh, Rgba color, int count)
    {
        pen.Light();
        for (int i = 0; i < count; i++)
        {
            float life = time * .8f + i * GoldenStep, turn = MathF.Floor(life) * 1.7f + i * GoldenAngle;
            float bright = Sin(life % 1 * PI);
            pen.Beside(SpriteShape.Spark, new(Sin(turn * 3.1f) * halfWide, Cos(turn * 1.7f) * halfHigh), size: .22f * bright, color.Fade(bright),
                turn: life % 1 * .8f);
        }
    }

    /// <summary>Lights that run round a square.</summary>
    private static void Frame(SpritePen pen, float time, float halfWide, float halfHigh, Rgba color)
    {
        pen.Light();
        for (int i = 0; i < 2; i++)
            for (int k = 0; k < 9; k++)
            {
                // The whole part of "at" is the side of the square, the rest the place on it. The 2 keeps it positive.
                float at = (time * .45f + i * .5f - k * .014f + 2) % 1 * 4, side = at % 1 * 2 - 1;
                Vector2 spot = (int)at switch { 0 => new(side, 1), 1 => new(1, -side), 2 => new(-side, -1), _ => new(-1, side) };
                pen.Beside(k == 0 ? SpriteShape.Spark : SpriteShape.Glow, spot * new Vector2(halfWide, halfHigh), size: .18f - .013f * k,
                    color.Fade(1 - .1f * k));
            }
    }

    /// <summary>Arrows that run to the right.</summary>
    private static void Direction(SpritePen pen, float time)
    {
        for (int i = 0; i < 3; i++)
        {
            float life = (time * .9f + i / 3f) % 1;
            pen.Rimmed(SpriteShape.Chevron, new Vector2(-.35f + .7f * life, 0), size: .22f, 0xFFE27A, rim: 0xA8441E, fade: Sin(life * PI),
                turn: -PI / 2);
        }
    }

    /// <summary>Two magic circles that turn slowly behind a rune.</summary>
    private static void RuneCircle(SpritePen pen, float time)
    {
        pen.Light().Beside(SpriteShape.Glow, default, size: 2.6f, ((Rgba)0x6A4AE0).Fade(.6f));
        pen.Beside(SpriteShape.MagicCircle, default, size: 2.2f, ((Rgba)0xB89AFF).Fade(.8f), turn: time * .25f);
        pen.Beside(SpriteShape.MagicCircle, default, size: 1.45f, ((Rgba)0x7AC8FF).Fade(.6f), turn: -time * .4f);
        Twinkle(pen, time, halfWide: 2, halfHigh: 2, 0xE8DCFF, count: 10);
    }

    /// <summary>The glow of a level on the growth road.</summary>
    private static void Quality(SpritePen pen, float time, Rgba main, Rgba bright)
    {
        pen.Light().Beside(SpriteShape.Glow, default, size: .95f + .05f * Sin(time * 3), main.Fade(.7f), stretch: .6f);
        Twinkle(pen, time, halfWide: .6f, halfHigh: .25f, bright, count: 6);
    }

    /// <summary>A hero has risen a level.</summary>
    private static void LevelUp(SpritePen pen, float time)
    {
        float done = time / (float)LevelUpSeconds, fade = FadeInOut(done);
        pen.Light().Facing(SpriteShape.Glow, new(0, .9f, -.3f), size: 1.6f, ((Rgba)0xF2902C).Fade(.7f * fade));
        for (int i = 0; i < 12; i++)
        {
            float turn = i * PI / 6 + time, distance = .75f + .22f * (i % 2);
            Vector3 beam = new(Cos(turn), Sin(turn), 0);
            pen.Standing(SpriteShape.Ray, new Vector3(0, .95f, -.35f) + beam * distance, new Vector3(-beam.Y, beam.X, 0) * -.24f, beam * -distance,
                ((Rgba)0xFFB83C).Fade(.6f * fade));
        }
        for (int i = 0; i < 26; i++)
        {
            float high = (i / 26f + done * .8f) % 1, turn = i * .42f + time * 5;
            pen.Facing(SpriteShape.Glow, OnCircle(turn, .78f, .05f + 2 * high), size: .10f + .12f * high,
                ((Rgba)0xFFD24A).Fade(fade * (1 - high * .6f)));
        }
        pen.Sparks(count: 12, radius: .95f, height: 2, 0xFFF6D0, time, fade, size: .15f);
        pen.TowardsEye = .5f;
        for (int i = 0; i < 4; i++)
            pen.Rimmed(SpriteShape.Chevron, new Vector2(-.75f + .5f * i, .3f + (done * 1.4f + i * .25f) % 1 * 1.5f), size: .17f, 0xFFE27A,
                rim: 0xA8441E, fade);
    }

    /// <summary>A star of light over the resonance hall, with five lights round it.</summary>
    private static void SuperResonance(SpritePen pen, float time)
    {
        Rgba[] gems = [0xFF6A5A, 0xFFC23C, 0x6AD86A, 0x4AB4F8, 0xB86AF8];
        // The hall is white and sunlit, where added light would be invisible, so solid colours are used.
        pen.TowardsEye = 1.5f;
        pen.Solid().Facing(SpriteShape.Glow, new(0, .5f, 0), size: 1.9f, ((Rgba)0x5A3AC8).Fade(.85f));
        pen.Facing(SpriteShape.MagicCircle, new(0, .5f, 0), size: 1, 0xFFE27A, turn: time * .5f);
        pen.Rimmed(SpriteShape.Star, new Vector3(0, .5f + .06f * Sin(time * 2), 0), size: .55f, 0xFFD24A, rim: 0xA8441E,
            turn: .15f * Sin(time * 1.3f));
        for (int i = 0; i < 5; i++)
            pen.Rimmed(SpriteShape.Crystal, new Vector2(0, .4f) + Polar(i * 2 * PI / 5 + time * .6f, 1), size: .2f, gems[i], gems[i].Shade(.4f));
        pen.Sparks(count: 10, radius: 1.1f, height: 1.4f, 0xFFFDF0, time);
    }

    /// <summary>A city on the globe is unlocked.</summary>
    private static void City(SpritePen pen, float done)
    {
        float spread = EaseOut(done), fade = Math.Clamp(2 - 2 * done, 0, 1);
        pen.Light().Flat(SpriteShape.Ring, new(0, .15f, 0), size: 3 * spread, ((Rgba)0xFFE27A).Fade(fade));
        pen.Facing(SpriteShape.Glow, new(0, .8f, 0), size: 3, ((Rgba)0xFFA83C).Fade(.9f * (1 - done)));
        pen.TowardsEye = 1;
        pen.Shards(SpriteShape.Star, count: 9, distance: .6f + 1.9f * spread, size: .34f * (1.3f - done), 0xFFE9A0, rim: 0xC8741E, fade,
            turned: done * 2);
        pen.Sparks(count: 14, radius: 1.6f, height: 2.5f, 0xFFF6D0, done * 2, fade, size: .3f);
    }
}
