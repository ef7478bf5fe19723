using Toybox.Client;

namespace Main;

/// <summary>Arrows beside a list that scrolls sideways, visible while there is more on their side. A tap scrolls in that direction.</summary>
public sealed class listArrow
{
    // An arrow disappears when no more than this share of the scroll distance is left in its direction.
    private const float HiddenShare = .2f;
    // The share of the view that one tap scrolls.
    private const float TapShare = .8f;

    public readonly UiList m_list;
    public readonly UiObject m_leftArrow, m_rightArrow;

    public listArrow(UiList targetList, int offsetX, int offsetY)
        : this(targetList, leftArrow.CreateInstance(), leftArrow.CreateInstance(), isNew: true)
    {
        // The same picture, mirrored.
        m_rightArrow.ScaleX = -1;
        float middle = targetList.y + targetList.ScaleY * targetList.height * .5f + offsetY;
        m_leftArrow.SetPosition(targetList.x + offsetX, middle);
        m_rightArrow.SetPosition(targetList.x + targetList.ScaleX * targetList.width - m_rightArrow.width - offsetX, middle);
    }

    public listArrow(UiList targetList, UiObject leftArrow, UiObject rightArrow) : this(targetList, leftArrow, rightArrow, isNew: false) { }

    private listArrow(UiList list, UiObject left, UiObject right, bool isNew)
    {
        (m_list, m_leftArrow, m_rightArrow) = (list, left, right);
        if (isNew)
        {
            list.Parent!.AddChild(left);
            list.Parent.AddChild(right);
        }
        ScrollOnTap(left, direction: -1);
        ScrollOnTap(right, direction: 1);
        addEvent();
    }

    public void addEvent()
    {
        m_list.scrollPane!.Scrolled.Add(onPositionChanged);
        onPositionChanged();
    }

    public void removeEvent()
    {
        m_list.scrollPane!.Scrolled.Remove(onPositionChanged);
        m_leftArrow.visible = m_rightArrow.visible = false;
    }

    public void onPositionChanged()
    {
        var pane = m_list.scrollPane!;
        m_leftArrow.visible = pane.HorizontalShare >= HiddenShare;
        m_rightArrow.visible = pane.HorizontalShare <= 1 - HiddenShare && pane.ContentWidth > pane.ViewWidth;
    }

    private void ScrollOnTap(UiObject arrow, int direction)
    {
        arrow.touchable = true;
        // Taps between the parts of the arrow count too.
        if (arrow is UiComponent box) box.opaque = true;
        arrow.onClick.Set(() =>
        {
            var pane = m_list.scrollPane!;
            // Null is the sound of a usual tap.
            UiStage.Current.PlaySound(null);
            pane.ScrollTo(new(pane.ScrollX + direction * TapShare * pane.ViewWidth, pane.ScrollY), animated: true);
        });
    }
}
