namespace Toybox.Battle;

public sealed partial class BattleProperties
{
    /// <summary>Changes the health by a skill; a negative value is damage. The result is stored in the outcome.</summary>
    public void DoReviseHp(float value, OutcomeResultInfo outcome)
    {
        if (isDead)
        {
            Fight.Note($"玩家已死亡 受到的伤害无效。");
            ShowFigure(value, outcome, outcome.sponsor);
            return;
        }
        // On the test bench fighters keep at least one point of health.
        float least = Fight.IsTest ? Math.Min(1, prop[PropType.Hp]) : 0;
        Change(value, outcome.sponsor, least);
        ShowFigure(value, outcome, outcome.sponsor);
        if (outcome.extraValue != 0)
        {
            Change(-outcome.extraValue, outcome.sponsor, least);
            ShowFigure(-outcome.extraValue, null, outcome.sponsor);
        }
        outcome.value = value;

        if (this[PropType.Hp] <= 0)
        {
            outcome.isKill = true;
            Die(outcome);
        }
        else if (value <= 0)
        {
            Fight.Publish(new WasHit(this, outcome.hurtType));
            buffControl.OnBeAttack(outcome);
            TriggerSkill(TriggerType.OnBeHurt, outcome);
            TriggerSkill(TriggerType.HpPercent, outcome);
        }
    }

    /// <summary>Changes the health by a buff.</summary>
    /// <param name="credit">The fighter whose statistics count it when there is no sponsor.</param>
    public void DoReviseHp(float value, BattleProperties? sponsor, BattleProperties? credit = null)
    {
        if (isDead) return;
        Change(value, sponsor ?? credit);
        ShowFigure(value, null, sponsor ?? credit);
        if (this[PropType.Hp] > 0 && value >= 0) return;

        var outcome = new OutcomeResultInfo(sponsor, this) { hurtType = HurtType.Ordinary, value = value };
        if (this[PropType.Hp] <= 0) Die(outcome);
        else TriggerSkill(TriggerType.HpPercent, outcome);
    }

    /// <summary>Revives or heals the fighter directly, without the rules for healing.</summary>
    public void Revive(float health)
    {
        prop[PropType.Hp] = Math.Min(prop[PropType.Hp] + health, this[PropType.MaxHp]);
        if (!isDead)
        {
            Fight.Publish(new HpChanged(this, health, null, prop[PropType.Hp], this[PropType.MaxHp], null, null));
            return;
        }
        isDead = isDoDead = false;
        Fight.Publish(new Revived(this, prop[PropType.Hp]));
    }

    /// <summary>Announces a death, once.</summary>
    internal void CheckDead()
    {
        if (!isDead || isDoDead) return;
        isDoDead = true;
        Fight.Publish(new Died(this));
        buffControl.DeadClear();
        Fight.OnDead(this);
    }

    private void Die(OutcomeResultInfo outcome)
    {
        isDead = true;
        if (outcome.sponsor is { } killer && killer != this) killer.Totals.Kills++;
        TriggerSkill(TriggerType.Dead, outcome);
    }

    private void Change(float value, BattleProperties? sponsor, float least = 0)
    {
        float before = prop[PropType.Hp];
        prop[PropType.Hp] = Math.Clamp(before + value, least, Math.Max(least, this[PropType.MaxHp]));
        float done = prop[PropType.Hp] - before;
        if (done < 0)
        {
            Totals.Taken -= done;
            if (sponsor is not null) sponsor.Totals.Damage -= done;
        }
        else if (sponsor is not null) sponsor.Totals.Healing += done;
    }

    private void ShowFigure(float value, OutcomeResultInfo? outcome, BattleProperties? sponsor) =>
        Fight.Publish(new HpChanged(this, value, FigureOf(value, outcome), prop[PropType.Hp], this[PropType.MaxHp], sponsor, outcome?.skill));

    private static WordStatus? FigureOf(float value, OutcomeResultInfo? outcome) => (value, outcome?.hurtType) switch
    {
        (_, HurtType.Out) => WordStatus.Avd,
        (0, _) => null,
        ( < 0, HurtType.Crt) => WordStatus.HurtCrt,
        ( < 0, _) => WordStatus.Hurt,
        (_, HurtType.Crt) => WordStatus.TreatCrt,
        _ => WordStatus.Treat,
    };
}
