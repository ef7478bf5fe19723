namespace Toybox.Config;

/// <summary>
/// The server's clock, with the number of the player's day and week. All other times are milliseconds since 1970.
/// </summary>
public class HttpCalendar
{
    public long timestamp;
    public int day, week;
    public long dayStart, dayEnd, weekEnd;

    /// <summary>The version of the server's tables.</summary>
    public string version = "";
}
