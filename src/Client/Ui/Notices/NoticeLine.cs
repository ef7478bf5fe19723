using Toybox.Client;

namespace Main;

/// <summary>One toast. It disappears after a second; a longer text stays until it can be read. Five newer toasts push it away earlier.</summary>
public partial class NoticeLine
{
    // How far a line moves up for each newer one, and the highest total before it leaves.
    private const float Step = 75, MaxRise = 300;
    // The place of the content within the line, and how far it rises while it fades out.
    private const float RootY = 2, RiseOnLeaving = 250;
    // The band behind the content: its least width, its two ends beside the content, and the distance from the screen's edges.
    private const float MinBandWidth = 300, BandEnds = 72, Margin = 8;
    private const double ShownSeconds = 1, MoveSeconds = .2, LeaveSeconds = .5;
    // The length of a text that needs no extra time, and the extra seconds for each further character.
    private const int GlanceLength = 6;
    private const double ReadSeconds = .12;

    /// <summary>The positions where the line appeared and to which it moves.</summary>
    public float startY, tagetEnd;
    public Tween? UpTween;
    public bool inHiding;

    private Tween? displayTime;

    /// <summary>
    /// Fits the width of the band to its content, and shows a long text for longer. Call it after <see cref="playHide"/>, which sets the normal
    /// display time.
    /// </summary>
    public void Fit()
    {
        string content = m_noticeState.SelectedPage;
        FitBand(m_band, content switch { "text" => m_msg.TextWidth, "stat" => m_proRoot.width, _ => m_itemRoot.width }, MinBandWidth);
        if (content == "text" && m_msg.text.Length > GlanceLength)
            HideAfter(ShownSeconds + (m_msg.text.Length - GlanceLength) * ReadSeconds);
    }

    internal static void FitBand(UiObject band, float contentWidth, float minWidth)
    {
        float bandWidth = Math.Clamp(contentWidth + BandEnds, minWidth, Canvas.Width - 2 * Margin);
        band.SetPosition((Canvas.Width - bandWidth) / 2, band.y);
        band.width = bandWidth;
    }

    /// <summary>Shows the line, and hides it after its display time.</summary>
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
        displayTime?.Kill();
        displayTime = Tween.Wait(seconds, hide).On(this);
    }

    /// <summary>Makes room for a newer line.</summary>
    public void upLine()
    {
        tagetEnd -= Step;
        if (startY - tagetEnd > MaxRise) hide();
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
        displayTime?.Kill();
        m_root.AnimateY(m_root.y - RiseOnLeaving, LeaveSeconds);
        AnimateAlpha(0, LeaveSeconds).Done(() =>
        {
            UpTween?.Kill();
            UIMgr.Ins.HideToast(this);
        });
    }
}
