/*
 * Checks the calls worldBoss.Get, worldBoss.Fight and worldBoss.BuyChallengeCount against a
 * running server. Each test starts a server of its own with NewServer, logs players in, reports
 * damage through Fight, and compares the reply or a later Get with numbers worked out by hand.
 * Time passes only where a test moves the server's clock with Advance, which is how revivals,
 * recovery and new days are reached. Stopping and restarting the server shows what is stored
 * beyond its memory.
 */
using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// The bosses that all players fight together. The numbers are those of TestTables: a boss has 10,000 health, a damage of 1,000 or more is
/// worth 100 gold, and each player has 5 challenges. A tenth of the damage counts as honour.
/// </summary>
public sealed class BossCallTests
{
    private const int FullHealth = 10_000, KillerReward = E_ITEM_EASY.syncStone;

    /// <summary>The boss with the shortest season: it lasts from midnight to one o'clock. Those of the others last a whole day.</summary>
    private const int BossOfOneHour = 4;

    /// <summary>
    /// The reported damage is limited to 0 up to the boss's health. Gold is a tenth of it, at most
    /// 100, but even 1 damage earns 1 gold.
    /// </summary>
    [Theory]
    [InlineData(-500, 0, 0)]
    [InlineData(0, 0, 0)]
    [InlineData(1, 1, 1)]
    [InlineData(250, 250, 25)]
    [InlineData(4000, 4000, 100)]
    [InlineData(int.MaxValue, FullHealth, 100)]
    public void Gold_and_honour_depend_on_the_damage_and_are_kept_after_a_restart(int reportedDamage, int damage, int gold)
    {
        using var server = NewServer();
        using (var player = server.Login())
        {
            long before = player.Items(E_ITEM_EASY.gold);
            var reply = Fight(player, reportedDamage);
            Assert.Equal((damage, damage == FullHealth), (reply.damage, reply.bossKiller));
            // Even a report of zero or negative damage uses up a challenge: 5 - 1 = 4.
            Assert.Equal(4, reply.playerInfo.challengeCount);
            Assert.Equal(before + gold, player.Items(E_ITEM_EASY.gold));
        }
        server.Stop();
        server.StartAgain();
        using var again = server.Login();
        var boss = Get(again).boss[0];
        Assert.Equal(FullHealth - damage, boss.bossInfo.curHp);
        // The division drops the remainder, so 1 damage brings no honour although it brought 1
        // gold.
        Assert.Equal((damage / 10, damage), (boss.rankInfo.totalScore, boss.rankInfo.maxDamage));
    }

    [Fact]
    public void Simultaneous_fights_all_count_and_only_one_kills_the_boss()
    {
        // 22 fights take 9,900 health, so the 23rd finds only 100 left. Four fights each stay
        // within a player's five challenges.
        const int FightsOfEach = 4, Damage = 450;
        using var server = NewServer();
        var players = Enumerable.Range(0, 6).Select(i => server.Login($"旅人第{i}号")).ToList();
        // The players fight in parallel, but each one's own fights follow one another, because the
        // inner sequence is lazy and is run by one worker.
        var replies = players.AsParallel().WithDegreeOfParallelism(players.Count)
            .SelectMany(player => Enumerable.Range(0, FightsOfEach).Select(_ => Fight(player, Damage))).ToList();
        // The 23rd of the 24 fights kills the boss, and the last one changes nothing. So 23 replies show different health.
        Assert.Equal(23, replies.Select(reply => reply.boss[0].bossInfo.curHp).Distinct().Count());
        Assert.Single(replies, reply => reply.bossKiller);
        Assert.Equal(7, players.Sum(player => player.Items(KillerReward))); // the number of items for a killer in TestTables
        players.ForEach(player => player.Dispose());

        server.Stop();
        server.StartAgain();
        using var late = server.Login();
        Assert.False(Get(late).boss[0].bossInfo.alive);
    }

