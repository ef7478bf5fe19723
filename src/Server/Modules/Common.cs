namespace Toybox.Server;

/// <summary>The clock of the server.</summary>
public sealed class Common : Module
{
    /// <summary>Before those who go by the world's age.</summary>
    public override int Order => -10;

    public override async Task Started()
    {
        var opening = World.Load<Moment>("opened");
        if (opening == null) await World.Save("opened", opening = new(World.Clock.Now));
        World.Opened = opening.timestamp;
    }

    /// <summary>The day changes when the claims of a day begin anew.</summary>
    [Call("common.servertime")]
    private HttpCalendar Time(Player player) => new()
    {
        timestamp = World.Clock.Now, day = player.Today, week = player.ThisWeek,
        dayStart = World.Clock.Begin(player.Today), dayEnd = player.DayEnd, weekEnd = player.WeekEnd,
    };

    [Call("common.ServerOpenTime")]
    private Moment Opened(Player player) => new(World.Opened);
}

public sealed record Moment(long timestamp);
