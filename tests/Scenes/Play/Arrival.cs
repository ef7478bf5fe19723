namespace Toybox.Tests;

/// <summary>An account that has just unlocked a feature by playing. Scripts continue with it.</summary>
/// <param name="World">The path of the server's file.</param>
/// <param name="Name">The login name.</param>
/// <param name="Now">The date and time on that server.</param>
public sealed record Arrival(string World, string Name, DateTimeOffset Now);
