namespace Toybox.UiKit;

/// <summary>One event on its way from the element it happened to, through everything around that element.</summary>
public sealed class EventContext
{
    /// <summary>The element whose handler is running.</summary>
    public UiObject? sender { get; internal set; }
    /// <summary>The innermost element that the event happened to.</summary>
    public UiObject? initiator { get; internal set; }
    /// <summary>The clicked item, the dropped thing, ...</summary>
    public object? data { get; internal set; }
    public int touchId { get; internal set; }
    /// <summary>Where the finger is, in pixels of the canvas.</summary>
    public Vector2 position { get; internal set; }
    public float x => position.X;
    public float y => position.Y;

    internal bool Stopped { get; private set; }
    internal bool DefaultPrevented { get; private set; }
    internal Touch? Touch { get; init; }

    /// <summary>From now on the sender hears all moves and the end of this touch, wherever the finger goes.</summary>
    public void CaptureTouch()
    {
        if (sender != null) Touch?.Capture(sender);
    }

    /// <summary>Elements further out don't hear of this event.</summary>
    public void StopPropagation() => Stopped = true;

    /// <summary>The toolkit doesn't do what it would do next: scroll, select, toggle.</summary>
    public void PreventDefault() => DefaultPrevented = true;
}
