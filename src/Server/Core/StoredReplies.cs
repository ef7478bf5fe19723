using System.Globalization;

namespace Toybox.Server;

/// <summary>The stored answer to a call that changed an account, found by the key that the client sent with the call.</summary>
internal sealed class StoredReply
{
    public long number;
    public string key = "", call = "";

    /// <summary>The reply's data as JSON text.</summary>
    public string? data;

    /// <summary>The last notice at that time, by which the client knows whether the data are out of date.</summary>
    public long at;
}

/// <summary>The last stored replies of an account. Each is stored with the changes of its call, so a repeated call counts once.</summary>
internal sealed class StoredReplies(AccountData data)
{
    public const int LongestKey = 64;

    /// <summary>A client only repeats a call if it has changed nothing since, so this covers the calls that overlap.</summary>
    private const int Slots = 16;

    private readonly RecordCollection<StoredReply> slots = data.LoadCollection<StoredReply>("receipt");

    public StoredReply? Find(string key, string call) => slots.FirstOrDefault(reply => reply.key == key && reply.call == call);

    public void Add(StoredReply reply, Changes changes)
    {
        reply.number = slots.Select(kept => kept.number).DefaultIfEmpty().Max() + 1;
        slots.Add((reply.number % Slots).ToString(CultureInfo.InvariantCulture), reply);
        data.Accept(changes);
    }
}
