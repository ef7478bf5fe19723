using SkiaSharp;

namespace Toybox.Client;

/// <summary>Words and colours of the qualities 1 to 7.</summary>
public static class QualityLook
{
    private static readonly string[] Grades = ["", "凡品", "良品", "精品", "珍品", "绝品", "仙品", "神品"];

    // As the lower edges of the frames, but a quarter darker, so that the names can be read on paper.
    private static readonly uint[] Names = [0xFF5B3020, 0xFF737489, 0xFF33814E, 0xFF2B65B5, 0xFF6C3AB2, 0xFFBD641C, 0xFFA82641, 0xFF8F6FCC];

    public static string Grade(int quality) => Grades[Math.Clamp(quality, 0, Grades.Length - 1)];
    public static SKColor NameColor(int quality) => new(Names[Math.Clamp(quality, 0, Names.Length - 1)]);
}
