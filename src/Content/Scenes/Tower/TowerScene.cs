using Toybox.Content.Scenes.Battlefields;

namespace Toybox.Content.Scenes.Tower;

/// <summary>The scene of the tower: a shaft for its cabins, and the battlefield for all floors. Only one of the two is visible at a time.</summary>
internal static class TowerScene
{
    /// <summary>The scale of the shaft and the cabins.</summary>
    public const float Size = 10;

    private static readonly FieldLook Field = new()
    {
        Ground = 0x6A58B0, Meadow = 0xF6C24A, Court = 0xA898E0, Lines = 0xFFE9A8, Emblem = 0x3F78D8, Stone = 0x9A88DC, Grass = 0xF6C24A,
        Bush = 0x8C7AD0,
        Flowers = [0xFFD27A, 0x7AE6FF],
        Growths = [(Growth.Pillar, 0xF6C24A), (Growth.Lantern, 0xD8404A), (Growth.Pillar, 0x3F78D8)],
        Sky = [new(0, 0x2A2060), new(1, 0x5A48A8)], SunColor = new(1.10f, 1.03f, 1), Shade = new(.70f, .60f, .95f),
        Floats = true, Air = (SpriteShape.Spark, 0x9AF0FF, Light: true),
    };

    public static void Register(AssetCatalog catalog)
    {
        catalog.AddScene(TowerPlan.Scene, _ => Build());
        Cabins.Register(catalog);
    }

    /// <summary>Builds the scene step by step, and returns the progress from 0 to 1 after each step.</summary>
    private static IEnumerable<float> Build()
    {
        var land = new SceneObject("Land");
        foreach (float progress in Battlefield.Build(Field, land)) yield return progress * .7f;
        var shaft = Shaft.Make();
        yield return .9f;
        TowerEye.Make(shaft, land);
    }
}
