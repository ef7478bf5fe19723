namespace Toybox.Config;

/// <summary>Finds rows that a fight can't play as written, or that have no effect. README.md in this folder describes the correct format.</summary>
public sealed partial class SkillChecks
{
    private const string Skills = "RoleSkillInfo", Results = "SkillResultInfo", Buffs = "GameBuffInfo";

    private readonly List<TableMistake> found = [];
    private readonly Dictionary<int, BuffInfo> buffs = [];
    private readonly Dictionary<int, SkillInfo> skills = [];

    public static IReadOnlyList<TableMistake> Run(IReadOnlyList<SkillInfo> skills, IReadOnlyList<ResultInfo> results, IReadOnlyList<BuffInfo> buffs)
    {
        var checks = new SkillChecks();
        foreach (var buff in buffs) checks.buffs.TryAdd(buff.Id, buff);
        foreach (var skill in skills) checks.skills.TryAdd(skill.id, skill);
        foreach (var buff in buffs) checks.Check(buff);
        foreach (var result in results) checks.Check(result);
        foreach (var skill in skills) checks.Check(skill);
        return checks.found;
    }

    /// <summary>The reason why a buff can't be used at all; null when it can.</summary>
    public static string? FindFatalMistake(BuffInfo buff)
    {
        foreach (var function in buff.buffResults)
            if (ShapeOf(function.type).FindMistake(function.prop, isBuff: null) is { } reason) return $"{function.type} {reason}";
        foreach (var end in buff.buffInvalids)
            if (ShapeOf(end.type).FindMistake(end.prop, isBuff: null) is { } reason) return $"{end.type} {reason}";
        return null;
    }

    private void Report(string table, int id, string column, object? value, string reason) =>
        found.Add(new(table, $"{id}", column, value?.ToString() ?? "", reason));

    /// <summary>Checks two cells of a row: one lists kinds, the other has an entry of parameters for each of them.</summary>
    /// <param name="kinds">The column with the kinds.</param>
    /// <param name="parameters">The column with the parameters.</param>
    /// <param name="given">The number of entries in that column.</param>
    private void CheckEntries<T>(string table, int id, string kinds, string parameters, CellRule<T>[] rules, int given,
        Func<T, CellShape> shapeOf) where T : struct, Enum
    {
        if (given > 0 && given != rules.Length) Report(table, id, parameters, given, $"entries for {rules.Length} in {kinds}");
        foreach (var rule in rules)
            if (!Enum.IsDefined(rule.type)) Report(table, id, kinds, rule.type, "is not known");
            else if (shapeOf(rule.type).FindMistake(rule.prop, buffs.ContainsKey) is { } reason)
                Report(table, id, parameters, string.Join(':', rule.prop), $"of {kinds} {Convert.ToInt32(rule.type)} ({rule.type}) {reason}");
    }

    private void Check(ResultInfo row)
    {
        if (row.Effects.Length == 0 && row.FirstEffects.Length == 0) Report(Results, row.Id, "type", "", "is empty: it does nothing");
        CheckEntries(Results, row.Id, "type", "pre", row.Effects, row.Pre?.Length ?? 0, ShapeOf);
        CheckEntries(Results, row.Id, "first_type", "first_pre", row.FirstEffects, row.FirstPre?.Length ?? 0, ShapeOf);
        CheckEntries(Results, row.Id, "condition", "condition_pre", row.Conditions, row.ConditionPre?.Length ?? 0, ShapeOf);
        CheckEntries(Results, row.Id, "first_condition", "first_condition_pre", row.FirstConditions, row.FirstConditionPre?.Length ?? 0, ShapeOf);
        if (Array.Exists(row.Effects, effect => effect.type == ResultType.FirstProp))
            Report(Results, row.Id, "type", (int)ResultType.FirstProp, "comes too late here: it belongs into first_type");
        foreach (var (column, chance) in new[] { ("probability", row.Probability), ("first_probability", row.FirstProbability) })
            if (chance is < 0 or > 1) Report(Results, row.Id, column, chance, "is not between 0 and 1");
        if (row.target.Length > 0) CheckTarget(Results, row.Id, row.target, isResult: true);
    }

