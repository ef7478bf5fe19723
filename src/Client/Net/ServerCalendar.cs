namespace Toybox.Client;

public enum E_CalendarEvent
{
    /// <summary>A new day has begun, and the services have read its data.</summary>
    NEW_DAY,
}

/// <summary>The server's calendar: its current day and week, available after the login. Times are in milliseconds of server time.</summary>
public sealed class ServerCalendar
{
    /// <summary>What the server has sent last.</summary>
    private HttpCalendar calendar = new();

    public static ServerCalendar inst => GameContext.Current.Get<ServerCalendar>();

    public long Now => NetworkMgr.inst.serverTime;

    /// <summary>The number of the current day. Weeks begin on Monday.</summary>
    public int Today => calendar.day;

    public int ThisWeek => calendar.week;
    public long DayEnd => calendar.dayEnd;
    public long WeekEnd => calendar.weekEnd;

    /// <summary>For countdowns, rounded up; 0 when the time has been reached.</summary>
    public int SecondsUntil(long moment) => (int)Math.Clamp((moment - Now + 999) / 1000, 0, int.MaxValue);

    public bool IsToday(long moment) => moment >= calendar.dayStart && moment < calendar.dayEnd;

    /// <summary>Stores what the server has sent. Returns whether a new day has begun.</summary>
    internal bool Update(HttpCalendar newCalendar)
    {
        // The day is 0 before the first answer.
        bool isNewDay = calendar.day != 0 && calendar.day != newCalendar.day;
        calendar = newCalendar;
        return isNewDay;
    }
}
