namespace Toybox.Config;

/// <summary>
/// Marks a moment that the server stores: milliseconds or seconds since 1970, or a day by its number. A clock that was wrong for a
/// while may have put it far ahead; then the server mends it.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class MomentAttribute : Attribute
{
    /// <summary>Such a moment may lie so many days ahead.</summary>
    public int DaysAhead { get; init; }

    /// <summary>A wait began then. It's over when a wrong clock began it.</summary>
    public bool BeginsWait { get; init; }
}
