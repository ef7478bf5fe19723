/*
 * Two scenes claim rewards for progress that is written straight into the account on the server
 * instead of being played for. The progress is set before the screen opens, and the claims then go
 * through the buttons as a player's would.
 */
using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>The task screen: claims, chests and its three tabs.</summary>
public sealed class TaskScreenScene : PlayerScene<TaskUI>
{
    protected override void Steps()
    {
        Step("some tasks are done", () => Player.Stage(11).Change(static account =>
        {
            account.CountForTasks(E_TASK_TARGET.ClaimIdle, 2);
            account.CountForTasks(E_TASK_TARGET.LevelUpHero, 3);
        }));
        Step("open", () => Open<TaskUI>());
        Step("claim", () => Tap("TaskUI.m_taskList[0].m_btn"));
        Until("the reward is shown", () => UIMgr.Ins.isOpen<RewardUI>());
        Step("claim the next", () =>
        {
            UIMgr.Ins.getView<RewardUI>()!.close();
            // The first row is tapped again, as the next task has moved up in place of the claimed
            // one.
            Tap("TaskUI.m_taskList[0].m_btn");
            // The second reward window needs time to open; without it, getView would have nothing
            // to close.
            Wait(500);
            UIMgr.Ins.getView<RewardUI>()!.close();
        });
        Until("the first chest is ready", () => Screen.m_treasure.m_progress.value == 20);
        Step("the end of the list", () => Screen.m_taskList.scrollPane!.ScrollToBottom());
        Step("look into the last chest", () => Tap(Screen.m_treasure.m_treasure5));
        Step("the week", () => Tap(Screen.m_weekBtn));
        Step("the main line", () => Tap(Screen.m_mainBtn));
        Step("a claim that the server refuses", () =>
        {
            // Only the client's copy is marked as completed. The button then sends a claim for a
            // task that is unfinished on the server.
            Screen.curTaskInfos[1].taskCompleted = true;
            Tap("TaskUI.m_taskList[1].m_btn");
        });
    }
}

/// <summary>The rewards for the minutes played today.</summary>
public sealed class OnlineRewardsScene : PlayerScene<OnlineUI>
{
    protected override void Steps()
    {
        Step("twenty-five minutes of play", () => Player.Change(static account => account.CountForTasks(E_TASK_TARGET.OnlineMinutes, 25)));
        Step("open", () => Open<OnlineUI>());
        Step("claim", () => Tap("OnlineUI.m_list[1]"));
        Until("it is claimed", () => Find<OnlineNode2>("OnlineUI.m_list[1]").m_status.SelectedPage == "Received");
    }
}
