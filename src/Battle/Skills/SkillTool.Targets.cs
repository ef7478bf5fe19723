namespace Toybox.Battle;

public static partial class SkillTool
{
    // Values of a priority that choose a line by its fighters instead of naming one.
    private const int FullestLine = 4, HealthiestLine = 5;

    private static readonly int[] RowOrder = [0, 1, 2], ColumnOrder = [1, 0, 2];

    /// <summary>The targets of a target cell. A taunted fighter can only target the taunter.</summary>
    public static List<BattleProperties> ComputeSkillTarget(BaseSkillControl control, TargetRule rule, TriggerSkillNode? trigger)
    {
        var user = control.roleInfo;
        if (user.buffControl.Taunter() is { } taunter) return [taunter];

        var chosen = new List<BattleProperties>();
        foreach (var group in rule.Groups)
        {
            var list = BaseTargets(group.Base, control, trigger, user.Fight);
            user.Fight.Dice.Shuffle(list);
            foreach (var filter in group.Filters) FilterTargets(list, filter, user, trigger);
            foreach (var sort in group.Sorts) SortTargets(list, sort, user, trigger);
            var before = list;
            foreach (var entry in group.Priorities) list = PriorTargets(list, entry, user, before);
            chosen.AddRange(group.Count >= 0 && group.Count < list.Count ? list.GetRange(0, group.Count) : list);
        }
        return chosen;
    }

    private static List<BattleProperties> BaseTargets(string kind, BaseSkillControl control, TriggerSkillNode? trigger, Fight fight)
    {
        switch (kind)
        {
            case "1": return [.. fight.rolesProp];
            case "2": return [.. control.targets];
            case "3" when trigger is not null: return [.. trigger.reference?.trigger ?? [], .. trigger.reference?.relative ?? []];
            case "3": fight.Note($"没有相应的触发技能数据"); return [];
            default: fight.Note($"没有基础目标类型"); return [];
        }
    }

    private static void FilterTargets(List<BattleProperties> list, TargetRule.Entry e, BattleProperties user, TriggerSkillNode? trigger) =>
        list.RemoveAll(fighter => !Passes(fighter, e, user, trigger));

    private static bool Passes(BattleProperties f, TargetRule.Entry e, BattleProperties user, TriggerSkillNode? trigger) => e.type switch
    {
        ResultTargetCondition.Trigger => IsInTrigger(f, e, trigger),
        ResultTargetCondition.BuffId => f.buffControl.HaveBuff(e.Int(0)),
        ResultTargetCondition.Job => f.GetJob() == e.Int(0),
        ResultTargetCondition.Prop => e[1] == "1" ? f[e.Stat(0)] >= e.Float(2) : f[e.Stat(0)] <= e.Float(2),
        ResultTargetCondition.Row => IsInLine(f.Row, e, user.Row),
        ResultTargetCondition.Cloumn => IsInLine(f.Column, e, user.Column),
        ResultTargetCondition.Dead => e[0] switch { "0" => !f.isDead, "1" => f.isDead, _ => true },
        ResultTargetCondition.Side => f.side == user.side == (e[0] == "0"),
        ResultTargetCondition.Self => f == user != (e[0] == "0"),
        _ => true,
    };

    /// <summary>Moves the fighters that match the entry to the front and otherwise keeps the order.</summary>
    private static void SortTargets(List<BattleProperties> list, TargetRule.Entry e, BattleProperties user, TriggerSkillNode? trigger)
    {
        if (list.Count < 2) return;
        Span<float> keys = stackalloc float[list.Count];
        for (int i = 0; i < list.Count; i++)
        {
            var fighter = list[i];
            float key = e.type switch
            {
                ResultTargetCondition.Prop => e[1] == "1" ? -fighter[e.Stat(0)] : fighter[e.Stat(0)],
                ResultTargetCondition.Dead or ResultTargetCondition.Self when e[0] is not ("0" or "1") => 0,
                _ => Passes(fighter, e, user, trigger) ? 0 : 1,
            };
            int at = i;
            for (; at > 0 && keys[at - 1] > key; at--)
            {
                keys[at] = keys[at - 1];
                list[at] = list[at - 1];
            }
            keys[at] = key;
            list[at] = fighter;
        }
    }

    private static List<BattleProperties> PriorTargets(List<BattleProperties> list, TargetRule.Entry e,
        BattleProperties user, List<BattleProperties> before)
    {
        switch (e.type)
        {
            case ResultTargetCondition.Job: return Preferred(list, f => f.GetJob() == e.Int(0)) ?? list;
            case ResultTargetCondition.Row: return PriorLine(list, e, user, FieldPlan.Row, RowOrder, "Row");
            case ResultTargetCondition.Cloumn: return PriorLine(list, e, user, FieldPlan.Column, ColumnOrder, "Column");
            case ResultTargetCondition.Dead:
                return (e[0] is "0" or "1" ? Preferred(list, f => f.isDead == (e[0] == "1")) : null) ?? before;
            case ResultTargetCondition.Self: return Preferred(list, f => f == user == (e[0] == "1")) ?? list;
            default: return list;
        }
    }

    private static List<BattleProperties>? Preferred(List<BattleProperties> list, Predicate<BattleProperties> isWanted) =>
        list.FindAll(isWanted) is { Count: > 0 } found ? found : null;

    private static List<BattleProperties> PriorLine(
        List<BattleProperties> list, TargetRule.Entry e, BattleProperties user, Func<int, int> lineOf, int[] order, string name)
    {
        List<BattleProperties> Line(int line) => list.FindAll(f => lineOf(f.seatId) == line);

        if (e.Values is [FullestLine, ..]) return PriorRoleCount([Line(0), Line(1), Line(2)]);
        if (e.Values is [HealthiestLine, ..]) return PriorRoleHp([Line(0), Line(1), Line(2)], user.Fight) ?? list;
        if (Preferred(list, f => IsInLine(lineOf(f.seatId), e, lineOf(user.seatId))) is { } wanted) return wanted;
        foreach (int line in order)
            if (Line(line) is { Count: > 0 } other) return other;
        user.Fight.Note($"优先级筛选按照:{name} 筛选未找到目标");
        return list;
    }

    /// <summary>If lines are equal, the last one is chosen.</summary>
    private static List<BattleProperties> PriorRoleCount(List<BattleProperties>[] lines) =>
        lines.Aggregate((best, line) => line.Count >= best.Count ? line : best);

    /// <summary>If lines are equal, the first one is chosen; null when no line has any health.</summary>
    private static List<BattleProperties>? PriorRoleHp(List<BattleProperties>[] lines, Fight fight)
    {
        static float Health(List<BattleProperties> line) => line.Sum(f => f[PropType.Hp]);

        var healthiest = lines.MaxBy(Health)!;
        if (Health(healthiest) > 0) return healthiest;
        fight.Note($"获取生命值最多的排列失败");
        return null;
    }

    /// <summary>Cells count lines from 1; 0 is the line of the user.</summary>
    private static bool IsInLine(int line, TargetRule.Entry e, int ownLine)
    {
        foreach (int wanted in e.Values)
            if (line == (wanted == 0 ? ownLine : wanted - 1)) return true;
        return false;
    }

    private static bool IsInTrigger(BattleProperties f, TargetRule.Entry e, TriggerSkillNode? trigger) =>
        trigger?.reference is { } reference && (e[0] == "1" ? reference.trigger : reference.relative).Contains(f);
}
