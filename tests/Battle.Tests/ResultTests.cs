namespace Toybox.Battle.Tests;

/// <summary>What the results of a skill do. src/Config/Skills/README.md explains the cells and their numbers.</summary>
public class ResultTests
{
    /// <summary>The damage of one hit between two fighters with 100 attack and 1000 health.</summary>
    /// <param name="result">The cells of the hit's result.</param>
    /// <param name="attacker">Changes the attacker before the fight.</param>
    private static float DamageOf(string result, Action<FighterBuild>? attacker = null, Action<FighterBuild>? target = null)
    {
        var field = new Field();
        field.Rows.Result("id=1; " + result).Skill("id=1; base_action=1");
        var own = field.Own("u", 0);
        var foe = field.Foe("a", 0);
        attacker?.Invoke(own);
        target?.Invoke(foe);
        field.Cast("u", 1);
        return MathF.Round(1000 - field.Health("a"), 1);
    }

    private const string PhysicalHit = "type=2; pre=1:1.2", MagicHit = "type=3; pre=1:1.2", TrueHit = "type=15; pre=1:1.2";

    /// <summary>The damage, the cells of the hit, and a stat with its value for the attacker and for the target; None for no special one.</summary>
    public static TheoryData<float, string, PropType, float, PropType, float> Hits => new()
    {
        // A tenth of the damage is blocked even without defence; at level 1, a defence of 600 blocks half.
        { 108, PhysicalHit, PropType.None, 0, PropType.None, 0 },
        { 60, PhysicalHit, PropType.None, 0, PropType.Def, 600 },
        { 108, PhysicalHit, PropType.Ignore_def_pre, 1, PropType.Def, 600 },
        { 108, PhysicalHit, PropType.Ignore_def, 600, PropType.Def, 600 },
        // The bonus is limited to 0.45 and the reduction to 0.55.
        { 156.6f, PhysicalHit, PropType.Hurt_add, 0.6f, PropType.None, 0 },
        { 48.6f, PhysicalHit, PropType.None, 0, PropType.Hurt_reduce, 0.8f },
        { 129.6f, PhysicalHit, PropType.Atk_add, 0.2f, PropType.None, 0 },
        { 108, MagicHit, PropType.Atk_add, 0.2f, PropType.None, 0 },
        { 86.4f, MagicHit, PropType.None, 0, PropType.Matk_reduce, 0.2f },
        { 54, PhysicalHit, PropType.None, 0, PropType.FinalHurt_reduce, 0.5f },
        { 117, PhysicalHit, PropType.Hurt_correct, 0.1f, PropType.None, 0 },
        // A chance to dodge of 300 %: always.
        { 0, PhysicalHit, PropType.None, 0, PropType.Avd, 3 },
        // 50 more, and the same with a limit of a tenth of the attacker's health.
        { 153, "type=2; pre=1:1.2:50", PropType.None, 0, PropType.None, 0 },
        { 90, "type=2; pre=1:1.2:50:2:0.1", PropType.None, 0, PropType.None, 0 },
        { 120, TrueHit, PropType.None, 0, PropType.Def, 600 },
        // Damage that is split among all targets, here only one: 300 % with a limit of 80 %, and 50 %.
        { 72, "type=11; pre=1:3:0.8", PropType.None, 0, PropType.None, 0 },
        { 45, "type=12; pre=1:0.5:0.8", PropType.None, 0, PropType.None, 0 },
        // Critical hits do double damage. A chance of 110 % makes them certain. In the last line, the result itself gives the critical chance.
        { 216, PhysicalHit, PropType.Crt, 1.1f, PropType.None, 0 },
        { 108, PhysicalHit, PropType.Crt, 1.1f, PropType.Crt_Def, 1.1f },
        { 216, PhysicalHit + "; first_type=16; first_pre=12:1.1", PropType.None, 0, PropType.None, 0 },
    };

    [Theory]
    [MemberData(nameof(Hits))]
    public void The_damage_of_a_hit_depends_on_the_stats_of_both_fighters(
        float damage, string result, PropType attackerStat, float attackerValue, PropType targetStat, float targetValue) =>
        Assert.Equal(damage, DamageOf(result,
            attacker => attacker.Stats[attackerStat] = attackerValue, target => target.Stats[targetStat] = targetValue));

    [Fact]
    public void The_factor_of_a_critical_hit_is_limited_to_two_and_a_half() => Assert.Equal(270, DamageOf(PhysicalHit, attacker =>
    {
        attacker.Stats[PropType.Crt] = 2;
        attacker.Stats[PropType.Crthurt_add] = 3;
    }));

