namespace Toybox.Config;

/// <summary>
/// Table "SkillResultInfo": an effect of a skill on a fighter, with its conditions. The "first" effects are applied before each main one.
/// README.md in this folder explains the cells.
/// </summary>
public sealed class ResultInfo
{
    public int Id;
    /// <summary>Who is affected, as <see cref="TargetRule"/> describes it; empty for the fighter that was hit.</summary>
    public string target = "";
    public float Probability = 1, FirstProbability = 1;
    // The cells as they are parsed: kinds, and in "Pre" the parameters of each. The properties below join the two.
    public ResultCondition[]? Condition, FirstCondition;
    public string[]?[]? ConditionPre, FirstConditionPre;
    public ResultType[]? Type, FirstType;
    public string[][]? Pre, FirstPre;

    private CellRule<ResultCondition>[]? conditions, firstConditions;
    private CellRule<ResultType>[]? effects, firstEffects;
    private TargetRule? targets;

    public CellRule<ResultCondition>[] Conditions => conditions ??= CellRule<ResultCondition>.Pair(Condition, ConditionPre);
    public CellRule<ResultCondition>[] FirstConditions => firstConditions ??= CellRule<ResultCondition>.Pair(FirstCondition, FirstConditionPre);
    public CellRule<ResultType>[] Effects => effects ??= CellRule<ResultType>.Pair(Type, Pre);
    public CellRule<ResultType>[] FirstEffects => firstEffects ??= CellRule<ResultType>.Pair(FirstType, FirstPre);
    public TargetRule Targets => targets ??= TargetRule.Parse(target);

    // The cells of the table, parsed when they are read.
    public string id { set => Id = SkillCells.Int(value); }
    public string probability { set => Probability = value.Length == 0 ? 1 : SkillCells.Float(value); }
    public string condition { set => Condition = SkillCells.KindsOrNull<ResultCondition>(value); }
    public string condition_pre { set => ConditionPre = SkillCells.EntriesOrNull(value); }
    public string type { set => Type = SkillCells.KindsOrNull<ResultType>(value); }
    public string pre { set => Pre = value.Length == 0 ? null : SkillCells.Entries(value); }
    public string first_condition { set => FirstCondition = SkillCells.KindsOrNull<ResultCondition>(value); }
    public string first_condition_pre { set => FirstConditionPre = SkillCells.EntriesOrNull(value); }
    public string first_type { set => FirstType = SkillCells.KindsOrNull<ResultType>(value); }
    public string first_pre { set => FirstPre = value.Length == 0 ? null : SkillCells.Entries(value); }
    public string first_probability { set => FirstProbability = value.Length == 0 ? 1 : SkillCells.Float(value); }
}
