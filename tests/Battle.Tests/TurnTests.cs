namespace Toybox.Battle.Tests;

public class TurnTests
{
    private static Rows Blows => new Rows()
        .Result("id=1; type=15; pre=1:1")
        .Skill("id=100; mode=1; formation=2; action2=|Jump:800|Attack|; base_action=1");

    [Fact]
    public void The_faster_acts_first_and_the_fight_is_told()
    {
        var fight = Blows.Fight([Rows.Fighter("慢", 90, skills: 100)], [Rows.Fighter("快", 110, health: 150, skills: 100)]);
        Assert.Equal("""
            own 0  慢  level 1  row 1  attack 100  health 1000  defence 0  speed 90  skills 100
            foe 5  快  level 1  row 1  attack 100  health 150  defence 0  speed 110  skills 100
            round 1 of 15: foe 5, own 0
            turn 1  foe 5 -> own 0  skill 100  100 damage  own 0 has 900 of 1000
            turn 2  own 0 -> foe 5  skill 100  100 damage  foe 5 has 50 of 150
            round 2 of 15: foe 5, own 0
            turn 3  foe 5 -> own 0  skill 100  100 damage  own 0 has 800 of 1000
            turn 4  own 0 -> foe 5  skill 100  100 damage  foe 5 has 0 of 150
            turn 4  foe 5 dies
            own side wins after 4 turns

            """, FightText.Of(fight));
        Assert.Equal(100 + 50, fight.Result!.Fighters[0].Totals.Damage);
    }

    private static FightResult Play(Fight fight)
    {
        fight.Start();
        return fight.RunToEnd()!;
    }

    [Theory]
    [InlineData(1000, 3, false, 5)] // the fight ends after the first turn of the last round
    [InlineData(300, 3, true, 5)] // won in that very turn
    [InlineData(100, 3, true, 1)]
    public void The_round_limit_counts_unless_a_side_has_fallen(int health, int maxRound, bool isWin, int turns)
    {
        var result = Play(Blows.Fight([Rows.Fighter("u", 200, skills: 100)], [Rows.Fighter("a", health: health, skills: 100)], maxRound));
        Assert.Equal((isWin, turns), (result.IsWin, result.Turns));
    }

    [Fact]
    public void Who_falls_together_with_the_enemy_has_lost()
    {
        var rows = Blows.Buff("id=1; function_type=13; function_pre1=28:1");
        var foe = Rows.Fighter("a", 50, 100);
        foe.Buffs = [1];
        Assert.False(Play(rows.Fight([Rows.Fighter("u", 100, 100, skills: 100)], [foe])).IsWin);
    }

    [Fact]
    public void A_side_without_anybody_has_fallen()
    {
        Assert.True(Play(Blows.Fight([Rows.Fighter(skills: 100)], [[null]])).IsWin);
        Assert.False(Play(Blows.Fight([null], [[Rows.Fighter(skills: 100)]])).IsWin);
        Assert.True(Play(Blows.Fight([Rows.Fighter("u", skills: 100)], [[null], [Rows.Fighter("a", health: 50)]])).IsWin);
    }

    [Fact]
    public void Waves_follow_in_the_same_round()
    {
        var fight = Blows.Fight([Rows.Fighter("u", 200, skills: 100)],
            [[Rows.Fighter("a", health: 100)], [Rows.Fighter("b", health: 100)], [Rows.Fighter("c", health: 200)]]);
        var told = new List<string>();
        fight.Happened += what =>
        {
            if (what is WaveWon { Wave: 1 }) fight.PauseAfterWave();
            if (what is WaveWon or WaveAnnounced or WaveBegan or FightEnded) told.Add(what.GetType().Name);
        };
        fight.Start();
        fight.Advance(60_000);
        Assert.Equal(["WaveWon"], told);
        Assert.Null(fight.DueIn);
        fight.Resume();
        fight.Advance(60_000);
        Assert.Equal(["WaveWon", "WaveBegan", "WaveWon", "WaveAnnounced", "WaveBegan", "FightEnded"], told);
        var result = fight.Result!;
        Assert.Equal((true, 4, 2, 400f), (result.IsWin, result.Turns, result.Rounds, result.DamageDone));
        Assert.Equal([1, 2, 3], result.Fighters.Where(f => f.Side == TeamSide.OtherSide).Select(f => f.Wave));
    }

    [Fact]
    public void A_foe_revived_after_its_wave_has_fallen_is_gone()
    {
        var rows = Blows.Result("id=2; type=4; pre=2:1").Skill("id=200; type=4; pv_condition=1; target=1|9:1; base_action=2")
            .Skill("id=300; mode=1; action2=||Attack|; target=1|8:1$7:0; base_action=1; extra_action=3").Result("id=3; type=4; pre=2:1; condition=7");
        var result = Play(rows.Fight([Rows.Fighter("u", 200, skills: 300)],
            [[Rows.Fighter("a", health: 100, skills: [100, 200])], [Rows.Fighter("b", health: 900, skills: 100)]]));
        Assert.NotNull(result);
    }

