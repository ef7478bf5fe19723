using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The dispatch tasks ("search") on the player's screen: he sends heroes away for some hours, and they bring back a reward.</summary>
public sealed class DispatchScreenTests : PlayerTest
{
    private const int Gems = E_ITEM_EASY.gem;

    private static NetworkSearch Service => NetworkSearch.inst;
    private static SearchUI Screen => UIMgr.Ins.getView<SearchUI>()!;

    // The letters stand for a task's conditions: stars, camp, job. A hero is written as the conditions that he meets, "-" for none.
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
    public void The_automatic_choice_uses_one_hero_if_that_is_enough(string conditions, string availableHeroes, string? party)
    {
        // In the table, hero 10001 has job 1, and hero 10002 another one.
        var task = new SearchTaskInfo
        {
            star = conditions.Contains('s') ? 5 : 0,
            camp = conditions.Contains('c') ? 2 : 0,
            job = conditions.Contains('j') ? 1 : 0,
        };
        var heroes = availableHeroes.Split(' ').Select(hero => new HttpRoleInfo
        {
            id = hero,
            star = hero.Contains('s') ? 6 : 4,
            camp = hero.Contains('c') ? 2 : 1,
            heroId = hero.Contains('j') ? 10001 : 10002,
        });
        Assert.Equal(party?.Split(' '), SearchParty.Choose(task, [.. heroes])?.Select(hero => hero.id).ToArray());
    }

    [Fact]
    public void A_party_must_meet_the_conditions_and_can_not_be_chosen_again_while_it_is_away()
    {
        // The strongest heroes, so they are first in the list. The first digit of their ids is the camp.
        Player.Hero(10001, level: 90);
        Player.Hero(20001, level: 80);
        Open(task =>
        {
            task.star = task.job = 0;
            task.camp = 2;
        });
        Tap("SearchUI.m_list[0].m_acceptBtn");
        Tap("SearchAddUI.m_heroList[1]");
        // The first hero belongs to camp 1, but the task needs camp 2.
        Tap("SearchSelectUI.m_heroList[0]");
        Tap("SearchSelectUI.m_okBtn");
        ExpectText("所选的英雄未达到阵营条件");
        // The second hero meets the condition. A third one is too many.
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
    public void A_finished_task_shows_a_red_dot_and_its_row_disappears_only_when_the_server_has_given_the_reward()
    {
        Open(task =>
        {
            task.star = 1;
            task.camp = task.job = 0;
            // In hours.
            task.time = 1;
        });
        var task = Screen.showList.First();
        string hero = NetworkMgr.inst.m_httpRoleInfo![0].id;
        Player.Await(() => Service.OnReceivedTask(task.id, [hero]));
        Assert.False(NetworkSearch.CheckRed());
        // "Ready" means that the hero is away on a task.
        Assert.True(Service.CheckIsReady(hero));
        Player.PassTime(TimeSpan.FromMinutes(61));
        Assert.True(NetworkSearch.CheckRed());

        // On the server, the task needs another hour. So it refuses the claim.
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
    public void The_question_before_a_paid_refresh_can_be_switched_off_for_the_day()
    {
        // A refresh costs 30 diamonds, so these are enough for two.
        Player.Item(Gems, 89).Item(DispatchRules.RefreshTicket, 1);
        // Without the question whether to discard good tasks.
        SearchUI.RecordCheckStatus(isCheck: false);
        Open(_ => { });
        // A player who taps repeatedly only uses the free refreshes and pays for none.
        for (int tap = 0; tap < 6; tap++) Tap(Screen.m_refreshBtn);
        Assert.Equal(1, NetworkMgr.inst.getItemCount(DispatchRules.RefreshTicket));
        // After a pause, the tap counts and uses the ticket.
        Wait(1200);
        Tap(Screen.m_refreshBtn, thenMs: 1300);
        Assert.Equal(89, NetworkMgr.inst.getItemCount(Gems));
        Assert.Equal(0, NetworkMgr.inst.getItemCount(DispatchRules.RefreshTicket));

        // The player ticks "don't ask again today", so the next refresh is paid at once.
        Tap(Screen.m_refreshBtn);
        Tap("ShopCheckUI.m_isCheck");
        Tap("ShopCheckUI.m_define", thenMs: 1000);
        Tap(Screen.m_refreshBtn);
        Assert.Equal(29, NetworkMgr.inst.getItemCount(Gems));
        Tap(Screen.m_refreshBtn);
        ExpectText("您的钻石不足,无法刷新");

        // Somebody else who plays on this computer today is asked.
        var user = NetworkMgr.inst.account!.user;
        string ownId = user.id;
        user.id = "100999";
        Assert.True(SearchUI.checkTodayBuy);
        user.id = ownId;
        Assert.False(SearchUI.checkTodayBuy);

        string[] oldTasks = [.. Screen.showList.Select(task => task.id)];
        Player.PassTime(TimeSpan.FromDays(1));
        Wait(3000);
        // The question is asked again.
        Assert.True(SearchUI.checkTodayBuy);
        Assert.Empty(Screen.showList.Select(task => task.id).Intersect(oldTasks));
        ExpectText("免费刷新 3");
    }

    /// <param name="change">Changes each task on the server before the screen opens.</param>
    private void Open(Action<SearchTaskInfo> change)
    {
        Player.Stage(40).Change(account => account.Part<DispatchState>().tasks.ForEach(change));
        Player.Await(Service.GetAllTask);
        UIMgr.Ins.OpenView<SearchUI>();
        Wait(1500);
    }
}
