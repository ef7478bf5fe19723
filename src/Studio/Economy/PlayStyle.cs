namespace Toybox.Studio;

/// <summary>How a model player meets the story.</summary>
internal enum PlayStyle
{
    /// <summary>Keeps his first five heroes, and knows only the story, idle rewards, levels and found gear.</summary>
    Casual,

    /// <summary>Uses every feature. After a defeat he gets stronger and tries again with the same line-up.</summary>
    Ordinary,

    /// <summary>The same, but after a defeat he looks for the line-up that meets these enemies best.</summary>
    Tactical,
}
