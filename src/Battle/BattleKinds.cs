namespace Toybox.Battle;

/// <summary>The modes in which fights take place. Line-ups are stored under the same numbers.</summary>
public enum E_BATTLE_STAGE
{
    None = 0, Story = 1, PVP = 2, Stuff = 3, Tower = 4, Boss = 5,
    /// <summary>The line-up that defends in the arena.</summary>
    PVP_D = 6,
    Formation = 7, Explore = 8, Phantom = 9,
    /// <summary>Keys of line-ups only.</summary>
    Phantom_Camp1 = 10, Phantom_Camp2 = 11, Phantom_Camp3 = 12, Phantom_Camp4 = 13,
}

public enum TeamSide { OwnSide = 0, OtherSide = 1, All = 2 }

/// <summary>What a number over a fighter says.</summary>
public enum WordStatus { AllHurt, Hurt, HurtCrt, Treat, TreatCrt, Def, Avd, Immune }

/// <summary>How an applied result went. None: not decided, or a heal.</summary>
public enum HurtType { None = -1, Out = 0, Crt = 1, Real = 2, Ordinary = 3, Immune = 4 }

public enum ResultStage { None, Start, Base, Other }

/// <summary>When a skill that was triggered is used: after the present one, at the start it belongs to, or at once.</summary>
public enum TriggerUseType { WhenFinish, Start, AtOnce }
