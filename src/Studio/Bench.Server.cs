using System.Diagnostics;
using Toybox.Client;
using Toybox.Config;
using Toybox.Tests;

namespace Toybox.Studio;

// ./dev bench: how fast the game server answers.
internal static partial class Bench
{
    /// <summary>How often the first hero of a new account can gain a level before he needs a higher rank.</summary>
    private const int LevelUps = 38;

    /// <summary>All players together make this many calls a second.</summary>
    private const int CallsPerSecond = 2000;

    private const int Players = 50, HighestStar = 15;

    private static IEnumerable<Measurement> ServerMeasurements =>
    [
        new("a call that changes an account, stored on the disk, of one core", "ms", Goal: 0.5, () => MeasureUnderLoad().CpuMs),
        new("slowest hundredth of 2,000 such calls a second from 50 players", "ms", Goal: 20, () => MeasureUnderLoad().SlowestMs),
        new("login of a grown account, to the last cache", "ms", Goal: 300, GrownLogin),
    ];

    /// <summary>
    /// Levels up heroes again and again; each call changes gold, experience, the hero, resonance and combat power. Returns the CPU time per
    /// call, including that of its client, and the time of the slowest 1 %.
    /// </summary>
    private static (double CpuMs, double SlowestMs) MeasureUnderLoad()
    {
        // Without the check for untracked changes, which is slow and only runs in tests.
        using var server = new ServerFixture(settings => settings with { DetectsUntrackedChanges = false });
        var players = Enumerable.Range(0, Players).Select(i =>
        {
            var player = server.Login("player" + i);
            string hero = player.Call<List<HttpRoleInfo>>("user.MyHeros")[0].id;
            server.Change(player.Uid, account =>
            {
                account.AddItem(E_ITEM_EASY.gold, 1_000_000);
                account.AddItem(E_ITEM_EASY.heroExp, 1_000_000);
                account.Hero(hero).star = HighestStar;
            });
            return (Caller: player, Hero: hero);
        }).ToList();
        List<double> cpuPerCall = [], slowest = [];
        for (int round = 0; round < 6; round++)
        {
            // Otherwise the heroes would need a higher rank in the second round.
            foreach (var (player, hero) in players) server.Change(player.Uid, account => account.Hero(hero).level = 1);
            var cpuBefore = Process.GetCurrentProcess().TotalProcessorTime;
            var calls = players.Select((player, index) => Task.Run(() => LevelUpAgainAndAgain(player.Caller, player.Hero, index)));
            var times = Task.WhenAll(calls).GetAwaiter().GetResult().SelectMany(static timesOfPlayer => timesOfPlayer).Order().ToList();
            var cpu = Process.GetCurrentProcess().TotalProcessorTime - cpuBefore;
            cpuPerCall.Add(cpu.TotalMilliseconds / times.Count);
            slowest.Add(times[times.Count * 99 / 100]);
        }
        players.ForEach(static player => player.Caller.Dispose());
        return (Median([.. cpuPerCall]), Median([.. slowest]));
    }

    /// <summary>Returns the milliseconds of each call. The players take turns, so that the calls are spread evenly.</summary>
    private static async Task<List<double>> LevelUpAgainAndAgain(Caller player, string hero, int playerIndex)
    {
        var times = new List<double>();
        string request = $$"""{"id":"{{hero}}","level":1}""";
        long started = Stopwatch.GetTimestamp();
        for (int i = 0; i < LevelUps; i++)
        {
            double dueMs = (i * Players + playerIndex) * 1000.0 / CallsPerSecond;
            double waitMs = dueMs - Stopwatch.GetElapsedTime(started).TotalMilliseconds;
            if (waitMs > 1) await Task.Delay((int)waitMs);
            long sentAt = Stopwatch.GetTimestamp();
            var (_, body) = await player.PostAsync("call/hero.LevelUp", request);
            times.Add(Stopwatch.GetElapsedTime(sentAt).TotalMilliseconds);
            if (!body.Contains("\"code\":200")) throw new InvalidOperationException(body);
        }
        return times;
    }

    /// <summary>The time until a player with many heroes and much gear is logged in, and all the client's caches are filled.</summary>
    private static double GrownLogin()
    {
        using var server = new ServerFixture(settings => settings with
        {
            DetectsUntrackedChanges = false,
            // As many rounds of the password's hash as in the real game. The fixture has fewer, so that tests are fast.
            SecretRounds = new Server.ServerSettings().SecretRounds,
        });
        using (var player = server.Login("grown"))
            server.Change(player.Uid, account =>
            {
                // The test tables have twelve heroes from 10001 on, and one piece for each position from 1001 on.
                for (int i = 0; i < 195; i++) account.AddHero(10001 + i % 12);
                for (int i = 0; i < 500; i++)
                {
                    string uid = account.NewUid();
                    account.Gear.Add(uid, new() { id = uid, equipmentId = 1001 + i % 4, position = 1 + i % 4, star = 5, count = 1 });
                }
            });
        return Median([.. Enumerable.Range(0, 7).Select(_ =>
        {
            // After a restart, the account isn't in memory.
            server.Stop();
            server.StartAgain();
            return Time(() =>
            {
                using var client = new ClientFixture(server, login: false);
                client.Do(net => net.Login("grown", password: "secret"));
            });
        })]);
    }
}
