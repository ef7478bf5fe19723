namespace Toybox.Battle.Tests;

public class SkillCheckTests
{
    private const string Sword = "mode=1; formation=2; action2=|Jump:800|Attack|JumpB:400; base_action=1; ";

    private static IEnumerable<string> Mistakes(Rows rows)
    {
        _ = rows.Tables;
        return SkillChecks.Run(rows.Skills, rows.Results, rows.Buffs).Select(mistake => $"{mistake.Table} {mistake.Row} {mistake.Column}");
    }

    private static Rows Good =>
        new Rows().Result("id=1; type=2; pre=1:1").Result("id=2; type=5; pre=1").Result("id=3; type=2$5; pre=1:1$1").Buff("id=1");

    [Theory]
    [InlineData(Sword)]
    [InlineData("mode=2; action2=||Shoot3|; atktimes=3; eff_skill=2:Bullet_Arrow; target=1|8:1$7:0||5:3|1; base_action=1; extra_action=2")]
    [InlineData("type=4; pv_condition=6; pv_limt=1:2; target=3|1:0$7:0; " + "mode=1; formation=2; action2=|Jump:800|Attack|; base_action=1")]
    [InlineData("type=4; pv_condition=9; pv_condition_pre=3; base_action=1")]
    [InlineData("type=4; pv_condition=1; target=1|9:1; base_action=2")]
    [InlineData("type=4; baseProp=12:8|25:-5; des=crit 8, but 5 more damage")]
    public void Good_rows_pass(string cells) => Assert.Empty(Mistakes(Good.Skill("id=9; " + cells)));

    [Theory]
    [InlineData(Sword + "action2=|Jump:800|Dance|", "action2")]
    [InlineData(Sword + "action2=|Jump:800|Show|", "action2")]
    [InlineData(Sword + "atktimes=2", "atkdelay")]
    [InlineData(Sword + "atktimes=2; atkdelay=300|0", "atkdelay")]
    [InlineData(Sword + "Times=2", "Times")]
    [InlineData(Sword + "base_action=7", "base_action")]
    [InlineData(Sword + "base_action=3; extra_action=2", "extra_action")]
    [InlineData(Sword + "start_action=2", "start_action")]
    [InlineData(Sword + "target=1|8:1", "target")]
    [InlineData(Sword + "target=2", "target")]
    [InlineData(Sword + "target=3|1:0", "target")]
    [InlineData(Sword + "target=1|8:1$7:0|4:102", "target")]
    [InlineData(Sword + "target=1|8:one$7:0", "target")]
    [InlineData("mode=2; action2=||Shoot|; base_action=1", "eff_skill")]
    [InlineData("mode=2; action2=||Shoot|; atktimes=2; eff_skill=2:Bullet; base_action=1", "atktimes")]
    [InlineData("formation=2; base_action=1", "formation")]
    [InlineData("type=4; baseProp=12:8|25:-5; des=crit 8", "des")]
    [InlineData("type=4; base_action=1", "pv_condition")]
    [InlineData("type=4; pv_condition=5; base_action=1", "pv_condition")]
    [InlineData("type=4; pv_condition=9; base_action=1", "pv_condition_pre")]
    [InlineData("type=4; pv_condition=2; base_action=1", "pv_limt")]
    [InlineData("type=4; pv_condition=3; pv_limt=1:1; base_action=1", "pv_limt")]
    public void A_skill_that_could_not_be_played_is_refused(string cells, string column) =>
        Assert.Equal([$"RoleSkillInfo 9 {column}"], Mistakes(Good.Skill("id=9; " + cells)));

    [Theory]
    [InlineData("hits for 150%, 30% chance of burning", true)]
    [InlineData("hits for 150%, may cause burning", false)]
    [InlineData("hits hard, 30% chance of burning", false)]
    [InlineData("hits for 150%, 30% chance of something", false)]
    public void Players_are_told_what_a_skill_does(string text, bool isGood)
    {
        var rows = new Rows().Buff("id=1; name=burning").Result("id=1; type=2; pre=1:1.5").Result("id=2; type=5; pre=1; condition=1; probability=0.3")
            .Skill($"id=9; {Sword}extra_action=2; des={text}");
        Assert.Equal(isGood ? [] : ["RoleSkillInfo 9 des"], Mistakes(rows));
    }

    [Fact]
    public void The_next_level_of_a_skill_brings_something() =>
        Assert.Equal(["RoleSkillInfo 10 des"],
            Mistakes(Good.Skill($"id=9; {Sword}des=hits").Skill($"id=10; {Sword}des=hits").Skill($"id=11; {Sword}des=hits twice")));

    [Theory]
    [InlineData("type=2; pre=1", "pre")]
    [InlineData("type=2; pre=1:1:1:1", "pre")]
    [InlineData("type=2; pre=99:1", "pre")]
    [InlineData("type=5; pre=77", "pre")]
    [InlineData("type=2$5; pre=1:1", "pre", "pre")]
    [InlineData("type=16; pre=12:1", "type")]
    [InlineData("type=2; pre=1:1; condition=8; condition_pre=1", "condition_pre")]
    [InlineData("type=2; pre=1:1; probability=35", "probability")]
    public void A_result_that_could_not_take_place_is_refused(string cells, params string[] columns) =>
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
    public void A_buff_that_could_not_work_is_refused(string cells, params string[] columns) =>
        Assert.Equal(columns.Select(column => $"GameBuffInfo 9 {column}"), Mistakes(Good.Buff("id=9; " + cells)));

    [Fact]
    public void A_broken_buff_stays_out_of_fights()
    {
        var rows = Good.Buff("id=9; function_type=1; function_pre1=1").Result("id=4; type=5; pre=9").Skill("id=9; " + Sword + "base_action=4");
        Assert.Null(rows.Tables.Buff(9));
        Assert.Contains("! Result 4 adds the buff 9, which doesn't exist.",
            FightText.Of(rows.Fight([Rows.Fighter(skills: 9)], [Rows.Fighter()], maxRound: 1)));
    }
}
