using System.Globalization;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>The values that a measure in the theme can use: its box, the scale of the frame, and the arguments given when drawing.</summary>
internal readonly record struct MeasureInput(float Width, float Height, float Scale, float Value, float Second)
{
    /// <summary>The size of the whole frame, even for measures in its inner shapes.</summary>
    public SKSize Frame { get; init; }
    /// <summary>The width of the text that was given while drawing.</summary>
    public float Text { get; init; }
    /// <summary>The number of the copy inside a repetition.</summary>
    public int Copy { get; init; }
}

internal delegate float Measure(MeasureInput room);

internal sealed class FormulaException(string message) : Exception(message);

/// <summary>
/// Reads measures such as <c>min(h * .34, 24)</c>. Known names: w, h (the box), W, H (the whole frame), k (how much
/// the frame is scaled), value, second and t (the numbers and the width of the text given while drawing), i (the copy in a
/// repetition), and the values that the style sets itself.
/// </summary>
internal sealed class Formula
{
    private readonly string text;
    private readonly Scope scope;
    private int at;

    private Formula(string text, Scope scope) => (this.text, this.scope) = (text, scope);

    public static Measure Parse(string text, Scope scope)
    {
        var formula = new Formula(text, scope);
        var result = formula.Sum();
        if (formula.Peek() != '\0') throw new FormulaException($"\"{text}\" is no measure: \"{text[formula.at..]}\" is left over");
        return result;
    }

    private char Peek()
    {
        while (at < text.Length && text[at] == ' ') at++;
        return at < text.Length ? text[at] : '\0';
    }

    private bool Take(char c)
    {
        if (Peek() != c) return false;
        at++;
        return true;
    }

    private Measure Sum()
    {
        var left = Product();
        while (true)
        {
            var a = left;
            if (Take('+'))
            {
                var b = Product();
                left = room => a(room) + b(room);
            }
            else if (Take('-'))
            {
                var b = Product();
                left = room => a(room) - b(room);
            }
            else return left;
        }
    }

    private Measure Product()
    {
        var left = Factor();
        while (true)
        {
            var a = left;
            if (Take('*'))
            {
                var b = Factor();
                left = room => a(room) * b(room);
            }
            else if (Take('/'))
            {
                var b = Factor();
                left = room => a(room) / b(room);
            }
            else return left;
        }
    }

    private Measure Factor()
    {
        if (Take('-'))
        {
            var negated = Factor();
            return room => -negated(room);
        }
        if (Take('('))
        {
            var inner = Sum();
            if (!Take(')')) throw new FormulaException($"\"{text}\" lacks a closing bracket");
            return inner;
        }
        char c = Peek();
        int start = at;
        if (char.IsAsciiDigit(c) || c == '.')
        {
            while (at < text.Length && (char.IsAsciiDigit(text[at]) || text[at] == '.')) at++;
            if (!float.TryParse(text.AsSpan(start, at - start), NumberStyles.Float, CultureInfo.InvariantCulture, out float number))
                throw new FormulaException($"\"{text[start..at]}\" is no number");
            return _ => number;
        }
        while (at < text.Length && char.IsAsciiLetterOrDigit(text[at])) at++;
        if (at == start)
            throw new FormulaException(c == '\0' ? $"\"{text}\" ends too early" : $"\"{text}\" is no measure: what is \"{text[start..]}\"?");
        return Named(text[start..at]);
    }

    private Measure Named(string name)
    {
        if (name is "min" or "max")
        {
            if (!Take('(')) throw new FormulaException($"\"{name}\" needs two measures in brackets");
            var a = Sum();
            if (!Take(',')) throw new FormulaException($"\"{name}\" needs two measures");
            var b = Sum();
            if (!Take(')')) throw new FormulaException($"\"{text}\" lacks a closing bracket");
            return name == "min" ? room => Math.Min(a(room), b(room)) : room => Math.Max(a(room), b(room));
        }
        switch (name)
        {
            case "w": return room => room.Width;
            case "h": return room => room.Height;
            case "W": return room => room.Frame.Width;
            case "H": return room => room.Frame.Height;
            case "k": return room => room.Scale;
            case "i": return room => room.Copy;
            case "t":
                scope.UsesParam = scope.UsesText = true;
                return room => room.Text;
            case "value":
                scope.UsesParam = true;
                return room => room.Value;
            case "second":
                scope.UsesParam = true;
                return room => room.Second;
        }
        return scope.Find(name) is { } own ? scope.Inside(name, () => Parse(own, scope))
            : throw new FormulaException($"the measure \"{name}\" is set nowhere");
    }
}
