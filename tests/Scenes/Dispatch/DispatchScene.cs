/*
 * Plays the dispatch tasks from a prepared account to the question before a refresh. The first
 * step sets up six tasks on the server and loads them into the client; the later ones tap through
 * SearchUI, SearchAddUI and SearchSelectUI. Rows are addressed by position, and the list is sorted
 * anew as tasks start and finish, so the Until conditions between the taps keep each tap on the
 * intended task.
 */
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>The dispatch tasks ("search"): two are started, one is finished for diamonds, and both are claimed.</summary>
public sealed class DispatchScene : PlayerScene<SearchUI>
{
    protected override void Steps()
    {
        Step("six tasks, one of each quality", () =>
        {
            Player.Stage(40).Team(60).Item(E_ITEM_EASY.explorePoint, 12_800).Item(E_ITEM_EASY.gem, 500).Change(static account =>
            {
                foreach (int heroId in (int[])[10001, 20001, 20301, 30301, 40001, 40002]) account.AddHero(heroId);
                foreach (var (index, task) in account.Part<DispatchState>().tasks.Index())
                {
                    // Index 0 to 5 becomes quality 1 to 6, 2 to 7 hours and a cost of 200 to 1200,
                    // so tasks[5] is the best and the longest.
                    task.quality = index + 1;
                    task.time = index + 2;
                    task.cost = 200 * (index + 1);
                    task.star = 1;
                    task.camp = task.job = 0;
                }
                // Only the strongest hero meets all conditions of the best task.
                var strongest = account.Heroes.MaxBy(hero => hero.CE)!;
                // Must follow the loop, which would otherwise reset these conditions to 1 and 0.
                var bestTask = account.Part<DispatchState>().tasks[5];
                bestTask.star = strongest.star;
                bestTask.camp = strongest.camp;
                bestTask.job = strongest.job;
            });
            // The change was made on the server, so the client fetches the tasks before the screen
            // shows them.
            Player.Await(NetworkSearch.inst.GetAllTask);
            UIMgr.Ins.OpenView<SearchUI>();
            Wait(1200);
        });
        Step("start the best task", () => Tap("SearchUI.m_list[0].m_acceptBtn"));
        Step("choose the heroes automatically", () => Tap("SearchAddUI.m_oneKey"));
        Step("send the heroes", () => Tap("SearchAddUI.m_dispatch"));
        Until("the started task is the last in the list", () => Screen.showList.Last().received);
        // Row 0 is now the task of quality 5, since the started one has moved to the end.
        Step("start the next task", () => Tap("SearchUI.m_list[0].m_acceptBtn"));
        Step("open the list of heroes", () => Tap("SearchAddUI.m_heroList[0]"));
        Step("pick two heroes", () =>
        {
            Tap("SearchSelectUI.m_heroList[0]");
            Tap("SearchSelectUI.m_heroList[5]");
        });
        Step("confirm the choice", () => Tap("SearchSelectUI.m_okBtn"));
        Step("send the heroes", () => Tap("SearchAddUI.m_dispatch"));
        Until("both tasks are running", () => Screen.showList.TakeLast(2).All(static task => task.received));
        // The best task takes seven hours, and the next one six.
        Step("six hours later, the second task is finished", () =>
        {
            // 6.1 hours are enough for the task of six hours, but leave the one of seven 0.9 hours
            // short, so it can still be finished for diamonds.
            Player.PassTime(TimeSpan.FromHours(6.1));
            Screen.m_list.scrollPane!.ScrollToBottom();
        });
        Step("finish the other task for diamonds", () =>
        {
            // The started tasks are the last two rows, the better one first.
            Tap("SearchUI.m_list[4].m_speedBtn");
            Wait(400);
            Tap("bbWindow.m_confirmBtn");
        });
        Until("a finished task is the first in the list", () => Screen.showList.First().finished);
        Step("claim all finished tasks", () => Tap(Screen.m_receiveAllBtn));
        // Both started tasks must be claimed: 6 - 2 = 4.
        Until("four of the six tasks are left", () => Screen.m_list.ChildCount == 4);
        Step("the game asks before a refresh discards a good task", () =>
        {
            UIMgr.Ins.CloseView<RewardUI>();
            // Without free refreshes left, the tap leads to a paid one; the best task still listed
            // has quality 4.
            NetworkSearch.inst.freeRefreshCount = 0;
            Tap(Screen.m_refreshBtn);
        });
    }
}
