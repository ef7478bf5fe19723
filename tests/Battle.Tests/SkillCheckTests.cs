namespace Toybox.Battle.Tests;

/// <summary>
/// The checks of skills, results and buffs find rows that a fight can't play. src/Config/Skills/README.md explains the cells and their numbers.
/// </summary>
public class SkillCheckTests
{
    /// <summary>The cells of a plain melee attack. Cells that follow them replace those with the same name.</summary>
    private const string Melee = "mode=1; formation=2; action2=|Jump:800|Attack|JumpB:400; base_action=1; ";

    /// <summary>The table, row and column of each mistake.</summary>
    private static IEnumerable<string> Mistakes(Rows rows)
    {
        // Reading the tables connects the skills with their results.
        _ = rows.Tables;
        return SkillChecks.Run(rows.Skills, rows.Results, rows.Buffs).Select(mistake => $"{mistake.Table} {mistake.Row} {mistake.Column}");
    }

    /// <summary>Damage (1), a buff (2), both together (3), and the buff (1).</summary>
    private static Rows Good =>
        new Rows().Result("id=1; type=2; pre=1:1").Result("id=2; type=5; pre=1").Result("id=3; type=2$5; pre=1:1$1").Buff("id=1");

    [Theory]
    [InlineData(Melee)]
    [InlineData("mode=2; action2=||Shoot3|; atktimes=3; eff_skill=2:Bullet_Arrow; target=1|8:1$7:0||5:3|1; base_action=1; extra_action=2")]
    [InlineData("type=4; pv_condition=6; pv_limt=1:2; target=3|1:0$7:0; " + "mode=1; formation=2; action2=|Jump:800|Attack|; base_action=1")]
    [InlineData("type=4; pv_condition=9; pv_condition_pre=3; base_action=1")]
    [InlineData("type=4; pv_condition=1; target=1|9:1; base_action=2")]
    [InlineData("type=4; baseProp=12:8|25:-5; des=crit 8, but 5 more damage")]
    public void Good_rows_pass(string cells) => Assert.Empty(Mistakes(Good.Skill("id=9; " + cells)));

    [Theory]
    [InlineData(Melee + "action2=|Jump:800|Dance|", "action2")] // no fighter has this animation
    [InlineData(Melee + "action2=|Jump:800|Show|", "action2")] // an animation without a strike
    [InlineData(Melee + "atktimes=2", "atkdelay")] // one delay for two hits
    [InlineData(Melee + "atktimes=2; atkdelay=300|0", "atkdelay")] // delays count from the strike, so they must rise
    [InlineData(Melee + "Times=2", "Times")] // must be 1
    [InlineData(Melee + "base_action=7", "base_action")] // no such result
    [InlineData(Melee + "base_action=3; extra_action=2", "extra_action")] // result 3 has two types, and the extra result would follow each of them
    [InlineData(Melee + "start_action=2", "start_action")] // at the start nobody is hit yet, so the result needs its own target
    [InlineData(Melee + "target=1|8:1", "target")] // includes the dead
    [InlineData(Melee + "target=2", "target")] // the skill's targets, which this cell is about to choose
    [InlineData(Melee + "target=3|1:0", "target")] // the fighters of an event, but only passives have one
    [InlineData(Melee + "target=1|8:1$7:0|4:102", "target")] // a sort needs its direction
    [InlineData(Melee + "target=1|8:one$7:0", "target")] // not a number
    [InlineData("mode=2; action2=||Shoot|; base_action=1", "eff_skill")] // a shot without an arrow
    [InlineData("mode=2; action2=||Shoot|; atktimes=2; eff_skill=2:Bullet; base_action=1", "atktimes")] // this animation shoots once
    [InlineData("formation=2; base_action=1", "formation")] // runs to the target, but has no animation
    [InlineData("type=4; baseProp=12:8|25:-5; des=crit 8", "des")] // the text leaves out the 5
    [InlineData("type=4; base_action=1", "pv_condition")] // a passive without a trigger
    [InlineData("type=4; pv_condition=5; base_action=1", "pv_condition")] // this event never happens
    [InlineData("type=4; pv_condition=9; base_action=1", "pv_condition_pre")] // needs the type of the skill that triggers it
    [InlineData("type=4; pv_condition=2; base_action=1", "pv_limt")] // without a limit, two such passives could trigger each other endlessly
    [InlineData("type=4; pv_condition=3; pv_limt=1:1; base_action=1", "pv_limt")] // a limit forbids the owner's own turn, in which this event happens
    public void The_check_finds_the_wrong_column_of_a_skill(string cells, string column) =>
        Assert.Equal([$"RoleSkillInfo 9 {column}"], Mistakes(Good.Skill("id=9; " + cells)));

