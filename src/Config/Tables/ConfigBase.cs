namespace Toybox.Config;

/// <summary>
/// Finds rows by id. For a missing id it returns a new empty row, so callers continue with zeros. If two rows have the same id, the last
/// one is used.
/// </summary>
public class ConfigBase<T> where T : ConfigData, new()
{
    public readonly List<T> cfgData;
    public readonly Dictionary<int, T> cfgDic;

    public ConfigBase(List<T> rows)
    {
        cfgData = rows;
        cfgDic = new(rows.Count);
        foreach (var row in rows) cfgDic[row.id] = row;
    }

    public T this[int key] => cfgDic.TryGetValue(key, out var row) ? row : new();
    public virtual T getItem(int id) => this[id];
    public virtual T getItem(string? id) => int.TryParse(id, System.Globalization.CultureInfo.InvariantCulture, out int key) ? getItem(key) : new();
}

/// <summary>
/// Finds rows by id and by group. For a missing id or group, the methods return null, but the indexer returns a new empty row.
/// </summary>
public class ConfigGroupBase<T> where T : ConfigGroupData, new()
{
    public readonly List<T> cfgData;
    public readonly Dictionary<int, T> cfgDic;
    public readonly Dictionary<int, List<T>> groupDic = [];

    public ConfigGroupBase(List<T> rows)
    {
        cfgData = rows;
        cfgDic = new(rows.Count);
        foreach (var row in rows)
        {
            cfgDic[row.id] = row;
            if (!groupDic.TryGetValue(row.groupId, out var group)) groupDic[row.groupId] = group = [];
            group.Add(row);
        }
    }

    public T this[int key] => cfgDic.TryGetValue(key, out var row) ? row : new();
    public virtual T? getItem(int id) => cfgDic.GetValueOrDefault(id);
    public virtual List<T>? getGroup(int groupId) => groupDic.GetValueOrDefault(groupId);
}
