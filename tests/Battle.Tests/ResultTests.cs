namespace Toybox.Battle.Tests;

public class ResultTests
{
    private static float Blow(string result, Action<FighterBuild>? attacker = null, Action<FighterBuild>? target = null)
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

    private static Action<FighterBuild> With(PropType stat, float value) => build => build.Stats[stat] = value;

    public static TheoryData<float, string, PropType, float, PropType, float> Blows => new()
    {
        // A tenth of the damage is blocked even without defence; at level 1, a defence of 600 blocks half.
        { 108, "type=2; pre=1:1.2", 0, 0, 0, 0 },
        { 60, "type=2; pre=1:1.2", 0, 0, PropType.Def, 600 },
        { 108, "type=2; pre=1:1.2", PropType.Ignore_def_pre, 1, PropType.Def, 600 },
        { 108, "type=2; pre=1:1.2", PropType.Ignore_def, 600, PropType.Def, 600 },
        // The bonus is limited to 0.45 and the reduction to 0.55.
        { 156.6f, "type=2; pre=1:1.2", PropType.Hurt_add, 0.6f, 0, 0 },
        { 48.6f, "type=2; pre=1:1.2", 0, 0, PropType.Hurt_reduce, 0.8f },
        { 129.6f, "type=2; pre=1:1.2", PropType.Atk_add, 0.2f, 0, 0 },
        { 108, "type=3; pre=1:1.2", PropType.Atk_add, 0.2f, 0, 0 },
        { 86.4f, "type=3; pre=1:1.2", 0, 0, PropType.Matk_reduce, 0.2f },
        { 54, "type=2; pre=1:1.2", 0, 0, PropType.FinalHurt_reduce, 0.5f },
        { 117, "type=2; pre=1:1.2", PropType.Hurt_correct, 0.1f, 0, 0 },
        { 0, "type=2; pre=1:1.2", 0, 0, PropType.Avd, 3 },
        { 153, "type=2; pre=1:1.2:50", 0, 0, 0, 0 },
        { 90, "type=2; pre=1:1.2:50:2:0.1", 0, 0, 0, 0 },
        { 120, "type=15; pre=1:1.2", 0, 0, PropType.Def, 600 },
        { 72, "type=11; pre=1:3:0.8", 0, 0, 0, 0 },
        { 45, "type=12; pre=1:0.5:0.8", 0, 0, 0, 0 },
        { 216, "type=2; pre=1:1.2", PropType.Crt, 1.1f, 0, 0 },
        { 108, "type=2; pre=1:1.2", PropType.Crt, 1.1f, PropType.Crt_Def, 1.1f },
        { 216, "type=2; pre=1:1.2; first_type=16; first_pre=12:1.1", 0, 0, 0, 0 },
    };

    [Theory]
    [MemberData(nameof(Blows))]
    public void A_blow_follows_the_formula(float damage, string result, PropType ownStat, float own, PropType foeStat, float foe) =>
        Assert.Equal(damage, Blow(result, With(ownStat, own), With(foeStat, foe)));

    [Fact]
    public void A_critical_factor_counts_up_to_two_and_a_half() => Assert.Equal(270, Blow("type=2; pre=1:1.2", build =>
        (build.Stats[PropType.Crt], build.Stats[PropType.Crthurt_add]) = (2, 3)));

    [Theory]
    [InlineData(1, 2, 135)]
    [InlineData(3, 1, 135)]
    [InlineData(2, 1, 108)]
    [InlineData(4, 1, 108)]
    public void Camps_beat_each_other_in_a_ring(int own, int foe, float damage) =>
        Assert.Equal(damage, Blow("type=2; pre=1:1.2", build => build.Camp = own, build => build.Camp = foe));

