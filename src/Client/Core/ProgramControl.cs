namespace Toybox.Client;

/// <summary>What the program can do for the game from outside of it. It outlives the game.</summary>
public class ProgramControl
{
    /// <summary>Frames each second at most.</summary>
    public virtual int FrameRate { get; set; } = 60;

    /// <summary>A graphics card draws the game, so smooth edges cost nothing that anybody would notice.</summary>
    public virtual bool HasCard => false;

    /// <summary>Who is in the game, so that a new one goes on with the same player.</summary>
    public PlayerLogin? Player { get; set; }

    /// <summary>Nothing is seen moving just now, so the program may stop for a moment to give memory back.</summary>
    public virtual void FreeMemory() { }

    /// <summary>The screens that have gone won't be back soon, so what was kept for drawing them may be freed.</summary>
    public virtual void FreePictures() { }

    public virtual void Quit() { }

    /// <summary>Ends this game and begins a new one in the same program.</summary>
    public virtual void Restart() { }
}
