using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>Logins with and without a password, at home and in shared worlds, and sessions that expire.</summary>
public sealed class LoginTests : IDisposable
{
    /// <summary>Holds the key of this computer.</summary>
    private readonly string folder = Directory.CreateTempSubdirectory("toybox").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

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
    public void This_computers_key_opens_an_account_without_a_password_wherever_its_world_has_moved()
    {
        using var server = new ServerFixture();
        string uid = Login(server, folder);
        Assert.Equal(uid, Login(server, folder, host: "localhost"));
        Assert.StartsWith("这台电脑打不开", LoginError(server, folder: null));
        Assert.EndsWith("没有设过密码，就不要填", LoginError(server, folder, "a guess"));
    }

    [Fact]
    public void Other_users_can_not_read_a_key_that_was_copied_from_another_computer()
    {
        if (OperatingSystem.IsWindows()) return;
        using var server = new ServerFixture();
        Login(server, folder);
        string file = Path.Combine(folder, ComputerKey.FileName);
        File.SetUnixFileMode(file, PrivateFile.Mode | UnixFileMode.OtherRead);
        Login(server, folder);
        Assert.Equal(PrivateFile.Mode, File.GetUnixFileMode(file));
    }

    /// <summary>An older version has stored the keys by the addresses, because a world may have had many.</summary>
    [Theory, InlineData("192.168.1.5:7352 旅人甲乙丙", true), InlineData("own 旅人甲乙丙", true), InlineData("own 旅人甲乙丁", false)]
    public void A_key_of_an_older_version_opens_its_account_and_then_this_computers_key_does(string oldName, bool opens)
    {
        using var server = new ServerFixture();
        string oldKey = string.Concat(Enumerable.Repeat("0a1b", 16)), otherKey = new('f', 64);
        server.Login(secret: oldKey).Dispose();
        var others = Enumerable.Range(1, 9).Select(i => $"\"game.key elsewhere{i}.example 旅人甲乙丙\":\"{otherKey}\",");
        string file = Path.Combine(folder, "keys.json");
        File.WriteAllText(file, $$"""{"game.session":null,{{string.Concat(others)}}"game.key {{oldName}}":"{{oldKey}}"}""");
        if (!opens)
        {
            // The server tries no more than ten, because each takes long.
            for (int i = 0; i < 10; i++) Assert.StartsWith("这台电脑打不开", LoginError(server, folder));
            Assert.Contains("10分钟", LoginError(server, folder));
            return;
        }
        Login(server, folder);
        File.Delete(file);
        Login(server, folder);
    }

    [Fact]
    public void At_home_the_name_opens_every_account_and_its_player_can_still_log_in_when_the_world_is_shared()
    {
        string? ownerSecret = null;
        using var server = new ServerFixture(settings => settings with { OwnerSecret = ownerSecret });
        string friend = Directory.CreateDirectory(Path.Combine(folder, "friend")).FullName, uid = Login(server, friend);
        server.Login("设过密码的人", "forgotten").Dispose();

        Restart("secret of this run");
        Assert.Equal("这个世界没有开放", LoginError(server, friend));
        Assert.Equal(uid, Login(server, folder, ownerSecret: ownerSecret));
        Login(server, folder, "设过密码的人", ownerSecret);
        // No folder can be made below a file. The key isn't needed at home.
        Login(server, Path.Combine(server.File, "none"), "没有钥匙的人", ownerSecret);
        // An invented player.
        Assert.Throws<ServerError>(() => Login(server, folder, "~100001", ownerSecret));

        Restart(null);
        foreach (string computer in (string[])[friend, folder]) Assert.Equal(uid, Login(server, computer));
        Login(server, folder, "设过密码的人");

        void Restart(string? secret)
        {
            server.Stop();
            ownerSecret = secret;
            server.StartAgain();
        }
    }

    [Fact]
    public void If_the_computers_key_can_not_be_stored_only_a_password_makes_an_account()
    {
        using var server = new ServerFixture();
        string noFolder = Path.Combine(server.File, "none");
        // If the first attempt created the account, the second one would be refused for another reason.
        for (int attempt = 0; attempt < 2; attempt++) Assert.Contains("读写不了", LoginError(server, noFolder));
        Login(server, noFolder, password: "zhimakaimen");
    }

    /// <summary>For example a web server, when the player has forgotten the port.</summary>
    [Theory, InlineData("200 OK", """{"status":"ok"}"""), InlineData("404 Not Found", "<html>")]
    public void The_player_is_told_when_another_program_answers_at_the_address(string status, string body)
    {
        using var server = new ServerFixture();
        using var client = new ClientFixture(server, login: false);
        using var other = new WebServer(status, body);
        client.Host.Run(() => GameContext.Current.Get<NetworkSettings>().Address = other.Address);
        Assert.Equal("这个地址上的不是游戏服务器", Assert.Throws<ServerError>(() => client.Do(net => net.Login("旅人甲乙丙"))).Message);
    }

    /// <summary>The last case is a web server that stands before the game server.</summary>
    [Theory, InlineData("200 OK", """{"status":"ok"}"""), InlineData("200 OK", "<html>"), InlineData("401 Unauthorized", "<html>")]
    [InlineData("502 Bad Gateway", "<html>", "连接不上服务器")]
    public void If_another_program_answers_in_the_servers_place_the_game_goes_on_as_soon_as_the_server_is_back(string status, string body,
        string reason = "这个地址上的不是游戏服务器")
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
        Assert.Equal(reason, client.Screens.Toasts[^1]);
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

    /// <summary>Logs in from a computer, and returns the account's id.</summary>
    /// <param name="folder">Where the computer keeps its key; null for a new computer.</param>
    /// <param name="ownerSecret">Set at home.</param>
    private static string Login(ServerFixture server, string? folder, string name = "旅人甲乙丙", string? ownerSecret = null, string password = "",
        string host = "127.0.0.1")
    {
        using var client = new ClientFixture(server, login: false);
        client.Host.Run(() =>
        {
            GameContext.Current.Set(new ComputerKey(folder));
            GameContext.Current.Set(new OldKeyFile(folder));
            var address = new UriBuilder(server.Server.Address) { Host = host }.Uri;
            GameContext.Current.Set(new NetworkSettings { Address = address, OwnerSecret = ownerSecret });
        });
        client.Do(net => net.Login(name, password));
        return client.Uid;
    }

    private static string LoginError(ServerFixture server, string? folder, string password = "", string host = "127.0.0.1") =>
        Assert.Throws<ServerError>(() => Login(server, folder, password: password, host: host)).Message;
}
