namespace Toybox.Config;

/// <summary>
/// The stats of a fight. Cells name them by number; README.md in this folder explains each. Pre is a percentage, Crt critical hits, Avd
/// dodging, and Matk magic damage.
/// </summary>
public enum PropType
{
    None = 0,
    Atk = 1, MaxHp = 2, Def = 3, Speed = 4, Hp = 5,
    /// <summary>Percentages of the four main stats: 0.2 adds 20 %.</summary>
    AttackPre = 6, MaxHpPre = 7, DefPre = 8, SpeedPre = 9,
    Hit = 10, Avd = 11, Crt = 12, Crt_Def = 13, Control_hit = 14, Control_def = 15,
    Atk_add = 16, Atk_reduce = 17, Matk_add = 18, Matk_reduce = 19,
    /// <summary>The whole factor of a critical hit, not an addition to 1.</summary>
    Crthurt_add = 20,
    Crthurt_reduce = 21, Treat_add = 22, Treat_reduce = 23, Hurt_add = 24, Hurt_reduce = 25, Luck_add = 26, Luck_reduce = 27,
    /// <summary>The change of health by the current hit.</summary>
    FinalHurt = 28,
    FinalTreat = 29, FinalHurt_add = 30, FinalHurt_reduce = 31, FinalTreat_add = 32,
    Ignore_def_pre = 33, Hurt_correct = 34, Continue_hurt_add = 35, Continue_hurt_reduce = 36, Ignore_def = 37,
    /// <summary>The fighter's job, for use in conditions.</summary>
    Job = 101,
    /// <summary>Health as a share of the full health, 0 to 1.</summary>
    HpPer = 102,
}
