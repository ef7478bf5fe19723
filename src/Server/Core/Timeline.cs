namespace Toybox.Server;

/// <summary>
/// What the world knows of the time. The date of a player's computer may be wrong for an evening, so a leap is doubted for two days.
/// If it leads back, the world's time goes on meanwhile, and nobody loses what he has, unless it only puts right an earlier leap ahead.
/// If it leads far ahead, it may also be that nobody has played for long; then only what can't be taken back waits.
/// </summary>
/// <param name="timestamp">When the world was first started; 0 until the computer has a date.</param>
/// <param name="seen">The last time that wasn't doubted or that went on in spite of a leap, to the quarter of an hour.</param>
/// <param name="leapt">Where the computer's clock stood when the leap was first seen; 0 when there is no doubt.</param>
/// <param name="daysAdded">How far the world's time is ahead of the computer's.</param>
/// <param name="before">What "seen" was before the clock last leapt ahead by some days, and was followed; 0 two days after that.</param>
/// <param name="ahead">Where the clock stood after that leap.</param>
internal sealed record Timeline(long timestamp, long seen = 0, long leapt = 0, int daysAdded = 0, long before = 0, long ahead = 0)
{
    private const long Day = TimeSpan.MillisecondsPerDay, QuarterHour = 15 * TimeSpan.MillisecondsPerMinute;
    private const long LargestSetBack = ServerClock.LargestSetBack * Day, LongestAbsence = 30 * Day, Doubt = 2 * Day;

    private long LastSeen => seen > 0 ? seen : timestamp;

    /// <summary>The same once the computer's clock has been looked at.</summary>
    public Timeline At(long computer, bool hasDate)
    {
        if (timestamp == 0) return hasDate ? new(computer, Coarse(computer)) : this;
        if (Follows(computer)) return Follow(computer);
        if (hasDate && leapt > 0 && computer - leapt > Doubt)
        {
            // A world that was opened under a clock far ahead keeps its age.
            long opened = timestamp > computer ? timestamp + computer - LastSeen : timestamp;
            return new(opened, Coarse(computer));
        }
        long since = leapt > 0 ? Math.Min(leapt, computer) : computer;
        if (computer > LastSeen) return this with { leapt = since, daysAdded = 0 };
        int days = Follows(computer + daysAdded * Day) ? daysAdded : (int)((LastSeen - computer + Day - 1) / Day);
        return this with { seen = Coarse(computer + days * Day), leapt = since, daysAdded = days };
    }

    /// <summary>A leap ahead may have been a mistake, so for two days the clock may also go back to before it.</summary>
    private bool Follows(long moment) =>
        moment > (before > 0 ? before : LastSeen) - LargestSetBack && moment < LastSeen + LongestAbsence;

    private Timeline Follow(long computer)
    {
        // Earlier leaps don't count: they are also the breaks of somebody who plays once a week.
        if (computer - LastSeen > Doubt) return new(timestamp, Coarse(computer), before: LastSeen, ahead: computer);
        bool mayGoBack = computer - ahead < Doubt && computer - before > Doubt;
        return mayGoBack ? this with { seen = Coarse(computer), leapt = 0, daysAdded = 0 } : new(timestamp, Coarse(computer));
    }

    private static long Coarse(long moment) => moment - moment % QuarterHour;
}
