namespace Toybox.UiKit;

/// <summary>Shows how far a scroll pane has been scrolled, and scrolls it when dragged.</summary>
public sealed class UiScrollBar : UiSlider
{
    private ScrollPane? pane;

    /// <summary>The pane that the bar belongs to.</summary>
    public ScrollPane? Target
    {
        get => pane;
        set
        {
            pane?.Scrolled.Remove(ShowPosition);
            pane = value;
            pane?.Scrolled.Add(ShowPosition);
            (min, max) = (0, 1);
            ValueDragged.Set(Scroll);
            ShowPosition();
        }
    }

    private bool IsVertical => pane!.Direction.HasFlag(ScrollDirection.Vertical);

    private void ShowPosition()
    {
        if (pane != null) value = IsVertical ? pane.percY : pane.HorizontalShare;
    }

    /// <summary>Scrolls the pane to the position to which the player has dragged the bar.</summary>
    private void Scroll()
    {
        if (pane == null) return;
        if (IsVertical) pane.percY = (float)value;
        else pane.HorizontalShare = (float)value;
    }
}
