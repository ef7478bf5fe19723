using Toybox.Client;
using Hand = Toybox.Client.GuideHandStatus;
using Tip = Toybox.Client.GuideTipStatus;

namespace Main;

// Every node of the forced guide begins in the hub, and goes on here until another screen takes over.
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
            case GuideManager.NameNode:
                UIMgr.Ins.openDialog<GuideName>().Init();
                break;
            case 3:
                Guide.laterCreateGuide(100, node, 0, m_mainBtn, true, Hand.RightDown, Tip.Center,
                    () => Guide.laterCreateGuide(10, node, 1, m_zh, true, Hand.RightUp, Tip.Top));
                break;
            case 5 or 6:
                Guide.laterCreateGuide(10, node, 0, m_heroBtn, true, Hand.LeftDown, Tip.Center,
                    () => Guide.laterCreateGuide(10, node, 1, m_heroUI.m_growthBtn, true, Hand.LeftUp, Tip.Center));
                break;
            case 8:
                Guide.laterCreateGuide(10, node, 0, m_mainBtn, true, Hand.RightDown, Tip.Center,
                    () => Guide.laterCreateGuide(10, node, 1, m_bagBtn, true, Hand.LeftUp, Tip.Bottom));
                break;
            case 10:
                GuideToStory(node, () => Guide.laterCreateGuide(100, node, 1, m_mapUI.m_afkBtn, true, Hand.RightParallel, Tip.Center));
                break;
            case GuideManager.LastNode when curBtnType == E_Start_sBtn.Story:
                GuideToFight(node, Hand.RightParallel);
                break;
            case <= GuideManager.LastNode:
                GuideToStory(node, () => GuideToFight(node, Hand.RightUp));
                break;
        }
    }

    private void GuideToStory(int node, Action then) => Guide.laterCreateGuide(10, node, 0, m_storyBtn, true, Hand.RightDown, Tip.Center, then);

    private void GuideToFight(int node, Hand hand) => Guide.laterCreateGuide(100, node, 1, m_mapUI.m_fightBtn, true, hand, Tip.Center);
}
