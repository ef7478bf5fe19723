using Toybox.Content.Effects;
using Toybox.Content.Kit;
using static System.MathF;

namespace Toybox.Content.Scenes.Tower;

/// <summary>
/// The round wall behind the cabins. While they ride up, the wall moves down. All its storeys look the same, so it can jump back afterwards.
/// </summary>
/// <remarks>
/// X points to the right, y up and z to the viewer. A surface is given by functions of u (across) and v (up), both from 0 to 1. A gloss holds
/// for all following solids, until the next one is set. Solids with a gloss of -1 never shine. From a gloss of 2 on, parts glow. Solids
/// without ink have no dark outline.
/// </remarks>
/// <param name="floorBox">The object that contains the cabins of all floors.</param>
/// <param name="wall">The object that contains all storeys of the wall.</param>
internal sealed class Shaft(SceneObject floorBox, SceneObject wall) : SceneComponent
{
    private const float StoreyHeight = TowerPlan.FloorHeight / TowerScene.Size, Radius = 3.5f;

    // In radians per second, and in full turns, so that the gears don't jump when the next ride begins.
    private const float GearSpeed = .35f, GearTurnsInRide = 2;
    private const int BrickRows = 4, BricksInRow = 13;

    // Enough storeys to fill the picture during a whole ride. The one at the cabin's height is 0.
    private const int LowestStorey = -2, HighestStorey = 3;

    private static readonly int[] BothSides = [-1, 1];
    // The game plays the blue ride to a normal floor and the red one to an elite floor. Here both look the same.
    private static readonly ClipSet Clips = new("Rest", new Clip("Rest", Length: .1), new(TowerPlan.RideBlue, TowerPlan.RideSeconds),
        new(TowerPlan.RideRed, TowerPlan.RideSeconds));

    /// <summary>The share of the way to the next floor.</summary>
    private float ridden;

    public static SceneObject Make()
    {
        var terrain = new SceneObject(TowerPlan.Terrain);
        var wall = new SceneObject("Wall", terrain) { Scale = new(TowerScene.Size) };
        var shaft = new Shaft(new SceneObject(TowerPlan.FloorBox, terrain), wall);
        var bricks = SceneParts.BuildNow("shaft bricks", Bricks);
        var fittings = SceneParts.BuildNow("shaft fittings", Fittings);
        var bronzeGear = SceneParts.BuildNow("bronze gear", detail => Gear(detail, 0xD89A4A));
        var steelGear = SceneParts.BuildNow("steel gear", detail => Gear(detail, Paint.Steel));
        for (int level = LowestStorey; level <= HighestStorey; level++)
        {
            var storey = new SceneObject("Storey", wall) { Position = new(0, level * StoreyHeight, 0) };
            storey.Add(new MeshRenderer(bricks) { Ink = false });
            new SceneObject("Fittings", storey).Add(new MeshRenderer(fittings));
            foreach (int side in BothSides)
                new SceneObject("Gear", storey) { Position = new(2.05f * side, 2.5f, -1.75f), Angles = new(0, -34 * side, 0) }
                    .Add(new MeshRenderer(side < 0 ? bronzeGear : steelGear)
                    {
                        Motion = time => Place.Roll(side * (time * GearSpeed + shaft.ridden * GearTurnsInRide * Tau))
                    });
        }
        new SceneObject("Sparks", terrain) { Scale = new(TowerScene.Size) }.Add(new SpriteEffect(Sparks));
        terrain.Add(new Animator(Clips));
        terrain.Add(shaft);
        return terrain;
    }

    protected override void OnFrame()
    {
        if (Object.Get<Animator>() is { Enabled: true, State: TowerPlan.RideBlue or TowerPlan.RideRed } ride)
        {
            ridden = (float)Eases.At(Ease.BackInOut, ride.NormalizedTime, overshoot: .45);
            floorBox.Position = new(0, -ridden * TowerPlan.FloorHeight, 0);
        }
        // Before a ride, the game moves the box back. The wall always follows it.
        wall.Position = floorBox.Position;
    }

