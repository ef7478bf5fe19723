namespace Toybox.Server;

/// <summary>The clock of the server.</summary>
public sealed class Common : Module
{
    private const long DoubtMs = 2 * TimeSpan.MillisecondsPerDay;

    private Opening opening = null!;

    /// <summary>Before those who go by the world's age.</summary>
    public override int Order => -10;

    public override async Task Started()
    {
        opening = World.Load<Opening>("opened") ?? new(0);
        await Advance();
    }

    /// <summary>
    /// A world that was opened under a clock far ahead counts from when that was first seen. For two days it may still turn out
    /// that the present clock is the wrong one.
    /// </summary>
    public override async Task Advance()
    {
        long now = World.Clock.Now;
        var known = opening;
        if (known.timestamp == 0) opening = new(now);
        else if (World.Clock.Mended(known.timestamp) == known.timestamp) opening = new(known.timestamp);
        else if (known.seenAhead == 0 || known.seenAhead > now) opening = known with { seenAhead = now };
        else if (now - known.seenAhead > DoubtMs) opening = new(known.seenAhead);
        World.Opened = opening.seenAhead > 0 ? opening.seenAhead : opening.timestamp;
        if (opening != known) await World.Save("opened", opening);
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

    private sealed record Moment(long timestamp);

    /// <param name="seenAhead">When it was first seen that the opening lies far ahead; 0 while it doesn't.</param>
    private sealed record Opening(long timestamp, long seenAhead = 0);
}
