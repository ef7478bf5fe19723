namespace Toybox.Server;

/// <summary>The server's time and its days. Tests move it.</summary>
public sealed class ServerClock(ServerSettings settings)
{
    /// <summary>Days. What was noted further ahead than this comes from a clock that was wrong.</summary>
    internal const int LargestSetBack = 2;

    // Stored moments are told apart by their size: a day's number, seconds or milliseconds since 1970.
    private const long LargestDay = 10_000_000, LargestSecond = 100_000_000_000;

    /// <summary>A computer that has lost its date begins long before this game was made. A simulation may begin at any time.</summary>
    private readonly long made = (settings.StandsAt ?? new(2026, 1, 1, 0, 0, 0, TimeSpan.Zero)).ToUnixTimeMilliseconds();

    private long shift = settings.ClockOffset.Ticks, earliest, lookedAt;
    private volatile int daysAdded;

    public DateTimeOffset UtcNow
    {
        get
        {
            var computer = Computer;
            // Put right since the last look, the computer needs no days added. Else logins and floors would end for a second.
            bool isPutRight = computer.ToUnixTimeMilliseconds() - Interlocked.Read(ref lookedAt) > TimeSpan.MillisecondsPerDay;
            return isPutRight ? computer : computer.AddDays(daysAdded);
        }
    }

    /// <summary>Milliseconds since 1970, as calls tell times.</summary>
    public long Now => UtcNow.ToUnixTimeMilliseconds();

    /// <summary>Counts the days that begin at the hour of the settings.</summary>
    public int Today => DayOf(UtcNow);

    /// <summary>Counts the weeks; each begins with a Monday.</summary>
    public int ThisWeek => WeekOf(Today);

    public long NextDay => Begin(Today + 1);
    public long NextWeek => BeginOfWeek(ThisWeek + 1);

    /// <summary>Without a date nothing is mended and no day begins.</summary>
    public bool HasDate => Now >= Math.Max(made, Interlocked.Read(ref earliest));

    /// <summary>The computer's date has leapt lately. It may be wrong, so what can't be taken back waits.</summary>
    public bool IsDoubtful { get; private set; }

    /// <summary>The computer's own clock, right or wrong.</summary>
    private DateTimeOffset Computer => (settings.StandsAt ?? DateTimeOffset.UtcNow).AddTicks(Interlocked.Read(ref shift));

    /// <summary>Whether a noted day is today, or one that a clock set back a little has yet to reach again.</summary>
    public bool IsCurrent(int day) => day - Today is >= 0 and var ahead && (ahead <= LargestSetBack || !HasDate);

    public static int WeekOf(int day) => day / 7;

    /// <summary>What is left of a wait of some seconds that began at a moment; nothing of one that a wrong clock began.</summary>
    public int SecondsLeft(long began, int seconds)
    {
        long ahead = began / 1000 - Now / 1000;
        return ahead > LargestSetBack * TimeSpan.SecondsPerDay ? 0 : (int)Math.Max(0, ahead + seconds);
    }

    /// <summary>A stored moment. What a wrong clock put further ahead than it may be comes as near as that.</summary>
    public long Mended(long moment, MomentAttribute? mark = null)
    {
        var (now, aDay) = NowLike(moment);
        long latest = now + (mark?.DaysAhead ?? 0) * aDay;
        return moment > latest + LargestSetBack * aDay && HasDate ? latest : moment;
    }

    public bool IsDue(long moment) => Mended(moment) <= Now;

    /// <summary>Now in the unit of a stored moment, and how long a day is in it.</summary>
    public (long Now, long Day) NowLike(long moment) => moment switch
    {
        < LargestDay => (Today, 1),
        < LargestSecond => (Now / 1000, TimeSpan.SecondsPerDay),
        _ => (Now, TimeSpan.MillisecondsPerDay),
    };

    /// <summary>The day of a stored moment.</summary>
    public int DayOfStored(long moment) => moment < LargestDay ? (int)moment : DayOf(moment < LargestSecond ? moment * 1000 : moment);

    public void Advance(TimeSpan time) => Interlocked.Add(ref shift, time.Ticks);

    /// <summary>Looks at the computer's clock, and goes by what the world makes of it.</summary>
    internal Timeline Adjust(Timeline known)
    {
        long computer = Computer.ToUnixTimeMilliseconds();
        var line = known.At(computer, hasDate: computer >= made);
        (daysAdded, IsDoubtful) = (line.daysAdded, line.leapt > 0);
        Interlocked.Exchange(ref lookedAt, computer);
        // If the computer is set back before the next look, nothing is mended and no day begins.
        Interlocked.Exchange(ref earliest, line.seen - LargestSetBack * TimeSpan.MillisecondsPerDay);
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
