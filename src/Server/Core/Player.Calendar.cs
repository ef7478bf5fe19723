namespace Toybox.Server;

// The player's current day and week.
public sealed partial class Player
{
    /// <summary>The player's current day. It follows the server's clock, but doesn't go back when the clock is set back by a day or two.</summary>
    public int Today => ReadOnly<Days>().day;

    public int ThisWeek => ServerClock.WeekOf(Today);

    /// <summary>When the player's day ends, in milliseconds since 1970.</summary>
    public long DayEnd => World.Clock.StartOfDay(Today + 1);

    /// <summary>When the player's week ends, in milliseconds since 1970.</summary>
    public long WeekEnd => World.Clock.StartOfWeek(ThisWeek + 1);

    /// <summary>
    /// Whether something was already done today. <paramref name="lastDay"/> is the value of <see cref="Today"/> when it was last done.
    /// </summary>
    public bool IsToday(int lastDay) => lastDay == Today;
}
