using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>The material instances (秘境试炼) and the tower.</summary>
public sealed class ChallengeCallTests
{
    /// <summary>What TestTables give for each stage and floor.</summary>
    private const int GoldOfAStage = 100;

    /// <summary>In TestTables, each instance has three stages: the ids 1 to 3 are the first instance, 4 to 6 the second.</summary>
    [Fact]
    public void The_first_win_on_a_stage_is_free_and_later_wins_use_one_of_two_daily_challenges()
    {
        using var server = new ServerFixture(settings => settings with { SessionLife = TimeSpan.FromDays(9) });
        using var player = server.Login();
        StuffInstanceTypeInfo Fight(int stage, bool success = true) =>
            player.Call<StuffInstanceTypeInfo>("materialZone.Fight", new StageReport(stage, success));
        long gold = player.Items(E_ITEM_EASY.gold);

        Assert.Equal("请先通过上一关", player.Refusal("materialZone.Fight", new StageReport(2, success: true)));
        Assert.Equal("没有这个关卡", player.Refusal("materialZone.Fight", new StageReport(-1, success: true)));
        Assert.Empty(Fight(1, success: false).rewards);
        var firstWin = Fight(1);
        Assert.Equal([(1, 1), (1, 0), (0, 0)], firstWin.stage.Select(stage => (stage.unlocked, stage.passed)));
        Assert.Equal(2, firstWin.freeChallengeCount);
        Assert.Equal(2, Fight(1, success: false).freeChallengeCount);
        Assert.Equal(1, Fight(1).freeChallengeCount);
        Assert.Equal(0, Fight(1).freeChallengeCount);
        Assert.Equal("今日已没有免费挑战次数", player.Refusal("materialZone.Fight", new StageReport(1, success: true)));
        Assert.Equal(1, Fight(2).stage[1].passed);
        // Three wins on the first stage, and one on the second.
        Assert.Equal(gold + 4 * GoldOfAStage, player.Items(E_ITEM_EASY.gold));
        // Another instance has challenges of its own.
        Assert.Equal(2, Fight(4).freeChallengeCount);

        server.Advance(TimeSpan.FromDays(1));
        Assert.Equal(1, Fight(2).freeChallengeCount);
    }

    [Fact]
    public void Each_tower_floor_gives_its_reward_once_and_the_last_floor_can_be_fought_again()
    {
        const int LastFloor = 20;
        using var server = new ServerFixture();
        using var player = server.Login();
        HttpTownerFright Fight(int floor, bool success) => player.Call<HttpTownerFright>("tower.Fight", new StageReport(floor, success));
        long gold = player.Items(E_ITEM_EASY.gold);

        Assert.Equal(1, Fight(1, success: false).myStatus.curStageId);
        Assert.Equal(2, Fight(1, success: true).myStatus.curStageId);
        Assert.All([1, 3, 0, -1], AssertRefused);
        Assert.Equal(gold + GoldOfAStage, player.Items(E_ITEM_EASY.gold));

        server.Change(player.Uid, account => account.Part<TowerState>().passed = LastFloor - 1);
        Assert.Equal(LastFloor + 1, Fight(LastFloor, success: true).myStatus.curStageId);
        gold = player.Items(E_ITEM_EASY.gold);
        // The daily tasks need fights, even if the player has already won all floors.
        foreach (bool success in new[] { true, false })
        {
            var result = Fight(LastFloor, success);
            Assert.Equal(LastFloor + 1, result.myStatus.curStageId);
            Assert.Empty(result.rewards);
        }
        Assert.All([LastFloor - 1, LastFloor + 1], AssertRefused);
        Assert.Equal(gold, player.Items(E_ITEM_EASY.gold));
        Assert.Equal(LastFloor, server.World.People[player.Uid].scores[Board.Tower]);
        // Two fights on the first floor and three on the last one, won or lost.
        Assert.Equal(5, server.World.ReadAccount(player.Uid)!.ReadOnly<TaskCounters>().done[(int)E_TASK_TARGET.FightTower]);

        void AssertRefused(int floor) => Assert.Equal("只能挑战当前这一层", player.Refusal("tower.Fight", new StageReport(floor, success: true)));
    }

    [Theory]
    [InlineData("materialZone.Fight", E_SYSTEM_TYPE.Stuff1)]
    [InlineData("tower.Fight", E_SYSTEM_TYPE.Tower)]
    [InlineData("worldBoss.Fight", E_SYSTEM_TYPE.WorldBoss)]
    [InlineData("worldBoss.BuyChallengeCount", E_SYSTEM_TYPE.WorldBoss)]
    public void Calls_of_a_locked_mode_are_refused(string call, E_SYSTEM_TYPE feature)
    {
        // Unlocked by stage 120, which is beyond the start of the story.
        var locked = new SystemCfg { id = (int)feature, openType = 1, openValue = 120, openDesc = "以后开启" };
        using var server = new ServerFixture(tables: TestTables.With(set => set.Store(new List<SystemCfg> { locked })));
        using var player = server.Login();
        server.SetItem(player.Uid, E_ITEM_EASY.gem, 500);
        // Each call reads the members that it needs.
        Assert.Equal("以后开启", player.Refusal(call, new { stageId = 1, success = true, bossId = 1, hpDamage = 1, count = 1 }));
    }
}
