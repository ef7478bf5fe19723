namespace Toybox.UiKit;

/// <summary>Shows how far a scroll pane has been scrolled, and scrolls it when dragged.</summary>
public sealed class UiScrollBar : UiSlider
{
    private ScrollPane? pane;

    /// <summary>The pane that the bar belongs to.</summary>
    public ScrollPane? target
    {
        get => pane;
        set
        {
            pane?.onScroll.Remove(Follow);
            pane = value;
            pane?.onScroll.Add(Follow);
            (min, max) = (0, 1);
            onChanged.Set(Scroll);
            Follow();
        }
    }

    private bool IsVertical => pane!.way.HasFlag(ScrollWay.Vertical);

    private void Follow()
    {
        if (pane != null) value = IsVertical ? pane.percY : pane.percX;
    }

    private void Scroll()
    {
        if (pane == null) return;
        if (IsVertical) pane.percY = (float)value;
        else pane.percX = (float)value;
    }
}
