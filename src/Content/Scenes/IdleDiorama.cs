using Toybox.Content.Kit;
using Toybox.Content.Scenes.Battlefields;

namespace Toybox.Content.Scenes;

/// <summary>The small meadow where the player's best hero fights enemies while the player is away. Screens show it as a live 3D view.</summary>
internal static class IdleDiorama
{
    public const string Key = "IdleDiorama";

    private const float FigureSize = 1.5f;

    public static SceneObject Make()
    {
        var root = new SceneObject(Key);
        root.Add(new RenderView
        {
            // The width of the picture and its lower edge, in units of the 3D world.
            UnitsAcross = 14.5f, LowestUnit = -1.2f,
            // Ink: the width of the dark outlines, relative to the height of the picture.
            Look = new SceneLook
            {
                Sky = [new(0, 0x7CC4F6), new(.6f, 0xCDEFFF), new(1, 0xFFF1D2)], Ink = .0011f, SunColor = new(1.1f, 1.05f, .98f),
                ShadeColor = new(.82f, .72f, .88f),
            },
        });
        new SceneObject("Meadow", root).Add(new MeshRenderer(Meadow) { TakesShadow = true });
        var hero = new SceneObject("selfRoot", root) { Scale = new(FigureSize) };
        // The enemies come from both sides, in three rows, starting outside the picture.
        SceneObject[] places = [.. Enumerable.Range(0, 6).Select(i => new SceneObject($"enemy{i + 1}", root)
        {
            Position = new(i % 2 == 0 ? 9.5f : -9.5f, 0, i / 2 - .6f), Scale = new(FigureSize),
        })];
        // The component of the client that runs the fight. It gets the objects as members with these names.
        root.Add("AFKMgr", ("enemyPool", new[] { "slime" }), ("selfRoot", hero), ("enemyRoots", places));
        return root;
    }

    private static readonly MeshModel Meadow = new(Key, detail =>
    {
        var b = new MeshBuilder(detail) { Gloss = -1 };
        // The grass with a path across it, and trees behind.
        b.Surface(faces: (4, 3), (u, v) => new(-17 + 34 * u, 0, 8 - 18 * v), (_, v) => ((Rgba)0x8FDB6A).Shade(1 - .12f * v));
        b.Surface(faces: (4, 1), (u, v) => new(-17 + 34 * u, .02f, 2.2f - 3.6f * v), (_, _) => 0xF6D9A0);
        var dice = new Dice(11);
        for (int i = 0; i < 13; i++)
            Growths.Add(b, i % 3 == 0 ? Growth.Cone : Growth.Round, i % 4 == 1 ? 0xF7A8C8 : 0x55B85E, x: -9 + i * 1.5f,
                z: -3.4f - 3 * dice.Value(), size: 1.1f + .5f * dice.Value());
        return b.Build();
    });
}
