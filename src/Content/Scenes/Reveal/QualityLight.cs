namespace Toybox.Content.Scenes.Reveal;

/// <summary>The colours that show a hero's quality before the hero appears.</summary>
internal readonly record struct QualityLight(int Quality, Rgba Deep, Rgba Bright)
{
    /// <summary>The lowest quality with five stars.</summary>
    private const int Legend = 5;

    /// <summary>The seven qualities, from 普通 (common) to 黄金 (gold).</summary>
    public static readonly QualityLight[] All =
    [
        new(1, 0x9A9FB8, 0xD9DCE8), new(2, 0x4FAE5A, 0xB4F08A), new(3, 0x3F8CE8, 0x9ADCFF), new(4, 0x9450E0, 0xE0B4FF),
        new(5, 0xF2702C, 0xFFC27A), new(6, 0xE8404A, 0xFFA8A0), new(7, 0xF2C02C, 0xFFF3A8),
    ];

    /// <summary>Whether the hero has five stars. Only then there are lightning, a shaking camera and fireworks.</summary>
    public bool IsGrand => Quality >= Legend;
}
