namespace Toybox.Server;

/// <summary>
/// The server's time, and its days and weeks, which are counted by numbers. Tests and simulations move the clock. When the computer's clock
/// is set to a wrong date, <see cref="Timeline"/> decides what the server makes of it.
/// </summary>
public sealed class ServerClock(ServerSettings settings)
{
    /// <summary>A stored time that is more days ahead than this was written while the clock was wrong.</summary>
    internal const int MaxDaysBack = 2;

    // Stored times have different units: some are the number of a day, others are seconds or milliseconds since 1970. Their size tells
    // which.
    private const long LargestDay = 10_000_000, LargestSecond = 100_000_000_000;

    /// <summary>
    /// The earliest date that can be right. A computer that has lost its date starts long before the game was made. A simulation may start
    /// at any time.
    /// </summary>
    private readonly long earliestDate = (settings.FixedTime ?? new(2026, 1, 1, 0, 0, 0, TimeSpan.Zero)).ToUnixTimeMilliseconds();

    /// <summary>How far tests and settings have moved the clock, in ticks.</summary>
    private long movedTicks = settings.ClockOffset.Ticks;

    /// <summary>Before this time, the computer's date is taken for wrong. In milliseconds since 1970.</summary>
    private long earliestPlausible;

    /// <summary>The computer's time when <see cref="Adjust"/> last read it, in milliseconds since 1970.</summary>
    private long lastAdjusted;

    /// <summary>How many days the server's time is ahead of the computer's, after the computer's clock has jumped back.</summary>
    private volatile int daysAdded;

    public DateTimeOffset UtcNow
    {
        get
        {
            var computerTime = SystemTime;
            // If the clock has jumped ahead by more than a day since it was last read, somebody has corrected it, and the added days would
            // be too many: sessions and cooldowns would end, until the next adjustment a second later.
            bool wasJustCorrected = computerTime.ToUnixTimeMilliseconds() - Interlocked.Read(ref lastAdjusted) > TimeSpan.MillisecondsPerDay;
            return wasJustCorrected ? computerTime : computerTime.AddDays(daysAdded);
        }
    }

    /// <summary>Milliseconds since 1970, the unit that calls use for times.</summary>
    public long Now => UtcNow.ToUnixTimeMilliseconds();

    /// <summary>The number of the current day. Days begin at the hour given in the settings.</summary>
    public int Today => DayOf(UtcNow);

    /// <summary>The number of the current week. Weeks begin on Monday.</summary>
    public int ThisWeek => WeekOf(Today);

    /// <summary>When the next day begins, in milliseconds since 1970.</summary>
    public long NextDay => StartOfDay(Today + 1);

    /// <summary>When the next week begins, in milliseconds since 1970.</summary>
    public long NextWeek => StartOfWeek(ThisWeek + 1);

    /// <summary>False while the computer has no valid date: then no stored times are corrected and no new day begins.</summary>
    public bool HasDate => Now >= Math.Max(earliestDate, Interlocked.Read(ref earliestPlausible));

    /// <summary>The computer's date has jumped recently and may be wrong, so things that can't be undone have to wait.</summary>
    public bool IsDoubtful { get; private set; }

    /// <summary>The computer's own clock, right or wrong.</summary>
    private DateTimeOffset SystemTime => (settings.FixedTime ?? DateTimeOffset.UtcNow).AddTicks(Interlocked.Read(ref movedTicks));

    /// <summary>
    /// Whether a stored day counts as today. That includes a day slightly ahead, which a clock that was set back has yet to reach again.
    /// </summary>
    public bool IsCurrent(int day)
    {
        int daysAhead = day - Today;
        return daysAhead >= 0 && (daysAhead <= MaxDaysBack || !HasDate);
    }

    /// <summary>The number of the week in which a day lies. Day 0 was a Monday.</summary>
    public static int WeekOf(int day) => day / 7;

    /// <summary>The seconds left of a wait; 0 when its beginning was noted while the clock was wrong.</summary>
    /// <param name="began">When the wait began, in milliseconds since 1970.</param>
    /// <param name="seconds">How long the wait is.</param>
    public int SecondsLeft(long began, int seconds)
    {
        long secondsUntilBegin = began / 1000 - Now / 1000;
        if (secondsUntilBegin > MaxDaysBack * TimeSpan.SecondsPerDay) return 0;
        return (int)Math.Max(0, secondsUntilBegin + seconds);
    }

    /// <summary>Corrects a stored time: if it lies further ahead than it may, it is moved back to the latest time that it may have.</summary>
    /// <param name="mark">Says how many days ahead the time may lie. Without it, the time must have passed.</param>
    public long Corrected(long moment, StoredTimeAttribute? mark = null)
    {
        var (now, day) = NowInUnitOf(moment);
        long latest = now + (mark?.DaysAhead ?? 0) * day;
        bool isWrong = HasDate && moment > latest + MaxDaysBack * day;
        return isWrong ? latest : moment;
    }

    /// <summary>Whether a stored time has come.</summary>
    public bool IsDue(long moment) => Corrected(moment) <= Now;

    /// <summary>The current time in the unit of a stored time, and the length of a day in that unit.</summary>
    public (long Now, long Day) NowInUnitOf(long moment) => moment switch
    {
        < LargestDay => (Today, 1),
        < LargestSecond => (Now / 1000, TimeSpan.SecondsPerDay),
        _ => (Now, TimeSpan.MillisecondsPerDay),
    };

    /// <summary>The day of a stored moment.</summary>
    public int DayOfStored(long moment) => moment < LargestDay ? (int)moment : DayOf(moment < LargestSecond ? moment * 1000 : moment);

    /// <summary>Moves the clock forward, for tests and simulations.</summary>
    public void Advance(TimeSpan time) => Interlocked.Add(ref movedTicks, time.Ticks);

    /// <summary>Reads the computer's clock and adjusts the server's time. Returns the new timeline.</summary>
    internal Timeline Adjust(Timeline known)
    {
        long computerTime = SystemTime.ToUnixTimeMilliseconds();
        var timeline = known.Next(computerTime, hasDate: computerTime >= earliestDate);
        daysAdded = timeline.daysAdded;
        IsDoubtful = timeline.leapt > 0;
        Interlocked.Exchange(ref lastAdjusted, computerTime);
        // If the computer's clock is set back before the next adjustment, no times are corrected and no day begins.
        Interlocked.Exchange(ref earliestPlausible, timeline.seen - MaxDaysBack * TimeSpan.MillisecondsPerDay);
        return timeline;
    }

    /// <summary>The number of the day in which a moment lies.</summary>
    public int DayOf(DateTimeOffset moment) =>
        DateOnly.FromDateTime(TimeZoneInfo.ConvertTime(moment, settings.Zone).DateTime - settings.DayBegins).DayNumber;

    /// <summary>The same for a moment in milliseconds since 1970.</summary>
    public int DayOf(long moment) => DayOf(DateTimeOffset.FromUnixTimeMilliseconds(moment));

    /// <summary>When a week begins, in milliseconds since 1970.</summary>
    public long StartOfWeek(int week) => StartOfDay(week * 7);

    /// <summary>When a day begins, in milliseconds since 1970.</summary>
    public long StartOfDay(int day)
    {
        var local = DateOnly.FromDayNumber(day).ToDateTime(TimeOnly.MinValue) + settings.DayBegins;
        return new DateTimeOffset(local, settings.Zone.GetUtcOffset(local)).ToUnixTimeMilliseconds();
    }
}
