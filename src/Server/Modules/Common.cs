namespace Toybox.Server;

/// <summary>The clock of the server.</summary>
public sealed class Common : Module
{
    /// <summary>The day number changes when the daily claims reset.</summary>
    [Call("common.servertime")]
    private HttpCalendar Time(Player player) => new()
    {
        timestamp = World.Clock.Now, day = player.Today, week = player.ThisWeek,
        dayStart = World.Clock.Begin(player.Today), dayEnd = player.DayEnd, weekEnd = player.WeekEnd, version = World.Settings.Version,
    };

    [Call("common.ServerOpenTime")]
    private Moment Opened(Player player) => new(World.Opened);

    private sealed record Moment(long timestamp);
}
