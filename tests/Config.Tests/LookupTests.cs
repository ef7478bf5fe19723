namespace Toybox.Config.Tests;

/// <summary>Looking up rows, and what the lookups calculate from them.</summary>
public sealed class LookupTests
{
    [Fact]
    public void Of_equal_ids_the_last_counts_and_a_missing_one_is_empty()
    {
        var cfg = Fixture.Tables(("item", """[{"id":5,"name":"a"},{"id":7},{"id":5,"name":"b"}]"""),
            ("enemyskill", """[{"id":1,"groupId":3},{"id":2,"groupId":3}]"""));
        Assert.Equal("b", cfg.itemCfg.getItem(5).name);
        Assert.Equal("b", cfg.itemCfg.getItem("5").name);
        Assert.Equal(3, cfg.itemCfg.cfgData.Count);
        // The name of an unknown item. Each lookup creates a new one.
        Assert.Equal("未知道具", cfg.itemCfg.getItem("abc").name);
        Assert.NotSame(cfg.itemCfg.getItem(99), cfg.itemCfg.getItem(99));
        Assert.Equal([1, 2], cfg.enemySkillsCfg.getGroup(3)!.Select(row => row.id));
        Assert.Null(cfg.enemySkillsCfg.getItem(9));
        Assert.Null(cfg.enemySkillsCfg.getGroup(9));
        Assert.Equal(0, cfg.enemySkillsCfg[9].id);
    }

    /// <summary>Item 1 is gold, 201 hero experience, 202 level stones.</summary>
    [Fact]
    public void Resets_give_back_what_levels_and_ranks_cost()
    {
        var cfg = Fixture.Tables(
            ("hero_lv", """[{"id":1,"coin":1,"item1":10},{"id":2,"coin":2,"item1":20},{"id":3,"coin":4,"item1":40}]"""),
            ("hero_advance", """[{"id":1,"lv":20,"coin":100,"item2":5},{"id":2,"lv":40,"coin":200,"item2":7}]"""));
        Assert.Equal(70, cfg.getLvExp(from: 4, to: 1));
        Assert.Equal(0, cfg.getLvExp(from: 1, to: 5));
        Assert.Equal(["1:1:307", "1:201:70", "1:202:12"], Lines(cfg.getLvRewards(fromLv: 4, fromAdv: 2, toLv: 1, toAdv: 1)));
        // From the last row's level on, the highest rank of the game is needed, even in this shorter table.
        Assert.Equal([0, 1, 6], new[] { 10, 20, 40 }.Select(cfg.getLvNeedAdv));
    }

    /// <summary>A cost is kind*id*count. For heroes of the same camp (凡人), the cards 810 and 811 come back, and for any hero 803.</summary>
    [Fact]
    public void Star_costs_come_back_as_heroes_cards_and_items()
    {
        var cfg = Fixture.Tables(("RoleProperties", """[{"id":1001,"camp":3,"skill":"1"}]"""),
            ("hero_star",
                """
                [{"id":1,"atk":10,"costhero":"1*5*2|2*5*1|2*6*1|3*9*1|4*213*3"},{"id":2,"atk":10,"costhero":"4*213*3"},
                 {"id":3,"atk":10,"costhero":"0"},{"id":4,"atk":10,"costhero":"0"}]
                """));
        Assert.Equal(["2:1001:2", "1:810:1", "1:811:1", "1:803:1", "1:213:6"], Lines(cfg.heroStarCfg.getNeedFromTo(1001, from: 1, to: 3)));
        // Each of the three stars adds 10 %. An unknown star gets the first row.
        Assert.Equal(1.3f, cfg.heroStarCfg.getStarAtkAdd(3));
        Assert.Equal(1, cfg.heroStarCfg.getItem(99).id);
    }

    /// <summary>Each reward as type:id:count.</summary>
    private static IEnumerable<string> Lines(IEnumerable<rewardItem> rewards) => rewards.Select(entry => $"{entry.type}:{entry.id}:{entry.count}");

    [Fact]
    public void Features_open_by_stage()
    {
        var cfg = Fixture.Tables(("system", """
            [{"id":1,"openType":1,"openValue":1004,"isGuide":1},{"id":2,"openType":1,"openValue":1010,"isGuide":1},
             {"id":3,"openType":1,"openValue":1006,"isGuide":1},{"id":4,"openType":1,"openValue":1006,"isGuide":1},{"id":5,"openType":2},
             {"id":6,"openType":1,"openValue":11009,"isGuide":1}]
            """));
        // The second argument is the player's stage; null if it isn't known yet.
        Assert.False(cfg.CheckSystemOpen(1, 1003));
        Assert.True(cfg.CheckSystemOpen(1, 1004));
        Assert.False(cfg.CheckSystemOpen(1, null));
        // With openType 2, a feature never opens. Without a row, it is always open.
        Assert.False(cfg.CheckSystemOpen(5, 9999));
        Assert.True(cfg.CheckSystemOpen(999, null));
        // The features 3 and 4 open next, at the same stage. The first row counts.
        Assert.Equal(3, cfg.FindSystemNext(1004));
        // Feature 6 is 9,999 stages away, and then one less.
        Assert.Equal(0, cfg.FindSystemNext(1010));
        Assert.Equal(6, cfg.FindSystemNext(1011));
    }

    [Fact]
    public void Boxes_open_the_boxes_in_them()
    {
        using var host = Fixture.Game(("rewardbox", """
            [{"id":1,"reward":"1:1:100|1:2:0|4:7:2"},{"id":7,"reward":"1:201:20"},{"id":2,"random_reward":"1:3:5"},
             {"id":12,"reward":"4:12:1"},{"id":20,"reward":"1:1:1|4:21:1"},{"id":21,"reward":"1:2:1|4:20:1"}]
            """));
        using var _ = host.Enter();
        // The entry with the count 0 is left out. The four empty places are for the caller.
        Assert.Equal(2, UsefulStuff.toRewardBoxCfg(1).rewards(moreItem: 0).Length);
        Assert.Equal(6, UsefulStuff.toRewardBoxCfg(1).rewards(moreItem: 4).Length);
        Assert.Equal(["1:1:100", "1:201:20"], Lines(UsefulStuff.toRewardBoxCfg(1).allRewards()));
        // This one lists an inner box as often as its count says.
        Assert.Equal(["1:1:100", "1:2:0", "1:201:20", "1:201:20"], Lines(UsefulStuff.toRewardBoxCfg(1).allRewards1()));
        Assert.Equal(["1:3:5"], Lines(UsefulStuff.toRewardBoxCfg(2).allRewards()));
        // Box 12 contains itself. There is no box 99. The boxes 20 and 21 contain each other.
        Assert.Empty(UsefulStuff.toRewardBoxCfg(12).allRewards());
        Assert.Empty(UsefulStuff.toRewardBoxCfg(99).allRewards());
        Assert.Equal(["1:1:1", "1:2:1"], Lines(UsefulStuff.toRewardBoxCfg(20).allRewards()));
        Assert.Equal(["1:1:17", "1:2:5"], Lines(UsefulStuff.mergeRewards([new("1:1:10"), new("1:2:5"), new("1:1:7")])));
    }

    [Fact]
    public void A_server_opens_boxes_without_a_game()
    {
        var cfg = Fixture.Tables(("rewardbox", """[{"id":1,"reward":"4:2:1"},{"id":2,"reward":"1:3:5"}]"""));
        Assert.Equal(["1:3:5"], Lines(cfg.rewardBoxCfg[1].allRewards(cfg)));
    }
}
