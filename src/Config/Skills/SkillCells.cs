using System.Globalization;

namespace Toybox.Config;

/// <summary>Parses the packed cells of the three skill tables. An empty text becomes null only in methods that say so.</summary>
internal static class SkillCells
{
    public static int Int(string text) => int.Parse(text, NumberStyles.Integer, CultureInfo.InvariantCulture);
    public static float Float(string text) => float.Parse(text, NumberStyles.Float, CultureInfo.InvariantCulture);

    public static int[] Ints(string text, char separator) => Array.ConvertAll(text.Split(separator), Int);
    public static int[]? IntsOrNull(string text, char separator) => text.Length == 0 ? null : Ints(text, separator);

    public static T[] Kinds<T>(string text, char separator = '$') where T : struct, Enum =>
        Array.ConvertAll(text.Split(separator), part => (T)(object)Int(part));

    public static T[]? KindsOrNull<T>(string text, char separator = '$') where T : struct, Enum =>
        text.Length == 0 ? null : Kinds<T>(text, separator);

    /// <summary>Splits a cell into entries and their parts; an empty cell is one entry with one empty part.</summary>
    public static string[][] Entries(string text, char separator = '$') =>
        Array.ConvertAll(text.Split(separator), entry => entry.Split(':'));

    /// <summary>The same, but an empty cell or an empty entry becomes null.</summary>
    public static string[]?[]? EntriesOrNull(string text, char separator = '$') =>
        text.Length == 0 ? null : Array.ConvertAll(text.Split(separator), entry => entry.Length == 0 ? null : entry.Split(':'));
}

/// <summary>One entry of a packed cell: its kind and its parameters.</summary>
public class CellRule<TKind>(TKind type, string[]? prop) where TKind : struct, Enum
{
    public readonly TKind type = type;
    public readonly string[] prop = prop ?? [];
    // Parsed once, because a fight reads them again and again. NaN for a parameter that isn't a number.
    private readonly double[] numbers = Array.ConvertAll(prop ?? [], ToNumber);

    // The parameter at this index, as text, number or stat. A missing one throws an exception.
    public string this[int i] => i < prop.Length ? prop[i] : throw Missing(i);

    public float Float(int i) => (float)Number(i);
    public int Int(int i) => (int)Number(i);
    public PropType Stat(int i) => (PropType)Int(i);

    private double Number(int i)
    {
        if (i >= numbers.Length) throw Missing(i);
        return double.IsNaN(numbers[i]) ? throw new FormatException($"{type}: \"{prop[i]}\" is not a number.") : numbers[i];
    }

    private FormatException Missing(int i) => new($"{type} has {prop.Length} parameters and needs {i + 1}.");

    private static double ToNumber(string text) =>
        double.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out double number) ? number : double.NaN;

    /// <summary>Joins the kinds of one cell with their parameters from another. Missing parameters are empty.</summary>
    internal static CellRule<TKind>[] Pair(TKind[]? kinds, string[]?[]? parameters) =>
        kinds is null ? [] : [.. kinds.Select((kind, i) => new CellRule<TKind>(kind, parameters?.ElementAtOrDefault(i)))];
}
