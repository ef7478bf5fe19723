namespace Toybox.Client;

/// <summary>A mode with a tile in the adventure hub. The tile finds the class automatically; see <see cref="StuffAdventure"/> for an example.</summary>
public abstract class AdventureMode
{
    /// <summary>Stuff, Explore, WorldBoss or Phantom.</summary>
    public abstract E_SYSTEM_TYPE Feature { get; }

    /// <summary>The tile's number, as text; empty while the service has no data. Read in every frame, like the next two.</summary>
    public abstract string Figure { get; }

    /// <summary>The server time until which the tile counts down; 0 for none.</summary>
    public virtual long EndTime => 0;

    public abstract bool IsRed { get; }

    /// <summary>Opens the mode's screen with <c>isAventure</c> set, so that it closes with <c>AdventureUI.Leave</c>.</summary>
    public abstract void Open();
}
