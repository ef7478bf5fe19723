using System.Net;
using System.Net.Sockets;
using System.Text;
using System.Text.Json;
using Toybox.Config;

namespace Toybox.Tests;

public sealed class CallTests
{
    [Fact]
    public void Nonsense_is_answered_politely_and_changes_nothing()
    {
        using var server = new ServerFixture();
        using var player = server.Login();
        string Before() =>
            JsonSerializer.Serialize(player.Call<JsonElement>("wallet.MyItems")) + player.Call<JsonElement>("user.MyHeros")
                + player.Call<JsonElement>("formation.Formation");
        string before = Before();
        (string Call, string Body)[] nonsense =
        [
            ("wallet.getmyitembyids", ""), ("wallet.getmyitembyids", "{"), ("wallet.getmyitembyids", "null"), ("wallet.getmyitembyids", "[]"),
            ("wallet.getmyitembyids", """{"id":null}"""), ("wallet.getmyitembyids", """{"id":"five"}"""), ("wallet.getmyitembyids", """{"id":[99999999999]}"""),
            ("wallet.updateplayeritem", """{"1":1e300}"""), ("wallet.updateplayeritem", """{"1":5,"77":5}"""), ("wallet.updateplayeritem", """{"one":5}"""),
            ("hero.createhero", "{}"), ("hero.createhero", """{"heroId":-1}"""), ("hero.createequipment", """{"equipmentId":1001,"count":-5}"""),
            ("hero.getherobyid", """{"id":null}"""), ("hero.getherobyid", """{"id":"nobody"}"""), ("user.UpdateDisplayName", """{"newName":null}"""),
            ("formation.updateformation", """{"battlefieldId":1,"formationId":1,"heros":["a","b","c","d","e"],"helpers":[]}"""),
            ("formation.updateformation", """{"battlefieldId":99,"formationId":1,"heros":["","","","",""],"helpers":[]}"""),
            ("formation.syncformation", """{"battlefieldIds":[1,2,77],"formationId":2,"heros":["","","","",""]}"""),
            ("chat.Write", """{"channel":"4.1.2","content":"{}"}"""), ("chat.List", """{"channel":"../../etc/passwd","limit":50}"""),
            ("leaderboard.LeaderboardById", """{"leaderboardId":2147483647}"""),
            ("user.Guide", new string('[', 100_000)), ("hero.getherobyid", $"{{\"id\":{new string('[', 1000)}{new string(']', 1000)}}}"),
        ];
        foreach (var (call, body) in nonsense)
        {
            var reply = player.Ask<JsonElement>(call, body);
            // A call without a request ignores its content.
            if (call != "user.Guide") Assert.Equal(400, reply.code);
        }
        Assert.Equal(HttpStatusCode.NotFound, player.Post("call/hero.Steal", "{}").Status);
        Assert.Equal(HttpStatusCode.NotFound, player.Post("call/", "{}").Status);
        Assert.Equal(HttpStatusCode.NotFound, player.Post("elsewhere", "{}").Status);
        Assert.Equal(before, Before());
        Assert.Empty(server.Log);
    }

    [Fact]
    public void Ten_megabytes_are_refused_without_reading_them()
    {
        using var server = new ServerFixture();
        using var player = server.Login();
        foreach (string length in new[] { "Content-Length: 10000000", "Transfer-Encoding: chunked" })
        {
            using var tcp = new TcpClient("127.0.0.1", server.Server.Address.Port);
            var stream = tcp.GetStream();
            stream.Write(Encoding.ASCII.GetBytes($"POST /call/wallet.MyItems HTTP/1.1\r\nHost: localhost\r\nAuthorization: Bearer {player.Token}\r\n{length}\r\n\r\n"));
            byte[] chunk = Encoding.ASCII.GetBytes(length[0] == 'T' ? "10000\r\n" + new string(' ', 0x10000) + "\r\n" : new string(' ', 0x10000));
            try
            {
                for (int i = 0; i < 150; i++) stream.Write(chunk);
            }
            catch (IOException)
            {
                // The server has closed the connection because the request is too large.
            }
            byte[] answer = new byte[100];
            int read = 0;
            try { read = stream.Read(answer); }
            catch (IOException) { /* It was too busy sending to see the answer. */ }
            if (read > 0) Assert.StartsWith("HTTP/1.1 413", Encoding.ASCII.GetString(answer, 0, read));
        }
        player.Call("wallet.MyItems");
    }

