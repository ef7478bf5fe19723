using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

public sealed class DispatchScene : PlayerScene<SearchUI>
{
    protected override void Steps()
    {
        Step("tasks of every grade", () =>
        {
            Player.Stage(40).Team(60).Item(E_ITEM_EASY.explorePoint, 12_800).Item(E_ITEM_EASY.gem, 500).Change(static account =>
            {
                foreach (int hero in (int[])[10001, 20001, 20301, 30301, 40001, 40002]) account.AddHero(hero);
                var best = account.Heroes.MaxBy(hero => hero.CE)!;
                foreach (var (index, task) in account.Part<DispatchState>().tasks.Index())
                {
                    (task.quality, task.time, task.cost) = (index + 1, index + 2, 200 * (index + 1));
                    (task.star, task.camp, task.job) = index == 5 ? (best.star, best.camp, best.job) : (1, 0, 0);
                }
            });
            Player.Await(NetworkSearch.inst.GetAllTask);
            UIMgr.Ins.OpenView<SearchUI>();
            Wait(1200);
        });
        Step("the best task", () => Tap("SearchUI.m_list[0].m_acceptBtn"));
        Step("a party by one key", () => Tap("SearchAddUI.m_oneKey"));
        Step("sent", () => Tap("SearchAddUI.m_dispatch"));
        Until("its row is the last", () => Screen.showList.Last().received);
        Step("the next task", () => Tap("SearchUI.m_list[0].m_acceptBtn"));
        Step("by hand", () => Tap("SearchAddUI.m_heroList[0]"));
        Step("two are picked", () =>
        {
            Tap("SearchSelectUI.m_heroList[0]");
            Tap("SearchSelectUI.m_heroList[5]");
        });
        Step("back with them", () => Tap("SearchSelectUI.m_okBtn"));
        Step("sent too", () => Tap("SearchAddUI.m_dispatch"));
        Until("both rows run", () => Screen.showList.TakeLast(2).All(static task => task.received));
        Step("six hours later", () =>
        {
            Player.PassTime(TimeSpan.FromHours(6.1));
            Screen.m_list.scrollPane!.ScrollToBottom();
        });
        Step("the other one is finished at once, after a question", () =>
        {
            Tap("SearchUI.m_list[4].m_speedBtn");
            Wait(400);
            Tap("bbWindow.m_confirmBtn");
        });
        Until("it stands first", () => Screen.showList.First().finished);
        Step("all are claimed", () => Tap(Screen.m_receiveAllBtn));
        Until("their rows are gone", () => Screen.m_list.ChildCount == 4);
        Step("a refresh would drop a fine task", () =>
        {
            UIMgr.Ins.CloseView<RewardUI>();
            NetworkSearch.inst.freeRefreshCount = 0;
            Tap(Screen.m_refreshBtn);
        });
    }
}
