using Toybox.Content;

namespace Toybox.Battle.Tests;

/// <summary>The tutorial forces new players through the first five stages, so everything it needs must be available, or they are stuck.</summary>
public class NewcomerTests
{
    private static readonly CfgMgr Cfg = new(TableSet.Load(new TableSources().Json));

    /// <summary>The item with the shards of a hero: value1 is the box with the hero, value2 the number of shards that he needs.</summary>
    private const int Shards = 650;

    // The types of rewards.
    private const int ItemReward = 1, HeroReward = 2, GearReward = 3;

    /// <summary>The heroes in the order in which the player gets them: at the start, from the first summon, from shards.</summary>
    private static readonly int[] Heroes =
    [
        .. HeroesInBox(Cfg.Numbers(E_GLOBALPAR.最初的英雄)[0]),
        .. HeroesInBox(Cfg.Numbers(E_GLOBALPAR.首次高级召唤)[0]),
        .. HeroesInBox(Cfg.itemCfg[Shards].value1),
    ];

    private static IEnumerable<int> HeroesInBox(int box) =>
        rewardItem.Plain(Cfg.rewardBoxCfg[box].reward).Where(reward => reward.type == HeroReward).Select(reward => reward.id);

    /// <summary>How many rewards of a type a stage gives.</summary>
    /// <param name="id">Only rewards with this id; null for all.</param>
    private static long RewardCount(int stage, int type, int? id = null) =>
        rewardItem.Plain(Cfg.rewardBoxCfg[Cfg.mapCfg[stage].reward].reward)
            .Where(reward => reward.type == type && (id == null || reward.id == id)).Sum(reward => reward.count);

    [Fact]
    public void The_player_gets_four_different_heroes() =>
        Assert.Equal(4, Heroes.Distinct().Count());

    [Fact]
    public void Gear_and_shards_come_before_the_tutorial_needs_them()
    {
        Assert.True(RewardCount(stage: 1, GearReward) + RewardCount(stage: 2, GearReward) > 0);
        Assert.True(RewardCount(stage: 3, ItemReward, Shards) >= Cfg.itemCfg[Shards].value2);
    }

    [Fact]
    public void The_first_idle_reward_raises_the_players_level()
    {
        long experience = Enumerable.Range(1, 4).Sum(stage => RewardCount(stage, ItemReward, E_ITEM_EASY.playerExp));
        long missing = Cfg.playerLevelCfg[1].exp - experience;
        Assert.InRange(missing, 1, Cfg.mapCfg[5].reward_playerexp);
    }

    [Theory]
    [InlineData(1, 2), InlineData(2, 3), InlineData(3, 3), InlineData(4, 4), InlineData(5, 4)]
    public void Heroes_of_level_1_win_the_first_stages(int stage, int heroCount)
    {
        var tables = new BattleTables(Cfg);
        var setup = new ReferenceTeam(Cfg, tables) { Heroes = [.. Heroes.Take(heroCount)], Level = 1 }.Against(stage);
        for (ulong seed = 0; seed < 60; seed++)
        {
            var fight = new Fight(setup with { Seed = seed });
            fight.Start();
            Assert.True(fight.RunToEnd()!.IsWin, $"lost with seed {seed}");
        }
    }
}
