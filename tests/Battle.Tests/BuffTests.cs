namespace Toybox.Battle.Tests;

public class BuffTests
{
    /// <summary>u attacks a for 100 damage, while one of them has a buff from v or b. Checks what a and u lose.</summary>
    [Theory]
    [InlineData("u", "function_type=1; function_pre1=1:50", 150)]
    [InlineData("u", "function_type=1; function_pre1=6:0.2", 120)]
    [InlineData("u", "function_type=2; function_pre1=6:0.2", 80)]
    [InlineData("u", "function_type=1$2; function_pre1=6:0.5$1:20", 130)]
    [InlineData("u", "function_type=20; function_pre1=0:6:0.2", 120)]
    [InlineData("u", "function_type=20; function_pre1=1:6:0.2", 100)]
    [InlineData("u", "function_type=3; function_pre1=4:6:0.1:6:0.2", 120)]
    [InlineData("u", "function_type=19; function_pre1=6:0.2:8:9", 120)]
    [InlineData("u", "function_type=19; function_pre1=6:0.2:8", 100)]
    [InlineData("u", "function_type=17; isGlobalBuff=1; function_pre1=9:6:0.2", 120)]
    [InlineData("u", "function_type=18; isGlobalBuff=1; function_pre1=9:6:0.2", 140)]
    [InlineData("u", "function_type=17; function_pre1=9:6:0.2", 100)]
    [InlineData("a", "function_type=7; function_pre1=0.3", 70)]
    [InlineData("a", "function_type=8; function_pre1=28:-0.2", 120)]
    [InlineData("a", "function_type=8; function_pre1=1:0.5", 150)]
    [InlineData("a", "function_type=9; function_pre1=1:0.7", 30)]
    [InlineData("a", "function_type=9; function_pre1=2:0.7", 0)]
    [InlineData("a", "function_type=10; function_pre1=1", 0)]
    [InlineData("a", "function_type=11; function_pre1=28:-0.3", 70)]
    [InlineData("a", "function_type=11; function_pre1=1:0.4", 60)]
    [InlineData("a", "function_type=13; function_pre1=28:0.2", 100, 20)]
    [InlineData("a", "function_type=13; function_pre1=1:0.5", 100, 50)]
    [InlineData("a", "function_type=22; function_pre1=-0.3", 100)]
    [InlineData("a", "function_type=23; function_pre1=28:0.2", 100, -20)]
    [InlineData("a", "function_type=15; function_pre1=", 100)] // not counted for the side, so there is nobody to share with
    [InlineData("a", "function_type=15; isGlobalBuff=1; function_pre1=", 100)]
    public void A_buff_changes_a_blow(string carrier, string buff, float damage, float back = 0)
    {
        var field = new Field();
        field.Rows.Result("id=1; type=15; pre=1:1").Skill("id=1; base_action=1")
            .Buff("id=1; " + buff).Buff("id=9; type=2; num=3; isGlobalBuff=1");
        field.Own("u", 0, health: 500);
        field.Foe("a", 0);
        field.Foe("b", 4);
        field.GiveBuff("a", 9);
        field.GiveBuff("a", 9);
        field.GiveBuff(carrier, 1, by: carrier == "a" ? "b" : "u");
        field.Cast("u", 1);
        Assert.Equal((damage, back), (1000 - field.Health("a"), 500 - field.Health("u")));
    }

    /// <summary>Resistance above 100 % removes the whole effect, but never reverses it.</summary>
    [Theory]
    [InlineData(0.7f, "1", 470)]
    [InlineData(1.4f, "1", 500)]
    [InlineData(1.35f, "0", 500)]
    public void Resistance_never_makes_burning_heal_or_regeneration_hurt(float resistance, string sign, float health)
    {
        var field = new Field();
        field.Rows.Buff($"id=1; function_type={(int)BuffResultType.ContinueReviseHp}; function_pre1={sign}:2:0.1");
        field.Own("u", 0);
        field.Foe("a", 0, health: 500).Stats[PropType.Continue_hurt_reduce] = resistance;
        field.GiveBuff("a", 1, by: "u");
        field["a"].buffControl.DoTrigger(field["a"].buffControl.GetBuff(1)!);
        Assert.Equal(health, field.Health("a"));
    }

