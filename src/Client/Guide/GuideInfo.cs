namespace Toybox.Client;

/// <summary>What the player must do: tap an element, or drag something.</summary>
public enum GuideType { Click, Move, None }

/// <summary>The position of the hand relative to its target.</summary>
public enum GuideHandStatus { RightUp, RightParallel, RightDown, LeftUp, LeftParallel, LeftDown }

/// <summary>Where the text is placed on the screen.</summary>
public enum GuideTipStatus { None, Top, Center, Bottom }

/// <summary>One step of a guide, as <see cref="Main.GuideUI"/> shows it.</summary>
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

    /// <summary>Whether nothing but the target can be touched.</summary>
    public bool isForced;

    /// <summary>Whether a tap anywhere ends the step (from "arbitrary").</summary>
    public bool isArbitClick;

    /// <summary>Ends the step; called after the target's own handlers. When null, the screen ends the step itself.</summary>
    public Action? onTouchClick;

    /// <summary>Called when the target is gone or can't be reached.</summary>
    public Action? OnLost;
}
