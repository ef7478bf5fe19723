namespace Toybox.Battle.Tests;

/// <summary>The events that trigger passives. src/Config/Skills/README.md explains the cells and their numbers.</summary>
public class TriggerTests
{
    /// <summary>
    /// p, q and the enemy x act one after another, then p begins the second and last round. Returns the turns in which p's passive (skill 200)
    /// is used. q's hits are critical, and x attacks p.
    /// </summary>
    /// <param name="health">The health of p.</param>
    /// <param name="activeSkill">The skill that p uses in his turns: 100 is a normal attack, 101 an ultimate.</param>
    private static int[] TurnsOf(string passive, int health = 1000, int activeSkill = 100)
    {
        var rows = new Rows()
            .Result("id=1; type=2; pre=1:1").Result("id=2; type=1; pre=1:0.01")
            .Skill("id=100; mode=1; formation=2; action2=|Jump:800|Attack|; base_action=1")
            .Skill("id=101; type=3; mode=1; formation=2; action2=|Jump:800|Attack|; base_action=1")
            .Skill($"id=200; type=4; target=1|9:1; base_action=2; {passive}");
        var q = Rows.Fighter("q", speed: 200, skills: 100);
        q.Stats[PropType.Crt] = 2;
        var fight = rows.Fight([Rows.Fighter("p", speed: 300, health, skills: [activeSkill, 200]), null, null, null, q],
            [Rows.Fighter("x", speed: 100, skills: 100)], maxRound: 2);
        var turns = new List<int>();
        fight.Happened += battleEvent =>
        {
            if (battleEvent is SkillBegan { Skill.id: 200 }) turns.Add(fight.Turn);
        };
        fight.Start();
        fight.RunToEnd();
        Assert.Equal(4, fight.Result!.Turns);
        return [.. turns];
    }

    /// <summary>A limit (pv_limt=3:1) allows one use in a round, and none in the owner's own turn.</summary>
    [Theory]
    [InlineData("pv_condition=11", 0)] // the fight begins
    [InlineData("pv_condition=10", 1, 4)] // a round begins
    [InlineData("pv_condition=12", 1, 4)] // p's turn begins
    [InlineData("pv_condition=13", 1, 4)] // before p's hit
    [InlineData("pv_condition=3", 1, 4)] // after p's skill
    [InlineData("pv_condition=9; pv_condition_pre=1", 1, 4)] // after p's hit by a normal attack
    [InlineData("pv_condition=9; pv_condition_pre=3")] // after p's hit by an ultimate
    [InlineData("pv_condition=2", 2)] // another fighter of the side has attacked
    [InlineData("pv_condition=7", 2)] // the side has made a critical hit
    [InlineData("pv_condition=6", 3)] // p was attacked
    [InlineData("pv_condition=8; pv_condition_pre=0.5", 3)] // p was attacked and has more than half of his health
    [InlineData("pv_condition=8; pv_condition_pre=0.95")] // the same with 95 %
    [InlineData("pv_condition=5")] // an event that never happens
    [InlineData("pv_condition=2:6", 2, 3)] // two of these events
    [InlineData("pv_condition=2:6; pv_limt=3:1", 2)] // only once in a round
    [InlineData("pv_condition=3:6; pv_limt=3:1", 3)] // never in the owner's own turn
    public void A_passive_is_triggered_by_its_events(string passive, params int[] turns) => Assert.Equal(turns, TurnsOf(passive));

    [Fact]
    public void A_death_triggers_only_passives_for_deaths()
    {
        Assert.Equal([3], TurnsOf("pv_condition=1", health: 50));
        Assert.Empty(TurnsOf("pv_condition=6:8", health: 50));
    }

    [Fact]
    public void A_passive_for_ultimates_is_triggered_by_an_ultimate() =>
        Assert.Equal([1, 4], TurnsOf("pv_condition=9; pv_condition_pre=3", activeSkill: 101));

