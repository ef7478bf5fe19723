using Toybox.Content;

namespace Toybox.Battle.Tests;

/// <summary>Fighters and line-ups are created from table rows.</summary>
public class StageTests
{
    /// <summary>
    /// Two heroes (7 and 8), their skill, and the stage 12 with two waves. In each wave, line-up 5 has a hero 8 at the first and the third
    /// position. A wave is written as line-up|skill group|levels|difficulty: the first has level 1, the second one levels 2 and 3. All other
    /// tables are those of the game.
    /// </summary>
    private static readonly Dictionary<string, string> Rows = new()
    {
        ["RoleProperties"] = """
            [{"id":7,"name":"虎","type":1,"camp":2,"quality":3,"skill":"100","skill_order":"0:1","star":3,"hp":1000,"hp_add":10,"hp_advance":1,
              "atk":1000,"atk_advance":1,"def_advance":1,"speed":120,"speed_advance":1,"hit":95,"crt":10,"crthurt_add":150},
             {"id":8,"name":"鼠","type":4,"camp":1,"quality":3,"skill":"100","skill_order":"","star":3,"hp":1,"hit":95}]
            """,
        ["RoleSkillInfo"] = """
            [{"id":100,"type":"1","lv":"1","cd":"","mode":"1","formation":"2","action2":"|Jump:800|Attack|","target":"1|8:1$7:0||5:1|1",
              "atktimes":"1","atkdelay":"0","base_action":"1","start_action":"","extra_action":"","baseProp":"16:20","combatValueBase":1}]
            """,
        ["SkillResultInfo"] = """[{"id":"1","type":"2","pre":"1:1"}]""",
        ["enemy"] = """[{"id":5,"formation":3,"heroid":"8:0:8:0:0"}]""",
        ["map"] = """[{"id":12,"chapter":1,"enemy_info":"5|0|1|2$5|0|2:3|2"}]""",
    };

    private static CfgMgr Cfg
    {
        get
        {
            var sources = new TableSources();
            return new(TableSet.Load(key => Rows.GetValueOrDefault(key) ?? sources.Json(key)));
        }
    }

    [Fact]
    public void A_hero_becomes_a_fighter_with_his_stats_and_skills()
    {
        var build = FighterBuild.Of(new RoleInfo(new HttpRoleInfo { heroId = 7, level = 5, star = 3 }, player: null, Cfg));
        Assert.Equal(("虎", 1, 2, 5, 3), (build.Name, build.Job, build.Camp, build.Level, build.Star));
        Assert.True(build.Stats[PropType.MaxHp] > 1000);
        // The tables count in percent. The last of these stats comes from the skill ("baseProp").
        Assert.Equal((0.95f, 0.1f, 1.5f, 0.2f),
            (build.Stats[PropType.Hit], build.Stats[PropType.Crt], build.Stats[PropType.Crthurt_add], build.Stats[PropType.Atk_add]));
        Assert.Equal([100], build.Skills);
        Assert.Equal([0, 1], build.SkillOrder);
        Assert.Null(build.Hp);
    }

    [Fact]
    public void A_line_up_cell_becomes_waves_of_enemies_with_their_remaining_health()
    {
        var cfg = Cfg;
        var waves = EnemyWaves.Of(cfg, cfg.mapCfg[12].enemy_info, hps: [40, 0, 0, 0, 0]);
        // The formation 3 puts these positions on the seats 1 and 6. An enemy with 0 health left doesn't take part.
        Assert.Equal(["seat 1, level 1, health 40"], Enemies(waves[0]));
        Assert.Equal(["seat 1, level 2, health full", "seat 6, level 3, health full"], Enemies(waves[1]));

        static IEnumerable<string> Enemies(LineUpOnField side)
        {
            for (int seat = 0; seat < side.Seats.Length; seat++)
                if (side.Seats[seat] is { } enemy) yield return $"seat {seat}, level {enemy.Level}, health {enemy.Hp?.ToString() ?? "full"}";
        }
    }

    [Fact]
    public void The_reference_team_has_the_level_of_the_stage()
    {
        var cfg = Cfg;
        var setup = new ReferenceTeam(cfg, new(cfg)) { Heroes = [7, 0, 7] }.Against(stage: 12);
        Assert.Equal(3, setup.OwnSide.Seats[0]!.Level);
        Assert.Equal(BattleMode.MaxRoundOf(cfg, E_BATTLE_STAGE.Story), setup.MaxRound);
        string text = FightStatistics.Of(setup, times: 20);
        Assert.Contains("own side wins 20 of 20 (100 %)", text);
        // This text counts seats from 1.
        Assert.Contains("foe, wave 2, seat 7  鼠", text);
    }
}
