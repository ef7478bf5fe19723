using static System.MathF;
using static Toybox.Content.Effects.Painting;

namespace Toybox.Content.Scenes.Reveal;

/// <summary>The light effects of a summon: the portal charging, and a card about to open. They are hidden until they are needed.</summary>
/// <remarks>
/// The pen keeps its settings: after Light() all shapes add light to the picture, after Solid() they cover it, and TowardsEye moves them
/// towards the camera.
/// </remarks>
internal static class SummonLights
{
    // The length of the portal's effect in seconds, and the moments when the light changes its colour and when the white flash begins.
    private const float PortalSeconds = 3, ColorChange = 1.3f, Flash = 2.7f;

    /// <summary>Every summon starts with this light, so that the player can hope for a better one.</summary>
    private static readonly QualityLight FirstLight = QualityLight.All.Single(static light => light.Quality == 3);

    /// <summary>
    /// Adds the effects and returns them as members of the scene controller. The portal's lights have a child for each quality, "Q1" to "Q7", of
    /// which the game switches one on.
    /// </summary>
    /// <param name="portal">The middle of the portal in the town.</param>
    public static (string, object?)[] Add(SceneObject parent, Vector3 portal)
    {
        var gathering = new SceneObject("summonProVfx", parent) { Position = portal, Active = false };
        foreach (var light in QualityLight.All)
        {
            var lights = new SceneObject($"Q{light.Quality}", gathering) { Active = light == FirstLight };
            // It stays a second longer, so that the white flash covers the change to the hero's stage.
            lights.Add(new SpriteEffect((pen, time) => DrawPortal(pen, time, light), PortalSeconds + 1));
        }
        var burst = new SceneObject("summonBurstVfx", parent) { Position = RevealStage.Place, Active = false };
        new SceneObject("Lights", burst).Add(new SpriteEffect(DrawBurst, PortalSeconds));
        return [("summonProVfx", gathering), ("summonBurstVfx", burst)];
    }

    /// <summary>Lights that gather in the portal, until a white flash fills the picture.</summary>
    private static void DrawPortal(SpritePen pen, float time, QualityLight light)
    {
        float done = Min(time / PortalSeconds, 1), fade = Min(1, time * 3), turned = Math.Clamp((time - ColorChange) / .25f, 0, 1);
        Rgba deep = Rgba.Mix(FirstLight.Deep, light.Deep, turned), bright = Rgba.Mix(FirstLight.Bright, light.Bright, turned);
        // The picture is darkened first, because the lights would be invisible in daylight.
        pen.TowardsEye = 10;
        pen.Solid().Beside(SpriteShape.Disc, default, size: 5, ((Rgba)0x160C2A).Fade(.8f * Min(1, time * 1.4f)));
        pen.TowardsEye = 3;
        pen.Beside(SpriteShape.Glow, default, size: 1.6f + done, deep.Fade(fade));
        pen.Light().Beside(SpriteShape.Glow, default, size: .4f + .4f * done, bright.Fade(.6f * fade));
        pen.Beside(SpriteShape.MagicCircle, default, size: .92f * EaseOutBack(time * 2), bright.Fade(fade), turn: time * (1 + 2 * done));
        pen.Beside(SpriteShape.MagicCircle, default, size: .5f * EaseOutBack(time * 2 - .5f), Rgba.White.Fade(.8f * fade),
            turn: -time * (1 + 3 * done));
        for (int i = 0; i < 60; i++)
        {
            // Everything is drawn into the portal, quicker and quicker.
            float life = (time * (.4f + .5f * done) + i * .27f) % 1;
            var at = Polar(i * GoldenAngle + life * 2.5f, 2.4f * (1 - life));
            pen.Beside(i % 3 == 0 ? SpriteShape.Spark : SpriteShape.Glow, at, size: .05f + .10f * life,
                (i % 2 == 0 ? bright : Rgba.White).Fade(fade * Min(1, life * 4)));
        }
        if (light.Quality > FirstLight.Quality && turned > 0) DrawPromise(pen, time - ColorChange, light);
        // The screen is completely white a moment before the end.
        float flash = Math.Clamp((time - Flash) / (PortalSeconds - Flash - .08f), 0, 1);
        pen.TowardsEye = 10;
        pen.Solid().Beside(SpriteShape.Disc, default, size: 2 * flash * flash, Rgba.Mix(bright, Rgba.White, .7f).Fade(flash * 2));
    }

    /// <summary>If the summon brings a better hero, the light changes its colour with a shock wave.</summary>
    private static void DrawPromise(SpritePen pen, float since, QualityLight light)
    {
        for (int i = 0; i < (light.IsGrand ? 3 : 1); i++)
        {
            float wave = Math.Clamp((since - i * .35f) / .6f, 0, 1);
            pen.Beside(SpriteShape.Ring, default, size: .4f + 2.4f * EaseOut(wave), light.Deep.Fade(wave > 0 ? 1 - wave : 0));
        }
        float distance = 1.2f * EaseOut(Min(since, 1));
        for (int i = 0; i < 12; i++)
        {
            float turn = i * PI / 6 + since * .8f;
            pen.Beside(SpriteShape.Ray, Polar(turn, distance), size: .16f, light.Deep.Fade(light.IsGrand ? .9f : .6f), turn: turn + PI / 2,
                stretch: distance / .16f);
        }
        if (!light.IsGrand) return;
        // Nine times a second, five bolts flash up at new places.
        for (int i = 0; i < 5; i++)
        {
            float turn = (i + Floor(since * 9) * 5) * GoldenAngle;
            pen.Beside(SpriteShape.Bolt, Polar(turn, 1.25f), size: .2f, ((Rgba)0xFFF6C0).Fade(1 - since * 9 % 1), turn: turn + PI / 2, stretch: 2.2f);
        }
        for (int i = 0; i < 5; i++)
            pen.Rimmed(SpriteShape.Star, Polar(i * 2 * PI / 5 + since * since * 2.5f, 1.08f), size: .2f * EaseOutBack((since - i * .14f) * 5),
                0xFFE27A, rim: 0xA8441E, turn: since * 3);
    }

    /// <summary>The stage fades in from the light of the portal, or of the previous hero, and sparks rise around the place of the card.</summary>
    private static void DrawBurst(SpritePen pen, float time)
    {
        float fade = FadeInOut(time / PortalSeconds, edge: .15f);
        pen.Light();
        for (int i = 0; i < 30; i++)
        {
            float life = (time * .7f + i * .27f) % 1;
            pen.Facing(SpriteShape.Spark, OnCircle(i * GoldenAngle + time, 2.6f - 1.2f * life, .2f + 4.4f * life), size: .22f * Sin(life * PI),
                ((Rgba)0xFFF0B0).Fade(fade));
        }
        pen.TowardsEye = 6;
        pen.Solid().Beside(SpriteShape.Disc, new(0, 1.8f), size: 9, Rgba.White.Fade(Max(0, 1 - time * 4)));
    }
}
