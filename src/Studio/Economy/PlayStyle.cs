namespace Toybox.Studio;

/// <summary>How a simulated player plays the story.</summary>
internal enum PlayStyle
{
    /// <summary>Keeps the first five heroes, and uses only the story, idle rewards, levels and the gear found on the way.</summary>
    Casual,

    /// <summary>Uses every feature. After a defeat he gets stronger and tries again with the same line-up.</summary>
    Ordinary,

    /// <summary>Uses every feature, too, but after a defeat he looks for the best line-up against these enemies.</summary>
    Tactical,
}
