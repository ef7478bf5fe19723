using Toybox.Client;
using Toybox.Engine;

namespace Toybox.Tests;

public sealed class LoginTests
{
    [Fact]
    public void A_login_fills_every_cache_in_order_and_says_so_once()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server, login: false);
        var events = client.Events(() =>
        {
            // A second tap during the login is the same login.
            client.Do(net => Task.WhenAll(net.Login("旅人甲乙丙"), net.Login("旅人甲乙丙")));
        });
        Assert.Single(events, type => type == E_HttpEvent.LOGIN_SUC);
        Assert.Equal(E_HttpEvent.LOGIN_SUC, events[^1]);
        Assert.Null(client.Screens.WaitingFor);
        var net = client.Net;
        Assert.True(net.isLoginin);
        Assert.Equal((5, 3, 40, 3, 3), (net.m_httpRoleInfo!.Count, net.m_httpSummonInfoDic.Count, net.m_syncCells!.Count, net.m_httpBeastInfo!.Count, net.m_httpRentInfos!.Count));
        Assert.Equal(10_000, net.getItemCount(1));
        Assert.Equal(("1", 1), (net.Avater, net.UserLv));
        Assert.True(net.UserCE > 0);
        Assert.Empty(client.Host.Log.Errors);
    }

    [Fact]
    public void Without_a_server_a_login_fails_and_can_be_tried_again()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server, login: false);
        server.Stop();
        Assert.Equal("连接不上服务器", Assert.Throws<ServerError>(() => client.Do(net => net.Login("旅人甲乙丙"))).Message);
        Assert.Null(client.Screens.WaitingFor);
        server.StartAgain();
        client.Do(net => net.Login("旅人甲乙丙"));
        Assert.True(client.Net.isLoginin);
    }

    [Fact]
    public void An_account_without_a_password_belongs_to_this_computer()
    {
        using var server = new ServerFixture();
        var store = new MemoryPreferences();
        string Login(IPreferenceStore credentials, string password = "")
        {
            using var client = new ClientFixture(server, login: false);
            client.Host.Run(() => GameContext.Current.Set(new Credentials(credentials)));
            client.Do(net => net.Login("旅人甲乙丙", password));
            return client.Uid;
        }
        Assert.Equal(Login(store), Login(store));
        Assert.Equal("密码错误", Assert.Throws<ServerError>(() => Login(new MemoryPreferences())).Message);
        Assert.Equal("密码错误", Assert.Throws<ServerError>(() => Login(store, "a guess")).Message);
    }

    [Fact]
    public void A_session_that_nobody_used_is_renewed_unnoticed()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        string token = client.Net.session!.AuthToken;
        // The game sleeps, and with it its socket.
        client.Net.Logout();
        server.Advance(TimeSpan.FromHours(13));
        server.Change(client.Uid, player => player.AddHero(10001));
        client.Do(net => net.getItemList(false));
        Assert.Equal(6, client.Net.m_httpRoleInfo!.Count);
        Assert.NotEqual(token, client.Net.client!.Session!.AuthToken);
    }

    [Fact]
    public void Who_logs_in_elsewhere_takes_the_account_along()
    {
        using var server = new ServerFixture();
        using var old = new ClientFixture(server, login: false);
        old.Do(net => net.Login("旅人甲乙丙", "password"));
        using var fresh = new ClientFixture(server, login: false);
        fresh.Do(net => net.Login("旅人甲乙丙", "password"));
        old.Hear(_ => old.Screens.Question != null);
        Assert.Equal("账号已在其他地方登录", old.Screens.Question!.Value.Message);
        // It doesn't take it back by itself.
        old.Host.Advance(60_000);
        fresh.Do(net => net.getItemList(false));
        Assert.Null(fresh.Screens.Question);
    }
}
