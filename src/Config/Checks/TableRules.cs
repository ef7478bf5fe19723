namespace Toybox.Config;

/// <summary>
/// Rules that involve more than one cell: what the code relies on, and how the tables must match each other. Each rule reports every row
/// that breaks it.
/// </summary>
internal sealed partial class TableRules(CfgMgr cfg, TableIndex index)
{
    private readonly List<TableMistake> found = [];

    public IReadOnlyList<TableMistake> Run()
    {
        foreach (var table in TableDef.All) AscendingIds(table);
        Action[] rules =
        [
            Stages, DifficultyJumps, Enemies, Resistances, WorldBosses, Towers, Instances, PhantomRealms, Arena,
            Stats, HeroLevels, HeroStars, Awakening, Resonance, Beasts, GrowthRoad,
            Items, CheckItemSources, Equipment, Runes, Boxes, Shops, Heroes, SkillFamilies, Skills,
            Globals, Features, FirstUses, Texts, Tasks, TaskGoals, TaskButtons, GoodsOnSale, Currencies, ProfitableLoops, Races, SevenDays,
        ];
        foreach (var rule in rules)
            try
            {
                rule();
            }
            catch (Exception e) when (e is FormatException or OverflowException or IndexOutOfRangeException or InvalidOperationException)
            {
                // Caused by a badly written cell. The check of its column has already reported where it is.
                Report("-", "-", "-", "", $"the rules for {rule.Method.Name} could not be checked to their end: {e.Message}");
            }
        return found;
    }

    private void Skills() =>
        found.AddRange(SkillChecks.Run(cfg.Tables.Rows<SkillInfo>(), cfg.Tables.Rows<ResultInfo>(), cfg.Tables.Rows<BuffInfo>()));

    /// <param name="reason">Continues the value to a sentence: "5" is less than the 6 of the stage before.</param>
    private void Report(string table, object row, string column, object? value, string reason) =>
        found.Add(new(table, row.ToString()!, column, value?.ToString() ?? "", reason));

    /// <summary>Reports ids that are used in code but have no row.</summary>
    private void Needs<T>(ConfigBase<T> table, string key, string why, params IEnumerable<int> ids) where T : ConfigData, new() =>
        Missing(key, ids.Where(id => !table.cfgDic.ContainsKey(id)), why);

    /// <summary>Reports gaps in ids that must run from a first to a last one.</summary>
    private void NoGaps(string table, IEnumerable<int> ids, int first, int last, string why) =>
        Missing(table, Enumerable.Range(first, Math.Max(0, last - first + 1)).Except(ids), why);

    /// <summary>Reports all missing ids as one mistake, with ranges joined: 1-3, 7.</summary>
    private void Missing(string table, IEnumerable<int> ids, string why)
    {
        List<(int First, int Last)> ranges = [];
        foreach (int id in ids.Distinct().Order())
        {
            bool continuesRange = ranges.Count > 0 && ranges[^1].Last == id - 1;
            if (continuesRange) ranges[^1] = (ranges[^1].First, id);
            else ranges.Add((id, id));
        }
        if (ranges.Count == 0) return;
        string all = string.Join(", ", ranges.Select(range => range.First == range.Last ? $"{range.First}" : $"{range.First}-{range.Last}"));
        Report(table, ranges[0].First, "id", all, "missing: " + why);
    }

    private void AscendingIds(TableDef table)
    {
        string key = table.KeyColumn.Name;
        int before = int.MinValue;
        foreach (var row in index.Rows(table.Key))
        {
            string text = TableIndex.Text(row, key);
            if (!int.TryParse(text, out int id)) Report(table.Key, text, key, text, "is no number");
            else if (id == before) Report(table.Key, id, key, id, "stands twice");
            else if (id < before) Report(table.Key, id, key, id, "comes after a larger one");
            before = Math.Max(before, id);
        }
    }

    /// <summary>Whether following references from row to row ends in a loop. The number 0 ends the chain.</summary>
    private static bool HasLoop(int start, Func<int, int> next)
    {
        var seen = new HashSet<int>();
        for (int at = start; at != 0; at = next(at))
            if (!seen.Add(at)) return true;
        return false;
    }

    /// <summary>The number of entries in a cell; 0 for an empty one.</summary>
    private static int Count(string cell, char separator) => UsefulStuff.isNotNullCfgValue(cell) ? cell.Split(separator).Length : 0;

    /// <summary>Prices from this one on mean that something can't be bought.</summary>
    private const int UnpayablePrice = 99_999_999;
}
