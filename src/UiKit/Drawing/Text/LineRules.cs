namespace Toybox.UiKit.Drawing;

/// <summary>Where a line of Chinese or Latin text may end.</summary>
internal static class LineRules
{
    private const string NeverFirstInLine = "，。、；：！？）》」』】〕〉”’…—·～％%℃,.;:!?)]}'\"/";
    private const string NeverLastInLine = "（《「『【〔〈“‘([{#$￥¥";
    // Chinese punctuation is as wide as a character, but its right half is empty.
    private const string WithEmptyRightHalf = "，。、；：！？）》」』】〕〉";
    private const string SignsInWords = "+-_.,:'%@&=/*#";

    /// <summary>Whether a line may end between these two characters.</summary>
    public static bool MayBreak(int before, int after)
    {
        if (before == ' ') return after != ' ';
        if (after == ' ' || Contains(NeverFirstInLine, after) || Contains(NeverLastInLine, before)) return false;
        return !(IsPartOfWord(before) && IsPartOfWord(after));
    }

    /// <summary>How much of a character's width may extend beyond the end of the line, because it is empty: from 0 to 1.</summary>
    public static float Overhang(int codepoint) => codepoint == ' ' ? 1 : Contains(WithEmptyRightHalf, codepoint) ? .5f : 0;

    /// <summary>Control characters, joiners and marks for the writing direction, which have no visible shape.</summary>
    public static bool IsInvisible(int codepoint) =>
        codepoint is < ' ' or (>= 0x7F and < 0xA0) or 0xAD or 0xFEFF
            or (>= 0x200B and <= 0x200F) or (>= 0x2028 and <= 0x202E) or (>= 0x2060 and <= 0x206F) or (>= 0xFE00 and <= 0xFE0F);

    /// <summary>Digits and the letters of alphabets, unlike Chinese characters, between which a line may end anywhere.</summary>
    private static bool IsPartOfWord(int codepoint) =>
        codepoint is >= '0' and <= '9' or >= 'A' and <= 'Z' or >= 'a' and <= 'z' or >= 0xC0 and < 0x2000 || Contains(SignsInWords, codepoint);

    private static bool Contains(string characters, int codepoint) => codepoint <= char.MaxValue && characters.Contains((char)codepoint);
}
