using System.Diagnostics;
using Toybox.Client;
using Toybox.Config;
using Toybox.Tests;

namespace Toybox.Studio;

internal static partial class Bench
{
    private const int Players = 50, CallsPerSecond = 2000;

    private static IEnumerable<Figure> ServerFigures =>
    [
        new("a call that changes an account, stored on the disk, of one core", "ms", 0.5, () => Load().Cpu),
        new("slowest hundredth of 2,000 such calls a second from 50 players", "ms", 20, () => Load().Slowest),
        new("login of a grown account, to the last cache", "ms", 300, GrownLogin),
    ];

    /// <summary>
    /// Levels up heroes again and again; each call changes gold, experience, the hero, resonance and combat power. Returns the CPU time per
    /// call, including that of its client, and the time of the slowest 1 %.
    /// </summary>
    private static (double Cpu, double Slowest) Load()
    {
        using var server = new ServerFixture(settings => settings with { DetectsUntrackedChanges = false });
        var players = Enumerable.Range(0, Players).Select(i =>
        {
            var player = server.Login("player" + i);
            string hero = player.Call<List<HttpRoleInfo>>("user.MyHeros")[0].id;
            server.Change(player.Uid, account =>
            {
                account.Give(new rewardItem(1, E_ITEM_EASY.gold, 1_000_000, 0), new rewardItem(1, E_ITEM_EASY.heroExp, 1_000_000, 0));
                account.Hero(hero).star = 15;
            });
            return (player, hero);
        }).ToList();
        List<double> ofACall = [], slowest = [];
        for (int round = 0; round < 6; round++)
        {
            // Resets the hero's level before he needs a higher rank.
            foreach (var (player, hero) in players) server.Change(player.Uid, account => account.Hero(hero).level = 1);
            var before = Process.GetCurrentProcess().TotalProcessorTime;
            var times = Task.WhenAll(players.Select((player, at) => Task.Run(() => KeepCalling(player.player, player.hero, at))))
                .GetAwaiter().GetResult()
                .SelectMany(each => each).Order().ToList();
            double cpu = (Process.GetCurrentProcess().TotalProcessorTime - before).TotalMilliseconds / times.Count;
            ofACall.Add(cpu);
            slowest.Add(times[times.Count * 99 / 100]);
        }
        players.ForEach(player => player.player.Dispose());
        return (Median([.. ofACall]), Median([.. slowest]));
    }

    private static async Task<List<double>> KeepCalling(Caller player, string hero, int at)
    {
        var times = new List<double>();
        string request = $$"""{"id":"{{hero}}","level":1}""";
        long started = Stopwatch.GetTimestamp();
        for (int i = 0; i < 38; i++)
        {
            double due = (i * Players + at) * 1000.0 / CallsPerSecond, early = due - Stopwatch.GetElapsedTime(started).TotalMilliseconds;
            if (early > 1) await Task.Delay((int)early);
            long sent = Stopwatch.GetTimestamp();
            var (_, body) = await player.PostAsync("call/hero.LevelUp", request);
            times.Add(Stopwatch.GetElapsedTime(sent).TotalMilliseconds);
            if (!body.Contains("\"code\":200")) throw new InvalidOperationException(body);
        }
        return times;
    }

    private static double GrownLogin()
    {
        using var server = new ServerFixture(settings => settings with
        {
            DetectsUntrackedChanges = false,
            SecretRounds = new Server.ServerSettings().SecretRounds
        });
        using (var player = server.Login("grown"))
            server.Change(player.Uid, account =>
            {
                for (int i = 0; i < 195; i++) account.AddHero(10001 + i % 12);
                for (int i = 0; i < 500; i++)
                {
                    string uid = account.NewUid();
                    account.Gear.Add(uid, new() { id = uid, equipmentId = 1001 + i % 4, position = 1 + i % 4, star = 5, count = 1 });
                }
            });
        return Median([.. Enumerable.Range(0, 7).Select(_ =>
        {
            // The account isn't in memory yet, as after a night.
            server.Stop();
            server.StartAgain();
            return Time(() =>
            {
                using var client = new ClientFixture(server, login: false);
                client.Do(net => net.Login("grown", "secret"));
            });
        })]);
    }
}
