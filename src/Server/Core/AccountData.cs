using System.Buffers;
using System.Reflection;
using System.Text.Json;
using System.Text.Json.Serialization.Metadata;

namespace Toybox.Server;

/// <summary>The name under which a part of an account is stored. It must stay the same when the class is renamed.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class PartAttribute(string name) : Attribute
{
    public string Name => name;
}

/// <summary>
/// One stored value of an account, with the bytes that are on disk for it. It is a part, such as "profile", or belongs to a collection,
/// such as the hero "hero/100001-00001".
/// </summary>
internal sealed class Record(string name, JsonTypeInfo type)
{
    public string Name => name;

    /// <summary>The record's key in its collection; the whole name for a part.</summary>
    public string Key => name[(name.IndexOf('/') + 1)..];

    public JsonTypeInfo Type => type;

    public object? Value;

    /// <summary>Null while the record isn't on disk.</summary>
    public byte[]? StoredBytes;

    /// <summary>The running call has got the record to change it, or has added or removed it.</summary>
    public bool IsTouched;

    /// <summary>The record was removed. It stays in memory until that is stored, because the call may still be refused.</summary>
    public bool Removed;

    /// <summary>The two results below are up to date.</summary>
    public bool IsCompared;

    /// <summary>The value isn't the one on disk.</summary>
    public bool Differs;

    /// <summary>What must be written if the value differs; null when the record was removed.</summary>
    public byte[]? NewBytes;

    /// <summary>Removes the record from its collection in memory; null for parts.</summary>
    public Action? Forget;
}

/// <summary>
/// All stored data of one account. A call may change any part that it gets from here. After the call this class compares each of them with
/// its stored bytes, so every change is found and saved, and a refused call is undone.
/// </summary>
internal sealed class AccountData
{
    // Each thread uses its own again and again, because every call writes many records.
    [ThreadStatic] private static ArrayBufferWriter<byte>? buffer;
    [ThreadStatic] private static Utf8JsonWriter? writer;

    /// <summary>The stored records that nobody has needed yet, as JSON by name.</summary>
    private readonly Dictionary<string, byte[]> unread;

    private readonly Dictionary<Type, Record> parts = [];

    /// <summary>The records that the running call may have changed.</summary>
    private readonly List<Record> touched = [];

    private readonly List<IEnumerable<Record>> collections = [];

    /// <summary>The account's user id, for messages about damaged records.</summary>
    private readonly string uid;

    public AccountData(string uid, Dictionary<string, byte[]> rows) => (this.uid, unread) = (uid, rows);

    /// <summary>A part that may be changed.</summary>
    public T Part<T>() where T : class, new() => (T)Part(typeof(T));

    /// <inheritdoc cref="Part{T}"/>
    public object Part(Type type)
    {
        var record = RecordOf(type);
        Touch(record);
        return record.Value!;
    }

    /// <summary>A part for reading only; changes to it are not saved.</summary>
    public T ReadOnly<T>() where T : class, new() => (T)RecordOf(typeof(T)).Value!;

    private Record RecordOf(Type type)
    {
        if (parts.TryGetValue(type, out var record)) return record;
        string name = type.GetCustomAttribute<PartAttribute>()?.Name
            ?? throw new InvalidOperationException($"{type.Name} needs a [Part(\"name\")]: the name under which it is stored.");
        record = new(name, Json.Options.GetTypeInfo(type));
        if (unread.TryGetValue(name, out var bytes)) Restore(record, bytes);
        else
        {
            // A missing part is the same as a new one. The new one counts as stored, so that reading it isn't taken for a change.
            record.Value = Activator.CreateInstance(type);
            record.StoredBytes = Write(record).ToArray();
        }
        // Only after the part was read without an error: otherwise a damaged part would look like an empty one next time.
        unread.Remove(name);
        parts[type] = record;
        return record;
    }

    /// <summary>Reads all records whose name begins with the collection's.</summary>
    public RecordCollection<T> LoadCollection<T>(string name) where T : class
    {
        string prefix = name + "/";
        var collection = new RecordCollection<T>(this, prefix);
        foreach (var (key, bytes) in unread.Where(row => row.Key.StartsWith(prefix, StringComparison.Ordinal)).ToList())
        {
            unread.Remove(key);
            Restore(collection.GetOrAddRecord(key[prefix.Length..]), bytes);
        }
        collections.Add(collection.Records);
        return collection;
    }

    /// <summary>Notes that the running call may change the record.</summary>
    public void Touch(Record record)
    {
        // Also for a record that was touched before: it may have been compared since, and change again now.
        record.IsCompared = false;
        if (record.IsTouched) return;
        record.IsTouched = true;
        touched.Add(record);
    }

    /// <summary>The records that differ from what is on disk.</summary>
    public IEnumerable<Record> Changed()
    {
        // Not foreach, because the caller may touch more records while he goes through these.
        for (int i = 0; i < touched.Count; i++)
        {
            Compare(touched[i]);
            if (touched[i].Differs) yield return touched[i];
        }
    }

    /// <summary>Ends a call that succeeded, and collects what must be written.</summary>
    public void Accept(Changes changes)
    {
        foreach (var record in Changed())
        {
            changes.Put(record.Name, record.NewBytes);
            record.StoredBytes = record.NewBytes;
        }
        EndCall();
    }

    /// <summary>Ends a call that was refused, and restores everything as it is on disk.</summary>
    public void Undo()
    {
        foreach (var record in Changed())
        {
            if (record.StoredBytes != null) Restore(record, record.StoredBytes);
            // The call has added this record.
            else record.Removed = true;
        }
        EndCall();
    }

    /// <summary>The name of a record that was changed although the call got it for reading only; null when there is none.</summary>
    public string? FindUntrackedChange()
    {
        foreach (var record in parts.Values.Concat(collections.SelectMany(collection => collection)))
        {
            // Notices that the client has seen are removed without storing that each time, so they may differ from the disk.
            if (record.Value is Notices) continue;
            record.IsCompared = false;
            Compare(record);
            if (record.Differs) return record.Name;
        }
        return null;
    }

    private void EndCall()
    {
        foreach (var record in touched)
        {
            record.IsTouched = false;
            bool isGone = record.Removed && record.StoredBytes == null;
            if (isGone) record.Forget?.Invoke();
        }
        touched.Clear();
    }

    private void Restore(Record record, byte[] bytes)
    {
        record.StoredBytes = bytes;
        record.Removed = false;
        string name = $"{record.Name} of account {uid}";
        record.Value = StoredJson.Read(bytes, record.Type, name) ?? throw new DamagedRecordException(name);
    }

    /// <summary>Finds out whether the record differs from what is on disk, unless that is known.</summary>
    private static void Compare(Record record)
    {
        if (record.IsCompared) return;
        record.IsCompared = true;
        record.NewBytes = null;
        if (record.Removed)
        {
            record.Differs = record.StoredBytes != null;
            return;
        }
        var now = Write(record);
        record.Differs = record.StoredBytes == null || !now.SequenceEqual(record.StoredBytes);
        if (record.Differs) record.NewBytes = now.ToArray();
    }

    /// <summary>The value as JSON, in the shared buffer: the next call overwrites it.</summary>
    private static ReadOnlySpan<byte> Write(Record record)
    {
        buffer ??= new(4096);
        buffer.ResetWrittenCount();
        writer ??= new(buffer, new() { Encoder = Json.Options.Encoder, SkipValidation = true });
        writer.Reset();
        JsonSerializer.Serialize(writer, record.Value, record.Type);
        writer.Flush();
        return buffer.WrittenSpan;
    }
}
