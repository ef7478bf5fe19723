namespace Toybox.Server;

/// <summary>The server's time and its days. Tests move it.</summary>
public sealed class ServerClock(ServerSettings settings)
{
    /// <summary>In days. A stored time that lies further ahead than this was written while the clock was wrong.</summary>
    internal const int MaxDaysBack = 2;

    // Stored times have different units, told apart by their size: a day number, or seconds or milliseconds since 1970.
    private const long LargestDay = 10_000_000, LargestSecond = 100_000_000_000;

    /// <summary>
    /// The earliest date that can be right. A computer that has lost its date starts long before the game was made. A simulation may start
    /// at any time.
    /// </summary>
    private readonly long earliestDate = (settings.FixedTime ?? new(2026, 1, 1, 0, 0, 0, TimeSpan.Zero)).ToUnixTimeMilliseconds();

    private long shift = settings.ClockOffset.Ticks, earliest, lookedAt;
    private volatile int daysAdded;

    public DateTimeOffset UtcNow
    {
        get
        {
            var computer = SystemTime;
            // The clock has jumped ahead by more than a day since the last look: it was corrected, so no days are added. Otherwise sessions
            // and cooldowns would end for a second.
            bool isPutRight = computer.ToUnixTimeMilliseconds() - Interlocked.Read(ref lookedAt) > TimeSpan.MillisecondsPerDay;
            return isPutRight ? computer : computer.AddDays(daysAdded);
        }
    }

    /// <summary>Milliseconds since 1970, the unit that calls use for times.</summary>
    public long Now => UtcNow.ToUnixTimeMilliseconds();

    /// <summary>The number of the current day. Days begin at the hour given in the settings.</summary>
    public int Today => DayOf(UtcNow);

    /// <summary>The number of the current week. Weeks begin on Monday.</summary>
    public int ThisWeek => WeekOf(Today);

    public long NextDay => Begin(Today + 1);
    public long NextWeek => BeginOfWeek(ThisWeek + 1);

    /// <summary>False while the computer has no valid date: then no stored times are corrected and no new day begins.</summary>
    public bool HasDate => Now >= Math.Max(earliestDate, Interlocked.Read(ref earliest));

    /// <summary>The computer's date has jumped recently and may be wrong, so things that can't be undone have to wait.</summary>
    public bool IsDoubtful { get; private set; }

    /// <summary>The computer's own clock, right or wrong.</summary>
    private DateTimeOffset SystemTime => (settings.FixedTime ?? DateTimeOffset.UtcNow).AddTicks(Interlocked.Read(ref shift));

    /// <summary>
    /// Whether a stored day counts as today. That includes a day slightly ahead, which a clock that was set back has yet to reach again.
    /// </summary>
    public bool IsCurrent(int day) => day - Today is >= 0 and var ahead && (ahead <= MaxDaysBack || !HasDate);

    public static int WeekOf(int day) => day / 7;

    /// <summary>The seconds left of a wait that began at a given time; 0 when that time was noted by a wrong clock.</summary>
    public int SecondsLeft(long began, int seconds)
    {
        long ahead = began / 1000 - Now / 1000;
        return ahead > MaxDaysBack * TimeSpan.SecondsPerDay ? 0 : (int)Math.Max(0, ahead + seconds);
    }

    /// <summary>Corrects a stored time: if it lies further ahead than it may, it is moved back to the latest time that it may have.</summary>
    public long Corrected(long moment, StoredTimeAttribute? mark = null)
    {
        var (now, aDay) = NowLike(moment);
        long latest = now + (mark?.DaysAhead ?? 0) * aDay;
        return moment > latest + MaxDaysBack * aDay && HasDate ? latest : moment;
    }

    public bool IsDue(long moment) => Corrected(moment) <= Now;

    /// <summary>The current time in the unit of a stored time, and the length of a day in that unit.</summary>
    public (long Now, long Day) NowLike(long moment) => moment switch
    {
        < LargestDay => (Today, 1),
        < LargestSecond => (Now / 1000, TimeSpan.SecondsPerDay),
        _ => (Now, TimeSpan.MillisecondsPerDay),
    };

    /// <summary>The day of a stored moment.</summary>
    public int DayOfStored(long moment) => moment < LargestDay ? (int)moment : DayOf(moment < LargestSecond ? moment * 1000 : moment);

    public void Advance(TimeSpan time) => Interlocked.Add(ref shift, time.Ticks);

    /// <summary>Reads the computer's clock and adjusts the server's time. Returns the new timeline.</summary>
    internal Timeline Adjust(Timeline known)
    {
        long computer = SystemTime.ToUnixTimeMilliseconds();
        var line = known.Next(computer, hasDate: computer >= earliestDate);
        (daysAdded, IsDoubtful) = (line.daysAdded, line.leapt > 0);
        Interlocked.Exchange(ref lookedAt, computer);
        // If the computer's clock is set back before the next look, no times are corrected and no day begins.
        Interlocked.Exchange(ref earliest, line.seen - MaxDaysBack * TimeSpan.MillisecondsPerDay);
        return line;
    }

    public int DayOf(DateTimeOffset moment) =>
        DateOnly.FromDateTime(TimeZoneInfo.ConvertTime(moment, settings.Zone).DateTime - settings.DayBegins).DayNumber;

    public int DayOf(long moment) => DayOf(DateTimeOffset.FromUnixTimeMilliseconds(moment));

    public long BeginOfWeek(int week) => Begin(week * 7);

    public long Begin(int day)
    {
        var local = DateOnly.FromDayNumber(day).ToDateTime(TimeOnly.MinValue) + settings.DayBegins;
        return new DateTimeOffset(local, settings.Zone.GetUtcOffset(local)).ToUnixTimeMilliseconds();
    }
}
