namespace Toybox.Tests;

/// <summary>An account that has come to the door of a feature by playing.</summary>
/// <param name="World">The file of its world.</param>
/// <param name="Now">The moment at which it stands there.</param>
public sealed record Arrival(string World, string Name, DateTimeOffset Now)
{
    public const string Secret = "芝麻开门";
}
