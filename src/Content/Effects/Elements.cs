using static System.MathF;
using static Toybox.Content.Effects.Painting;

namespace Toybox.Content.Effects;

/// <summary>The shapes and colours by which players recognise an element.</summary>
/// <param name="Shape">The shape that all its effects are made of.</param>
/// <param name="Rim">The colour of the dark edge around its shapes.</param>
/// <param name="Stretch">The height of its shape divided by the width.</param>
internal sealed record Element(string Name, SpriteShape Shape, Rgba Rim, Rgba Main, Rgba Bright, Rgba Glow, string Sound, float Stretch = 1);

/// <summary>The eight elements. Each has an effect for casting, a flying ball, a hit on one fighter, and an attack on a whole side.</summary>
/// <remarks>
/// In the drawing code, "done" is the share of the effect's time that has passed, "life" that of a single shape, and "fade" the opacity. Sizes
/// are half the width of a shape; a hero is 1.8 units high. Angles ("turn") are in radians. The pen keeps its settings: after Light() all shapes
/// add light to the picture, after Solid() they cover it, and TowardsEye moves them in front of the body.
/// </remarks>
internal static class Elements
{
    public static readonly Element Fire = new("Fire", SpriteShape.Flame, 0xB8283C, 0xFF7A2C, 0xFFD24A, 0xFF7A2C, "sfx_fire", Stretch: 1.5f),
        Ice = new("Ice", SpriteShape.Crystal, 0x2A5CC0, 0x9AE0FF, 0xF4FDFF, 0x4AA8FF, "sfx_ice", Stretch: 1.4f),
        Thunder = new("Thunder", SpriteShape.Bolt, 0x4A2AA8, 0xFFDC3C, 0xFFFDE0, 0xA86AFF, "sfx_thunder", Stretch: 1.4f),
        Poison = new("Poison", SpriteShape.Disc, 0x2A5A24, 0x7ADA3A, 0xDCFF9A, 0x5AE03A, "sfx_poison"),
        Light = new("Light", SpriteShape.Feather, 0xC8802C, 0xFFE07A, 0xFFFDF0, 0xFFC84A, "sfx_light", Stretch: 1.4f),
        Dark = new("Dark", SpriteShape.Puff, 0x1E0C34, 0x5E3096, 0xF08AFF, 0x8A3AE0, "sfx_dark"),
        Ink = new("Ink", SpriteShape.Stroke, 0xFFF6E4, 0x1C1824, 0xE0382C, 0xFFE0C0, "sfx_wind"),
        Earth = new("Earth", SpriteShape.Rock, 0x5A3820, 0xC08A54, 0xF0D0A0, 0xE0A860, "sfx_earth");

    private const double CastSeconds = 1.1;

    // How each element hits one fighter and a whole side, and the moments (in milliseconds) at which the camera shakes.
    private static readonly (Element Element, SpriteRecipe Hit, SpriteRecipe SideHit, int[] ShakeTimes)[] Attacks =
    [
        (Fire, ElementHits.Fire, ElementFields.Fire, [0]), (Ice, ElementHits.Ice, ElementFields.Ice, [60]),
        (Thunder, ElementHits.Thunder, ElementFields.Thunder, [0]), (Poison, ElementHits.Poison, ElementFields.Poison, []),
        (Light, ElementHits.Light, ElementFields.Light, []), (Dark, ElementHits.Dark, ElementFields.Dark, []),
        (Ink, ElementHits.Ink, ElementFields.Ink, [240]), (Earth, ElementHits.Earth, ElementFields.Earth, [0]),
    ];

    public static IEnumerable<Effect> All => Attacks.SelectMany(static attack =>
    {
        var (element, hit, sideHit, shakeTimes) = attack;
        return (Effect[])
        [
            new($"Eff_{element.Name}Hit", ElementHits.Seconds, hit, element.Sound),
            new($"Eff_{element.Name}Cast", CastSeconds, (pen, time) => DrawCast(pen, time, element)),
            new($"Eff_{element.Name}Field", ElementFields.Seconds, sideHit, element.Sound) { ShakeTimes = shakeTimes, ShakeStrength = .5f },
            new($"Bullet_{element.Name}", Effect.UntilRemoved, (pen, time) => DrawBall(pen, time, element), element.Sound)
            {
                FlightBend = new(0, 3, 4),
            },
        ];
    });

