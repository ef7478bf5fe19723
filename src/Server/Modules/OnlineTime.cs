namespace Toybox.Server;

/// <summary>Counts the minutes for which a player is connected, for the online rewards.</summary>
public sealed class OnlineTime : Module
{
    private const long MinuteMs = 60_000;

    /// <summary>For each player who is online, by user id: the time up to which his minutes are counted, in milliseconds since 1970.</summary>
    private Dictionary<string, long> countedUntil = [];

    public override void Tick()
    {
        long now = World.Clock.Now, dayBegan = World.Clock.StartOfDay(World.Clock.Today);
        // Players who have gone offline aren't copied to the new dictionary.
        Dictionary<string, long> newCountedUntil = [];
        foreach (var account in World.Accounts.Cached)
        {
            if (account.Connection is not { } connection) continue;
            string uid = account.Uid;
            long since = countedUntil.GetValueOrDefault(uid, connection.Since);
            // Yesterday's minutes don't count for today's rewards. After the clock was set back, the time may lie ahead.
            since = Math.Min(now, Math.Max(since, dayBegan));
            long minutes = (now - since) / MinuteMs;
            newCountedUntil[uid] = since + minutes * MinuteMs;
            if (minutes > 0) _ = World.Change(uid, player => player.CountForTasks(E_TASK_TARGET.OnlineMinutes, minutes));
        }
        countedUntil = newCountedUntil;
    }
}
