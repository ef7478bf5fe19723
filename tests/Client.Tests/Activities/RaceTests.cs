using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>The two races in a server's first week: leaderboards with prizes, one for summons and one for story stages.</summary>
public sealed class RaceTests : PlayerTest
{
    /// <summary>The account name of a player who takes part.</summary>
    private const string Runner = "跑得快的人";

    [Theory]
    // The race lasts seven days (剩余时间: time left), then its results stay for one day (公示时间). No time is shown in the last minute.
    [InlineData("3.19:00:00", "剩余时间：", "3天05小时")]
    [InlineData("6.23:10:05", "剩余时间：", "49分钟55秒")]
    [InlineData("6.23:59:30", "剩余时间：", null)]
    [InlineData("7.02:00:00", "公示时间：", "22小时0分钟")]
    [InlineData("9.00:00:00", "公示时间：", "已结束")]
    public void The_countdown_shows_the_time_left_in_the_race_and_then_the_time_left_for_its_results(string serverAge, string title, string? time) =>
        Assert.Equal((title, time), Race.Countdown((long)TimeSpan.Parse(serverAge).TotalMilliseconds));

    [Fact]
    public void Ten_summons_complete_the_first_task_of_the_summoning_race()
    {
        Player.Stage(6).Change(static account => account.CountForTasks(E_TASK_TARGET.Summon, 10));
        var screen = UIMgr.Ins.OpenView<SoulCallUI>();
        Wait(1000);
        Assert.Equal("10", screen.m_selfNode.m_count.text);
        // Ten summons are too few for a place on the board.
        Assert.Equal("NO", screen.m_onRank.SelectedPage);
        Assert.True(screen.m_task.m_red.visible);

        Tap("SoulCallUI.m_list[0].m_btn", thenMs: 1000);
        // The claimed task, which has the id 801, moves to the end of the list.
        Assert.Equal(801, screen.taskNodes[^1].taskInfo.id);
        Assert.False(screen.m_task.m_red.visible);
        Tap(screen.m_rank);
        // The number of summons that the first place needs.
        ExpectText("需要召唤400次");
        Assert.Equal(100, screen.m_rankList.numItems);
        Assert.False(screen.m_rank.m_red.visible);
    }

    [Fact]
    public void A_player_without_a_place_in_the_stage_race_sees_the_stage_that_he_has_reached()
    {
        Player.Stage(20);
        var ownRow = UIMgr.Ins.OpenView<LevelRankUI>().m_selfNode;
        Wait(1000);
        Assert.Equal("NO", ownRow.m_isRank.SelectedPage);
        Assert.Equal(CfgMgr.inst.mapCfg[20].num, ownRow.m_count.text);
    }

    [Fact]
    public void If_the_server_is_off_when_a_race_ends_the_result_is_final_and_the_prizes_are_sent_once()
    {
        string uid;
        using (var runner = Server.Login(Runner)) uid = runner.Uid;
        // The progress of a keen player after a week.
        Server.Change(uid, static account =>
        {
            account.SetStage(74);
            account.CountForTasks(E_TASK_TARGET.Summon, 280);
        });
        Server.Stop();
        Server.StartAgain(TimeSpan.FromDays(20));
        var finalBoards = LoadBoards();
        // Each place needs a minimum, and the first ones stay empty if nobody reaches it: 400 summons, or a victory at stage 75.
        Assert.All(finalBoards, board => Assert.InRange(board.playerInfo.rank, 2, 10));
        // The player stands before stage 74, which is 7-2, so he has won 7-1.
        Assert.Equal("7-1", finalBoards[1].playerInfo.num);

        // Progress after the race doesn't change the result.
        Server.Change(uid, static account => account.SetStage(110));
        Server.Advance(TimeSpan.FromDays(1));
        Server.Stop();
        Server.StartAgain(TimeSpan.FromDays(22));
        Assert.Equivalent(finalBoards, LoadBoards());
        using var winner = Server.Login(Runner);
        var prizeMails = winner.Call<List<MailInfo>>("mail.AllMail").Where(static mail => mail.content.title.EndsWith("排名奖励"));
        // One mail for each race: the diamonds for place 3 in one and place 2 in the other, from "rankingList.txt".
        Assert.Equal([1500, 2000], prizeMails.Select(static mail => mail.content.rewards[0].count).Order());
    }

    /// <summary>The story waits for the player's level, so friends are often at the same stage when the race ends.</summary>
    /// <param name="daysAhead">How far the server's clock is ahead when the first player gets there.</param>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(365)]
    public void Of_players_at_the_same_stage_the_first_to_get_there_is_ahead_even_with_a_newer_account(int daysAhead)
    {
        string[] accounts = ["先来的人", Runner];
        string[] uids = [.. accounts.Select(name =>
        {
            using var player = Server.Login(name);
            return player.Uid;
        })];
        Server.Advance(TimeSpan.FromDays(daysAhead));
        Server.Change(uids[1], static account => account.SetStage(74));
        Server.Advance(TimeSpan.FromHours(1) - TimeSpan.FromDays(daysAhead));
        Server.Change(uids[0], static account => account.SetStage(74));
        // What he does later doesn't cost him his place.
        Server.Change(uids[1], static account => account.CountForTasks(E_TASK_TARGET.Summon, 10));

        using var runner = Server.Login(Runner);
        foreach (int board in (int[])[Board.StageRace, Board.Story])
        {
            var rows = runner.Call<RankInfos>("leaderboard.LeaderboardById", new { leaderboardId = board }).rankInfo;
            Assert.Equal([uids[1], uids[0]], rows.Where(row => uids.Contains(row.uid)).Select(static row => row.uid));
        }
    }

    /// <summary>The leaderboards of the summoning race and of the stage race, as the player sees them.</summary>
    private List<RankInfos> LoadBoards()
    {
        using var runner = Server.Login(Runner);
        RankInfos Load(int board) => runner.Call<RankInfos>("leaderboard.LeaderboardById", new { leaderboardId = board });
        return [Load(Board.SummonRace), Load(Board.StageRace)];
    }
}
