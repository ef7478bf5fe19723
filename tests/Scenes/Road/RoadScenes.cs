/*
 * Shows screens of long-term progress: story milestones, the growth road and the divine beasts.
 * The scenes skip the play that such progress would need by changing the account on the server
 * directly. The client doesn't take part in such a change, so a request for the same data follows
 * it before the next tap or check relies on it.
 */
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The milestones of the story.</summary>
public sealed class MilestonesScene : PlayerScene<CustomsUI>
{
    protected override void Steps()
    {
        Step("two are reached", () =>
        {
            Player.Stage(14);
            UIMgr.Ins.openDialog<CustomsUI>();
            Wait(500);
        });
        Step("claim the first", () => Tap("CustomsUI.m_list[0].m_receiveBtn"));
        // The claimed milestone has to be the last entry and marked as rewarded, so this checks
        // both the claim and the new order.
        Until("it moves to the end", () => Screen.taskInfos[^1] is { id: 401, rewarded: true });
    }
}

/// <summary>The growth road: its ranks, with three tasks each.</summary>
public sealed class GrowRoadScene : PlayerScene<GrowUI>
{
    protected override void Steps()
    {
        Step("the first rank", () =>
        {
            Player.Stage(20).Team(30);
            UIMgr.Ins.openDialog<GrowUI>();
            Wait(500);
        });
        Step("a later rank", () =>
        {
            for (int i = 0; i < 8; i++) Tap(Screen.m_rightBtn);
        });
        Step("all tasks are claimed", () =>
        {
            // The tasks are only marked as rewarded on the server, without a claim for each; the
            // request below brings this to the client.
            Player.Change(static account => account.Part<GrowRoad>().info.Tasks.ForEach(static task => task.rewarded = true));
            Player.Await(NetworkMgr.inst.getGrowRoadInfo);
            // As many taps as went to the right before, so the screen is back at the first rank,
            // which is the one to be raised.
            for (int i = 0; i < 8; i++) Tap(Screen.m_leftBtn);
        });
        Step("rank up", () => Tap(Screen.m_uprankBtn));
        Until("the second rank", () => Screen.selectRankID == 2);
        Step("all ranks", () =>
        {
            // The reward window of the rank-up would otherwise lie over the button that is tapped
            // next.
            UIMgr.Ins.CloseView<RewardUI>();
            Tap(Screen.m_checkBtn);
            Wait(500);
        });
    }
}

/// <summary>The divine beasts: asleep, awake, and at the highest level.</summary>
public sealed class BeastScene : PlayerScene<BeastUI>
{
    /// <summary>The task that is claimed last, and the item for the levels of the first beast.</summary>
    private const int LastTask = 613, BeastEgg = 271;

    protected override void Steps()
    {
        Step("asleep", () =>
        {
            Player.Stage(32).Team(20);
            UIMgr.Ins.OpenView<BeastUI>();
            Wait(800);
        });
        Step("the reward of its last task", () =>
        {
            Player.Hero(10401, level: 30);
            Player.Change(static account =>
            {
                account.CountForTasks(E_TASK_TARGET.Summon, 30);
                // Only task 613 stays unclaimed, as its id equals LastTask and the comparison
                // gives false; one claim then completes the set.
                account.Part<BeastState>().beasts[0].Tasks.ForEach(static task => task.rewarded = task.id != LastTask);
            });
            Player.Await(NetworkMgr.inst.getBeastInfo);
            Wait(100);
            Tap("BeastUI.m_taskList[2].m_claimBtn");
            Wait(1500);
            Assert.True(UIMgr.Ins.isOpen<RewardUI>());
            // The beast's message must not show while the reward window is open; the next step
            // closes the window and expects the same text.
            Assert.DoesNotContain("朱雀醒来了！", UiReader.Texts());
        });
        Step("it wakes when the reward window is closed", () =>
        {
            UIMgr.Ins.CloseView<RewardUI>();
            Wait(500);
            Assert.Contains("朱雀醒来了！", UiReader.Texts());
        });
        Step("awake, and as strong as the team makes him", () =>
        {
            SetLevel(14);
            // The screen has to show more than the beast's own attack, which is computed here from
            // the client's data that SetLevel has just reloaded.
            Assert.True(int.Parse(Screen.m_prop1Value.text) > new RoleInfo(NetworkMgr.inst.m_httpBeastInfo![0]).totalAtk);
        });
        Step("a level", () =>
        {
            Player.Item(E_ITEM_EASY.gold, 5_000_000).Item(BeastEgg, 150);
            Tap(Screen.m_upgradeBtn);
            Wait(400);
        });
        Until("the skill has grown to 9 % with it", () => Screen.m_skillDesc.text.Contains("9%"));
        Step("at the top", () => SetLevel(50));
        Until("there is no price", () => !Screen.m_costRoot.visible && Screen.m_upgradeBtn.greyed);
        foreach (int beast in (int[])[2, 3])
            Step($"beast {beast}", () =>
            {
                Tap($"BeastUI.m_beastBtn{beast}");
                Wait(1500);
            });
    }

    /// <summary>
    /// Sets the level of the first beast without paying for it, and returns after the client has
    /// fetched the new value, so checks can follow directly.
    /// </summary>
    private void SetLevel(int level)
    {
        Player.Change(account => account.Part<BeastState>().beasts[0].level = level).Await(NetworkMgr.inst.getBeastInfo);
        Wait(100);
    }
}
