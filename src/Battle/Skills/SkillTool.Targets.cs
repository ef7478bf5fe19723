namespace Toybox.Battle;

// The choice of targets. A target cell has groups. Each group starts with a list of fighters; filters remove some of them, sorts and priorities
// (such as "the front row first") put the others in order, and the count says how many of them are taken. A "line" is a row or a column.
public static partial class SkillTool
{
    // Values of a priority that choose a line by its fighters instead of naming one.
    private const int FullestLine = 4, HealthiestLine = 5;

    /// <summary>The lines from which targets are taken if the line that the cell prefers is empty.</summary>
    private static readonly int[] RowOrder = [0, 1, 2], ColumnOrder = [1, 0, 2];

    /// <summary>The targets of a target cell. A taunted fighter can only target the taunter.</summary>
    /// <param name="trigger">What triggered the skill, for cells that choose among the fighters involved.</param>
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
            var allSorted = list;
            foreach (var entry in group.Priorities) list = PriorTargets(list, entry, user, allSorted);
            chosen.AddRange(group.Count == TargetRule.All ? list : list.Take(group.Count));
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

    private static void FilterTargets(List<BattleProperties> list, TargetRule.Entry entry, BattleProperties user, TriggerSkillNode? trigger) =>
        list.RemoveAll(fighter => !Passes(fighter, entry, user, trigger));

    private static bool Passes(BattleProperties fighter, TargetRule.Entry entry, BattleProperties user, TriggerSkillNode? trigger)
    {
        switch (entry.type)
        {
            case ResultTargetCondition.Trigger: return IsInTrigger(fighter, entry, trigger);
            case ResultTargetCondition.BuffId: return fighter.buffControl.HaveBuff(entry.Int(0));
            case ResultTargetCondition.Job: return fighter.GetJob() == entry.Int(0);
            case ResultTargetCondition.Prop: // stat:direction:limit, where direction 1 is "at least" and 0 "at most"
                float stat = fighter[entry.Stat(0)], limit = entry.Float(2);
                return entry[1] == "1" ? stat >= limit : stat <= limit;
            case ResultTargetCondition.Row: return IsInLine(fighter.Row, entry, user.Row);
            case ResultTargetCondition.Cloumn: return IsInLine(fighter.Column, entry, user.Column);
            case ResultTargetCondition.Dead: return entry[0] switch { "0" => !fighter.isDead, "1" => fighter.isDead, _ => true };
            case ResultTargetCondition.Side: // 0: the user's side, 1: the other
                bool isWantedOnUsersSide = entry[0] == "0";
                return (fighter.side == user.side) == isWantedOnUsersSide;
            case ResultTargetCondition.Self: // 0: all but the user, 1: only the user
                bool isUserWanted = entry[0] != "0";
                return (fighter == user) == isUserWanted;
            default: return true;
        }
    }

    /// <summary>Sorts the fighters that match the entry to the front, and otherwise keeps the order.</summary>
    private static void SortTargets(List<BattleProperties> list, TargetRule.Entry entry, BattleProperties user, TriggerSkillNode? trigger)
    {
        if (list.Count < 2) return;
        // An insertion sort, because List.Sort doesn't keep the order of equal fighters. Low keys come first.
        Span<float> keys = stackalloc float[list.Count];
        for (int i = 0; i < list.Count; i++)
        {
            var fighter = list[i];
            float key = SortKey(fighter, entry, user, trigger);
            int place = i;
            for (; place > 0 && keys[place - 1] > key; place--)
            {
                keys[place] = keys[place - 1];
                list[place] = list[place - 1];
            }
            keys[place] = key;
            list[place] = fighter;
        }
    }

    private static float SortKey(BattleProperties fighter, TargetRule.Entry entry, BattleProperties user, TriggerSkillNode? trigger)
    {
        switch (entry.type)
        {
            case ResultTargetCondition.Prop: // stat:direction, where direction 1 puts the highest value first
                float stat = fighter[entry.Stat(0)];
                return entry[1] == "1" ? -stat : stat;
            // Other values than "no" and "yes" leave the order as it is.
            case ResultTargetCondition.Dead or ResultTargetCondition.Self when entry[0] is not ("0" or "1"): return 0;
            default: return Passes(fighter, entry, user, trigger) ? 0 : 1;
        }
    }

