namespace Toybox.Server;

public sealed partial class Player
{
    /// <summary>His day. It is the clock's, but stays where it was while a clock that was set back a little catches up.</summary>
    public int Today => Look<Days>().day;

    public int ThisWeek => ServerClock.WeekOf(Today);

    /// <summary>When his day and his week end, in milliseconds.</summary>
    public long DayEnd => World.Clock.Begin(Today + 1);

    public long WeekEnd => World.Clock.BeginOfWeek(ThisWeek + 1);

    /// <summary>Whether something that was last done on that day, a value of <see cref="Today"/>, was done today.</summary>
    public bool DidToday(int lastDay) => lastDay == Today;
}
