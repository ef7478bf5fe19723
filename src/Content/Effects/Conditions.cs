using static System.MathF;
using static Toybox.Content.Effects.Painting;

namespace Toybox.Content.Effects;

/// <summary>Effects that are shown on a fighter while a buff lasts. Each can be recognised by its shape alone.</summary>
/// <remarks>
/// In the drawing code, "done" is the share of the effect's time that has passed, "life" that of a single shape, and "fade" the opacity. Sizes
/// are half the width of a shape; a hero is 1.8 units high. Angles ("turn") are in radians. The pen keeps its settings: after Light() all shapes
/// add light to the picture, after Solid() they cover it, and TowardsEye moves them in front of the body.
/// </remarks>
internal static class Conditions
{
    public static readonly Effect[] All =
    [
        // Drawn from the middle of the chest.
        new("Eff_Burn", Effect.UntilRemoved, Burn),
        new("Eff_Poison", Effect.UntilRemoved, Poison),
        new("Eff_Frozen", Effect.UntilRemoved, Frozen, "sfx_ice"),
        // Drawn from a point above the head.
        new("Eff_Stun", Effect.UntilRemoved, Stun, "sfx_stun"),
        new("Eff_Sleep", Effect.UntilRemoved, Sleep),
        new("Eff_Taunt", Effect.UntilRemoved, Taunt),
        new("Eff_Rage", Effect.UntilRemoved, Rage),
        new("Eff_Mark", Effect.UntilRemoved, Mark),
    ];

    /// <summary>Small flames.</summary>
    private static void Burn(SpritePen pen, float time)
    {
        pen.TowardsEye = .35f;
        for (int i = 0; i < 5; i++)
        {
            float lick = 1 + .25f * Sin(time * 14 + i * 2.3f), x = (i - 2) * .27f, high = (i % 2 == 0 ? .22f : .30f) * lick;
            pen.Rimmed(SpriteShape.Flame, new Vector2(x, .12f - .04f * Abs(i - 2) + high * .8f), size: .17f * lick, 0xFF8A2C, rim: 0xC8283C,
                turn: .15f * Sin(time * 8 + i), stretch: 1.6f);
            pen.Beside(SpriteShape.Flame, new(x, .06f + high * .6f), size: .09f * lick, 0xFFE27A, stretch: 1.5f);
        }
        pen.Light().Facing(SpriteShape.Glow, default, size: .9f, ((Rgba)0xFF6A2C).Fade(.45f + .1f * Sin(time * 11)));
    }

    /// <summary>Green bubbles that rise.</summary>
    private static void Poison(SpritePen pen, float time)
    {
        pen.TowardsEye = .4f;
        for (int i = 0; i < 6; i++)
        {
            float life = (time * .6f + i / 6f) % 1, x = .42f * Sin(i * 2.4f) + .06f * Sin(time * 5 + i);
            pen.Rimmed(SpriteShape.Disc, new Vector2(x, .65f + 1.05f * life), size: (.07f + .05f * (i % 3)) * FadeInOut(life, edge: .15f),
                0x8AE83A, rim: 0x2A5A24);
            pen.Beside(SpriteShape.Disc, new(x - .03f, .68f + 1.05f * life), size: .025f * FadeInOut(life, edge: .15f), 0xF0FFC8);
        }
        pen.Light().Facing(SpriteShape.Glow, default, size: .9f, ((Rgba)0x5AE03A).Fade(.35f));
    }

    /// <summary>Ice up to the waist.</summary>
    private static void Frozen(SpritePen pen, float time)
    {
        float grown = EaseOutBack(time / .2f);
        pen.TowardsEye = .45f;
        for (int i = 0; i < 7; i++)
        {
            float x = (i - 3) * .19f, high = .42f - .05f * Abs(i - 3) + .08f * (i % 2);
            pen.Rimmed(SpriteShape.Crystal, new Vector2(x, -.55f + high * .75f * grown), size: .24f, i % 2 == 0 ? 0x9AE0FF : 0xD0F4FF,
                rim: 0x2A5CC0, fade: .95f, turn: -(i - 3) * .16f, stretch: 1.6f * high * 2 * grown);
        }
        for (int i = 0; i < 4; i++)
        {
            float life = (time * .4f + i * .25f) % 1;
            pen.Beside(SpriteShape.Snow, new(.5f * Sin(i * 2.2f + time), .9f - 1.3f * life), size: .09f * FadeInOut(life), Rgba.White,
                turn: time + i);
        }
        pen.Light().Beside(SpriteShape.Glow, new(0, -.3f), size: .95f, ((Rgba)0x4AA8FF).Fade(.4f));
    }

