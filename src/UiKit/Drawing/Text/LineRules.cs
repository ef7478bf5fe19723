namespace Toybox.UiKit.Drawing;

/// <summary>Where a line of Chinese or Latin text may end.</summary>
internal static class LineRules
{
    private const string NeverFirst = "，。、；：！？）》」』】〕〉”’…—·～％%℃,.;:!?)]}'\"/";
    private const string NeverLast = "（《「『【〔〈“‘([{#$￥¥";
    private const string HalfEmptyAtEnd = "，。、；：！？）》」』】〕〉";
    private const string PartsOfWords = "+-_.,:'%@&=/*#";

    public static bool MayBreak(int before, int after)
    {
        if (before == ' ') return after != ' ';
        if (after == ' ' || Among(NeverFirst, after) || Among(NeverLast, before)) return false;
        return !(PartOfWord(before) && PartOfWord(after));
    }

    /// <summary>The share of a character's width that may extend beyond the end of the line, because that part of the character is empty.</summary>
    public static float Overhang(int codepoint) => codepoint == ' ' ? 1 : Among(HalfEmptyAtEnd, codepoint) ? .5f : 0;

    /// <summary>Control characters, which have no visible shape.</summary>
    public static bool Invisible(int codepoint) =>
        codepoint is < ' ' or (>= 0x7F and < 0xA0) or 0xAD or 0xFEFF
            or (>= 0x200B and <= 0x200F) or (>= 0x2028 and <= 0x202E) or (>= 0x2060 and <= 0x206F) or (>= 0xFE00 and <= 0xFE0F);

    private static bool PartOfWord(int c) =>
        c is >= '0' and <= '9' or >= 'A' and <= 'Z' or >= 'a' and <= 'z' or >= 0xC0 and < 0x2000 || Among(PartsOfWords, c);

    private static bool Among(string set, int c) => c <= char.MaxValue && set.Contains((char)c);
}
