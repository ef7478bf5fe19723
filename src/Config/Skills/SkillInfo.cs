using System.Text.RegularExpressions;

namespace Toybox.Config;

/// <summary>Table "RoleSkillInfo": what a fighter can do. README.md in this folder explains its cells.</summary>
public sealed partial class SkillInfo : ConfigData
{
    /// <summary>How a cell with effects is written: a point and a key.</summary>
    internal const string Effects = "int:<effect>$…";

    public string name = "", des = "";
    [Asset("image", Required = true)] public string icon = "";
    public SkillType Type;
    public int Lv;
    /// <summary>Rounds until the skill is ready again; -1 for none.</summary>
    public int Cd;
    /// <summary>Nothing reads them.</summary>
    public bool IsSetCd, IsFace;
    /// <summary>Only for passives: the events that trigger the skill, and their parameters.</summary>
    public TriggerType[]? TriggerType;
    public string[]? TriggerProp;
    /// <summary>
    /// The last number is how often a passive may act in a round, outside its owner's turns; the first number has no effect. Null for no
    /// limit.
    /// </summary>
    public int[]? TriggerLimt;
    /// <summary>How often the whole action is performed. Only 1 is allowed.</summary>
    public int Times = 1;
    /// <summary>Another column, which nothing reads.</summary>
    public string times = "";
    public SkillMode Mode;
    public SkillFormation Formation;
    /// <summary>Used only when there is no <see cref="newAction"/>.</summary>
    public string action = "";
    /// <summary>Lead-in, run, action and return, each with its parts.</summary>
    public string[]?[]? newAction;
    public Dictionary<SkillEffectType, string[]?[]>? skillEffect;
    /// <summary>Effects for single moments, used when there is no <see cref="skillEffect"/>.</summary>
    public string[][]? EffChant, EffSkill, EffBullet, EffHit;
    /// <summary>The skill's targets, as <see cref="TargetRule"/> describes them.</summary>
    public string target = "";
    /// <summary>Stats that the owner always has.</summary>
    [Cell("<propertiesInfo>:num|…")] public string baseProp = "";
    /// <summary>What the skill adds to its owner's combat power.</summary>
    public int combatValueBase;
    /// <summary>The ids of the results at the start, of the hits, and after each hit.</summary>
    public int[]? Starts, Bases, Others;
    /// <summary>The number of hits, and the delay before each in milliseconds.</summary>
    public int AtkTimes;
    public int[]? AtkDelay;

    /// <summary>The rows of the three id lists; null stands for an id without a row.</summary>
    public List<ResultInfo?> startResults = [], baseResults = [], otherResults = [];

    private TargetRule? targets;

    public int Id => id;
    public TargetRule Targets => targets ??= TargetRule.Parse(target);

    /// <summary>The animation of the performance itself.</summary>
    public string ActionClip
    {
        get
        {
            const int Action = 2;
            return newAction is { Length: > Action } && newAction[Action] is { } parts ? parts[0] : action;
        }
    }

    // The cells of the table, parsed when they are read.
    public string type { set => Type = (SkillType)SkillCells.Int(value); }
    public string lv { set => Lv = SkillCells.Int(value); }
    public string cd { set => Cd = value.Length == 0 ? -1 : SkillCells.Int(value); }
    public string issetcd { set => IsSetCd = value == "1"; }
    public string pv_condition { set => TriggerType = SkillCells.KindsOrNull<TriggerType>(value, ':'); }
    public string pv_condition_pre { set => TriggerProp = value.Length == 0 ? null : value.Split(':'); }
    public string pv_limt { set => TriggerLimt = SkillCells.IntsOrNull(value, ':'); }
    public string mode { set => Mode = (SkillMode)SkillCells.Int(value); }
    public string formation { set => Formation = (SkillFormation)SkillCells.Int(value); }
    public string isface { set => IsFace = value == "1"; }
    public string action2 { set => newAction = SkillCells.EntriesOrNull(value, '|'); }
    public string skill_eff { set => skillEffect = EffectsByStage(value); }
    [Cell(Effects)] public string eff_chant { set => EffChant = SkillCells.Entries(value); }
    [Cell("int:<effect>/int:int:<effect>$…")] public string eff_skill { set => EffSkill = SkillCells.Entries(value); }
    public string eff_bullet { set => EffBullet = SkillCells.Entries(value); }
    [Cell(Effects)] public string eff_hit { set => EffHit = SkillCells.Entries(value); }
    [RefersTo("SkillResultInfo", ":")] public string start_action { set => Starts = SkillCells.IntsOrNull(value, ':'); }
    [RefersTo("SkillResultInfo", ":")] public string base_action { set => Bases = SkillCells.IntsOrNull(value, ':'); }
    [RefersTo("SkillResultInfo", ":")] public string extra_action { set => Others = SkillCells.IntsOrNull(value, ':'); }
    public string atktimes { set => AtkTimes = SkillCells.Int(value); }
    public string atkdelay { set => AtkDelay = SkillCells.IntsOrNull(value, '|'); }

    /// <summary>Looks up the result rows. If an id occurs twice, the first row is used.</summary>
    public SkillInfo Init(IReadOnlyList<ResultInfo> results)
    {
        startResults = initResult(results, Starts);
        baseResults = initResult(results, Bases);
        otherResults = initResult(results, Others);
        return this;
    }

    [GeneratedRegex(@"【(\w+)】")]
    private static partial Regex NamesInText { get; }

    /// <summary>The shared buffs that the text names in 【】. If two have the same name, the one that this skill adds is used.</summary>
    public List<BuffInfo> StatesInText(IReadOnlyList<BuffInfo> buffs)
    {
        string[] addedBuffs = [.. startResults.Concat(baseResults).Concat(otherResults).OfType<ResultInfo>()
            .SelectMany(result => result.Effects).Where(effect => effect.type == ResultType.Addbuff).SelectMany(effect => effect.prop)];
        var shared = buffs.Where(buff => buff.Id < BuffInfo.FirstOfOneSkill).ToLookup(buff => buff.name);
        // MaxBy prefers true to false. For a name without a buff it returns null, which OfType leaves out.
        return [.. NamesInText.Matches(des).Select(match => match.Groups[1].Value).Distinct()
            .Select(name => shared[name].MaxBy(buff => addedBuffs.Contains($"{buff.Id}"))).OfType<BuffInfo>()];
    }

    private static List<ResultInfo?> initResult(IReadOnlyList<ResultInfo> results, int[]? ids) =>
        [.. (ids ?? []).Select(wanted => results.FirstOrDefault(result => result.Id == wanted))];

    /// <summary>
    /// The effects for a moment of the skill; null when the row has no such column. If there are no separate bullet effects, the skill's
    /// own effects are used.
    /// </summary>
    public string[]?[]? GetEffect(SkillEffectType type) =>
        skillEffect is not null && skillEffect.TryGetValue(type, out var found) ? found : type switch
        {
            SkillEffectType.Start => EffChant,
            SkillEffectType.Skill or SkillEffectType.Bullet => EffSkill,
            SkillEffectType.Hit => EffHit,
            _ => [],
        };

    /// <summary>Reads a cell with one group of effects for each moment, in the order of <see cref="SkillEffectType"/>.</summary>
    private static Dictionary<SkillEffectType, string[]?[]> EffectsByStage(string? cell)
    {
        var stages = new Dictionary<SkillEffectType, string[]?[]>();
        string[] groups = cell?.Split('|') ?? [];
        for (int i = 0; i < groups.Length; i++)
            if (SkillCells.EntriesOrNull(groups[i]) is { } entries) stages[(SkillEffectType)i] = entries;
        return stages;
    }
}
