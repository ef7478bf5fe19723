using System.Diagnostics;
using System.Net;
using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

public sealed class DurabilityTests
{
    /// <summary>The box gives a hero and two items in one call, so a half-stored call would be noticed.</summary>
    [Fact]
    public async Task A_killed_server_has_lost_nothing_that_it_answered()
    {
        using var server = new ServerFixture();
        server.Stop();
        for (int round = 0; round < 3; round++)
        {
            var (process, address) = Run(server.File);
            var players = Enumerable.Range(0, 8).Select(i => Caller.Login(address, "player" + i, "secret")).ToList();
            var before = players.Select(Owned).ToList();
            int[] answered = new int[players.Count];
            var calling = players.Select(async (player, at) =>
            {
                try
                {
                    while (true)
                        if ((await player.PostAsync("call/rewardPool.Draw", """{"id":3}""")).Body.Contains("\"code\":200")) answered[at]++;
                }
                catch (HttpRequestException)
                {
                    // The server was killed.
                }
            }).ToList();
            // Kills the server while it is busy.
            int enough = 40 + round * 17;
            while (answered.Sum() < enough) await Task.Delay(1);
            process.Kill();
            await Task.WhenAll(calling);
            await process.WaitForExitAsync();

            server.StartAgain();
            for (int i = 0; i < players.Count; i++)
            {
                using var player = server.Login("player" + i);
                var (heroes, draws) = Owned(player);
                int gained = heroes - before[i].Heroes;
                // The last call may have been stored just before its answer was cut off.
                Assert.InRange(gained, answered[i], answered[i] + 1);
                Assert.Equal(gained, draws - before[i].Draws);
                players[i].Dispose();
            }
            server.Stop();
        }
        server.StartAgain();
    }

    [Fact]
    public async Task Calls_that_change_something_shared_wait_for_a_slow_disk_together()
    {
        const int Players = 20;
        var latency = TimeSpan.FromMilliseconds(200);
        using var server = new ServerFixture(settings => settings with { BeforeFlush = () => Thread.Sleep(latency), Inhabitants = 0 });
        var players = Enumerable.Range(0, Players).Select(i => server.Login("player" + i)).ToList();
        long started = Stopwatch.GetTimestamp();
        foreach (var (_, body) in await Task.WhenAll(players.Select(player => player.PostAsync("call/worldBoss.Fight", """{"bossId":1,"hpDamage":1}"""))))
            Assert.Contains("\"code\":200", body);
        // Each call waits for the disk, but not for the waits of all calls before it.
        Assert.InRange(Stopwatch.GetElapsedTime(started) / latency, 1, Players / 2);
        players.ForEach(player => player.Dispose());
    }

    /// <summary>The change may already be in the file, so the same call sent again must count only once.</summary>
    [Theory, InlineData(typeof(IOException)), InlineData(typeof(UnauthorizedAccessException))]
    public void A_call_is_refused_until_the_disk_has_taken_it(Type failure)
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
        int before = Owned(player).Heroes;
        isBroken = true;
        for (int times = 0; times < 2; times++) Assert.Equal(HttpStatusCode.InternalServerError, Draw());
        Assert.Throws<InvalidOperationException>(() => server.Login("newcomer"));
        Assert.Contains(server.Log, line => line.Contains("The cable is loose"));

        isBroken = false;
        for (int times = 0; times < 2; times++) Assert.Equal(HttpStatusCode.OK, Draw());
        Assert.Equal(before + 1, Owned(player).Heroes);
        using var newcomer = server.Login("newcomer");
        newcomer.Call("rewardPool.Draw", new { id = 3 });

        HttpStatusCode Draw() => player.Post("call/rewardPool.Draw?key=one", """{"id":3}""").Status;
    }

    [Fact]
    public void A_failure_of_the_system_to_reach_the_disk_is_noticed()
    {
        if (OperatingSystem.IsWindows()) return;
        // There is no disk behind this device.
        using var nowhere = File.OpenHandle("/dev/null", access: FileAccess.Write);
        Assert.Throws<IOException>(() => Disk.Flush(nowhere));
    }

    /// <summary>
    /// The number of heroes, and how often the box was opened. The second is calculated from its other contents: two of three kinds each
    /// time.
    /// </summary>
    private static (int Heroes, int Draws) Owned(Caller player)
    {
        int heroes = player.Call<List<HttpRoleInfo>>("user.MyHeros").Count;
        long drawn = player.Items(207) / 10 + player.Items(202) + player.Items(213);
        Assert.Equal(0, drawn % 2);
        return (heroes, (int)drawn / 2);
    }

    private static (Process, Uri) Run(string file)
    {
        var process = Process.Start(new ProcessStartInfo("dotnet",
            [typeof(DurabilityTests).Assembly.Location, file])
        { RedirectStandardOutput = true })!;
        return (process, new(process.StandardOutput.ReadLine() ?? throw new InvalidOperationException("The server didn't start.")));
    }
}
