namespace Toybox.Config.Tests;

/// <summary>What the check of the tables finds. All tables are empty except those that a case gives.</summary>
public sealed class CheckTests
{
    /// <summary>Only one asset exists, in both of its forms.</summary>
    private sealed class Keys : IAssetKeys
    {
        public bool Has(string kind, string key) => key is "known" or "known_draw";
    }

    private static IEnumerable<string> Mistakes(params (string table, string rows)[] given)
    {
        var texts = given.ToDictionary(entry => entry.table, entry => entry.rows);
        var checker = new TableChecker(new Keys());
        checker.Run(key => texts.GetValueOrDefault(key, "[]"));
        return checker.Mistakes.Select(mistake => mistake.ToString());
    }

    [Theory]
    [InlineData("""{"id":1,"icon":"typo"}""", "item, row 1, icon: \"typo\" names the image \"typo\"")]
    [InlineData("""{"id":1,"icon":"known","lv":9}""", "item, row 1, lv: \"9\" is not between 1 and 6")]
    [InlineData("""{"id":1,"icon":"known","source":"60|61"}""", "item, row 1, source: \"60|61\" names 61, which is not a row of system")]
    [InlineData("""{"id":900,"icon":"known"}""", "must be below 800")]
    [InlineData("""{"id":1,"icon":"known","type":6,"value1":8}""", "item, row 1, value2: \"0\" is not the number of shards")]
    public void A_wrong_item_is_named(string row, string mistake) =>
        Assert.Contains(Mistakes(("item", $"[{row}]"), ("system", """[{"id":60}]""")), found => found.Contains(mistake));

    [Theory]
    [InlineData("""{"id":1,"reward":"1:1:5|1:9:1"}""", "names 9, which is not a row of item")]
    [InlineData("""{"id":1,"reward":"1:1"}""", "where a reward type:id:count belongs")]
    [InlineData("""{"id":1,"reward":"1:1:0"}""", "without a count")]
    [InlineData("""{"id":1,"reward":"4:2:1"},{"id":2,"random_reward":"4:1:1","weight":"1","count":1}""", "leads back to this box")]
    [InlineData("""{"id":1,"random_reward":"1:1:1|1:1:2","weight":"5","count":1}""", "one weight for each of the 2 random entries")]
    public void A_wrong_box_is_named(string rows, string mistake) =>
        Assert.Contains(Mistakes(("rewardbox", $"[{rows}]"), ("item", """[{"id":1}]""")),
            found => found.StartsWith("rewardbox", StringComparison.Ordinal) && found.Contains(mistake));

    [Theory]
    [InlineData("5|3:0|20|1", null)]
    [InlineData("5|3|20", "is not written as")]
    [InlineData("6|3|20|1", "names 6, which is not a row of enemy")]
    [InlineData("5|4|20|1", "names 4, which no row of enemyskill has as groupId")]
    [InlineData("5|3|20:21|1", "names 21, which is not a row of enemyproperties")]
    [InlineData("5|3|20|1$5|3|20|1", "is not written as")]
    public void Line_ups_are_checked_in_their_parts(string wave, string? mistake)
    {
        var found = Mistakes(("map", $$"""[{"id":1,"enemy_info":"{{wave}}"}]"""), ("enemy", """[{"id":5}]"""),
            ("enemyskill", """[{"id":1,"groupId":3}]"""),
            ("enemyproperties", """[{"id":20}]"""), ("enemydifficulty", """[{"id":1}]"""))
            .Where(text => text.StartsWith("map, row 1, enemy_info", StringComparison.Ordinal)).ToList();
        if (mistake is null) Assert.Empty(found);
        else Assert.Contains(mistake, Assert.Single(found));
    }

    /// <summary>
    /// Runes (140 in "system") open at a stage whose enemies have level 20. Row 102 of "globalPar" is the level that a hero needs for them.
    /// </summary>
    [Theory, InlineData(20, false), InlineData(21, true)]
    public void A_feature_opens_when_it_can_be_used(int heroLevel, bool isTooEarly) =>
        Assert.Equal(isTooEarly,
            Mistakes(("system", """[{"id":140,"openType":1,"openValue":1}]"""), ("map", """[{"id":1,"enemy_info":"5|3|20|1"}]"""),
            ("globalPar", $$"""[{"id":102,"parameter":"{{heroLevel}}"}]"""))
            .Any(text => text.StartsWith("system, row 140", StringComparison.Ordinal) && text.Contains("too early")));

