namespace Toybox.UiKit.Drawing;

public static class RichText
{
    // Draws nothing and has no width, but breaks up a mark.
    private const char Joiner = '\u2060';

    /// <summary>Makes what a player typed safe to stand inside a text with markup: its marks are shown as they were typed.</summary>
    public static string Plain(string typed) => typed
        .Replace("[color=", "[" + Joiner + "color=")
        .Replace("[/color]", "[" + Joiner + "/color]")
        .Replace("<img ", "<" + Joiner + "img ");

    /// <summary>What is read of a text with markup.</summary>
    public static string WithoutMarks(string text) => TextMarkup.Parse(text).Text;
}
