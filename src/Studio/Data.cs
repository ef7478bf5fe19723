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
        ["economy", "--seed", var word] when int.TryParse(word, out int seed) => EconomyPage.Run(seed),
        ["economy", "--force", var word] when int.TryParse(word, out int force) && force is >= 20 and <= 995 && force % 5 == 0 => EconomyPage.Run(force: force),
        _ => Usage(),
    };

    private static int Usage()
    {
        Console.WriteLine("./dev data [--all]           check all tables; --all names every row of a range\n./dev data show map 12       a row as the game reads it\n./dev data columns map       the columns of a table\n./dev data economy [--seed N] how fast players get on, and what they earn: the page economy.md; fails when a goal is missed\n./dev data economy --force 20 the same with enemies at a fifth of their strength, up to 995, in steps of five: what the goals say then");
        return 2;
    }

    private static int Check(bool everyRow)
    {
        var sources = TableFiles.Read();
        if (sources.Mistakes.Count > 0)
        {
            foreach (string mistake in sources.Mistakes) Console.WriteLine(mistake);
            return Sum(0, sources.Mistakes.Count);
        }
        var heroes = System.Text.Json.JsonDocument.Parse(sources.Json("RoleProperties")).RootElement.EnumerateArray()
            .Select(row => row.GetProperty("id").GetInt32());
        var keys = AssetKeys.Load([.. heroes]);
        var checker = new TableChecker(keys);
        checker.Run(sources.Json);
        // Rows created by one heading all have the same mistakes, so only one of them is reported.
        foreach (var same in checker.Mistakes.Select(mistake => (mistake, place: sources.PlaceOf(mistake.Table, mistake.Row)))
                     .GroupBy(found => everyRow || found.place is null ? (object)found : (found.place, found.mistake.Column)))
        {
            var (mistake, place) = same.First();
            Console.WriteLine($"{mistake}{(same.Count() > 1 ? $", and {same.Count() - 1} more rows" : "")}{(place is null ? "" : $"  ({place})")}");
        }
        var sounds = SoundCheck.Mistakes(keys.Of("sound"));
        foreach (var mistake in sounds) Console.WriteLine(mistake);
        return Sum(checker.RowCount, checker.Mistakes.Count + sounds.Count);
    }

    private static int Sum(int rows, int mistakes)
    {
        Console.WriteLine($"{TableDef.All.Count} tables, {rows} rows, {mistakes} mistakes");
        return mistakes == 0 ? 0 : 1;
    }

    private static int Show(string key, string row)
    {
        if (Find(key) is not { } table) return 2;
        var sources = TableFiles.Read();
        foreach (object found in Rows(TableSet.Load(sources.Json), table))
        {
            if (table.KeyOf(found) != row) continue;
            Console.WriteLine($"{table.Key} {row}  ({sources.PlaceOf(key, row)})");
            foreach (var field in table.Row.GetFields().Where(field => !field.IsStatic))
                Console.WriteLine($"  {field.Name,-20} {Text(field.GetValue(found))}");
            return 0;
        }
        Console.WriteLine($"The table {key} has no row {row}.");
        return 1;
    }

    private static System.Collections.IEnumerable Rows(TableSet tables, TableDef table) =>
        (System.Collections.IEnumerable)typeof(TableSet).GetMethod(nameof(TableSet.Rows))!.MakeGenericMethod(table.Row).Invoke(tables, [])!;

    private static string Text(object? value) => value switch
    {
        null => "-",
        string text => text.Replace("\n", "\n" + new string(' ', 23)),
        rewardItem reward => $"{reward.type}:{reward.id}:{reward.count}",
        System.Collections.IEnumerable list => "[" + string.Join(", ", list.Cast<object?>().Select(Text)) + "]",
        _ => value.ToString()!,
    };

    private static int Columns(string key)
    {
        if (Find(key) is not { } table) return 2;
        foreach (var column in table.Columns)
            Console.WriteLine($"  {column.Name,-20} {column.Kind switch { ColumnKind.Whole => "whole", ColumnKind.Number => "number", _ => "text" },-8}{Describe(column)}");
        return 0;
    }

    private static string Describe(TableColumn column) => string.Join(", ", column.Member.GetCustomAttributes(false).Select(mark => mark switch
    {
        RefersToAttribute reference => $"rows of {reference.Table}{(reference.Separators.Length > 0 ? $" between \"{reference.Separators}\"" : "")}",
        AssetAttribute asset => $"{asset.Kind} {asset.Form}",
        CellAttribute cell => cell.Pattern,
        RangeAttribute range => double.IsPositiveInfinity(range.Max) ? $"from {range.Min}" : $"{range.Min} to {range.Max}",
        WordsAttribute words => string.Join(' ', Enum.GetNames(words.Enumeration)),
        _ => null,
    }).OfType<string>());

    private static TableDef? Find(string key)
    {
        var table = TableDef.All.FirstOrDefault(table => table.Key == key);
        if (table is null)
            Console.WriteLine($"There is no table \"{key}\". There are: {string.Join(", ", TableDef.All.Select(known => known.Key).Order())}");
        return table;
    }
}
