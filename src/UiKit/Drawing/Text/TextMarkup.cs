using System.Globalization;
using System.Text;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>An image within a text. A width or height of 0 = its usual size.</summary>
internal readonly record struct InlineImage(string Address, float Width, float Height);

/// <summary>
/// Separates a text from its markup: <c>[color=#RRGGBB]…[/color]</c>, which can be nested, and <c>&lt;img src='kit://Main/x' width='24'
/// height='24'/&gt;</c>. Incomplete markup stays visible as typed.
/// </summary>
internal sealed class TextMarkup
{
    /// <summary>Stands for an image in <see cref="Text"/>.</summary>
    public const char ImagePlaceholder = '\uFFFC';

    private readonly StringBuilder plainText = new();
    private readonly List<int> sourceIndexes = [];
    /// <summary>The colours that haven't ended yet, the innermost on top.</summary>
    private readonly Stack<SKColor> openColors = new();

    private TextMarkup(string text)
    {
        for (int i = 0; i < text.Length;)
        {
            int markupLength = text[i] switch
            {
                '[' => ReadColor(text, i),
                '<' => ReadImage(text, i),
                // The placeholder for images can't be shown itself, so it is skipped.
                ImagePlaceholder => 1,
                _ => 0,
            };
            if (markupLength > 0)
            {
                i += markupLength;
                continue;
            }
            sourceIndexes.Add(i);
            plainText.Append(text[i++]);
        }
        sourceIndexes.Add(text.Length);
    }

    public string Text => plainText.ToString();
    /// <summary>For each character of <see cref="Text"/>, and for its end, the index in the text with markup.</summary>
    public IReadOnlyList<int> SourceIndexes => sourceIndexes;
    /// <summary>The indexes in <see cref="Text"/> from which another colour is used; null = the colour of the style.</summary>
    public List<(int From, SKColor? Color)> Colors { get; } = [];
    public List<InlineImage> Images { get; } = [];

    public static TextMarkup Parse(string text) => new(text);

    /// <summary>Reads a colour tag that begins at this index. Returns its length, or 0 if it isn't one.</summary>
    private int ReadColor(string text, int index)
    {
        const string Start = "[color=#", End = "[/color]";
        const int DigitCount = 6;
        var rest = text.AsSpan(index);
        if (rest.StartsWith(End, StringComparison.Ordinal) && openColors.Count > 0)
        {
            openColors.Pop();
            Colors.Add((plainText.Length, openColors.Count > 0 ? openColors.Peek() : null));
            return End.Length;
        }
        int length = Start.Length + DigitCount + 1;
        if (!rest.StartsWith(Start, StringComparison.Ordinal) || rest.Length < length || rest[length - 1] != ']') return 0;
        var digits = rest.Slice(Start.Length, DigitCount);
        if (!uint.TryParse(digits, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out uint rgb)) return 0;
        openColors.Push(new(0xFF000000 | rgb));
        Colors.Add((plainText.Length, openColors.Peek()));
        return length;
    }

    /// <summary>Reads an image tag that begins at this index. Returns its length, or 0 if it isn't one.</summary>
    private int ReadImage(string text, int index)
    {
        int end = text.IndexOf('>', index);
        if (end < 0) return 0;
        var tag = text.AsSpan(index, end - index);
        if (!tag.StartsWith("<img ", StringComparison.Ordinal) || Attribute(tag, "src") is not { Length: > 0 } address) return 0;
        sourceIndexes.Add(index);
        plainText.Append(ImagePlaceholder);
        Images.Add(new(address, Number(tag, "width"), Number(tag, "height")));
        return end + 1 - index;
    }

    private static float Number(ReadOnlySpan<char> tag, string name) =>
        float.TryParse(Attribute(tag, name), NumberStyles.Float, CultureInfo.InvariantCulture, out float value) && value is > 0 and < 2000
            ? value
            : 0;

    private static string? Attribute(ReadOnlySpan<char> tag, string name)
    {
        int index = tag.IndexOf(name + "=");
        if (index < 0) return null;
        var quoted = tag[(index + name.Length + 1)..];
        if (quoted.Length == 0 || quoted[0] is not ('\'' or '"')) return null;
        char quote = quoted[0];
        int length = quoted[1..].IndexOf(quote);
        return length < 0 ? null : quoted.Slice(1, length).ToString();
    }
}
