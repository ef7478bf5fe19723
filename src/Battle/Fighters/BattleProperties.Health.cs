namespace Toybox.Battle;

// Health and death. prop[PropType.Hp] is the stored health; this[PropType.Hp] includes bonuses from buffs.
public sealed partial class BattleProperties
{
    /// <summary>Changes the health by a skill; a negative value is damage. The result is stored in the outcome.</summary>
    public void DoReviseHp(float value, OutcomeResultInfo outcome)
    {
        if (isDead)
        {
            // The hit has no effect, but its number is still shown.
            Fight.Note($"玩家已死亡 受到的伤害无效。");
            ShowFigure(value, outcome, outcome.sponsor);
            return;
        }
        // On the test bench fighters keep at least one point of health.
        float minHealth = Fight.IsTest ? Math.Min(1, prop[PropType.Hp]) : 0;
        ChangeHealth(value, outcome.sponsor, minHealth);
        ShowFigure(value, outcome, outcome.sponsor);
        if (outcome.extraValue != 0)
        {
            ChangeHealth(-outcome.extraValue, outcome.sponsor, minHealth);
            // Shown as the damage of a buff, so it isn't marked as critical.
            ShowFigure(-outcome.extraValue, outcome: null, outcome.sponsor);
        }
        outcome.value = value;

        if (this[PropType.Hp] <= 0)
        {
            outcome.isKill = true;
            Die(outcome);
        }
        else if (value <= 0) // 0 is an attack that has missed or did no damage.
        {
            Fight.Publish(new WasHit(this, outcome.hurtType));
            buffControl.OnBeAttack(outcome);
            TriggerByEffect(TriggerType.OnBeHurt, outcome);
            TriggerByEffect(TriggerType.HpPercent, outcome);
        }
    }

    /// <summary>Changes the health by a buff.</summary>
    /// <param name="sponsor">The fighter whom triggered passives can choose as a target; null for none.</param>
    /// <param name="credit">Without a sponsor, the fighter whose statistics count the change.</param>
    public void DoReviseHp(float value, BattleProperties? sponsor, BattleProperties? credit = null)
    {
        if (isDead) return;
        ChangeHealth(value, sponsor ?? credit);
        ShowFigure(value, outcome: null, sponsor ?? credit);
        if (this[PropType.Hp] > 0 && value >= 0) return;

        var outcome = new OutcomeResultInfo(sponsor, this) { hurtType = HurtType.Ordinary, value = value };
        if (this[PropType.Hp] <= 0) Die(outcome);
        else TriggerByEffect(TriggerType.HpPercent, outcome);
    }

    /// <summary>Revives or heals the fighter directly, without the rules for healing.</summary>
    public void Revive(float health)
    {
        prop[PropType.Hp] = Math.Min(prop[PropType.Hp] + health, this[PropType.MaxHp]);
        if (!isDead)
        {
            Fight.Publish(new HpChanged(this, health, NumberKind: null, prop[PropType.Hp], this[PropType.MaxHp], By: null, Skill: null));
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
        TriggerByEffect(TriggerType.Dead, outcome);
    }

    /// <summary>Changes the health within its limits, and counts the real change in the statistics.</summary>
    private void ChangeHealth(float value, BattleProperties? sponsor, float minHealth = 0)
    {
        float before = prop[PropType.Hp];
        prop[PropType.Hp] = Math.Clamp(before + value, minHealth, Math.Max(minHealth, this[PropType.MaxHp]));
        float change = prop[PropType.Hp] - before;
        if (change < 0)
        {
            Totals.Taken -= change;
            if (sponsor is not null) sponsor.Totals.Damage -= change;
        }
        else if (sponsor is not null) sponsor.Totals.Healing += change;
    }

    /// <summary>Shows the change of health as a number over the fighter.</summary>
    private void ShowFigure(float value, OutcomeResultInfo? outcome, BattleProperties? sponsor)
    {
        var kind = NumberKindOf(value, outcome?.hurtType);
        Fight.Publish(new HpChanged(this, value, kind, prop[PropType.Hp], this[PropType.MaxHp], sponsor, outcome?.skill));
    }

    private static WordStatus? NumberKindOf(float value, HurtType? hurtType)
    {
        if (hurtType == HurtType.Out) return WordStatus.Avd;
        if (value == 0) return null;
        bool isCritical = hurtType == HurtType.Crt;
        if (value < 0) return isCritical ? WordStatus.HurtCrt : WordStatus.Hurt;
        return isCritical ? WordStatus.TreatCrt : WordStatus.Treat;
    }
}