    [Fact]
    public async Task A_claim_repeated_in_the_same_moment_counts_once()
    {
        using var server = new ServerFixture(settings => settings with { Developers = [] });
        using var player = server.Login();
        var replies = await Task.WhenAll(Enumerable.Range(0, 30).Select(_ => player.PostAsync("call/rewardPool.Draw", """{"id":1}""")));
        Assert.Single(replies, reply => reply.Body.Contains("\"code\":200"));
        Assert.Equal(10_100, player.Items(1));
    }

    [Fact]
    public async Task Calls_are_answered_in_the_order_in_which_they_were_sent()
    {
        // However slow this computer is, no call stops waiting for earlier ones.
        var patience = Timeout.InfiniteTimeSpan;
        using var server = new ServerFixture(settings => settings with { MaxOrderWait = patience });
        using var player = server.Login();
        async Task<string> Rename(int number)
        {
            await player.PostAsync($"call/user.SetGuide?n={number}", $$"""{"data":"{{number}}"}""");
            return "";
        }
        // The third and the second call arrive before the first.
        var late = new[] { Rename(3), Rename(2) };
        await Task.Delay(20);
        await Rename(1);
        await Task.WhenAll(late);
        Assert.Equal("3", player.Call<string>("user.Guide"));
        // After a restart, the server doesn't know the numbering and doesn't wait for earlier calls.
        server.Stop();
        server.StartAgain();
        server.Change(player.Uid, _ => { });
        await Rename(6);
        // A call that never arrives delays the others only briefly.
        patience = TimeSpan.FromMilliseconds(20);
        server.Stop();
        server.StartAgain();
        await Rename(7);
        await Rename(9);
        Assert.Equal("9", player.Call<string>("user.Guide"));
    }

    [Fact]
    public async Task A_thousand_calls_at_once_from_fifty_players()
    {
        using var server = new ServerFixture(settings => settings with { DetectsUntrackedChanges = false });
        var players = Enumerable.Range(0, 50).Select(i => server.Login("player" + i)).ToList();
        await Task.WhenAll(players.SelectMany(player => Enumerable.Range(0, 20).Select(async _ =>
        {
            var (status, body) = await player.PostAsync("call/wallet.updateplayeritem", """{"228":1}""");
            Assert.Contains("\"code\":200", body);
        })));
        Assert.All(players, player => Assert.Equal(20, player.Items(228)));
        server.Stop();
        server.StartAgain();
        Assert.All(players, player => Assert.Equal(20, player.Items(228)));
        players.ForEach(player => player.Dispose());
    }

    [Fact]
    public void A_hero_who_goes_leaves_no_trace()
    {
        using var server = new ServerFixture();
        using var player = server.Login();
        string gone = player.Call<List<HttpRoleInfo>>("user.MyHeros")[0].id;
        server.Change(player.Uid, account => account.Heroes.Remove(gone));
        Assert.DoesNotContain(gone, player.Call<JsonElement>("formation.Formation").ToString() + player.Call<JsonElement>("sync.GetSyncInfo"));
        Assert.DoesNotContain(player.Call<HttpExploreInfo>("expedition.ChooseMap", new { mapId = 1 }).heros, hero => hero.id == gone);
    }

    [Fact]
    public void Days_and_weeks_begin_once_for_everybody()
    {
        using var server = new ServerFixture(settings => settings with { DayBegins = TimeSpan.FromHours(5) });
        var player = server.Login();
        void Use() => server.Change(player.Uid, account =>
        {
            account.Part<Server.ArenaState>().free = 1;
            account.Part<Server.ArenaState>().fights = 7;
        });
        void Until(DayOfWeek day, double hour)
        {
            var now = server.World.Clock.UtcNow;
            int days = ((int)day - (int)now.DayOfWeek + 7) % 7;
            var then = now.Date.AddDays(days).AddHours(hour);
            server.Advance((then <= now.UtcDateTime ? then.AddDays(7) : then) - now.UtcDateTime);
        }

        (int, int) Now()
        {
            // The session has expired after several days.
            player.Dispose();
            player = server.Login();
            var own = player.Call<ChallengePlayerInfo>("pointLeague.PlayerInfo");
            return (own.freeChallengeCount, own.totalFightCount);
        }

        Until(DayOfWeek.Wednesday, 4.9);
        Use();
        Assert.Equal((1, 7), Now());
        Until(DayOfWeek.Wednesday, 5.1);
        Assert.Equal((5, 7), Now());
        Use();
        // If the clock is set back and forth, no day is counted twice.
        server.Advance(TimeSpan.FromHours(-1));
        server.Advance(TimeSpan.FromHours(1));
        Assert.Equal((1, 7), Now());
        Until(DayOfWeek.Monday, 5.1);
        Assert.Equal((5, 0), Now());
        player.Dispose();
    }
}
