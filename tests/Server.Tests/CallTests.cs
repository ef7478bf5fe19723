using System.Net;
using System.Net.Sockets;
using System.Text;
using System.Text.Json;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>What applies to all calls: invalid requests, their size and order, repeated and simultaneous calls, new days.</summary>
public sealed class CallTests
{
    [Fact]
    public void Invalid_requests_are_refused_and_change_nothing()
    {
        using var server = new ServerFixture();
        using var player = server.Login();
        string before = Account();
        (string Call, string Body)[] invalidRequests =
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
        foreach (var (call, body) in invalidRequests)
        {
            var reply = player.Ask<JsonElement>(call, body);
            // A call without a request ignores its content.
            if (call != "user.Guide") Assert.Equal(400, reply.code);
        }
        Assert.Equal(HttpStatusCode.NotFound, player.Post("call/hero.Steal", "{}").Status);
        Assert.Equal(HttpStatusCode.NotFound, player.Post("call/", "{}").Status);
        Assert.Equal(HttpStatusCode.NotFound, player.Post("elsewhere", "{}").Status);
        Assert.Equal(before, Account());
        Assert.Empty(server.Log);

        string Account() => string.Concat(
            new[] { "wallet.MyItems", "user.MyHeros", "formation.Formation" }.Select(call => player.Call<JsonElement>(call).GetRawText()));
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_request_of_ten_megabytes_is_refused_before_it_has_arrived(bool isChunked)
    {
        const int ChunkSize = 0x10000, Chunks = 150;
        using var server = new ServerFixture();
        using var player = server.Login();
        using var tcp = new TcpClient("127.0.0.1", server.Server.Address.Port);
        var stream = tcp.GetStream();
        // A request in chunks doesn't say its length at the beginning. Instead, each chunk begins with its own length as a hex number.
        string length = isChunked ? "Transfer-Encoding: chunked" : $"Content-Length: {Chunks * ChunkSize}";
        string[] headers = ["POST /call/wallet.MyItems HTTP/1.1", "Host: localhost", $"Authorization: Bearer {player.Token}", length];
        stream.Write(Encoding.ASCII.GetBytes(string.Join("\r\n", headers) + "\r\n\r\n"));
        string spaces = new(' ', ChunkSize);
        byte[] chunk = Encoding.ASCII.GetBytes(isChunked ? $"{ChunkSize:x}\r\n{spaces}\r\n" : spaces);
        try
        {
            for (int i = 0; i < Chunks; i++) stream.Write(chunk);
        }
        catch (IOException)
        {
            // The server has closed the connection because the request is too large.
        }

        byte[] answer = new byte[100];
        int read = 0;
        try
        {
            read = stream.Read(answer);
        }
        catch (IOException)
        {
            // The connection was closed while this test was still sending, so the answer is lost.
        }
        if (read > 0) Assert.StartsWith("HTTP/1.1 413", Encoding.ASCII.GetString(answer, 0, read));
        player.Call("wallet.MyItems");
    }

    [Fact]
    public async Task A_gift_code_that_is_sent_thirty_times_at_once_counts_once()
    {
        using var server = new ServerFixture(settings => settings with { Developers = [] });
        using var player = server.Login();
        var replies = await Task.WhenAll(Enumerable.Range(0, 30).Select(_ => player.PostAsync("call/rewardPool.Draw", """{"id":1}""")));
        Assert.Single(replies, reply => reply.Body.Contains("\"code\":200"));
        // In TestTables, a new player has 10,000 gold, and the code gives 100.
        Assert.Equal(10_000 + 100, player.Items(E_ITEM_EASY.gold));
    }

    [Fact]
    public async Task Calls_run_in_the_order_in_which_the_client_numbered_them()
    {
        // However slow this computer is, no call stops waiting for earlier ones.
        var maxWait = Timeout.InfiniteTimeSpan;
        using var server = new ServerFixture(settings => settings with { MaxOrderWait = maxWait });
        using var player = server.Login();
        // The third and the second call arrive before the first.
        var early = new[] { StoreNumber(3), StoreNumber(2) };
        await Task.Delay(20);
        await StoreNumber(1);
        await Task.WhenAll(early);
        Assert.Equal("3", player.Call<string>("user.Guide"));

        // After a restart, the server doesn't know the last number, and doesn't wait for earlier calls.
        server.Stop();
        server.StartAgain();
        // Loads the account, but says nothing about the numbers of its calls.
        server.Change(player.Uid, _ => { });
        await StoreNumber(6);

        // A call that never arrives delays the others only briefly. Here it's the eighth.
        maxWait = TimeSpan.FromMilliseconds(20);
        server.Stop();
        server.StartAgain();
        await StoreNumber(7);
        await StoreNumber(9);
        Assert.Equal("9", player.Call<string>("user.Guide"));

        // Makes the client's call with this number. The call stores the number, so the last one that ran can be seen.
        Task StoreNumber(int number) => player.PostAsync($"call/user.SetGuide?n={number}", $$"""{"data":"{{number}}"}""");
    }

    [Fact]
    public async Task A_thousand_simultaneous_calls_of_fifty_players_all_count()
    {
        const int Item = 228, CallsOfEach = 20;
        using var server = new ServerFixture(settings => settings with { DetectsUntrackedChanges = false });
        var players = Enumerable.Range(0, 50).Select(i => server.Login("player" + i)).ToList();
        await Task.WhenAll(players.SelectMany(player => Enumerable.Range(0, CallsOfEach).Select(_ => AddItem(player))));
        Assert.All(players, player => Assert.Equal(CallsOfEach, player.Items(Item)));
        server.Stop();
        server.StartAgain();
        Assert.All(players, player => Assert.Equal(CallsOfEach, player.Items(Item)));
        players.ForEach(player => player.Dispose());

        static async Task AddItem(Caller player)
        {
            var (_, body) = await player.PostAsync("call/wallet.updateplayeritem", $$"""{"{{Item}}":1}""");
            Assert.Contains("\"code\":200", body);
        }
    }

    /// <summary>With the same random numbers, a second summon of ten brings the same heroes as the first.</summary>
    [Fact]
    public async Task No_thread_repeats_the_random_numbers_of_another()
    {
        // With a seed, all threads would share one dice.
        using var server = new ServerFixture(settings => settings with { Seed = null });
        using Caller one = server.Login("player1"), other = server.Login("player2");
        // Both changes wait for each other, so they run on two threads.
        using var meeting = new Barrier(2);
        ulong[][] numbers = await Task.WhenAll(Task.Run(() => Draw(one)), Task.Run(() => Draw(other)));
        Assert.Empty(numbers[0].Intersect(numbers[1]));

        async Task<ulong[]> Draw(Caller player)
        {
            var drawn = new ulong[10_000];
            await server.World.Change(player.Uid, _ =>
            {
                meeting.SignalAndWait();
                for (int i = 0; i < drawn.Length; i++) drawn[i] = server.World.Dice.Next();
            });
            return drawn;
        }
    }

    [Fact]
    public void A_removed_hero_also_leaves_line_ups_resonance_and_expeditions()
    {
        using var server = new ServerFixture();
        using var player = server.Login();
        string removed = player.Call<List<HttpRoleInfo>>("user.MyHeros")[0].id;
        server.Change(player.Uid, account => account.Heroes.Remove(removed));
        Assert.DoesNotContain(removed, player.Call<JsonElement>("formation.Formation").GetRawText());
        Assert.DoesNotContain(removed, player.Call<JsonElement>("sync.GetSyncInfo").GetRawText());
        Assert.DoesNotContain(player.Call<HttpExploreInfo>("expedition.ChooseMap", new { mapId = 1 }).heros, hero => hero.id == removed);
    }

    /// <summary>The arena shows it: a new day brings 5 free fights, and a new week counts all fights from 0.</summary>
    [Fact]
    public void Each_day_and_week_begins_once_at_the_hour_in_the_settings()
    {
        using var server = new ServerFixture(settings => settings with { DayBegins = TimeSpan.FromHours(5) });
        var player = server.Login();

        AdvanceTo(DayOfWeek.Wednesday, hour: 4.9);
        SetFights(free: 1, total: 7);
        Assert.Equal((1, 7), FreeAndTotalFights());
        AdvanceTo(DayOfWeek.Wednesday, hour: 5.1);
        Assert.Equal((5, 7), FreeAndTotalFights());

        // If the clock is set back and forth, no day is counted twice.
        SetFights(free: 1, total: 7);
        server.Advance(TimeSpan.FromHours(-1));
        server.Advance(TimeSpan.FromHours(1));
        Assert.Equal((1, 7), FreeAndTotalFights());
        AdvanceTo(DayOfWeek.Monday, hour: 5.1);
        Assert.Equal((5, 0), FreeAndTotalFights());
        player.Dispose();

        void SetFights(int free, int total) => server.Change(player.Uid, account =>
        {
            var arena = account.Part<Server.ArenaState>();
            (arena.free, arena.fights) = (free, total);
        });

        // Advances to the next such weekday and hour.
        void AdvanceTo(DayOfWeek weekday, double hour)
        {
            var now = server.World.Clock.UtcNow.UtcDateTime;
            var then = now.Date.AddHours(hour);
            while (then <= now || then.DayOfWeek != weekday) then = then.AddDays(1);
            server.Advance(then - now);
        }

        (int Free, int Total) FreeAndTotalFights()
        {
            // The session has expired after several days.
            player.Dispose();
            player = server.Login();
            var arena = player.Call<ChallengePlayerInfo>("pointLeague.PlayerInfo");
            return (arena.freeChallengeCount, arena.totalFightCount);
        }
    }
}