    [Theory]
    [InlineData(PropType.Treat_reduce, (int)ResultType.Restore)]
    [InlineData(PropType.Atk_reduce, (int)ResultType.PhysHurt)]
    public void Resistance_never_makes_a_heal_hurt_or_a_blow_heal(PropType stat, int result)
    {
        var field = new Field();
        field.Rows.Result($"id=1; type={result}; pre=1:1").Skill("id=1; base_action=1");
        field.Own("u", 0);
        field.Foe("a", 0, health: 500).Stats[stat] = 1.5f;
        field.Cast("u", 1);
        Assert.Equal(500, field.Health("a"));
    }

    [Fact]
    public void A_critical_hit_can_be_softened()
    {
        var field = new Field();
        field.Rows.Result("id=1; type=2; pre=1:1").Skill("id=1; base_action=1").Buff("id=1; function_type=22; function_pre1=-0.5");
        field.Own("u", 0).Stats[PropType.Crt] = 2;
        field.Foe("a", 0);
        field.GiveBuff("a", 1);
        field.Cast("u", 1);
        Assert.Equal(910, field.Health("a"));
    }

    [Fact]
    public void Damage_is_split_among_all_who_share_it()
    {
        var field = new Field();
        field.Rows.Result("id=1; type=15; pre=1:0.9").Skill("id=1; base_action=1")
            .Buff("id=1; function_type=15; isGlobalBuff=1; function_pre1=");
        field.Own("u", 0);
        foreach (var (name, seat) in (ReadOnlySpan<(string, int)>)[("a", 0), ("b", 4), ("c", 8)]) field.Foe(name, seat);
        foreach (string name in (string[])["a", "b", "c"]) field.GiveBuff(name, 1);
        field.Cast("u", 1);
        Assert.Equal((970, 970, 970), (field.Health("a"), field.Health("b"), field.Health("c")));
    }

    [Fact]
    public void The_same_buff_again_stands_beside_starts_anew_or_stacks()
    {
        var field = new Field();
        field.Rows.Buff("id=1; num=").Buff("id=2; num=1").Buff("id=3; num=3").Buff("id=4; num=3; end_condition=3; end_condition_pre=3");
        field.Own("u", 0);
        field.Foe("a", 0);
        for (int id = 1; id <= 4; id++)
            for (int i = 0; i < 5; i++) field.GiveBuff("a", id);
        var live = field["a"].buffControl.buffs.FindAll(node => !node.isInvalid);
        Assert.Equal([5, 1, 1, 1], Enumerable.Range(1, 4).Select(id => live.Count(node => node.buffInfo.Id == id)));
        Assert.Equal((3, 2), (live.Find(node => node.buffInfo.Id == 3)!.overlayCount, live.Find(node => node.buffInfo.Id == 4)!.overlayCount));
    }

    [Fact]
    public void Control_needs_a_roll_and_the_immune_take_only_good_buffs()
    {
        var field = new Field();
        field.Rows.Result("id=1; type=5; pre=1; probability=0").Result("id=2; type=5; pre=1")
            .Skill("id=1; base_action=1").Skill("id=2; base_action=2")
            .Buff("id=1; type=3; function_type=4; function_pre1=").Buff("id=2; function_type=6; function_pre1=").Buff("id=3; type=2").Buff("id=4");
        field.Own("u", 0);
        field.Foe("a", 0);
        field.Foe("b", 4);
        field.Cast("u", 1);
        Assert.False(field["a"].buffControl.HaveBuff(1));
        field.Cast("u", 2);
        Assert.Null(field["a"].CheckUseSkill());
        for (int id = 2; id <= 4; id++) field.GiveBuff("b", id);
        Assert.Equal([2, 4], field["b"].buffControl.buffs.Select(node => node.buffInfo.Id));
        Assert.Equal(2, field.Events.OfType<BuffRefused>().Count());
    }

