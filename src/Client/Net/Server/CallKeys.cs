namespace Toybox.Client;

/// <summary>
/// Gives each change that the player requests an idempotency key. A call without a reply may have been
/// executed. So when the same call is made again, it reuses the key, and the server returns the stored reply.
/// </summary>
internal sealed class CallKeys
{
    private const int MaxUnanswered = 256;

    // Random, because the server may still have replies for keys of an earlier run.
    private readonly string run = Convert.ToHexStringLower(System.Security.Cryptography.RandomNumberGenerator.GetBytes(8));
    private readonly List<KeyedCall> unanswered = [];
    private long count;

    /// <param name="fight">The fight that the call reports. A report with the same content about another fight isn't a repetition.</param>
    public KeyedCall Begin(string id, string payload, object? fight)
    {
        int index = unanswered.FindIndex(call => call.Id == id && call.Payload == payload && call.Fight == fight);
        if (index < 0) return new(id, payload, fight, ++count, $"{run}-{count}");
        var repeated = unanswered[index];
        unanswered.RemoveAt(index);
        return repeated;
    }

    public void Unanswered(KeyedCall call)
    {
        call.LostAfter = count;
        if (unanswered.Count == MaxUnanswered) unanswered.RemoveAt(0);
        unanswered.Add(call);
    }

    public void Answered(KeyedCall call, bool hasChanged)
    {
        // After another change, the same call is a new request and not a repetition, for example "wear, take off, wear".
        if (hasChanged) unanswered.RemoveAll(lost => lost.Fight == null && lost.LostAfter < call.Number);
    }
}

internal sealed record KeyedCall(string Id, string Payload, object? Fight, long Number, string Key)
{
    /// <summary>The number of the newest call at the moment when this one failed.</summary>
    public long LostAfter { get; set; }
}
