namespace Toybox.Server;

/// <summary>Tells clients the server's time and calendar.</summary>
public sealed class Common : Module
{
    /// <summary>The time, and the player's current day and week. With a new day, he can make his daily claims again.</summary>
    [Call("common.servertime")]
    private HttpCalendar Calendar(Player player) => new()
    {
        timestamp = World.Clock.Now, day = player.Today, week = player.ThisWeek,
        dayStart = World.Clock.StartOfDay(player.Today), dayEnd = player.DayEnd, weekEnd = player.WeekEnd, version = World.Settings.Version,
    };

    [Call("common.ServerOpenTime")]
    private OpeningTime Opened(Player player) => new(World.Opened);

    private sealed record OpeningTime(long timestamp);
}
