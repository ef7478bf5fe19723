namespace Toybox.Battle;

/// <summary>An event that can trigger passives. A triggered skill can choose its targets among the fighters named here.</summary>
public sealed class SkillTriggerOutcome
{
    /// <summary>The fighter to whom the event happens: he attacks, is hurt or dies.</summary>
    public IReadOnlyList<BattleProperties> trigger = [];
    /// <summary>The other fighters involved: the targets of an attack, or the one who did the damage.</summary>
    public IReadOnlyList<BattleProperties> relative = [];
    public OutcomeResultInfo? resultInfo;
    public SkillInfo? skillInfo;
}

/// <summary>A skill that was triggered by an event.</summary>
/// <param name="reference">The event, if the skill may choose targets by it.</param>
public sealed record TriggerSkillNode(
    TriggerUseType useType, SkillInfo skillInfo, BattleProperties user, TriggerType triggerType, SkillTriggerOutcome? reference);

// The passives that events trigger.
public sealed partial class BattleProperties
{
    /// <summary>Whether the fighter has a passive for this event.</summary>
    internal bool HasTrigger(TriggerType type) => triggerSkill[(int)type] is not null;

    /// <summary>Triggers passives by something that was done to this fighter.</summary>
    private void TriggerByEffect(TriggerType type, OutcomeResultInfo outcome)
    {
        if (!HasTrigger(type)) return;
        IReadOnlyList<BattleProperties> relative = outcome.sponsor is null ? [] : [outcome.sponsor];
        TriggerSkill(type, new() { trigger = [this], relative = relative, resultInfo = outcome });
    }

    /// <summary>Queues the passives that this event triggers. It stops at the first one that is already queued or whose condition fails.</summary>
    internal void TriggerSkill(TriggerType type, SkillTriggerOutcome? outcome = null)
    {
        if (triggerSkill[(int)type] is not { } passives) return;
        // This event is an attack by another fighter of the side.
        if (type == TriggerType.OwnAttack && outcome!.trigger.Contains(this)) return;

        // These two events don't tell the skill who was involved.
        var reference = type is TriggerType.HpPercent or TriggerType.FrontAttack ? null : outcome;
        foreach (var passive in passives)
        {
            if (passive.QueuedDuring == Fight.PlayedSkills || !MeetsTriggerProp(passive.Info, type, outcome)) return;
            passive.QueuedDuring = Fight.PlayedSkills;
            // What follows the fighter's own attack comes before the answers of others.
            Fight.AddTriggerSkill(new(UseTypeOf(type), passive.Info, this, type, reference), isFront: type == TriggerType.Attack);
        }
    }

    private bool MeetsTriggerProp(SkillInfo passive, TriggerType type, SkillTriggerOutcome? outcome)
    {
        if (passive.TriggerProp is null) return true;
        string condition = passive.TriggerProp[0];
        return type switch
        {
            // The condition is the type of the attacking skill.
            TriggerType.Attack => outcome?.skillInfo is { } attack && (int)attack.Type == PubUtils.ToInt(condition),
            // The condition is a share of the health, and the health must be above it.
            TriggerType.HpPercent => this[PropType.HpPer] > PubUtils.ToFloat(condition),
            _ => true,
        };
    }

    private static TriggerUseType UseTypeOf(TriggerType type) => type switch
    {
        TriggerType.RoundStart or TriggerType.BattleStart or TriggerType.FrontStart => TriggerUseType.Start,
        TriggerType.FrontAttack => TriggerUseType.AtOnce,
        _ => TriggerUseType.WhenFinish,
    };
}
