namespace Toybox.Client;

/// <summary>
/// Gives each change that the player requests an idempotency key. A call without a reply may have been
/// executed. So when the same call is made again, it reuses the key, and the server returns the stored reply.
/// </summary>
internal sealed class CallKeys
{
    private const int MaxUnanswered = 256;

    /// <summary>The first part of all keys. It is random, because the server may still have replies for keys of an earlier run of the game.</summary>
    private readonly string prefix = Convert.ToHexStringLower(System.Security.Cryptography.RandomNumberGenerator.GetBytes(8));

    /// <summary>The calls without a reply, oldest first.</summary>
    private readonly List<KeyedCall> unanswered = [];

    /// <summary>The number of keys that were given so far.</summary>
    private long count;

    /// <summary>Returns the call with its key: the old one when it repeats a call without a reply, otherwise a new one.</summary>
    /// <param name="fight">The fight that the call reports. A report with the same content about another fight isn't a repetition.</param>
    public KeyedCall Begin(string id, string payload, object? fight)
    {
        int index = unanswered.FindIndex(call => call.Id == id && call.Payload == payload && call.Fight == fight);
        if (index < 0)
        {
            count++;
            return new(id, payload, fight, Number: count, Key: $"{prefix}-{count}");
        }
        var repeated = unanswered[index];
        unanswered.RemoveAt(index);
        return repeated;
    }

    /// <summary>Must be called when a call has got no reply.</summary>
    public void KeepUnanswered(KeyedCall call)
    {
        call.NewestCallWhenLost = count;
        if (unanswered.Count == MaxUnanswered) unanswered.RemoveAt(0);
        unanswered.Add(call);
    }

    /// <summary>Must be called when a call has got its reply.</summary>
    /// <param name="hasChanged">Whether the call has changed the account.</param>
    public void HandleAnswered(KeyedCall call, bool hasChanged)
    {
        // After another change, the same call is a new request and not a repetition. For example, after "wear"
        // without a reply and then "take off", the next "wear" must be executed. Reports of fights stay repetitions.
        if (hasChanged) unanswered.RemoveAll(lost => lost.Fight == null && lost.NewestCallWhenLost < call.Number);
    }
}

/// <param name="Id">The name of the call.</param>
/// <param name="Number">Counts the calls of this run.</param>
internal sealed record KeyedCall(string Id, string Payload, object? Fight, long Number, string Key)
{
    /// <summary>The number of the newest call at the moment when this one got no reply.</summary>
    public long NewestCallWhenLost { get; set; }
}
