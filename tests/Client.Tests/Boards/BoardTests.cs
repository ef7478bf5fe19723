/*
 * Plays the leaderboard screen through taps and compares the shown texts with the rows that the
 * client received. Screen and FirstPlace look up the open view anew at each use, so a test must
 * open RankInfoUI before it touches them. The last test gives one like through the screen and then
 * talks to the server directly as a second user, before and after a restart.
 */
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The leaderboards, with the server's invented players on them.</summary>
public sealed class BoardTests : PlayerTest
{
    private const string StoryTile = "RankUI.m_list[0].m_list[1]";

    private static RankInfoUI Screen => UIMgr.Ins.getView<RankInfoUI>()!;
    /// <summary>The first place, which stands in the middle of the podium.</summary>
    private static RankInfoNode FirstPlace => (RankInfoNode)Screen.m_header.ChildAt(1);

    [Fact]
    public void The_players_row_shows_his_last_stage_and_rises_with_it()
    {
        // The player is at stage 1-9, so the last one that he has won is 1-8.
        Player.Stage(9);
        Tap(OpenHub().m_rankBtn, thenMs: 2000);
        Assert.Equal("taken", ((RankNode)UiPath.Find(StoryTile)).m_status.SelectedPage);
        Tap(StoryTile, thenMs: 2000);
        Assert.Equal("1-8", Screen.m_selfRank.m_value.text);
        // Places count from 1. If the player's row were missing, FindIndex would give -1 and the
        // expected place would be 0, which no title shows.
        Assert.Equal(Screen.rankInfos.rankInfo.FindIndex(row => row.uid == Player.Uid) + 1, int.Parse(Screen.m_selfRank.m_title.text));
        // He must start below the first place, or the "1" after the next victory would prove
        // nothing.
        Assert.NotEqual("1", Screen.m_selfRank.m_title.text);

        Tap(Screen.m_dialog.m_closeButton);
        // Stage 6-11, which no invented player has reached. (A chapter has twelve stages.)
        Player.Stage(71);
        Tap(StoryTile, thenMs: 2000);
        Assert.Equal("1", Screen.m_selfRank.m_title.text);
        // Stage 71 is 5 × 12 + 11, so 6-11, and the last one won is 70, so 6-10.
        Assert.Equal("6-10", Screen.m_selfRank.m_value.text);
        Assert.Equal("6-10", FirstPlace.m_value.text);
    }

    [Fact]
    public void An_empty_board_stays_empty_when_the_rows_of_another_board_arrive()
    {
        RankInfoUI.Open(Board.LastPhantom);
        // The rows of another board arrive while this one is open. The wait after it gives the
        // screen time to show them wrongly.
        Player.Await(() => NetworkRank.inst.LeaderboardById(Board.Power));
        Wait(2000);
        Assert.Equal("no", FirstPlace.m_taken.SelectedPage);
        Assert.Equal(0, Screen.m_rankList.numItems);
        Assert.Equal("未上榜", Screen.m_selfRank.m_title.text);
    }

    [Fact]
    public void A_player_can_like_a_row_only_once_even_after_a_restart()
    {
        Player.Stage(9);
        RankInfoUI.Open(Board.Story);
        Wait(2000);
        Tap(FirstPlace.m_goodBtn);
        Assert.Equal("1", FirstPlace.m_goodBtn.m_goodCount.text);
        Assert.False(FirstPlace.m_goodBtn.touchable);
        // The names of these members are the names of the request's fields. The copies made using
        // "with" below change one field each, so that each refusal has a single cause.
        var row = new { leaderboardId = Board.Story, FirstPlace.playerInfo!.uid };

        using (var fan = Server.Login("爱点赞的人"))
        {
            // The boards are still locked for a new player.
            Assert.NotEqual("", fan.Refusal("leaderboard.Like", row));
            Server.Change(fan.Uid, static account => account.SetStage(9));
            // One like came from the player's tap and one from the fan.
            Assert.Equal(2, fan.Call<RankPlayerInfo>("leaderboard.Like", row).likeCount);
        }
        Server.Stop();
        Server.StartAgain();
        using var again = Server.Login("爱点赞的人");
        Assert.Equal("已经点过赞了", again.Refusal("leaderboard.Like", row));
        Assert.Equal("这位玩家不在榜上", again.Refusal("leaderboard.Like", row with { uid = "-1" }));
        Assert.Equal("没有这个排行榜", again.Refusal("leaderboard.Like", row with { leaderboardId = 99 }));
        // The count is still 2, so the likes outlived the restart and the refused one added
        // nothing.
        Assert.True(again.Call<RankInfos>("leaderboard.LeaderboardById", row).rankInfo[0] is { likeCount: 2, likedByMe: true });
    }
}
