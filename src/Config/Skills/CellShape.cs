using System.Globalization;

namespace Toybox.Config;

/// <summary>
/// How the parameters of an entry must look, one letter each: s a stat, n a number, - a number below 0, i a whole number,
/// b a buff, h how to compare (0 to 3), f 0 or 1, r a row (0 to 2), j a job. "*" repeats the last one, "/" separates choices.
/// </summary>
internal sealed class CellShape(string shapes)
{
    private static readonly HashSet<string> Stats = [.. Enum.GetValues<PropType>().Where(stat => stat is not (PropType.None or PropType.Job))
        .Select(stat => $"{(int)stat}")];

    /// <summary>What each letter stands for, as messages say it.</summary>
    private static readonly Dictionary<char, string> Names = new()
    {
        ['s'] = "stat", ['n'] = "number", ['-'] = "number below 0", ['i'] = "whole number", ['b'] = "buff", ['h'] = "0 to 3", ['f'] = "0 or 1",
        ['r'] = "row 0 to 2", ['j'] = "job 1 to 4",
    };

    private readonly string[] alternatives = shapes.Split('/');

    /// <summary>Returns what is wrong with the parameters; null when they are correct.</summary>
    /// <param name="isBuff">Checks whether a buff exists; without it any number is accepted.</param>
    public string? FindMistake(string[] parts, Func<int, bool>? isBuff)
    {
        // An empty cell was split into one empty part.
        if (parts is [""]) parts = [];
        string? first = null;
        foreach (string shape in alternatives)
        {
            if (FindMistake(parts, shape, isBuff) is not { } reason) return null;
            first ??= reason;
        }
        return alternatives.Length == 1 ? first : $"has {string.Join(':', parts)} where {this} belongs";
    }

    private static string? FindMistake(string[] parts, string shape, Func<int, bool>? isBuff)
    {
        bool repeats = shape.EndsWith('*');
        if (repeats) shape = shape[..^1];
        if (parts.Length < shape.Length || parts.Length > shape.Length && !repeats)
            return $"has {parts.Length} parameters where {Describe(shape)} belongs";
        for (int i = 0; i < parts.Length; i++)
        {
            char kind = shape[Math.Min(i, shape.Length - 1)];
            if (!Fits(kind, parts[i], isBuff)) return $"has \"{parts[i]}\" where {(kind == 'b' ? "the id of a buff" : Names[kind])} belongs";
        }
        return null;
    }

    private static bool Fits(char kind, string part, Func<int, bool>? isBuff) => kind switch
    {
        's' => Stats.Contains(part),
        'n' => double.TryParse(part, NumberStyles.Float, CultureInfo.InvariantCulture, out _),
        '-' => double.TryParse(part, NumberStyles.Float, CultureInfo.InvariantCulture, out double value) && value < 0,
        'i' => int.TryParse(part, out _),
        'b' => int.TryParse(part, out int id) && (isBuff?.Invoke(id) ?? true),
        'h' => part is "0" or "1" or "2" or "3",
        'f' => part is "0" or "1",
        'r' => part is "0" or "1" or "2",
        'j' => part is "1" or "2" or "3" or "4",
        _ => false,
    };

    public override string ToString() => string.Join(" or ", alternatives.Select(Describe));

    private static string Describe(string shape) =>
        shape.Length == 0 ? "nothing" : string.Join(':', shape.Select(kind => kind == '*' ? "…" : Names[kind]));
}
