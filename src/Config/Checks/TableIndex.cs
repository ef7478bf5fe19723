using System.Text.Json;

namespace Toybox.Config;

/// <summary>The text of all cells of all tables, and the rows and assets that cells can refer to.</summary>
internal sealed class TableIndex(IAssetKeys assets)
{
    /// <summary>The table that the id of a reward refers to, by the reward's type.</summary>
    private static readonly string[] RewardTables = ["", "item", "RoleProperties", "equip", "rewardbox", "propertiesInfo", "runeInfo"];
    private static readonly string[] AssetKinds = ["scene", "model", "reveal", "template", "effect", "sound", "image", "state", "label"];

    private readonly Dictionary<string, List<JsonElement>> rowsByTable = [];
    private readonly Dictionary<string, HashSet<string>> valuesByTarget = [];

    public void Add(TableDef table, JsonElement list) => rowsByTable[table.Key] = [.. list.EnumerateArray()];

    public IReadOnlyList<JsonElement> Rows(string table) => rowsByTable.GetValueOrDefault(table, []);

    public static string Text(JsonElement row, string column) => row.TryGetProperty(column, out var cell) ? cell.ToString() : "";

    /// <summary>Returns why a cell names nothing that exists; null when it does.</summary>
    /// <param name="target">A kind of asset, a table, or a column as "table.column". With a "?" at the end, the cell may be empty or 0.</param>
    public string? FindMistake(string target, string cell)
    {
        bool mayBeNone = target.EndsWith('?');
        if (mayBeNone) target = target[..^1];
        if (mayBeNone && cell is "" or "0") return null;
        if (AssetKinds.Contains(target)) return FindAssetMistake(target, cell);
        // An empty table is reported once, and not again by every cell that refers to it.
        var known = Values(target);
        if (known.Count == 0 || known.Contains(cell)) return null;
        // For example "names 7, which no row of shopGroup has as groupId".
        return target.Contains('.')
            ? $"names {cell}, which no row of {target.Replace(".", " has as ")}"
            : $"names {cell}, which is not a row of {target}";
    }

    public string? FindAssetMistake(string kind, string key) =>
        assets.Has(kind, key) ? null : $"names the {kind} \"{key}\", which is not in the list of asset keys";

    /// <summary>The keys of a table, or with "table.column" the values of a column.</summary>
    private HashSet<string> Values(string target)
    {
        if (valuesByTarget.TryGetValue(target, out var known)) return known;
        string[] parts = target.Split('.');
        string column = parts.Length > 1 ? parts[1] : TableDef.All.First(table => table.Key == parts[0]).KeyColumn.Name;
        return valuesByTarget[target] = [.. Rows(parts[0]).Select(row => Text(row, column))];
    }

    /// <summary>Returns what is wrong with a reward, written as type:id:count; null when it is correct.</summary>
    public string? FindRewardMistake(string cell)
    {
        string[] parts = cell.Split(':');
        if (parts.Length != 3 || !int.TryParse(parts[0], out int type) || !long.TryParse(parts[2], out long count))
            return $"has \"{cell}\" where a reward type:id:count belongs";
        if (type < 1 || type >= RewardTables.Length)
            return $"has a reward of type {type}; there are 1 item, 2 hero, 3 equipment, 4 box, 5 rune property, 6 rune";
        if (count < 1) return $"has the reward \"{cell}\" without a count";
        return FindMistake(RewardTables[type], parts[1]);
    }
}
