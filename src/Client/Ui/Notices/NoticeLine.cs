using Toybox.Client;

namespace Main;

/// <summary>One toast. It disappears after a second; a longer text stays until it can be read. Five newer toasts push it away earlier.</summary>
public partial class NoticeLine
{
    private const float Step = 75, Highest = 300, RootY = 2, Rise = 250, Shortest = 300, Ends = 72, Margin = 8;
    private const double ShownSeconds = 1, MoveSeconds = .2, LeaveSeconds = .5;
    // The length of a text that needs no extra time, and the extra seconds for each further character.
    private const int GlanceLength = 6;
    private const double ReadSeconds = .12;

    /// <summary>The positions where the line appeared and to which it moves.</summary>
    public float startY, tagetEnd;
    public Tween? UpTween;
    public bool inHiding;

    private Tween? period;

    /// <summary>Fits the width of the band to its content.</summary>
    public void Fit()
    {
        Stretch(m_band, m_noticeState.selectedIndex switch { 0 => m_msg.TextWidth, 1 => m_proRoot.width, _ => m_itemRoot.width }, Shortest);
        if (m_noticeState.selectedIndex == 0 && m_msg.text.Length > GlanceLength)
            HideAfter(ShownSeconds + (m_msg.text.Length - GlanceLength) * ReadSeconds);
    }

    internal static void Stretch(UiObject band, float words, float shortest)
    {
        float wide = Math.Clamp(words + Ends, shortest, Canvas.Width - 2 * Margin);
        band.SetPosition((Canvas.Width - wide) / 2, band.y);
        band.width = wide;
    }

    public void playHide()
    {
        visible = true;
        inHiding = false;
        alpha = 1;
        m_root.y = RootY;
        startY = tagetEnd = y;
        HideAfter(ShownSeconds);
    }

    private void HideAfter(double seconds)
    {
        period?.Kill();
        period = Tween.Wait(seconds, hide).On(this);
    }

    public void upLine()
    {
        tagetEnd -= Step;
        if (startY - tagetEnd > Highest) hide();
        else
        {
            UpTween?.Kill();
            UpTween = AnimateY(tagetEnd, MoveSeconds);
        }
    }

    public void hide()
    {
        if (inHiding) return;
        inHiding = true;
        // The line may be reused before its display time is over.
        period?.Kill();
        m_root.AnimateY(m_root.y - Rise, LeaveSeconds);
        AnimateAlpha(0, LeaveSeconds).Done(() =>
        {
            UpTween?.Kill();
            UIMgr.Ins.HideToast(this);
        });
    }
}
