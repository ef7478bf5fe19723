using System.Globalization;
using System.Text;

namespace Toybox.Content;

/// <summary>The result of a formula: a number or a text.</summary>
internal readonly record struct Value(double Number, string? Text = null)
{
    public static implicit operator Value(double number) => new(number);
    public static implicit operator Value(string text) => new(double.NaN, text);

    public double AsNumber => Text is null ? Number
        : double.TryParse(Text, NumberStyles.Float, CultureInfo.InvariantCulture, out double number) ? number
        : throw new FormulaException($"\"{Text}\" is no number");

    // Rounded, so that 0.1 + 0.2 reads 0.3.
    public override string ToString() => Text ?? Math.Round(Number, 6).ToString("0.######", CultureInfo.InvariantCulture);
}

internal sealed class FormulaException(string message) : Exception(message);

/// <summary>The values of the names in a formula while it is calculated.</summary>
internal interface IScope
{
    Value Get(string name);
    Value Call(string name, Value[] arguments);
    /// <summary>The same, with one more name.</summary>
    IScope With(string name, Value value);
    /// <summary>The place of the row in its range, counted from 1.</summary>
    int Position { get; }
}

/// <summary>A formula such as <c>round(100 * 1.05 ^ id, 10)</c>, ready to be calculated for any row.</summary>
internal sealed class Formula
{
    private readonly Func<IScope, Value> root;

    private Formula(Func<IScope, Value> root) => this.root = root;

    public Value Calculate(IScope scope) => root(scope);

    public static Formula Parse(string text)
    {
        var reader = new Reader(text);
        var root = reader.Choice();
        reader.End();
        return new(root);
    }

    /// <summary>Parses a text with formulas in braces; returns null if it contains none. A double brace stands for a single one.</summary>
    public static Formula? Template(string text)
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
                plain.Append(text[i++]);
                continue;
            }
            int end = text[i] == '{' ? Closing(text, i) : -1;
            if (end < 0) throw new FormulaException("a brace has no partner (write {{ or }} for one that means itself)");
            if (plain.Length > 0) parts.Add(Constant(plain.ToString()));
            plain.Clear();
            parts.Add(Parse(text[(i + 1)..end]).root);
            i = end;
        }
        if (plain.Length > 0) parts.Add(Constant(plain.ToString()));
        return parts.Count == 1 ? new(parts[0]) : new(scope => string.Concat(parts.Select(part => part(scope).ToString())));
    }

    /// <summary>Where the brace that opens here is closed; -1 if it isn't.</summary>
    public static int Closing(string text, int open)
    {
        int depth = 0;
        for (int i = open; i < text.Length; i++)
            if (text[i] == '{') depth++;
            else if (text[i] == '}' && --depth == 0) return i;
        return -1;
    }

    private static Func<IScope, Value> Constant(Value value) => _ => value;

    private sealed class Reader(string text)
    {
        private int at;

        public void End()
        {
            if (Peek() != '\0') throw new FormulaException($"\"{text[at..]}\" was not expected");
        }

        private char Peek()
        {
            while (at < text.Length && char.IsWhiteSpace(text[at])) at++;
            return at < text.Length ? text[at] : '\0';
        }

        private bool Take(string sign)
        {
            if (Peek() == '\0' || string.CompareOrdinal(text, at, sign, 0, sign.Length) != 0) return false;
            at += sign.Length;
            return true;
        }

        private void Need(string sign)
        {
            if (!Take(sign))
                throw new FormulaException(at < text.Length
                    ? $"\"{sign}\" was expected before \"{text[at..]}\""
                    : $"\"{sign}\" is missing at the end");
        }

        /// <summary>Parses "a; b; c": one value for each row of a range, with the last one for all remaining rows.</summary>
        public Func<IScope, Value> Choice()
        {
            List<Func<IScope, Value>> choices = [Comparison()];
            while (Take(";")) choices.Add(Comparison());
            return choices.Count == 1 ? choices[0] : scope => choices[Math.Clamp(scope.Position, 1, choices.Count) - 1](scope);
        }

        private Func<IScope, Value> Comparison()
        {
            var left = Sum();
            foreach (var (sign, holds) in Comparisons)
                if (Take(sign))
                {
                    var right = Sum();
                    return scope => holds(left(scope).AsNumber, right(scope).AsNumber) ? 1 : 0;
                }
            return left;
        }

        private static readonly (string, Func<double, double, bool>)[] Comparisons =
        [
            ("<=", (a, b) => a <= b), (">=", (a, b) => a >= b), ("!=", (a, b) => a != b), ("==", (a, b) => a == b),
            ("<", (a, b) => a < b), (">", (a, b) => a > b), ("=", (a, b) => a == b),
        ];

        private Func<IScope, Value> Sum()
        {
            var left = Product();
            while (true)
            {
                var before = left;
                if (Take("+") && Product() is var plus) left = scope => before(scope).AsNumber + plus(scope).AsNumber;
                else if (Take("-") && Product() is var minus) left = scope => before(scope).AsNumber - minus(scope).AsNumber;
                else return left;
            }
        }

        private Func<IScope, Value> Product()
        {
            var left = Sign();
            while (true)
            {
                var before = left;
                if (Take("*") && Sign() is var times) left = scope => before(scope).AsNumber * times(scope).AsNumber;
                else if (Take("/") && Sign() is var by) left = scope => before(scope).AsNumber / by(scope).AsNumber;
                else if (Take("%") && Sign() is var rest) left = scope => before(scope).AsNumber % rest(scope).AsNumber;
                else return left;
            }
        }

        private Func<IScope, Value> Sign()
        {
            if (!Take("-")) return Power();
            var value = Sign();
            return scope => -value(scope).AsNumber;
        }

        private Func<IScope, Value> Power()
        {
            var left = Single();
            if (!Take("^")) return left;
            var right = Sign();
            return scope => Math.Pow(left(scope).AsNumber, right(scope).AsNumber);
        }

        private Func<IScope, Value> Single()
        {
            char next = Peek();
            if (Take("("))
            {
                var inner = Choice();
                Need(")");
                return inner;
            }
            if (next == '\'')
            {
                int end = text.IndexOf('\'', at + 1);
                if (end < 0) throw new FormulaException("a text in ' has no end");
                string literal = text[(at + 1)..end];
                at = end + 1;
                return Template(literal)?.root ?? Constant(literal);
            }
            int start = at;
            if (char.IsAsciiDigit(next) || next == '.')
            {
                while (at < text.Length && (char.IsAsciiDigit(text[at]) || text[at] == '.')) at++;
                return double.TryParse(text[start..at], NumberStyles.Float, CultureInfo.InvariantCulture, out double number)
                    ? Constant(number) : throw new FormulaException($"\"{text[start..at]}\" is no number");
            }
            while (at < text.Length && (char.IsLetterOrDigit(text[at]) || text[at] == '_')) at++;
            if (at == start) throw new FormulaException(next == '\0' ? "the formula ends too early" : $"\"{text[at..]}\" was not expected");
            string name = text[start..at];
            return Take("(") ? Call(name) : scope => scope.Get(name);
        }

        private Func<IScope, Value> Call(string name)
        {
            List<Func<IScope, Value>> arguments = [];
            if (!Take(")"))
            {
                do arguments.Add(Choice());
                while (Take(","));
                Need(")");
            }
            if (Functions.Special(name, arguments) is { } special) return special;
            return scope =>
            {
                Value[] values = [.. arguments.Select(argument => argument(scope))];
                return Functions.Call(name, values) ?? scope.Call(name, values);
            };
        }
    }
}
