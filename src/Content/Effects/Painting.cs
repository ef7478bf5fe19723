using static System.MathF;

namespace Toybox.Content.Effects;

/// <summary>
/// Helpers for drawing effects: how values change over time, places around the centre, and groups of shapes. "done" is the share of the time that
/// has passed, from 0 to 1.
/// </summary>
internal static class Painting
{
    /// <summary>The golden angle: shapes rotated by it never line up.</summary>
    public const float GoldenAngle = 2.399f;

    /// <summary>Added again and again, it spreads any number of things evenly over a cycle from 0 to 1.</summary>
    public const float GoldenStep = .618f;

    /// <summary>From 0 to 1, quick at first, then slower.</summary>
    public static float EaseOut(float done) => 1 - (1 - done) * (1 - done) * (1 - done);

    /// <summary>The opacity of something that appears, stays and disappears: 0 at both ends, 1 in between.</summary>
    /// <param name="edge">The share of the time in which it appears, and in which it disappears.</param>
    public static float FadeInOut(float done, float edge = .2f) => Math.Clamp(Min(done, 1 - done) / edge, 0, 1);

    /// <summary>From 0 to 1; in between it gets a little larger than 1 and swings back.</summary>
    public static float EaseOutBack(float done) => done switch
    {
        <= 0 => 0,
        >= 1 => 1,
        _ => 1 + 2.7f * Pow(done - 1, 3) + 1.7f * Pow(done - 1, 2),
    };

    /// <summary>A point on a horizontal circle around the centre.</summary>
    public static Vector3 OnCircle(float turn, float radius, float y = 0) => new(Cos(turn) * radius, y, Sin(turn) * radius);

    /// <summary>A shape with a dark rim, so that it is seen on bright ground too. The pen draws solid shapes afterwards.</summary>
    public static void Rimmed(this SpritePen pen, SpriteShape shape, Vector3 at, float size, Rgba color, Rgba rim, float fade = 1,
        float turn = 0, float stretch = 1)
    {
        pen.Solid().Facing(shape, at, size: size * 1.28f, rim.Fade(fade), turn, stretch);
        pen.Facing(shape, at, size, color.Fade(fade), turn, stretch);
    }

    /// <summary>Stars that twinkle in a column. The pen adds light afterwards.</summary>
    public static void Sparks(this SpritePen pen, int count, float radius, float height, Rgba color, float time, float fade = 1, float size = .12f)
    {
        pen.Light();
        for (int i = 0; i < count; i++)
        {
            float twinkle = .5f + .5f * Sin(time * 9 + i * 2.1f);
            pen.Facing(SpriteShape.Spark, OnCircle(i * GoldenAngle, radius * (.7f + .3f * (i % 3)), height * (i * 7 % count) / count),
                size: size * (.5f + twinkle), color.Fade(fade * (.4f + .6f * twinkle)));
        }
    }

    /// <summary>A shape with a dark rim, at an offset from the effect's centre in the viewer's directions.</summary>
    public static void Rimmed(this SpritePen pen, SpriteShape shape, Vector2 beside, float size, Rgba color, Rgba rim, float fade = 1,
        float turn = 0, float stretch = 1)
    {
        pen.Solid().Beside(shape, beside, size: size * 1.28f, rim.Fade(fade), turn, stretch);
        pen.Beside(shape, beside, size, color.Fade(fade), turn, stretch);
    }

    /// <summary>Pieces that fly from the centre to all sides, with their tips pointing outwards.</summary>
    /// <param name="turned">The direction of the first piece.</param>
    public static void Shards(this SpritePen pen, SpriteShape shape, int count, float distance, float size, Rgba color, Rgba rim, float fade,
        float turned = 0, float stretch = 1)
    {
        for (int i = 0; i < count; i++)
        {
            float turn = i * 2 * PI / count + turned + .22f * (i % 2), reach = distance * (.85f + .3f * (i * 5 % 7) / 6);
            pen.Rimmed(shape, Polar(turn, reach), size: size * (.75f + .5f * (i * 3 % 5) / 4), color, rim, fade, turn: turn - PI / 2, stretch);
        }
    }

    /// <summary>An offset in the plane of the picture: its direction in radians, counter-clockwise from the right, and its length.</summary>
    public static Vector2 Polar(float turn, float distance) => new(Cos(turn) * distance, Sin(turn) * distance);
}
