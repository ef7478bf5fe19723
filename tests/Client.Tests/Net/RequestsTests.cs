using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary><see cref="Requests"/>: changes by the player, reads, and the repetition of reads after a lost connection.</summary>
public sealed class RequestsTests
{
    [Fact]
    public void An_identical_change_is_ignored_while_the_first_one_runs_and_a_failure_is_shown_once()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        string hero = client.Net.m_httpRoleInfo![0].id;
        // With "wait", an overlay blocks the screen until the reply comes.
        Task<bool> LevelUp(bool wait) => Requests.Change("hero.LevelUp", new { id = hero, level = 1 }, wait: wait);
        server.SetItem(client.Uid, E_ITEM_EASY.heroExp, 1000);
        bool[] outcomes = client.Do(_ => Task.WhenAll(LevelUp(wait: true), LevelUp(wait: true)));
        Assert.Equal([true, false], outcomes);
        Assert.Equal(2, client.Net.getRoleInfo(hero)!.level);

        server.SetItem(client.Uid, E_ITEM_EASY.heroExp, 0);
        Assert.False(client.Do(_ =>
        {
            var change = LevelUp(wait: false);
            Assert.Null(client.Screens.WaitingFor);
            return change;
        }));
        server.Stop();
        Assert.False(client.Do(_ => LevelUp(wait: true)));
        Assert.False(client.Do(_ =>
            Requests.Refresh<HttpHeroLimit>("user.MaxHeroCount", request: null, _ => Assert.Fail("There was no reply to store."))));
        // One message for each failed change. The failed read shows none.
        Assert.Equal(["英雄经验不足", "连接不上服务器"], client.Screens.Toasts);
        Assert.Null(client.Screens.WaitingFor);
    }

    [Theory, InlineData(E_HttpEvent.REFRESH_CHAT), InlineData(E_HttpEvent.REFRESH_GROWROAD), InlineData(E_HttpEvent.REFRESH_RENT)]
    public void A_login_fails_if_the_connection_is_lost_in_one_of_its_last_reads(E_HttpEvent lastEvent)
    {
        using var server = new ServerFixture();
        using var proxy = new UnreliableProxy(server.Server.Address.Port, seed: 1);
        using var client = ClientBehind(proxy, server);
        // The proxy is given as the owner of the subscription, by which it is removed below.
        client.Host.Run(() => EventMgr.Ins.On(lastEvent, proxy, () => proxy.LosesAnswers = true));
        Assert.Throws<ServerError>(() => client.Do(net => net.Login("旅人甲乙丙")));
        Assert.False(client.Net.isLoginin);

        client.Host.Run(() => EventMgr.Ins.RemoveAll(proxy));
        proxy.LosesAnswers = false;
        client.Do(net => net.Login("旅人甲乙丙"));
        Assert.NotNull(client.Net.m_httpHeroLimit);
    }

    [Fact]
    public void A_read_without_a_reply_is_repeated_after_reconnecting()
    {
        using var server = new ServerFixture();
        using var proxy = new UnreliableProxy(server.Server.Address.Port, seed: 1);
        using var client = ClientBehind(proxy, server);
        client.Do(net => net.Login("旅人甲乙丙"));
        server.SetItem(client.Uid, E_ITEM_EASY.gem, 100_000);
        client.WaitForNotice(net => net.getItemCount(E_ITEM_EASY.gem) == 100_000);
        int slots = client.Net.m_unlockCellCount;
        // The change succeeds, but the read that follows it gets no reply. Cost type 1 is diamonds.
        Assert.True(client.Do(net => Requests.Change("sync.UnlockSyncCell", new { costType = "1" }, () =>
        {
            proxy.LosesAnswers = true;
            return net.getSyncCell();
        })));
        Assert.Equal(slots, client.Net.m_unlockCellCount);

        proxy.LosesAnswers = false;
        client.Host.Until(() => client.Net.m_unlockCellCount == slots + 1);
    }

    [Fact]
    public void Services_read_their_state_again_only_on_a_new_day_and_after_reconnecting()
    {
        using var server = new ServerFixture(static settings => settings with { SessionLife = TimeSpan.FromDays(9) });
        using var client = new ClientFixture(server);
        client.WaitForNotice(net => net.m_worldChannel != null);
        List<string> log = [];
        client.Host.Run(() => EventMgr.Ins.On(E_CalendarEvent.NEW_DAY, log, () => log.Add("new day")));
        client.Do(_ => Requests.KeepFresh(() => Requests.Refresh<HttpHeroLimit>("user.MaxHeroCount", request: null, _ => log.Add("read"))));
        client.Host.Advance(3000);
        Assert.Equal(["read"], log);

        server.Stop();
        client.WaitForNotice(net => !net.socket!.IsConnected);
        server.StartAgain();
        client.Host.Until(() => log.Count == 2);

        var calendar = client.Host.Run(() => ServerCalendar.inst);
        long midnight = calendar.DayEnd;
        server.Advance(TimeSpan.FromDays(1));
        client.Host.Advance(3000);
        Assert.Equal(["read", "read", "read", "new day"], log);
        Assert.True(calendar.IsToday(midnight) && !calendar.IsToday(midnight - 1));
    }

    [Fact]
    public void After_the_computer_has_slept_the_idle_time_and_the_wait_for_a_free_summon_are_right()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        client.WaitForNotice(net => net.socket is { IsConnected: true });
        client.Do(net => net.getSummonResult(SummonPools.High, count: 1));
        client.Do(net => net.getSummonInfo(SummonPools.High));
        client.Host.Advance(2000);
        int IdleSeconds() => client.Host.Run(() => NetworkMgr.inst.checkAfkTime());
        double SecondsToFreeSummon() => client.Host.Run(() => SummonStock.SecondsToFree(SummonPools.High)!.Value);
        int idleBefore = IdleSeconds();
        double waitBefore = SecondsToFreeSummon();
        // Only the server's clock moves on, as if this computer had slept.
        server.Advance(TimeSpan.FromHours(1));
        client.Host.Advance(3000);
        Assert.InRange(IdleSeconds() - idleBefore, 3590, 3660);
        Assert.InRange(waitBefore - SecondsToFreeSummon(), 3590, 3660);
    }

    private static ClientFixture ClientBehind(UnreliableProxy proxy, ServerFixture server)
    {
        var client = new ClientFixture(server, login: false);
        client.Host.Run(() => GameContext.Current.Get<NetworkSettings>().Address = new($"http://127.0.0.1:{proxy.Port}"));
        return client;
    }
}
