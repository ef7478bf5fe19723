using System.Globalization;

namespace Toybox.Server;

/// <summary>The stored answer to a call that changed an account, found by the key that the client sent with the call.</summary>
internal sealed class StoredReply
{
    /// <summary>Counts the stored replies of the account.</summary>
    public long number;

    /// <summary>The key and the id of the call.</summary>
    public string key = "", call = "";

    /// <summary>The reply's data as JSON text.</summary>
    public string? data;

    /// <summary>
    /// The number of the newest notice (a message about changed state) when the call was answered. If the client has seen later ones, the data
    /// is out of date.
    /// </summary>
    public long at;
}

/// <summary>
/// The replies to the last calls that have changed an account. Each is stored with the changes of its call, so a repeated call counts once.
/// </summary>
internal sealed class StoredReplies(AccountData data)
{
    public const int LongestKey = 64;

    /// <summary>
    /// How many replies are kept. A client doesn't repeat a call after a later one has changed something. So this many are only needed
    /// when calls overlap.
    /// </summary>
    private const int Slots = 16;

    private readonly RecordCollection<StoredReply> slots = data.LoadCollection<StoredReply>("receipt");

    public StoredReply? Find(string key, string call) => slots.FirstOrDefault(reply => reply.key == key && reply.call == call);

    public void Add(StoredReply reply, Changes changes)
    {
        reply.number = slots.Select(kept => kept.number).DefaultIfEmpty().Max() + 1;
        // The new reply takes the place of the oldest.
        slots.Add((reply.number % Slots).ToString(CultureInfo.InvariantCulture), reply);
        // The changes of the call itself are already in the list. This adds the reply to them.
        data.Accept(changes);
    }
}
