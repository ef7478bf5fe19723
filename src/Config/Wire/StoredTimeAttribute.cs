namespace Toybox.Config;

/// <summary>
/// Marks a stored field that contains a time: milliseconds or seconds since 1970, or a day number. If a wrong clock has stored a time in
/// the future, the server sets it back to the present once the clock is right.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class StoredTimeAttribute : Attribute
{
    /// <summary>How many days in the future the time may normally be. The end of a run, for example, lies in the future.</summary>
    public int DaysAhead { get; init; }

    /// <summary>The field stores when a wait began. If the clock was wrong then, the wait is over.</summary>
    public bool StartsCooldown { get; init; }
}
