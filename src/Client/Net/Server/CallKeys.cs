namespace Toybox.Client;

/// <summary>
/// Gives what the player does an idempotency key. A call that got no answer may have been carried out, so the same call made
/// again takes over its key, and the server answers it from its receipt.
/// </summary>
internal sealed class CallKeys
{
    private const int MaxUnanswered = 256;

    // Keys of an earlier run of the game may still have receipts.
    private readonly string run = Convert.ToHexStringLower(System.Security.Cryptography.RandomNumberGenerator.GetBytes(8));
    private readonly List<KeyedCall> unanswered = [];
    private long count;

    /// <param name="fight">The fight that the call reports. Another one that ends alike is no repetition.</param>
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
        // After another change, the same call is a new wish and not a repetition: "wear, take off, wear".
        if (hasChanged) unanswered.RemoveAll(lost => lost.Fight == null && lost.LostAfter < call.Number);
    }
}

internal sealed record KeyedCall(string Id, string Payload, object? Fight, long Number, string Key)
{
    /// <summary>The number of the newest call at the moment when this one was given up.</summary>
    public long LostAfter { get; set; }
}
