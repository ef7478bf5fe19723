namespace Toybox.Battle;

public abstract partial class BaseSkillControl
{
    /// <summary>The place of the first condition that isn't met; nothing when all are.</summary>
    private int? FirstFailed(CellRule<ResultCondition>[] conditions, float probability, OutcomeResultInfo record)
    {
        for (int i = 0; i < conditions.Length; i++)
            if (!CheckTriggerExtra(conditions[i], probability, record)) return i;
        return null;
    }

    /// <summary>Every condition rolls on its own. They all look at the fighter that was hit.</summary>
    private bool CheckTriggerExtra(CellRule<ResultCondition> p, float probability, OutcomeResultInfo record)
    {
        var target = record.carrier;
        bool luck = Fight.Dice.Value() <= probability;
        bool isHit = HurtTypeOf(target, curResultTimes) != HurtType.Out;
        return p.type switch
        {
            ResultCondition.None => true,
            ResultCondition.HitPro => luck && isHit,
            ResultCondition.HitProCondition => isHit && CheckHitPropCondition(p, record),
            ResultCondition.HitMorHpPer => luck && isHit && CheckHitProp(p, record),
            ResultCondition.HitWithCrt => luck && record.hurtType == HurtType.Crt,
            ResultCondition.OtherResult => luck && record.outcomeNode!.ExtraHurt(p.Int(0)) > 0 == (p[1] != "0"),
            ResultCondition.AtkTimes => luck && (p[0] == "0" || p.Int(0) - 1 == curResultTimes)
                && HurtTypeOf(target, curResultTimes) > 0 == (p[1] != "0"),
            ResultCondition.TargetDead => luck && target.isDead,
            ResultCondition.WithBuff => luck && HasStacks(target.buffControl.GetBuff(p.Int(0)), p.Int(1)),
            ResultCondition.SeatRow => luck && roleInfo.Row == p.Int(0),
            _ => false,
        };
    }

    private HurtType HurtTypeOf(BattleProperties target, int blow) => Outcome(blow).Find(target)?.BaseHurt() ?? HurtType.None;

    private static bool HasStacks(BuffNode? node, int wanted) =>
        wanted == 0 ? node is null || node.overlayCount == 0 : node is not null && node.overlayCount >= wanted;

    private static bool CheckHitProp(CellRule<ResultCondition> p, OutcomeResultInfo record) => Compare(record.carrier[p.Stat(0)], p[1], p.Float(2));

    private bool CheckHitPropCondition(CellRule<ResultCondition> p, OutcomeResultInfo record) => Fight.Dice.Value() <= HitPropChance(p, record);

    private static float HitPropChance(CellRule<ResultCondition> p, OutcomeResultInfo record)
    {
        if (p.Stat(0) != PropType.Job) return p.Float(Compare(record.carrier[p.Stat(0)], p[1], record[p.Stat(0)]) ? 2 : 3);
        bool isJob = record.carrier.GetJob() == p.Int(4);
        return p[1] switch
        {
            "2" => p.Float(isJob ? 2 : 3),
            "3" => p.Float(isJob ? 3 : 2),
            _ => -1,
        };
    }

    private static bool Compare(float a, string how, float b) => how switch
    {
        "0" => a < b,
        "1" => a > b,
        "2" => a == b,
        _ => a != b,
    };
}
