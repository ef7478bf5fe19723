using Toybox.UiKit.Drawing;

namespace Toybox.Client;

/// <summary>Converts a player's message to text with markup: his own markup characters are escaped, emoji codes become pictures.</summary>
public static class ChatText
{
    /// <summary>The size of emojis in places that have room for only one line of text.</summary>
    public const int SmallEmoji = 32;

    /// <summary>Replaces the codes of emojis, such as [微笑], by pictures. Stops at the first word in brackets that isn't an emoji.</summary>
    /// <param name="size">0 uses the size from the table.</param>
    public static string replaceEmojis(string typed, int size = 0)
    {
        string text = RichText.Plain(typed);
        while (FindFirstEmoji(text) is { } emoji)
        {
            var (width, height) = size > 0 ? (size, size) : (emoji.width, emoji.height);
            // The markup needs no space between the address and the width.
            text = text.Replace(emoji.code, $"<img src='kit://Main/{emoji.icon}'width='{width}' height='{height}'/>");
        }
        return text;
    }

    /// <summary>The emoji for the first word in brackets. Null if there is no such word, or no such emoji.</summary>
    private static EmojiCfg? FindFirstEmoji(string text)
    {
        int open = text.IndexOf('[');
        if (open < 0) return null;
        int close = text.IndexOf(']', open);
        if (close < 0) return null;
        string code = text[open..(close + 1)];
        return CfgMgr.inst.emojiCfg.cfgData.Find(row => row.code == code);
    }
}
