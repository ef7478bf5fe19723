namespace Toybox.Battle.Tests;

/// <summary>What buffs do. src/Config/Skills/README.md explains the cells and their numbers.</summary>
public class BuffTests
{
    /// <summary>
    /// u attacks a for 100 damage, while one of them carries a buff. Checks what a and u lose. On the enemy's side, a also carries two stacks of
    /// the buff 9, and there is another enemy, b. u begins with half his health, so that he can also be healed.
    /// </summary>
    [Theory]
    [InlineData("u", "function_type=1; function_pre1=1:50", 150)] // 50 more attack
    [InlineData("u", "function_type=1; function_pre1=6:0.2", 120)] // 20 % more attack
    [InlineData("u", "function_type=2; function_pre1=6:0.2", 80)] // 20 % less attack
    [InlineData("u", "function_type=1$2; function_pre1=6:0.5$1:20", 130)] // 50 % more attack, and 20 less
    [InlineData("u", "function_type=20; function_pre1=0:6:0.2", 120)] // 20 % more in the front row, where u is
    [InlineData("u", "function_type=20; function_pre1=1:6:0.2", 100)] // 20 % more in the middle row
    [InlineData("u", "function_type=3; function_pre1=4:6:0.1:6:0.2", 120)] // 10 % more against a faster target, otherwise 20 %
    [InlineData("u", "function_type=19; function_pre1=6:0.2:8:9", 120)] // 20 % more against a target with buff 8 or 9
    [InlineData("u", "function_type=19; function_pre1=6:0.2:8", 100)] // 20 % more against a target with buff 8
    [InlineData("u", "function_type=17; isGlobalBuff=1; function_pre1=9:6:0.2", 120)] // 20 % more for each buff 9 on the other side
    [InlineData("u", "function_type=18; isGlobalBuff=1; function_pre1=9:6:0.2", 140)] // 20 % more for each of its stacks
    [InlineData("u", "function_type=17; function_pre1=9:6:0.2", 100)] // for each buff 9 that counts for both sides: there is none
    [InlineData("a", "function_type=7; function_pre1=0.3", 70)] // b takes 30 % of the damage
    [InlineData("a", "function_type=8; function_pre1=28:-0.2", 120)] // 20 % more damage taken
    [InlineData("a", "function_type=8; function_pre1=1:0.5", 150)] // as much more as half of a's attack
    [InlineData("a", "function_type=9; function_pre1=1:0.7", 30)] // a shield of 70 % of a's attack
    [InlineData("a", "function_type=9; function_pre1=2:0.7", 0)] // a shield of 70 % of a's health
    [InlineData("a", "function_type=10; function_pre1=1", 0)] // immune to one hit
    [InlineData("a", "function_type=11; function_pre1=28:-0.3", 70)] // 30 % of the damage prevented
    [InlineData("a", "function_type=11; function_pre1=1:0.4", 60)] // as much prevented as 40 % of a's attack
    [InlineData("a", "function_type=13; function_pre1=28:0.2", 100, 20)] // u takes 20 % of the damage too
    [InlineData("a", "function_type=13; function_pre1=1:0.5", 100, 50)] // u takes half of a's attack
    [InlineData("a", "function_type=22; function_pre1=-0.3", 100)] // 30 % less from critical hits, but this isn't one
    [InlineData("a", "function_type=23; function_pre1=28:0.2", 100, -20)] // u is healed by 20 % of the damage
    [InlineData("a", "function_type=15; function_pre1=", 100)] // shared, but the buff isn't counted for the side
    [InlineData("a", "function_type=15; isGlobalBuff=1; function_pre1=", 100)] // shared, but only a has the buff
    public void A_buff_changes_a_hit(string carrier, string buff, float targetLoses, float attackerLoses = 0)
    {
        var field = new Field();
        field.Rows.Result("id=1; type=15; pre=1:1").Skill("id=1; base_action=1")
            .Buff("id=1; " + buff).Buff("id=9; type=2; num=3; isGlobalBuff=1");
        field.Own("u", 0, health: 500);
        field.Foe("a", 0);
        field.Foe("b", 4);
        field.GiveBuff("a", 9);
        field.GiveBuff("a", 9);
        // The giver matters only for the buff that lets him take a part of a's damage.
        field.GiveBuff(carrier, 1, by: carrier == "a" ? "b" : "u");
        field.Cast("u", 1);
        Assert.Equal((targetLoses, attackerLoses), (1000 - field.Health("a"), 500 - field.Health("u")));
    }

