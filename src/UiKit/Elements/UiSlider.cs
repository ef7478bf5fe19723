namespace Toybox.UiKit;

/// <summary>A value that the player sets by dragging a knob, which is the child named "grip".</summary>
public class UiSlider : UiProgressBar
{
    private UiObject? grip;

    public UiSlider() => ValueDragged = new(this);

    /// <summary>The player has moved the knob.</summary>
    public UiEvent ValueDragged { get; }
    public bool WholeNumbers { get; set; }

    internal override void PartsReady()
    {
        grip = FindChild("grip");
        if (grip == null)
        {
            grip = AddChild(new UiFrame { Name = "grip", Style = "slider.knob", touchable = false });
            grip.SetSize(45, 45);
        }
        base.PartsReady();
        TouchStarted.Add(Begin);
        TouchMoved.Add(Drag);
    }

    protected internal override UiObject? HitTest(SkiaSharp.SKPoint at)
    {
        // The touch area is larger than the track, because the knob is larger and fingers are larger still.
        float more = Math.Max(0, (72 - height) / 2);
        return at.X >= -22 && at.X < width + 22 && at.Y >= -more && at.Y < height + more ? this : null;
    }

    private void Begin(UiEventArgs args)
    {
        args.FollowTouch();
        args.SkipDefaultAction();
        Drag(args);
    }

    private void Drag(UiEventArgs args)
    {
        if (args.Touch is not { IsDown: true } || width <= 0) return;
        double share = Math.Clamp(FromCanvas(args.Position).X / width, 0, 1);
        double wanted = min + (max - min) * share;
        if (WholeNumbers) wanted = Math.Round(wanted);
        if (wanted == value) return;
        value = wanted;
        ValueDragged.Raise();
    }

    protected override void ShowValue()
    {
        base.ShowValue();
        grip?.SetPosition(width * Share - grip.width / 2, (height - grip.height) / 2);
    }
}
