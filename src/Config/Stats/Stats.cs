namespace Toybox.Config;

/// <summary>
/// The stats of heroes and gear, outside fights. Names that end in Pc are percentages. AD is physical and AP magic damage; Miss is dodging,
/// Control the chance to stun or taunt, and Crack the chance to break through the defence (击破).
/// </summary>
public enum E_PropID
{
    BaseAtk = 1, BaseHp = 2, BaseDef = 3, BaseSpd = 4,
    /// <summary>The health left from the previous fight.</summary>
    CurHp = 5,
    BaseAtkPc = 6, BaseHpPc = 7, BaseDefPc = 8, BaseSpdPc = 9,
    Accuracy = 10, Miss = 11, CriticalPc = 12, CriticalPcDef = 13, Control = 14, ControlDef = 15,
    ADAdd = 16, ADDef = 17, APAdd = 18, APDef = 19, CriticalDamageAdd = 20, CriticalDamageDef = 21,
    HealAdd = 22, BeHealAdd = 23, DamageAdd = 24, DamageDef = 25, CrackPc = 26, CrackPcDef = 27,
    // Given by the account to all of its heroes.
    GlobalAtk = 10001, GlobalHp = 10002, GlobalDef = 10003, GlobalSpd = 10004,
    GlobalAtkPc = 10005, GlobalHpPc = 10006, GlobalDefPc = 10007, GlobalSpdPc = 10008,
}
