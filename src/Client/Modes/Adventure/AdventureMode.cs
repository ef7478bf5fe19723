namespace Toybox.Client;

/// <summary>
/// A mode with a tile in the adventure hub. The tile finds the class automatically; see <see cref="StuffAdventure"/> for an example.
/// </summary>
public abstract class AdventureMode
{
    /// <summary>Stuff, Explore, WorldBoss or Phantom.</summary>
    public abstract E_SYSTEM_TYPE Feature { get; }

    /// <summary>
    /// The number on the tile, for example "2/8" attempts; empty while the service has no data. Read in every frame, like the next two.
    /// </summary>
    public abstract string CountText { get; }

    /// <summary>The end of the tile's countdown, in milliseconds of server time; 0 for no countdown.</summary>
    public virtual long EndTime => 0;

    /// <summary>Whether the tile has a red dot.</summary>
    public abstract bool IsRed { get; }

    /// <summary>Opens the mode's screen with <c>isAventure</c> set, so that it closes with <c>AdventureUI.Leave</c>.</summary>
    public abstract void Open();
}
