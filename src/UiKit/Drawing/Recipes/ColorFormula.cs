using System.Globalization;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>
/// Parses colours of the theme: <c>FFE676</c>, or a name from the palette or the style, optionally followed by an opacity (<c>ink .3</c>);
/// <c>mix(a, b, .4)</c>, <c>top(a)</c>, <c>bottom(a)</c>; and gradients from top to bottom, <c>FFE676 > FFB62E</c>. A name can also stand for a
/// gradient, so every method returns one or more colours.
/// </summary>
internal static class ColorFormula
{
    public static SKColor[] Parse(string text, Scope scope)
    {
        var colors = new List<SKColor>();
        foreach (string part in Split(text, '>')) colors.AddRange(ParseWithOpacity(part, scope));
        return [.. colors];
    }

    /// <summary>Mixes two colours: 0 = only the first, 1 = only the second.</summary>
    public static SKColor Mix(SKColor a, SKColor b, float share)
    {
        byte MixChannel(byte from, byte to) => (byte)Math.Clamp(from + (to - from) * share, 0, 255);
        return new(MixChannel(a.Red, b.Red), MixChannel(a.Green, b.Green), MixChannel(a.Blue, b.Blue), MixChannel(a.Alpha, b.Alpha));
    }

    private static SKColor[] ParseWithOpacity(string text, Scope scope)
    {
        int lastBracket = text.LastIndexOf(')'), lastSpace = text.LastIndexOf(' ');
        // A space inside brackets separates arguments, and not the opacity.
        bool hasOpacity = lastSpace > lastBracket;
        if (!hasOpacity) return ParseColor(text, scope);
        string opacity = text[(lastSpace + 1)..];
        if (!float.TryParse(opacity, NumberStyles.Float, CultureInfo.InvariantCulture, out float alpha) || alpha is < 0 or > 1)
            throw new FormulaException($"\"{opacity}\" must be an opacity from 0 to 1");
        return [.. ParseColor(text[..lastSpace].Trim(), scope).Select(color => color.Faded(alpha))];
    }

    private static SKColor[] ParseColor(string text, Scope scope)
    {
        if (text.Length == 6 && uint.TryParse(text, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out uint rgb))
            return [new(0xFF000000 | rgb)];
        int bracket = text.IndexOf('(');
        if (bracket > 0 && text.EndsWith(')')) return Call(text[..bracket], [.. Split(text[(bracket + 1)..^1], ',')], scope);
        string definition = scope.Find(text) ?? throw new FormulaException($"the colour \"{text}\" isn't defined");
        return scope.Resolve(text, () => Parse(definition, scope));
    }

    private static SKColor[] Call(string name, string[] arguments, Scope scope)
    {
        switch (name, arguments.Length)
        {
            case ("top", 1): return [Parse(arguments[0], scope)[0]];
            case ("bottom", 1): return [Parse(arguments[0], scope)[^1]];
            case ("mix", 3):
                var (a, b) = (Parse(arguments[0], scope), Parse(arguments[1], scope));
                // The share can't depend on the size of a box, because colours are read before anything is drawn.
                float share = Formula.Parse(arguments[2], scope)(default);
                // If one gradient has fewer colours, its last one is repeated.
                var mixed = new SKColor[Math.Max(a.Length, b.Length)];
                for (int i = 0; i < mixed.Length; i++) mixed[i] = Mix(a[Math.Min(i, a.Length - 1)], b[Math.Min(i, b.Length - 1)], share);
                return mixed;
            default:
                throw new FormulaException($"\"{name}\" with {arguments.Length} values is unknown; there are mix(a, b, share), top(a) and bottom(a)");
        }
    }

    /// <summary>Splits a text at a character, but not inside brackets.</summary>
    private static IEnumerable<string> Split(string text, char separator)
    {
        int depth = 0, start = 0;
        for (int i = 0; i < text.Length; i++)
        {
            if (text[i] == '(') depth++;
            if (text[i] == ')') depth--;
            if (text[i] != separator || depth > 0) continue;
            yield return text[start..i].Trim();
            start = i + 1;
        }
        yield return text[start..].Trim();
    }
}
