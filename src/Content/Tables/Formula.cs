using System.Globalization;
using System.Text;

namespace Toybox.Content;

/// <summary>The result of a formula: a number or a text.</summary>
internal readonly record struct Value(double Number, string? Text = null)
{
    public static implicit operator Value(double number) => new(number);
    public static implicit operator Value(string text) => new(double.NaN, text);

    /// <summary>The number, also if it is written in a text. Throws if there is none.</summary>
    public double AsNumber => Text is null ? Number
        : double.TryParse(Text, NumberStyles.Float, CultureInfo.InvariantCulture, out double number) ? number
        : throw new FormulaException($"\"{Text}\" isn't a number");

    // Rounded, so that 0.1 + 0.2 reads 0.3.
    public override string ToString() => Text ?? Math.Round(Number, 6).ToString("0.######", CultureInfo.InvariantCulture);
}

/// <summary>A mistake in the sources of the tables. The message completes "file:line: ...".</summary>
internal sealed class FormulaException(string message) : Exception(message);

/// <summary>Where a formula looks up its names and functions while it is calculated.</summary>
internal interface IScope
{
    Value Get(string name);
    Value Call(string name, Value[] arguments);
    /// <summary>The same scope with one more name.</summary>
    IScope With(string name, Value value);
    /// <summary>The place of the row in its range, counted from 1.</summary>
    int Position { get; }
}

/// <summary>A formula such as <c>round(100 * 1.05 ^ id, 10)</c>, ready to be calculated for any row.</summary>
internal sealed class Formula
{
    // A parsed formula is a function that calculates its value in a scope. It calls those of its parts.
    private readonly Func<IScope, Value> root;

    private Formula(Func<IScope, Value> root) => this.root = root;

    public Value Calculate(IScope scope) => root(scope);

    public static Formula Parse(string text)
    {
        var reader = new Reader(text);
        var root = reader.ParseChoice();
        reader.RequireEnd();
        return new(root);
    }

    /// <summary>Parses a text with formulas in braces; returns null if it contains none. A double brace stands for a single one.</summary>
    public static Formula? ParseTemplate(string text)
    {
        if (!text.Contains('{') && !text.Contains('}')) return null;
        var parts = new List<Func<IScope, Value>>();
        var plain = new StringBuilder();
        for (int i = 0; i < text.Length; i++)
        {
            if (text[i] is not ('{' or '}'))
            {
                plain.Append(text[i]);
                continue;
            }
            if (i + 1 < text.Length && text[i + 1] == text[i])
            {
                // A double brace.
                plain.Append(text[i++]);
                continue;
            }
            int end = text[i] == '{' ? ClosingBrace(text, i) : -1;
            if (end < 0) throw new FormulaException("a brace has no partner (write {{ or }} for one that means itself)");
            if (plain.Length > 0) parts.Add(Constant(plain.ToString()));
            plain.Clear();
            parts.Add(Parse(text[(i + 1)..end]).root);
            i = end;
        }
        if (plain.Length > 0) parts.Add(Constant(plain.ToString()));
        // A text that is nothing but one formula keeps the result as it is, so it can still be a number.
        return parts.Count == 1 ? new(parts[0]) : new(scope => string.Concat(parts.Select(part => part(scope).ToString())));
    }

    /// <summary>Where the brace that opens here is closed; -1 if it isn't.</summary>
    public static int ClosingBrace(string text, int open)
    {
        int depth = 0;
        for (int i = open; i < text.Length; i++)
            if (text[i] == '{') depth++;
            else if (text[i] == '}' && --depth == 0) return i;
        return -1;
    }

    private static Func<IScope, Value> Constant(Value value) => _ => value;

    /// <summary>
    /// Parses a formula from left to right. Each method reads one kind of expression, and calls the next one for its parts: first comparisons, then
    /// sums, products, signs, powers, and in the end single values.
    /// </summary>
    private sealed class Reader(string text)
    {
        /// <summary>The position of the next character.</summary>
        private int at;

        public void RequireEnd()
        {
            if (Peek() != '\0') throw new FormulaException($"\"{text[at..]}\" was not expected");
        }

        /// <summary>Skips spaces, and returns the next character without skipping it; \0 at the end.</summary>
        private char Peek()
        {
            while (at < text.Length && char.IsWhiteSpace(text[at])) at++;
            return at < text.Length ? text[at] : '\0';
        }

        /// <summary>Skips a sign if it comes next, and returns whether it did.</summary>
        private bool TrySkip(string sign)
        {
            if (Peek() == '\0' || string.CompareOrdinal(text, at, sign, 0, sign.Length) != 0) return false;
            at += sign.Length;
            return true;
        }

