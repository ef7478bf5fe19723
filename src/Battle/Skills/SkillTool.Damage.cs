namespace Toybox.Battle;

/// <summary>
/// The formulas of a fight, and the choice of targets. In a formula, outcome[stat] is the attacker's stat for this hit, and
/// outcome.carrier[stat] the target's. Stats are fractions: 0.2 is 20 %.
/// </summary>
public static partial class SkillTool
{
    /// <summary>What a camp with an advantage adds to the chance to hit, and to the damage.</summary>
    private const float CampHit = 0.2f, CampHurt = 0.25f;

    /// <summary>Camp 1 beats 2, 2 beats 3, 3 beats 1.</summary>
    public static bool HasCampAdvantage(int attacker, int target) => (attacker, target) is (1, 2) or (2, 3) or (3, 1);

    /// <summary>Physical or magic damage.</summary>
    public static void DoHurt(BattleProperties target, CellRule<ResultType> effect, OutcomeResultInfo outcome) =>
        Strike(target, OnComputeHurt(BaseAmount(effect, outcome), outcome, effect.type), outcome);

    /// <summary>Damage that is split among all targets of the skill. The cell is stat:totalRatio:maxRatioPerTarget.</summary>
    public static void DoShareHurt(BattleProperties target, int count, CellRule<ResultType> effect, OutcomeResultInfo outcome)
    {
        float stat = outcome[effect.Stat(0)];
        float share = Math.Min(stat * effect.Float(2), stat * effect.Float(1) / Math.Max(1, count));
        Strike(target, OnComputeHurt(share, outcome, effect.type), outcome);
    }

    /// <summary>True damage: always hits, and only the target's buffs can reduce it. The cell is stat:ratio.</summary>
    public static void DoRealHurt(BattleProperties target, CellRule<ResultType> effect, OutcomeResultInfo outcome)
    {
        outcome.hurtType = HurtType.Real;
        Strike(target, outcome[effect.Stat(0)] * effect.Float(1), outcome);
    }

    /// <summary>Heals the target.</summary>
    public static void DoRestore(BattleProperties target, CellRule<ResultType> effect, OutcomeResultInfo outcome)
    {
        // A heal that follows a hit can be a share of the damage of that hit. The damage is looked up by the index of the extra result, so such a
        // heal must be the skill's first extra result.
        if (outcome.stageType == ResultStage.Other)
            outcome.tempProp.Add(PropType.FinalHurt, outcome.outcomeNode!.BaseValue(outcome.times));
        // A heal makes no roll for a critical hit. It can only follow a critical first effect of the same result.
        float heal = BaseAmount(effect, outcome) * OnTreat(outcome) * OnCrtHurt(outcome) * SkillPower(outcome);
        outcome.value = heal;
        outcome.extraValue = 0;
        // A heal of 0, for example after a hit without damage, is neither shown nor counted.
        if (heal != 0) target.DoReviseHp(heal, outcome);
    }

    /// <summary>Does the damage. It is a positive amount here, but a negative change of health.</summary>
    private static void Strike(BattleProperties target, float amount, OutcomeResultInfo outcome) =>
        target.DoReviseHp(CheckHurt(target, -amount, outcome), outcome);

    /// <summary>
    /// The cell is stat:ratio, stat:ratio:flat or stat:ratio:flat:capStat:capRatio. The cap is the highest amount. The attacker's Hurt_correct
    /// is added to the ratio.
    /// </summary>
    private static float BaseAmount(CellRule<ResultType> cell, OutcomeResultInfo outcome)
    {
        bool hasCap = cell.prop.Length >= 5, hasFlat = cell.prop.Length == 3 || hasCap;
        float amount = outcome[cell.Stat(0)] * (cell.Float(1) + outcome[PropType.Hurt_correct]);
        if (hasFlat) amount += cell.Int(2);
        return hasCap ? Math.Min(amount, outcome[cell.Stat(3)] * cell.Float(4)) : amount;
    }

    /// <summary>Rolls whether the attack hits and is critical, and returns its damage before the target's buffs.</summary>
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

    /// <summary>Applies the target's buffs to the damage, in this order.</summary>
    /// <param name="value">The change of health, which is negative.</param>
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

    /// <summary>Whether the attack hits.</summary>
    private static bool OnHit(OutcomeResultInfo o) =>
        Roll(o) < Math.Max(0, o[PropType.Hit] + OnCampHit(o) - o.carrier[PropType.Avd]);

