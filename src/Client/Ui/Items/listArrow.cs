using Toybox.Client;

namespace Main;

/// <summary>Arrows beside a list that scrolls sideways, while there is more to see on that side. A tap scrolls on.</summary>
public sealed class listArrow
{
    private const float Near = .2f;
    // How much of the view one tap scrolls by.
    private const float TapShare = .8f;

    public readonly UiList m_list;
    public readonly UiObject m_leftArrow, m_rightArrow;

    public listArrow(UiList targetList, int offsetX, int offsetY) : this(targetList, leftArrow.CreateInstance(), leftArrow.CreateInstance(), isNew: true)
    {
        m_rightArrow.scaleX = -1;
        float middle = targetList.y + targetList.scaleY * targetList.height * .5f + offsetY;
        m_leftArrow.SetXY(targetList.x + offsetX, middle);
        m_rightArrow.SetXY(targetList.x + targetList.scaleX * targetList.width - m_rightArrow.width - offsetX, middle);
    }

    public listArrow(UiList targetList, UiObject leftArrow, UiObject rightArrow) : this(targetList, leftArrow, rightArrow, isNew: false) { }

    private listArrow(UiList list, UiObject left, UiObject right, bool isNew)
    {
        (m_list, m_leftArrow, m_rightArrow) = (list, left, right);
        if (isNew)
        {
            list.parent!.AddChild(left);
            list.parent.AddChild(right);
        }
        ScrollsOnTap(left, -1);
        ScrollsOnTap(right, 1);
        addEvent();
    }

    public void addEvent()
    {
        m_list.scrollPane!.onScroll.Add(onPositionChanged);
        onPositionChanged();
    }

    public void removeEvent()
    {
        m_list.scrollPane!.onScroll.Remove(onPositionChanged);
        m_leftArrow.visible = m_rightArrow.visible = false;
    }

    public void onPositionChanged()
    {
        var pane = m_list.scrollPane!;
        m_leftArrow.visible = pane.percX >= Near;
        m_rightArrow.visible = pane.percX <= 1 - Near && pane.contentWidth > pane.viewWidth;
    }

    private void ScrollsOnTap(UiObject arrow, int direction)
    {
        arrow.touchable = true;
        if (arrow is UiComponent box) box.opaque = true;
        arrow.onClick.Set(() =>
        {
            var pane = m_list.scrollPane!;
            UiStage.Current.PlaySound(null);
            pane.SetPos(new(pane.posX + direction * TapShare * pane.viewWidth, pane.posY), animated: true);
        });
    }
}
