using System.Globalization;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>
/// The values that a measure in the theme can use: the size of its box, the scale of the frame, and the arguments given when drawing, which are
/// two numbers or a text.
/// </summary>
internal readonly record struct MeasureInput(float Width, float Height, float Scale, float Value, float Second)
{
    /// <summary>The size of the whole frame, even for measures in its inner shapes.</summary>
    public SKSize Frame { get; init; }
    /// <summary>The width of the given text.</summary>
    public float TextWidth { get; init; }
    /// <summary>The index of the copy inside a repetition.</summary>
    public int Copy { get; init; }
}

/// <summary>A length in the theme, calculated when the frame is drawn.</summary>
internal delegate float Measure(MeasureInput input);

/// <summary>A measure or colour in the theme is wrong; the message says why.</summary>
internal sealed class FormulaException(string message) : Exception(message);

/// <summary>
/// Parses measures such as <c>min(h * .34, 24)</c> into functions. Known names: w, h (the size of the box), W, H (the size of the whole frame),
/// k (the scale of the frame), value, second and t (the numbers and the width of the text given when drawing), i (the index of the copy in a
/// repetition), and the values that the style defines itself.
/// </summary>
internal sealed class Formula
{
    private readonly string text;
    private readonly Scope scope;
    /// <summary>The index of the next character to read.</summary>
    private int position;

    private Formula(string text, Scope scope) => (this.text, this.scope) = (text, scope);

    public static Measure Parse(string text, Scope scope)
    {
        var formula = new Formula(text, scope);
        var result = formula.ParseSum();
        if (formula.Peek() != End) throw new FormulaException($"\"{text}\" is no measure: \"{text[formula.position..]}\" is left over");
        return result;
    }

    private const char End = '\0';

    /// <summary>Skips spaces and returns the next character, which remains to be read.</summary>
    private char Peek()
    {
        while (position < text.Length && text[position] == ' ') position++;
        return position < text.Length ? text[position] : End;
    }

    /// <summary>Skips the next character if it is this one.</summary>
    private bool Skip(char c)
    {
        if (Peek() != c) return false;
        position++;
        return true;
    }

    private Measure ParseSum()
    {
        var result = ParseProduct();
        while (true)
        {
            // A copy for the new function, because "result" changes afterwards.
            var left = result;
            if (Skip('+'))
            {
                var right = ParseProduct();
                result = input => left(input) + right(input);
            }
            else if (Skip('-'))
            {
                var right = ParseProduct();
                result = input => left(input) - right(input);
            }
            else return result;
        }
    }

    private Measure ParseProduct()
    {
        var result = ParseFactor();
        while (true)
        {
            var left = result;
            if (Skip('*'))
            {
                var right = ParseFactor();
                result = input => left(input) * right(input);
            }
            else if (Skip('/'))
            {
                var right = ParseFactor();
                result = input => left(input) / right(input);
            }
            else return result;
        }
    }

    private Measure ParseFactor()
    {
        if (Skip('-'))
        {
            var negated = ParseFactor();
            return input => -negated(input);
        }
        if (Skip('('))
        {
            var inner = ParseSum();
            if (!Skip(')')) throw new FormulaException($"\"{text}\" needs a closing bracket");
            return inner;
        }
        char c = Peek();
        int start = position;
        if (char.IsAsciiDigit(c) || c == '.')
        {
            while (position < text.Length && (char.IsAsciiDigit(text[position]) || text[position] == '.')) position++;
            if (!float.TryParse(text.AsSpan(start, position - start), NumberStyles.Float, CultureInfo.InvariantCulture, out float number))
                throw new FormulaException($"\"{text[start..position]}\" is no number");
            return _ => number;
        }
        while (position < text.Length && char.IsAsciiLetterOrDigit(text[position])) position++;
        if (position == start)
            throw new FormulaException(c == End ? $"\"{text}\" ends too early" : $"\"{text}\" is no measure: what is \"{text[start..]}\"?");
        return FindByName(text[start..position]);
    }

    private Measure FindByName(string name)
    {
        if (name is "min" or "max")
        {
            if (!Skip('(')) throw new FormulaException($"\"{name}\" needs two measures in brackets");
            var a = ParseSum();
            if (!Skip(',')) throw new FormulaException($"\"{name}\" needs two measures");
            var b = ParseSum();
            if (!Skip(')')) throw new FormulaException($"\"{text}\" needs a closing bracket");
            return name == "min" ? input => Math.Min(a(input), b(input)) : input => Math.Max(a(input), b(input));
        }
        switch (name)
        {
            case "w": return input => input.Width;
            case "h": return input => input.Height;
            case "W": return input => input.Frame.Width;
            case "H": return input => input.Frame.Height;
            case "k": return input => input.Scale;
            case "i": return input => input.Copy;
            case "t":
                scope.UsesParam = scope.UsesText = true;
                return input => input.TextWidth;
            case "value":
                scope.UsesParam = true;
                return input => input.Value;
            case "second":
                scope.UsesParam = true;
                return input => input.Second;
        }
        string definition = scope.Find(name) ?? throw new FormulaException($"the measure \"{name}\" isn't defined");
        return scope.Resolve(name, () => Parse(definition, scope));
    }
}
