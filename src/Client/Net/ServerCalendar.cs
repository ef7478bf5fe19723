namespace Toybox.Client;

public enum E_CalendarEvent
{
    /// <summary>A new day has begun, and the services have read its data.</summary>
    NEW_DAY,
}

/// <summary>The server's calendar: its current day and week, available after the login. Times are in milliseconds of server time.</summary>
public sealed class ServerCalendar
{
    private HttpCalendar known = new();

    public static ServerCalendar inst => GameContext.Current.Get<ServerCalendar>();

    public long Now => NetworkMgr.inst.serverTime;

    /// <summary>The number of the current day. Weeks begin on Monday.</summary>
    public int Today => known.day;

    public int ThisWeek => known.week;
    public long DayEnd => known.dayEnd;
    public long WeekEnd => known.weekEnd;

    /// <summary>For countdowns; 0 when the time has been reached.</summary>
    public int SecondsUntil(long moment) => (int)Math.Clamp((moment - Now + 999) / 1000, 0, int.MaxValue);

    public bool IsToday(long moment) => moment >= known.dayStart && moment < known.dayEnd;

    /// <summary>Stores the server's calendar. Returns whether a new day has begun.</summary>
    internal bool Turn(HttpCalendar told)
    {
        bool isNewDay = known.day != 0 && known.day != told.day;
        known = told;
        return isNewDay;
    }
}
