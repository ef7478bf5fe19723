namespace Toybox.Content;

/// <summary>The functions that formulas in the sources of tables can use. README.md in this folder explains them.</summary>
internal static class Functions
{
    /// <summary>Functions that calculate only some of their arguments, or one of them several times. Returns null for other names.</summary>
    public static Func<IScope, Value>? MakeSpecial(string name, List<Func<IScope, Value>> arguments)
    {
        switch (name)
        {
            case "if": // if(condition, then, else)
                RequireCount(name, arguments.Count, expected: 3);
                return scope =>
                {
                    bool isTrue = arguments[0](scope).AsNumber != 0;
                    return isTrue ? arguments[1](scope) : arguments[2](scope);
                };
            case "join": // join(separator, from, to, formula with k)
                RequireCount(name, arguments.Count, expected: 4);
                return scope =>
                {
                    int from = (int)arguments[1](scope).AsNumber, to = (int)arguments[2](scope).AsNumber;
                    return string.Join(arguments[0](scope).ToString(),
                        Enumerable.Range(from, Math.Max(0, to - from + 1)).Select(k => arguments[3](scope.With("k", k)).ToString()));
                };
            default:
                return null;
        }
    }

    /// <summary>Calculates a function; null if there is none with this name.</summary>
    public static Value? Call(string name, Value[] values)
    {
        double At(int i) => values[i].AsNumber;
        switch (name)
        {
            case "round": // round(x), or round(x, step)
                if (values.Length != 2) RequireCount(name, values.Length, expected: 1);
                double step = values.Length == 2 ? At(1) : 1;
                return Math.Round(At(0) / step, MidpointRounding.AwayFromZero) * step;
            // The tiny numbers make up for rounding: 2.9999999999 means 3.
            case "floor": RequireCount(name, values.Length, expected: 1); return Math.Floor(At(0) + 1e-9);
            case "ceil": RequireCount(name, values.Length, expected: 1); return Math.Ceiling(At(0) - 1e-9);
            case "abs": RequireCount(name, values.Length, expected: 1); return Math.Abs(At(0));
            case "sqrt": RequireCount(name, values.Length, expected: 1); return Math.Sqrt(At(0));
            case "min": return values.Min(value => value.AsNumber);
            case "max": return values.Max(value => value.AsNumber);
            case "nice": RequireCount(name, values.Length, expected: 1); return RoundToTwoDigits(At(0));
            // How many of the following values the first one has reached.
            case "steps": return values.Skip(1).Count(threshold => At(0) >= threshold.AsNumber);
            case "part": // part(text, separator, number of the part from 1); a part that is missing counts as 0
                RequireCount(name, values.Length, expected: 3);
                return values[0].ToString().Split(values[1].ToString()).ElementAtOrDefault((int)At(2) - 1) ?? "0";
            case "curve": return Curve([.. values.Select(value => value.AsNumber)]);
            default: return null;
        }
    }

    /// <summary>Two significant digits, as prices look best.</summary>
    private static double RoundToTwoDigits(double x)
    {
        if (x == 0) return 0;
        double step = Math.Pow(10, Math.Floor(Math.Log10(Math.Abs(x))) - 1);
        return Math.Round(x / step) * step;
    }

    /// <summary>Straight lines through points; flat before the first and after the last.</summary>
    /// <param name="v">x, then the points x1, y1, x2, y2, ...</param>
    private static double Curve(double[] v)
    {
        if (v.Length < 3 || v.Length % 2 == 0) throw new FormulaException("curve needs x and then pairs of numbers");
        double x = v[0];
        if (x <= v[1]) return v[2];
        for (int i = 3; i < v.Length; i += 2)
            if (x <= v[i]) return v[i - 1] + (v[i + 1] - v[i - 1]) * (x - v[i - 2]) / (v[i] - v[i - 2]);
        return v[^1];
    }

    private static void RequireCount(string name, int count, int expected)
    {
        if (count != expected) throw new FormulaException($"{name} needs {expected} value{(expected == 1 ? "" : "s")} and has {count}");
    }
}
