using System.Text.Json.Nodes;

namespace Toybox.Battle.Tests;

/// <summary>Small tables for one test. Rows are written like cells in a table: "id=7; type=2; pre=1:1.2".</summary>
internal sealed class Rows
{
    private const string SkillCells = "type=1; cd=; mode=0; formation=1; action2=; skill_eff=; eff_chant=; eff_skill=; eff_hit=; " +
        "target=1|8:1$7:0||5:1|1; start_action=; base_action=; extra_action=; atktimes=1; atkdelay=0";
    private const string BuffCells = "type=1; num=; istobeclear=1; isGlobalBuff=0; die_clear=; function_type=1; function_pre1=1:0; end_condition=4; end_condition_pre=0";

    public readonly List<SkillInfo> Skills = [];
    public readonly List<ResultInfo> Results = [];
    public readonly List<BuffInfo> Buffs = [];

    public Rows Skill(string cells) => Add(Skills, SkillCells, cells);
    public Rows Result(string cells) => Add(Results, "probability=", cells);
    public Rows Buff(string cells) => Add(Buffs, BuffCells, cells);

    public BattleTables Tables
    {
        get
        {
            foreach (var skill in Skills) skill.Init(Results);
            return new(Skills, Buffs, _ => 1);
        }
    }

    private Rows Add<T>(List<T> list, string usual, string cells)
    {
        var row = new JsonObject();
        foreach (string cell in (usual + "; " + cells).Split("; ", StringSplitOptions.RemoveEmptyEntries))
        {
            int at = cell.IndexOf('=');
            row[cell[..at]] = cell[(at + 1)..];
        }
        list.Add(Json.Read<T>(row.ToJsonString())!);
        return this;
    }

    /// <summary>A fighter that always hits and never hits critically: 100 attack, 1000 health, no defence.</summary>
    public static FighterBuild Fighter(string name = "", int speed = 100, int health = 1000, int attack = 100, params int[] skills)
    {
        var build = new FighterBuild { Name = name, Skills = skills, Camp = 4 };
        (build.Stats[PropType.Atk], build.Stats[PropType.MaxHp], build.Stats[PropType.Speed]) = (attack, health, speed);
        (build.Stats[PropType.Hit], build.Stats[PropType.Crthurt_add]) = (2, 2);
        return build;
    }

    /// <summary>Seats are given as they stand, from seat 0 on.</summary>
    public Fight Fight(FighterBuild?[] own, FighterBuild?[] foes, int maxRound = 15, ulong seed = 1) =>
        Fight(own, [foes], maxRound, seed);

    public Fight Fight(FighterBuild?[] own, FighterBuild?[][] waves, int maxRound = 15, ulong seed = 1) => new(new()
    {
        Tables = Tables, Own = new(own, 0), Waves = [.. waves.Select(wave => new LineUpOnField(wave, 0))], MaxRound = maxRound, Seed = seed,
    });
}
