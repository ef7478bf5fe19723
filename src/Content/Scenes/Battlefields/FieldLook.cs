namespace Toybox.Content.Scenes.Battlefields;

/// <summary>The kinds of tall objects around a battlefield. The methods of <see cref="Battlefields.Growths"/> build them.</summary>
internal enum Growth { None, Round, Cone, SnowCone, Cactus, Crystal, Pillar, Mushroom, Lantern }

/// <summary>
/// The colours, plants and light of a battlefield: everything that differs between them. The places of objects are the same in all.
/// </summary>
internal sealed record FieldLook
{
    public Rgba Ground { get; init; } = 0x8CD05A;
    /// <summary>The ring around the court.</summary>
    public Rgba Meadow { get; init; } = 0xA6DE72;
    public Rgba Court { get; init; } = 0xE6C68A;
    public Rgba Lines { get; init; } = 0xFFF6E0;
    public Rgba Emblem { get; init; } = Kit.Paint.Gold;
    public Rgba Stone { get; init; } = 0xD8D2E4;
    public Rgba Grass { get; init; } = 0x5FB84A;
    public Rgba Bush { get; init; } = 0x5FBF5A;
    public Rgba[] Flowers { get; init; } = [0xFFFFFF, 0xFFD65A, 0xFF8AB0, 0xC79AF8];

    /// <summary>Three kinds of tall objects around the court, with their colours.</summary>
    public (Growth Kind, Rgba Color)[] Growths { get; init; } = [(Growth.Round, 0x58B868), (Growth.Cone, 0x3FA878), (Growth.Round, 0xF7A8C8)];

    /// <summary>The colours of the sky, from the upper edge of the picture (0) to the lower one (1).</summary>
    public SkyBand[] Sky { get; init; } = [new(0, 0x6FC0F4), new(1, 0xBDE8FF)];
    /// <summary>The direction to the sun.</summary>
    public Vector3 Sun { get; init; } = new(-.50f, .70f, .52f);
    public Vector3 SunColor { get; init; } = new(1.12f, 1.07f, .98f);
    /// <summary>The colour of the light in the shade.</summary>
    public Vector3 Shade { get; init; } = new(.78f, .68f, .86f);

    /// <summary>Small shapes that drift through the air. Light says whether they shine instead of covering what is behind them.</summary>
    public (SpriteShape Shape, Rgba Color, bool Light)? Air { get; init; }

    /// <summary>Whether the field is an island in the sky.</summary>
    public bool Floats { get; init; }

    /// <summary>Whether there are stands with spectators behind the court, instead of trees.</summary>
    public bool HasStands { get; init; }

    /// <summary>By the key of the scene.</summary>
    public static readonly IReadOnlyDictionary<string, FieldLook> All = new Dictionary<string, FieldLook>
    {
        ["map1"] = new() { Air = (SpriteShape.Leaf, 0xFFC4DC, Light: false) },
        ["map2"] = new()
        {
            Ground = 0xB9D86A, Meadow = 0xD8E48A, Court = 0xF0CB8C, Emblem = 0xE8604A, Bush = 0x8CC456,
            Growths = [(Growth.Lantern, 0xE0503C), (Growth.Round, 0xF59A4A), (Growth.Round, 0xF2C04A)],
            Sky = [new(0, 0xF7A868), new(1, 0xFFE6B8)], SunColor = new(1.16f, 1.04f, .90f), Shade = new(.82f, .64f, .78f),
            Air = (SpriteShape.Leaf, 0xF28A3C, Light: false),
        },
        ["map3"] = new()
        {
            Ground = 0xEAF2FF, Meadow = 0xF8FBFF, Court = 0xBBD6F4, Lines = 0xFFFFFF, Emblem = 0x6AB4F0, Stone = 0xC9D6EE, Grass = 0x9CC4DC,
            Bush = 0xF4F8FF, Flowers = [0x8AC8F8, 0xD8ECFF],
            Growths = [(Growth.SnowCone, 0x4E9A98), (Growth.SnowCone, 0x5AA8B4), (Growth.Crystal, 0x8AD8FF)],
            Sky = [new(0, 0x88B8F0), new(1, 0xE0F0FF)], SunColor = new(1.06f, 1.05f, 1.06f), Shade = new(.74f, .74f, .96f),
            Air = (SpriteShape.Snow, 0xFFFFFF, Light: false),
        },
        // "map4" is the tower, whose scene has its own class.
        ["map5"] = new()
        {
            Ground = 0xD98E56, Meadow = 0xF2C88A, Court = 0xF6D9A2, Lines = 0xE8604A, Emblem = 0xF2B43C, Stone = 0xF3E2C8, Grass = 0xC87840,
            Bush = 0xE8604A, Flowers = [0xFFD65A, 0xFFFFFF],
            Growths = [(Growth.Pillar, 0xFFF1D6), (Growth.Pillar, 0xF2574A), (Growth.Pillar, 0x3F86E8)],
            Sky = [new(0, 0x6FB4F4), new(1, 0xCDEBFF)], HasStands = true, Air = (SpriteShape.Star, 0xFFE27A, Light: false),
        },
        ["map6"] = new()
        {
            Ground = 0xF6D98A, Meadow = 0xFBE9AE, Court = 0xE0A860, Stone = 0xD8A878, Grass = 0xC8B45A, Bush = 0x9CBC5A,
            Flowers = [0xFF7A5A, 0xFFD65A],
            Growths = [(Growth.Cactus, 0x5FB06A), (Growth.Cactus, 0x7ABF5A), (Growth.Pillar, 0xE8B878)],
            Sky = [new(0, 0xF2B070), new(1, 0xFFE8C0)], SunColor = new(1.18f, 1.08f, .92f), Shade = new(.84f, .62f, .74f),
            Air = (SpriteShape.Puff, 0xFFE8B8, Light: false),
        },
        ["map7"] = new()
        {
            Ground = 0x5A489E, Meadow = 0x7862BE, Court = 0x9484D2, Lines = 0xB8F4FF, Emblem = 0x6AF0E0, Stone = 0x7E70B4, Grass = 0x6AD8C8,
            Bush = 0x7A58C0, Flowers = [0x8CF0FF, 0xF4A0FF],
            Growths = [(Growth.Crystal, 0x6AE0FF), (Growth.Mushroom, 0xE070C8), (Growth.Crystal, 0xC88AFF)],
            Sky = [new(0, 0x241848), new(1, 0x4A3480)], SunColor = new(.98f, .98f, 1.12f), Shade = new(.66f, .58f, .98f),
            Air = (SpriteShape.Glow, 0x8CF0FF, Light: true),
        },
        ["map8"] = new()
        {
            Ground = 0xE8E0F8, Meadow = 0xF6F0FF, Court = 0xCFE0F8, Emblem = 0xF6C24A, Stone = 0xF4ECFF, Grass = 0xA8D8B8, Bush = 0xFFFFFF,
            Flowers = [0xFFD65A, 0xF7A8C8],
            Growths = [(Growth.Pillar, 0xFFFFFF), (Growth.Round, 0xF7B8D8), (Growth.Lantern, 0xF6C24A)],
            Sky = [new(0, 0x5E93EA), new(.5f, 0x9CC8FA), new(1, 0xFFE4D0)], Shade = new(.78f, .72f, .96f), Floats = true,
            Air = (SpriteShape.Spark, 0xFFF2B0, Light: true),
        },
    };
}
