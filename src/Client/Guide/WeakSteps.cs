using Toybox.Client;
using Hand = Toybox.Client.GuideHandStatus;
using Tip = Toybox.Client.GuideTipStatus;

namespace Main;

// The steps of the weak guides, which show a feature when it is unlocked. Each guide begins
// on the story page. Its next steps are shown by the screens that the player opens from there.

internal static class WeakSteps
{
    /// <summary>Points at the only element that can be touched during this step. The delay gives the screen time to appear.</summary>
    /// <param name="then">Called when the player has done the step.</param>
    public static void Show(int delayMs, int guide, int step, UiObject? target, Hand hand, Tip tip, Action? then = null) =>
        GuideManager.inst.laterCreateMeakGuide(delayMs, guide, step, target, isForced: true, isArbit: false, hand, tip, then);

    /// <summary>Shows the step if its guide is running and hasn't reached it yet.</summary>
    public static void ShowIfDue(int delayMs, int guide, int step, UiObject? target, Hand hand, Tip tip, Action? then = null)
    {
        if (GuideManager.inst.CheckWeakGuideNext(guide, step)) Show(delayMs, guide, step, target, hand, tip, then);
    }
}

// The story page of the hub.
public partial class MapUI
{
    /// <summary>When several features are unlocked at once, their guides follow each other in this order.</summary>
    private static readonly int[] WeakGuideOrder =
        [WeakGuide.QuickClaim, WeakGuide.Arena, WeakGuide.Tower, WeakGuide.Instances, WeakGuide.Dispatch, WeakGuide.Boss,
            WeakGuide.Expedition, WeakGuide.Phantom];

    /// <summary>Starts at most one weak ("Meak") guide.</summary>
    private void CheckMeakGuide()
    {
        if (GuideManager.inst.IsLeading || startUI is not { } hub) return;
        // The arena is unlocked together with chapter 2. Its guide would cover the globe's animation, and point at a button that is still blocked.
        int delayMs = Earth?.IsNew(cfg.chapter) == true ? EarthControl.NewChapterMs : 100;
        const int None = 0;
        int guide = Array.Find(WeakGuideOrder, static guide => GuideManager.inst.CheckWeakGuide(guide) && CanDoSteps(guide));
        switch (guide)
        {
            case None: break;
            case WeakGuide.QuickClaim: WeakSteps.Show(delayMs, guide, step: 0, m_quickBtn, Hand.LeftDown, Tip.Center); break;
            case WeakGuide.Dispatch: WeakSteps.Show(delayMs, guide, step: 0, m_searchBtn, Hand.LeftDown, Tip.Center); break;
            // The labels of the arena, the tower and the adventures in the town.
            case WeakGuide.Arena: ToHouse(hub.m_jjc, Hand.RightUp, Tip.Center); break;
            case WeakGuide.Tower: ToHouse(hub.m_wjjq, Hand.LeftUp, Tip.Center); break;
            default: ToHouse(hub.m_mxtz, Hand.LeftUp, Tip.Bottom); break;
        }

        void ToHouse(cityBtn label, Hand hand, Tip tip)
        {
            // The feature may have been unlocked after the hub was opened.
            hub.setSystemLock();
            WeakSteps.Show(delayMs, guide, step: 0, hub.m_trailBtn, Hand.RightDown, Tip.Center,
                () => WeakSteps.Show(delayMs: 500, guide, step: 1, label, hand, tip));
        }
    }

    /// <summary>The guide to the errands (探索任务) waits until the player has the heroes for one of them.</summary>
    private static bool CanDoSteps(int guide) =>
        guide != WeakGuide.Dispatch || NetworkSearch.inst.noOperated.Exists(NetworkSearch.inst.CanTake);

    /// <summary>
    /// The page has a hand of its own, which points at the next fight. It is hidden while a guide shows one, and while the
    /// globe turns to a new chapter, because the button takes no taps then.
    /// </summary>
    private void CheckGuideHand()
    {
        bool canFight = HasNeededLevel && !IsOver && UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.StroyBattle);
        m_hand.visible = canFight && !UiRoot.Ins.IsBlocked && GuideManager.inst is { isGuideForced: false, isWeakGuides: false };
    }
}

public partial class AfkQuickUI
{
    private void CheckGuide() => WeakSteps.ShowIfDue(delayMs: 100, WeakGuide.QuickClaim, step: 1, m_quickBtn, Hand.RightDown, Tip.Top);
}

