namespace Toybox.Battle.Tests;

public class TestBenchTests
{
    [Fact]
    public void A_skill_leaves_one_point_of_health_but_a_buff_kills_and_the_fight_goes_on()
    {
        var rows = new Rows();
        rows.Result("id=1; type=15; pre=1:100").Skill("id=1; base_action=1").Buff("id=1; function_type=13; function_pre1=28:1");
        var fight = new Fight(new()
        {
            Tables = rows.Tables, OwnSide = new([Rows.Fighter("u"), Rows.Fighter("v")], 0), Waves = [new([Rows.Fighter("a")], 0)], IsTest = true,
        });
        var (u, v, a) = (fight.rolesProp[0], fight.rolesProp[1], fight.rolesProp[2]);

        Strike(u);
        Assert.Equal(1, a.prop[PropType.Hp]);

        // Reflects all damage.
        a.buffControl.AddBuff(fight.Tables.Buff(1)!, null, null, 1);
        Strike(u);
        Strike(v);
        Assert.True(fight.teams[0].CheckTeamDead());
        Assert.False(fight.isGameFinish);

        void Strike(BattleProperties user)
        {
            fight.Cast(user, fight.Tables.Skill(1)!);
            fight.RunToEnd();
        }
    }
}
