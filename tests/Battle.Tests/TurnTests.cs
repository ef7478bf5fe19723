namespace Toybox.Battle.Tests;

/// <summary>Turns, rounds, waves and the end of a fight.</summary>
public class TurnTests
{
    /// <summary>Skill 100 is a melee attack that always does 100 damage.</summary>
    private static Rows Attack => new Rows()
        .Result("id=1; type=15; pre=1:1")
        .Skill("id=100; mode=1; formation=2; action2=|Jump:800|Attack|; base_action=1");

    [Fact]
    public void The_faster_fighter_acts_first_and_the_text_describes_every_turn()
    {
        // 慢 means slow, 快 fast. The own fighters have the numbers 0 to 4, the enemies 5 to 9.
        var fight = Attack.Fight([Rows.Fighter("慢", speed: 90, skills: 100)], [Rows.Fighter("快", speed: 110, health: 150, skills: 100)]);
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
        // The second hit counts only for the health that was left.
        Assert.Equal(100 + 50, fight.Result!.Fighters[0].Totals.Damage);
    }

    private static FightResult Play(Fight fight)
    {
        fight.Start();
        return fight.RunToEnd()!;
    }

    [Theory]
    [InlineData(1000, 3, false, 5)] // the fight ends after the first turn of the last round
    [InlineData(300, 3, true, 5)] // the enemy dies in that turn
    [InlineData(100, 3, true, 1)]
    public void A_fight_is_lost_in_the_last_round_unless_it_is_won_before(int health, int maxRound, bool isWin, int turns)
    {
        var result = Play(Attack.Fight([Rows.Fighter("u", speed: 200, skills: 100)], [Rows.Fighter("a", health: health, skills: 100)], maxRound));
        Assert.Equal((isWin, turns), (result.IsWin, result.Turns));
    }

    [Fact]
    public void If_both_sides_die_together_the_player_loses()
    {
        const string reflectsAllDamage = "function_type=13; function_pre1=28:1";
        var rows = Attack.Buff($"id=1; {reflectsAllDamage}");
        var foe = Rows.Fighter("a", speed: 50, health: 100);
        foe.Buffs = [1];
        Assert.False(Play(rows.Fight([Rows.Fighter("u", speed: 100, health: 100, skills: 100)], [foe])).IsWin);
    }

    [Fact]
    public void A_side_without_fighters_is_defeated()
    {
        Assert.True(Play(Attack.Fight([Rows.Fighter(skills: 100)], [[null]])).IsWin);
        Assert.False(Play(Attack.Fight([null], [[Rows.Fighter(skills: 100)]])).IsWin);
        // The first wave is empty, and the second one is not.
        Assert.True(Play(Attack.Fight([Rows.Fighter("u", skills: 100)], [[null], [Rows.Fighter("a", health: 50)]])).IsWin);
    }

    [Fact]
    public void The_next_wave_begins_in_the_same_round()
    {
        var fight = Attack.Fight([Rows.Fighter("u", speed: 200, skills: 100)],
            [[Rows.Fighter("a", health: 100)], [Rows.Fighter("b", health: 100)], [Rows.Fighter("c", health: 200)]]);
        var events = new List<string>();
        fight.Happened += battleEvent =>
        {
            if (battleEvent is WaveWon { Wave: 1 }) fight.PauseAfterWave();
            if (battleEvent is WaveWon or WaveAnnounced or WaveBegan or FightEnded) events.Add(battleEvent.GetType().Name);
        };
        fight.Start();
        fight.Advance(60_000);
        Assert.Equal(["WaveWon"], events);
        Assert.Null(fight.DueIn);
        fight.Resume();
        fight.Advance(60_000);
        // Only the last wave is announced with a banner.
        Assert.Equal(["WaveWon", "WaveBegan", "WaveWon", "WaveAnnounced", "WaveBegan", "FightEnded"], events);
        var result = fight.Result!;
        Assert.True(result.IsWin);
        Assert.Equal((4, 2), (result.Turns, result.Rounds));
        Assert.Equal(100 + 100 + 200, result.DamageDone);
        Assert.Equal([1, 2, 3], result.Fighters.Where(f => f.Side == TeamSide.OtherSide).Select(f => f.Wave));
    }

    [Fact]
    public void An_enemy_who_is_revived_after_his_wave_was_defeated_doesnt_block_the_fight()
    {
        // Skill 200 revives its owner at his death. Skill 300 also revives its target if it has died.
        var rows = Attack.Result("id=2; type=4; pre=2:1").Skill("id=200; type=4; pv_condition=1; target=1|9:1; base_action=2")
            .Skill("id=300; mode=1; action2=||Attack|; target=1|8:1$7:0; base_action=1; extra_action=3").Result("id=3; type=4; pre=2:1; condition=7");
        var result = Play(rows.Fight([Rows.Fighter("u", speed: 200, skills: 300)],
            [[Rows.Fighter("a", health: 100, skills: [100, 200])], [Rows.Fighter("b", health: 900, skills: 100)]]));
        Assert.NotNull(result);
    }

