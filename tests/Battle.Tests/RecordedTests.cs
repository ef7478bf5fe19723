namespace Toybox.Battle.Tests;

public class RecordedTests
{
    /// <summary>Five against five with a bit of everything.</summary>
    internal static Fight Brawl(ulong seed)
    {
        var rows = new Rows()
            .Result("id=1; type=2; pre=1:1.1").Result("id=2; type=2; pre=1:0.5").Result("id=3; type=5; pre=1; condition=1; probability=0.4")
            .Result("id=4; type=3$5; pre=1:0.9$2; probability=0.35").Result("id=5; type=1; pre=1:1.5").Result("id=6; type=5; pre=3")
            .Skill("id=100; mode=1; formation=2; action2=|Jump:800|Attack|JumpB:400; base_action=1")
            .Skill("id=200; type=2; cd=3; mode=2; action2=||Shoot3|; atktimes=3; eff_skill=2:Bullet_Arrow; target=1|8:1$7:0||5:3|1; base_action=2; extra_action=3")
            .Skill("id=300; type=3; cd=4; mode=4; action2=||Ultimate|; atktimes=2; atkdelay=0|300; target=1|8:1$7:0; base_action=4")
            .Skill("id=400; type=2; cd=2; mode=3; action2=||Cast|; target=1|8:0$7:0|4:102:0||2; base_action=5")
            .Skill("id=500; type=4; mode=1; formation=2; action2=|Jump:800|Attack|JumpB:400; pv_condition=6; pv_limt=1:1; target=3|1:0$7:0; base_action=1")
            .Skill("id=600; type=4; pv_condition=11; target=1|8:0; base_action=6")
            .Buff("id=1; type=2; num=3; function_type=26; function_pre1=1:2:0.03; end_condition=1; end_condition_pre=2")
            .Buff("id=2; type=3; num=1; function_type=4; function_pre1=; end_condition=1; end_condition_pre=2")
            .Buff("id=3; function_type=9; function_pre1=2:0.1; end_condition=1; end_condition_pre=3");

        FighterBuild?[] Side(int speed)
        {
            int[][] skills = [[100, 500], [100, 200], [100, 300], [100, 400], [100, 200, 600]];
            var seats = new FighterBuild?[9];
            for (int i = 0; i < skills.Length; i++)
            {
                var build = seats[FieldPlan.Formations[0][i] - 1] = Rows.Fighter($"h{i}", speed + i * 7, skills: skills[i]);
                (build.Stats[PropType.Hit], build.Stats[PropType.Crt], build.Stats[PropType.Def], build.Camp) = (0.9f, 0.2f, 100, i % 4 + 1);
            }
            return seats;
        }

        return rows.Fight(Side(100), Side(95), seed: seed);
    }

    [Fact]
    public void The_same_seed_gives_the_same_fight()
    {
        string text = FightText.Of(Brawl(7));
        Assert.Equal(text, FightText.Of(Brawl(7)));
        Assert.NotEqual(text, FightText.Of(Brawl(8)));
        Assert.DoesNotContain("!", text);
    }
}
