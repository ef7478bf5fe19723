namespace Toybox.UiKit;

/// <summary>What has happened. Touch events are passed from the touched element up through all its parents.</summary>
public sealed class UiEventArgs
{
    /// <summary>The element whose handler is running.</summary>
    public UiObject? HandledBy { get; internal set; }
    /// <summary>The innermost element that the event happened to.</summary>
    public UiObject? Source { get; internal set; }
    /// <summary>Depends on the event: the tapped row of a list, the dropped object, ...</summary>
    public object? Data { get; internal set; }
    public int TouchId { get; internal set; }
    /// <summary>Where the finger is, in pixels of the canvas.</summary>
    public Vector2 Position { get; internal set; }
    public float X => Position.X;
    public float Y => Position.Y;

    internal bool SkipsDefaultAction { get; private set; }
    internal Touch? Touch { get; init; }

    /// <summary>From now on, the element whose handler is running gets all moves and the end of this touch, even if the finger leaves it.</summary>
    public void FollowTouch()
    {
        if (HandledBy != null) Touch?.AddFollower(HandledBy);
    }

    /// <summary>Prevents the toolkit's normal reaction: scrolling, selecting, toggling.</summary>
    public void SkipDefaultAction() => SkipsDefaultAction = true;
}
