using System.Globalization;
using Toybox.Battle;
using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Inhabitants, the players whom the server invents, become stronger over time and fill the leaderboards.</summary>
public sealed class InhabitantGrowthTests
{
    [Fact]
    public void In_a_new_world_all_inhabitants_are_weak_and_after_a_week_they_fill_every_leaderboard()
    {
        const int RowsOfABoard = 50;
        using var server = new ServerFixture(
            settings => settings with { Inhabitants = 200, DetectsUntrackedChanges = false, SessionLife = TimeSpan.FromDays(9) },
            TableSet.Load(GameTables.Text));
        using var player = server.Login();
        Assert.Empty(Rows(Board.SummonRace));
        Assert.Empty(Rows(Board.StageRace));
        int firstPower = Rows(Board.Power)[0].CE;

        server.Advance(TimeSpan.FromDays(7.1));
        Assert.True(Rows(Board.Power)[0].CE > 3 * firstPower);
        for (int board = Board.Power; board <= Board.LastPhantom; board++) Assert.Equal(RowsOfABoard, Rows(board).Count);
        Assert.Equal(Board.RacePlaces, Rows(Board.StageRace).Count);

        // Inhabitants are online every day.
        long nowSeconds = server.World.Clock.Now / 1000;
        var lastSeen = server.Inhabitants().Select(card => long.Parse(server.World.UserOf(card).update_time, CultureInfo.InvariantCulture));
        Assert.All(lastSeen, seconds => Assert.InRange(nowSeconds - seconds, 0, 86_400));
        Assert.Empty(server.Log);

        List<RankPlayerInfo> Rows(int leaderboardId) => player.Call<RankInfos>("leaderboard.LeaderboardById", new { leaderboardId }).rankInfo;
    }

    [Theory]
    [InlineData(Board.Story)]
    [InlineData(Board.Tower)]
    public void A_player_with_the_highest_possible_score_stands_before_inhabitants_with_the_same_score(int leaderboardId)
    {
        using var server = new ServerFixture(settings => settings with { SessionLife = TimeSpan.FromDays(999) }, TableSet.Load(GameTables.Text));
        using var player = server.Login();
        int lastStage = server.World.Tables.mapCfg.cfgData.Max(stage => stage.id);
        int lastFloor = server.World.Tables.towerCfg.cfgData.Max(floor => floor.id);
        server.Change(player.Uid, account =>
        {
            account.SetStage(lastStage);
            account.Part<TowerState>().passed = lastFloor - 1;
        });
        player.Call("hangon.FinishStage", new StageReport(lastStage, success: true));
        player.Call("tower.Fight", new StageReport(lastFloor, success: true));
        // Long enough that some inhabitants get there too.
        server.Advance(TimeSpan.FromDays(500));

        var rows = player.Call<RankInfos>("leaderboard.LeaderboardById", new { leaderboardId }).rankInfo;
        Assert.True(rows.Count(row => row.score == rows[0].score) > 1);
        Assert.Equal(player.Uid, rows[0].uid);
    }

    /// <summary>With the tutorial, a new player has only one hero.</summary>
    [Fact]
    public void Inhabitants_defend_with_five_heroes_even_in_a_world_with_the_tutorial()
    {
        using var server = new ServerFixture(settings => settings with { Inhabitants = 5, Tutorial = true }, TableSet.Load(GameTables.Text));
        using var player = server.Login();
        var strongest = player.Call<RankInfos>("leaderboard.LeaderboardById", new { leaderboardId = Board.Power }).rankInfo[0];
        AssertFiveDefenders();

        // An older version stored only the first hero. The next growth of the inhabitants mends that.
        server.Change(strongest.uid, inhabitant => inhabitant.Part<FormationState>().modes[(int)E_BATTLE_STAGE.PVP_D] = new()
        {
            battlefieldId = (int)E_BATTLE_STAGE.PVP_D, formationId = 1, heros = [inhabitant.Heroes.First().id, "", "", "", ""],
        });
        server.Advance(TimeSpan.FromHours(1));
        AssertFiveDefenders();

        void AssertFiveDefenders() =>
            server.Change(strongest.uid, inhabitant => Assert.Equal(5, ArenaDefence.Of(inhabitant).heroInfo.Count));
    }

    /// <summary>
    /// Every third inhabitant stops growing at some age of the world, so that beginners find weak opponents. The first of them stops after a
    /// quarter of an hour. In an older version, all inhabitants grew for ever.
    /// </summary>
    [Fact]
    public void An_inhabitant_who_should_have_stopped_growing_becomes_weak_again_in_an_older_world()
    {
        using var server = new ServerFixture(settings => settings with { Inhabitants = 3 }, TableSet.Load(GameTables.Text));
        string weak = server.Inhabitants()[2].Uid();
        int firstPower = Power();
        server.Change(weak, inhabitant =>
        {
            foreach (string hero in inhabitant.Heroes.Select(hero => hero.id).ToList()) inhabitant.Hero(hero).level = 150;
        });
        Assert.True(Power() > 3 * firstPower);
        server.Advance(TimeSpan.FromDays(40));
        Assert.InRange(Power(), firstPower, 1.5 * firstPower);

        int Power() => server.World.People[weak].CE;
    }
}
