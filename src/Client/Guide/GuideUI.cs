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

    // In pixels: the hole over the target, and the ring around the hand, which has the same proportion to it everywhere.
    private const float MaxHole = 160, HoleMargin = 100, MaxRing = 280;

    // In pixels: a target up to this width, such as the label of a house, is shown completely.
    private const float MaxWidthShown = 200, ShownMargin = 24;

    // In pixels: the space that the hand needs, and the text's distances from the hole and from the edge of the screen.
    private const float HandSpace = 120, TipGap = 30, TipMargin = 200;

    private const float MaxTipHeight = 170, TipPadding = 84;

    /// <summary>How dark the mask is, from 0 to 1, when a step has no text, and when it follows a reward.</summary>
    private const float LightShade = .6f, RewardShade = .2f;

    /// <summary>Seconds until an unreachable target counts as lost; longer than any camera flight.</summary>
    private const double LostSeconds = 5;

    public GuideInfo? guideInfo;

    private bool hasHand;

    /// <summary>True while <see cref="Reaches"/> looks for what is below the overlay.</summary>
    private bool isProbing;

    /// <summary>Whether a tap would reach the target, or in a drag step, always.</summary>
    private bool isInReach;

    /// <summary>When the target was last in reach, in seconds.</summary>
    private double reachedAt;

    /// <summary>Whether the player can do the step now.</summary>
    public bool IsWaiting => guideInfo != null && visible && isInReach && !m_touchMask.touchable;

    public override void onStart()
    {
        DrawOrder = AboveScreens;
        needCache = true;
        m_maskNode.onClick.Add(OnTouchMaskClick);
    }

    public void ShowGuide(GuideInfo info, bool hasHand)
    {
        if (info.type == GuideType.None) return;
        guideInfo = info;
        this.hasHand = hasHand;
        reachedAt = GameClock.Current.RealTime;
        // The pages have the names of the enums' members.
        m_eventStatus.SelectedPage = $"{info.type}";
        m_isForced.SelectedPage = info.isForced ? "YES" : "NO";
        m_tipStatus.SelectedPage = $"{(info.message.Length == 0 ? GuideTipStatus.None : info.tipStatus)}";
        ShowText(info.message);
        // Steps without text mostly follow a reward, which the mask must not hide, least of all while its screen is open.
        bool isReward = UIMgr.Ins.isOpen<MapRewardUI>() || UIMgr.Ins.isOpen<SummonResult>();
        float shadeWithoutText = isReward ? RewardShade : LightShade;
        m_maskNode.alpha = info.message.Length > 0 ? 1 : shadeWithoutText;
        info.button?.TouchStarted.Add(PreventScroll);
        info.button?.WheelTurned.Add(PreventScroll);
        if (info.type == GuideType.Move) CreateMoveGuide(info.movePosition);
        Appear();
        // Places the hole and the hand before the first frame is drawn.
        OnUpdate();
    }

    public void CloseGuide()
    {
        ReleaseTarget();
        // Other screens aren't notified, because nothing has changed for them.
        UIMgr.Ins.CloseView<GuideUI>();
    }

    /// <summary>Jumping to another feature closes every view, including this one. After <see cref="CloseGuide"/>, no step is left here.</summary>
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
        else m_maskNode.DrawCircle(diameter: 0, x: 0, y: 0);
        isInReach = isSeen && Reaches(CentreOf(target!));
        // A list that refills its rows replaces their handlers, so add this one every frame. If it is still there, this has no effect.
        if (info.onTouchClick != null) target?.onClick.Add(info.onTouchClick);

        if (isInReach || isCovered || UiRoot.Ins.IsBlocked || UIMgr.Ins.isOpen<ConnectingUI>()) reachedAt = now;
        else if (now - reachedAt > LostSeconds) info.OnLost?.Invoke();
    }

    /// <summary>
    /// The element of the overlay that a touch hits; null lets the touch through to the screen below. The
    /// hole may show parts of neighbouring elements, but only the target can be touched through it.
    /// </summary>
    protected override UiObject? HitTest(SKPoint at)
    {
        if (isProbing) return null;
        if (base.HitTest(at) is { } hit) return hit;
        bool blocksOthers = guideInfo is { type: GuideType.Click, isForced: true };
        return blocksOthers && !Reaches(new(at.X, at.Y)) ? m_maskNode : null;
    }

    private static Vector2 CentreOf(UiObject target) => new(target.CanvasBox.MidX, target.CanvasBox.MidY);

    /// <summary>Keeps a list from scrolling the target out of the hole.</summary>
    private static void PreventScroll(UiEventArgs args) => args.SkipDefaultAction();

    private void ReleaseTarget()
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
        m_maskNode.m_show.Stop(showsEnd: false);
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
        float maxHole = target.width <= MaxWidthShown ? MathF.Max(MaxHole, target.width + ShownMargin) : MaxHole;
        float hole = Math.Min(maxHole, (int)target.width + HoleMargin), ring = hole / MaxHole * MaxRing;
        // Called every frame, but drawn again only when the target has moved or the step is new. The hand remembers its step.
        bool isHoleInPlace = m_maskNode.m_maskNode.Position == centre && m_maskNode.m_maskNode.Size == new Vector2(hole);
        if (isHoleInPlace && ReferenceEquals(m_hand.data, info)) return;
        m_maskNode.DrawCircle(hole, centre.X, centre.Y);
        m_handStatus.SelectedPage = $"{VisibleHand(info.handStatus, centre)}";
        m_hand.data = info;
        m_hand.Position = centre;
        m_hand.m_circle.Size = new(ring);
        m_hand.m_circle.Position = (m_hand.Size - m_hand.m_circle.Size) / 2;
        PlaceTip();
    }

    /// <summary>At an edge the hand changes to the side where it can be seen.</summary>
    private GuideHandStatus VisibleHand(GuideHandStatus wanted, Vector2 target)
    {
        // The enum has three heights on the right, then the same three on the left.
        const int Right = 0, Left = 1, Heights = 3, Up = 0, Down = 2;
        var (side, level) = Math.DivRem((int)wanted, Heights);
        if (target.X < HandSpace) side = Right;
        if (target.X > width - HandSpace) side = Left;
        if (target.Y < HandSpace) level = Down;
        if (target.Y > height - HandSpace) level = Up;
        return (GuideHandStatus)(side * Heights + level);
    }

    /// <summary>Makes the tip only as high as its text, because it covers the things that the text describes.</summary>
    private void ShowText(string message)
    {
        // The text is wrapped and measured at the full height first.
        m_tips.height = MaxTipHeight;
        m_tips.m_title.text = message;
        m_tips.height = MathF.Min(MaxTipHeight, m_tips.m_title.TextHeight + TipPadding);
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
        // The places closest to the hole where the text covers neither the hole nor the hand.
        float above = hole.Top - (isHandBelow ? TipGap : HandSpace) - m_tips.height;
        float below = hole.Bottom + (isHandBelow ? HandSpace : TipGap);
        bool coversHole = top > above && top < below;
        if (coversHole)
        {
            // The speaker's picture begins above the text, so its y is negative.
            bool fitsAbove = above + m_tips.m_speaker.y >= 0, fitsBelow = below + m_tips.height <= height;
            bool isAboveCloser = top - above < below - top;
            top = fitsAbove && (!fitsBelow || isAboveCloser) ? above : below;
        }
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
        else if (isInReach && (m_maskNode.IsInHole(args.Position) || IsOnContinueTip(info, args.Position))) info.button?.SimulateClick();
    }

    /// <summary>When the tip only says "tap here to continue", a tap on the tip itself counts too.</summary>
    private bool IsOnContinueTip(GuideInfo info, Vector2 at) => info.message == GuideManager.GoOn && m_tips.CanvasBox.Contains(at.X, at.Y);
}
