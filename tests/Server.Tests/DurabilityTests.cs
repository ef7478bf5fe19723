using System.Diagnostics;
using System.Net;
using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>What the server has answered is stored on the disk, even if the process is killed or the disk is slow or fails.</summary>
public sealed class DurabilityTests
{
    /// <summary>
    /// Opens the reward box 3 of TestTables. It gives a hero and two other items in one call, so a half-stored call would be noticed.
    /// </summary>
    private const string OpenBox = "call/rewardPool.Draw", BoxRequest = """{"id":3}""";

    [Fact]
    public async Task A_killed_server_has_lost_nothing_that_it_answered()
    {
        using var server = new ServerFixture();
        server.Stop();
        for (int round = 0; round < 3; round++)
        {
            var (process, address) = StartProcess(server.File);
            var players = Enumerable.Range(0, 8).Select(i => Caller.Login(address, "player" + i, "secret")).ToList();
            var before = players.Select(CountOpenedBoxes).ToList();
            int[] answered = new int[players.Count];
            var calling = players.Select(async (player, i) =>
            {
                try
                {
                    while (true)
                    {
                        var (_, body) = await player.PostAsync(OpenBox, BoxRequest);
                        if (body.Contains("\"code\":200")) answered[i]++;
                    }
                }
                catch (HttpRequestException)
                {
                    // The server was killed.
                }
            }).ToList();
            // Kills the server while it is busy, in each round after another number of answers.
            int answersBeforeKill = 40 + round * 17;
            while (answered.Sum() < answersBeforeKill) await Task.Delay(1);
            process.Kill();
            await Task.WhenAll(calling);
            await process.WaitForExitAsync();

            server.StartAgain();
            for (int i = 0; i < players.Count; i++)
            {
                using var player = server.Login("player" + i);
                var after = CountOpenedBoxes(player);
                int stored = after.ByHeroes - before[i].ByHeroes;
                // The last call may have been stored just before its answer was cut off.
                Assert.InRange(stored, answered[i], answered[i] + 1);
                Assert.Equal(stored, after.ByItems - before[i].ByItems);
                players[i].Dispose();
            }
            server.Stop();
        }
    }

    /// <summary>Players copy "world.db" alone, and put others in its place. A log that was left beside it would overwrite them.</summary>
    [Fact]
    public async Task A_closed_terminal_leaves_the_whole_world_in_one_file()
    {
        using var server = new ServerFixture();
        server.Stop();
        var (process, _) = StartProcess(server.File);
        Assert.True(File.Exists(server.File + "-wal"));
        // The shell sends SIGHUP as well as the system. If nohup has started the tests, only SIGTERM ends the server.
        Process.Start("sh", ["-c", $"for signal in HUP HUP TERM; do kill -$signal {process.Id}; done"]).Dispose();
        await process.WaitForExitAsync();
        Assert.False(File.Exists(server.File + "-wal"));
    }

    /// <summary>The health of a boss belongs to all players, so the calls change it one after another.</summary>
    [Fact]
    public async Task Simultaneous_fights_against_a_boss_are_flushed_to_a_slow_disk_together()
    {
        const int Players = 20;
        // Long, so that the calls arrive within a few flushes on a busy machine, too.
        var flushTime = TimeSpan.FromMilliseconds(500);
        using var server = new ServerFixture(settings => settings with { BeforeFlush = () => Thread.Sleep(flushTime), Inhabitants = 0 });
        var players = Enumerable.Range(0, Players).Select(i => server.Login("player" + i)).ToList();
        long started = Stopwatch.GetTimestamp();
        var replies = await Task.WhenAll(players.Select(player => player.PostAsync("call/worldBoss.Fight", """{"bossId":1,"hpDamage":1}""")));
        // With a flush for each call, they would take 20 times as long as one flush.
        Assert.InRange(Stopwatch.GetElapsedTime(started) / flushTime, 1, Players / 2);
        Assert.All(replies, reply => Assert.Contains("\"code\":200", reply.Body));
        players.ForEach(player => player.Dispose());
    }

    /// <summary>The change may already be in the file, so the same call sent again must count only once.</summary>
    [Theory, InlineData(typeof(IOException)), InlineData(typeof(UnauthorizedAccessException))]
    public void A_call_fails_while_the_disk_fails_and_counts_once_when_it_is_sent_again(Type failure)
    {
        bool isBroken = false;
        using var server = new ServerFixture(settings => settings with
        {
            BeforeFlush = () =>
            {
                if (isBroken) throw (Exception)Activator.CreateInstance(failure, "The cable is loose")!;
            },
        });
        using var player = server.Login();
        int before = CountOpenedBoxes(player).ByHeroes;
        isBroken = true;
        for (int i = 0; i < 2; i++) Assert.Equal(HttpStatusCode.InternalServerError, SendSameCall());
        Assert.Throws<InvalidOperationException>(() => server.Login("newcomer"));
        Assert.Contains(server.Log, line => line.Contains("The cable is loose"));

        isBroken = false;
        for (int i = 0; i < 2; i++) Assert.Equal(HttpStatusCode.OK, SendSameCall());
        Assert.Equal(before + 1, CountOpenedBoxes(player).ByHeroes);
        using var newcomer = server.Login("newcomer");
        newcomer.Call("rewardPool.Draw", new { id = 3 });

        // The server recognises a repeated call by its key.
        HttpStatusCode SendSameCall() => player.Post(OpenBox + "?key=one", BoxRequest).Status;
    }

    [Fact]
    public void A_flush_that_the_system_refuses_is_an_error()
    {
        if (OperatingSystem.IsWindows()) return;
        // There is no disk behind this device.
        using var device = File.OpenHandle("/dev/null", access: FileAccess.Write);
        Assert.Throws<IOException>(() => Disk.Flush(device));
    }

    /// <summary>
    /// How often the player has opened the box, counted in two ways: by its heroes (plus those that he had before), and by its other contents.
    /// These are two of three: 10 sync stones, a level stone or a book.
    /// </summary>
    private static (int ByHeroes, int ByItems) CountOpenedBoxes(Caller player)
    {
        int heroes = player.Call<List<HttpRoleInfo>>("user.MyHeros").Count;
        long drawn = player.Items(E_ITEM_EASY.syncStone) / 10 + player.Items(E_ITEM_EASY.lvStone) + player.Items(E_ITEM_EASY.book);
        Assert.Equal(0, drawn % 2);
        return (heroes, (int)drawn / 2);
    }

    /// <summary>Starts a server in a process of its own (see Program.cs), and returns its address.</summary>
    private static (Process, Uri) StartProcess(string file)
    {
        var start = new ProcessStartInfo("dotnet", [typeof(DurabilityTests).Assembly.Location, file]) { RedirectStandardOutput = true };
        var process = Process.Start(start)!;
        string address = process.StandardOutput.ReadLine() ?? throw new InvalidOperationException("The server didn't start.");
        return (process, new(address));
    }
}
