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

    /// <summary>The records are stored under this text and their key, for example "hero/" and the hero's uid.</summary>
    private readonly string prefix;

    internal RecordCollection(AccountData data, string prefix) => (this.data, this.prefix) = (data, prefix);

    internal IEnumerable<Record> Records => records.Values;

    public int Count => records.Values.Count(record => !record.Removed);

    public bool Has(string? key) => key != null && records.TryGetValue(key, out var record) && !record.Removed;

    /// <summary>The record, to change; null when there is none.</summary>
    public T? Find(string? key)
    {
        if (key == null || !records.TryGetValue(key, out var record) || record.Removed) return null;
        data.Touch(record);
        return (T)record.Value!;
    }

    /// <summary>The record, to change. Refuses the call when there is none.</summary>
    public T Get(string? key, string refusal) => Find(key) ?? throw new Refusal(refusal);

    /// <summary>The record for reading only; null when there is none.</summary>
    public T? ReadOnly(string? key) => Has(key) ? (T)records[key!].Value! : null;

    public void Add(string key, T value)
    {
        var record = GetOrAddRecord(key);
        record.Value = value;
        record.Removed = false;
        data.Touch(record);
    }

    /// <summary>Marks the record as removed. It is forgotten when the call has succeeded, and is back if the call is refused.</summary>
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

    /// <summary>The record behind a value. A new one has no value yet.</summary>
    internal Record GetOrAddRecord(string key)
    {
        if (!records.TryGetValue(key, out var record))
            records[key] = record = new(prefix + key, type) { Forget = () => records.Remove(key) };
        return record;
    }
}