    [Theory]
    [InlineData(1, 2, 135)]
    [InlineData(3, 1, 135)]
    [InlineData(2, 1, 108)]
    [InlineData(4, 1, 108)]
    public void A_camp_with_an_advantage_does_more_damage(int attackerCamp, int targetCamp, float damage) =>
        Assert.Equal(damage, DamageOf(PhysicalHit, attacker => attacker.Camp = attackerCamp, target => target.Camp = targetCamp));

    private const string Extra50 = "type=15; pre=1:0.5";

    /// <summary>
    /// u attacks a for 100 damage. An extra result with 50 damage follows if its condition is met; the comments name the condition. b stands
    /// behind a and is only hit by extra results for all enemies.
    /// </summary>
    [Theory]
    [InlineData(Extra50, 850, 1000)]
    [InlineData(Extra50 + "; condition=1", 850, 1000)] // the attack hit
    [InlineData(Extra50 + "; condition=1; probability=0", 900, 1000)] // the same, with no chance
    [InlineData(Extra50 + "; condition=4", 900, 1000)] // the hit was critical
    [InlineData(Extra50 + "; condition=3; condition_pre=102:0:0.95", 850, 1000)] // a has less than 95 % health
    [InlineData(Extra50 + "; condition=3; condition_pre=102:1:0.95", 900, 1000)] // a has more than 95 % health
    [InlineData(Extra50 + "; condition=2; condition_pre=4:2:1:0", 850, 1000)] // a is as fast as u
    [InlineData(Extra50 + "; condition=2; condition_pre=4:1:1:0", 900, 1000)] // a is faster than u
    [InlineData(Extra50 + "; condition=2; condition_pre=101:2:1:0:2", 850, 1000)] // a is a guard
    [InlineData(Extra50 + "; condition=2; condition_pre=101:3:1:0:2", 900, 1000)] // a isn't a guard
    [InlineData(Extra50 + "; condition=6; condition_pre=1:1", 850, 1000)] // this is the first hit
    [InlineData(Extra50 + "; condition=6; condition_pre=2:1", 900, 1000)] // this is the second hit
    [InlineData(Extra50 + "; condition=7", 900, 1000)] // a is dead
    [InlineData(Extra50 + "; condition=8; condition_pre=9:0", 850, 1000)] // a doesn't have buff 9
    [InlineData(Extra50 + "; condition=8; condition_pre=9:1", 900, 1000)] // a has buff 9
    [InlineData(Extra50 + "; condition=9; condition_pre=0", 850, 1000)] // u is in the front row
    [InlineData(Extra50 + "; condition=1$9; condition_pre=$1", 900, 1000)] // the attack hit, and u is in the middle row
    [InlineData(Extra50 + "; target=1|8:1$7:0", 850, 950)] // for all enemies
    [InlineData("type=1; pre=28:0.3; target=1|9:1", 900, 1000, 530)] // heals u by 30 % of the damage
    public void An_extra_result_follows_a_hit_if_its_condition_is_met(string extra, float healthOfA, float healthOfB, float healthOfU = 500)
    {
        var field = new Field();
        field.Rows.Result("id=1; type=15; pre=1:1").Result("id=2; " + extra)
            .Skill("id=1; target=1|8:1$7:0||5:1|1; base_action=1; extra_action=2");
        field.Own("u", 0, health: 500);
        field.Foe("a", 0, job: 2);
        field.Foe("b", 4);
        field.Cast("u", 1);
        Assert.Equal((healthOfA, healthOfB, healthOfU), (field.Health("a"), field.Health("b"), field.Health("u")));
    }

    [Fact]
    public void Life_steal_without_any_damage_isnt_shown_as_a_hit_on_the_attacker()
    {
        var field = new Field();
        // The attacker is healed by 30 % of the damage, but the target is immune to it.
        field.Rows.Result("id=1; type=15; pre=1:1").Result("id=2; type=1; pre=28:0.3; target=1|9:1").Skill("id=1; base_action=1; extra_action=2")
            .Buff("id=1; function_type=10; function_pre1=9");
        field.Own("u", 0);
        field.Foe("a", 0);
        field.GiveBuff("a", 1);
        field.Cast("u", 1);
        Assert.Equal(["a"], field.Events.OfType<WasHit>().Select(hit => hit.Fighter.Name));
    }

