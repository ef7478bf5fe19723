namespace Toybox.Battle;

/// <summary>The fighters who caused an event, and those it affects.</summary>
public sealed class SkillTriggerOutcome
{
    public IReadOnlyList<BattleProperties> trigger = [], relative = [];
    public OutcomeResultInfo? resultInfo;
    public SkillInfo? skillInfo;
}

/// <summary>A skill that was triggered by an event.</summary>
public sealed record TriggerSkillNode(
    TriggerUseType useType, SkillInfo skillInfo, BattleProperties user, TriggerType triggerType, SkillTriggerOutcome? reference);

public sealed partial class BattleProperties
{
    internal bool HasTrigger(TriggerType type) => triggerSkill[(int)type] is not null;

    private void TriggerSkill(TriggerType type, OutcomeResultInfo outcome)
    {
        if (HasTrigger(type))
            TriggerSkill(type, new SkillTriggerOutcome { trigger = [this], relative = outcome.sponsor is { } by ? [by] : [], resultInfo = outcome });
    }

    /// <summary>Queues the passives that this event triggers. It stops at the first one that is already queued or whose condition fails.</summary>
    internal void TriggerSkill(TriggerType type, SkillTriggerOutcome? outcome)
    {
        if (triggerSkill[(int)type] is not { } waiting) return;
        if (type == TriggerType.OwnAttack && outcome!.trigger.Contains(this)) return;

        var reference = type is TriggerType.HpPercent or TriggerType.FrontAttack ? null : outcome;
        int during = Fight.PlayedSkills;
        foreach (var own in waiting)
        {
            if (own.QueuedDuring == during || !MeetsTriggerProp(own.Info, type, outcome)) return;
            own.QueuedDuring = during;
            Fight.AddTriggerSkill(new(UseTypeOf(type), own.Info, this, type, reference), isFront: type == TriggerType.Attack);
        }
    }

    private bool MeetsTriggerProp(SkillInfo info, TriggerType type, SkillTriggerOutcome? outcome) => type switch
    {
        _ when info.TriggerProp is null => true,
        TriggerType.Attack => outcome?.skillInfo is { } attack && (int)attack.Type == PubUtils.ToInt(info.TriggerProp[0]),
        // This trigger only works while the health is above the given share.
        TriggerType.HpPercent => this[PropType.HpPer] > PubUtils.ToFloat(info.TriggerProp[0]),
        _ => true,
    };

    private static TriggerUseType UseTypeOf(TriggerType type) => type switch
    {
        TriggerType.RoundStart or TriggerType.BattleStart or TriggerType.FrontStart => TriggerUseType.Start,
        TriggerType.FrontAttack => TriggerUseType.AtOnce,
        _ => TriggerUseType.WhenFinish,
    };
}
