using Toybox.Content;

namespace Toybox.Battle.Tests;

/// <summary>The tutorial forces new players through the first five stages, so everything it needs must be available, or they are stuck.</summary>
public class NewcomerTests
{
    private static readonly CfgMgr Cfg = new(TableSet.Load(new TableSources().Json));

    // In the order in which the player gets them: at the start, from the first summon, from shards.
    private static readonly int[] Heroes =
        [.. FromBox(E_GLOBALPAR.最初的英雄), .. FromBox(E_GLOBALPAR.首次高级召唤), .. InBox(Cfg.itemCfg[650].value1)];

    private static IEnumerable<int> FromBox(E_GLOBALPAR box) => InBox(Cfg.Numbers(box)[0]);
    private static IEnumerable<int> InBox(int box) =>
        rewardItem.Plain(Cfg.rewardBoxCfg[box].reward).Where(reward => reward.type == 2).Select(reward => reward.id);

    private static long Given(int stage, int type, int id) =>
        rewardItem.Plain(Cfg.rewardBoxCfg[Cfg.mapCfg[stage].reward].reward)
            .Where(reward => reward.type == type && (id == 0 || reward.id == id)).Sum(reward => reward.count);

    [Fact]
    public void Four_heroes_come_one_after_the_other_and_none_twice() =>
        Assert.Equal(4, Heroes.Distinct().Count());

    [Fact]
    public void Gear_and_shards_come_when_the_tutorial_asks_for_them()
    {
        Assert.True(Given(1, 3, 0) + Given(2, 3, 0) > 0);
        Assert.True(Given(3, 1, 650) >= Cfg.itemCfg[650].value2);
    }

    [Fact]
    public void The_first_idle_minutes_raise_the_players_level()
    {
        long before = Enumerable.Range(1, 4).Sum(stage => Given(stage, 1, E_ITEM_EASY.playerExp)), needed = Cfg.playerLevelCfg[1].exp;
        Assert.InRange(needed - before, 1, Cfg.mapCfg[5].reward_playerexp);
    }

    [Theory]
    [InlineData(1, 2), InlineData(2, 3), InlineData(3, 3), InlineData(4, 4), InlineData(5, 4)]
    public void The_first_fights_are_won_by_heroes_who_have_never_grown(int stage, int heroes)
    {
        var tables = new BattleTables(Cfg);
        var setup = new ReferenceTeam(Cfg, tables) { Heroes = [.. Heroes.Take(heroes)], Level = 1 }.Against(stage);
        for (ulong seed = 0; seed < 60; seed++)
        {
            var fight = new Fight(setup with { Seed = seed });
            fight.Start();
            Assert.True(fight.RunToEnd()!.IsWin, $"lost with seed {seed}");
        }
    }
}