    [Fact]
    public void Late_reports_still_count_for_a_quarter_of_an_hour_and_the_boss_revives_after_an_hour()
    {
        using var server = NewServer();
        using var killer = server.Login("手快的旅人");
        using var late = server.Login("手慢的旅人");
        Fight(killer, FullHealth);
        var reply = Fight(late, 500);
        // The boss is already dead, so the report counts in full for the player but can't make a
        // second killer.
        Assert.Equal((500, false), (reply.damage, reply.bossKiller));
        Assert.Equal(500 / 10, reply.boss[0].rankInfo.totalScore);
        Assert.NotEmpty(reply.rewards);

        server.Advance(TimeSpan.FromMinutes(30));
        Assert.Equal("头目已经倒下了，等他复活吧", late.Refusal("worldBoss.Fight", new { bossId = 1, hpDamage = 500 }));
        // Together 61 minutes since the kill, just past the revival.
        server.Advance(TimeSpan.FromMinutes(31));
        Assert.True(Get(late).boss[0].bossInfo is { alive: true, curHp: FullHealth, reviveAt: 0 });
    }

    [Fact]
    public void A_late_report_after_the_season_leaves_the_boss_one_health()
    {
        using var server = NewServer();
        // Five minutes after this boss's season has ended, so the report is late but still
        // accepted.
        AdvanceToNextDay(server, timeOfDay: TimeSpan.FromMinutes(65));
        using var player = server.Login();
        var reply = Fight(player, FullHealth, BossOfOneHour);
        var boss = reply.boss[0].bossInfo;
        Assert.Equal((1, false), (boss.curHp, reply.bossKiller));
        Assert.Equal((false, server.World.Clock.NextDay), (boss.active, boss.startTime));

        server.Advance(TimeSpan.FromHours(1));
        Assert.Equal("头目还没有出现", player.Refusal("worldBoss.Fight", new { bossId = BossOfOneHour, hpDamage = 1 }));
        // The refused call cost nothing; only the first fight did. Get asks about boss 1, yet
        // shows the challenge spent on the other boss, because all bosses share one count.
        Assert.Equal(4, Get(player).playerInfo.challengeCount);
    }

    [Fact]
    public void One_board_adds_up_the_honour_of_all_fights_and_the_other_shows_the_best_damage()
    {
        using var server = NewServer();
        using var steady = server.Login("勤快的旅人");
        using var strong = server.Login("大力的旅人");
        const int NoRank = -1;
        Assert.Equal((NoRank, NoRank), Ranks(steady));
        // Steady gets 3 * 40 = 120 honour with a best damage of 400. Strong gets 100 + 10 = 110
        // honour with a best of 1,000, which the weaker second fight doesn't lower. So each leads
        // one board.
        for (int i = 0; i < 3; i++) Fight(steady, 400);
        Fight(strong, 1000);
        Fight(strong, 100);
        Assert.Equal((1, 2), Ranks(steady));
        Assert.Equal((2, 1), Ranks(strong));

        static (int Honour, int Damage) Ranks(Caller player)
        {
            var ranks = Get(player).boss[0].rankInfo;
            return (ranks.scoreRank, ranks.maxDamageRank);
        }
    }

