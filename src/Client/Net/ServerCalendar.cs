namespace Toybox.Client;

public enum E_CalendarEvent
{
    /// <summary>A new day has begun, and the services have read what it brings.</summary>
    NEW_DAY,
}

/// <summary>The server's day and week, known from the login on. Moments are milliseconds on the server's clock.</summary>
public sealed class ServerCalendar
{
    private HttpCalendar known = new();

    public static ServerCalendar inst => GameContext.Current.Get<ServerCalendar>();

    public long Now => NetworkMgr.inst.serverTime;

    /// <summary>Counts the days; a week begins with a Monday.</summary>
    public int Today => known.day;

    public int ThisWeek => known.week;
    public long DayEnd => known.dayEnd;
    public long WeekEnd => known.weekEnd;

    /// <summary>For countdowns; 0 once the moment has come.</summary>
    public int SecondsUntil(long moment) => (int)Math.Clamp((moment - Now + 999) / 1000, 0, int.MaxValue);

    public bool IsToday(long moment) => moment >= known.dayStart && moment < known.dayEnd;

    /// <summary>Takes what the server has told, and says whether that is another day than before.</summary>
    internal bool Turn(HttpCalendar told)
    {
        bool isNewDay = known.day != 0 && known.day != told.day;
        known = told;
        return isNewDay;
    }
}
