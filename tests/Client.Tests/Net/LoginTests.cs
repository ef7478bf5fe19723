using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>Logins with and without a password, the keys that take the place of passwords, and sessions that expire.</summary>
public sealed class LoginTests
{
    [Fact]
    public void A_login_loads_all_caches_and_then_sends_one_event()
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
        // What TestTables and the server give a new player.
        Assert.Equal((5, 3, 40, 3, 3),
            (net.m_httpRoleInfo!.Count, net.m_httpSummonInfoDic.Count, net.m_syncCells!.Count,
                net.m_httpBeastInfo!.Count, net.m_httpRentInfos!.Count));
        Assert.Equal(10_000, net.getItemCount(E_ITEM_EASY.gold));
        Assert.Equal(("1", 1), (net.Avater, net.UserLv));
        Assert.True(net.UserCE > 0);
        Assert.Empty(client.Host.Log.Errors);
    }

    [Fact]
    public void Without_a_server_a_login_fails_and_can_be_retried()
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
    public void An_account_without_a_password_can_only_be_opened_on_this_computer()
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
        Assert.StartsWith("密码错误", Assert.Throws<ServerError>(() => Login(new MemoryPreferences())).Message);
        string refusal = Assert.Throws<ServerError>(() => Login(store, "a guess")).Message;
        Assert.StartsWith("密码错误", refusal);
        Assert.EndsWith("没有设过密码，就不要填", refusal);
    }

    [Fact]
    public void A_server_with_a_new_address_gets_the_old_key_only_if_the_player_agrees()
    {
        using var server = new ServerFixture();
        var store = new MemoryPreferences();
        ClientFixture At(string host)
        {
            var client = new ClientFixture(server, login: false);
            client.Host.Run(() =>
            {
                GameContext.Current.Set(new Credentials(store));
                GameContext.Current.Get<NetworkSettings>().Address = new UriBuilder(server.Server.Address) { Host = host }.Uri;
            });
            return client;
        }
        using (var before = At("127.0.0.1")) before.Do(net => net.Login("旅人甲乙丙"));
        using var after = At("localhost");
        // The second attempt must not send the old key either.
        for (int attempt = 0; attempt < 2; attempt++)
            Assert.StartsWith("密码错误", Assert.Throws<ServerError>(() => after.Do(net => net.Login("旅人甲乙丙"))).Message);
        // No refused key is left, or the next move would ask about it.
        Assert.DoesNotContain(store.Keys, static key => key.Contains("localhost"));
        Assert.Contains(server.Server.Address.Authority, after.Screens.Question!.Value.Message);
        after.Host.Run(after.Screens.Question.Value.Confirm);
        after.Do(net => net.Login("旅人甲乙丙"));
        Assert.True(after.Net.isLoginin);
    }

    [Fact]
    public void Two_worlds_that_exchange_their_addresses_keep_both_accounts()
    {
        using ServerFixture first = new(), second = new();
        var store = new MemoryPreferences();
        ClientFixture At(ServerFixture server)
        {
            var client = new ClientFixture(server, login: false);
            client.Host.Run(() => GameContext.Current.Set(new Credentials(store)));
            return client;
        }
        using (var client = At(second)) client.Do(net => net.Login("旅人甲乙丙", "2222222222"));
        // The first world has the address that the second one had, and the other way round.
        store.Set($"game.key {first.Server.Address.Authority} 旅人甲乙丙", "2222222222");
        store.Set($"game.key {second.Server.Address.Authority} 旅人甲乙丙", "1111111111");
        using (var client = At(first)) client.Do(net => net.Login("旅人甲乙丙", "1111111111"));
        foreach (var server in new[] { first, second, first })
        {
            using var client = At(server);
            try
            {
                client.Do(net => net.Login("旅人甲乙丙"));
            }
            catch (ServerError)
            {
                // The key for this address was refused. The game asks whether to try the one from another address.
                client.Host.Run(client.Screens.Question!.Value.Confirm);
                client.Do(net => net.Login("旅人甲乙丙"));
            }
            Assert.True(client.Net.isLoginin);
        }
    }

    /// <param name="name">The name of the game's own server; null for a shared one.</param>
    [Theory, InlineData(null), InlineData(NetworkSettings.OwnServer)]
    public void A_player_who_agrees_to_every_question_comes_to_the_right_key(string? name)
    {
        using var server = new ServerFixture();
        server.Login(secret: "right key").Dispose();
        var store = new MemoryPreferences();
        // The newest is offered first.
        foreach (string key in (string[])["right key", "older key", "newer key"]) store.Set($"game.key {key[..5]}.example.org 旅人甲乙丙", key);
        // This world has left that address, so the player isn't asked about it there.
        store.Set("game.key left.example.org/12345678 旅人甲乙丙", "right key");
        using var client = new ClientFixture(server, login: false);
        client.Host.Run(() =>
        {
            GameContext.Current.Set(new Credentials(store));
            GameContext.Current.Get<NetworkSettings>().Name = name;
        });
        for (int question = 1; question <= 3; question++)
        {
            Assert.Throws<ServerError>(() => client.Do(net => net.Login("旅人甲乙丙")));
            client.Host.Run(client.Screens.Question!.Value.Confirm);
        }
        client.Do(net => net.Login("旅人甲乙丙"));
    }

    [Fact]
    public void The_player_is_asked_about_each_address_that_has_the_same_key()
    {
        using var server = new ServerFixture();
        server.Login(secret: "right key").Dispose();
        var store = new MemoryPreferences();
        // This world was at the first address. Then a new one began there, got the same key, and has moved to the second address.
        foreach (string address in (string[])["first", "second"]) store.Set($"game.key {address}.example.org 旅人甲乙丙", "right key");
        using var client = new ClientFixture(server, login: false);
        client.Host.Run(() => GameContext.Current.Set(new Credentials(store)));
        // He closes the first three questions without an answer.
        foreach (string address in (string[])["second", "first", "second", "first"])
        {
            Assert.Throws<ServerError>(() => client.Do(net => net.Login("旅人甲乙丙")));
            Assert.Contains(address, client.Screens.Question!.Value.Message);
        }
        client.Host.Run(client.Screens.Question!.Value.Cancel);
        Assert.Contains("second", client.Screens.Question.Value.Message);
        client.Host.Run(client.Screens.Question.Value.Confirm);
        client.Do(net => net.Login("旅人甲乙丙"));
    }

    /// <summary>For example a web server, when the player has forgotten the port.</summary>
    [Theory, InlineData("200 OK", """{"status":"ok"}"""), InlineData("404 Not Found", "<html>")]
    public void Another_program_that_answers_at_the_address_gets_no_old_key_and_no_place_among_the_keys(string status, string body)
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server, login: false);
        var store = new MemoryPreferences();
        store.Set("game.key example.org 旅人甲乙丙", "key");
        using var other = new WebServer(status, body);
        client.Host.Run(() =>
        {
            GameContext.Current.Set(new Credentials(store));
            GameContext.Current.Get<NetworkSettings>().Address = other.Address;
        });
        Assert.Equal("这个地址上的不是游戏服务器", Assert.Throws<ServerError>(() => client.Do(net => net.Login("旅人甲乙丙"))).Message);
        Assert.Null(client.Screens.Question);
        Assert.Equal(["game.key example.org 旅人甲乙丙"], store.Keys);
    }

    [Theory, InlineData("200 OK", """{"status":"ok"}"""), InlineData("200 OK", "<html>"), InlineData("401 Unauthorized", "<html>")]
    public void If_another_program_takes_the_servers_port_the_game_goes_on_as_soon_as_the_server_is_back(string status, string body)
    {
        using var server = new ServerFixture();
        using var other = new WebServer(status, body);
        using var proxy = new UnreliableProxy(server.Server.Address.Port, seed: 1);
        using var client = new ClientFixture(server, login: false);
        client.Host.Run(() => GameContext.Current.Get<NetworkSettings>().Address = proxy.LeadTo(server.Server.Address));
        client.Do(net => net.Login("旅人甲乙丙"));
        client.WaitForNotice(net => net.m_worldChannel != null);
        proxy.LeadTo(other.Address);
        server.Stop();
        Assert.False(client.Do(net => net.updateDisplayName("小木马", showSuc: true)));
        Assert.Equal("这个地址上的不是游戏服务器", client.Screens.Toasts[^1]);
        client.Host.Advance(5000);
        Assert.Equal("与服务器断开连接", client.Screens.Question?.Message);
        server.StartAgain();
        proxy.LeadTo(server.Server.Address);
        client.Host.Until(() => client.Net.socket!.IsConnected);
        client.Host.Advance(1000);
        Assert.Null(client.Screens.Question);
        Assert.Empty(client.Host.Log.Errors);
    }

    [Theory]
    [InlineData("2", false)]
    [InlineData("3", true)]
    public void A_player_is_told_when_the_server_has_another_version(string version, bool isTold)
    {
        using var server = new ServerFixture(static settings => settings with { Version = "2" });
        using var client = new ClientFixture(server, login: false);
        client.Host.Run(() => GameContext.Current.Get<NetworkSettings>().Version = version);
        client.Do(net => net.Login("旅人甲乙丙"));
        Assert.Equal(isTold, client.Screens.Question?.Message.Contains("版本") == true);
        Assert.True(client.Net.isLoginin);
    }

    [Fact]
    public void No_account_is_created_if_its_key_can_not_be_stored()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server, login: false);
        // No folder can be made below a file.
        client.Host.Run(() => GameContext.Current.Set(new Credentials(new FilePreferences(Path.Combine(server.File, "keys.json")))));
        // If the first attempt created the account, the second one would be refused because of the password.
        for (int attempt = 0; attempt < 2; attempt++)
            Assert.Contains("记不住这个账号", Assert.Throws<ServerError>(() => client.Do(net => net.Login("旅人甲乙丙"))).Message);
        client.Do(net => net.Login("旅人甲乙丙", "zhimakaimen"));
    }

    [Fact]
    public void An_expired_session_is_renewed_without_the_player()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        string token = client.Net.session!.AuthToken;
        // The computer sleeps, and the game with its socket too.
        client.Net.Logout();
        // A session ends after 12 hours without a call.
        server.Advance(TimeSpan.FromHours(13));
        server.Change(client.Uid, player => player.AddHero(10001));
        client.Do(net => net.getItemList(isCache: false));
        Assert.Equal(6, client.Net.m_httpRoleInfo!.Count);
        Assert.NotEqual(token, client.Net.client!.Session!.AuthToken);
    }

    [Fact]
    public void After_a_login_elsewhere_the_old_game_tells_the_player_and_does_not_reconnect()
    {
        using var server = new ServerFixture();
        using var old = new ClientFixture(server, login: false);
        old.Do(net => net.Login("旅人甲乙丙", "password"));
        using var fresh = new ClientFixture(server, login: false);
        fresh.Do(net => net.Login("旅人甲乙丙", "password"));
        old.WaitForNotice(_ => old.Screens.Question != null);
        Assert.Equal("账号已在其他地方登录", old.Screens.Question!.Value.Message);
        // The old client doesn't log in again by itself.
        old.Host.Advance(60_000);
        fresh.Do(net => net.getItemList(isCache: false));
        Assert.Null(fresh.Screens.Question);
        // If the player closes the dialog and continues, he must be told why nothing works any more.
        Assert.False(old.Do(net => net.updateDisplayName("小木马", showSuc: true)));
        Assert.Equal("登录已失效，请重新登录", old.Screens.Toasts[^1]);
    }

    [Fact]
    public void A_game_continues_after_the_computer_has_slept_over_night()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        client.WaitForNotice(net => net.m_worldChannel != null);
        // Connections within one computer survive sleep mode, but the session expires.
        server.Advance(TimeSpan.FromHours(13));
        client.Do(net => net.getItemList(isCache: false));
        client.Host.Advance(5000);
        Assert.Null(client.Screens.Question);
        Assert.True(client.Net.socket!.IsConnected);
    }

    [Fact]
    public void Calls_made_while_the_session_is_renewed_get_their_replies()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        client.Net.Logout();
        server.Advance(TimeSpan.FromHours(13));
        string token = client.Net.client!.Session!.AuthToken;
        List<Task<RpcReply>> calls = [];
        // Makes calls until twenty frames after the renewal, which gives the session another token.
        for (int after = 0; after < 20; after += client.Net.client.Session.AuthToken == token ? 0 : 1)
        {
            // On a busy machine the renewal takes thousands of frames.
            if (calls.Count(call => !call.IsCompleted) < 10) calls.Add(client.Host.Run(() => client.Net.onRPC("wallet.mylevelexp", "{}")));
            else Thread.Sleep(1);
            client.Host.Frame(0);
        }
        client.Do(_ => Task.WhenAll(calls));
        Assert.Null(client.Screens.Question);
    }

    [Fact]
    public void A_game_that_is_open_while_an_older_copy_of_the_world_is_restored_must_start_again()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server);
        void WhileStopped(Action action)
        {
            server.Stop();
            action();
            server.StartAgain();
            client.Host.Advance(5000);
        }
        WhileStopped(() => File.Copy(server.File, server.File + ".copy"));
        server.Change(client.Uid, player => player.AddHero(10001));
        client.Do(net => net.getItemList(isCache: false));
        Assert.Equal(6, client.Net.m_httpRoleInfo!.Count);
        Assert.Null(client.Screens.Question);
        WhileStopped(() => File.Copy(server.File + ".copy", server.File, overwrite: true));
        // Otherwise it would show a hero who is gone, and miss all notices up to the number that it has seen.
        Assert.Contains("存档", client.Screens.Question?.Message);
    }

    [Fact]
    public void An_interrupted_login_is_not_mistaken_for_another_client()
    {
        // The login reads three summoning pools. This server has only two, so the login fails halfway.
        using var server = new ServerFixture(tables: TestTables.With(set => set.Store(new List<DrawCfg> { new() { id = 1 }, new() { id = 2 } })));
        using var client = new ClientFixture(server, login: false);
        for (int i = 0; i < 2; i++)
        {
            Assert.Throws<ServerError>(() => client.Do(net => net.Login("旅人甲乙丙")));
            client.WaitForNotice(net => net.m_worldChannel != null && net.socket!.IsConnected);
            client.Host.Advance(3000);
            Assert.Null(client.Screens.Question);
        }
    }

    [Fact]
    public void If_the_socket_can_not_connect_at_first_it_does_so_later()
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server, login: false);
        client.Host.Run(() =>
        {
            // The client for calls is created with the right address, so only the socket gets the wrong one.
            NetworkMgr.inst.getClient();
            GameContext.Current.Get<NetworkSettings>().Address = new("http://127.0.0.1:9");
        });
        client.Do(net => net.Login("旅人甲乙丙"));
        client.Host.Run(() => GameContext.Current.Get<NetworkSettings>().Address = server.Server.Address);
        client.Host.Advance(5000);
        Assert.True(client.Net is { socket.IsConnected: true, serverTime: > 0 });
        Assert.Empty(client.Host.Log.Errors);
    }
}
