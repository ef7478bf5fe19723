using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

public sealed class RaceTests : PlayerTest
{
    private const string Runner = "跑得快的人";

    [Theory]
    [InlineData("3.19:00:00", "剩余时间：", "3天05小时")]
    [InlineData("6.23:10:05", "剩余时间：", "49分钟55秒")]
    [InlineData("6.23:59:30", "剩余时间：", null)]
    [InlineData("7.02:00:00", "公示时间：", "22小时0分钟")]
    [InlineData("9.00:00:00", "公示时间：", "已结束")]
    public void The_clock_runs_through_race_and_results(string age, string title, string? time) =>
        Assert.Equal((title, time), Race.Countdown((long)TimeSpan.Parse(age).TotalMilliseconds));

    [Fact]
    public void Ten_summons_are_counted_and_finish_the_first_task()
    {
        Player.Stage(6).Change(static account => account.CountForTasks(E_TASK_TARGET.Summon, 10));
        var screen = UIMgr.Ins.OpenView<SoulCallUI>();
        Wait(1000);
        Assert.Equal(("10", "NO", true), (screen.m_selfNode.m_count.text, screen.m_onRank.SelectedPage, screen.m_task.m_red.visible));

        Tap("SoulCallUI.m_list[0].m_btn", 1000);
        Assert.Equal((801, false), (screen.taskNodes[^1].taskInfo.id, screen.m_task.m_red.visible));
        Tap(screen.m_rank);
        ExpectText("需要召唤400次");
        Assert.Equal((100, false), (screen.m_rankList.numItems, screen.m_rank.m_red.visible));
    }

    [Fact]
    public void Without_a_place_the_own_row_names_the_present_stage()
    {
        Player.Stage(20);
        var own = UIMgr.Ins.OpenView<LevelRankUI>().m_selfNode;
        Wait(1000);
        Assert.Equal(("NO", CfgMgr.inst.mapCfg[20].num), (own.m_isRank.SelectedPage, own.m_count.text));
    }

    [Fact]
    public void A_race_that_ends_while_the_server_is_off_is_frozen_and_paid_once()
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
        var frozen = Pages();
        Assert.All(frozen, page => Assert.InRange(page.playerInfo.rank, 2, 10));
        Assert.Equal("7-1", frozen[1].playerInfo.num);

        Server.Change(uid, static account => account.SetStage(110));
        Server.Advance(TimeSpan.FromDays(1));
        Server.Stop();
        Server.StartAgain(TimeSpan.FromDays(22));
        Assert.Equivalent(frozen, Pages());
        using var winner = Server.Login(Runner);
        var prizes = winner.Call<List<MailInfo>>("mail.AllMail").Where(static mail => mail.content.title.EndsWith("排名奖励"))
            .OrderBy(static mail => mail.id);
        Assert.Equal([1500, 2000], prizes.Select(static mail => mail.content.rewards[0].count).Order());
    }

    private List<RankInfos> Pages()
    {
        using var runner = Server.Login(Runner);
        return [.. new[] { Board.SummonRace, Board.StageRace }.Select(board => runner.Call<RankInfos>("leaderboard.LeaderboardById",
            new { leaderboardId = board }))];
    }
}