    /// <summary>
    /// A buff does 100 damage (kind 1) or heals by 100 (kind 0), a tenth of the full health. Resistance above 100 % removes the whole effect, but
    /// never reverses it.
    /// </summary>
    [Theory]
    [InlineData(0.7f, "1", 470)]
    [InlineData(1.4f, "1", 500)]
    [InlineData(1.35f, "0", 500)]
    public void Resistance_never_turns_damage_by_a_buff_into_healing_or_healing_into_damage(float resistance, string kind, float healthAfter)
    {
        var field = new Field();
        field.Rows.Buff($"id=1; function_type={(int)BuffResultType.ContinueReviseHp}; function_pre1={kind}:2:0.1");
        field.Own("u", 0);
        field.Foe("a", 0, health: 500).Stats[PropType.Continue_hurt_reduce] = resistance;
        field.GiveBuff("a", 1, by: "u");
        // Runs the buff now. In a fight, this happens at the start of each round.
        field["a"].buffControl.DoTrigger(field["a"].buffControl.GetBuff(1)!);
        Assert.Equal(healthAfter, field.Health("a"));
    }

    [Theory]
    [InlineData(PropType.Treat_reduce, (int)ResultType.Restore)]
    [InlineData(PropType.Atk_reduce, (int)ResultType.PhysHurt)]
    public void Resistance_never_turns_healing_by_a_skill_into_damage_or_damage_into_healing(PropType stat, int result)
    {
        var field = new Field();
        field.Rows.Result($"id=1; type={result}; pre=1:1").Skill("id=1; base_action=1");
        field.Own("u", 0);
        field.Foe("a", 0, health: 500).Stats[stat] = 1.5f;
        field.Cast("u", 1);
        Assert.Equal(500, field.Health("a"));
    }

    [Fact]
    public void A_buff_can_reduce_the_damage_of_critical_hits()
    {
        var field = new Field();
        field.Rows.Result("id=1; type=2; pre=1:1").Skill("id=1; base_action=1").Buff("id=1; function_type=22; function_pre1=-0.5");
        // A chance of 200 %, so the hit is certainly critical.
        field.Own("u", 0).Stats[PropType.Crt] = 2;
        field.Foe("a", 0);
        field.GiveBuff("a", 1);
        field.Cast("u", 1);
        // A tenth of the 100 damage is always blocked. The rest is doubled, and then halved by the buff.
        Assert.Equal(910, field.Health("a"));
    }

    [Fact]
    public void Damage_is_split_among_all_carriers_of_a_sharing_buff()
    {
        var field = new Field();
        field.Rows.Result("id=1; type=15; pre=1:0.9").Skill("id=1; base_action=1")
            .Buff("id=1; function_type=15; isGlobalBuff=1; function_pre1=");
        field.Own("u", 0);
        field.Foe("a", seat: 0);
        field.Foe("b", seat: 4);
        field.Foe("c", seat: 8);
        foreach (string name in (string[])["a", "b", "c"]) field.GiveBuff(name, 1);
        field.Cast("u", 1);
        Assert.Equal((970, 970, 970), (field.Health("a"), field.Health("b"), field.Health("c")));
    }

    [Fact]
    public void Giving_the_same_buff_again_adds_another_restarts_it_or_stacks_it()
    {
        var field = new Field();
        field.Rows.Buff("id=1; num=") // adds another
            .Buff("id=2; num=1") // restarts it
            .Buff("id=3; num=3") // stacks it up to 3
            .Buff("id=4; num=3; end_condition=3; end_condition_pre=3"); // the same, but ends with the third stack
        field.Own("u", 0);
        field.Foe("a", 0);
        for (int id = 1; id <= 4; id++)
            for (int i = 0; i < 5; i++) field.GiveBuff("a", id);
        var active = field["a"].buffControl.buffs.FindAll(node => !node.isInvalid);
        Assert.Equal([5, 1, 1, 1], Enumerable.Range(1, 4).Select(id => active.Count(node => node.buffInfo.Id == id)));
        Assert.Equal(3, active.Find(node => node.buffInfo.Id == 3)!.overlayCount);
        // It ended with the third, so the fourth and the fifth are the stacks of a new one.
        Assert.Equal(2, active.Find(node => node.buffInfo.Id == 4)!.overlayCount);
    }

