using System.Collections;
using System.Text.Json.Serialization.Metadata;

namespace Toybox.Server;

/// <summary>
/// Records of one kind by key: heroes, gear, runes. Each is stored separately. Records from <see cref="Find"/> and <see cref="Get"/> may be
/// changed; records from a loop are for reading only.
/// </summary>
public sealed class RecordCollection<T> : IEnumerable<T> where T : class
{
    private readonly Dictionary<string, Record> records = [];
    private readonly JsonTypeInfo type = Json.Options.GetTypeInfo(typeof(T));
    private readonly AccountData data;
    private readonly string prefix;

    internal RecordCollection(AccountData data, string prefix) => (this.data, this.prefix) = (data, prefix);

    internal IEnumerable<Record> Records => records.Values;

    public int Count => records.Values.Count(record => !record.Removed);

    public bool Has(string? key) => key != null && records.TryGetValue(key, out var record) && !record.Removed;

    public T? Find(string? key)
    {
        if (key == null || !records.TryGetValue(key, out var record) || record.Removed) return null;
        data.Touch(record);
        return (T)record.Value!;
    }

    /// <summary>Refuses the call when there is no such record.</summary>
    public T Get(string? key, string refusal) => Find(key) ?? throw new Refusal(refusal);

    /// <summary>For reading only.</summary>
    public T? ReadOnly(string? key) => Has(key) ? (T)records[key!].Value! : null;

    public void Add(string key, T value)
    {
        var record = GetOrAddRecord(key);
        record.Value = value;
        record.Removed = false;
        data.Touch(record);
    }

    public void Remove(string key)
    {
        if (!records.TryGetValue(key, out var record) || record.Removed) return;
        record.Removed = true;
        data.Touch(record);
    }

    public IEnumerator<T> GetEnumerator()
    {
        foreach (var record in records.Values)
            if (!record.Removed) yield return (T)record.Value!;
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    internal Record GetOrAddRecord(string key)
    {
        if (!records.TryGetValue(key, out var record))
            records[key] = record = new(prefix + key, type) { Forget = () => records.Remove(key) };
        return record;
    }
}
