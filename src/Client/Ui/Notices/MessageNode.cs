namespace Main;

/// <summary>One floating message.</summary>
public partial class MessageNode
{
    private const int ShownMs = 1500;
    private const float Gap = 10, MinBandWidth = 430;

    public Tween? tweener;

    public void Init(MessageInfo info)
    {
        bool hasIcon = !string.IsNullOrEmpty(info.icon);
        m_status.SelectedPage = hasIcon ? "reward" : "message";
        m_header.text = info.header;
        m_header.visible = info.header.Length > 0;
        icon = info.icon ?? "";
        title = info.describe;
        NoticeLine.FitBand(m_band, m_line.width, MinBandWidth);
        // The node may be reused while its last animation is still running.
        m_end.Stop(showsEnd: false);
        alpha = 1;
        m_show.Play();
        // A mark within the transition "end" of the layout.
        m_end.OnMark("finish", OnClear);
        TimerManager.instance.doOnce(ShownMs, DoFinish);
        SetPosition(Canvas.Width / 2, MessageUI.Ins.MessageStartY);
    }

    /// <summary>Moves the message to its position in the column. The newest message has the index 0.</summary>
    public void ResetY(int index)
    {
        clearTweener();
        x = Canvas.Width / 2;
        tweener = AnimateY(MessageUI.Ins.MessageStartY - (height + Gap) * index, .3).Done(clearTweener);
    }

    public void DoFinish() => m_end.Play();
    public void OnClear() => MessageUI.Ins.Recover(this);

    public void clearTweener()
    {
        tweener?.Kill();
        tweener = null;
    }
}
