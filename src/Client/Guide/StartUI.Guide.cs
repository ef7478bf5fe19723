using Toybox.Client;
using Hand = Toybox.Client.GuideHandStatus;
using Tip = Toybox.Client.GuideTipStatus;

namespace Main;

// Every node of the forced guide begins in the hub. Its first steps are here; the screens that they open show the others.
public partial class StartUI
{
    private static GuideManager Guide => GuideManager.inst;

    /// <summary>Nothing covers the hub, no house is being entered, and no guide is active.</summary>
    private bool IsAtRest => IsOnStage && !isLockCamera && !Guide.IsLeading && !UIMgr.Ins.ViewsOver(this).Any();

    /// <summary>Called whenever the hub is idle: during the forced guide, this starts the next node.</summary>
    public void checkGuide()
    {
        if (!Guide.isGuideForced || !IsAtRest) return;
        Guide.Resume(GuideGoals.IsDone);
        int node = Guide.guideNodeIndex;
        switch (node)
        {
            case ForcedGuide.Name:
                UIMgr.Ins.openDialog<GuideName>().Init();
                break;
            case ForcedGuide.Summon:
                // m_zh is the label of the summoning house.
                ForcedSteps.Show(delayMs: 100, node, step: 0, m_mainBtn, Hand.RightDown, Tip.Center,
                    () => ForcedSteps.Show(delayMs: 10, node, step: 1, m_zh, Hand.RightUp, Tip.Top));
                break;
            case ForcedGuide.LevelUp or ForcedGuide.Gear:
                ForcedSteps.Show(delayMs: 10, node, step: 0, m_heroBtn, Hand.LeftDown, Tip.Center,
                    () => ForcedSteps.Show(delayMs: 10, node, step: 1, m_heroUI.m_growthBtn, Hand.LeftUp, Tip.Center));
                break;
            case ForcedGuide.Shards:
                ForcedSteps.Show(delayMs: 10, node, step: 0, m_mainBtn, Hand.RightDown, Tip.Center,
                    () => ForcedSteps.Show(delayMs: 10, node, step: 1, m_bagBtn, Hand.LeftUp, Tip.Bottom));
                break;
            case ForcedGuide.IdleRewards:
                GuideToStory(node, () => ForcedSteps.Show(delayMs: 100, node, step: 1, m_mapUI.m_afkBtn, Hand.RightParallel, Tip.Center));
                break;
            case ForcedGuide.LastFight:
                GuideToStory(node, () => GuideToFight(node, Hand.RightParallel));
                break;
            case < ForcedGuide.LastFight:
                // The other fights.
                GuideToStory(node, () => GuideToFight(node, Hand.RightUp));
                break;
        }
    }

    /// <summary>Leads to the story page. The player may be there already, for example after a fight.</summary>
    private void GuideToStory(int node, Action then)
    {
        if (curBtnType == E_Start_sBtn.Story) then();
        else ForcedSteps.Show(delayMs: 10, node, step: 0, m_storyBtn, Hand.RightDown, Tip.Center, then);
    }

    private void GuideToFight(int node, Hand hand) => ForcedSteps.Show(delayMs: 100, node, step: 1, m_mapUI.m_fightBtn, hand, Tip.Center);
}
