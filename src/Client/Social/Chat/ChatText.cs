using Toybox.UiKit.Drawing;

namespace Toybox.Client;

/// <summary>Converts a player's message to text with markup: his own markup characters are escaped, emoji codes become pictures.</summary>
public static class ChatText
{
    /// <summary>For places that have room for one line of text.</summary>
    public const int SmallEmoji = 32;

    /// <summary>Replacing stops at the first word in brackets that isn't an emoji.</summary>
    /// <param name="size">0 uses the size from the table.</param>
    public static string replaceEmojis(string typed, int size = 0)
    {
        string text = RichText.Plain(typed);
        while (FirstBracketed(text) is { } code && CfgMgr.inst.emojiCfg.cfgData.Find(row => row.code == code) is { } emoji)
        {
            var (width, height) = size > 0 ? (size, size) : (emoji.width, emoji.height);
            text = text.Replace(code, $"<img src='kit://Main/{emoji.icon}'width='{width}' height='{height}'/>");
        }
        return text;
    }

    private static string? FirstBracketed(string text)
    {
        int open = text.IndexOf('[');
        int close = open < 0 ? -1 : text.IndexOf(']', open);
        return close < 0 ? null : text[open..(close + 1)];
    }
}
