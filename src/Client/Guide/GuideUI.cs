using SkiaSharp;
using Toybox.Client;

namespace Main;

/// <summary>
/// The overlay for one step of a guide: a dark mask with a hole, a hand and a tip. The hole
/// follows its target. While a reward or a question covers the target, the overlay is hidden.
/// </summary>
public partial class GuideUI
{
    private const int AboveScreens = 110_000;
    private const float WidestHole = 160, HoleMargin = 100, WidestRing = 280, HandReach = 120, TipGap = 30, TipMargin = 200;
    private const float WidestSign = 200, SignMargin = 24;
    private const float TallestTip = 170, TipPadding = 84;
    private const float LightShade = .6f, RewardShade = .2f;

    /// <summary>Seconds until an unreachable target counts as lost; longer than any camera flight.</summary>
    private const double LostSeconds = 5;

    public GuideInfo? guideInfo;

    private bool hasHand, isProbing, isInReach;
    private double reachedAt;

    /// <summary>Whether the player can do the step now.</summary>
    public bool IsWaiting => guideInfo != null && visible && isInReach && !m_touchMask.touchable;

    public override void onStart()
    {
        DrawOrder = AboveScreens;
        needCache = true;
        m_maskNode.onClick.Add(OnTouchMaskClick);
    }

    public void ShowGuide(GuideInfo info, bool isHand)
    {
        if (info.type == GuideType.None) return;
        (guideInfo, hasHand, reachedAt) = (info, isHand, GameClock.Current.RealTime);
        m_eventStatus.SelectedPage = $"{info.type}";
        m_isForced.SelectedPage = info.isForced ? "YES" : "NO";
        m_tipStatus.SelectedPage = $"{(info.message.Length == 0 ? GuideTipStatus.None : info.tipStatus)}";
        SayInTip(info.message);
        // Steps without text mostly follow a reward, which the mask must not hide, least of all while its screen is open.
        bool isReward = UIMgr.Ins.isOpen<MapRewardUI>() || UIMgr.Ins.isOpen<SummonResult>();
        m_maskNode.alpha = info.message.Length > 0 ? 1 : isReward ? RewardShade : LightShade;
        info.button?.TouchStarted.Add(PreventScroll);
        info.button?.WheelTurned.Add(PreventScroll);
        if (info.type == GuideType.Move) CreateMoveGuide(info.movePosition);
        Appear();
        OnUpdate();
    }

    public void CloseGuide()
    {
        Forget();
        // Other screens aren't notified, because nothing has changed for them.
        UIMgr.Ins.CloseView<GuideUI>();
    }

    /// <summary>Jumping to another feature closes every view, including this one.</summary>
    public override void onClosed() => guideInfo?.OnLost?.Invoke();

    public override void OnUpdate()
    {
        if (guideInfo is not { type: GuideType.Click, button: var target } info) return;
        double now = GameClock.Current.RealTime;
        bool isCovered = target is { IsOnStage: true } && UIMgr.Ins.ViewsOver(target).Any(static view => view is not (GuideUI or ConnectingUI));
        if (!visible && !isCovered) Appear();
        visible = !isCovered;

        bool isSeen = target != null && UiReader.IsVisible(target);
        m_hand.visible = isSeen && hasHand;
        if (isSeen) PointAt(target!, info);
        else m_maskNode.DrawCircle(0, 0, 0);
        isInReach = isSeen && Reaches(CentreOf(target!));
        // A list that refills its rows replaces their handlers, so add this one every frame.
        if (info.onTouchClick != null) target?.onClick.Add(info.onTouchClick);

        if (isInReach || isCovered || UiRoot.Ins.IsBlocked || UIMgr.Ins.isOpen<ConnectingUI>()) reachedAt = now;
        else if (now - reachedAt > LostSeconds) info.OnLost?.Invoke();
    }

    /// <summary>The hole may show parts of neighbouring elements, but only the target can be touched through it.</summary>
    protected override UiObject? HitTest(SKPoint at)
    {
        if (isProbing) return null;
        if (base.HitTest(at) is { } hit) return hit;
        return guideInfo is { type: GuideType.Click, isForced: true } && !Reaches(new(at.X, at.Y)) ? m_maskNode : null;
    }

    private static Vector2 CentreOf(UiObject target) => new(target.CanvasBox.MidX, target.CanvasBox.MidY);

    /// <summary>Keeps a list from scrolling the target out of the hole.</summary>
    private static void PreventScroll(UiEventArgs args) => args.SkipDefaultAction();

    private void Forget()
    {
        m_hand2.ClearSequence();
        if (guideInfo is { button: { } target } info)
        {
            if (info.onTouchClick != null) target.onClick.Remove(info.onTouchClick);
            target.TouchStarted.Remove(PreventScroll);
            target.WheelTurned.Remove(PreventScroll);
        }
        guideInfo = null;
    }