    [Fact]
    public void Free_challenges_recover_and_bought_ones_are_kept_on_the_next_day()
    {
        using var server = NewServer();
        // Early enough that no new day begins while the challenges recover.
        AdvanceToNextDay(server, timeOfDay: TimeSpan.FromHours(1));
        using var player = server.Login();
        // A challenge costs 50, so this is enough for one, but not for two.
        server.SetItem(player.Uid, E_ITEM_EASY.gem, 99);
        for (int i = 0; i < 5; i++) Fight(player, 1);
        Assert.Equal("没有挑战次数了", player.Refusal("worldBoss.Fight", new { bossId = 1, hpDamage = 1 }));
        // These counts are refused for themselves, not for the price: the message differs from the
        // one for too few gems.
        Assert.All([0, -1, int.MaxValue], count => Assert.Equal("购买次数不对", player.Refusal("worldBoss.BuyChallengeCount", new { count })));
        Assert.Equal(1, player.Call<BuyCallBack>("worldBoss.BuyChallengeCount", new { count = 1 }).challengeCount);
        Assert.Equal("钻石不足", player.Refusal("worldBoss.BuyChallengeCount", new { count = 1 }));

        server.Advance(TimeSpan.FromMilliseconds(2 * Bosses.RecoveryMs));
        Assert.Equal(2 + 1, Get(player).playerInfo.challengeCount);
        Fight(player, 1);
        server.Advance(TimeSpan.FromDays(1));
        // Three challenges were left and one was used. The free ones are filled up to 5 and the
        // bought one comes on top, so the fight took a free one. Nothing is left to recover, hence
        // the 0.
        Assert.True(Get(player).playerInfo is { challengeCount: 5 + 1, challengeRecoveryAt: 0 });
    }

    [Fact]
    public void Only_the_first_five_kills_of_a_day_pay_the_killers_reward()
    {
        const int Kills = 7, PaidKills = 5, RewardOfOne = 7;
        using var server = NewServer();
        // From one o'clock, seven kills with an hour after each end at eight, so all fall on the
        // same day.
        AdvanceToNextDay(server, timeOfDay: TimeSpan.FromHours(1));
        using var player = server.Login();
        server.SetItem(player.Uid, E_ITEM_EASY.gem, 500);
        // Costs all 500 gems and gives 5 + 10 = 15 challenges, so the kills can't fail for lack of
        // them.
        player.Call("worldBoss.BuyChallengeCount", new { count = 10 });
        for (int i = 0; i < Kills; i++)
        {
            Assert.True(Fight(player, FullHealth).bossKiller);
            // The boss revives.
            server.Advance(TimeSpan.FromHours(1));
        }
        Assert.Equal(PaidKills * RewardOfOne, player.Items(KillerReward));

        server.Advance(TimeSpan.FromDays(1));
        Fight(player, FullHealth);
        Assert.Equal((PaidKills + 1) * RewardOfOne, player.Items(KillerReward));
    }

    [Fact]
    public void The_inhabitants_also_damage_the_boss_every_day()
    {
        using var server = NewServer(inhabitants: 12);
        using var player = server.Login();
        // With 1 damage, a rank below the first means that an inhabitant has already done more.
        Assert.True(Fight(player, 1).boss[0].rankInfo.maxDamageRank > 1);
        server.Advance(TimeSpan.FromDays(1));
        Assert.InRange(Get(player).boss[0].bossInfo.curHp, FullHealth * .3, FullHealth * .85);
    }

    /// <summary>
    /// Without inhabitants by default, since their damage would upset the exact health and ranks.
    /// The long session keeps players logged in when a test advances by a day.
    /// </summary>
    private static ServerFixture NewServer(int inhabitants = 0) =>
        new(settings => settings with { Inhabitants = inhabitants, SessionLife = TimeSpan.FromDays(9) });

    private static HttpBossResp Get(Caller player) => player.Call<HttpBossResp>("worldBoss.Get", new { bossId = new[] { 1 } });

    private static HttpBossResp Fight(Caller player, int hpDamage, int boss = 1) =>
        player.Call<HttpBossResp>("worldBoss.Fight", new { bossId = boss, hpDamage });

    /// <summary>
    /// Adds the time left until the next day to the wanted time: at 22:00, one hour means advancing
    /// by three.
    /// </summary>
    private static void AdvanceToNextDay(ServerFixture server, TimeSpan timeOfDay) =>
        server.Advance(TimeSpan.FromMilliseconds(server.World.Clock.NextDay - server.World.Clock.Now) + timeOfDay);
}
