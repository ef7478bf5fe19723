namespace Toybox.Client;

/// <summary>Controls of the program that the game can use. They outlive a restart of the game.</summary>
public class ProgramControl
{
    /// <summary>The maximum number of frames per second.</summary>
    public virtual int FrameRate { get; set; } = 60;

    /// <summary>Whether a graphics card draws the game, so that anti-aliasing is cheap.</summary>
    public virtual bool HasCard => false;

    /// <summary>The player who is logged in, so that a restarted game continues with him.</summary>
    public PlayerLogin? Player { get; set; }

    /// <summary>Called when no motion is visible, so the program may pause briefly to free memory.</summary>
    public virtual void FreeMemory() { }

    /// <summary>Called when closed screens won't be needed soon: frees the pictures that were cached for them.</summary>
    public virtual void FreePictures() { }

    public virtual void Quit() { }

    /// <summary>Ends this game and begins a new one in the same program.</summary>
    public virtual void Restart() { }
}
