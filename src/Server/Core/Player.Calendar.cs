namespace Toybox.Server;

public sealed partial class Player
{
    /// <summary>The player's current day. It follows the server's clock, but doesn't go back when the clock is set back by a day or two.</summary>
    public int Today => ReadOnly<Days>().day;

    public int ThisWeek => ServerClock.WeekOf(Today);

    /// <summary>When the player's day and week end, in milliseconds.</summary>
    public long DayEnd => World.Clock.Begin(Today + 1);

    public long WeekEnd => World.Clock.BeginOfWeek(ThisWeek + 1);

    /// <summary>
    /// Whether something was already done today. <paramref name="lastDay"/> is the value of <see cref="Today"/> when it was last done.
    /// </summary>
    public bool IsToday(int lastDay) => lastDay == Today;
}