    /// <summary>Whether the hit is critical.</summary>
    private static bool OnCrt(OutcomeResultInfo o)
    {
        if (!o.sponsor!.buffControl.CheckBuffStatus(BuffResultType.Seal))
            return Roll(o) < Math.Max(0, o[PropType.Crt] - o.carrier[PropType.Crt_Def]);
        o.carrier.Fight.Note($"log:{o.sponsor.Name} 被封印 暴击判定失败。");
        return false;
    }

    /// <summary>
    /// The factor of the target's defence. It always blocks at least a tenth of the damage. At level 1, a defence of 600 blocks half of it.
    /// </summary>
    private static float OnDefRatio(OutcomeResultInfo o)
    {
        float def = Math.Max(0, o.carrier[PropType.Def] * (1 - Math.Min(1, o[PropType.Ignore_def_pre])) - o[PropType.Ignore_def]);
        return 1 - Math.Max(0.1f, def / (def + 598 + 2 * o.carrier.level));
    }

    /// <summary>The factor of all bonuses and reductions that are added up.</summary>
    private static float OnRatioA(OutcomeResultInfo o, ResultType type) =>
        Math.Max(0, 1 + OnAttributeHurt(o, type) + OnHurt(o) + OnCampHurt(o) - OnCrtReduce(o));

    /// <summary>The bonuses and reductions for physical or magic damage.</summary>
    private static float OnAttributeHurt(OutcomeResultInfo o, ResultType type) => type is ResultType.PhysHurt or ResultType.SharePhysHurt
        ? o[PropType.Atk_add] - o.carrier[PropType.Atk_reduce]
        : o[PropType.Matk_add] - o.carrier[PropType.Matk_reduce];

    /// <summary>The bonuses and reductions for any damage. They count up to a limit.</summary>
    private static float OnHurt(OutcomeResultInfo o) => Math.Min(0.45f, o[PropType.Hurt_add]) - Math.Min(0.55f, o.carrier[PropType.Hurt_reduce]);

    private static float OnCampHit(OutcomeResultInfo o) => HasAdvantage(o) ? CampHit : 0;

    private static float OnCampHurt(OutcomeResultInfo o) => HasAdvantage(o) ? CampHurt : 0;

    /// <summary>What the target takes off a critical hit.</summary>
    private static float OnCrtReduce(OutcomeResultInfo o) => o.hurtType == HurtType.Crt ? o.carrier[PropType.Crthurt_reduce] : 0;

    /// <summary>The factor of a critical hit.</summary>
    private static float OnCrtHurt(OutcomeResultInfo o) => o.hurtType == HurtType.Crt ? Math.Min(2.5f, o[PropType.Crthurt_add]) : 1;

    private static float OnFinalHurt(OutcomeResultInfo o) =>
        Math.Max(0, 1 + o[PropType.FinalHurt_add] - o.carrier[PropType.FinalHurt_reduce]);

    /// <summary>The factor of the healing bonuses of both fighters.</summary>
    private static float OnTreat(OutcomeResultInfo o) =>
        Math.Max(0, 1 + o[PropType.Treat_add] + o.carrier[PropType.Treat_add] - o[PropType.Treat_reduce] - o.carrier[PropType.Treat_reduce]);

    /// <summary>Whether a control buff is applied. All control buffs of one effect share the roll.</summary>
    public static bool OnControl(OutcomeResultInfo o)
    {
        if (o.randomFloat < 0) o.randomFloat = Roll(o);
        return o.randomFloat < Math.Max(0, (o.result?.Probability ?? 0) + o[PropType.Control_hit] - o.carrier[PropType.Control_def]);
    }

    /// <summary>The same for a control buff that comes from another buff instead of an effect.</summary>
    public static bool OnControl(BattleProperties? sponsor, BattleProperties carrier, float baseProb) =>
        carrier.Fight.Dice.Value() < Math.Max(0, baseProb + (sponsor?[PropType.Control_hit] ?? 0) - carrier[PropType.Control_def]);

    private static float Roll(OutcomeResultInfo o) => o.carrier.Fight.Dice.Value();
    private static bool HasAdvantage(OutcomeResultInfo o) => HasCampAdvantage(o.sponsor!.build.Camp, o.carrier.build.Camp);
    private static float SkillPower(OutcomeResultInfo o) => o.carrier.Fight.Tables.SkillPower(o.sponsor!.level);
}
