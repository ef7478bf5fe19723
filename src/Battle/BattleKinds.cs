namespace Toybox.Battle;

public enum TeamSide { OwnSide = 0, OtherSide = 1, All = 2 }

/// <summary>What a number over a fighter says.</summary>
public enum WordStatus { AllHurt, Hurt, HurtCrt, Treat, TreatCrt, Def, Avd, Immune }

/// <summary>How an applied result went. None: not decided, or a heal.</summary>
public enum HurtType { None = -1, Out = 0, Crt = 1, Real = 2, Ordinary = 3, Immune = 4 }

public enum ResultStage { None, Start, Base, Other }

/// <summary>When a skill that was triggered is used: after the present one, at the start it belongs to, or at once.</summary>
public enum TriggerUseType { WhenFinish, Start, AtOnce }
