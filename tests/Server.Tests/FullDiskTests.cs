using Microsoft.Data.Sqlite;
using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>If the disk refuses the changes of a call, nothing may have changed for its player or anybody else.</summary>
public sealed class FullDiskTests : IDisposable
{
    private readonly ServerFixture server = new(static settings => settings with { Inhabitants = 0 });
    private readonly SqliteConnection file;
    private readonly Caller one, two;

    public FullDiskTests()
    {
        (one, two) = (server.Login("one"), server.Login("two"));
        file = new($"Data Source={server.File};Pooling=False");
        file.Open();
        Run("CREATE TABLE refused (account INTEGER)");
        Run("CREATE TRIGGER full BEFORE INSERT ON part WHEN NEW.account IN (SELECT account FROM refused) BEGIN SELECT RAISE(ABORT, 'full'); END");
    }

    public void Dispose()
    {
        file.Dispose();
        one.Dispose();
        two.Dispose();
        server.Dispose();
    }

    [Fact]
    public void A_boss_loses_only_what_was_stored()
    {
        var players = Enumerable.Range(0, 12).Select(i => server.Login($"旅人第{i}号")).ToList();
        var unlucky = players.Where((_, i) => i % 3 == 0).ToList();
        foreach (var player in unlucky) Fill(player);
        int Health() => two.Call<HttpBossResp>("worldBoss.Get", new { bossId = new[] { 1 } }).boss[0].bossInfo.curHp;
        int before = Health();

        // All players at the same time, so that valid and failing changes are written together.
        Parallel.ForEach(players, player =>
        {
            for (int i = 0; i < 3; i++)
                if (unlucky.Contains(player)) Assert.Throws<HttpRequestException>(() => Strike(player));
                else Strike(player);
        });
        Assert.Equal(before - 8 * 3 * 10, Health());
        server.Stop();
        server.StartAgain();
        Assert.Equal(before - 8 * 3 * 10, Health());
        players.ForEach(player => player.Dispose());

        static void Strike(Caller player) => player.Call("worldBoss.Fight", new { bossId = 1, hpDamage = 10 });
    }

    [Fact]
    public void A_gift_that_could_not_be_collected_is_still_there()
    {
        one.Call("friend.Add", new { ids = new[] { two.Uid } });
        two.Call("friend.Add", new { ids = new[] { one.Uid } });
        one.Call("friend.SendFriendCoin", new { uid = two.Uid });
        Fill(two);
        Assert.Throws<HttpRequestException>(() => two.Call("friend.ReceiveFriendCoin", new { uid = one.Uid }));
        Assert.Throws<HttpRequestException>(() => two.Call("friend.SendFriendCoin", new { uid = one.Uid }));
        Empty();
        two.Call("friend.ReceiveFriendCoin", new { uid = one.Uid });
        two.Call("friend.SendFriendCoin", new { uid = one.Uid });
        Assert.Equal(5, two.Items(E_ITEM_EASY.friendPoint));
    }

    /// <summary>The fight is stored with the attacker. His rival's half waits until that account can be written.</summary>
    [Theory, InlineData(false), InlineData(true)]
    public void Both_sides_of_an_arena_fight_get_what_it_changed(bool afterRestart)
    {
        Fill(one);
        Assert.Throws<HttpRequestException>(() => Fight());
        Empty();
        Fill(two);
        Fight();
        one.Call("pointLeague.LikePlayerInRank", new { uid = two.Uid });
        Assert.Throws<HttpRequestException>(() => two.Call("pointLeague.Info"));
        if (afterRestart) server.Stop();
        Empty();
        if (afterRestart) server.StartAgain();

        for (int look = 0; look < 2; look++)
        {
            var rival = two.Call<AllIntegralInfo>("pointLeague.Info").playerInfo;
            Assert.Equal((Arena.FirstPoints - 10, 1), (rival.point, rival.likeCount));
            Assert.Single(two.Call<List<IntegralFrightRecord>>("pointLeague.FightHistory"));
        }

        void Fight() => one.Call("pointLeague.Fight", new ChallengeInfo(two.Uid, true));
    }

    /// <summary>From now on nothing of this account can be stored.</summary>
    private void Fill(Caller player) => Run("INSERT INTO refused VALUES (" + player.Uid + ")");

    private void Empty() => Run("DELETE FROM refused");

    private void Run(string sql)
    {
        using var command = file.CreateCommand();
        command.CommandText = sql;
        command.ExecuteNonQuery();
    }
}
