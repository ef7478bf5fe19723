using System.Reflection;
using System.Text.Json;

namespace Toybox.Config;

/// <summary>Checks all tables: that the game can read them, that every cell names what exists, and the rules of the game.</summary>
public sealed class TableChecker(IAssetKeys assets)
{
    private readonly List<TableMistake> mistakes = [];

    public IReadOnlyList<TableMistake> Mistakes => mistakes;
    public int RowCount { get; private set; }

    public void Run(Func<string, string> textOf)
    {
        var tables = new TableSet();
        var index = new TableIndex(assets);
        foreach (var table in TableDef.All)
            try
            {
                string text = textOf(table.Key);
                table.Read(tables, text);
                using var document = JsonDocument.Parse(text);
                index.Add(table, document.RootElement.Clone());
                RowCount += document.RootElement.GetArrayLength();
                if (document.RootElement.GetArrayLength() == 0) mistakes.Add(new(table.Key, "-", table.KeyColumn.Name, "", "has no rows"));
            }
            catch (TableException e)
            {
                mistakes.AddRange(e.Mistakes);
            }
        foreach (var table in TableDef.All) CheckMarks(table, index);
        // The rules use all tables, so they run only when every table could be read.
        if (TableDef.All.All(tables.Has)) mistakes.AddRange(new TableRules(new CfgMgr(tables), index).Run());
    }

    private void CheckMarks(TableDef table, TableIndex index)
    {
        object empty = Activator.CreateInstance(table.Row)!;
        foreach (var column in table.Columns)
        {
            var checks = Checks(column, index);
            if (checks.Count == 0) continue;
            string byDefault = column.Of(empty);
            foreach (var row in index.Rows(table.Key))
            {
                string cell = row.TryGetProperty(column.Name, out var written) ? written.ToString() : byDefault;
                if (checks.Select(check => check(cell)).FirstOrDefault(reason => reason is not null) is { } reason)
                    mistakes.Add(new(table.Key, TableIndex.Text(row, table.KeyColumn.Name), column.Name, cell, reason));
            }
        }
    }

    private static List<Func<string, string?>> Checks(TableColumn column, TableIndex index)
    {
        List<Func<string, string?>> checks = [];
        if (column.Member.GetCustomAttribute<RangeAttribute>() is { } range)
            checks.Add(cell => cell.Length == 0
                || double.Parse(cell, System.Globalization.CultureInfo.InvariantCulture) is var number && number >= range.Min && number <= range.Max
                ? null : $"is not between {range.Min} and {range.Max}");
        if (column.Member.GetCustomAttribute<RefersToAttribute>() is { } reference)
            checks.Add(Optional(reference.Required,
                cell => cell.Split(reference.Separators.ToCharArray() is { Length: > 0 } separators ? separators : ['\0'])
                .Select(id => index.FindMistake(reference.Table + "?", id)).FirstOrDefault(reason => reason is not null)));
        if (column.Member.GetCustomAttribute<CellAttribute>() is { } cells && new CellPattern(cells.Pattern) is var pattern)
            checks.Add(Optional(cells.Required, cell => pattern.FindMistake(cell, index)));
        foreach (var asset in column.Member.GetCustomAttributes<AssetAttribute>())
            checks.Add(Optional(asset.Required, cell => index.FindAssetMistake(asset.Kind, asset.Form.Replace("*", cell))));
        return checks;
    }

    private static Func<string, string?> Optional(bool required, Func<string, string?> check) =>
        cell => UsefulStuff.isNotNullCfgValue(cell) ? check(cell) : required ? "is empty" : null;
}