public partial class SearchUI
{
    /// <summary>The best tasks come first, but need heroes that a beginner doesn't have.</summary>
    private void CheckGuide()
    {
        if (!GuideManager.inst.CheckWeakGuideNext(WeakGuide.Dispatch, guideDetailsIndex: 1)) return;
        var row = Rows.Find(static row => !row.taskInfo.received && Service.CanTake(row.taskInfo));
        if (row != null) m_list.ScrollToItem(m_list.IndexOfChild(row));
        WeakSteps.Show(delayMs: 400, WeakGuide.Dispatch, step: 1, row?.m_acceptBtn, Hand.LeftDown, Tip.Bottom);
    }
}

public partial class SearchAddUI
{
    private void CheckGuide() => WeakSteps.ShowIfDue(delayMs: 100, WeakGuide.Dispatch, step: 2, m_oneKey, Hand.LeftDown, Tip.Bottom);
}

public partial class ReadyUI
{
    private void CheckMeakGuide()
    {
        // PVP is the arena.
        if (battleMode != E_BATTLE_STAGE.PVP) return;
        WeakSteps.ShowIfDue(delayMs: 100, WeakGuide.Arena, step: 3, m_okformBtn, Hand.RightUp, Tip.Top,
            () => WeakSteps.Show(delayMs: 100, WeakGuide.Arena, step: 4, m_fightBtn, Hand.RightDown, Tip.Top));
    }
}

public partial class TowerUI
{
    private void CheckGuide() => WeakSteps.ShowIfDue(delayMs: 100, WeakGuide.Tower, step: 2, m_fright, Hand.RightDown, Tip.Center);
}

public partial class AdventureUI
{
    private void CheckGuide()
    {
        int[] guideOfTile = [WeakGuide.Instances, WeakGuide.Expedition, WeakGuide.Boss, WeakGuide.Phantom];
        foreach (var (tile, guide) in guideOfTile.Index())
        {
            // The last tile is at the bottom of the screen.
            var tip = guide == WeakGuide.Phantom ? Tip.Top : Tip.Bottom;
            WeakSteps.ShowIfDue(delayMs: 100, guide, step: 2, m_list.RowOrNull(tile), Hand.RightUp, tip);
        }
    }
}

public partial class StuffUI
{
    private void CheckGuide() =>
        WeakSteps.ShowIfDue(delayMs: 500, WeakGuide.Instances, step: 3, (m_stuffList.RowOrNull(0) as StuffNode)?.m_btn, Hand.LeftUp, Tip.Bottom);
}

public partial class BossUI
{
    private void CheckGuide() => WeakSteps.ShowIfDue(delayMs: 100, WeakGuide.Boss, step: 3, m_startChallenge, Hand.RightUp, Tip.Center);
}

public partial class ExploreUI
{
    private void CheckGuide()
    {
        // The first floor is at the bottom of the list.
        var firstFloor = m_list.RowOrNull(m_list.numItems - 1) as ExploreAltarList;
        WeakSteps.ShowIfDue(delayMs: 100, WeakGuide.Expedition, step: 3, firstFloor?.m_list.RowOrNull(0), Hand.RightDown, Tip.Bottom);
    }
}

public partial class ExploreMonster
{
    private void CheckGuide() => WeakSteps.ShowIfDue(delayMs: 100, WeakGuide.Expedition, step: 4, m_open, Hand.RightDown, Tip.Bottom);
}

public partial class IntegralView
{
    /// <summary>
    /// Whether the guide still has to explain how to fight. Until then, no opponent retreats, not even
    /// the first one in the list, who is the weakest.
    /// </summary>
    private static bool IsGuided => GuideManager.inst.CheckWeakGuideNext(WeakGuide.Arena, guideDetailsIndex: 3);

    private void CheckGuide() =>
        WeakSteps.ShowIfDue(delayMs: 500, WeakGuide.Arena, step: 2, (m_integrals.RowOrNull(0) as IntegralNode)?.m_challenge, Hand.LeftUp, Tip.Bottom);
}

public partial class PhantomUI
{
    private void CheckGuide() => WeakSteps.ShowIfDue(delayMs: 100, WeakGuide.Phantom, step: 3, m_challenge, Hand.RightDown, Tip.Center);
}
