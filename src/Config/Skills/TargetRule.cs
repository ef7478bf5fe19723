namespace Toybox.Config;

/// <summary>
/// A parsed target cell: groups separated by "&amp;". Each group has a base (the fighters to choose from), filters, sorts, preferences and a
/// count, separated by "|". So "1|8:1$7:0|4:102:0||2" means: of all fighters, the two living enemies with the least health.
/// </summary>
public sealed class TargetRule
{
    public sealed record Group(string Base, Entry[] Filters, Entry[] Sorts, Entry[] Priorities, int Count);

    public sealed class Entry(string[] parts) : CellRule<ResultTargetCondition>((ResultTargetCondition)SkillCells.Int(parts[0]), parts[1..])
    {
        /// <summary>The parameters as numbers: lines of the field, buff ids.</summary>
        public readonly int[] Values = Array.ConvertAll(parts[1..], part => int.TryParse(part, out int value) ? value : -1);
    }

    /// <summary>The count of a group that takes all fighters that fit.</summary>
    public const int All = -1;

    public readonly Group[] Groups;

    private TargetRule(Group[] groups) => Groups = groups;

    public static TargetRule Parse(string cell) => new(Array.ConvertAll(cell.Split('&'), ParseGroup));

    private static Group ParseGroup(string text)
    {
        string[] fields = text.Split('|');
        string count = fields.Length > 4 ? fields[4] : "";
        return new(fields[0], AnalysisCondition(fields, 1), AnalysisCondition(fields, 2), AnalysisCondition(fields, 3),
            count.Length == 0 ? All : SkillCells.Int(count));
    }

    /// <summary>
    /// Sorted by kind, so that the order in the cell doesn't matter. The condition for dead or living fighters comes last, because the last of
    /// several sorts has the greatest weight.
    /// </summary>
    private static Entry[] AnalysisCondition(string[] fields, int index)
    {
        if (index >= fields.Length || fields[index].Length == 0) return [];
        return [.. fields[index].Split('$').Select(entry => new Entry(entry.Split(':')))
            .OrderBy(entry => entry.type == ResultTargetCondition.Dead ? int.MaxValue : (int)entry.type)];
    }
}
