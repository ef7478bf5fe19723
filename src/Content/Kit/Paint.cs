namespace Toybox.Content.Kit;

/// <summary>Colours that everything in the toy box shares.</summary>
public static class Paint
{
    public static readonly Rgba Gold = 0xF6C24A, Steel = 0xDCE6F2, SteelEdge = 0xB9C8DE, Leather = 0x7A4A2B, Wood = 0x9A6236, DarkWood = 0x6E4023,
        White = 0xFFFFFF, Ivory = 0xFFF3D6, Ink = 0x2A1B2E, Red = 0xE0413C, Paper = 0xFFF0CC, Stone = 0xA9A2C4;
}
