using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class DispatchScreenTests : PlayerTest
{
    private const int Gems = E_ITEM_EASY.gem;

    private static NetworkSearch Service => NetworkSearch.inst;
    private static SearchUI Screen => UIMgr.Ins.getView<SearchUI>()!;

    // Each hero is given by the conditions that he meets: stars, camp, job.
    [Theory]
    [InlineData("", "- scj", "-")]
    [InlineData("s", "c s", "s")]
    [InlineData("sc", "s c sc", "sc")]
    [InlineData("sc", "s c", "c s")]
    [InlineData("sc", "s s c", "s c")]
    [InlineData("sc", "s j", null)]
    [InlineData("scj", "sc j scj", "scj")]
    [InlineData("scj", "c sj", "sj c")]
    [InlineData("scj", "s c j", null)]
    public void One_key_picks_the_smallest_party_that_fits(string conditions, string idle, string? party)
    {
        var task = new SearchTaskInfo
        {
            star = conditions.Contains('s') ? 5 : 0, camp = conditions.Contains('c') ? 2 : 0,
            job = conditions.Contains('j') ? 1 : 0
        };
        var heroes = idle.Split(' ').Select(hero => new HttpRoleInfo
        {
            id = hero, star = hero.Contains('s') ? 6 : 4, camp = hero.Contains('c') ? 2 : 1, heroId = hero.Contains('j') ? 10001 : 10002,
        });
        Assert.Equal(party?.Split(' '), SearchParty.Choose(task, [.. heroes])?.Select(hero => hero.id).ToArray());
    }

    [Fact]
    public void A_wrong_party_is_refused_and_a_sent_one_is_grey_for_the_next_task()
    {
        Player.Hero(10001, level: 90);
        Player.Hero(20001, level: 80);
        Open(task => (task.star, task.camp, task.job) = (0, 2, 0));
        Tap("SearchUI.m_list[0].m_acceptBtn");
        Tap("SearchAddUI.m_heroList[1]");
        Tap("SearchSelectUI.m_heroList[0]");
        Tap("SearchSelectUI.m_okBtn");
        ExpectText("所选的英雄未达到阵营条件");
        Tap("SearchSelectUI.m_heroList[1]");
        Tap("SearchSelectUI.m_heroList[2]");
        ExpectText("最多出阵两个英雄");
        Tap("SearchSelectUI.m_okBtn");
        Tap("SearchAddUI.m_dispatch");
        Assert.True(Screen.showList.Last().received);

        Tap("SearchUI.m_list[0].m_acceptBtn");
        Tap("SearchAddUI.m_heroList[0]");
        var entries = ((UiList)UiPath.Find("SearchSelectUI.m_heroList"))._children.Cast<SearchHeroSelect>();
        Assert.Equal([10001, 20001], entries.Where(entry => !entry.touchable).Select(entry => entry.roleInfo.heroId));
    }

    [Fact]
    public void A_task_that_runs_out_lights_the_dot_and_its_row_leaves_only_when_it_is_paid()
    {
        Open(task => (task.star, task.camp, task.job, task.time) = (1, 0, 0, 1));
        var task = Screen.showList.First();
        string hero = NetworkMgr.inst.m_httpRoleInfo![0].id;
        Player.Await(() => Service.OnReceivedTask(task.id, [hero]));
        Assert.False(NetworkSearch.CheckRed());
        Assert.True(Service.CheckIsReady(hero));
        Player.PassTime(TimeSpan.FromMinutes(61));
        Assert.True(NetworkSearch.CheckRed());

        Player.Change(account => account.Part<DispatchState>().tasks.ForEach(stored => stored.finishTime += DispatchRules.HourMs));
        Tap("SearchUI.m_list[0].m_receiveBtn");
        Assert.Contains(task.id, Screen.showList.Select(shown => shown.id));
        ExpectText("英雄们还没有回来");
        Player.PassTime(TimeSpan.FromHours(1));
        Tap("SearchUI.m_list[0].m_receiveBtn");
        Assert.DoesNotContain(task.id, Screen.showList.Select(shown => shown.id));
        Assert.False(NetworkSearch.CheckRed());
        Assert.False(Service.CheckIsReady(hero));
    }

    [Fact]
    public void A_paid_refresh_asks_until_the_player_waives_it_for_the_day()
    {
        Player.Item(Gems, 89).Item(DispatchRules.RefreshTicket, 1);
        SearchUI.RecordCheckStatus(false);
        Open(_ => { });
        // A player who taps repeatedly only uses the free refreshes and pays for none.
        for (int i = 0; i < 6; i++) Tap(Screen.m_refreshBtn);
        Assert.Equal(1, NetworkMgr.inst.getItemCount(DispatchRules.RefreshTicket));
        Wait(1200);
        Tap(Screen.m_refreshBtn, thenMs: 1300);
        Assert.Equal((89, 0), (NetworkMgr.inst.getItemCount(Gems), NetworkMgr.inst.getItemCount(DispatchRules.RefreshTicket)));

        Tap(Screen.m_refreshBtn);
        Tap("ShopCheckUI.m_isCheck");
        Tap("ShopCheckUI.m_define", thenMs: 1000);
        Tap(Screen.m_refreshBtn);
        Assert.Equal(29, NetworkMgr.inst.getItemCount(Gems));
        Tap(Screen.m_refreshBtn);
        ExpectText("您的钻石不足,无法刷新");

        string[] yesterday = [.. Screen.showList.Select(task => task.id)];
        Player.PassTime(TimeSpan.FromDays(1));
        Wait(3000);
        Assert.True(SearchUI.checkTodayBuy);
        Assert.Empty(Screen.showList.Select(task => task.id).Intersect(yesterday));
        ExpectText("免费刷新 3");
    }

    private void Open(Action<SearchTaskInfo> shape)
    {
        Player.Stage(40).Change(account => account.Part<DispatchState>().tasks.ForEach(shape));
        Player.Await(Service.GetAllTask);
        UIMgr.Ins.OpenView<SearchUI>();
        Wait(1500);
    }
}
