using System.Globalization;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>
///  Parses colours: <c>FFE676</c>, or a name from the palette or the style, optionally followed by an opacity (<c>ink .3</c>); <c>mix(a, b,
/// .4)</c>, <c>top(a)</c>, <c>bottom(a)</c>; and gradients from top to bottom, <c>FFE676 > FFB62E</c>.
/// </summary>
internal static class ColorFormula
{
    public static SKColor[] Parse(string text, Scope scope)
    {
        var stops = new List<SKColor>();
        foreach (string stop in Split(text, '>')) stops.AddRange(Stop(stop.Trim(), scope));
        return [.. stops];
    }

    public static SKColor Mix(SKColor a, SKColor b, float share)
    {
        byte Part(byte from, byte to) => (byte)Math.Clamp(from + (to - from) * share, 0, 255);
        return new(Part(a.Red, b.Red), Part(a.Green, b.Green), Part(a.Blue, b.Blue), Part(a.Alpha, b.Alpha));
    }

    private static SKColor[] Stop(string text, Scope scope)
    {
        int bracket = text.LastIndexOf(')'), blank = text.LastIndexOf(' ');
        if (blank <= bracket) return Color(text, scope);
        if (!float.TryParse(text[(blank + 1)..], NumberStyles.Float, CultureInfo.InvariantCulture, out float alpha) || alpha is < 0 or > 1)
            throw new FormulaException($"\"{text[(blank + 1)..]}\" is no opacity from 0 to 1");
        return [.. Color(text[..blank].Trim(), scope).Select(color => color.WithAlpha((byte)MathF.Round(color.Alpha * alpha)))];
    }

    private static SKColor[] Color(string text, Scope scope)
    {
        if (text.Length == 6 && uint.TryParse(text, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out uint rgb))
            return [new(0xFF000000 | rgb)];
        int bracket = text.IndexOf('(');
        if (bracket > 0 && text.EndsWith(')')) return Call(text[..bracket], [.. Split(text[(bracket + 1)..^1], ',')], scope);
        return scope.Find(text) is { } named ? scope.Inside(text, () => Parse(named, scope))
            : throw new FormulaException($"the colour \"{text}\" is set nowhere");
    }

    private static SKColor[] Call(string name, string[] arguments, Scope scope)
    {
        switch (name, arguments.Length)
        {
            case ("top", 1): return [Parse(arguments[0], scope)[0]];
            case ("bottom", 1): return [Parse(arguments[0], scope)[^1]];
            case ("mix", 3):
                var (a, b) = (Parse(arguments[0], scope), Parse(arguments[1], scope));
                float share = Formula.Parse(arguments[2], scope)(default);
                return [.. Enumerable.Range(0, Math.Max(a.Length, b.Length))
                    .Select(i => Mix(a[Math.Min(i, a.Length - 1)], b[Math.Min(i, b.Length - 1)], share))];
            default:
                throw new FormulaException($"\"{name}\" with {arguments.Length} values is unknown; there are mix(a, b, share), top(a) and bottom(a)");
        }
    }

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
