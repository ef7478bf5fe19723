namespace Toybox.Tests;

/// <summary>An account that has just unlocked a feature by playing.</summary>
/// <param name="World">The file with its world.</param>
/// <param name="Now">The time in that world.</param>
public sealed record Arrival(string World, string Name, DateTimeOffset Now)
{
    public const string Secret = "芝麻开门";
}