    [Theory]
    [InlineData("hits for 150%, 30% chance of burning", true)]
    [InlineData("hits for 150%, may cause burning", false)]
    [InlineData("hits hard, 30% chance of burning", false)]
    [InlineData("hits for 150%, 30% chance of something", false)]
    public void The_text_of_a_skill_must_name_its_damage_its_chances_and_its_buffs(string text, bool isGood)
    {
        var rows = new Rows().Buff("id=1; name=burning").Result("id=1; type=2; pre=1:1.5").Result("id=2; type=5; pre=1; condition=1; probability=0.3")
            .Skill($"id=9; {Melee}extra_action=2; des={text}");
        Assert.Equal(isGood ? [] : ["RoleSkillInfo 9 des"], Mistakes(rows));
    }

    [Fact]
    public void The_text_must_change_from_one_level_of_a_skill_to_the_next() =>
        Assert.Equal(["RoleSkillInfo 10 des"],
            Mistakes(Good.Skill($"id=9; {Melee}des=hits").Skill($"id=10; {Melee}des=hits").Skill($"id=11; {Melee}des=hits twice")));

    [Theory]
    [InlineData("type=2; pre=1", "pre")] // a stat without a ratio
    [InlineData("type=2; pre=1:1:1:1", "pre")] // a maximum needs a stat and a ratio
    [InlineData("type=2; pre=99:1", "pre")] // no such stat
    [InlineData("type=5; pre=77", "pre")] // no such buff
    [InlineData("type=2$5; pre=1:1", "pre", "pre")] // one entry for two types, so the second one also lacks its buff
    [InlineData("type=16; pre=12:1", "type")] // only allowed in first_type
    [InlineData("type=2; pre=1:1; condition=8; condition_pre=1", "condition_pre")] // needs a buff and a number of stacks
    [InlineData("type=2; pre=1:1; probability=35", "probability")] // must be a share from 0 to 1
    public void The_check_finds_the_wrong_columns_of_a_result(string cells, params string[] columns) =>
        Assert.Equal(columns.Select(column => $"SkillResultInfo 9 {column}"), Mistakes(Good.Result("id=9; " + cells)));

    [Theory]
    [InlineData("function_type=1; function_pre1=1", "function_pre1")] // a stat without an amount
    [InlineData("function_type=4$1; function_pre1=1:5", "function_pre1", "function_pre1", "function_pre1")] // the first takes none
    [InlineData("function_type=22; function_pre1=0.3", "function_pre1")] // a reduction must be negative
    [InlineData("function_type=11; function_pre1=28:0.3", "function_pre1")] // the same
    [InlineData("function_type=15; function_pre1=", "isGlobalBuff")] // damage is only shared among buffs that are counted for the side
    [InlineData("function_type=17; function_pre1=1:6:0.1", "function_pre1")] // buff 1 is never counted
    [InlineData("end_condition=1; end_condition_pre=0", "end_condition_pre")] // would end before it has begun
    [InlineData("end_condition=3; end_condition_pre=1", "end_condition_pre")] // the same
    public void The_check_finds_the_wrong_columns_of_a_buff(string cells, params string[] columns) =>
        Assert.Equal(columns.Select(column => $"GameBuffInfo 9 {column}"), Mistakes(Good.Buff("id=9; " + cells)));

    [Fact]
    public void A_broken_buff_stays_out_of_fights()
    {
        var rows = Good.Buff("id=9; function_type=1; function_pre1=1").Result("id=4; type=5; pre=9").Skill("id=9; " + Melee + "base_action=4");
        Assert.Null(rows.Tables.Buff(9));
        Assert.Contains("! Result 4 adds the buff 9, which doesn't exist.",
            FightText.Of(rows.Fight([Rows.Fighter(skills: 9)], [Rows.Fighter()], maxRound: 1)));
    }
}
