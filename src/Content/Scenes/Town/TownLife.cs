using Toybox.Content.Effects;
using Toybox.Content.Kit;
using Toybox.Content.Scenes.Battlefields;
using static System.MathF;

namespace Toybox.Content.Scenes.Town;

/// <summary>People who walk through the town, two who practise in the arena, and effects such as smoke and sparks.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a person is 1 unit high. Names such as "Sync" are those of buildings. The pen keeps its
/// settings: after Light() all shapes add light to the picture, after Solid() they cover it, and TowardsEye moves them towards the camera.
/// </remarks>
internal static class TownLife
{
    private const float FigureSize = .56f;

    /// <summary>The seconds of a stop that never ends.</summary>
    private const float Forever = 1e6f;

    // The people of each area, and the stops that they walk between: the place, the seconds spent there, and the animation.
    // The height of a place is .03 on the lowest ground and .88 on the terrace.
    private static readonly (string Hero, (Vector3 At, float Seconds, string Clip)[] Stops)[] West =
    [
        ("hero30401", [(new(.35f, .03f, 7.6f), 3, "Wait"), (new(.1f, .03f, 5.2f), 1, "Wait"), (new(2.0f, .03f, 6.9f), 4, "Victory")]),
        ("hero10601", [(new(1.5f, .03f, 7.4f), 7, "Wait"), (new(.9f, .03f, 9.3f), 5, "Wait")]),
        ("hero10401", [(new(-.7f, .88f, .4f), 5, "Wait"), (new(-2.4f, .88f, .55f), 4, "Victory"), (new(.2f, .88f, .7f), 2, "Wait")]),
        ("hero20501", [(new(.55f, .88f, -1.5f), 6, "Wait"), (new(.3f, .88f, .2f), 3, "Wait")]),
        ("hero30502", [(new(-1.5f, .03f, 6.2f), 6, "Victory"), (new(-1.2f, .03f, 7.8f), 4, "Wait")]),
        ("hero40002", [(new(-4.2f, .03f, 6.6f), Forever, "Cast")]),
    ];

    private static readonly (string Hero, (Vector3 At, float Seconds, string Clip)[] Stops)[] East =
    [
        ("hero30001", [(new(17.2f, .03f, 7.7f), 3, "Wait"), (new(17, .03f, 5.1f), 2, "Wait"), (new(17.6f, .03f, 6.6f), 3, "Victory")]),
        ("hero10501", [(new(15.6f, .03f, 6.6f), 6, "Wait"), (new(16.7f, .03f, 8.6f), 4, "Wait")]),
        ("hero40501", [(new(17.9f, .03f, 8.4f), 8, "Wait"), (new(17.4f, .03f, 9.3f), 3, "Victory")]),
    ];

    public static void AddWest(SceneObject parent)
    {
        AddWalkers(parent, West);
        AddEffect("WorkShop", parent, BeastWorkshop.Chimney, Smoke);
        new SceneObject("PortalSparks", parent) { Position = new(0, 4.1f, -7) }.Add(new SpriteEffect(PortalSparks));
    }

    public static void AddEast(SceneObject parent)
    {
        AddWalkers(parent, East);
        AddEffect("Sync", parent, new(0, 2.1f, 0), CrystalSparks);
        AddEffect("Tower", parent, HighTower.Lamp,
            static (pen, time) => pen.Light().Facing(SpriteShape.Glow, default, size: 1.6f + .16f * Sin(time * 2), ((Rgba)0x8AF0FF).Fade(.6f)));
    }

    /// <summary>Adds an effect to a building, which must already exist. It is hidden while the building is locked.</summary>
    private static void AddEffect(string house, SceneObject area, Vector3 place, SpriteRecipe draw) =>
        new SceneObject("Effect", area.Find(house)) { Position = place }.Add(new SpriteEffect(draw));

