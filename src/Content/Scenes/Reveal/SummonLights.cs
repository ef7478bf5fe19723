using static System.MathF;
using static Toybox.Content.Effects.Painting;

namespace Toybox.Content.Scenes.Reveal;

/// <summary>The lights of a summon, hidden until they are called: the portal gathers strength, and a card is about to open.</summary>
internal static class SummonLights
{
    private const double Seconds = 3;

    /// <param name="portal">The middle of the portal in the town.</param>
    public static (string, object?)[] Add(SceneObject parent, Vector3 portal) =>
        [("summonProVfx", Make("summonProVfx", parent, portal, Gather)), ("summonBurstVfx", Make("summonBurstVfx", parent, RevealStage.Place, Burst))];

    private static SceneObject Make(string name, SceneObject parent, Vector3 at, SpriteRecipe paint)
    {
        var lights = new SceneObject(name, parent) { Position = at, Active = false };
        new SceneObject("Lights", lights).Add(new SpriteEffect(paint, Seconds));
        return lights;
    }

    private static void Gather(SpritePen pen, float time)
    {
        float f = time / (float)Seconds, fade = Bell(f, .1f);
        pen.Nearer = .6f;
        pen.Light().Beside(SpriteShape.Glow, default, 1.5f + 3.5f * f * f, ((Rgba)0x8AB8FF).Fade(fade));
        pen.Beside(SpriteShape.MagicCircle, default, 1.25f + .25f * Sin(time * 5), ((Rgba)0xE0F0FF).Fade(fade), time * (1 + 2 * f));
        for (int i = 0; i < 60; i++)
        {
            // Everything is drawn into the portal, quicker and quicker.
            float life = (time * (.5f + f) + i * .27f) % 1, far = 3.4f * (1 - life);
            pen.Beside(i % 3 == 0 ? SpriteShape.Spark : SpriteShape.Glow, Ray(i * Golden + life * 2.5f, far), .10f + .16f * life, ((Rgba)(i % 2 == 0 ? 0xBFF6FF : 0xFFD0F6)).Fade(fade * Min(1, life * 4)));
        }
        float flash = Math.Clamp((f - .88f) / .12f, 0, 1);
        pen.Beside(SpriteShape.Disc, default, 7 * flash, Rgba.White.Fade(flash));
    }

    private static void Burst(SpritePen pen, float time)
    {
        float f = time / (float)Seconds, fade = Bell(f, .15f);
        pen.Light();
        for (int i = 0; i < 30; i++)
        {
            float life = (time * .7f + i * .27f) % 1;
            pen.Facing(SpriteShape.Spark, Round(i * Golden + time, 2.6f - 1.2f * life, .2f + 4.4f * life), .22f * Sin(life * PI), ((Rgba)0xFFF0B0).Fade(fade));
        }
    }
}
