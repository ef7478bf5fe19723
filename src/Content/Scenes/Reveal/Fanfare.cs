using static System.MathF;
using static Toybox.Content.Effects.Painting;

namespace Toybox.Content.Scenes.Reveal;

/// <summary>The additional effects for a hero with five stars. Times are relative to the hero's landing, so they start below 0.</summary>
/// <remarks>
/// The pen keeps its settings: after Light() all shapes add light to the picture, after Solid() they cover it, and TowardsEye moves them
/// towards the camera.
/// </remarks>
internal static class Fanfare
{
    private static readonly Rgba[] FireworkColors = [0xFFD24A, 0xFF7AB0, 0x7AD8FF, 0xA8F07A, 0xD8A8FF];

    /// <summary>
    /// Five stars fall onto the stage, one every .2 seconds. 1.1 seconds before the landing they begin to rise and circle, lightning strikes the
    /// card from .9 seconds on, and in the last half second the stars close in on the hero.
    /// </summary>
    public static void DrawHerald(SpritePen pen, float time, QualityLight light)
    {
        if (time >= 0) return;
        for (int i = 0; i < 5; i++)
        {
            float fall = Math.Clamp((time + 2.25f - i * .2f) / .3f, 0, 1);
            if (fall == 0) continue;
            float closing = Math.Clamp(time / -.5f, 0, 1), circling = Max(0, time + 1.1f);
            var at = OnCircle(i * 2 * PI / 5 + circling * circling * 5, 1.9f * closing, .45f + 1.5f * circling + 7 * (1 - fall) * (1 - fall));
            pen.Light().Facing(SpriteShape.Ray, at + new Vector3(0, 1.6f, 0), size: .3f, light.Bright.Fade(.8f * (1 - circling)), stretch: 5.5f);
            pen.Facing(SpriteShape.Glow, at, size: .8f, light.Deep);
            pen.Rimmed(SpriteShape.Star, at, size: .34f, 0xFFE27A, rim: 0xA8441E, turn: time * 4);
        }
        if (time < -.9f) return;
        pen.Light();
        // Twelve times a second, three bolts flash up at new places.
        for (int i = 0; i < 3; i++)
        {
            float turn = (i + Floor(time * 12) * 3) * GoldenAngle;
            pen.Beside(SpriteShape.Bolt, new Vector2(0, 2.3f) + Polar(turn, 2), size: .45f, ((Rgba)0xFFF6C0).Fade(-time * 12 % 1),
                turn: turn + PI / 2, stretch: 2.6f);
        }
    }

    /// <summary>
    /// Two shock waves and a shower of stars, then fireworks for as long as the hero is shown: each lasts 1.3 seconds, and three launchers
    /// take turns. The next hero begins with a flash, so more waves in a second could cause a seizure.
    /// </summary>
    public static void DrawCelebration(SpritePen pen, float time, QualityLight light)
    {
        if (time < 0) return;
        pen.TowardsEye = 1;
        for (int i = 0; i < 2; i++)
            if ((time - .36f - i * .75f) / .7f is > 0 and < 1 and var wave)
                pen.Light().Beside(SpriteShape.Ring, new(0, 1.8f), size: .5f + 5 * EaseOut(wave), light.Bright.Fade(1 - wave));
        for (int i = 0; i < 22 && time < 1.8f; i++)
        {
            var at = new Vector2(0, 1.8f - 1.6f * time * time) + Polar(i * GoldenAngle, (1.6f + i % 4 * .7f) * EaseOut(Min(time, 1)));
            pen.Rimmed(SpriteShape.Star, at, size: .14f + i % 3 * .05f, 0xFFE27A, rim: 0xA8441E, fade: Min(1, (1.8f - time) * 3), turn: time * 4 + i);
        }
        for (int i = 0; i < 3; i++) DrawFirework(pen, rounds: (time - .3f) / 1.3f - i / 3f, i);
    }

    private static void DrawFirework(SpritePen pen, float rounds, int launcher)
    {
        if (rounds < 0) return;
        int number = (int)rounds * 3 + launcher;
        float life = rounds % 1;
        // Next to the hero, never in front of the face.
        var middle = new Vector2((number % 2 * 2 - 1) * 1.65f, 3.5f + 1.1f * Sin(number * GoldenAngle) - .35f * life * life);
        var color = FireworkColors[number % FireworkColors.Length];
        pen.Light().Beside(SpriteShape.Glow, middle, size: .9f, color.Fade(1 - life * 2.5f));
        pen.Solid();
        for (int i = 0; i < 20; i++)
        {
            float turn = i * PI / 10, distance = EaseOut(life) * (i % 2 == 0 ? .95f : .6f);
            pen.Beside(SpriteShape.Spark, middle + Polar(turn, distance), size: .15f * (1.15f - life),
                (i % 2 == 0 ? color : Rgba.White).Fade(3 - 3 * life), turn);
        }
    }

    /// <summary>How far the camera is moved by the shaking of the landing.</summary>
    public static Vector3 CameraOffset(float time) =>
        time is < 0 or > .5f ? default : new Vector3(Sin(time * 70), Cos(time * 53), 0) * (.28f * (.5f - time));
}