    /// <summary>Blocks touches until the mask has faded in. That takes longer than the second half of a double tap.</summary>
    private void Appear()
    {
        visible = true;
        m_maskNode.m_show.Stop(false);
        m_touchMask.touchable = guideInfo!.isForced;
        if (guideInfo.isForced) m_maskNode.m_show.Play(() => m_touchMask.touchable = false);
        m_tips.m_show.Play();
    }

    private void CreateMoveGuide(Vector2[] way)
    {
        isInReach = true;
        m_maskNode.DrawSquare(way);
        m_hand2.DoMove(way);
        PlaceTip();
    }

    private void PointAt(UiObject target, GuideInfo info)
    {
        var centre = Vector2.Round(CentreOf(target));
        // The label of a house is only a little wider, so the hole can show all of it.
        float widest = target.width <= WidestSign ? MathF.Max(WidestHole, target.width + SignMargin) : WidestHole;
        float hole = Math.Min(widest, (int)target.width + HoleMargin), ring = hole / WidestHole * WidestRing;
        if (m_maskNode.m_maskNode.Position == centre && m_maskNode.m_maskNode.Size == new Vector2(hole) && m_hand.data == (object)info) return;
        m_maskNode.DrawCircle(hole, centre.X, centre.Y);
        m_handStatus.SelectedPage = $"{OnCanvas(info.handStatus, centre)}";
        m_hand.data = info;
        m_hand.Position = centre;
        m_hand.m_circle.Size = new(ring);
        m_hand.m_circle.Position = (m_hand.Size - m_hand.m_circle.Size) / 2;
        PlaceTip();
    }

    /// <summary>At an edge the hand changes to the side where it can be seen.</summary>
    private GuideHandStatus OnCanvas(GuideHandStatus wanted, Vector2 at)
    {
        const int Heights = 3, Up = 0, Down = 2;
        var (side, level) = Math.DivRem((int)wanted, Heights);
        if (at.X < HandReach) side = 0;
        if (at.X > width - HandReach) side = 1;
        if (at.Y < HandReach) level = Down;
        if (at.Y > height - HandReach) level = Up;
        return (GuideHandStatus)(side * Heights + level);
    }

    /// <summary>Makes the tip only as high as its text, because it covers the things that the text describes.</summary>
    private void SayInTip(string message)
    {
        m_tips.height = TallestTip;
        m_tips.m_title.text = message;
        m_tips.height = MathF.Min(TallestTip, m_tips.m_title.TextHeight + TipPadding);
    }

    /// <summary>Puts the text where the step wants it, but not over the hole or the hand.</summary>
    private void PlaceTip()
    {
        float top = guideInfo!.tipStatus switch
        {
            GuideTipStatus.Top => TipMargin,
            GuideTipStatus.Bottom => height - TipMargin - m_tips.height,
            _ => (height - m_tips.height) / 2,
        };
        var hole = m_maskNode.m_maskNode.CanvasBox;
        bool isHandBelow = m_handStatus.SelectedPage.EndsWith("Down", StringComparison.Ordinal);
        float above = hole.Top - (isHandBelow ? TipGap : HandReach) - m_tips.height, below = hole.Bottom + (isHandBelow ? HandReach : TipGap);
        // The speaker's picture is higher than the text.
        bool fitsAbove = above + m_tips.m_speaker.y >= 0, fitsBelow = below + m_tips.height <= height;
        if (top > above && top < below) top = fitsAbove && (!fitsBelow || top - above < below - top) ? above : below;
        m_tips.y = top;
    }

    /// <summary>Whether a touch at this place would reach the target if the overlay weren't there.</summary>
    private bool Reaches(Vector2 at)
    {
        isProbing = true;
        var hit = UiStage.Current.HitTest(at);
        isProbing = false;
        while (hit != null && hit != guideInfo!.button) hit = hit.Parent;
        return hit != null;
    }

    private void OnTouchMaskClick(UiEventArgs args)
    {
        if (guideInfo is not { } info) return;
        if (info.isArbitClick) info.onTouchClick?.Invoke();
        // A tap anywhere in the hole counts for the target, even if something else, like a house's label, lies over it.
        else if (isInReach && (m_maskNode.IsInHole(args.Position) || IsOnInvitingTip(info, args.Position))) info.button?.SimulateClick();
    }

    /// <summary>When the tip only says "tap here to continue", a tap on the tip itself counts too.</summary>
    private bool IsOnInvitingTip(GuideInfo info, Vector2 at) => info.message == GuideManager.GoOn && m_tips.CanvasBox.Contains(at.X, at.Y);
}