    [Fact]
    public void Skills_are_chosen_by_order_then_by_rank_and_cooldown()
    {
        var rows = Blows.Skill("id=200; type=2; cd=2; base_action=1").Skill("id=300; type=3; cd=3; base_action=1");
        var hero = Rows.Fighter("u", 200, skills: [100, 200, 300]);
        hero.SkillOrder = [0, 9];
        var fight = rows.Fight([hero], [Rows.Fighter("a", health: 9000)], maxRound: 8);
        var used = new List<int>();
        fight.Happened += what => { if (what is SkillBegan use) used.Add(use.Skill.id); };
        Play(fight);
        Assert.Equal([100, 300, 200, 100, 300, 200, 100, 300], used);
    }

    /// <summary>Each of these rows would block a fight if it were played exactly as written.</summary>
    [Theory]
    [InlineData("mode=1; action2=||Dance|; base_action=1")]
    [InlineData("mode=1; action2=||Show|; base_action=1")]
    [InlineData("mode=1; action2=||Attack|; atktimes=3; atkdelay=0; base_action=1")]
    [InlineData("mode=2; action2=||Shoot|; base_action=1")]
    [InlineData("mode=2; action2=||Shoot|; eff_skill=2:Bullet; target=1|8:1$7:1; base_action=1", false)]
    [InlineData("mode=2; action2=||Shoot3|; atktimes=2; eff_skill=2:Bullet; base_action=1", false)]
    [InlineData("mode=4; action2=||Cast|; target=1|8:1$7:1; base_action=1", false)]
    [InlineData("mode=1; formation=2; action2=||Attack|; target=1|8:1$7:1; base_action=1", false)]
    [InlineData("mode=3; action2=||Cast|; Times=2; base_action=1", false)]
    [InlineData("mode=1; action2=||Attack|; base_action=77")]
    [InlineData("mode=1; action2=||Attack|; start_action=77; base_action=1; extra_action=77")]
    [InlineData("mode=1; action2=||Attack|; base_action=2")]
    [InlineData("mode=1; action2=||Attack|; target=1|x; base_action=1")]
    [InlineData("mode=1; action2=||Attack|; base_action=3")]
    public void No_row_holds_up_a_fight(string cells, bool complains = true)
    {
        var rows = Blows.Result("id=2; type=2; pre=1").Result("id=3; type=5$9; pre=77$5").Skill("id=200; type=2; " + cells);
        var fight = rows.Fight([Rows.Fighter("u", 200, skills: [100, 200])], [Rows.Fighter("a", health: 9000, skills: 100)], maxRound: 4);
        Assert.Equal(7, Play(fight).Turns);
        Assert.Equal(complains, fight.Problems.Count > 0);
    }

    [Fact]
    public void Who_watches_badly_changes_nothing()
    {
        Fight Duel() => Blows.Fight([Rows.Fighter("u", 200, skills: 100)], [Rows.Fighter("a", health: 300, skills: 100)]);
        var watched = Duel();
        watched.Happened += _ => throw new InvalidOperationException("It has no picture of this.");
        Assert.Equal(FightText.Of(Duel()), FightText.Of(watched));
    }

    [Fact]
    public void No_time_passes_before_it_starts()
    {
        var fight = Blows.Fight([Rows.Fighter("u", 200, skills: 100)], [Rows.Fighter("a", health: 900, skills: 100)]);
        fight.Advance(60_000);
        fight.Start();
        fight.Advance(1);
        Assert.Equal((null, 0), (fight.Result, fight.Now));
    }

    [Fact]
    public void Nothing_depends_on_the_steps_in_which_time_passes()
    {
        string script = RecordedFight.Read(Path.Combine(AppContext.BaseDirectory, "Recorded", "brawl.txt")).Script;

        string Told(Action<Fight> play)
        {
            var fight = FightScript.Parse(script).CreateFight();
            var told = new List<string>();
            fight.Happened += what => told.Add($"{what.At} {what.GetType().Name}");
            fight.Start();
            play(fight);
            Assert.NotNull(fight.Result);
            return string.Join("\n", told);
        }

        string atOnce = Told(fight => fight.RunToEnd());
        Assert.Equal(atOnce, Told(fight => { while (fight.Result is null) fight.Advance(16.7); }));
        Assert.Equal(atOnce, Told(fight => { while (fight.Result is null) fight.Advance(fight.DueIn!.Value); }));
        Assert.Equal(atOnce, Told(fight =>
        {
            fight.Advance(5000);
            fight.RunToEnd();
        }));
    }
}
