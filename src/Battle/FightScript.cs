using System.Text.Json.Nodes;

namespace Toybox.Battle;

/// <summary>
/// A fight written as text, with rows of its own: for trying out a skill before it stands in the tables, and for
/// recordings that no change of the tables touches.
/// <code>
/// # One line for each row and fighter; what isn't written has a plain value.
/// result id=1; type=2; pre=1:1.1
/// skill id=100; mode=1; formation=2; action2=|Jump:800|Attack|; base_action=1
/// own 1 name=Sun; speed=120; skills=100      the seat counts from 1; stats by name or number
/// foe 1 name=Bull; health=2000; 11=0.1; skills=100
/// seed 7
/// rounds 15
/// </code>
/// </summary>
public sealed class FightScript
{
    private const string SkillCells = "type=1; cd=; mode=0; formation=1; action2=; skill_eff=; eff_chant=; eff_skill=; eff_hit=; " +
        "target=1|8:1$7:0||5:1|1; start_action=; base_action=; extra_action=; atktimes=1; atkdelay=0";
    private const string BuffCells = "type=1; num=; istobeclear=1; isGlobalBuff=0; die_clear=; " +
        "function_type=1; function_pre1=1:0; end_condition=4; end_condition_pre=0";

    public readonly List<SkillInfo> Skills = [];
    public readonly List<ResultInfo> Results = [];
    public readonly List<BuffInfo> Buffs = [];

    private readonly FighterBuild?[] own = new FighterBuild?[FieldPlan.Seats], foes = new FighterBuild?[FieldPlan.Seats];
    private int seed, rounds = 15;

    public static FightScript Parse(string text)
    {
        var script = new FightScript();
        foreach (string line in text.Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
            if (line[0] != '#') script.Read(line);
        return script;
    }

    /// <summary>The fight, ready to be started.</summary>
    public Fight Fight() => new(new() { Tables = Tables, Own = new(own, 0), Waves = [new(foes, 0)], MaxRound = rounds, Seed = (ulong)seed });

    public BattleTables Tables
    {
        get
        {
            foreach (var skill in Skills) skill.Init(Results);
            return new(Skills, Buffs, _ => 1);
        }
    }

    public FightScript Read(string line)
    {
        string[] words = line.Split(' ', 2, StringSplitOptions.TrimEntries);
        switch (words)
        {
            case ["skill", var cells]: Skills.Add(Row<SkillInfo>(SkillCells, cells)); break;
            case ["result", var cells]: Results.Add(Row<ResultInfo>("probability=", cells)); break;
            case ["buff", var cells]: Buffs.Add(Row<BuffInfo>(BuffCells, cells)); break;
            case ["own" or "foe", var fighter]:
                string[] parts = fighter.Split(' ', 2);
                (words[0] == "own" ? own : foes)[PubUtils.ToInt(parts[0]) - 1] = Fighter(parts.Length > 1 ? parts[1] : "");
                break;
            case ["seed", var number]: seed = PubUtils.ToInt(number); break;
            case ["rounds", var number]: rounds = PubUtils.ToInt(number); break;
            default: throw new FormatException($"\"{line}\" begins with none of skill, result, buff, own, foe, seed, rounds.");
        }
        return this;
    }

    private static T Row<T>(string usual, string cells)
    {
        var row = new JsonObject();
        foreach (var (column, value) in Pairs(usual).Concat(Pairs(cells))) row[column] = value;
        return Json.Read<T>(row.ToJsonString())!;
    }

    private static IEnumerable<(string, string)> Pairs(string cells) =>
        from cell in cells.Split(';', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries)
        let at = cell.IndexOf('=')
        select at > 0 ? (cell[..at], cell[(at + 1)..]) : throw new FormatException($"\"{cell}\" is not written as column=value.");

    /// <summary>Always hits and never hits critically: 100 attack, 1000 health, no defence.</summary>
    public static FighterBuild Fighter(string cells = "")
    {
        var build = new FighterBuild { Camp = 4, Job = 1 };
        foreach (var (name, value) in Pairs("1=100; 2=1000; 4=100; 10=2; 20=2").Concat(Pairs(cells)))
            switch (name)
            {
                case "name": build.Name = value; break;
                case "job": build.Job = PubUtils.ToInt(value); break;
                case "camp": build.Camp = PubUtils.ToInt(value); break;
                case "level": build.Level = PubUtils.ToInt(value); break;
                case "hp": build.Hp = PubUtils.ToInt(value); break;
                case "skills": build.Skills = Numbers(value); break;
                case "order": build.SkillOrder = Numbers(value); break;
                case "buffs": build.Buffs = Numbers(value); break;
                default: build.Stats[StatOf(name)] = PubUtils.ToFloat(value); break;
            }
        return build;
    }

    private static int[] Numbers(string value) => Array.ConvertAll(value.Split(':', StringSplitOptions.RemoveEmptyEntries), PubUtils.ToInt);

    private static PropType StatOf(string name) => name switch
    {
        "attack" => PropType.Atk,
        "health" => PropType.MaxHp,
        "defence" => PropType.Def,
        "speed" => PropType.Speed,
        _ => int.TryParse(name, out int number) ? (PropType)number : throw new FormatException($"A fighter has no \"{name}\"."),
    };
}
