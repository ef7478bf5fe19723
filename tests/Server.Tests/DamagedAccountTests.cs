using System.Globalization;
using Microsoft.Data.Sqlite;
using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>One account that can't be read or changed any more costs the others nothing, neither at the start of the server nor later.</summary>
public sealed class DamagedAccountTests : IDisposable
{
    /// <summary>The races have ended by then.</summary>
    private static readonly TimeSpan AfterRaces = TimeSpan.FromDays(8);

    // Without a ticker, so that nothing happens between two ticks of the test.
    private readonly ServerFixture server = new(static settings => settings with { HasTicker = false, SessionLife = TimeSpan.FromDays(30) },
        TableSet.Load(GameTables.Text));

    private readonly Caller[] players;

    public DamagedAccountTests()
    {
        players = [.. new[] { "anna", "ben", "cleo" }.Select(name => server.Login(name))];
        // Enough for a prize in both races.
        foreach (var player in players)
            server.Change(player.Uid, static account =>
            {
                account.MakeVeteran();
                account.CountForTasks(E_TASK_TARGET.Summon, 280);
            });
    }

    private Caller Damaged => players[1];

    public void Dispose()
    {
        foreach (var player in players) player.Dispose();
        server.Dispose();
    }

    /// <param name="record">A stored record, or the beginning of its name.</param>
    /// <param name="data">What stands there instead. KEY is the uid of the hero.</param>
    [Theory]
    [InlineData("days", "{")]
    [InlineData("days", """{"day":"x"}""")]
    [InlineData("profile", "null")]
    [InlineData("formations", """{"modes":null}""")]
    [InlineData("hero/", "{")]
    [InlineData("hero/", """{"id":"KEY","heroId":999999}""")]
    public async Task The_others_get_their_prizes_and_friends_and_the_damaged_account_gets_its_prizes_after_the_repair(string record, string data)
    {
        string inhabitant = Query("SELECT max(id) FROM account WHERE invented = 1");
        foreach (var player in players) player.Call("friend.Add", new { ids = new[] { inhabitant } });
        server.Stop();
        var (name, intact) = Damage(Damaged.Uid, record, data);
        Damage(inhabitant, "story", "{");

        for (int start = 0; start < 2; start++)
        {
            server.Log.Clear();
            server.StartAgain(AfterRaces);
            server.Login("anna").Dispose();
            Assert.Throws<InvalidOperationException>(() => server.Login("ben"));
            server.Login("cleo").Dispose();
            for (int tick = 0; tick < 3; tick++) await server.Server.Tick();
            foreach (var player in new[] { players[0], players[2] })
            {
                Assert.Equal(2, CountPrizes(player));
                Assert.Equal(FriendShipState.Friends, server.World.Relations[player.Uid, inhabitant].State);
            }
            Assert.Single(server.Log, line => line.StartsWith($"Races: a change of account {Damaged.Uid}: ", StringComparison.Ordinal));
            // The inhabitants only grow once in that time.
            Assert.Equal(start == 0 ? 1 : 0,
                server.Log.Count(line => line.StartsWith($"InhabitantGrowth: a change of account {inhabitant}: ", StringComparison.Ordinal)));
            server.Stop();
        }

        Write(Damaged.Uid, name, intact);
        server.StartAgain(AfterRaces);
        Assert.All(players, player => Assert.Equal(2, CountPrizes(player)));
    }

    [Fact]
    public void An_account_that_was_deleted_from_the_file_costs_the_others_nothing()
    {
        players[0].Call("friend.Add", new { ids = new[] { Damaged.Uid } });
        string channel = players[0].Call<ChatChannel>("chat.JoinTalk", new { uid = Damaged.Uid }).id;
        players[0].Call("chat.Write", new { channel, content = """{"message":"hello"}""" });
        // On the next day, the arena looks for the places of all who have fought.
        Damaged.Call("pointLeague.Fight", new { enemyUid = players[0].Uid, success = true });
        server.Stop();
        Delete(Damaged.Uid);
        server.StartAgain(AfterRaces);
        server.Advance(TimeSpan.Zero);
        Assert.Equal(2, CountPrizes(players[0]));
        var friend = Assert.Single(players[0].Call<List<ServerFriend>>("friend.List", new { state = FriendShipState.Request })).user;
        Assert.Equal((Damaged.Uid, "旅人" + Damaged.Uid), (friend.id, friend.display_name));
        Assert.NotEmpty(players[0].Call<FormationInfo>("pointLeague.EnemyFormation", new { enemyUid = Damaged.Uid }).heros);
    }

    [Fact]
    public void A_newcomer_gets_nothing_of_a_player_whose_account_was_deleted()
    {
        string lastUid = players[^1].Uid;
        server.Stop();
        Delete(lastUid);
        server.StartAgain();
        using var newcomer = server.Login("dora");
        Assert.NotEqual(lastUid, newcomer.Uid);
    }

    [Fact]
    public async Task A_module_that_fails_stops_no_other_and_is_logged_once()
    {
        // So the growth of the inhabitants fails at its end. The races come after it.
        Query("CREATE TRIGGER full BEFORE INSERT ON world WHEN NEW.name = 'grown' BEGIN SELECT RAISE(ABORT, 'full'); END");
        server.World.Clock.Advance(AfterRaces);
        for (int tick = 0; tick < 3; tick++) await server.Server.Tick();
        Assert.All(players, player => Assert.Equal(2, CountPrizes(player)));
        Assert.StartsWith("tick of InhabitantGrowth: ", Assert.Single(server.Log));
    }

    /// <summary>The race prizes in the player's mailbox. It's read from the file, because his session has ended.</summary>
    private int CountPrizes(Caller player) => server.World.ReadAccount(player.Uid)!.ReadOnly<MailBox>().mails
        .Count(static mail => mail.content.title.EndsWith("排名奖励", StringComparison.Ordinal));

    /// <summary>Replaces a record of an account. Returns its full name, and its data as it was.</summary>
    private (string Name, string Intact) Damage(string uid, string record, string data)
    {
        string name = Query($"SELECT min(name) FROM part WHERE account = {uid} AND name LIKE '{record}%'");
        string intact = Query($"SELECT CAST(data AS TEXT) FROM part WHERE account = {uid} AND name = '{name}'");
        Write(uid, name, data.Replace("KEY", name.Split('/')[^1]));
        return (name, intact);
    }

    private void Write(string uid, string name, string data) =>
        Query($"UPDATE part SET data = CAST('{data}' AS BLOB) WHERE account = {uid} AND name = '{name}'");

    /// <summary>Deletes a player as a host would: all his rows, or as many as the file lets him.</summary>
    private void Delete(string uid)
    {
        Assert.Contains("Delete only his row", Assert.Throws<SqliteException>(() => Query($"DELETE FROM part WHERE account = {uid}")).Message);
        Query($"DELETE FROM account WHERE id = {uid}");
    }

    /// <summary>Runs a statement on the server's file. Returns the first value that it finds.</summary>
    private string Query(string sql)
    {
        using var file = new SqliteConnection($"Data Source={server.File};Pooling=False");
        file.Open();
        using var command = file.CreateCommand();
        command.CommandText = sql;
        return Convert.ToString(command.ExecuteScalar(), CultureInfo.InvariantCulture)!;
    }
}
