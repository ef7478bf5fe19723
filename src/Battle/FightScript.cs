using System.Text.Json.Nodes;

namespace Toybox.Battle;

/// <summary>
/// A fight written as text, with its own skills, results and buffs: for trying out a skill before it is added to the tables, and for
/// recorded fights that stay the same when the tables change.
/// <code>
/// # Each row of a table is one line. Columns that aren't written get a default value.
/// result id=1; type=2; pre=1:1.1
/// skill id=100; mode=1; formation=2; action2=|Jump:800|Attack|; base_action=1
/// # Each fighter is one line that begins with his side and his seat, from 1. Stats have a name or a number. "health" is
/// # his full health; "hp" is what he has left at the start, if he is wounded.
/// own 1 name=Sun; speed=120; skills=100
/// foe 1 name=Bull; health=2000; 11=0.1; skills=100
/// seed 7
/// rounds 15
/// </code>
/// </summary>
public sealed class FightScript
{
    // The default cells of a skill and a buff. The skill's target is the first living enemy, preferably in the front row.
    private const string SkillCells = "type=1; cd=; mode=0; formation=1; action2=; skill_eff=; eff_chant=; eff_skill=; eff_hit=; " +
        "target=1|8:1$7:0||5:1|1; start_action=; base_action=; extra_action=; atktimes=1; atkdelay=0";
    private const string BuffCells = "type=1; num=; istobeclear=1; isGlobalBuff=0; die_clear=; " +
        "function_type=1; function_pre1=1:0; end_condition=4; end_condition_pre=0";

    public readonly List<SkillInfo> Skills = [];
    public readonly List<ResultInfo> Results = [];
    public readonly List<BuffInfo> Buffs = [];

    private readonly FighterBuild?[] ownSeats = new FighterBuild?[FieldPlan.Seats], foeSeats = new FighterBuild?[FieldPlan.Seats];
    private int seed, rounds = 15;

    public static FightScript Parse(string text)
    {
        var script = new FightScript();
        foreach (string line in text.Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
            if (line[0] != '#') script.Read(line);
        return script;
    }

    /// <summary>The fight, ready to be started.</summary>
    public Fight CreateFight() => new(new()
    {
        Tables = Tables, OwnSide = new(ownSeats, formation: 0), Waves = [new(foeSeats, formation: 0)],
        MaxRound = rounds, Seed = (ulong)seed,
    });

    /// <summary>The rows read so far, with each skill connected to its results.</summary>
    public BattleTables Tables
    {
        get
        {
            foreach (var skill in Skills) skill.Init(Results);
            return new(Skills, Buffs, skillPower: _ => 1);
        }
    }

    /// <summary>Adds what one line describes.</summary>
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
                var seats = words[0] == "own" ? ownSeats : foeSeats;
                seats[PubUtils.ToInt(parts[0]) - 1] = Fighter(parts.Length > 1 ? parts[1] : "");
                break;
            case ["seed", var number]: seed = PubUtils.ToInt(number); break;
            case ["rounds", var number]: rounds = PubUtils.ToInt(number); break;
            default: throw new FormatException($"\"{line}\" must begin with skill, result, buff, own, foe, seed or rounds.");
        }
        return this;
    }

    /// <summary>Creates a row in the same way as the game does from its tables: from JSON with a text for each column.</summary>
    private static T Row<T>(string defaultCells, string cells)
    {
        var row = new JsonObject();
        foreach (var (column, value) in Pairs(defaultCells).Concat(Pairs(cells))) row[column] = value;
        return Json.Read<T>(row.ToJsonString())!;
    }

    private static IEnumerable<(string, string)> Pairs(string cells) =>
        from cell in cells.Split(';', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries)
        let equalsSign = cell.IndexOf('=')
        select equalsSign > 0
            ? (cell[..equalsSign], cell[(equalsSign + 1)..])
            : throw new FormatException($"\"{cell}\" must be written as column=value.");

    /// <summary>
    /// Creates a fighter. What isn't written is that of a warrior from a camp without advantages, with 100 attack, 1000 health, 100 speed and no
    /// defence, who always hits and never hits critically.
    /// </summary>
    public static FighterBuild Fighter(string cells = "")
    {
        var build = new FighterBuild { Camp = 4, Job = 1 };
        // Stat 10 is the chance to hit, stat 20 the factor of a critical hit.
        foreach (var (name, value) in Pairs("attack=100; health=1000; speed=100; 10=2; 20=2").Concat(Pairs(cells)))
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
        _ => int.TryParse(name, out int number) ? (PropType)number : throw new FormatException($"A fighter has no stat \"{name}\"."),
    };
}
