using System.Globalization;
using Toybox.Battle;
using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Tests;

public sealed class InhabitantGrowthTests
{
    [Fact]
    public void A_full_world_begins_young_and_has_filled_every_board_after_a_week()
    {
        using var server = new ServerFixture(
            settings => settings with { Inhabitants = 200, DetectsUntrackedChanges = false, SessionLife = TimeSpan.FromDays(9) },
            TableSet.Load(GameTables.Text));
        using var player = server.Login();
        List<RankPlayerInfo> Rows(int leaderboardId) => player.Call<RankInfos>("leaderboard.LeaderboardById", new { leaderboardId }).rankInfo;
        Assert.Empty(Rows(Board.SummonRace));
        Assert.Empty(Rows(Board.StageRace));
        int youngPower = Rows(Board.Power)[0].CE;

        server.Advance(TimeSpan.FromDays(7.1));
        Assert.True(Rows(Board.Power)[0].CE > 3 * youngPower);
        Assert.All(Enumerable.Range(Board.Power, Board.LastPhantom), board => Assert.Equal(50, Rows(board).Count));
        Assert.Equal(Board.RacePlaces, Rows(Board.StageRace).Count);
        // Inhabitants are online every day.
        Assert.All(server.World.People.Values.Where(card => card.invented), card =>
            Assert.InRange(server.World.Clock.Now / 1000 - long.Parse(server.World.UserOf(card).update_time, CultureInfo.InvariantCulture),
                0, 86_400));
        Assert.Empty(server.Log);
    }

    [Theory]
    [InlineData(Board.Story)]
    [InlineData(Board.Tower)]
    public void At_the_top_a_player_stands_before_the_inhabitants(int leaderboardId)
    {
        using var server = new ServerFixture(settings => settings with { SessionLife = TimeSpan.FromDays(999) }, TableSet.Load(GameTables.Text));
        using var player = server.Login();
        var tables = server.World.Tables;
        server.Change(player.Uid, account =>
        {
            account.SetStage(tables.mapCfg.cfgData.Max(stage => stage.id));
            account.Part<TowerState>().passed = tables.towerCfg.cfgData.Max(floor => floor.id) - 1;
        });
        player.Call("hangon.FinishStage", new StageReport(tables.mapCfg.cfgData.Max(stage => stage.id), true));
        player.Call("tower.Fight", new StageReport(tables.towerCfg.cfgData.Max(floor => floor.id), true));
        server.Advance(TimeSpan.FromDays(500));

        var rows = player.Call<RankInfos>("leaderboard.LeaderboardById", new { leaderboardId }).rankInfo;
        Assert.True(rows.Count(row => row.score == rows[0].score) > 1);
        Assert.Equal(player.Uid, rows[0].uid);
    }

    [Fact]
    public void Inhabitants_defend_with_a_whole_team_where_newcomers_begin_with_one_hero()
    {
        using var server = new ServerFixture(settings => settings with { Inhabitants = 5, Tutorial = true }, TableSet.Load(GameTables.Text));
        using var player = server.Login();
        var strongest = player.Call<RankInfos>("leaderboard.LeaderboardById", new { leaderboardId = Board.Power }).rankInfo[0];
        server.Change(strongest.uid, inhabitant => Assert.Equal(5, ArenaDefence.Of(inhabitant).heroInfo.Count));

        // The state as stored by an older version.
        server.Change(strongest.uid, inhabitant => inhabitant.Part<FormationState>().modes[(int)E_BATTLE_STAGE.PVP_D] = new()
        {
            battlefieldId = (int)E_BATTLE_STAGE.PVP_D, formationId = 1, heros = [inhabitant.Heroes.First().id, "", "", "", ""],
        });
        server.Advance(TimeSpan.FromHours(1));
        server.Change(strongest.uid, inhabitant => Assert.Equal(5, ArenaDefence.Of(inhabitant).heroInfo.Count));
    }

    /// <summary>A world that is some weeks old, from before some inhabitants stopped growing.</summary>
    [Fact]
    public void Who_has_stopped_growing_is_small_again_after_the_next_step()
    {
        using var server = new ServerFixture(settings => settings with { Inhabitants = 3 }, TableSet.Load(GameTables.Text));
        string small = server.World.People.Values.Where(card => card.invented).MaxBy(card => card.id)!.Uid();
        int Power() => server.World.People[small].CE;
        int young = Power();
        server.Change(small, inhabitant =>
        {
            foreach (string hero in inhabitant.Heroes.Select(hero => hero.id).ToList()) inhabitant.Hero(hero).level = 150;
        });
        Assert.True(Power() > 3 * young);
        server.Advance(TimeSpan.FromDays(40));
        Assert.InRange(Power(), young, 1.5 * young);
    }
}