    /// <summary>Adds two fighters who practise in the arena.</summary>
    public static void AddDuel(SceneObject arena)
    {
        AddFighter("hero30001", x: -.75f, turn: 90, "Attack", delay: 0);
        // The hit lands .32 seconds after the attack has begun.
        AddFighter("hero20001", x: .75f, turn: -90, "BeAttack", delay: .32);

        void AddFighter(string hero, float x, float turn, string clip, double delay)
        {
            var figure = MakeFigure(arena, hero);
            (figure.Position, figure.Angles) = (new(x, .36f, -.1f), new(0, turn, 0));
            figure.Add(new RepeatedClip(clip, delay));
        }
    }

    private static void AddWalkers(SceneObject parent, (string Hero, (Vector3 At, float Seconds, string Clip)[] Stops)[] people)
    {
        foreach (var (hero, stops) in people) MakeFigure(parent, hero).Add(new Stroller(stops));
    }

    /// <summary>A small figure with a shadow. On slow computers its mesh is simpler than in a fight.</summary>
    private static SceneObject MakeFigure(SceneObject parent, string hero)
    {
        var figure = AssetCatalog.Current.Make(hero, parent);
        figure.Scale = new(FigureSize);
        foreach (var renderer in figure.AllInChildren<FigureRenderer>())
        {
            var usual = renderer.Model!;
            renderer.Model = new MeshModel(usual.Name,
                detail => detail < .5f ? usual.BuildUncached(detail).Coarser(cell: .085f) : usual.BuildUncached(detail));
        }
        Blob.Make(figure, radius: .6f);
        return figure;
    }

    /// <summary>Puffs that rise, grow and fade. "life" is the age of a puff, from 0 to 1.</summary>
    private static void Smoke(SpritePen pen, float time)
    {
        pen.Solid();
        for (int i = 0; i < 5; i++)
        {
            float life = (time * .28f + i * .2f) % 1;
            pen.Facing(SpriteShape.Puff, new(.10f * Sin(time + i) + life * life * .8f, life * 1.9f, 0), size: .12f + .22f * life,
                Paint.White.Fade(.9f * Min(1, life * 8) * (1 - life)));
        }
    }

    /// <summary>Sparks that rise in front of the portal of the summon hall.</summary>
    private static void PortalSparks(SpritePen pen, float time)
    {
        // The glow is drawn in front of the gate, which would otherwise hide half of it.
        pen.TowardsEye = 2;
        pen.Light().Facing(SpriteShape.Glow, default, size: 2.6f + .15f * Sin(time * 1.7f), ((Rgba)0x8A9CFF).Fade(.3f));
        pen.TowardsEye = 0;
        for (int i = 0; i < 22; i++)
        {
            float life = (time * .16f + i * .27f) % 1, turn = i * 2.4f + life * 2, distance = .5f + i % 7 * .34f;
            pen.Facing(SpriteShape.Spark, new(Cos(turn) * distance, -1.4f + life * 3.6f, .5f + Sin(turn) * .6f), size: .10f + i % 5 * .05f,
                ((Rgba)(i % 2 == 0 ? 0xBFF6FF : 0xFFD0F6)).Fade(Sin(life * PI)));
        }
    }

    /// <summary>Sparks that rise around the crystal of the resonance hall.</summary>
    private static void CrystalSparks(SpritePen pen, float time)
    {
        pen.Light().Facing(SpriteShape.Glow, default, size: 1.9f + .1f * Sin(time * 1.3f), ((Rgba)0x6AF0E8).Fade(.4f));
        for (int i = 0; i < 8; i++)
        {
            float life = (time * .2f + i * Painting.GoldenStep) % 1, turn = i * .785f + time * .3f;
            pen.Facing(SpriteShape.Spark, new(Cos(turn) * 1.1f, -1.6f + life * 3, Sin(turn) * 1.1f), size: .16f,
                ((Rgba)0xE0FFFA).Fade(Sin(life * PI)));
        }
    }
}
