using Toybox.Client;
using Hand = Toybox.Client.GuideHandStatus;
using Tip = Toybox.Client.GuideTipStatus;

namespace Main;

// The steps of the forced guide on the screens other than the hub, in the order in which the player sees them.
// A screen shows its step when CheckForcedGuide says that the step before it was the last one shown.

internal static class ForcedSteps
{
    /// <summary>Points at the only element that can be touched during this step. The delay gives the screen time to appear.</summary>
    /// <param name="then">Called when the player has done the step.</param>
    public static void Show(int delayMs, int node, int step, UiObject? target, Hand hand, Tip tip, Action? then = null) =>
        GuideManager.inst.laterCreateGuide(delayMs, node, step, target, isForced: true, hand, tip, then);
}

// The screen before a fight, on which the player places his heroes.
public partial class ReadyUI
{
    // The indices of the seats between which the guide lets the player drag a hero.
    private const int DraggedSeat = 2, DropSeat = 4;

    private static GuideManager Guide => GuideManager.inst;

    private void CheckGuide()
    {
        if (Guide.CheckForcedGuide(ForcedGuide.FirstFight, 1)) GuideToSeatAndFight(ForcedGuide.FirstFight, hero: 1);
        else if (Guide.CheckForcedGuide(ForcedGuide.SecondFight, 1)) GuideToSeat(ForcedGuide.SecondFight, hero: 2, GuideToSwap);
        else if (Guide.CheckForcedGuide(ForcedGuide.ThirdFight, 1)) GuideToFight(ForcedGuide.ThirdFight, step: 2);
        else if (Guide.CheckForcedGuide(ForcedGuide.FourthFight, 1)) GuideToSeatAndFight(ForcedGuide.FourthFight, hero: 3);
        // "Meak" means "weak": the weak guides have steps on this screen too.
        else CheckMeakGuide();
    }

    private void GuideToSeatAndFight(int node, int hero) => GuideToSeat(node, hero, () => GuideToFight(node, step: 3));

    /// <summary>Lets the player tap a hero in the list, which gives him a seat.</summary>
    /// <param name="hero">The hero's place in the list, from 0.</param>
    private void GuideToSeat(int node, int hero, Action then)
    {
        // The list begins with the heroes who have a seat. When this step runs
        // again, its hero may already have one, and a tap would remove him.
        int seated = selectUids.Count(static uid => uid.Length > 0);
        bool canBeSeated = hero >= seated && hero < NetworkMgr.inst.m_httpRoleInfo!.Count;
        if (canBeSeated) ForcedSteps.Show(delayMs: 100, node, step: 2, m_heroSelect.m_herolist1.RowOrNull(hero), Hand.RightUp, Tip.Top, then);
        else then();
    }

    private void GuideToSwap() => ShowSwap().Forget("the guide's swap");

    /// <summary>Lets the player drag a hero to another seat.</summary>
    private async Task ShowSwap()
    {
        // Wait until the camera stands still, because the positions of the seats are needed.
        using (UiRoot.Ins.BlockTouches("the guide's next step")) await GameTask.Delay(600);
        if (IsDisposed) return;
        var field = BattleControl.Inst;
        var playerSeats = field.teams[0].seats;
        if (playerSeats[DraggedSeat].role == null)
        {
            ToFight();
            return;
        }
        Vector2[] way = [OnCanvas(playerSeats[DraggedSeat]), OnCanvas(playerSeats[DropSeat])];
        Guide.laterCreateGuide(delay: 10, ForcedGuide.SecondFight, guideDetailsIndex: 3, way, isForced: true, Tip.Top, ToFight);

        Vector2 OnCanvas(SeatControl seat) => field.battleCameraControl.ToCanvas(seat.Object.WorldPosition);
        void ToFight() => GuideToFight(ForcedGuide.SecondFight, step: 4);
    }

    private void GuideToFight(int node, int step) => ForcedSteps.Show(delayMs: 100, node, step, m_fightBtn, Hand.RightDown, Tip.Top);
}

// The result of a fight in the story.
public partial class MapRewardUI
{
    private void CheckGuide()
    {
        // The step of each node that started the fight.
        (int Node, int Step)[] fights =
            [(ForcedGuide.FirstFight, 3), (ForcedGuide.SecondFight, 4), (ForcedGuide.ThirdFight, 2), (ForcedGuide.FourthFight, 3)];
        foreach (var (node, step) in fights)
            if (GuideManager.inst.CheckForcedGuide(node, step)) ForcedSteps.Show(delayMs: 100, node, step + 1, m_okBtn, Hand.RightDown, Tip.Center);
    }
}

public partial class SummonUI
{
    private static GuideManager Guide => GuideManager.inst;