    /// <summary>p is stunned and hit. The passive strikes back for 10 damage, but only if it has no animation (mode 0).</summary>
    [Theory]
    [InlineData("mode=0; formation=1", true)]
    [InlineData("mode=1; formation=2; action2=|Jump:800|Attack|", false)]
    public void A_stunned_fighter_uses_only_passives_without_an_animation(string passive, bool isUsed)
    {
        var rows = new Rows().Result("id=1; type=15; pre=1:0.1").Buff("id=1; function_type=4; function_pre1=")
            .Skill("id=100; base_action=1").Skill($"id=200; type=4; pv_condition=6; pv_limt=1:1; target=3|1:0$7:0; base_action=1; {passive}");
        var p = Rows.Fighter("p", skills: [100, 200]);
        p.Buffs = [1];
        var fight = rows.Fight([p], [Rows.Fighter("x", speed: 200, skills: 100)], maxRound: 1);
        fight.Start();
        Assert.Equal(isUsed ? 990 : 1000, fight.RunToEnd()!.Fighters[1].Hp);
    }

    [Fact]
    public void A_fighter_who_dies_at_the_start_of_his_turn_doesnt_attack()
    {
        // p's passive attacks at the start of his turn, and x's buff reflects the damage, which kills p.
        var rows = new Rows().Result("id=1; type=15; pre=1:1").Skill("id=100; base_action=1").Skill("id=200; type=4; pv_condition=12; base_action=1")
            .Buff("id=1; function_type=13; function_pre1=28:1");
        var x = Rows.Fighter("x", skills: 100);
        x.Buffs = [1];
        var fight = rows.Fight([Rows.Fighter("p", speed: 200, health: 100, skills: [100, 200]), Rows.Fighter("q", speed: 50)], [x], maxRound: 2);
        fight.Start();
        // x has lost 100 by the passive, and nothing by p's turn.
        Assert.Equal(900, fight.RunToEnd()!.Fighters[^1].Hp);
    }

    [Fact]
    public void A_fighter_killed_by_a_counterattack_can_still_revive()
    {
        // Skill 200 is the counterattack, skill 300 revives its owner with half his health.
        var rows = new Rows().Result("id=1; type=15; pre=1:1").Result("id=2; type=4; pre=2:0.5").Skill("id=100; base_action=1")
            .Skill("id=200; type=4; pv_condition=6; pv_limt=1:1; mode=1; formation=2; action2=|Jump:800|Attack|; target=3|1:0$7:0; base_action=1")
            .Skill("id=300; type=4; pv_condition=1; target=1|9:1; base_action=2");
        var fight = rows.Fight([Rows.Fighter("p", skills: 200)],
            [Rows.Fighter("x", speed: 200, health: 100, skills: [100, 300]), Rows.Fighter("y", speed: 50)], maxRound: 1);
        fight.Start();
        // x has a full health of 100.
        Assert.Equal(50, fight.RunToEnd()!.Fighters[1].Hp);
    }

    [Fact]
    public void A_skill_cast_outside_the_turns_triggers_no_passives()
    {
        var field = new Field();
        field.Rows.Result("id=1; type=15; pre=1:0").Skill("id=1; base_action=1").Skill("id=2; type=4; pv_condition=6; base_action=1");
        field.Own("u", 0);
        field.Foe("a", 0).Skills = [2];
        // More casts than the number of triggered skills that a turn allows.
        for (int i = 0; i < 300; i++) field.Cast("u", 1);
        Assert.Empty(field.Fight.Problems);
        Assert.All(field.Events.OfType<SkillBegan>(), began => Assert.Equal(1, began.Skill.id));
    }

    [Fact]
    public void Passives_that_trigger_each_other_without_end_are_stopped()
    {
        var rows = new Rows().Result("id=1; type=15; pre=1:0.001")
            .Skill("id=100; base_action=1").Skill("id=200; type=4; pv_condition=6; base_action=1");
        var fight = rows.Fight([Rows.Fighter("p", skills: [100, 200])], [Rows.Fighter("x", skills: [100, 200])], maxRound: 3);
        string text = FightText.Of(fight);
        Assert.Contains("! Skill 200 and others trigger each other without end.", text);
        Assert.Contains("own side loses after 5 turns", text);
    }
}
