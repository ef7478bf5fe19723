namespace Toybox.UiKit.Drawing;

/// <summary>Converts between texts with markup, which can contain colours and images, and plain texts.</summary>
public static class RichText
{
    // An invisible character without width. A tag that contains it isn't recognised as markup.
    private const char Joiner = '\u2060';

    /// <summary>Escapes text that a player has typed, so that it can be part of a text with markup and is shown as it was typed.</summary>
    public static string Plain(string typed) => typed
        .Replace("[color=", "[" + Joiner + "color=")
        .Replace("[/color]", "[" + Joiner + "/color]")
        .Replace("<img ", "<" + Joiner + "img ");

    /// <summary>The visible text, without markup.</summary>
    public static string WithoutMarks(string text) => TextMarkup.Parse(text).Text;
}