    /// <summary>A circle on the ground, over which the element's shapes rise and draw together.</summary>
    private static void DrawCast(SpritePen pen, float time, Element element)
    {
        float done = time / (float)CastSeconds, fade = FadeInOut(done, edge: .18f), open = EaseOutBack(time / .25f);
        // Ink is black, and light would turn it grey. That is why it gets less of it here and below.
        var mark = element == Ink ? element.Main : element.Glow;
        pen.Solid().Flat(SpriteShape.Disc, new(0, .02f, 0), size: .85f * open, element.Rim.Fade(.32f * fade));
        pen.Flat(SpriteShape.MagicCircle, new(0, .04f, 0), open, mark.Fade(fade), turn: time * 1.6f);
        pen.TowardsEye = .15f;
        for (int i = 0; i < 11; i++)
        {
            float life = (time * 1.15f + i / 11f) % 1, turn = i * GoldenAngle + time * 2.2f, high = .15f + 1.5f * life;
            float size = .21f * Sin(Min(1, life * 1.1f) * PI) * (element.Shape == SpriteShape.Stroke ? 1.5f : 1);
            float tilt = element.Shape is SpriteShape.Rock or SpriteShape.Feather or SpriteShape.Stroke ? turn : 0;
            pen.Rimmed(element.Shape, OnCircle(turn, 1.05f - .45f * life, high), size, i % 3 == 0 ? element.Bright : element.Main, element.Rim,
                fade, turn: tilt, stretch: element.Stretch);
            if (element == Dark && i % 3 == 0) DrawEyes(pen, OnCircle(turn, 1.05f - .45f * life, high), size: size * .55f, fade);
        }
        pen.Light().Flat(SpriteShape.Glow, new(0, .05f, 0), size: 1.5f, element.Glow.Fade(.6f * fade));
        pen.Facing(SpriteShape.Glow, new(0, .8f, 0), size: 1.1f, element.Glow.Fade((element == Ink ? .15f : .45f) * fade * done));
        pen.Sparks(count: 8, radius: .8f, height: 1.7f, element.Bright, time, fade: element == Ink ? 0 : fade, size: .10f);
    }

    /// <summary>A ball with a tail behind it. It flies in the direction of its own z axis.</summary>
    private static void DrawBall(SpritePen pen, float time, Element element)
    {
        pen.Solid();
        for (int i = 15; i > 0; i--)
        {
            float nearness = 1 - i / 16f, waver = .07f * Sin(i * 1.9f - time * 14) * (1 - nearness);
            pen.Facing(SpriteShape.Disc, new(waver, waver, -i * .105f), size: .05f + .25f * nearness,
                Rgba.Mix(element.Rim, element.Main, nearness).Fade(.25f + .6f * nearness));
        }
        // Pieces of the element circle around the ball.
        for (int i = 0; i < 5; i++)
        {
            float turn = i * 2 * PI / 5 + time * 9;
            pen.Rimmed(element.Shape, Polar(turn, .30f) + (element == Fire ? new Vector2(0, .12f) : default), size: .17f, element.Main,
                element.Rim, turn: element == Fire ? 0 : turn - PI / 2, stretch: element.Stretch);
        }
        pen.Beside(SpriteShape.Disc, default, size: .30f, element == Ink ? element.Main : element.Bright);
        Rgba core = Rgba.White;
        if (element == Dark) core = 0x2A1046;
        else if (element == Ink) core = element.Bright;
        pen.Beside(SpriteShape.Disc, default, size: .18f, core);
        if (element == Dark) DrawEyes(pen, default, size: .13f, fade: 1);
        pen.Light().Facing(SpriteShape.Glow, default, size: 1.2f, element.Glow.Fade(element == Ink ? .3f : .75f));
        for (int i = 0; i < 8; i++)
            pen.Facing(SpriteShape.Spark, new(.2f * Sin(i * 2.7f + time * 5), .2f * Cos(i * 1.9f), -.3f - i * .18f), size: .15f - .012f * i,
                element.Bright.Fade(.9f));
    }

    /// <summary>Two small eyes in the dark. The pen draws solid shapes afterwards.</summary>
    public static void DrawEyes(SpritePen pen, Vector3 at, float size, float fade)
    {
        pen.Light();
        foreach (int side in (int[])[-1, 1])
            pen.Facing(SpriteShape.Eye, at + new Vector3(side * size * 1.1f, 0, 0), size, ((Rgba)0xFF7AE0).Fade(fade), turn: side * .35f);
        pen.Solid();
    }
}