    [Fact]
    public void The_condition_of_an_extra_result_can_be_another_one_or_a_death()
    {
        var field = new Field();
        // Result 2 needs a critical hit, which never happens. Result 3 needs that result 2 didn't happen, and does 10 damage to the enemies.
        // Result 4 needs the target's death, and does 200 damage to the enemies.
        field.Rows.Result("id=1; type=15; pre=1:1").Result("id=2; type=15; pre=1:1; condition=4")
            .Result("id=3; type=15; pre=1:0.1; condition=5; condition_pre=0:0; target=1|8:1$7:0$9:0")
            .Result("id=4; type=15; pre=1:2; condition=7; target=1|8:1$7:0")
            .Skill("id=1; base_action=1; extra_action=2:3:4");
        field.Own("u", 0);
        field.Foe("a", 0, health: 50);
        field.Foe("b", 4);
        field.Cast("u", 1);
        Assert.Equal((0, 790), (field.Health("a"), field.Health("b")));
        Assert.Single(field.Events.OfType<Died>());
    }

    [Fact]
    public void A_dead_fighter_can_be_revived_but_not_healed()
    {
        var field = new Field();
        // Skill 1 revives dead friends with 30 % health. Skill 2 heals all friends, and its target cell includes the dead.
        field.Rows.Result("id=1; type=4; pre=2:0.3").Result("id=2; type=1; pre=1:1")
            .Skill("id=1; target=1|8:0$7:1; base_action=1").Skill("id=2; target=1|8:0$9:0; base_action=2");
        field.Own("u", 0);
        field.Own("v", 4, health: 0);
        field.Foe("a", 0);
        field.Cast("u", 2);
        Assert.True(field["v"].isDead);
        field.Cast("u", 1);
        Assert.Equal((false, 300f), (field["v"].isDead, field.Health("v")));
        Assert.Single(field.Events.OfType<Revived>());
    }

    /// <summary>The target has a buff of each type, whose id is its type. Checks the ids that are left.</summary>
    [Theory]
    [InlineData("type=6; pre=1", "234")] // removes one good buff
    [InlineData("type=7; pre=0", "14")] // removes all bad ones, except those that need their own kind of dispel
    [InlineData("type=13; pre=0", "124")] // removes all control buffs
    [InlineData("type=8; pre=0", "13")] // removes all that need their own kind of dispel, and plain bad ones
    public void A_dispel_removes_buffs_of_its_types(string result, string idsLeft)
    {
        var field = new Field();
        field.Rows.Result("id=1; " + result).Skill("id=1; base_action=1");
        for (int type = 1; type <= 4; type++) field.Rows.Buff($"id={type}; type={type}");
        field.Own("u", 0);
        field.Foe("a", 0);
        for (int type = 1; type <= 4; type++) field.GiveBuff("a", type);
        field.Cast("u", 1);
        Assert.Equal(idsLeft, string.Concat(field["a"].buffControl.buffs.Where(node => !node.isInvalid).Select(node => node.buffInfo.Id)));
    }

    [Fact]
    public void A_dispel_stops_at_a_buff_that_cant_be_removed()
    {
        var field = new Field();
        field.Rows.Result("id=1; type=6; pre=0").Skill("id=1; base_action=1").Buff("id=1").Buff("id=2; istobeclear=0");
        field.Own("u", 0);
        field.Foe("a", 0);
        // The dispel removes the oldest buff first, and the second one, with id 2, stops it.
        foreach (int id in (int[])[1, 2, 1]) field.GiveBuff("a", id);
        field.Cast("u", 1);
        Assert.Equal([true, false, false], field["a"].buffControl.buffs.Select(node => node.isInvalid));
    }

    [Fact]
    public void A_skill_can_let_its_user_use_another_skill_next()
    {
        // Skill 100 uses the skill at index 1, which is 200.
        var rows = new Rows().Result("id=1; type=15$9; pre=1:1$1").Result("id=2; type=15; pre=1:0.1")
            .Skill("id=100; type=2; base_action=1").Skill("id=200; cd=3; mode=1; action2=||Attack|; base_action=2");
        var fight = rows.Fight([Rows.Fighter("u", skills: [100, 200])], [Rows.Fighter("a", speed: 50)], maxRound: 1);
        var used = new List<int>();
        fight.Happened += battleEvent => { if (battleEvent is SkillBegan use) used.Add(use.Skill.id); };
        fight.Start();
        fight.RunToEnd();
        Assert.Equal([100, 200], used);
        // Its cooldown has begun, as after a normal use.
        Assert.Equal(3, fight.rolesProp[0].skill[1].Cd);
    }
}
