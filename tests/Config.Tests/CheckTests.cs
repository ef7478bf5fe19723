namespace Toybox.Config.Tests;

public sealed class CheckTests
{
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
    public void AWrongItemIsNamed(string row, string mistake) =>
        Assert.Contains(Mistakes(("item", $"[{row}]"), ("system", """[{"id":60}]""")), found => found.Contains(mistake));

    [Theory]
    [InlineData("""{"id":1,"reward":"1:1:5|1:9:1"}""", "names 9, which is not a row of item")]
    [InlineData("""{"id":1,"reward":"1:1"}""", "where a reward type:id:count belongs")]
    [InlineData("""{"id":1,"reward":"1:1:0"}""", "without a count")]
    [InlineData("""{"id":1,"reward":"4:2:1"},{"id":2,"random_reward":"4:1:1","weight":"1","count":1}""", "leads back to this box")]
    [InlineData("""{"id":1,"random_reward":"1:1:1|1:1:2","weight":"5","count":1}""", "one weight for each of the 2 random entries")]
    public void AWrongBoxIsNamed(string rows, string mistake) =>
        Assert.Contains(Mistakes(("rewardbox", $"[{rows}]"), ("item", """[{"id":1}]""")), found => found.StartsWith("rewardbox", StringComparison.Ordinal) && found.Contains(mistake));

    [Theory]
    [InlineData("5|3:0|20|1", null)]
    [InlineData("5|3|20", "is not written as")]
    [InlineData("6|3|20|1", "names 6, which is not a row of enemy")]
    [InlineData("5|4|20|1", "names 4, which no row of enemyskill has as groupId")]
    [InlineData("5|3|20:21|1", "names 21, which is not a row of enemyproperties")]
    [InlineData("5|3|20|1$5|3|20|1", "is not written as")]
    public void LineUpsAreCheckedInTheirParts(string wave, string? mistake)
    {
        var found = Mistakes(("map", $$"""[{"id":1,"enemy_info":"{{wave}}"}]"""), ("enemy", """[{"id":5}]"""), ("enemyskill", """[{"id":1,"groupId":3}]"""),
            ("enemyproperties", """[{"id":20}]"""), ("enemydifficulty", """[{"id":1}]""")).Where(text => text.StartsWith("map, row 1, enemy_info", StringComparison.Ordinal)).ToList();
        if (mistake is null) Assert.Empty(found);
        else Assert.Contains(mistake, Assert.Single(found));
    }

    /// <summary>The first floor of the tower holds a gift with sugar in it; no way leads to errands (5).</summary>
    [Theory]
    [InlineData("70", null)]
    [InlineData("70|100", "has 100, where sugar can't be won")]
    [InlineData("5", "has 5, to which no way leads")]
    public void ASourceMustGiveTheItem(string source, string? mistake)
    {
        var found = Mistakes(("item", $$"""[{"id":20,"name":"sugar","source":"{{source}}"},{"id":21,"type":4,"value1":8}]"""), ("tower", """[{"id":1,"reward":7}]"""),
            ("rewardbox", """[{"id":7,"reward":"1:21:1"},{"id":8,"reward":"1:20:5"}]""")).Where(text => text.StartsWith("item, row 20, source", StringComparison.Ordinal)).ToList();
        if (mistake is null) Assert.Empty(found);
        else Assert.Contains(mistake, Assert.Single(found));
    }

    [Fact]
    public void AllMistakesOfOneRunAreReported()
    {
        var found = Mistakes(("hero_lv", """[{"id":1,"coin":"x"},{"id":2,"coin":1.5}]"""), ("emoji", """[{"id":2,"code":"smile","icon":"typo","width":1,"height":1}]""")).ToList();
        Assert.Contains(found, text => text.StartsWith("hero_lv, row 1, coin", StringComparison.Ordinal));
        Assert.Contains(found, text => text.StartsWith("hero_lv, row 2, coin", StringComparison.Ordinal));
        Assert.Contains(found, text => text.StartsWith("emoji, row 2, icon", StringComparison.Ordinal));
    }
}
