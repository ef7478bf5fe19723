using System.Globalization;

namespace Toybox.Config;

/// <summary>A <see cref="CellAttribute"/> pattern, ready to be compared with cells.</summary>
internal sealed class CellPattern
{
    // From the outermost separator to the innermost. "/" only separates alternatives in a pattern; cells don't contain it.
    private const string Separators = "&$|;/*:";

    private readonly char separator;
    private readonly List<CellPattern> parts = [];
    private readonly bool lastRepeats, isOptional;
    private readonly string word;

    public CellPattern(string pattern)
    {
        word = pattern;
        foreach (char candidate in Separators)
        {
            if (!word.Contains(candidate)) continue;
            separator = candidate;
            string[] pieces = word.Split(candidate);
            lastRepeats = pieces[^1] == "…";
            parts = [.. pieces.Where(piece => piece != "…").Select(piece => new CellPattern(piece))];
            return;
        }
        isOptional = word.EndsWith('?');
        word = word.TrimEnd('?');
    }

    /// <summary>Returns what is wrong with a cell; null when it is correct.</summary>
    public string? FindMistake(string cell, TableIndex index)
    {
        if (separator == '/')
        {
            string? first = null;
            foreach (var choice in parts)
            {
                if (choice.FindMistake(cell, index) is not { } reason) return null;
                first ??= reason;
            }
            return first;
        }
        bool isSingleWord = separator == 0;
        if (isSingleWord) return FindWordMistake(cell, index);
        string[] pieces = cell.Split(separator);
        int needed = parts.Count(part => !part.isOptional);
        if (pieces.Length < needed || pieces.Length > parts.Count && !lastRepeats) return $"is not written as {word}";
        for (int i = 0; i < pieces.Length; i++)
            if (parts[Math.Min(i, parts.Count - 1)].FindMistake(pieces[i], index) is { } reason) return reason;
        return null;
    }

    private string? FindWordMistake(string cell, TableIndex index) => word switch
    {
        "" => cell.Length == 0 ? null : $"has \"{cell}\" where nothing belongs",
        "text" => null,
        "int" => int.TryParse(cell, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out _)
            ? null
            : $"has \"{cell}\" where a whole number belongs",
        "num" => double.TryParse(cell, NumberStyles.Float, CultureInfo.InvariantCulture, out _) ? null : $"has \"{cell}\" where a number belongs",
        "reward" => index.FindRewardMistake(cell),
        // A table such as <item>, a column such as <shopGroup.groupId>, or a kind of asset such as <effect>.
        _ => index.FindMistake(word.Trim('<', '>'), cell),
    };
}
