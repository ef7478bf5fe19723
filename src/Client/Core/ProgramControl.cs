namespace Toybox.Client;

/// <summary>
/// What the game can ask of the program in which it runs. The program derives from this class; without
/// a window, as in tests, most of it does nothing. The object stays the same when the game restarts.
/// </summary>
public class ProgramControl
{
    /// <summary>The maximum number of frames per second.</summary>
    public virtual int FrameRate { get; set; } = 60;

    /// <summary>Whether a graphics card draws the game, so that anti-aliasing is cheap.</summary>
    public virtual bool HasCard => false;

    /// <summary>The login of the current player, so that a restarted game continues with him.</summary>
    public PlayerLogin? Player { get; set; }

    /// <summary>Whether the login screen proposes an unused name, also if somebody has played before.</summary>
    public bool IsNewPlayer { get; init; }

    /// <summary>Called when no motion is visible, so the program may pause briefly to free memory.</summary>
    public virtual void FreeMemory() { }

    /// <summary>Called when closed screens won't be needed soon: frees the pictures that were cached for them.</summary>
    public virtual void FreePictures() { }

    public virtual void Quit() { }

    /// <summary>Ends this game and begins a new one in the same program.</summary>
    public virtual void Restart() { }
}
