using Toybox.Client;
using Hand = Toybox.Client.GuideHandStatus;
using Tip = Toybox.Client.GuideTipStatus;

namespace Main;

// The steps of the weak guides. Each begins on the story page.

internal static class WeakSteps
{
    public static void Show(int delay, int guide, int step, UiObject? target, Hand hand, Tip tip, Action? then = null) =>
        GuideManager.inst.laterCreateMeakGuide(delay, guide, step, target, true, false, hand, tip, then);

    /// <summary>Shows the step if its guide is running and hasn't reached it yet.</summary>
    public static void ShowIfDue(int delay, int guide, int step, UiObject? target, Hand hand, Tip tip, Action? then = null)
    {
        if (GuideManager.inst.CheckWeakGuideNext(guide, step)) Show(delay, guide, step, target, hand, tip, then);
    }
}

public partial class MapUI
{
    private static readonly int[] WeakOrder =
        [WeakGuide.QuickClaim, WeakGuide.Arena, WeakGuide.Tower, WeakGuide.Instances, WeakGuide.Dispatch, WeakGuide.Boss,
            WeakGuide.Expedition, WeakGuide.Phantom];

    /// <summary>Starts at most one guide.</summary>
    private void CheckMeakGuide()
    {
        if (GuideManager.inst.IsLeading || startUI is not { } hub) return;
        int guide = Array.Find(WeakOrder, static guide => GuideManager.inst.CheckWeakGuide(guide) && CanFollow(guide));
        switch (guide)
        {
            case 0: break;
            case WeakGuide.QuickClaim: WeakSteps.Show(100, guide, 0, m_quickBtn, Hand.LeftDown, Tip.Center); break;
            case WeakGuide.Dispatch: WeakSteps.Show(100, guide, 0, m_searchBtn, Hand.LeftDown, Tip.Center); break;
            case WeakGuide.Arena: ToHouse(hub.m_jjc, Hand.RightUp, Tip.Center); break;
            case WeakGuide.Tower: ToHouse(hub.m_wjjq, Hand.LeftUp, Tip.Center); break;
            default: ToHouse(hub.m_mxtz, Hand.LeftUp, Tip.Bottom); break;
        }

        void ToHouse(cityBtn label, Hand hand, Tip tip)
        {
            // The feature may have been unlocked after the hub was opened.
            hub.setSystemLock();
            WeakSteps.Show(100, guide, 0, hub.m_trailBtn, Hand.RightDown, Tip.Center, () => WeakSteps.Show(500, guide, 1, label, hand, tip));
        }
    }

    /// <summary>A guide to something that the player can't do yet starts later.</summary>
    private static bool CanFollow(int guide) => guide != WeakGuide.Dispatch || NetworkSearch.inst.noOperated.Exists(NetworkSearch.inst.CanTake);

    /// <summary>Hides the page's own hand while a guide shows one.</summary>
    private void CheckGuideHand() => m_hand.visible = IsOpenToPlayer && !IsOver
        && UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.StroyBattle) && GuideManager.inst is { isGuideForced: false, isWeakGuides: false };
}

public partial class AfkQuickUI
{
    private void CheckGuide() => WeakSteps.ShowIfDue(100, WeakGuide.QuickClaim, 1, m_quickBtn, Hand.RightDown, Tip.Top);
}

public partial class SearchUI
{
    /// <summary>The best tasks come first, but need heroes that a beginner doesn't have.</summary>
    private void CheckGuide()
    {
        if (!GuideManager.inst.CheckWeakGuideNext(WeakGuide.Dispatch, 1)) return;
        var row = Rows.Find(static row => !row.taskInfo.received && Service.CanTake(row.taskInfo));
        if (row != null) m_list.ScrollToItem(m_list.IndexOfChild(row));
        WeakSteps.Show(400, WeakGuide.Dispatch, 1, row?.m_acceptBtn, Hand.LeftDown, Tip.Bottom);
    }
}

public partial class SearchAddUI
{
    private void CheckGuide() => WeakSteps.ShowIfDue(100, WeakGuide.Dispatch, 2, m_oneKey, Hand.LeftDown, Tip.Bottom);
}

public partial class ReadyUI
{
    private void CheckMeakGuide()
    {
        if (battleMode != E_BATTLE_STAGE.PVP) return;
        WeakSteps.ShowIfDue(100, WeakGuide.Arena, 3, m_okformBtn, Hand.RightUp, Tip.Top,
            () => WeakSteps.Show(100, WeakGuide.Arena, 4, m_fightBtn, Hand.RightDown, Tip.Top));
    }
}

public partial class TowerUI
{
    private void CheckGuide() => WeakSteps.ShowIfDue(100, WeakGuide.Tower, 2, m_fright, Hand.RightDown, Tip.Center);
}

public partial class AdventureUI
{
    private void CheckGuide()
    {
        int[] byTile = [WeakGuide.Instances, WeakGuide.Expedition, WeakGuide.Boss, WeakGuide.Phantom];
        foreach (var (tile, guide) in byTile.Index())
            WeakSteps.ShowIfDue(100, guide, 2, m_list.RowOrNull(tile), Hand.RightUp, guide == WeakGuide.Phantom ? Tip.Top : Tip.Bottom);
    }
}

public partial class StuffUI
{
    private void CheckGuide() =>
        WeakSteps.ShowIfDue(500, WeakGuide.Instances, 3, (m_stuffList.RowOrNull(0) as StuffNode)?.m_btn, Hand.LeftUp, Tip.Bottom);
}

public partial class BossUI
{
    private void CheckGuide() => WeakSteps.ShowIfDue(100, WeakGuide.Boss, 3, m_startChallenge, Hand.RightUp, Tip.Center);
}

public partial class ExploreUI
{
    private void CheckGuide()
    {
        var firstFloor = m_list.RowOrNull(m_list.numItems - 1) as ExploreAltarList;
        WeakSteps.ShowIfDue(100, WeakGuide.Expedition, 3, firstFloor?.m_list.RowOrNull(0), Hand.RightDown, Tip.Bottom);
    }
}

public partial class ExploreMonster
{
    private void CheckGuide() => WeakSteps.ShowIfDue(100, WeakGuide.Expedition, 4, m_open, Hand.RightDown, Tip.Bottom);
}

public partial class IntegralView
{
    /// <summary>The first opponent is the weakest. During the guide he doesn't retreat, because the guide explains how to fight.</summary>
    private static bool IsGuided => GuideManager.inst.CheckWeakGuideNext(WeakGuide.Arena, 3);

    private void CheckGuide() =>
        WeakSteps.ShowIfDue(500, WeakGuide.Arena, 2, (m_integrals.RowOrNull(0) as IntegralNode)?.m_challenge, Hand.LeftUp, Tip.Bottom);
}

public partial class PhantomUI
{
    private void CheckGuide() => WeakSteps.ShowIfDue(100, WeakGuide.Phantom, 3, m_challenge, Hand.RightDown, Tip.Center);
}