    [Fact]
    public void The_dead_take_nothing_off_their_friends()
    {
        var field = new Field();
        field.Rows.Result("id=1; type=15; pre=1:1").Skill("id=1; base_action=1").Buff("id=1; num=; function_type=7; function_pre1=0.3");
        field.Own("u", 0);
        foreach (var (name, seat, health) in (ReadOnlySpan<(string, int, float?)>)[("a", 0, null), ("b", 4, null), ("c", 8, 0)])
            field.Foe(name, seat, health: health);
        field.GiveBuff("a", 1, by: "c");
        field.Cast("u", 1);
        Assert.Equal(900, field.Health("a"));
        field.GiveBuff("a", 1, by: "b");
        field.GiveBuff("a", 1, by: "c");
        field.Cast("u", 1);
        Assert.Equal((830, 970), (field.Health("a"), field.Health("b")));
    }

    [Fact]
    public void Who_falls_gets_only_what_outlives_him()
    {
        var field = new Field();
        field.Rows.Result("id=1; type=15; pre=1:1").Result("id=2; type=5; pre=1:2:3").Skill("id=1; base_action=1; extra_action=2")
            .Buff("id=1; type=2").Buff("id=2; type=3").Buff("id=3; die_clear=0");
        field.Own("u", 0);
        field.Foe("a", 0, health: 50);
        field.Cast("u", 1);
        Assert.Equal([3], field.Events.OfType<BuffBegan>().Select(began => began.Buff.buffInfo.Id));
        Assert.Empty(field.Events.OfType<BuffRefused>());
    }

    [Fact]
    public void Buffs_spread_when_their_carrier_is_struck()
    {
        var field = new Field();
        field.Rows.Result("id=1; type=15; pre=1:1").Skill("id=1; base_action=1").Buff("id=1; type=2").Buff("id=2")
            .Buff("id=3; function_type=12$16; function_pre1=1:1$1:2; end_condition=2; end_condition_pre=2");
        field.Own("u", 0);
        field.Foe("a", 0);
        field.GiveBuff("a", 3);
        for (int blow = 0; blow < 3; blow++) field.Cast("u", 1);
        Assert.Equal(2, field["u"].buffControl.buffs.Count(node => node.buffInfo.Id == 1));
        Assert.Equal(2, field["a"].buffControl.buffs.Count(node => node.buffInfo.Id == 2));
    }

    [Fact]
    public void Poison_hurts_at_each_round_start_until_its_rounds_are_over()
    {
        var rows = new Rows().Result("id=1; type=5; pre=1").Skill("id=1; type=2; cd=9; base_action=1")
            .Buff("id=1; type=2; function_type=26; function_pre1=1:2:0.05; end_condition=1; end_condition_pre=3");
        var fight = rows.Fight([Rows.Fighter("u", skills: 1)], [Rows.Fighter("a", 50)], maxRound: 6);
        fight.Start();
        fight.RunToEnd();
        Assert.Equal(900, fight.rolesProp[1].prop[PropType.Hp]);
    }

    [Fact]
    public void Poison_decides_a_fight_before_the_next_turn()
    {
        var rows = new Rows().Result("id=1; type=5; pre=1").Skill("id=1; type=2; cd=9; base_action=1")
            .Buff("id=1; type=2; function_type=26; function_pre1=1:2:1");
        string text = FightText.Of(rows.Fight([Rows.Fighter("u", skills: 1)], [Rows.Fighter("a", 50)]));
        Assert.EndsWith("turn 2  foe 5 dies\nturn 2  foe 5 loses buff 1\nown side wins after 2 turns\n", text);
    }
}