    /// <summary>
    /// The first floor of the tower (70) gives a gift that contains sugar. The world boss (100) gives none, and no button leads to errands (5).
    /// </summary>
    [Theory]
    [InlineData("70", null)]
    [InlineData("70|100", "has 100, where sugar can't be won")]
    [InlineData("5", "has 5, to which no way leads")]
    public void A_source_must_give_the_item(string source, string? mistake)
    {
        var found = Mistakes(("item", $$"""[{"id":20,"name":"sugar","source":"{{source}}"},{"id":21,"type":4,"value1":8}]"""),
            ("tower", """[{"id":1,"reward":7}]"""),
            ("rewardbox", """[{"id":7,"reward":"1:21:1"},{"id":8,"reward":"1:20:5"}]"""))
            .Where(text => text.StartsWith("item, row 20, source", StringComparison.Ordinal)).ToList();
        if (mistake is null) Assert.Empty(found);
        else Assert.Contains(mistake, Assert.Single(found));
    }

    /// <summary>
    /// The story has two stages, and there is only one quick claim of idle rewards a day (row 207 of "globalPar" has one price). The type of a
    /// task is 1 for daily, 2 for weekly and 3 for once.
    /// </summary>
    [Theory]
    [InlineData(E_TASK_TARGET.StoryStage, 2, 3, E_SYSTEM_TYPE.StroyBattle, null)]
    [InlineData(E_TASK_TARGET.StoryStage, 3, 3, E_SYSTEM_TYPE.StroyBattle, "2 is the most")]
    [InlineData(E_TASK_TARGET.QuickIdle, 7, 2, E_SYSTEM_TYPE.AfkQuick, null)]
    [InlineData(E_TASK_TARGET.QuickIdle, 2, 1, E_SYSTEM_TYPE.AfkQuick, "1 is the most")]
    [InlineData(E_TASK_TARGET.WinStory, 1, 2, E_SYSTEM_TYPE.StroyBattle, "comes to an end")]
    [InlineData(E_TASK_TARGET.FightTower, 1, 1, E_SYSTEM_TYPE.JJC, "that is Tower")]
    public void A_task_can_be_done_where_its_button_leads(E_TASK_TARGET target, int count, int type, E_SYSTEM_TYPE button, string? mistake)
    {
        string task = $$"""[{"id":1,"showui":1,"type":{{type}},"target":{{(int)target}},"target_pre1":{{count}},"function":{{(int)button}}}]""";
        var found = Mistakes(("task", task), ("map", """[{"id":1},{"id":2}]"""), ("globalPar", """[{"id":207,"parameter":"0"}]"""),
            ("system", $$"""[{"id":{{(int)button}}}]"""))
            .Where(text => text.StartsWith("task, row 1,", StringComparison.Ordinal)).ToList();
        if (mistake is null) Assert.Empty(found);
        else Assert.Contains(mistake, Assert.Single(found));
    }

    /// <summary>Gold buys a gift that contains 100 gold half of the time, and otherwise a shell.</summary>
    [Theory]
    [InlineData(51, 100, false)]
    [InlineData(50, 100, true)]
    [InlineData(80, 50, true)]
    public void A_purchase_must_not_pay_for_itself(int price, int percent, bool isLoop)
    {
        var found = Mistakes(("item", """[{"id":1},{"id":20},{"id":21,"type":4,"value1":8}]"""),
            ("rewardbox", """[{"id":8,"random_reward":"1:1:100|1:20:1","weight":"1|1","count":1}]"""),
            ("shopGoods",
                $$"""[{"id":1,"goodsType":1,"goodsId":21,"goodsNum":1,"exchangeId":1,"exchangeCount":{{price}},"offValue":"{{percent}}"}]"""))
                .ToList();
        Assert.Equal(isLoop, found.Exists(text => text.StartsWith("item, row 1,", StringComparison.Ordinal) && text.Contains("comes from nothing")));
        // The same tables break three more rules: no shop has the gift, gold has no source, and the shell is a currency that buys nothing.
        Assert.Contains(found, text => text.StartsWith("shopGoods, row 1,", StringComparison.Ordinal)
            && text.Contains("no group that anybody sells"));
        Assert.Contains(found, text => text.StartsWith("item, row 1, source", StringComparison.Ordinal));
        Assert.Contains(found, text => text.StartsWith("item, row 20,", StringComparison.Ordinal) && text.Contains("nothing is sold for"));
    }

