using static System.MathF;
using static Toybox.Content.Effects.Painting;

namespace Toybox.Content.Effects;

/// <summary>Effects of hits without magic, and of fighters who appear and disappear.</summary>
/// <remarks>
/// In the drawing code, "done" is the share of the effect's time that has passed, "life" that of a single shape, and "fade" the opacity. Sizes
/// are half the width of a shape; a hero is 1.8 units high. Angles ("turn") are in radians. The pen keeps its settings: after Light() all shapes
/// add light to the picture, after Solid() they cover it, and TowardsEye moves them in front of the body.
/// </remarks>
internal static class PhysicalHits
{
    /// <summary>How far the shapes are moved towards the viewer, so that the fighter doesn't hide them.</summary>
    private const float InFrontOfBody = .9f;

    private const double HitSeconds = .38, SlashSeconds = .42, AppearSeconds = .9, GhostSeconds = 3;

    public static readonly Effect[] All =
    [
        new("Eff_Hit", HitSeconds, Hit, "sfx_hit"),
        new("Eff_Slash", SlashSeconds, Slash, "sfx_slash"),
        new("Eff_Fight", AppearSeconds, Appear, "sfx_appear"),
        new("Eff_ghost", GhostSeconds, GhostLight, "sfx_ghost") { Build = BuildGhost },
        new("Bullet_Arrow", Effect.UntilRemoved, ArrowTrail, "sfx_arrow") { Build = BuildArrow, FlightBend = new(0, 3, 4) },
    ];

    /// <summary>A burst with stars.</summary>
    private static void Hit(SpritePen pen, float time)
    {
        float done = time / (float)HitSeconds, spread = EaseOut(done), fade = 2 - 2 * done;
        pen.TowardsEye = InFrontOfBody;
        pen.Solid();
        pen.Beside(SpriteShape.Burst, default, size: .87f * spread, ((Rgba)0xE8402C).Fade(fade), turn: .2f);
        pen.Beside(SpriteShape.Burst, default, size: .70f * spread, ((Rgba)0xFFC23C).Fade(fade), turn: .5f);
        pen.Beside(SpriteShape.Burst, default, size: .43f * spread, Rgba.White.Fade(fade), turn: .9f);
        for (int i = 0; i < 4; i++)
            pen.Rimmed(SpriteShape.Star, Polar(.6f + i * 1.7f, .45f + .75f * spread), size: .17f * (1.3f - done), 0xFFE27A, rim: 0xB84A1E, fade,
                turn: time * 6 + i);
        pen.Light().Beside(SpriteShape.Glow, default, size: 1.5f, ((Rgba)0xFFA04A).Fade(.6f * (1 - done)));
        for (int i = 0; i < 10; i++)
            pen.Beside(SpriteShape.Spark, Polar(i * .628f + .2f, .5f + .62f * spread + .12f * (i % 3)), size: .16f * (1.2f - done),
                ((Rgba)0xFFE89A).Fade(fade), turn: i * .628f);
    }

    /// <summary>Three crescents that follow each other through a quarter of a turn.</summary>
    private static void Slash(SpritePen pen, float time)
    {
        float done = time / (float)SlashSeconds, fade = Math.Clamp(2.2f - 2.2f * done, 0, 1);
        float swing = Math.Clamp(time / .14f, 0, 1), turn = 1.5f - 1.9f * swing;
        pen.TowardsEye = InFrontOfBody;
        pen.Solid();
        pen.Beside(SpriteShape.Crescent, default, size: 1.28f, ((Rgba)0x1E4AB8).Fade(fade), turn: turn + .16f, stretch: .8f);
        pen.Beside(SpriteShape.Crescent, default, size: 1.20f, ((Rgba)0x8AE0FF).Fade(fade), turn, stretch: .8f);
        pen.Beside(SpriteShape.Crescent, default, size: 1.08f, Rgba.White.Fade(fade), turn: turn - .12f, stretch: .8f);
        pen.Light().Beside(SpriteShape.Glow, default, size: 1.2f, ((Rgba)0x5AB0FF).Fade(.6f * (1 - done)));
        for (int i = 0; i < 8; i++)
            pen.Beside(SpriteShape.Spark, Polar(turn + i * .32f, .9f + .5f * EaseOut(done)), size: .17f * (1.2f - done), ((Rgba)0xE0F6FF).Fade(fade));
    }

