using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

public sealed class BossCallTests
{
    private const int Pool = 10_000, KillerPrize = E_ITEM_EASY.syncStone;

    [Theory]
    [InlineData(-500, 0, 0)]
    [InlineData(0, 0, 0)]
    [InlineData(1, 1, 1)]
    [InlineData(250, 250, 25)]
    [InlineData(4000, 4000, 100)]
    [InlineData(int.MaxValue, Pool, 100)]
    public void A_fight_is_paid_by_its_damage_which_outlasts_a_restart(int reported, int lost, int gold)
    {
        using var server = NewServer();
        using (var player = server.Login())
        {
            long before = player.Items(E_ITEM_EASY.gold);
            var reply = Strike(player, reported);
            Assert.Equal((lost, lost == Pool, 4), (reply.damage, reply.bossKiller, reply.playerInfo.challengeCount));
            Assert.Equal(before + gold, player.Items(E_ITEM_EASY.gold));
        }
        server.Stop();
        server.StartAgain();
        using var again = server.Login();
        var boss = Get(again).boss[0];
        Assert.Equal((Pool - lost, lost / 10, lost), (boss.bossInfo.curHp, boss.rankInfo.totalScore, boss.rankInfo.maxDamage));
    }

    [Fact]
    public void Simultaneous_blows_all_count_and_only_one_is_the_last()
    {
        using var server = NewServer();
        var players = Enumerable.Range(0, 6).Select(i => server.Login($"旅人第{i}号")).ToList();
        var replies = players.AsParallel().WithDegreeOfParallelism(players.Count)
            .SelectMany(player => Enumerable.Range(0, 4).Select(_ => Strike(player, 450))).ToList();
        // The boss has lost health in each of the first 23 attacks.
        Assert.Equal(23, replies.Select(reply => reply.boss[0].bossInfo.curHp).Distinct().Count());
        Assert.Single(replies, reply => reply.bossKiller);
        Assert.Equal(7, players.Sum(player => player.Items(KillerPrize)));
        players.ForEach(player => player.Dispose());

        server.Stop();
        server.StartAgain();
        using var late = server.Login();
        Assert.False(Get(late).boss[0].bossInfo.alive);
    }

    [Fact]
    public void A_fallen_boss_takes_late_reports_for_a_while_and_comes_back_whole()
    {
        using var server = NewServer();
        using var killer = server.Login("手快的旅人");
        using var late = server.Login("手慢的旅人");
        Strike(killer, Pool);
        var reply = Strike(late, 500);
        Assert.Equal((500, false, 500 / 10), (reply.damage, reply.bossKiller, reply.boss[0].rankInfo.totalScore));
        Assert.NotEmpty(reply.rewards);

        server.Advance(TimeSpan.FromMinutes(30));
        Assert.Equal("头目已经倒下了，等他复活吧", late.Refusal("worldBoss.Fight", new { bossId = 1, hpDamage = 500 }));
        server.Advance(TimeSpan.FromMinutes(31));
        Assert.True(Get(late).boss[0].bossInfo is { alive: true, curHp: Pool, reviveAt: 0 });
    }

    [Fact]
    public void A_boss_cannot_be_felled_after_his_season()
    {
        using var server = NewServer();
        SetTime(server, TimeSpan.FromMinutes(65));
        using var player = server.Login();
        var reply = Strike(player, Pool, boss: 4);
        Assert.Equal((1, false), (reply.boss[0].bossInfo.curHp, reply.bossKiller));
        Assert.Equal((false, server.World.Clock.NextDay), (reply.boss[0].bossInfo.active, reply.boss[0].bossInfo.startTime));

        server.Advance(TimeSpan.FromHours(1));
        Assert.Equal("头目还没有出现", player.Refusal("worldBoss.Fight", new { bossId = 4, hpDamage = 1 }));
        Assert.Equal(4, Get(player).playerInfo.challengeCount);
    }

    [Fact]
    public void Honour_adds_up_and_damage_keeps_its_best()
    {
        using var server = NewServer();
        using var steady = server.Login("勤快的旅人");
        using var strong = server.Login("大力的旅人");
        Assert.Equal((-1, -1), Ranks(steady));
        for (int i = 0; i < 3; i++) Strike(steady, 400);
        Strike(strong, 1000);
        Strike(strong, 100);
        Assert.Equal([(1, 2), (2, 1)], [Ranks(steady), Ranks(strong)]);

        static (int Honour, int Damage) Ranks(Caller player) =>
            Get(player).boss[0].rankInfo is var rank ? (rank.scoreRank, rank.maxDamageRank) : default;
    }

    [Fact]
    public void Challenges_recover_and_bought_ones_outlast_the_day()
    {
        using var server = NewServer();
        SetTime(server, TimeSpan.FromHours(1));
        using var player = server.Login();
        server.SetItem(player.Uid, E_ITEM_EASY.gem, 99);
        for (int i = 0; i < 5; i++) Strike(player, 1);
        Assert.Equal("没有挑战次数了", player.Refusal("worldBoss.Fight", new { bossId = 1, hpDamage = 1 }));
        Assert.All([0, -1, int.MaxValue], count => Assert.Equal("购买次数不对", player.Refusal("worldBoss.BuyChallengeCount", new { count })));
        Assert.Equal(1, player.Call<BuyCallBack>("worldBoss.BuyChallengeCount", new { count = 1 }).challengeCount);
        Assert.Equal("钻石不足", player.Refusal("worldBoss.BuyChallengeCount", new { count = 1 }));

        server.Advance(TimeSpan.FromMilliseconds(2 * Bosses.RecoveryMs));
        Assert.Equal(3, Get(player).playerInfo.challengeCount);
        Strike(player, 1);
        server.Advance(TimeSpan.FromDays(1));
        Assert.True(Get(player).playerInfo is { challengeCount: 6, challengeRecoveryAt: 0 });
    }

    [Fact]
    public void The_inhabitants_wear_a_boss_down_within_days()
    {
        using var server = NewServer(inhabitants: 12);
        using var player = server.Login();
        Assert.True(Strike(player, 1).boss[0].rankInfo.maxDamageRank > 1);
        server.Advance(TimeSpan.FromDays(1));
        Assert.InRange(Get(player).boss[0].bossInfo.curHp, Pool * .3, Pool * .85);
    }

    private static ServerFixture NewServer(int inhabitants = 0) =>
        new(settings => settings with { Inhabitants = inhabitants, SessionLife = TimeSpan.FromDays(9) });

    private static HttpBossResp Get(Caller player) => player.Call<HttpBossResp>("worldBoss.Get", new { bossId = new[] { 1 } });

    private static HttpBossResp Strike(Caller player, int hpDamage, int boss = 1) =>
        player.Call<HttpBossResp>("worldBoss.Fight", new { bossId = boss, hpDamage });

    private static void SetTime(ServerFixture server, TimeSpan ofDay) =>
        server.Advance(TimeSpan.FromMilliseconds(server.World.Clock.NextDay - server.World.Clock.Now) + ofDay);
}
