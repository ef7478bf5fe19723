namespace Toybox.Battle.Tests;

/// <summary>The choice of targets by a target cell. src/Config/Skills/README.md explains how such cells are written.</summary>
public class TargetTests
{
    /// <summary>
    /// A field on which u has a skill with this target cell. Own side: u in front, v (a support) with half his health behind, w dead. Enemies: a
    /// (a guard) and b in front, c behind b, d behind c (both mages), e dead next to d. Of the living enemies, b has the least health. The skill does
    /// 1 damage.
    /// </summary>
    private static Field CreateField(string target)
    {
        var field = new Field();
        field.Rows.Result("id=1; type=15; pre=1:0.01").Skill($"id=1; target={target}; base_action=1");
        field.Own("u", 0);
        field.Own("v", 4, job: 3, health: 500);
        field.Own("w", 7, health: 0);
        field.Foe("a", 0, job: 2);
        field.Foe("b", 1, health: 300);
        field.Foe("c", 4, job: 4, health: 900);
        field.Foe("d", 7, job: 4);
        field.Foe("e", 8, health: 0);
        return field;
    }

    [Theory]
    [InlineData("1|8:1$7:0", "abcd")] // living enemies
    [InlineData("1|8:1$7:1", "e")] // dead enemies
    [InlineData("1|9:1", "u")] // the user
    [InlineData("1|8:0$9:0$7:0", "v")] // living friends without the user
    [InlineData("1|8:0$7:0|4:102:0||1", "v")] // the friend with the smallest share of health
    [InlineData("1|8:1$7:0|4:102:0||1", "b")] // the same among the enemies
    [InlineData("1|8:1$7:0|3:4$4:102:1||2", "ad")] // the later sort decides
    [InlineData("1|8:1$7:0$4:102:1:0.95", "ad")] // at least 95 % health
    [InlineData("1|8:1$7:0$5:0", "ab")] // the user's row
    [InlineData("1|8:1$7:0$6:1:3", "a")] // the first and the third column
    [InlineData("1|8:1$7:0||5:3", "d")] // the back row
    [InlineData("1|8:1$7:0||5:4", "ab")] // the row with the most fighters
    [InlineData("1|8:1$7:0||6:4", "bcd")] // the column with the most fighters
    [InlineData("1|8:1$7:0||5:5", "ab")] // the row with the most health
    [InlineData("1|8:1$7:0||6:3", "bcd")] // nobody there, so the middle column is chosen
    [InlineData("1|8:1$7:0||3:4", "cd")] // mages
    [InlineData("1|8:1$7:0||3:3", "abcd")] // supports, but there are none
    [InlineData("1|8:1$7:0||3:4$7:1", "abcd")] // there are no dead fighters, so the job is ignored too
    [InlineData("1|8:0||9:1", "u")] // the user, if possible
    [InlineData("1|8:1$7:0|||0", "")] // a count of 0
    [InlineData("1|8:1$7:0|||9", "abcd")] // a count above the number of enemies
    [InlineData("1|9:1&1|8:0$7:0", "uuv")] // two groups
    [InlineData("3", "")] // the fighters of an event, and there was none
    public void A_cell_chooses_its_targets(string cell, string names)
    {
        var field = CreateField(cell);
        field.Cast("u", 1);
        var targets = field.Events.OfType<SkillBegan>().Single().Targets;
        Assert.Equal(names, string.Concat(targets.Select(fighter => fighter.Name).Order()));
    }

    [Fact]
    public void Without_sorts_the_target_is_random()
    {
        var field = CreateField("1|8:1$7:0|||1");
        for (int i = 0; i < 60; i++) field.Cast("u", 1);
        var targets = field.Events.OfType<SkillBegan>().Select(use => use.Targets.Single().Name);
        Assert.Equal(["a", "b", "c", "d"], targets.Distinct().Order());
    }

    [Fact]
    public void A_taunted_fighter_attacks_the_taunter_until_he_is_dead()
    {
        const string targetsUser = "1|9:1", taunts = "function_type=5; function_pre1=";
        var field = CreateField(targetsUser);
        field.Rows.Buff($"id=1; type=2; {taunts}");
        field.GiveBuff("u", 1, by: "c");
        field.Cast("u", 1);
        Assert.Equal(899, field.Health("c"));
        field["c"].isDead = true;
        field.Cast("u", 1);
        Assert.Equal(999, field.Health("u"));
    }
}