    /// <summary>A fighter appears in a circle of light, and dust flies up at the landing.</summary>
    private static void Appear(SpritePen pen, float time)
    {
        float done = time / (float)AppearSeconds, spread = EaseOut(done), fade = FadeInOut(done, edge: .3f);
        float dust = Math.Clamp((time - .28f) / .5f, 0, 1);
        pen.Solid();
        if (dust > 0)
            for (int i = 0; i < 8; i++)
                pen.Facing(SpriteShape.Puff, OnCircle(i * PI / 4, .5f + .55f * EaseOut(dust), .12f + .2f * dust),
                    size: (.17f + .05f * (i % 3)) * (1 - .3f * dust), ((Rgba)0xFFF3DC).Fade(.95f * (1 - dust)));
        pen.Flat(SpriteShape.MagicCircle, new(0, .03f, 0), size: 1.1f * spread, ((Rgba)0xFFB02C).Fade(fade), turn: time * 2);
        pen.Light().Flat(SpriteShape.Ring, new(0, .05f, 0), size: 1.2f * spread, ((Rgba)0xFFE27A).Fade(fade));
        pen.Flat(SpriteShape.Glow, new(0, .04f, 0), size: 1.5f, ((Rgba)0xFFB84A).Fade(.7f * fade));
        for (int i = 0; i < 12; i++)
        {
            float turn = i * PI / 6, high = (.95f + .25f * (i % 2)) * Min(1, done * 4);
            pen.Standing(SpriteShape.Ray, OnCircle(turn, .72f, high), new(-Sin(turn) * .15f, 0, Cos(turn) * .15f), new(0, -high, 0),
                ((Rgba)0xFFB84A).Fade(.7f * fade));
        }
        pen.Sparks(count: 14, radius: .85f, height: 2, 0xFFF6C0, time, fade, size: .13f);
    }

    /// <summary>The soul of a fallen fighter: a small ghost that rises and sways.</summary>
    private static void BuildGhost(SceneObject effect)
    {
        double start = GameClock.Current.Time;
        var ghost = AssetCatalog.Current.Make("ghost", effect);
        const float Size = .46f;
        ghost.Scale = new(Size);
        foreach (var renderer in ghost.AllInChildren<MeshRenderer>())
            renderer.Motion = _ =>
            {
                float time = (float)(GameClock.Current.Time - start), size = EaseOutBack(time / .4f) * Math.Clamp(((float)GhostSeconds - time) / .5f, .001f, 1);
                // Never 0, because the outlines need the directions of the surface, which a mesh of size 0 doesn't have.
                // The ghost's own scale also applies to the way that it moves, so that is undone.
                return Matrix4x4.CreateScale(Max(.001f, size)) * Matrix4x4.CreateRotationZ(.12f * Sin(time * 3))
                    * Matrix4x4.CreateTranslation(GhostAt(time) / Size);
            };
    }

    /// <summary>Where the ghost is after so many seconds.</summary>
    private static Vector3 GhostAt(float time) => new(.14f * Sin(time * 2.4f), -.3f + 1.2f * EaseOut(time / (float)GhostSeconds), 0);

    private static void GhostLight(SpritePen pen, float time)
    {
        float fade = FadeInOut(time / (float)GhostSeconds, edge: .15f);
        var at = GhostAt(time);
        pen.Light().Facing(SpriteShape.Glow, at + new Vector3(0, .4f, 0), size: .95f, ((Rgba)0xA8C8FF).Fade(.7f * fade));
        pen.TowardsEye = .3f;
        pen.Facing(SpriteShape.Ring, at + new Vector3(0, .98f, 0), size: .26f, ((Rgba)0xFFE27A).Fade(fade), stretch: .35f);
        pen.Sparks(count: 7, radius: .5f, height: 1.5f, 0xD0E0FF, time, fade, size: .09f);
    }

    private static void BuildArrow(SceneObject effect) => effect.Add(new MeshRenderer(new MeshModel("arrow", static detail =>
    {
        var b = new Kit.MeshBuilder(detail) { Gloss = .2f };
        b.Tube(Kit.Paint.Wood, sides: 6, (new(0, 0, -.62f), .028f), (new(0, 0, .45f), .028f));
        b.Gloss = .9f;
        b.Horn(new(0, 0, .40f), bend: new(0, 0, .55f), tip: new(0, 0, .74f), radius: .085f, Kit.Paint.Steel, faces: (4, 3));
        b.Gloss = 0;
        foreach (float side in (float[])[0, 2.09f, 4.19f])
            b.At(Matrix4x4.CreateRotationZ(side), () => b.Horn(new(0, .02f, -.36f), bend: new(0, .16f, -.55f), tip: new(0, .16f, -.78f),
                radius: .035f, 0xE8503C, faces: (5, 3), flatness: 2.4f, tipColor: Kit.Paint.White));
        return b.Build();
    })));

    private static void ArrowTrail(SpritePen pen, float time)
    {
        pen.Light();
        for (int i = 0; i < 7; i++)
            pen.Facing(SpriteShape.Glow, new(0, 0, -.6f - i * .2f), size: .13f - .012f * i, ((Rgba)0xE0F4FF).Fade(.7f - .09f * i));
    }
}
