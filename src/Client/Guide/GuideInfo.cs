namespace Toybox.Client;

public enum GuideType { Click, Move, None }

/// <summary>The position of the hand relative to its target.</summary>
public enum GuideHandStatus { RightUp, RightParallel, RightDown, LeftUp, LeftParallel, LeftDown }

public enum GuideTipStatus { None, Top, Center, Bottom }

/// <summary>One step, as the overlay shows it.</summary>
public sealed record GuideInfo
{
    public GuideType type;

    /// <summary>The target of a click step.</summary>
    public UiObject? button;

    /// <summary>Start and end of a drag step, in canvas coordinates.</summary>
    public Vector2[] movePosition = [];

    /// <summary>An empty string hides the tip.</summary>
    public string message = "";

    public GuideHandStatus handStatus;
    public GuideTipStatus tipStatus;

    /// <summary>Nothing but the target can be touched.</summary>
    public bool isForced;

    /// <summary>A tap anywhere ends the step.</summary>
    public bool isArbitClick;

    /// <summary>Ends the step; called after the target's own handlers. When null, the screen ends the step itself.</summary>
    public Action? onTouchClick;

    /// <summary>Called when the target is gone or can't be reached.</summary>
    public Action? OnLost;
}