    private void Check(BuffInfo row)
    {
        CheckEntries(Buffs, row.Id, "function_type", "function_pre1", row.buffResults, row.FunctionProp.Length, ShapeOf);
        CheckEntries(Buffs, row.Id, "end_condition", "end_condition_pre", row.buffInvalids, row.EndConditionProp.Length, ShapeOf);
        // Then the parameters can't be read as numbers, and the lines above have reported them.
        if (FindFatalMistake(row) is not null) return;

        if (!Enum.IsDefined(row.Type) || row.Type == BuffType.None) Report(Buffs, row.Id, "type", row.Type, "is not 1 to 4");
        if (row.Stack < 0) Report(Buffs, row.Id, "num", row.Stack, "is below 0");
        if (row.IsGlobalBuff is < 0 or > 2) Report(Buffs, row.Id, "isGlobalBuff", row.IsGlobalBuff, "is not 0, 1 or 2");
        foreach (var end in row.buffInvalids)
        {
            // A buff always has one stack, so it can only end from the second one on.
            int lowest = end.type == BuffInvalid.Stack ? 2 : 1;
            if (end.type != BuffInvalid.Hurts && end.Int(0) < lowest)
                Report(Buffs, row.Id, "end_condition_pre", end[0], "ends the buff before it has begun");
        }
        foreach (var function in row.buffResults)
        {
            if (function.type == BuffResultType.ShareEqually && row.IsGlobalBuff != 1)
                Report(Buffs, row.Id, "isGlobalBuff", row.IsGlobalBuff, "must be 1 for function 15, or nobody shares");
            if (function.type is BuffResultType.AbsorbHurt or BuffResultType.ExtraHurt
                && function.Stat(0) == PropType.FinalHurt && function.Float(1) > 0)
                Report(Buffs, row.Id, "function_pre1", function[1], $"must be below 0 for a share of the damage in function {(int)function.type}");
            // These two count other buffs: with isGlobalBuff 1 those of the other side that have 1 too, otherwise those that have 2.
            if (function.type is BuffResultType.NumberStreng or BuffResultType.LayerStreng
                && buffs[function.Int(0)].IsGlobalBuff != (row.IsGlobalBuff == 1 ? 1 : 2))
                Report(Buffs, row.Id, "function_pre1", function[0], $"has isGlobalBuff {buffs[function.Int(0)].IsGlobalBuff} and is never counted here");
        }
    }

    /// <param name="isResult">The cell belongs to a result, which may also aim at the targets of the skill.</param>
    /// <param name="mayMeanTrigger">The skill is triggered by an event that names fighters, so it may aim at these.</param>
    private void CheckTarget(string table, int id, string cell, bool isResult, bool mayMeanTrigger = true)
    {
        TargetRule rule;
        try
        {
            rule = TargetRule.Parse(cell);
        }
        catch (FormatException)
        {
            Report(table, id, "target", cell, "has a text where a number belongs");
            return;
        }
        foreach (var group in rule.Groups)
        {
            // 1: all fighters, 2: the targets of the skill, 3: the fighters of the event that triggered it.
            if (group.Base is not ("1" or "2" or "3")) Report(table, id, "target", cell, "has a group that doesn't begin with 1, 2 or 3");
            if (group.Base == "2" && !isResult) Report(table, id, "target", cell, "means the targets of the skill, which are only being chosen");
            if (group.Base == "3" && !mayMeanTrigger) Report(table, id, "target", cell, "means those of an event, and no event of this skill names any");
            if (group.Base == "1" && !Array.Exists(group.Filters,
                f => f.type == ResultTargetCondition.Dead || f.type == ResultTargetCondition.Self && f.Values is [1]))
                Report(table, id, "target", cell, "aims at the dead too: write 7:0, or 7:1 for them alone");
            foreach (var (entries, isFilter) in new[] { (group.Filters, true), (group.Sorts, false), (group.Priorities, false) })
                foreach (var entry in entries)
                {
                    string? reason = Enum.IsDefined(entry.type)
                        ? ShapeOf(entry.type, isFilter).FindMistake(entry.prop, buffs.ContainsKey)
                        : "is not known";
                    if (reason is not null)
                        Report(table, id, "target", cell, $"entry {(int)entry.type}:{string.Join(':', entry.prop)} {reason}");
                }
        }
    }
}