    [Fact]
    public void Control_buffs_need_a_roll_and_immune_fighters_only_get_good_buffs()
    {
        const string stuns = "type=3; function_type=4; function_pre1=", makesImmune = "function_type=6; function_pre1=";
        var field = new Field();
        // Both skills add the stun, the first one with no chance.
        field.Rows.Result("id=1; type=5; pre=1; probability=0").Result("id=2; type=5; pre=1")
            .Skill("id=1; base_action=1").Skill("id=2; base_action=2")
            .Buff($"id=1; {stuns}").Buff($"id=2; {makesImmune}").Buff("id=3; type=2").Buff("id=4");
        field.Own("u", 0);
        field.Foe("a", 0);
        field.Foe("b", 4);
        field.Cast("u", 1);
        Assert.False(field["a"].buffControl.HaveBuff(1));
        field.Cast("u", 2);
        // a is stunned now, and has no skill that he could use.
        Assert.Null(field["a"].CheckUseSkill());
        for (int id = 2; id <= 4; id++) field.GiveBuff("b", id);
        Assert.Equal([2, 4], field["b"].buffControl.buffs.Select(node => node.buffInfo.Id));
        // The stun without a chance, and the bad buff 3 on b, who was immune by then.
        Assert.Equal(2, field.Events.OfType<BuffRefused>().Count());
    }

    [Fact]
    public void Dead_fighters_take_no_damage_for_others()
    {
        const string giverTakesDamage = "function_type=7; function_pre1=0.3";
        var field = new Field();
        field.Rows.Result("id=1; type=15; pre=1:1").Skill("id=1; base_action=1").Buff($"id=1; num=; {giverTakesDamage}");
        field.Own("u", 0);
        field.Foe("a", seat: 0);
        field.Foe("b", seat: 4);
        field.Foe("c", seat: 8, health: 0);
        field.GiveBuff("a", 1, by: "c");
        field.Cast("u", 1);
        Assert.Equal(900, field.Health("a"));
        field.GiveBuff("a", 1, by: "b");
        field.GiveBuff("a", 1, by: "c");
        field.Cast("u", 1);
        Assert.Equal((830, 970), (field.Health("a"), field.Health("b")));
    }

    [Fact]
    public void A_fighter_killed_by_a_hit_only_gets_buffs_that_outlast_death()
    {
        var field = new Field();
        // The hit kills, and then adds three buffs. Only the third one stays after death.
        field.Rows.Result("id=1; type=15; pre=1:1").Result("id=2; type=5; pre=1:2:3").Skill("id=1; base_action=1; extra_action=2")
            .Buff("id=1; type=2").Buff("id=2; type=3").Buff("id=3; die_clear=0");
        field.Own("u", 0);
        field.Foe("a", 0, health: 50);
        field.Cast("u", 1);
        Assert.Equal([3], field.Events.OfType<BuffBegan>().Select(began => began.Buff.buffInfo.Id));
        // The dead fighter didn't resist the other two, so no such word is shown.
        Assert.Empty(field.Events.OfType<BuffRefused>());
    }

    [Fact]
    public void A_buff_can_add_other_buffs_when_its_carrier_is_hit()
    {
        var field = new Field();
        // Buff 3 gives buff 1 to the attacker and buff 2 to the carrier, and ends after two hits.
        field.Rows.Result("id=1; type=15; pre=1:1").Skill("id=1; base_action=1").Buff("id=1; type=2").Buff("id=2")
            .Buff("id=3; function_type=12$16; function_pre1=1:1$1:2; end_condition=2; end_condition_pre=2");
        field.Own("u", 0);
        field.Foe("a", 0);
        field.GiveBuff("a", 3);
        for (int i = 0; i < 3; i++) field.Cast("u", 1);
        Assert.Equal(2, field["u"].buffControl.buffs.Count(node => node.buffInfo.Id == 1));
        Assert.Equal(2, field["a"].buffControl.buffs.Count(node => node.buffInfo.Id == 2));
    }

    [Fact]
    public void Poison_hurts_at_each_round_start_until_its_rounds_are_over()
    {
        // 5 % of the health in each of three rounds: two round starts are left after the round in which it is added.
        var rows = new Rows().Result("id=1; type=5; pre=1").Skill("id=1; type=2; cd=9; base_action=1")
            .Buff("id=1; type=2; function_type=26; function_pre1=1:2:0.05; end_condition=1; end_condition_pre=3");
        var fight = rows.Fight([Rows.Fighter("u", skills: 1)], [Rows.Fighter("a", speed: 50)], maxRound: 6);
        fight.Start();
        fight.RunToEnd();
        Assert.Equal(900, fight.rolesProp[1].prop[PropType.Hp]);
    }

    [Fact]
    public void Poison_can_end_a_fight_before_the_next_turn()
    {
        // The poison takes all health.
        var rows = new Rows().Result("id=1; type=5; pre=1").Skill("id=1; type=2; cd=9; base_action=1")
            .Buff("id=1; type=2; function_type=26; function_pre1=1:2:1");
        string text = FightText.Of(rows.Fight([Rows.Fighter("u", skills: 1)], [Rows.Fighter("a", speed: 50)]));
        Assert.EndsWith("turn 2  foe 5 dies\nturn 2  foe 5 loses buff 1\nown side wins after 2 turns\n", text);
    }
}
