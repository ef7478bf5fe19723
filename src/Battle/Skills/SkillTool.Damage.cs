namespace Toybox.Battle;

/// <summary>The formulas of a fight, and the choice of targets.</summary>
public static partial class SkillTool
{
    private const float CampHit = 0.2f, CampHurt = 0.25f;

    /// <summary>Camp 1 beats 2, 2 beats 3, 3 beats 1.</summary>
    public static bool HasCampAdvantage(int attacker, int target) => (attacker, target) is (1, 2) or (2, 3) or (3, 1);

    public static void DoHurt(BattleProperties target, CellRule<ResultType> effect, OutcomeResultInfo outcome) =>
        Strike(target, OnComputeHurt(BaseAmount(effect, outcome), outcome, effect.type), outcome);

    /// <summary>The total is split among all targets of the skill; each share has a limit.</summary>
    public static void DoShareHurt(BattleProperties target, int count, CellRule<ResultType> effect, OutcomeResultInfo outcome)
    {
        float stat = outcome[effect.Stat(0)];
        float share = Math.Min(stat * effect.Float(2), stat * effect.Float(1) / Math.Max(1, count));
        Strike(target, OnComputeHurt(share, outcome, effect.type), outcome);
    }

    /// <summary>True damage: always hits, and only the target's buffs can reduce it.</summary>
    public static void DoRealHurt(BattleProperties target, CellRule<ResultType> effect, OutcomeResultInfo outcome)
    {
        outcome.hurtType = HurtType.Real;
        Strike(target, outcome[effect.Stat(0)] * effect.Float(1), outcome);
    }

    public static void DoRestore(BattleProperties target, CellRule<ResultType> effect, OutcomeResultInfo outcome)
    {
        // A heal that follows a hit may depend on the damage done, which is stat 28.
        if (outcome.stageType == ResultStage.Other)
            outcome.tempProp.Add(PropType.FinalHurt, outcome.outcomeNode!.BaseValue(outcome.times));
        float heal = BaseAmount(effect, outcome) * OnTreat(outcome) * OnCrtHurt(outcome) * SkillPower(outcome);
        outcome.value = heal;
        outcome.extraValue = 0;
        // A heal of 0, for example after a hit without damage, is neither shown nor counted.
        if (heal != 0) target.DoReviseHp(heal, outcome);
    }

    private static void Strike(BattleProperties target, float amount, OutcomeResultInfo outcome) =>
        target.DoReviseHp(CheckHurt(target, -amount, outcome), outcome);

    /// <summary>The cell is stat:ratio[:flat[:capStat:capRatio]].</summary>
    private static float BaseAmount(CellRule<ResultType> p, OutcomeResultInfo outcome)
    {
        float amount = outcome[p.Stat(0)] * (p.Float(1) + outcome[PropType.Hurt_correct]);
        if (p.prop.Length is 3 or >= 5) amount += p.Int(2);
        return p.prop.Length >= 5 ? Math.Min(amount, outcome[p.Stat(3)] * p.Float(4)) : amount;
    }

    public static float OnComputeHurt(float amount, OutcomeResultInfo outcome, ResultType type)
    {
        if (!OnHit(outcome))
        {
            outcome.hurtType = HurtType.Out;
            outcome.value = 0;
            return 0;
        }
        outcome.hurtType = OnCrt(outcome) ? HurtType.Crt : HurtType.Ordinary;
        return OnDefRatio(outcome) * amount * OnRatioA(outcome, type) * OnCrtHurt(outcome) * OnFinalHurt(outcome) * SkillPower(outcome);
    }

    /// <summary>Applies the target's buffs to the damage.</summary>
    public static float CheckHurt(BattleProperties target, float value, OutcomeResultInfo outcome)
    {
        outcome.extraValue = 0;
        var buffs = target.buffControl;
        if (buffs.IsImmuneToHurt())
        {
            target.Fight.Publish(new WordShown(target, WordStatus.Immune));
            return 0;
        }
        value = buffs.DoReboundHurt(value, outcome);
        value = buffs.DoAbsorbHurt(value, outcome);
        value = buffs.DoOffsetHurt(value);
        value = buffs.DoExtraHurt(value, outcome);
        value = buffs.DoShareHurt(value, outcome);
        value = buffs.DoShareEqually(value, outcome);
        value = buffs.DoReduceCrt(value, outcome);
        buffs.DoAttackRestore(value, outcome);
        return value;
    }

