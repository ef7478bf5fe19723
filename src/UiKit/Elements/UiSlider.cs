namespace Toybox.UiKit;

/// <summary>A value that the player sets by dragging a knob, which is the child named "grip".</summary>
public class UiSlider : UiProgressBar
{
    private UiObject? grip;

    public UiSlider() => onChanged = new(this);

    /// <summary>The player has moved the knob.</summary>
    public UiEvent onChanged { get; }
    public bool wholeNumbers { get; set; }

    internal override void ConstructExtension()
    {
        grip = GetChild("grip");
        if (grip == null)
        {
            grip = AddChild(new UiFrame { name = "grip", style = "slider.knob", touchable = false });
            grip.SetSize(45, 45);
        }
        base.ConstructExtension();
        onTouchBegin.Add(Begin);
        onTouchMove.Add(Drag);
    }

    protected internal override UiObject? HitTest(SkiaSharp.SKPoint at)
    {
        // The knob is larger than the track, and a finger is larger than both.
        float more = Math.Max(0, (72 - height) / 2);
        return at.X >= -22 && at.X < width + 22 && at.Y >= -more && at.Y < height + more ? this : null;
    }

    private void Begin(EventContext context)
    {
        context.CaptureTouch();
        context.PreventDefault();
        Drag(context);
    }

    private void Drag(EventContext context)
    {
        if (context.Touch is not { IsDown: true } || width <= 0) return;
        double share = Math.Clamp(GlobalToLocal(context.position).X / width, 0, 1);
        double wanted = min + (max - min) * share;
        if (wholeNumbers) wanted = Math.Round(wanted);
        if (wanted == value) return;
        value = wanted;
        onChanged.Call();
    }

    protected override void ShowValue()
    {
        base.ShowValue();
        grip?.SetXY(width * Share - grip.width / 2, (height - grip.height) / 2);
    }
}
