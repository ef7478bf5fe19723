using Toybox.Client;

namespace Main;

/// <summary>One toast. It leaves after a second, or earlier when five newer ones have pushed it up.</summary>
public partial class NoticeLine
{
    private const float Step = 75, Highest = 300, RootY = 2, Rise = 250;
    private const double ShownSeconds = 1, MoveSeconds = .2, LeaveSeconds = .5;

    /// <summary>Where the line appeared, and where it is going.</summary>
    public float startY, tagetEnd;
    public Tween? UpTween;
    public bool inHiding;

    private Tween? period;

    public void playHide()
    {
        visible = true;
        inHiding = false;
        alpha = 1;
        m_root.y = RootY;
        startY = tagetEnd = y;
        period?.Kill();
        period = Tween.Wait(ShownSeconds, hide).On(this);
    }

    public void upLine()
    {
        tagetEnd -= Step;
        if (startY - tagetEnd > Highest) hide();
        else
        {
            UpTween?.Kill();
            UpTween = TweenMoveY(tagetEnd, MoveSeconds);
        }
    }

    public void hide()
    {
        if (inHiding) return;
        inHiding = true;
        // The line may be used again before its second would have been over.
        period?.Kill();
        m_root.TweenMoveY(m_root.y - Rise, LeaveSeconds);
        TweenFade(0, LeaveSeconds).Done(() =>
        {
            UpTween?.Kill();
            UIMgr.Ins.HideToast(this);
        });
    }
}
