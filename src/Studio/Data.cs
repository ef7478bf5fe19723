using Toybox.Config;
using Toybox.Content;
using Toybox.Content.Sounds;

namespace Toybox.Studio;

/// <summary>./dev data: checks all tables, or shows a row or the columns of one.</summary>
internal static class Data
{
    public static int Run(string[] words) => words switch
    {
        [] => Check(everyRow: false),
        ["--all"] => Check(everyRow: true),
        ["show", var table, var row] => Show(table, row),
        ["columns", var table] => Columns(table),
        ["economy"] => EconomyPage.Run(),
        ["economy", "--seed", var word] when int.TryParse(word, out int seed) => EconomyPage.Run(firstSeed: seed),
        ["economy", "--force", var word] when int.TryParse(word, out int force) && IsForceInTables(force) => EconomyPage.Run(force: force),
        _ => PrintUsage(),
    };

    /// <summary>The tables have a row for each of these strengths of enemies, in percent.</summary>
    private static bool IsForceInTables(int force) => force is >= 20 and <= 995 && force % 5 == 0;

    private static int PrintUsage()
    {
        Console.WriteLine("""
            ./dev data [--all]           check all tables; --all names every row of a range
            ./dev data show map 12       a row as the game reads it
            ./dev data columns map       the columns of a table
            ./dev data economy [--seed N] how fast players get on, and what they earn: the page economy.md; fails when a goal is missed
            ./dev data economy --force 20 the same with enemies at a fifth of their strength, up to 995, in steps of five: what the goals say then
            """);
        return 2;
    }

    /// <param name="everyRow">Whether to print the same mistake for every row of a range.</param>
    private static int Check(bool everyRow)
    {
        var sources = TableFiles.Read();
        if (sources.Mistakes.Count > 0)
        {
            foreach (string mistake in sources.Mistakes) Console.WriteLine(mistake);
            return PrintSummary(rows: 0, sources.Mistakes.Count);
        }
        // The heroes' ids are read from the text, because the tables may have mistakes that prevent loading them.
        var heroes = System.Text.Json.JsonDocument.Parse(sources.Json("RoleProperties")).RootElement.EnumerateArray()
            .Select(row => row.GetProperty("id").GetInt32());
        var assetKeys = AssetKeys.Load([.. heroes]);
        var checker = new TableChecker(assetKeys);
        checker.Run(sources.Json);
        // One line in a table's file can create a range of rows. They all have the same mistakes, so only the first row is reported.
        var mistakesWithPlace = checker.Mistakes.Select(mistake => (mistake, place: sources.PlaceOf(mistake.Table, mistake.Row)));
        foreach (var same in mistakesWithPlace.GroupBy(found =>
                     everyRow || found.place is null ? (object)found : (found.place, found.mistake.Column)))
        {
            var (mistake, place) = same.First();
            string moreRows = same.Count() > 1 ? $", and {same.Count() - 1} more rows" : "";
            Console.WriteLine($"{mistake}{moreRows}{(place is null ? "" : $"  ({place})")}");
        }
        var soundMistakes = SoundCheck.Mistakes(assetKeys.Of("sound"));
        foreach (var mistake in soundMistakes) Console.WriteLine(mistake);
        return PrintSummary(checker.RowCount, checker.Mistakes.Count + soundMistakes.Count);
    }

    private static int PrintSummary(int rows, int mistakes)
    {
        Console.WriteLine($"{TableDef.All.Count} tables, {rows} rows, {mistakes} mistakes");
        return mistakes == 0 ? 0 : 1;
    }

    private static int Show(string tableKey, string rowKey)
    {
        if (FindTable(tableKey) is not { } table) return 2;
        var sources = TableFiles.Read();
        foreach (object row in Rows(TableSet.Load(sources.Json), table))
        {
            if (table.KeyOf(row) != rowKey) continue;
            Console.WriteLine($"{table.Key} {rowKey}  ({sources.PlaceOf(tableKey, rowKey)})");
            foreach (var field in table.Row.GetFields().Where(field => !field.IsStatic))
                Console.WriteLine($"  {field.Name,-20} {Text(field.GetValue(row))}");
            return 0;
        }
        Console.WriteLine($"The table {tableKey} has no row {rowKey}.");
        return 1;
    }

    /// <summary>Calls the generic method TableSet.Rows for the table's row class, which is only known at run time.</summary>
    private static System.Collections.IEnumerable Rows(TableSet tables, TableDef table) =>
        (System.Collections.IEnumerable)typeof(TableSet).GetMethod(nameof(TableSet.Rows))!.MakeGenericMethod(table.Row).Invoke(tables, [])!;

    private static string Text(object? value) => value switch
    {
        null => "-",
        // Further lines stand below the first, which begins after the field's name.
        string text => text.Replace("\n", "\n" + new string(' ', 23)),
        rewardItem reward => $"{reward.type}:{reward.id}:{reward.count}",
        System.Collections.IEnumerable list => "[" + string.Join(", ", list.Cast<object?>().Select(Text)) + "]",
        _ => value.ToString()!,
    };

    private static int Columns(string tableKey)
    {
        if (FindTable(tableKey) is not { } table) return 2;
        foreach (var column in table.Columns)
        {
            string kind = column.Kind switch { ColumnKind.Whole => "whole", ColumnKind.Number => "number", _ => "text" };
            Console.WriteLine($"  {column.Name,-20} {kind,-8}{DescribeValues(column)}");
        }
        return 0;
    }

    /// <summary>Which values the column may have, as the attributes of its field say.</summary>
    private static string DescribeValues(TableColumn column)
    {
        var descriptions = column.Member.GetCustomAttributes(inherit: false).Select(attribute => attribute switch
        {
            RefersToAttribute { Separators.Length: > 0 } reference => $"rows of {reference.Table} between \"{reference.Separators}\"",
            RefersToAttribute reference => $"rows of {reference.Table}",
            AssetAttribute asset => $"{asset.Kind} {asset.Form}",
            CellAttribute cell => cell.Pattern,
            RangeAttribute range => double.IsPositiveInfinity(range.Max) ? $"from {range.Min}" : $"{range.Min} to {range.Max}",
            WordsAttribute words => string.Join(' ', Enum.GetNames(words.Enumeration)),
            _ => null,
        });
        return string.Join(", ", descriptions.OfType<string>());
    }

    /// <summary>Prints the names of all tables if there is none with this key.</summary>
    private static TableDef? FindTable(string key)
    {
        var table = TableDef.All.FirstOrDefault(table => table.Key == key);
        if (table is null)
            Console.WriteLine($"There is no table \"{key}\". There are: {string.Join(", ", TableDef.All.Select(known => known.Key).Order())}");
        return table;
    }
}
