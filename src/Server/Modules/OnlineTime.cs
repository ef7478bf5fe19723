namespace Toybox.Server;

/// <summary>Counts the minutes for which a player is connected, for the online rewards.</summary>
public sealed class OnlineTime : Module
{
    private const long Minute = 60_000;

    /// <summary>Up to when the time of those who are online has been counted, by user id. Only the tick touches it.</summary>
    private Dictionary<string, long> counted = [];

    public override void Tick()
    {
        long now = World.Clock.Now, dayBegan = World.Clock.Begin(World.Clock.Today);
        Dictionary<string, long> online = [];
        foreach (var account in World.Accounts.Cached)
        {
            if (account.Connection is not { } connection) continue;
            string uid = account.Uid;
            long since = Math.Min(now, Math.Max(counted.GetValueOrDefault(uid, connection.Since), dayBegan));
            long minutes = (now - since) / Minute;
            online[uid] = since + minutes * Minute;
            if (minutes > 0) _ = World.Change(uid, player => player.CountForTasks(E_TASK_TARGET.OnlineMinutes, minutes));
        }
        counted = online;
    }
}
