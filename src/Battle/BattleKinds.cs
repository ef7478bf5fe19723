namespace Toybox.Battle;

/// <summary>The player's side, the enemy's side, or both.</summary>
public enum TeamSide { OwnSide = 0, OtherSide = 1, All = 2 }

/// <summary>
/// The kind of number or word shown over a fighter: total damage, damage, critical damage, healing, critical healing, a resisted buff, a
/// missed attack, immunity. The layout has a page for each, in this order.
/// </summary>
public enum WordStatus { AllHurt, Hurt, HurtCrt, Treat, TreatCrt, Def, Avd, Immune }

/// <summary>
/// The result of applying an effect. None: not decided yet, or a heal. Out: missed, or a buff was resisted. Crt: critical. Real: true damage,
/// which ignores defence. Everything above Out has taken effect. Immune isn't used.
/// </summary>
public enum HurtType { None = -1, Out = 0, Crt = 1, Real = 2, Ordinary = 3, Immune = 4 }

/// <summary>The part of a skill that an effect belongs to: before the hits, the hits themselves, or extra results after a hit.</summary>
public enum ResultStage { None, Start, Base, Other }

/// <summary>When a triggered skill is used: after the current skill, at the start of the turn or round that triggered it, or immediately.</summary>
public enum TriggerUseType { WhenFinish, Start, AtOnce }
