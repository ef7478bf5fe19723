namespace Toybox.Server;

/// <summary>
/// What the server knows about the time. The date of a player's computer may be wrong for an evening, so a jump of the clock is doubted for
/// two days. If it jumps back, the server's time continues meanwhile and no player loses anything, unless the jump only corrects an earlier
/// jump ahead. If it jumps far ahead, perhaps nobody has played for a long time; then only things that can't be undone wait.
/// </summary>
/// <param name="timestamp">When the world was first started; 0 until the computer has a date.</param>
/// <param name="seen">The last time that was accepted, or that the server went on with despite a jump, rounded down to a quarter of an hour.</param>
/// <param name="leapt">The computer's time when the jump was first seen; 0 when there is no doubt.</param>
/// <param name="daysAdded">How many days the server's time is ahead of the computer's.</param>
/// <param name="before">The value of "seen" before the last accepted jump ahead of some days; 0 two days after that.</param>
/// <param name="ahead">The computer's time after that jump.</param>
internal sealed record Timeline(long timestamp, long seen = 0, long leapt = 0, int daysAdded = 0, long before = 0, long ahead = 0)
{
    private const long Day = TimeSpan.MillisecondsPerDay, QuarterHour = 15 * TimeSpan.MillisecondsPerMinute;
    private const long LargestSetBack = ServerClock.MaxDaysBack * Day, LongestAbsence = 30 * Day, Doubt = 2 * Day;

    private long LastSeen => seen > 0 ? seen : timestamp;

    /// <summary>The next state, after a look at the computer's clock.</summary>
    public Timeline Next(long computer, bool hasDate)
    {
        if (timestamp == 0) return hasDate ? new(computer, RoundDown(computer)) : this;
        if (IsPlausible(computer)) return Accept(computer);
        if (hasDate && leapt > 0 && computer - leapt > Doubt)
        {
            // If the world was created while the clock was far ahead, its age is kept.
            long opened = timestamp > computer ? timestamp + computer - LastSeen : timestamp;
            return new(opened, RoundDown(computer));
        }
        long since = leapt > 0 ? Math.Min(leapt, computer) : computer;
        if (computer > LastSeen) return this with { leapt = since, daysAdded = 0 };
        int days = IsPlausible(computer + daysAdded * Day) ? daysAdded : (int)((LastSeen - computer + Day - 1) / Day);
        return this with { seen = RoundDown(computer + days * Day), leapt = since, daysAdded = days };
    }

    /// <summary>
    /// Whether a time is plausible. After a jump ahead, which may have been a mistake, the clock may go back to before the jump for two
    /// days.
    /// </summary>
    private bool IsPlausible(long moment) =>
        moment > (before > 0 ? before : LastSeen) - LargestSetBack && moment < LastSeen + LongestAbsence;

    private Timeline Accept(long computer)
    {
        // Earlier jumps are ignored: they may also be the normal breaks of a player who plays once a week.
        if (computer - LastSeen > Doubt) return new(timestamp, RoundDown(computer), before: LastSeen, ahead: computer);
        bool mayGoBack = computer - ahead < Doubt && computer - before > Doubt;
        return mayGoBack ? this with { seen = RoundDown(computer), leapt = 0, daysAdded = 0 } : new(timestamp, RoundDown(computer));
    }

    private static long RoundDown(long moment) => moment - moment % QuarterHour;
}
