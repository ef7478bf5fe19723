using Toybox.Client;
using Hand = Toybox.Client.GuideHandStatus;
using Tip = Toybox.Client.GuideTipStatus;

namespace Main;

// The steps of the forced guide on the screens other than the hub, in the order in which the player sees them.

public partial class ReadyUI
{
    private const int DraggedSeat = 2, DropSeat = 4;

    private static GuideManager Guide => GuideManager.inst;

    private void CheckGuide()
    {
        if (Guide.CheckForcedGuide(2, 1)) GuideToSeat(2, row: 1, () => GuideToFight(2, 3));
        else if (Guide.CheckForcedGuide(4, 1)) GuideToSeat(4, row: 2, GuideToSwap);
        else if (Guide.CheckForcedGuide(7, 1)) GuideToFight(7, 2);
        else if (Guide.CheckForcedGuide(9, 1)) GuideToSeat(9, row: 3, () => GuideToFight(9, 3));
        else CheckMeakGuide();
    }

    /// <summary>
    /// The list begins with the heroes who have a seat. When this step runs
    /// again, its hero may already have one, and a tap would remove him.
    /// </summary>
    private void GuideToSeat(int node, int row, Action then)
    {
        bool isFree = row >= selectUids.Count(static uid => uid.Length > 0) && row < NetworkMgr.inst.m_httpRoleInfo!.Count;
        if (isFree) Guide.laterCreateGuide(100, node, 2, m_heroSelect.m_herolist1.RowOrNull(row), true, Hand.RightUp, Tip.Top, then);
        else then();
    }

    private void GuideToSwap() => ShowSwap().Forget("the guide's swap");

    private async Task ShowSwap()
    {
        // Wait until the camera stands still, because the positions of the seats are needed.
        using (UiRoot.Ins.BlockTouches("the guide's next step")) await GameTask.Delay(600);
        if (IsDisposed) return;
        var field = BattleControl.Inst;
        SeatControl[] seats = [field.teams[0].seats[DraggedSeat], field.teams[0].seats[DropSeat]];
        if (seats[0].role == null) GuideToFight(4, 4);
        else Guide.laterCreateGuide(10, 4, 3, [.. seats.Select(seat => field.battleCameraControl.ToCanvas(seat.Object.WorldPosition))], true,
            Tip.Top, () => GuideToFight(4, 4));
    }

    private void GuideToFight(int node, int step) => Guide.laterCreateGuide(100, node, step, m_fightBtn, true, Hand.RightDown, Tip.Top);
}

public partial class MapRewardUI
{
    private void CheckGuide()
    {
        var guide = GuideManager.inst;
        foreach (var (node, fightStep) in ((int, int)[])[(2, 3), (4, 4), (7, 2), (9, 3)])
            if (guide.CheckForcedGuide(node, fightStep)) guide.laterCreateGuide(100, node, fightStep + 1, m_okBtn, true, Hand.RightDown, Tip.Center);
    }
}

public partial class SummonUI
{
    private static GuideManager Guide => GuideManager.inst;

    private void CheckGuide()
    {
        if (Guide.CheckForcedGuide(3, 1)) Guide.laterCreateGuide(10, 3, 2, m_oneBtn, true, Hand.RightUp, Tip.Center);
        else if (Guide.CheckForcedGuide(3, 3)) Guide.laterCreateGuide(10, 3, 4, m_returnBtn, true, Hand.RightDown, Tip.Center);
    }

    /// <summary>If the summon fails, the node can't continue; the hub starts it again.</summary>
    private void GuideAfterFailure()
    {
        if (Guide.CheckForcedGuide(3, 2)) Guide.LaterShowWayBack(100, m_returnBtn);
    }
}

public partial class SummonResult
{
    private void CheckGuide()
    {
        if (GuideManager.inst.CheckForcedGuide(3, 2)) GuideManager.inst.laterCreateGuide(10, 3, 3, m_okBtn, true, Hand.RightUp, Tip.Center);
    }
}

public partial class HeroGrowthUI
{
    private static GuideManager Guide => GuideManager.inst;

    private void GuideLevelUp()
    {
        if (Guide.CheckForcedGuide(5, 1)) GuideToLevel(2, () => GuideToLevel(3, GuideEquip));
    }

    private void GuideToLevel(int guideStep, Action then) =>
        Guide.laterCreateGuide(50, 5, guideStep, m_upgradeBtn, true, Hand.RightParallel, Tip.Center, then);

    private void GuideEquip()
    {
        if (Guide.CheckForcedGuide(6, GuideManager.NotBegun) || Guide.CheckForcedGuide(6, 1))
            Guide.laterCreateGuide(10, 6, 2, m_equipTag, true, Hand.LeftDown, Tip.Center, Wear);

        void Wear() => Guide.laterCreateGuide(50, 6, 3, m_okEquipBtn, true, Hand.RightDown, Tip.Center, Leave);
        void Leave() => Guide.laterCreateGuide(50, 6, 4, m_backBtn, true, Hand.RightDown, Tip.Center);
    }
}

public partial class InventoryUI
{
    private void CheckGuide()
    {
        if (!GuideManager.inst.CheckForcedGuide(8, 1)) return;
        int index = filterDatas.FindIndex(static item => item.id == GuideGoals.Shards);
        if (index >= 0) m_itemList.ScrollToItem(index);
        GuideManager.inst.laterCreateGuide(10, 8, 2, m_itemList.RowOrNull(index), true, Hand.LeftUp, Tip.Bottom);
    }
}

public partial class ItemManualUI
{
    private void CheckGuide()
    {
        var guide = GuideManager.inst;
        if (guide.CheckForcedGuide(8, 2)) guide.laterCreateGuide(10, 8, 3, m_okBtn, true, Hand.LeftUp, Tip.Bottom, LeaveBag);

        void LeaveBag() => guide.LaterShowWayBack(100, UIMgr.Ins.getView<InventoryUI>()!.m_dialog.m_closeButton);
    }
}

public partial class AfkInfoUI
{
    private static GuideManager Guide => GuideManager.inst;

    /// <summary>During the forced guide, the player must claim the rewards if there are any.</summary>
    private bool IsHeldByGuide => Guide.isGuideForced && checkInfo.rewards.Length > 0;

    private void CheckGuide()
    {
        if (Guide.CheckForcedGuide(10, 1)) Guide.laterCreateGuide(100, 10, 2, m_rewardBtn, true, Hand.RightUp, Tip.Center);
    }

    /// <summary>If the claim fails, the node can't continue; the hub starts it again.</summary>
    private void GuideAfterFailure()
    {
        if (Guide.isGuideForced) close();
    }
}

public partial class AfkRewardUI
{
    /// <summary>A level-up dialog may open too. It covers the overlay, which waits until the dialog is closed.</summary>
    private void OnGuide()
    {
        if (GuideManager.inst.CheckForcedGuide(10, 2)) GuideManager.inst.laterCreateGuide(100, 10, 3, m_rewardBtn, true, Hand.RightUp, Tip.Bottom);
    }
}