    /// <summary>An additional fight costs 50 diamonds.</summary>
    [Theory, InlineData(10, 39, false), InlineData(10, 40, true), InlineData(0, 200, true)]
    public void A_bought_fight_must_not_pay_for_itself(int reward, int forLastBlow, bool isLoop) =>
        Assert.Equal(isLoop,
            Mistakes(("item", """[{"id":2}]"""), ("worldboss", $$"""[{"id":1,"reward":"1:2:{{reward}}","killer_reward":"1:2:{{forLastBlow}}"}]"""))
            .Any(text => text.StartsWith("item, row 2,", StringComparison.Ordinal) && text.Contains("comes from nothing")));

    /// <summary>
    /// An enemy's power depends only on its health here, which is the level's times the difficulty. A difficulty's id is its percentage: the third
    /// stage has the given one, the others have 100.
    /// </summary>
    [Theory, InlineData(190, null), InlineData(210, "is 2.1 times as strong"), InlineData(40, "is 0.4 times as strong")]
    public void A_stage_does_not_leap_out_of_its_chapter(int strength, string? mistake)
    {
        string stages = string.Join(',', Enumerable.Range(1, 5).Select(id =>
            $$"""{"id":{{id}},"chapter":1,"needpower":{{1000 * id}},"enemy_info":"5|0|{{id}}|{{(id == 3 ? strength : 100)}}"}"""));
        var found = Mistakes(("map", $"[{stages}]"), ("enemy", """[{"id":5,"heroid":"101:0:0:0:101"}]"""),
            ("RoleProperties", """[{"id":101,"type":1,"skill":"1"}]"""), ("propertiesInfo", """[{"id":1,"combatRatio":1},{"id":2,"combatRatio":1}]"""),
            ("enemyproperties", "[" + string.Join(',', Enumerable.Range(1, 5).Select(id => $$"""{"id":{{id}},"hp_1":{{1000 * id}}}""")) + "]"),
            ("enemydifficulty", "[" + string.Join(',', new[] { 100, strength }.Order().Select(id => $$"""{"id":{{id}},"hpPc":{{id / 100.0}}}""")) + "]"))
            .Where(text => text.StartsWith("map, row", StringComparison.Ordinal) && text.Contains("as strong")).ToList();
        if (mistake is null) Assert.Empty(found);
        else Assert.StartsWith("map, row 3, enemy_info", Assert.Single(found, text => text.Contains(mistake)));
    }

    [Fact]
    public void All_mistakes_of_one_run_are_reported()
    {
        var found = Mistakes(("hero_lv", """[{"id":1,"coin":"x"},{"id":2,"coin":1.5}]"""),
            ("emoji", """[{"id":2,"code":"smile","icon":"typo","width":1,"height":1}]"""),
            ("map", """[{"id":1,"needpower":1,"enemy_info":"5|0|1|1"}]"""), ("enemy", """[{"id":5,"heroid":"101:0:0:0:0"}]"""),
            ("RoleProperties", """[{"id":102}]""")).ToList();
        Assert.Contains(found, text => text.StartsWith("hero_lv, row 1, coin", StringComparison.Ordinal));
        Assert.Contains(found, text => text.StartsWith("hero_lv, row 2, coin", StringComparison.Ordinal));
        Assert.Contains(found, text => text.StartsWith("emoji, row 2, icon", StringComparison.Ordinal));
        Assert.Contains(found, text => text.StartsWith("enemy, row 5, heroid", StringComparison.Ordinal));
    }
}
