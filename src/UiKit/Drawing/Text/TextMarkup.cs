using System.Globalization;
using System.Text;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

internal readonly record struct InlineImage(string Address, float Width, float Height);

/// <summary>
///  A text without its markup: <c>[color=#RRGGBB]…[/color]</c>, which can be nested, and <c>&lt;img src='kit://Main/x'width='24'
/// height='24'/&gt;</c>. Incomplete markup stays visible as typed.
/// </summary>
internal sealed class TextMarkup
{
    public const char ImagePlace = '\uFFFC';

    private readonly StringBuilder plain = new();
    private readonly List<int> sources = [];
    private readonly Stack<SKColor> open = new();

    private TextMarkup(string text)
    {
        for (int i = 0; i < text.Length;)
        {
            // The placeholder character for images can't be shown itself, so it is skipped.
            int read = text[i] switch { '[' => ReadColor(text, i), '<' => ReadImage(text, i), ImagePlace => 1, _ => 0 };
            if (read > 0)
            {
                i += read;
                continue;
            }
            sources.Add(i);
            plain.Append(text[i++]);
        }
        sources.Add(text.Length);
    }

    public string Text => plain.ToString();
    /// <summary>For each character of <see cref="Text"/>, and for its end, the index in the text with markup.</summary>
    public IReadOnlyList<int> Sources => sources;
    /// <summary>The characters from which another colour is used; null is the colour of the style.</summary>
    public List<(int From, SKColor? Color)> Colors { get; } = [];
    public List<InlineImage> Images { get; } = [];

    public static TextMarkup Parse(string text) => new(text);

    private int ReadColor(string text, int at)
    {
        const string start = "[color=#", end = "[/color]";
        if (string.CompareOrdinal(text, at, end, 0, end.Length) == 0 && open.Count > 0)
        {
            open.Pop();
            Colors.Add((plain.Length, open.Count > 0 ? open.Peek() : null));
            return end.Length;
        }
        int digits = at + start.Length;
        if (string.CompareOrdinal(text, at, start, 0, start.Length) != 0 || digits + 6 >= text.Length || text[digits + 6] != ']'
            || !uint.TryParse(text.AsSpan(digits, 6), NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out uint rgb)) return 0;
        open.Push(new(0xFF000000 | rgb));
        Colors.Add((plain.Length, open.Peek()));
        return start.Length + 7;
    }

    private int ReadImage(string text, int at)
    {
        const string start = "<img ";
        int end = text.IndexOf('>', at);
        if (end < 0 || string.CompareOrdinal(text, at, start, 0, start.Length) != 0) return 0;
        var tag = text.AsSpan(at, end - at);
        if (Attribute(tag, "src") is not { Length: > 0 } address) return 0;
        sources.Add(at);
        plain.Append(ImagePlace);
        Images.Add(new(address, Number(tag, "width"), Number(tag, "height")));
        return end + 1 - at;
    }

    private static float Number(ReadOnlySpan<char> tag, string name) =>
        float.TryParse(Attribute(tag, name), NumberStyles.Float, CultureInfo.InvariantCulture, out float value) && value is > 0 and < 2000
            ? value
            : 0;

    private static string? Attribute(ReadOnlySpan<char> tag, string name)
    {
        int at = tag.IndexOf(name + "=");
        if (at < 0 || at + name.Length + 1 >= tag.Length) return null;
        var rest = tag[(at + name.Length + 1)..];
        if (rest[0] is not ('\'' or '"')) return null;
        int end = rest[1..].IndexOf(rest[0]);
        return end < 0 ? null : rest.Slice(1, end).ToString();
    }
}