    private void CheckGuide()
    {
        const int Node = ForcedGuide.Summon;
        if (Guide.CheckForcedGuide(Node, 1)) ForcedSteps.Show(delayMs: 10, Node, step: 2, m_oneBtn, Hand.RightUp, Tip.Center);
        else if (Guide.CheckForcedGuide(Node, 3)) ForcedSteps.Show(delayMs: 10, Node, step: 4, m_returnBtn, Hand.RightDown, Tip.Center);
    }

    /// <summary>If the summon fails, the node can't continue; the hub starts it again.</summary>
    private void GuideAfterFailure()
    {
        if (Guide.CheckForcedGuide(ForcedGuide.Summon, 2)) Guide.LaterShowWayBack(delayMs: 100, m_returnBtn);
    }
}

public partial class SummonResult
{
    private void CheckGuide()
    {
        const int Node = ForcedGuide.Summon;
        if (GuideManager.inst.CheckForcedGuide(Node, 2)) ForcedSteps.Show(delayMs: 10, Node, step: 3, m_okBtn, Hand.RightUp, Tip.Center);
    }
}

public partial class HeroGrowthUI
{
    private static GuideManager Guide => GuideManager.inst;

    /// <summary>Lets the player level up a hero twice, and then equip him.</summary>
    private void GuideLevelUp()
    {
        if (Guide.CheckForcedGuide(ForcedGuide.LevelUp, 1)) GuideToLevelUp(step: 2, () => GuideToLevelUp(step: 3, GuideEquip));
    }

    private void GuideToLevelUp(int step, Action then) =>
        ForcedSteps.Show(delayMs: 50, ForcedGuide.LevelUp, step, m_upgradeBtn, Hand.RightParallel, Tip.Center, then);

    private void GuideEquip()
    {
        const int Node = ForcedGuide.Gear;
        // After the level-ups the hero is already shown, so the steps that lead to him are left out.
        if (Guide.CheckForcedGuide(Node, GuideManager.NotBegun) || Guide.CheckForcedGuide(Node, 1))
            ForcedSteps.Show(delayMs: 10, Node, step: 2, m_equipTag, Hand.LeftDown, Tip.Center, GuideToPutOn);

        void GuideToPutOn() => ForcedSteps.Show(delayMs: 50, Node, step: 3, m_okEquipBtn, Hand.RightDown, Tip.Center, GuideBack);
        void GuideBack() => ForcedSteps.Show(delayMs: 50, Node, step: 4, m_backBtn, Hand.RightDown, Tip.Center);
    }
}

// The bag.
public partial class InventoryUI
{
    private void CheckGuide()
    {
        if (!GuideManager.inst.CheckForcedGuide(ForcedGuide.Shards, 1)) return;
        int index = filterDatas.FindIndex(static item => item.id == GuideGoals.Shards);
        if (index >= 0) m_itemList.ScrollToItem(index);
        ForcedSteps.Show(delayMs: 10, ForcedGuide.Shards, step: 2, m_itemList.RowOrNull(index), Hand.LeftUp, Tip.Bottom);
    }
}

// The dialog that uses an item, here shards that become a hero.
public partial class ItemManualUI
{
    private void CheckGuide()
    {
        const int Node = ForcedGuide.Shards;
        if (GuideManager.inst.CheckForcedGuide(Node, 2))
            ForcedSteps.Show(delayMs: 10, Node, step: 3, m_okBtn, Hand.LeftUp, Tip.Bottom, GuideOutOfBag);

        void GuideOutOfBag() => GuideManager.inst.LaterShowWayBack(delayMs: 100, UIMgr.Ins.getView<InventoryUI>()!.m_dialog.m_closeButton);
    }
}

// The idle rewards (挂机收益) that have come together.
public partial class AfkInfoUI
{
    private static GuideManager Guide => GuideManager.inst;

    /// <summary>During the forced guide, the player must claim the rewards if there are any.</summary>
    private bool IsHeldByGuide => Guide.isGuideForced && checkInfo.rewards.Length > 0;

    private void CheckGuide()
    {
        const int Node = ForcedGuide.IdleRewards;
        if (Guide.CheckForcedGuide(Node, 1)) ForcedSteps.Show(delayMs: 100, Node, step: 2, m_rewardBtn, Hand.RightUp, Tip.Center);
    }

    /// <summary>If the claim fails, the node can't continue; the hub starts it again.</summary>
    private void GuideAfterFailure()
    {
        if (Guide.isGuideForced) close();
    }
}

// The idle rewards after the player has claimed them.
public partial class AfkRewardUI
{
    /// <summary>A level-up dialog may open too. It covers the overlay, which waits until the dialog is closed.</summary>
    private void OnGuide()
    {
        const int Node = ForcedGuide.IdleRewards;
        if (GuideManager.inst.CheckForcedGuide(Node, 2)) ForcedSteps.Show(delayMs: 100, Node, step: 3, m_rewardBtn, Hand.RightUp, Tip.Bottom);
    }
}
