namespace Toybox.UiKit;

/// <summary>A value that the player sets by dragging a knob, which is the child named "grip".</summary>
public class UiSlider : UiProgressBar
{
    private const float KnobSize = 45, TouchHeight = 72;

    private UiObject? grip;

    public UiSlider() => ValueDragged = new(this);

    /// <summary>Raised when the player has moved the knob, but not when code sets the value.</summary>
    public UiEvent ValueDragged { get; }
    public bool WholeNumbers { get; set; }

    internal override void PartsReady()
    {
        grip = FindChild("grip");
        if (grip == null)
        {
            grip = AddChild(new UiFrame { Name = "grip", Style = "slider.knob", touchable = false });
            grip.SetSize(KnobSize, KnobSize);
        }
        // This places the knob at the value, so the knob must exist before.
        base.PartsReady();
        TouchStarted.Add(StartDrag);
        TouchMoved.Add(Drag);
    }

    protected internal override UiObject? HitTest(SkiaSharp.SKPoint at)
    {
        // The touch area is larger than the track, because the knob is larger, and fingers are even larger.
        const float MarginX = 22;
        float marginY = Math.Max(0, (TouchHeight - height) / 2);
        return at.X >= -MarginX && at.X < width + MarginX && at.Y >= -marginY && at.Y < height + marginY ? this : null;
    }

    private void StartDrag(UiEventArgs args)
    {
        args.FollowTouch();
        args.SkipDefaultAction();
        Drag(args);
    }

    private void Drag(UiEventArgs args)
    {
        if (args.Touch is not { IsDown: true } || width <= 0) return;
        double share = Math.Clamp(FromCanvas(args.Position).X / width, 0, 1);
        double newValue = min + (max - min) * share;
        if (WholeNumbers) newValue = Math.Round(newValue);
        if (newValue == value) return;
        value = newValue;
        ValueDragged.Raise();
    }

    protected override void ShowValue()
    {
        base.ShowValue();
        grip?.SetPosition(width * Share - grip.width / 2, (height - grip.height) / 2);
    }
}
