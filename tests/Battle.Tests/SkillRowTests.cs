/*
 * Reads table rows from JSON text, or a target cell straight from a string, and compares the typed
 * values with what the cells say. A skill takes a second step: Init gets the result rows, and the
 * ids in its action cells become references to them. The cells nest their separators, so most
 * checks are about position: which part belongs to which type, and what an empty part turns into.
 */
namespace Toybox.Battle.Tests;

/// <summary>The cells of skills, results, buffs and targets are parsed. src/Config/Skills/README.md explains how they are written.</summary>
public class SkillRowTests
{
    [Fact]
    public void The_cells_of_a_skill_are_parsed()
    {
        var results = Json.Read<ResultInfo[]>("""
            [{"id":"101","type":"2$5","pre":"1:1.2$7:8","probability":"0.35","condition":"1$8","condition_pre":"$7:2"},
             {"id":"102","probability":"","type":""},{"id":"101","type":"1"}]
            """)!;
        var skill = Json.Read<SkillInfo>("""
            {"id":100100,"type":"3","cd":"","Times":1,"times":"2","mode":"1","formation":"2","pv_condition":"6:10","pv_limt":"1:2",
             "action2":"|Jump:800|Attack|","atktimes":"3","atkdelay":"300|200|200","skill_eff":"|1:a$$2:b||||","eff_chant":"","eff_hit":"1:x$2:y",
             "start_action":"102:999","base_action":"101:101","extra_action":""}
            """)!.Init(results);

        // Kill is the ultimate, and -1 means no cooldown. Times and times are two different columns.
        Assert.Equal((SkillType.Kill, -1, 1, "2"), (skill.Type, skill.Cd, skill.Times, skill.times));
        Assert.Equal([TriggerType.OnBeHurt, TriggerType.RoundStart], skill.TriggerType!);
        Assert.Equal([300, 200, 200], skill.AtkDelay!);
        // The cell splits at each bar into an empty part, Jump:800, Attack and another empty part.
        // The empty first part becomes null but keeps its place.
        Assert.Null(skill.newAction![0]);
        Assert.Equal("Attack", skill.ActionClip);
        // There is no result 999. Of two results with the id 101, the first counts.
        Assert.Equal([results[1], null], skill.startResults);
        Assert.Equal([results[0], results[0]], skill.baseResults);
        Assert.Empty(skill.otherResults);

        // Only the second part of skill_eff has text, so only its key exists. Its doubled $
        // encloses an empty entry, which counts: three entries, not two.
        Assert.Equal([SkillEffectType.Front], skill.skillEffect!.Keys);
        Assert.Equal(3, skill.GetEffect(SkillEffectType.Front)!.Length);
        // The empty eff_chant still gives one entry with one empty string, not null.
        Assert.Equal([[""]], skill.GetEffect(SkillEffectType.Start)!);
        Assert.Equal("y", skill.GetEffect(SkillEffectType.Hit)![1]![1]);
        Assert.Null(skill.GetEffect(SkillEffectType.Bullet));

        // An empty probability means certain, 1, and not 0.
        Assert.Equal((0.35f, 1f), (results[0].Probability, results[1].Probability));
        // Types and parameters are paired by index: 2 with 1:1.2, and 5 with 7:8, whose second
        // number is 8.
        Assert.Equal((ResultType.Addbuff, 8), (results[0].Effects[1].type, results[0].Effects[1].Int(1)));
        Assert.Equal(2, results[0].Conditions[1].Int(1));
        // The first condition has no parameters.
        Assert.Throws<FormatException>(() => results[0].Conditions[0].Int(0));
    }

    [Fact]
    public void The_cells_of_a_buff_are_parsed()
    {
        var buff = Json.Read<BuffInfo>("""
            {"id":"5002","name":"眩晕","type":"3","num":"","istobeclear":"1","isGlobalBuff":"0","die_clear":"","function_type":"4$1",
             "function_pre1":"$6:0.2","end_condition":"2","end_condition_pre":"3:0.5:0.2","eff_start":"","end_event":""}
            """)!;
        // An empty num counts as 0, but an empty die_clear counts as true.
        Assert.Equal((5002, BuffType.DeBuff_Control, 0, true, true), (buff.Id, buff.Type, buff.Stack, buff.IsToBeClear, buff.DieClear));
        // The leading $ leaves type 4 without parameters, so that 6:0.2 goes to type 1.
        Assert.Equal((PropType.AttackPre, 0.2f), (buff.buffResults[1].Stat(0), buff.buffResults[1].Float(1)));
        Assert.Equal((BuffInvalid.Hits, 3), (buff.buffInvalids[0].type, buff.buffInvalids[0].prop.Length));
        Assert.Null(buff.EndEvent);
    }

    /// <summary>
    /// Text, null and the empty delay after a trailing bar must each fail while the row is read,
    /// before any Init.
    /// </summary>
    [Theory]
    [InlineData("""{"id":1,"cd":"two"}""")]
    [InlineData("""{"id":1,"type":null}""")]
    [InlineData("""{"id":1,"atkdelay":"300|"}""")]
    public void A_cell_that_must_be_a_number_throws_on_other_text(string row) => Assert.ThrowsAny<Exception>(() => Json.Read<SkillInfo>(row));

    [Fact]
    public void A_target_cell_sorts_its_filters_and_keeps_its_count()
    {
        var rule = TargetRule.Parse("1|7:0$8:1$5:1:2|4:102:0||1&2");
        // The cell lists 7, 8, 5, but the filters come out as 5, 8, 7: neither the written nor the
        // numeric order.
        Assert.Equal([ResultTargetCondition.Row, ResultTargetCondition.Side, ResultTargetCondition.Dead],
            rule.Groups[0].Filters.Select(entry => entry.type));
        // The last part of the first group is its count, 1. The group after the & gives none, so
        // it takes all.
        Assert.Equal((1, TargetRule.All), (rule.Groups[0].Count, rule.Groups[1].Count));
        Assert.Equal([1, 2], rule.Groups[0].Filters[0].Values);
    }
}
