namespace Toybox.Battle;

// The conditions of extra results, and of the first effects that a result can have. "record" is the effect that they look at.
public abstract partial class BaseSkillControl
{
    /// <summary>The index of the first condition that isn't met; null when all are met.</summary>
    private int? FirstFailed(CellRule<ResultCondition>[] conditions, float probability, OutcomeResultInfo record)
    {
        for (int i = 0; i < conditions.Length; i++)
            if (!CheckTriggerExtra(conditions[i], probability, record)) return i;
        return null;
    }

    /// <summary>Every condition makes its own roll. They all look at the fighter that was hit.</summary>
    private bool CheckTriggerExtra(CellRule<ResultCondition> cell, float probability, OutcomeResultInfo record)
    {
        var target = record.carrier;
        // Always rolled, even if the condition doesn't need it: otherwise the same seed would give another fight.
        bool isLucky = Fight.Dice.Value() <= probability;
        if (cell.type == ResultCondition.None) return true;
        if (cell.type == ResultCondition.HitProCondition) return HasHit(target) && CheckHitPropCondition(cell, record);
        return isLucky && cell.type switch
        {
            ResultCondition.HitPro => HasHit(target),
            ResultCondition.HitMorHpPer => HasHit(target) && CheckHitProp(cell, record),
            ResultCondition.HitWithCrt => record.hurtType == HurtType.Crt,
            // index:wanted, where "wanted" is 0 if the extra result must not have taken place
            ResultCondition.OtherResult => HasLanded(record.outcomeNode!.ExtraHurt(cell.Int(0))) == (cell[1] != "0"),
            ResultCondition.AtkTimes => IsHitNumber(cell, target),
            ResultCondition.TargetDead => target.isDead,
            // buffId:stacks
            ResultCondition.WithBuff => HasStacks(target.buffControl.GetBuff(cell.Int(0)), cell.Int(1)),
            // The row of the skill's user, from 0.
            ResultCondition.SeatRow => roleInfo.Row == cell.Int(0),
            _ => false,
        };
    }

    /// <summary>False if the current hit on this fighter has missed.</summary>
    private bool HasHit(BattleProperties target) => HurtTypeOf(target, curResultTimes) != HurtType.Out;

    /// <summary>False if the effect has missed, or hasn't been applied yet.</summary>
    private static bool HasLanded(HurtType hurtType) => hurtType > HurtType.Out;

    private HurtType HurtTypeOf(BattleProperties target, int blow) => Outcome(blow).Find(target)?.BaseHurt() ?? HurtType.None;

    /// <summary>The cell is number:wanted. Number 0 is any hit; "wanted" is 0 if the hit must have missed.</summary>
    private bool IsHitNumber(CellRule<ResultCondition> cell, BattleProperties target)
    {
        bool isThisHit = cell[0] == "0" || cell.Int(0) - 1 == curResultTimes;
        return isThisHit && HasLanded(HurtTypeOf(target, curResultTimes)) == (cell[1] != "0");
    }

    /// <summary>Whether the buff has this many stacks. If 0 is wanted, the fighter must not have the buff.</summary>
    private static bool HasStacks(BuffNode? node, int wanted)
    {
        int stacks = node?.overlayCount ?? 0;
        return wanted == 0 ? stacks == 0 : stacks >= wanted;
    }

    /// <summary>The cell is stat:comparison:value, for the stat of the fighter that was hit.</summary>
    private static bool CheckHitProp(CellRule<ResultCondition> cell, OutcomeResultInfo record) =>
        Compare(record.carrier[cell.Stat(0)], cell[1], cell.Float(2));

    private bool CheckHitPropCondition(CellRule<ResultCondition> cell, OutcomeResultInfo record) =>
        Fight.Dice.Value() <= HitPropChance(cell, record);

    /// <summary>
    /// The cell is stat:comparison:chanceIfTrue:chanceIfFalse. It compares the stat of the fighter that was hit with the user's. For the job,
    /// a fifth number is the job to compare with.
    /// </summary>
    private static float HitPropChance(CellRule<ResultCondition> cell, OutcomeResultInfo record)
    {
        const int ifTrue = 2, ifFalse = 3;
        var stat = cell.Stat(0);
        if (stat != PropType.Job) return cell.Float(Compare(record.carrier[stat], cell[1], record[stat]) ? ifTrue : ifFalse);
        bool isJob = record.carrier.GetJob() == cell.Int(4);
        return cell[1] switch
        {
            "2" => cell.Float(isJob ? ifTrue : ifFalse),
            "3" => cell.Float(isJob ? ifFalse : ifTrue),
            _ => -1, // Other comparisons make no sense for a job, so they never succeed.
        };
    }

    private static bool Compare(float a, string comparison, float b) => comparison switch
    {
        "0" => a < b,
        "1" => a > b,
        "2" => a == b,
        _ => a != b,
    };
}