    private static bool OnHit(OutcomeResultInfo o) =>
        Roll(o) < Math.Max(0, o[PropType.Hit] + OnCampHit(o) - o.carrier[PropType.Avd]);

    private static bool OnCrt(OutcomeResultInfo o)
    {
        if (!o.sponsor!.buffControl.CheckBuffStatus(BuffResultType.Seal))
            return Roll(o) < Math.Max(0, o[PropType.Crt] - o.carrier[PropType.Crt_Def]);
        o.carrier.Fight.Note($"log:{o.sponsor.Name} 被封印 暴击判定失败。");
        return false;
    }

    /// <summary>At least a tenth of the damage is always blocked, even without any defence.</summary>
    private static float OnDefRatio(OutcomeResultInfo o)
    {
        float def = Math.Max(0, o.carrier[PropType.Def] * (1 - Math.Min(1, o[PropType.Ignore_def_pre])) - o[PropType.Ignore_def]);
        return 1 - Math.Max(0.1f, def / (def + 598 + 2 * o.carrier.level));
    }

    private static float OnRatioA(OutcomeResultInfo o, ResultType type) =>
        Math.Max(0, 1 + OnAttributeHurt(o, type) + OnHurt(o) + OnCampHurt(o) - OnCrtReduce(o));

    private static float OnAttributeHurt(OutcomeResultInfo o, ResultType type) => type is ResultType.PhysHurt or ResultType.SharePhysHurt
        ? o[PropType.Atk_add] - o.carrier[PropType.Atk_reduce]
        : o[PropType.Matk_add] - o.carrier[PropType.Matk_reduce];

    private static float OnHurt(OutcomeResultInfo o) => Math.Min(0.45f, o[PropType.Hurt_add]) - Math.Min(0.55f, o.carrier[PropType.Hurt_reduce]);

    private static float OnCampHit(OutcomeResultInfo o) => HasAdvantage(o) ? CampHit : 0;

    private static float OnCampHurt(OutcomeResultInfo o) => HasAdvantage(o) ? CampHurt : 0;

    private static float OnCrtReduce(OutcomeResultInfo o) => o.hurtType == HurtType.Crt ? o.carrier[PropType.Crthurt_reduce] : 0;

    private static float OnCrtHurt(OutcomeResultInfo o) => o.hurtType == HurtType.Crt ? Math.Min(2.5f, o[PropType.Crthurt_add]) : 1;

    private static float OnFinalHurt(OutcomeResultInfo o) =>
        Math.Max(0, 1 + o[PropType.FinalHurt_add] - o.carrier[PropType.FinalHurt_reduce]);

    private static float OnTreat(OutcomeResultInfo o) =>
        Math.Max(0, 1 + o[PropType.Treat_add] + o.carrier[PropType.Treat_add] - o[PropType.Treat_reduce] - o.carrier[PropType.Treat_reduce]);

    /// <summary>Whether a control buff is applied. All control buffs of one effect share the roll.</summary>
    public static bool OnControl(OutcomeResultInfo o)
    {
        if (o.randomFloat < 0) o.randomFloat = Roll(o);
        return o.randomFloat < Math.Max(0, (o.result?.Probability ?? 0) + o[PropType.Control_hit] - o.carrier[PropType.Control_def]);
    }

    public static bool OnControl(BattleProperties? sponsor, BattleProperties carrier, float baseProb) =>
        carrier.Fight.Dice.Value() < Math.Max(0, baseProb + (sponsor?[PropType.Control_hit] ?? 0) - carrier[PropType.Control_def]);

    private static float Roll(OutcomeResultInfo o) => o.carrier.Fight.Dice.Value();
    private static bool HasAdvantage(OutcomeResultInfo o) => HasCampAdvantage(o.sponsor!.build.Camp, o.carrier.build.Camp);
    private static float SkillPower(OutcomeResultInfo o) => o.carrier.Fight.Tables.SkillPower(o.sponsor!.level);
}
