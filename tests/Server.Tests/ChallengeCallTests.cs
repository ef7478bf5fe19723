using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>The instances and the tower.</summary>
public sealed class ChallengeCallTests
{
    private const int GoldOfAStage = 100;

    [Fact]
    public void A_first_clear_is_free_and_sweeps_take_the_challenges_of_the_day()
    {
        using var server = new ServerFixture(settings => settings with { SessionLife = TimeSpan.FromDays(9) });
        using var player = server.Login();
        StuffInstanceTypeInfo Fight(int stage, bool success = true) =>
            player.Call<StuffInstanceTypeInfo>("materialZone.Fight", new StageReport(stage, success));
        long gold = player.Items(E_ITEM_EASY.gold);

        Assert.Equal("请先通过上一关", player.Refusal("materialZone.Fight", new StageReport(2, true)));
        Assert.Equal("没有这个关卡", player.Refusal("materialZone.Fight", new StageReport(-1, true)));
        Assert.Empty(Fight(1, success: false).rewards);
        var cleared = Fight(1);
        Assert.Equal([(1, 1), (1, 0), (0, 0)], cleared.stage.Select(stage => (stage.unlocked, stage.passed)));
        Assert.Equal([2, 2, 1, 0], new[] { cleared, Fight(1, success: false), Fight(1), Fight(1) }.Select(record => record.freeChallengeCount));
        Assert.Equal("今日已没有免费挑战次数", player.Refusal("materialZone.Fight", new StageReport(1, true)));
        Assert.Equal(1, Fight(2).stage[1].passed);
        Assert.Equal(gold + 4 * GoldOfAStage, player.Items(E_ITEM_EASY.gold));
        Assert.Equal(2, Fight(4).freeChallengeCount);

        server.Advance(TimeSpan.FromDays(1));
        Assert.Equal(1, Fight(2).freeChallengeCount);
    }

    [Fact]
    public void The_tower_pays_each_floor_once_and_ends_at_its_top()
    {
        using var server = new ServerFixture();
        using var player = server.Login();
        HttpTownerFright Fight(int floor, bool success) => player.Call<HttpTownerFright>("tower.Fight", new StageReport(floor, success));
        long gold = player.Items(E_ITEM_EASY.gold);

        Assert.Equal(1, Fight(1, false).myStatus.curStageId);
        Assert.Equal(2, Fight(1, true).myStatus.curStageId);
        Assert.All([1, 3, 0, -1], floor => Assert.Equal("只能挑战当前这一层", player.Refusal("tower.Fight", new StageReport(floor, true))));
        Assert.Equal(gold + GoldOfAStage, player.Items(E_ITEM_EASY.gold));

        server.Change(player.Uid, account => account.Part<TowerState>().passed = 19);
        Assert.Equal(21, Fight(20, true).myStatus.curStageId);
        gold = player.Items(E_ITEM_EASY.gold);
        // The daily tasks need fights, even if the player has already won all floors.
        Assert.All([true, false], success => Assert.Equal((21, 0), Fight(20, success) is var again ? (again.myStatus.curStageId, again.rewards.Count) : default));
        Assert.All([19, 21], floor => Assert.Equal("只能挑战当前这一层", player.Refusal("tower.Fight", new StageReport(floor, true))));
        Assert.Equal((gold, 20L), (player.Items(E_ITEM_EASY.gold), server.World.People[player.Uid].scores[Board.Tower]));
        Assert.Equal(5, server.World.ReadAccount(player.Uid)!.ReadOnly<TaskCounters>().done[(int)E_TASK_TARGET.FightTower]);
    }

    [Theory]
    [InlineData("materialZone.Fight", E_SYSTEM_TYPE.Stuff1)]
    [InlineData("tower.Fight", E_SYSTEM_TYPE.Tower)]
    [InlineData("worldBoss.Fight", E_SYSTEM_TYPE.WorldBoss)]
    [InlineData("worldBoss.BuyChallengeCount", E_SYSTEM_TYPE.WorldBoss)]
    public void A_locked_mode_refuses(string call, E_SYSTEM_TYPE feature)
    {
        var locked = new SystemCfg { id = (int)feature, openType = 1, openValue = 120, openDesc = "以后开启" };
        using var server = new ServerFixture(tables: TestTables.With(set => set.Store(new List<SystemCfg> { locked })));
        using var player = server.Login();
        server.SetItem(player.Uid, E_ITEM_EASY.gem, 500);
        Assert.Equal("以后开启", player.Refusal(call, new { stageId = 1, success = true, bossId = 1, hpDamage = 1, count = 1 }));
    }
}
