namespace Toybox.Server;

/// <summary>The server's time and its days. Tests move it.</summary>
public sealed class ServerClock(ServerSettings settings)
{
    private long shift;

    public DateTimeOffset UtcNow => DateTimeOffset.UtcNow.AddTicks(Interlocked.Read(ref shift));

    /// <summary>Milliseconds since 1970, as calls tell times.</summary>
    public long Now => UtcNow.ToUnixTimeMilliseconds();

    /// <summary>Counts the days that begin at the hour of the settings.</summary>
    public int Today => DayOf(UtcNow);

    /// <summary>Counts the weeks; each begins with a Monday.</summary>
    public int ThisWeek => Today / 7;

    public long NextDay => Begin(Today + 1);
    public long NextWeek => Begin((ThisWeek + 1) * 7);

    public void Advance(TimeSpan time) => Interlocked.Add(ref shift, time.Ticks);

    public int DayOf(DateTimeOffset moment) =>
        DateOnly.FromDateTime(TimeZoneInfo.ConvertTime(moment, settings.Zone).DateTime - settings.DayBegins).DayNumber;

    private long Begin(int day)
    {
        var local = DateOnly.FromDayNumber(day).ToDateTime(TimeOnly.MinValue) + settings.DayBegins;
        return new DateTimeOffset(local, settings.Zone.GetUtcOffset(local)).ToUnixTimeMilliseconds();
    }
}
