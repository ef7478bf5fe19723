namespace Toybox.Server;

/// <summary>
/// What the server knows about the time. The date of a player's computer may be wrong for an evening, so a jump of the clock is doubted for
/// two days. If it jumps back, the server's time continues meanwhile and no player loses anything, unless the jump only corrects an earlier
/// jump ahead. If it jumps far ahead, perhaps nobody has played for a long time; then only things that can't be undone wait.
/// </summary>
/// <remarks>It is stored under these names. All times are in milliseconds since 1970.</remarks>
/// <param name="timestamp">When the world was first started; 0 until the computer has a date.</param>
/// <param name="seen">The latest time that the server has accepted, rounded down to a quarter of an hour. After a jump back, it is the
/// server's own time.</param>
/// <param name="leapt">The computer's time when the jump was first seen; 0 when there is no doubt.</param>
/// <param name="daysAdded">How many days the server's time is ahead of the computer's.</param>
/// <param name="before">The value of "seen" before the last accepted jump ahead of some days; 0 two days after that jump.</param>
/// <param name="ahead">The computer's time right after that jump.</param>
internal sealed record Timeline(long timestamp, long seen = 0, long leapt = 0, int daysAdded = 0, long before = 0, long ahead = 0)
{
    private const long Day = TimeSpan.MillisecondsPerDay, QuarterHour = 15 * TimeSpan.MillisecondsPerMinute;

    /// <summary>The clock may go back by this much, and nobody may have played for this long, without any doubt.</summary>
    private const long LargestSetBack = ServerClock.MaxDaysBack * Day, LongestAbsence = 30 * Day;

    /// <summary>How long a jump of the clock is doubted before the new date is accepted.</summary>
    private const long DoubtTime = 2 * Day;

    /// <summary>Worlds from older versions have stored no "seen".</summary>
    private long LastSeen => seen > 0 ? seen : timestamp;

    /// <summary>The next state, after reading the computer's clock.</summary>
    /// <param name="hasDate">False if the computer has lost its date, and its time is long before the game was made.</param>
    public Timeline Next(long computerTime, bool hasDate)
    {
        if (timestamp == 0) return hasDate ? new(computerTime, seen: RoundDown(computerTime)) : this;
        if (IsPlausible(computerTime)) return Accept(computerTime);

        bool hasBeenDoubtedLongEnough = leapt > 0 && computerTime - leapt > DoubtTime;
        if (hasDate && hasBeenDoubtedLongEnough)
        {
            // If the world was created while the clock was far ahead, its age is kept.
            long age = LastSeen - timestamp;
            long opened = timestamp > computerTime ? computerTime - age : timestamp;
            return new(opened, seen: RoundDown(computerTime));
        }

        // If the clock has gone back since the jump was first seen, the two days of doubt begin again.
        long jumpSeenAt = leapt > 0 ? Math.Min(leapt, computerTime) : computerTime;
        bool hasJumpedAhead = computerTime > LastSeen;
        if (hasJumpedAhead) return this with { leapt = jumpSeenAt, daysAdded = 0 };

        // The clock has jumped back. Whole days are added, so that the server's time goes on and its days begin at the same hour.
        int daysBehind = (int)((LastSeen - computerTime + Day - 1) / Day);
        // The days that were added before are right until the clock jumps again.
        int days = IsPlausible(computerTime + daysAdded * Day) ? daysAdded : daysBehind;
        return this with { seen = RoundDown(computerTime + days * Day), leapt = jumpSeenAt, daysAdded = days };
    }

    /// <summary>
    /// Whether a time is plausible. After a jump ahead, which may have been a mistake, the clock may go back to before the jump for two
    /// days.
    /// </summary>
    private bool IsPlausible(long moment)
    {
        long earliest = (before > 0 ? before : LastSeen) - LargestSetBack;
        long latest = LastSeen + LongestAbsence;
        return moment > earliest && moment < latest;
    }

    private Timeline Accept(long computerTime)
    {
        // Only the last jump is remembered. Earlier ones may also be the normal breaks of a player who plays once a week.
        bool isJumpAhead = computerTime - LastSeen > DoubtTime;
        if (isJumpAhead) return new(timestamp, seen: RoundDown(computerTime), before: LastSeen, ahead: computerTime);
        bool isLastJumpRecent = computerTime - ahead < DoubtTime;
        bool hasGoneBack = computerTime - before <= DoubtTime;
        // While the last jump ahead may turn out to be a mistake, it is remembered.
        return isLastJumpRecent && !hasGoneBack
            ? this with { seen = RoundDown(computerTime), leapt = 0, daysAdded = 0 }
            : new(timestamp, seen: RoundDown(computerTime));
    }

    /// <summary>Rounds down to a quarter of an hour. So the timeline rarely changes, and is stored only four times an hour.</summary>
    private static long RoundDown(long moment) => moment - moment % QuarterHour;
}
