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
    [InlineData(Melee + "action2=|Jump:800|Dance|", "action2")]
    [InlineData(Melee + "action2=|Jump:800|Show|", "action2")]
    [InlineData(Melee + "atktimes=2", "atkdelay")]
    [InlineData(Melee + "atktimes=2; atkdelay=300|0", "atkdelay")]
    [InlineData(Melee + "Times=2", "Times")]
    [InlineData(Melee + "base_action=7", "base_action")]
    [InlineData(Melee + "base_action=3; extra_action=2", "extra_action")]
    [InlineData(Melee + "start_action=2", "start_action")]
    [InlineData(Melee + "target=1|8:1", "target")]
    [InlineData(Melee + "target=2", "target")]
    [InlineData(Melee + "target=3|1:0", "target")]
    [InlineData(Melee + "target=1|8:1$7:0|4:102", "target")]
    [InlineData(Melee + "target=1|8:one$7:0", "target")]
    [InlineData("mode=2; action2=||Shoot|; base_action=1", "eff_skill")]
    [InlineData("mode=2; action2=||Shoot|; atktimes=2; eff_skill=2:Bullet; base_action=1", "atktimes")]
    [InlineData("formation=2; base_action=1", "formation")]
    [InlineData("type=4; baseProp=12:8|25:-5; des=crit 8", "des")]
    [InlineData("type=4; base_action=1", "pv_condition")]
    [InlineData("type=4; pv_condition=5; base_action=1", "pv_condition")]
    [InlineData("type=4; pv_condition=9; base_action=1", "pv_condition_pre")]
    [InlineData("type=4; pv_condition=2; base_action=1", "pv_limt")]
    [InlineData("type=4; pv_condition=3; pv_limt=1:1; base_action=1", "pv_limt")]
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
    [InlineData("type=2; pre=1", "pre")]
    [InlineData("type=2; pre=1:1:1:1", "pre")]
    [InlineData("type=2; pre=99:1", "pre")]
    [InlineData("type=5; pre=77", "pre")]
    [InlineData("type=2$5; pre=1:1", "pre", "pre")]
    [InlineData("type=16; pre=12:1", "type")]
    [InlineData("type=2; pre=1:1; condition=8; condition_pre=1", "condition_pre")]
    [InlineData("type=2; pre=1:1; probability=35", "probability")]
    public void The_check_finds_the_wrong_columns_of_a_result(string cells, params string[] columns) =>
        Assert.Equal(columns.Select(column => $"SkillResultInfo 9 {column}"), Mistakes(Good.Result("id=9; " + cells)));

    [Theory]
    [InlineData("function_type=1; function_pre1=1", "function_pre1")]
    [InlineData("function_type=4$1; function_pre1=1:5", "function_pre1", "function_pre1", "function_pre1")]
    [InlineData("function_type=22; function_pre1=0.3", "function_pre1")]
    [InlineData("function_type=11; function_pre1=28:0.3", "function_pre1")]
    [InlineData("function_type=15; function_pre1=", "isGlobalBuff")]
    [InlineData("function_type=17; function_pre1=1:6:0.1", "function_pre1")]
    [InlineData("end_condition=1; end_condition_pre=0", "end_condition_pre")]
    [InlineData("end_condition=3; end_condition_pre=1", "end_condition_pre")]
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
