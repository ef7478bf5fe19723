namespace Toybox.Battle;

/// <summary>Something that happened in a fight. A screen plays it, a text tells it; the rules need neither.</summary>
public abstract record BattleEvent
{
    /// <summary>The moment, in milliseconds of game time since the fight began.</summary>
    public long At { get; internal set; }
}

/// <summary>All triggers of the beginning have been called; the first round starts.</summary>
public sealed record FightBegan : BattleEvent;

/// <summary>The order of the turns is known. The list is the fight's own and changes with the next round.</summary>
public sealed record RoundBegan(int Round, int MaxRound, IReadOnlyList<BattleProperties> Order) : BattleEvent;

public sealed record TurnBegan(int Turn, BattleProperties Actor, int OrderIndex) : BattleEvent;

/// <summary>Nothing can be done: the actor is stunned, dead, or has no skill ready.</summary>
public sealed record TurnPassed(BattleProperties Actor) : BattleEvent;

public sealed record TurnEnded(BattleProperties Actor) : BattleEvent;

/// <param name="Trigger">The event that called for it; null for the skill of a turn.</param>
public sealed record SkillBegan(BattleProperties User, SkillInfo Skill, IReadOnlyList<BattleProperties> Targets, TriggerType? Trigger) : BattleEvent;

public sealed record SkillEnded(BattleProperties User, SkillInfo Skill) : BattleEvent;

/// <summary>A run to the place that the formation names, as seen from the first target.</summary>
public sealed record Ran(BattleProperties User, BattleProperties Target, SkillFormation To, string Clip, int Ms, SkillInfo Skill) : BattleEvent;

public sealed record Returned(BattleProperties User, string Clip, int Ms, SkillInfo Skill) : BattleEvent;

/// <summary>A movement in place.</summary>
public sealed record Acted(BattleProperties User, string Clip) : BattleEvent;

/// <summary>The field gets dark around the user of an ultimate and its targets, until the skill ends.</summary>
public sealed record Darkened(BattleProperties User, IReadOnlyList<BattleProperties> Targets) : BattleEvent;

/// <summary>Effects of a skill, at the target, or at the user when there is none.</summary>
public sealed record EffectShown(BattleProperties User, BattleProperties? Target, SkillEffectType Stage, string[]?[] Effects) : BattleEvent;

/// <param name="Bullet">The entry of the cell: from:key or from:to:key.</param>
/// <param name="ForAll">It strikes all targets.</param>
public sealed record Shot(BattleProperties User, BattleProperties Target, string[] Bullet, bool ForAll, int Ms) : BattleEvent;

/// <param name="Figure">What the number over the fighter says; null for none.</param>
/// <param name="By">Who did it; null for nobody.</param>
/// <param name="Skill">With which skill; null when a buff did it.</param>
public sealed record HpChanged(
    BattleProperties Fighter, float Value, WordStatus? Figure, float Hp, float MaxHp, BattleProperties? By, SkillInfo? Skill) : BattleEvent;

/// <summary>A word without a number.</summary>
public sealed record WordShown(BattleProperties Fighter, WordStatus Word) : BattleEvent;

/// <summary>The fighter flinches.</summary>
public sealed record Struck(BattleProperties Fighter, HurtType Hurt) : BattleEvent;

public sealed record BuffBegan(BuffNode Buff) : BattleEvent;

/// <summary>It started anew or has more stacks.</summary>
public sealed record BuffChanged(BuffNode Buff) : BattleEvent;

/// <param name="Again">It had ended before; only its end effects are shown once more.</param>
public sealed record BuffEnded(BuffNode Buff, bool Again) : BattleEvent;

/// <summary>The fighter is immune, or a control buff lost its roll.</summary>
public sealed record BuffRefused(BattleProperties Fighter, BuffInfo Buff) : BattleEvent;

public sealed record Died(BattleProperties Fighter) : BattleEvent;

public sealed record Revived(BattleProperties Fighter, float Hp) : BattleEvent;

/// <param name="IsLast">In the last wave: what is left of the turn is seen slowly.</param>
public sealed record SideFell(TeamSide Side, bool IsLast) : BattleEvent;

/// <summary>A wave was won and another one follows. Whoever needs time for a choice calls <see cref="Fight.Hold"/>.</summary>
public sealed record WaveWon(int Wave) : BattleEvent;

/// <summary>The banner before a wave; the fight waits for it.</summary>
public sealed record WaveAnnounced(int Wave, bool IsLast, int Ms) : BattleEvent;

public sealed record WaveBegan(int Wave, IReadOnlyList<BattleProperties> Fighters) : BattleEvent;

public sealed record FightEnded(FightResult Result) : BattleEvent;
