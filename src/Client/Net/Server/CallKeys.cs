namespace Toybox.Client;

/// <summary>
/// Gives every call an idempotency key. A call that got no answer may have been carried out, so the same call made again
/// takes over its key, and the server answers it from its receipt.
/// </summary>
internal sealed class CallKeys
{
    /// <summary>Seconds in touch with the server after which the player has seen what became of a call.</summary>
    private const double RepeatWindow = 5 * 60;

    private const int MaxUnanswered = 256;

    // Keys of an earlier run of the game may still have receipts.
    private readonly string run = Convert.ToHexStringLower(System.Security.Cryptography.RandomNumberGenerator.GetBytes(8));
    private readonly List<KeyedCall> unanswered = [];
    private long count;

    public KeyedCall Begin(string id, string payload)
    {
        unanswered.RemoveAll(call => GameClock.Current.RealTime >= call.ExpiresAt);
        int index = unanswered.FindIndex(call => call.Id == id && call.Payload == payload);
        if (index < 0) return new(id, payload, ++count, $"{run}-{count}");
        var repeated = unanswered[index];
        unanswered.RemoveAt(index);
        return repeated;
    }

    public void Unanswered(KeyedCall call)
    {
        call.LostAfter = count;
        call.ExpiresAt = null;
        if (unanswered.Count == MaxUnanswered) unanswered.RemoveAt(0);
        unanswered.Add(call);
    }

    public void Answered(KeyedCall call, bool hasChanged)
    {
        // After another change, the same call is a new wish and not a repetition: "wear, take off, wear".
        if (hasChanged) unanswered.RemoveAll(lost => lost.LostAfter < call.Number);
        foreach (var lost in unanswered) lost.ExpiresAt ??= GameClock.Current.RealTime + RepeatWindow;
    }
}

internal sealed record KeyedCall(string Id, string Payload, long Number, string Key)
{
    /// <summary>The number of the newest call at the moment when this one was given up.</summary>
    public long LostAfter { get; set; }

    public double? ExpiresAt { get; set; }
}
