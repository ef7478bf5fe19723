namespace Toybox.Battle;

/// <summary>
/// Something that happened in a fight. The screen shows these events and <see cref="FightText"/> describes them; the rules work without
/// either.
/// </summary>
public abstract record BattleEvent
{
    /// <summary>The moment, in milliseconds of game time since the fight began.</summary>
    public long At { get; internal set; }
}

/// <summary>All triggers of the beginning have been called; the first round starts.</summary>
public sealed record FightBegan : BattleEvent;

/// <param name="Order">The order of the turns. If a new wave comes during the round, the fight removes the old enemies from it.</param>
public sealed record RoundBegan(int Round, int MaxRound, IReadOnlyList<BattleProperties> Order) : BattleEvent;

/// <param name="OrderIndex">The actor's place in the order of the round.</param>
public sealed record TurnBegan(int Turn, BattleProperties Actor, int OrderIndex) : BattleEvent;

/// <summary>The actor does nothing, because it is stunned, dead or has no skill ready.</summary>
public sealed record TurnPassed(BattleProperties Actor) : BattleEvent;

public sealed record TurnEnded(BattleProperties Actor) : BattleEvent;

/// <param name="Trigger">The event that triggered the skill; null for the normal skill of a turn.</param>
public sealed record SkillBegan(
    BattleProperties User, SkillInfo Skill, IReadOnlyList<BattleProperties> Targets, TriggerType? Trigger) : BattleEvent;

public sealed record SkillEnded(BattleProperties User, SkillInfo Skill) : BattleEvent;

/// <summary>The fighter runs to the place given by the skill's formation, relative to the first target.</summary>
public sealed record RanToTarget(BattleProperties User, BattleProperties Target, SkillFormation To, string Clip, int Ms, SkillInfo Skill) : BattleEvent;

public sealed record RanBack(BattleProperties User, string Clip, int Ms, SkillInfo Skill) : BattleEvent;

/// <summary>An animation without a change of place.</summary>
public sealed record ClipPlayed(BattleProperties User, string Clip) : BattleEvent;

/// <summary>The field gets dark around the user of an ultimate and its targets, until the skill ends.</summary>
public sealed record Darkened(BattleProperties User, IReadOnlyList<BattleProperties> Targets) : BattleEvent;

/// <summary>Effects of a skill, at the target, or at the user if there is no target.</summary>
/// <param name="Effects">Each effect is a point on the field or on a fighter's body, and the asset key of what appears there.</param>
public sealed record EffectShown(BattleProperties User, BattleProperties? Target, SkillEffectType Stage, string[]?[] Effects) : BattleEvent;

/// <summary>A projectile flies to its target, and the hit follows when it arrives.</summary>
/// <param name="Bullet">The entry of the table cell: from:key or from:to:key, where "from" and "to" are effect points.</param>
/// <param name="ForAll">Whether this one bullet hits all targets.</param>
/// <param name="Ms">The time of the flight.</param>
public sealed record BulletFired(BattleProperties User, BattleProperties Target, string[] Bullet, bool ForAll, int Ms) : BattleEvent;

/// <summary>A fighter has lost or gained health, or an attack on him has missed.</summary>
/// <param name="Value">The change: damage is negative.</param>
/// <param name="NumberKind">The kind of number shown over the fighter; null for none.</param>
/// <param name="By">The fighter who caused it; null when there is none.</param>
/// <param name="Skill">The skill that caused it; null for a buff.</param>
public sealed record HpChanged(
    BattleProperties Fighter, float Value, WordStatus? NumberKind, float Hp, float MaxHp, BattleProperties? By, SkillInfo? Skill) : BattleEvent;

/// <summary>A word without a number is shown over the fighter.</summary>
public sealed record WordShown(BattleProperties Fighter, WordStatus Word) : BattleEvent;

/// <summary>The fighter flinches.</summary>
public sealed record WasHit(BattleProperties Fighter, HurtType Hurt) : BattleEvent;

public sealed record BuffBegan(BuffNode Buff) : BattleEvent;

/// <summary>The buff was restarted or has more stacks.</summary>
public sealed record BuffChanged(BuffNode Buff) : BattleEvent;

/// <summary>The buff has ended, for example after some rounds or because it was removed.</summary>
/// <param name="Again">Whether the buff had already ended, so that only its end effects are shown again.</param>
public sealed record BuffEnded(BuffNode Buff, bool Again) : BattleEvent;

/// <summary>The buff wasn't added: the fighter is immune, or the roll for a control buff failed.</summary>
public sealed record BuffRefused(BattleProperties Fighter, BuffInfo Buff) : BattleEvent;

public sealed record Died(BattleProperties Fighter) : BattleEvent;

public sealed record Revived(BattleProperties Fighter, float Hp) : BattleEvent;

/// <param name="IsLast">Whether this was the last wave; the rest of the turn is then shown in slow motion.</param>
public sealed record SideDefeated(TeamSide Side, bool IsLast) : BattleEvent;

/// <summary>A wave was won and another one follows. A mode that offers a choice now calls <see cref="Fight.PauseAfterWave"/>.</summary>
public sealed record WaveWon(int Wave) : BattleEvent;

/// <summary>The banner before a wave; the fight waits for it.</summary>
public sealed record WaveAnnounced(int Wave, bool IsLast, int Ms) : BattleEvent;

public sealed record WaveBegan(int Wave, IReadOnlyList<BattleProperties> Fighters) : BattleEvent;

public sealed record FightEnded(FightResult Result) : BattleEvent;