        private void Require(string sign)
        {
            if (!TrySkip(sign))
                throw new FormulaException(at < text.Length
                    ? $"\"{sign}\" was expected before \"{text[at..]}\""
                    : $"\"{sign}\" is missing at the end");
        }

        /// <summary>Parses "a; b; c": one value for each row of a range, with the last one for all remaining rows.</summary>
        public Func<IScope, Value> ParseChoice()
        {
            List<Func<IScope, Value>> choices = [ParseComparison()];
            while (TrySkip(";")) choices.Add(ParseComparison());
            return choices.Count == 1 ? choices[0] : scope => choices[Math.Clamp(scope.Position, 1, choices.Count) - 1](scope);
        }

        private Func<IScope, Value> ParseComparison()
        {
            var left = ParseSum();
            foreach (var (sign, holds) in Comparisons)
                if (TrySkip(sign))
                {
                    var right = ParseSum();
                    return scope => holds(left(scope).AsNumber, right(scope).AsNumber) ? 1 : 0;
                }
            return left;
        }

        // "<=" comes before "<", because that is how it begins.
        private static readonly (string, Func<double, double, bool>)[] Comparisons =
        [
            ("<=", (a, b) => a <= b), (">=", (a, b) => a >= b), ("!=", (a, b) => a != b), ("==", (a, b) => a == b),
            ("<", (a, b) => a < b), (">", (a, b) => a > b), ("=", (a, b) => a == b),
        ];

        private Func<IScope, Value> ParseSum()
        {
            var left = ParseProduct();
            while (true)
            {
                if (TrySkip("+")) left = Combine(left, ParseProduct(), (a, b) => a + b);
                else if (TrySkip("-")) left = Combine(left, ParseProduct(), (a, b) => a - b);
                else return left;
            }
        }

        private Func<IScope, Value> ParseProduct()
        {
            var left = ParseSign();
            while (true)
            {
                if (TrySkip("*")) left = Combine(left, ParseSign(), (a, b) => a * b);
                else if (TrySkip("/")) left = Combine(left, ParseSign(), (a, b) => a / b);
                else if (TrySkip("%")) left = Combine(left, ParseSign(), (a, b) => a % b);
                else return left;
            }
        }

        private static Func<IScope, Value> Combine(Func<IScope, Value> left, Func<IScope, Value> right, Func<double, double, double> calculate) =>
            scope => calculate(left(scope).AsNumber, right(scope).AsNumber);

        private Func<IScope, Value> ParseSign()
        {
            if (!TrySkip("-")) return ParsePower();
            var value = ParseSign();
            return scope => -value(scope).AsNumber;
        }

        private Func<IScope, Value> ParsePower()
        {
            var left = ParseValue();
            if (!TrySkip("^")) return left;
            // The power can have a sign, and a power itself: 2 ^ 3 ^ 2 is 2 ^ 9.
            var right = ParseSign();
            return scope => Math.Pow(left(scope).AsNumber, right(scope).AsNumber);
        }

        private Func<IScope, Value> ParseValue()
        {
            char next = Peek();
            if (TrySkip("("))
            {
                var inner = ParseChoice();
                Require(")");
                return inner;
            }
            if (next == '\'')
            {
                int end = text.IndexOf('\'', at + 1);
                if (end < 0) throw new FormulaException("a text in ' has no end");
                string literal = text[(at + 1)..end];
                at = end + 1;
                return ParseTemplate(literal)?.root ?? Constant(literal);
            }
            int start = at;
            if (char.IsAsciiDigit(next) || next == '.')
            {
                while (at < text.Length && (char.IsAsciiDigit(text[at]) || text[at] == '.')) at++;
                return double.TryParse(text[start..at], NumberStyles.Float, CultureInfo.InvariantCulture, out double number)
                    ? Constant(number) : throw new FormulaException($"\"{text[start..at]}\" isn't a number");
            }
            while (at < text.Length && (char.IsLetterOrDigit(text[at]) || text[at] == '_')) at++;
            if (at == start) throw new FormulaException(next == '\0' ? "the formula ends too early" : $"\"{text[at..]}\" was not expected");
            string name = text[start..at];
            return TrySkip("(") ? ParseCall(name) : scope => scope.Get(name);
        }

        private Func<IScope, Value> ParseCall(string name)
        {
            List<Func<IScope, Value>> arguments = [];
            if (!TrySkip(")"))
            {
                do arguments.Add(ParseChoice());
                while (TrySkip(","));
                Require(")");
            }
            if (Functions.MakeSpecial(name, arguments) is { } special) return special;
            return scope =>
            {
                Value[] values = [.. arguments.Select(argument => argument(scope))];
                return Functions.Call(name, values) ?? scope.Call(name, values);
            };
        }
    }
}
