using static System.MathF;
using static Toybox.Content.Effects.Painting;

namespace Toybox.Content.Effects;

/// <summary>Effects of helpful and harmful buffs that start at the feet, and the bubble of a shield.</summary>
/// <remarks>
/// In the drawing code, "done" is the share of the effect's time that has passed, "life" that of a single shape, and "fade" the opacity. Sizes
/// are half the width of a shape; a hero is 1.8 units high. Angles ("turn") are in radians. The pen keeps its settings: after Light() all shapes
/// add light to the picture, after Solid() they cover it, and TowardsEye moves them in front of the body.
/// </remarks>
internal static class Blessings
{
    /// <summary>The shield is attached to the chest; this is the height of the chest above the feet.</summary>
    private const float ChestHeight = .65f;

    private const double HealSeconds = .95, ArrowsSeconds = .85;

    public static readonly Effect[] All =
    [
        new("Eff_Heal", Seconds: HealSeconds, Heal, "sfx_heal"),
        new("Eff_Buff", ArrowsSeconds, static (pen, time) =>
            Arrows(pen, time, up: true, dark: 0xA8441E, middle: 0xFFA83C, bright: 0xFFE27A), "sfx_buff"),
        new("Eff_Debuff", ArrowsSeconds, static (pen, time) =>
            Arrows(pen, time, up: false, dark: 0x2A1A5E, middle: 0x8A5AE0, bright: 0xC8A8FF), "sfx_debuff"),
        new("Eff_Regen", Effect.UntilRemoved, Leaves),
        new("Eff_Shield", Effect.UntilRemoved, Bubble, "sfx_shield"),
    ];

    /// <summary>Green plus signs that rise in a column of light.</summary>
    private static void Heal(SpritePen pen, float time)
    {
        float done = time / (float)HealSeconds, fade = FadeInOut(done, edge: .15f);
        pen.Solid().Flat(SpriteShape.Disc, new(0, .03f, 0), size: .78f * EaseOutBack(done * 5), ((Rgba)0x2E9E5A).Fade(.45f * fade));
        pen.Flat(SpriteShape.Ring, new(0, .04f, 0), size: .82f * EaseOutBack(done * 5), ((Rgba)0x8CF08A).Fade(fade));
        pen.TowardsEye = .55f;
        for (int i = 0; i < 7; i++)
        {
            float life = (done * 1.3f + i / 7f) % 1;
            pen.Rimmed(SpriteShape.Plus, OnCircle(i * GoldenAngle, .62f, .15f + 1.9f * life), size: .19f * Sin(Min(1, life * 1.15f) * PI),
                0xA8FF8A, rim: 0x1E7A46, fade);
        }
        pen.TowardsEye = 0;
        pen.Light();
        for (int i = 0; i < 8; i++)
        {
            float turn = i * PI / 4;
            pen.Standing(SpriteShape.Ray, OnCircle(turn, .7f, .85f), new(-Sin(turn) * .22f, 0, Cos(turn) * .22f), new(0, -.85f, 0),
                ((Rgba)0x6AF07A).Fade(.55f * fade));
        }
        pen.Sparks(count: 12, radius: .7f, height: 1.9f, 0xE0FFD0, time, fade);
    }

    /// <summary>Arrows that rise for a helpful buff, and sink for a harmful one.</summary>
    private static void Arrows(SpritePen pen, float time, bool up, Rgba dark, Rgba middle, Rgba bright)
    {
        float done = time / (float)ArrowsSeconds, fade = FadeInOut(done, edge: .18f);
        pen.Solid().Flat(SpriteShape.Disc, new(0, .03f, 0), size: .85f, dark.Fade(.35f * fade));
        pen.Flat(SpriteShape.MagicCircle, new(0, .04f, 0), size: .92f * EaseOutBack(done * 5), middle.Fade(fade), turn: time * (up ? 1.5f : -1.5f));
        pen.TowardsEye = .55f;
        for (int i = 0; i < 7; i++)
        {
            float life = (done * 1.25f + i / 7f) % 1, high = up ? life : 1 - life;
            pen.Rimmed(SpriteShape.Chevron, OnCircle(i * GoldenAngle + .5f, .66f, .2f + 1.7f * high), size: .27f * Sin(Min(1, life * 1.1f) * PI),
                bright, dark, fade, turn: up ? 0 : PI);
        }
        pen.TowardsEye = 0;
        pen.Light().Facing(SpriteShape.Glow, new(0, .8f, 0), size: 1.25f, middle.Fade(.5f * fade));
        pen.Sparks(count: 9, radius: .75f, height: 1.7f, bright, time, fade);
    }

    /// <summary>Leaves that circle around the feet, with a plus sign now and then.</summary>
    private static void Leaves(SpritePen pen, float time)
    {
        float open = EaseOutBack(time / .3f);
        pen.Light().Flat(SpriteShape.Ring, new(0, .05f, 0), size: .78f * open, ((Rgba)0x7AF08A).Fade(.6f));
        for (int i = 0; i < 9; i++)
        {
            float turn = i * 2 * PI / 9 + time * 1.1f;
            pen.Rimmed(SpriteShape.Leaf, OnCircle(turn, .74f * open, .12f + .07f * Sin(time * 3 + i * 2)), size: .15f,
                i % 3 == 0 ? 0xC8F06A : 0x6ACB4A, rim: 0x1E6A36, turn: turn * 1.3f, stretch: 1.2f);
        }
        for (int i = 0; i < 2; i++)
        {
            float life = (time * .55f + i * .5f) % 1;
            pen.TowardsEye = .5f;
            pen.Rimmed(SpriteShape.Plus, OnCircle(i * 2.6f + .6f, .55f, .3f + 1.3f * life), size: .10f * Sin(life * PI), 0xA8FF8A, rim: 0x1E7A46);
            pen.TowardsEye = 0;
        }
    }

    /// <summary>A transparent ball around the fighter.</summary>
    private static void Bubble(SpritePen pen, float time)
    {
        float size = 1.12f * EaseOutBack(time / .25f) * (1 + .015f * Sin(time * 3));
        var middle = new Vector3(0, .85f - ChestHeight, 0);
        pen.TowardsEye = .5f;
        pen.Solid().Facing(SpriteShape.Bubble, middle, size, ((Rgba)0x8AD8FF).Fade(.85f));
        pen.Light().Facing(SpriteShape.Bubble, middle, size, ((Rgba)0x4AA8FF).Fade(.45f + .12f * Sin(time * 2.5f)));
        pen.TowardsEye = 0;
        pen.Flat(SpriteShape.Ring, new(0, .06f - ChestHeight, 0), size: .95f * size, ((Rgba)0x6AC8FF).Fade(.8f));
    }
}
