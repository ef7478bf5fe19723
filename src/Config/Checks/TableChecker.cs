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
        foreach (var table in TableDef.All) CheckCells(table, index);
        // The rules use all tables, so they run only when every table could be read.
        if (TableDef.All.All(tables.Has)) mistakes.AddRange(new TableRules(new CfgMgr(tables), index).Run());
    }

    /// <summary>Checks all cells of a table against the attributes of their columns.</summary>
    private void CheckCells(TableDef table, TableIndex index)
    {
        object newRow = Activator.CreateInstance(table.Row)!;
        foreach (var column in table.Columns)
        {
            var checks = Checks(column, index);
            if (checks.Count == 0) continue;
            string defaultCell = column.Of(newRow);
            foreach (var row in index.Rows(table.Key))
            {
                string cell = row.TryGetProperty(column.Name, out var written) ? written.ToString() : defaultCell;
                if (checks.Select(check => check(cell)).FirstOrDefault(reason => reason is not null) is { } reason)
                    mistakes.Add(new(table.Key, TableIndex.Text(row, table.KeyColumn.Name), column.Name, cell, reason));
            }
        }
    }

    /// <summary>The checks that a column's attributes ask for. Each returns what is wrong with a cell; null when it is correct.</summary>
    private static List<Func<string, string?>> Checks(TableColumn column, TableIndex index)
    {
        List<Func<string, string?>> checks = [];
        if (column.Member.GetCustomAttribute<RangeAttribute>() is { } range)
            checks.Add(cell => cell.Length == 0 || IsInRange(cell, range) ? null : $"is not between {range.Min} and {range.Max}");
        if (column.Member.GetCustomAttribute<RefersToAttribute>() is { } reference)
        {
            // No cell contains '\0', so without separators the whole cell is one id. An empty list would split it at spaces.
            char[] separators = reference.Separators.Length > 0 ? reference.Separators.ToCharArray() : ['\0'];
            checks.Add(Optional(reference.Required, cell =>
                cell.Split(separators).Select(id => index.FindMistake(reference.Table + "?", id)).FirstOrDefault(reason => reason is not null)));
        }
        if (column.Member.GetCustomAttribute<CellAttribute>() is { } cells)
        {
            var pattern = new CellPattern(cells.Pattern);
            checks.Add(Optional(cells.Required, cell => pattern.FindMistake(cell, index)));
        }
        foreach (var asset in column.Member.GetCustomAttributes<AssetAttribute>())
            checks.Add(Optional(asset.Required, cell => index.FindAssetMistake(asset.Kind, asset.Form.Replace("*", cell))));
        return checks;
    }

    private static bool IsInRange(string cell, RangeAttribute range)
    {
        double number = double.Parse(cell, System.Globalization.CultureInfo.InvariantCulture);
        return number >= range.Min && number <= range.Max;
    }

    /// <summary>Checks only cells that have a value. An empty one is a mistake if the column is required.</summary>
    private static Func<string, string?> Optional(bool isRequired, Func<string, string?> check)
    {
        string? reasonIfEmpty = isRequired ? "is empty" : null;
        return cell => UsefulStuff.isNotNullCfgValue(cell) ? check(cell) : reasonIfEmpty;
    }
}