    /// <summary>u attacks a for 100 damage. The effect of an extra result shows in the health of all fighters.</summary>
    [Theory]
    [InlineData("type=15; pre=1:0.5", 850, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=1", 850, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=1; probability=0", 900, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=4", 900, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=3; condition_pre=102:0:0.95", 850, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=3; condition_pre=102:1:0.95", 900, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=2; condition_pre=4:2:1:0", 850, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=2; condition_pre=4:1:1:0", 900, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=2; condition_pre=101:2:1:0:2", 850, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=2; condition_pre=101:3:1:0:2", 900, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=6; condition_pre=1:1", 850, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=6; condition_pre=2:1", 900, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=7", 900, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=8; condition_pre=9:0", 850, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=8; condition_pre=9:1", 900, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=9; condition_pre=0", 850, 1000)]
    [InlineData("type=15; pre=1:0.5; condition=1$9; condition_pre=$1", 900, 1000)]
    [InlineData("type=15; pre=1:0.5; target=1|8:1$7:0", 850, 950)]
    [InlineData("type=1; pre=28:0.3; target=1|9:1", 900, 1000, 530)]
    public void An_extra_result_follows_a_blow(string extra, float struck, float other, float own = 500)
    {
        var field = new Field();
        field.Rows.Result("id=1; type=15; pre=1:1").Result("id=2; " + extra)
            .Skill("id=1; target=1|8:1$7:0||5:1|1; base_action=1; extra_action=2");
        field.Own("u", 0, health: 500);
        field.Foe("a", 0, job: 2);
        field.Foe("b", 4);
        field.Cast("u", 1);
        Assert.Equal((struck, other, own), (field.Health("a"), field.Health("b"), field.Health("u")));
    }

    [Fact]
    public void Life_steal_from_a_blow_that_did_nothing_is_no_blow_on_the_thief()
    {
        var field = new Field();
        field.Rows.Result("id=1; type=15; pre=1:1").Result("id=2; type=1; pre=28:0.3; target=1|9:1").Skill("id=1; base_action=1; extra_action=2")
            .Buff("id=1; function_type=10; function_pre1=9");
        field.Own("u", 0);
        field.Foe("a", 0);
        field.GiveBuff("a", 1);
        field.Cast("u", 1);
        Assert.Equal(["a"], field.Events.OfType<WasHit>().Select(struck => struck.Fighter.Name));
    }

    [Fact]
    public void An_extra_result_can_wait_for_another_and_for_a_death()
    {
        var field = new Field();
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
    public void The_fallen_are_revived_and_the_dead_take_nothing()
    {
        var field = new Field();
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

    [Theory]
    [InlineData("type=6; pre=1", "234")]
    [InlineData("type=7; pre=0", "14")]
    [InlineData("type=13; pre=0", "124")]
    [InlineData("type=8; pre=0", "13")]
    public void Buffs_are_taken_off_by_their_kind(string result, string left)
    {
        var field = new Field();
        field.Rows.Result("id=1; " + result).Skill("id=1; base_action=1");
        for (int kind = 1; kind <= 4; kind++) field.Rows.Buff($"id={kind}; type={kind}");
        field.Own("u", 0);
        field.Foe("a", 0);
        for (int kind = 1; kind <= 4; kind++) field.GiveBuff("a", kind);
        field.Cast("u", 1);
        Assert.Equal(left, string.Concat(field["a"].buffControl.buffs.Where(node => !node.isInvalid).Select(node => node.buffInfo.Id)));
    }

    [Fact]
    public void What_cant_be_taken_off_shields_what_stands_behind_it()
    {
        var field = new Field();
        field.Rows.Result("id=1; type=6; pre=0").Skill("id=1; base_action=1").Buff("id=1").Buff("id=2; istobeclear=0");
        field.Own("u", 0);
        field.Foe("a", 0);
        foreach (int id in (int[])[1, 2, 1]) field.GiveBuff("a", id);
        field.Cast("u", 1);
        Assert.Equal([true, false, false], field["a"].buffControl.buffs.Select(node => node.isInvalid));
    }

    [Fact]
    public void A_skill_can_call_for_the_next_one()
    {
        var rows = new Rows().Result("id=1; type=15$9; pre=1:1$1").Result("id=2; type=15; pre=1:0.1")
            .Skill("id=100; type=2; base_action=1").Skill("id=200; cd=3; mode=1; action2=||Attack|; base_action=2");
        var fight = rows.Fight([Rows.Fighter("u", skills: [100, 200])], [Rows.Fighter("a", 50)], maxRound: 1);
        var used = new List<int>();
        fight.Happened += what => { if (what is SkillBegan use) used.Add(use.Skill.id); };
        fight.Start();
        fight.RunToEnd();
        Assert.Equal([100, 200], used);
        Assert.Equal(3, fight.rolesProp[0].skill[1].Cd);
    }
}