    [Fact]
    public void A_fighter_follows_his_skill_order_and_then_uses_the_highest_type_that_is_ready()
    {
        // Skill 100 has type 1 and no cooldown.
        var rows = Attack.Skill("id=200; type=2; cd=2; base_action=1").Skill("id=300; type=3; cd=3; base_action=1");
        var hero = Rows.Fighter("u", speed: 200, skills: [100, 200, 300]);
        // Index 0 in the first round. There is no skill 9, so the choice is free in the second round.
        hero.SkillOrder = [0, 9];
        var fight = rows.Fight([hero], [Rows.Fighter("a", health: 9000)], maxRound: 8);
        var used = new List<int>();
        fight.Happened += battleEvent => { if (battleEvent is SkillBegan use) used.Add(use.Skill.id); };
        Play(fight);
        Assert.Equal([100, 300, 200, 100, 300, 200, 100, 300], used);
    }

    /// <summary>Each of these skills would block a fight if it were used exactly as written.</summary>
    [Theory]
    [InlineData("mode=1; action2=||Dance|; base_action=1")] // no fighter has this animation
    [InlineData("mode=1; action2=||Show|; base_action=1")] // an animation without a strike
    [InlineData("mode=1; action2=||Attack|; atktimes=3; atkdelay=0; base_action=1")] // three hits, but one delay
    [InlineData("mode=2; action2=||Shoot|; base_action=1")] // a shot without an arrow
    [InlineData("mode=2; action2=||Shoot|; eff_skill=2:Bullet; target=1|8:1$7:1; base_action=1", false)] // no targets, because all are alive
    [InlineData("mode=2; action2=||Shoot3|; atktimes=2; eff_skill=2:Bullet; base_action=1", false)] // an animation with three shots for two hits
    [InlineData("mode=4; action2=||Cast|; target=1|8:1$7:1; base_action=1", false)] // no targets
    [InlineData("mode=1; formation=2; action2=||Attack|; target=1|8:1$7:1; base_action=1", false)] // no target to run to
    [InlineData("mode=3; action2=||Cast|; Times=2; base_action=1", false)] // performed twice
    [InlineData("mode=1; action2=||Attack|; base_action=77")] // a result that doesn't exist
    [InlineData("mode=1; action2=||Attack|; start_action=77; base_action=1; extra_action=77")] // the same
    [InlineData("mode=1; action2=||Attack|; base_action=2")] // a result with too few parameters
    [InlineData("mode=1; action2=||Attack|; target=1|x; base_action=1")] // a target that isn't a number
    [InlineData("mode=1; action2=||Attack|; base_action=3")] // a buff and a next skill that don't exist
    public void No_skill_can_block_a_fight(string cells, bool isReported = true)
    {
        var rows = Attack.Result("id=2; type=2; pre=1").Result("id=3; type=5$9; pre=77$5").Skill("id=200; type=2; " + cells);
        var fight = rows.Fight([Rows.Fighter("u", speed: 200, skills: [100, 200])], [Rows.Fighter("a", health: 9000, skills: 100)], maxRound: 4);
        // Three rounds with two turns each, and the first turn of the last round.
        Assert.Equal(7, Play(fight).Turns);
        Assert.Equal(isReported, fight.Problems.Count > 0);
    }

    [Fact]
    public void An_error_in_a_listener_doesnt_change_the_fight()
    {
        Fight Duel() => Attack.Fight([Rows.Fighter("u", speed: 200, skills: 100)], [Rows.Fighter("a", health: 300, skills: 100)]);
        var withListener = Duel();
        withListener.Happened += _ => throw new InvalidOperationException("An error in the listener.");
        Assert.Equal(FightText.Of(Duel()), FightText.Of(withListener));
    }

    [Fact]
    public void No_time_passes_before_the_fight_is_started()
    {
        var fight = Attack.Fight([Rows.Fighter("u", speed: 200, skills: 100)], [Rows.Fighter("a", health: 900, skills: 100)]);
        fight.Advance(60_000);
        fight.Start();
        fight.Advance(1);
        // Now is the time of the latest step, and the first one runs at 0.
        Assert.Equal((null, 0), (fight.Result, fight.Now));
    }

    [Fact]
    public void The_events_and_their_times_dont_depend_on_the_frame_rate()
    {
        string script = RecordedFight.Read(Path.Combine(AppContext.BaseDirectory, "Recorded", "brawl.txt")).Script;

        string EventsOf(Action<Fight> play)
        {
            var fight = FightScript.Parse(script).CreateFight();
            var events = new List<string>();
            fight.Happened += battleEvent => events.Add($"{battleEvent.At} {battleEvent.GetType().Name}");
            fight.Start();
            play(fight);
            Assert.NotNull(fight.Result);
            return string.Join("\n", events);
        }

        string atOnce = EventsOf(fight => fight.RunToEnd());
        Assert.Equal(atOnce, EventsOf(fight => { while (fight.Result is null) fight.Advance(16.7); }));
        Assert.Equal(atOnce, EventsOf(fight => { while (fight.Result is null) fight.Advance(fight.DueIn!.Value); }));
        Assert.Equal(atOnce, EventsOf(fight =>
        {
            fight.Advance(5000);
            fight.RunToEnd();
        }));
    }
}