    /// <summary>The fighters that a priority prefers; if there are none, the list stays as it is.</summary>
    /// <param name="allSorted">The fighters before any priority. A priority for the dead or living goes back to them if it finds none.</param>
    private static List<BattleProperties> PriorTargets(List<BattleProperties> list, TargetRule.Entry entry,
        BattleProperties user, List<BattleProperties> allSorted)
    {
        switch (entry.type)
        {
            case ResultTargetCondition.Job: return Preferred(list, fighter => fighter.GetJob() == entry.Int(0)) ?? list;
            case ResultTargetCondition.Row: return PriorLine(list, entry, user, FieldPlan.Row, RowOrder, "Row");
            case ResultTargetCondition.Cloumn: return PriorLine(list, entry, user, FieldPlan.Column, ColumnOrder, "Column");
            case ResultTargetCondition.Dead:
                if (entry[0] is not ("0" or "1")) return allSorted;
                return Preferred(list, fighter => fighter.isDead == (entry[0] == "1")) ?? allSorted;
            case ResultTargetCondition.Self: return Preferred(list, fighter => (fighter == user) == (entry[0] == "1")) ?? list;
            default: return list;
        }
    }

    /// <summary>The fighters that are wanted; null if there are none.</summary>
    private static List<BattleProperties>? Preferred(List<BattleProperties> list, Predicate<BattleProperties> isWanted)
    {
        var found = list.FindAll(isWanted);
        return found.Count > 0 ? found : null;
    }

    /// <param name="lineOf">The row or the column of a seat.</param>
    /// <param name="order">The order in which the lines are tried if the preferred one is empty.</param>
    private static List<BattleProperties> PriorLine(
        List<BattleProperties> list, TargetRule.Entry entry, BattleProperties user, Func<int, int> lineOf, int[] order, string name)
    {
        List<BattleProperties> Line(int line) => list.FindAll(fighter => lineOf(fighter.seatId) == line);

        if (entry.Values is [FullestLine, ..]) return PriorRoleCount([Line(0), Line(1), Line(2)]);
        if (entry.Values is [HealthiestLine, ..]) return PriorRoleHp([Line(0), Line(1), Line(2)], user.Fight) ?? list;
        if (Preferred(list, fighter => IsInLine(lineOf(fighter.seatId), entry, lineOf(user.seatId))) is { } wanted) return wanted;
        foreach (int line in order)
            if (Line(line) is { Count: > 0 } other) return other;
        user.Fight.Note($"优先级筛选按照:{name} 筛选未找到目标");
        return list;
    }

    /// <summary>The line with the most fighters. If lines are equal, the last one is chosen.</summary>
    private static List<BattleProperties> PriorRoleCount(List<BattleProperties>[] lines) =>
        lines.Aggregate((best, line) => line.Count >= best.Count ? line : best);

    /// <summary>The line with the most health. If lines are equal, the first one is chosen; null when no line has any health.</summary>
    private static List<BattleProperties>? PriorRoleHp(List<BattleProperties>[] lines, Fight fight)
    {
        static float Health(List<BattleProperties> line) => line.Sum(f => f[PropType.Hp]);

        var healthiest = lines.MaxBy(Health)!;
        if (Health(healthiest) > 0) return healthiest;
        fight.Note($"获取生命值最多的排列失败");
        return null;
    }

    /// <summary>Whether the entry names this line. It counts lines from 1; 0 is the line of the user.</summary>
    private static bool IsInLine(int line, TargetRule.Entry entry, int userLine)
    {
        foreach (int wanted in entry.Values)
            if (line == (wanted == 0 ? userLine : wanted - 1)) return true;
        return false;
    }

    /// <summary>Whether the fighter caused the event that triggered the skill (1), or was affected by it (0).</summary>
    private static bool IsInTrigger(BattleProperties fighter, TargetRule.Entry entry, TriggerSkillNode? trigger)
    {
        if (trigger?.reference is not { } reference) return false;
        return (entry[0] == "1" ? reference.trigger : reference.relative).Contains(fighter);
    }
}