    private static MeshData Bricks(float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = -1 };
        // The height of a row, the angle of a brick, and the share of it that stays open as a joint.
        const float Row = StoreyHeight / BrickRows, Brick = PI / BricksInRow, Joint = .05f;
        for (int row = 0; row < BrickRows; row++)
            for (int i = -(row % 2); i < BricksInRow; i++)
            {
                // The joints of a row lie over the middles of the stones below.
                float from = PI + (i + row % 2 * .5f) * Brick, bottom = row * Row;
                // Two shades in turn, and now and then a lighter stone.
                Rgba color = (i * 7 + row * 3) % 5 == 0 ? 0x8C7AD0 : (i + row) % 2 == 0 ? 0x7462C0 : 0x6252AC;
                b.Surface(faces: (1, 1), (u, v) => OnWall(from + Brick * (1 - Joint) * u, Radius, bottom + v * (Row - Joint)), (_, v) =>
                    color.Shade(.9f + .14f * v), scaled: false);
            }
        // The gaps between the stones stay open: the sky behind them looks like mortar.
        return b.Build();
    }

    /// <summary>Windows, rails and the rod between the storeys.</summary>
    private static MeshData Fittings(float detail)
    {
        var b = new MeshBuilder(detail);
        foreach (int side in BothSides)
        {
            b.At(Place.Yaw(-.95f * side) * Place.Move(2.55f * side, .9f, -1.45f), () => Window(b));
            b.Gloss = .8f;
            b.Tube(Paint.Gold, sides: 10, (new(1.46f * side, -.02f, -.55f), .09f), (new(1.46f * side, StoreyHeight + .02f, -.55f), .09f));
            for (int i = 0; i < 3; i++) b.Ring(new(1.46f * side, i, -.55f), radius: .10f, tubeRadius: .045f, 0xD8962C, faces: (12, 5));
        }
        b.Gloss = .6f;
        b.Tube(Paint.Steel, sides: 8, (new(0, 2.3f, 0), .05f), (new(0, 2.7f, 0), .05f));
        return b.Build();
    }

    private static void Window(MeshBuilder b)
    {
        b.Gloss = .3f;
        b.Plate(default, Outline.FromXY(-.42f, -.62f, .42f, -.62f, .42f, .30f, .26f, .62f, 0, .76f, -.26f, .62f, -.42f, .30f), halfDepth: .08f,
            bevel: .04f, Paint.Gold);
        b.Box(new(0, .02f, .12f), half: new(.03f, .56f, .02f), Paint.Gold, bevel: .01f);
        b.Box(new(0, .02f, .12f), half: new(.32f, .03f, .02f), Paint.Gold, bevel: .01f);
        b.Gloss = 2;
        b.Plate(new(0, 0, .05f), Outline.FromXY(-.32f, -.52f, .32f, -.52f, .32f, .26f, .20f, .52f, 0, .62f, -.20f, .52f, -.32f, .26f),
            halfDepth: .06f, bevel: .02f, 0xFFE9A8);
    }

    private static MeshData Gear(float detail, Rgba color)
    {
        var b = new MeshBuilder(detail) { Gloss = .7f };
        b.Plate(default, Outline.Gear(teeth: 11, outer: .62f, inner: .50f), halfDepth: .10f, bevel: .04f, color);
        b.Gloss = .2f;
        b.Plate(new(0, 0, .06f), Outline.Oval(corners: 14, .24f, .24f), halfDepth: .10f, bevel: .02f, 0x6A4A3A);
        return b.Build();
    }

    /// <summary>A point of the wall; its middle lies a little in front of the cabins.</summary>
    private static Vector3 OnWall(float turn, float radius, float y) => new(Cos(turn) * radius, y, Sin(turn) * radius + .6f);

    /// <summary>Sparks that rise slowly in the shaft. "life" is the age of a spark, from 0 to 1.</summary>
    private static void Sparks(SpritePen pen, float time)
    {
        pen.Light();
        for (int i = 0; i < 24; i++)
        {
            float life = (time * .03f + i * Painting.GoldenStep) % 1, twinkle = .5f + .5f * Sin(time * 2.2f + i * 1.9f);
            Rgba color = i % 2 == 0 ? 0x9AF0FF : 0xFFE9A0;
            pen.Facing(SpriteShape.Spark, new(Sin(i * 2.4f) * 2.4f, -4 + life * 12, 1.2f + Cos(i) * .5f), size: .07f + .05f * (i % 3),
                color.Fade(twinkle));
        }
    }
}
