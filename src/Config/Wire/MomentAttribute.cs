namespace Toybox.Config;

/// <summary>
/// Marks a stored field that holds a time: milliseconds or seconds since 1970, or the number of a day. If a wrong clock has written a
/// time that lies in the future, the server sets it back to the present once the clock is right.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class MomentAttribute : Attribute
{
    /// <summary>How many days in the future the field may rightly lie, as the end of a run does.</summary>
    public int DaysAhead { get; init; }

    /// <summary>The field says when a wait began. If the clock was wrong then, the player need not wait any longer.</summary>
    public bool BeginsWait { get; init; }
}
