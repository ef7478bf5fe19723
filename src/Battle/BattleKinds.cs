namespace Toybox.Battle;

public enum TeamSide { OwnSide = 0, OtherSide = 1, All = 2 }

/// <summary>The kind of number or word shown over a fighter.</summary>
public enum WordStatus { AllHurt, Hurt, HurtCrt, Treat, TreatCrt, Def, Avd, Immune }

/// <summary>The result of applying an effect. None: not decided yet, or a heal.</summary>
public enum HurtType { None = -1, Out = 0, Crt = 1, Real = 2, Ordinary = 3, Immune = 4 }

public enum ResultStage { None, Start, Base, Other }

/// <summary>When a triggered skill is used: after the current skill, at the start of the turn or round that triggered it, or immediately.</summary>
public enum TriggerUseType { WhenFinish, Start, AtOnce }