    /// <summary>Three stars that circle around the head.</summary>
    private static void Stun(SpritePen pen, float time)
    {
        pen.Light().Flat(SpriteShape.Ring, new(0, .10f, 0), size: .60f, ((Rgba)0xFFE27A).Fade(.6f));
        for (int i = 0; i < 3; i++)
        {
            float turn = i * 2 * PI / 3 + time * 2 * PI;
            // Stars behind the head are smaller and partly hidden by it.
            pen.Rimmed(SpriteShape.Star, OnCircle(turn, .52f, .12f), size: .19f + .03f * Sin(turn), 0xFFE04A, rim: 0xC8741E,
                turn: .3f * Sin(turn * 2));
        }
    }

    /// <summary>Letters Z that rise, and a bubble at the nose.</summary>
    private static void Sleep(SpritePen pen, float time)
    {
        for (int i = 0; i < 3; i++)
        {
            float life = (time * .42f + i / 3f) % 1;
            pen.Rimmed(SpriteShape.Zed, new Vector2(.22f + .55f * life + .07f * Sin(time * 3 + i), .05f + .85f * life),
                size: (.09f + .13f * life) * FadeInOut(life, edge: .15f), 0xDCE8FF, rim: 0x3A4AA8, turn: -.15f);
        }
        // The bubble at the nose swells and shrinks with the breath.
        float breath = .5f + .5f * Sin(time * 2.4f);
        pen.TowardsEye = .75f;
        pen.Solid().Beside(SpriteShape.Bubble, new(-.14f - .07f * breath, -.72f), size: .07f + .10f * breath, ((Rgba)0xBFEAFF).Fade(.95f));
    }

    /// <summary>The sign for anger in comics.</summary>
    private static void Taunt(SpritePen pen, float time)
    {
        float beat = 1 + .16f * Max(0, Sin(time * 8));
        pen.TowardsEye = .4f;
        pen.Rimmed(SpriteShape.Anger, new Vector2(.30f, .12f), size: .27f * beat * EaseOutBack(time / .2f), 0xFF4A3C, rim: 0xFFFFFF, turn: .2f);
        pen.Light().Beside(SpriteShape.Glow, new(.30f, .12f), size: .55f, ((Rgba)0xFF4A3C).Fade(.5f));
    }

    /// <summary>Steam out of both ears, in puffs.</summary>
    private static void Rage(SpritePen pen, float time)
    {
        foreach (int side in (int[])[-1, 1])
            for (int i = 0; i < 2; i++)
            {
                // The two sides take turns. The 1 keeps the sum positive.
                float life = (time * .9f + i * .5f + side * .125f + 1) % 1;
                pen.Rimmed(SpriteShape.Chevron, new Vector2(side * .78f, -1.35f + life), size: .19f, 0xFFC83C, rim: 0xC8283C, fade: Sin(life * PI));
            }
        pen.Light().Beside(SpriteShape.Glow, new(0, -1.3f), size: .8f, ((Rgba)0xFF7A2C).Fade(.22f + .08f * Sin(time * 6)));
    }

    /// <summary>A red eye that blinks at its carrier.</summary>
    private static void Mark(SpritePen pen, float time)
    {
        float blink = time % 2.6f < .14f ? .12f : 1, high = .30f + .05f * Sin(time * 2.5f);
        pen.TowardsEye = .3f;
        pen.Solid().Beside(SpriteShape.Eye, new(0, high), size: .42f, 0x4A0E1E, stretch: 1.15f * blink);
        pen.Beside(SpriteShape.Eye, new(0, high), size: .34f, 0xFF5A4A, stretch: 1.1f * blink);
        pen.Beside(SpriteShape.Chevron, new(0, high - .38f), size: .13f, 0xFF5A4A, turn: PI);
        pen.Light().Beside(SpriteShape.Glow, new(0, high), size: .7f, ((Rgba)0xFF2A3C).Fade(.5f));
    }
}
