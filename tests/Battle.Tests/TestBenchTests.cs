/*
 * A fight with IsTest set loses health in two ways in turn: by a skill's direct damage, then by
 * damage that a buff reflects.
 */
namespace Toybox.Battle.Tests;

/// <summary>The rules of the test bench for skills, where fighters cast skills on each other without turns.</summary>
public class TestBenchTests
{
    [Fact]
    public void A_skill_leaves_one_point_of_health_but_a_buff_kills_and_the_fight_goes_on()
    {
        // At the default attack of 100, the factor 100 makes 10,000 damage against 1,000 health,
        // so only the limit keeps the enemy alive.
        const string deadlyHit = "type=15; pre=1:100", reflectsAllDamage = "function_type=13; function_pre1=28:1";
        var rows = new Rows().Result($"id=1; {deadlyHit}").Skill("id=1; base_action=1").Buff($"id=1; {reflectsAllDamage}");
        var fight = new Fight(new()
        {
            Tables = rows.Tables, IsTest = true,
            OwnSide = new([Rows.Fighter("first"), Rows.Fighter("second")], formation: 0), Waves = [new([Rows.Fighter("enemy")], formation: 0)],
        });
        var (first, second, enemy) = (fight.rolesProp[0], fight.rolesProp[1], fight.rolesProp[2]);

        CastSkill(first);
        Assert.Equal(1, enemy.prop[PropType.Hp]);

        // Added after the first cast, which would otherwise already kill its own user.
        enemy.buffControl.AddBuff(fight.Tables.Buff(1)!);
        CastSkill(first);
        CastSkill(second);
        Assert.True(fight.teams[0].CheckTeamDead());
        // In a normal fight, a dead own side means defeat.
        Assert.False(fight.isGameFinish);

        void CastSkill(BattleProperties user)
        {
            fight.Cast(user, fight.Tables.Skill(1)!);
            // Plays the cast out before health is checked, and can be repeated because the fight
            // stays unfinished.
            fight.RunToEnd();
        }
    }
}
