using Microsoft.Data.Sqlite;
using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>If the disk refuses the changes of a call, nothing may have changed for its player or anybody else.</summary>
public sealed class FullDiskTests : IDisposable
{
    private readonly ServerFixture server = new(static settings => settings with { Inhabitants = 0 });

    /// <summary>A second connection to the server's file, which makes writes fail.</summary>
    private readonly SqliteConnection file;
    private readonly Caller anna, ben;

    public FullDiskTests()
    {
        (anna, ben) = (server.Login("anna"), server.Login("ben"));
        file = new($"Data Source={server.File};Pooling=False");
        file.Open();
        Execute("CREATE TABLE refused (account INTEGER)");
        // Each write to one of these accounts fails like a write to a full disk.
        Execute("CREATE TRIGGER full BEFORE INSERT ON part WHEN NEW.account IN (SELECT account FROM refused) BEGIN SELECT RAISE(ABORT, 'full'); END");
    }

    public void Dispose()
    {
        file.Dispose();
        anna.Dispose();
        ben.Dispose();
        server.Dispose();
    }

    [Fact]
    public void A_boss_loses_only_the_health_of_fights_that_could_be_stored()
    {
        const int FightsOfEach = 3, Damage = 10;
        var players = Enumerable.Range(0, 12).Select(i => server.Login($"旅人第{i}号")).ToList();
        var failing = players.Where((_, i) => i % 3 == 0).ToList();
        foreach (var player in failing) BlockWrites(player);
        int healthLeft = BossHealth() - (players.Count - failing.Count) * FightsOfEach * Damage;

        // All players at the same time, so that valid and failing changes are written together.
        Parallel.ForEach(players, player =>
        {
            for (int i = 0; i < FightsOfEach; i++)
            {
                if (failing.Contains(player)) Assert.Throws<HttpRequestException>(() => Fight(player));
                else Fight(player);
            }
        });
        Assert.Equal(healthLeft, BossHealth());
        server.Stop();
        server.StartAgain();
        Assert.Equal(healthLeft, BossHealth());
        players.ForEach(player => player.Dispose());

        int BossHealth() => ben.Call<HttpBossResp>("worldBoss.Get", new { bossId = new[] { 1 } }).boss[0].bossInfo.curHp;
        static void Fight(Caller player) => player.Call("worldBoss.Fight", new { bossId = 1, hpDamage = Damage });
    }

    [Fact]
    public void A_gift_that_could_not_be_collected_can_be_collected_later()
    {
        anna.Call("friend.Add", new { ids = new[] { ben.Uid } });
        ben.Call("friend.Add", new { ids = new[] { anna.Uid } });
        anna.Call("friend.SendFriendCoin", new { uid = ben.Uid });
        BlockWrites(ben);
        Assert.Throws<HttpRequestException>(() => ben.Call("friend.ReceiveFriendCoin", new { uid = anna.Uid }));
        Assert.Throws<HttpRequestException>(() => ben.Call("friend.SendFriendCoin", new { uid = anna.Uid }));
        AllowWrites();
        ben.Call("friend.ReceiveFriendCoin", new { uid = anna.Uid });
        ben.Call("friend.SendFriendCoin", new { uid = anna.Uid });
        Assert.Equal(5, ben.Items(E_ITEM_EASY.friendPoint));
    }

    /// <summary>The fight is stored with the attacker. What it changes for the defender waits until his account can be written.</summary>
    [Theory, InlineData(false), InlineData(true)]
    public void The_defender_in_the_arena_gets_his_result_later_if_it_could_not_be_stored(bool restartsServer)
    {
        BlockWrites(anna);
        Assert.Throws<HttpRequestException>(AttackBen);
        AllowWrites();

        BlockWrites(ben);
        AttackBen();
        anna.Call("pointLeague.LikePlayerInRank", new { uid = ben.Uid });
        Assert.Throws<HttpRequestException>(() => ben.Call("pointLeague.Info"));
        if (restartsServer) server.Stop();
        AllowWrites();
        if (restartsServer) server.StartAgain();

        // The result counts only once, however often he looks at it. With equal points, a loss costs 10.
        for (int i = 0; i < 2; i++)
        {
            var defender = ben.Call<AllIntegralInfo>("pointLeague.Info").playerInfo;
            Assert.Equal((Arena.FirstPoints - 10, 1), (defender.point, defender.likeCount));
            Assert.Single(ben.Call<List<IntegralFrightRecord>>("pointLeague.FightHistory"));
        }

        void AttackBen() => anna.Call("pointLeague.Fight", new ChallengeInfo(ben.Uid, success: true));
    }

    /// <summary>From now on nothing of this account can be stored.</summary>
    private void BlockWrites(Caller player) => Execute("INSERT INTO refused VALUES (" + player.Uid + ")");

    private void AllowWrites() => Execute("DELETE FROM refused");

    private void Execute(string sql)
    {
        using var command = file.CreateCommand();
        command.CommandText = sql;
        command.ExecuteNonQuery();
    }
}
