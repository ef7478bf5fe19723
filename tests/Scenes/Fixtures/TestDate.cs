namespace Toybox.Tests;

/// <summary>All tests and scripts start on the same Saturday at ten in the morning, so that no day, week or month ends unexpectedly.</summary>
public static class TestDate
{
    private static readonly DateTime Morning = new(2026, 12, 26, 10, 0, 0);

    /// <summary>The difference between that morning in a time zone and the computer's current time.</summary>
    public static TimeSpan ClockOffset(TimeZoneInfo zone) => new DateTimeOffset(Morning, zone.GetUtcOffset(Morning)) - DateTimeOffset.UtcNow;
}
