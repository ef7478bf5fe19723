namespace Toybox.Config;

// The cells of the skill tables name these kinds by number. README.md in this folder explains what each one does.

/// <summary>Normal attack, advanced skill, ultimate, passive.</summary>
public enum SkillType { General = 1, Advanced = 2, Kill = 3, Passive = 4 }

/// <summary>How a skill is shown: no animation, melee, ranged, magic on single targets, magic on an area.</summary>
public enum SkillMode { 无 = 0, 近战劈砍 = 1, 远程射击 = 2, 作用魔法 = 3, 范围魔法 = 4 }

/// <summary>
/// Where the user runs first: nowhere, in front of the target, in front of the enemy side, into its centre, in front of the target's
/// column.
/// </summary>
public enum SkillFormation { 原地 = 1, 敌方目标前方 = 2, 敌方范围正前 = 3, 敌方范围正中 = 4, 敌方队列前方 = 5 }

/// <summary>The moments of a skill at which effects appear.</summary>
public enum SkillEffectType { Start, Front, Skill, Back, Hit, Bullet }

/// <summary>The events that can trigger a passive skill.</summary>
public enum TriggerType
{
    None = 0, Dead = 1, OwnAttack = 2, SelfSkillFinish = 3, BuffOverlay = 4, AllSkillFinish = 5, OnBeHurt = 6, OwnCrt = 7,
    HpPercent = 8, Attack = 9, RoundStart = 10, BattleStart = 11, FrontStart = 12, FrontAttack = 13,
}

/// <summary>What a result does. Restore heals, Matk is magic damage, Share splits damage among the targets.</summary>
public enum ResultType
{
    None = 0, Restore = 1, PhysHurt = 2, MatkHurt = 3, Revive = 4, Addbuff = 5, DispelBuff = 6, DispelDebuff = 7,
    DispelUncontrol = 8, ReleaseSkill = 9, TriggerBuff = 10, SharePhysHurt = 11, ShareMatkHurt = 12, DispelControl = 13,
    ExtraHurt = 14, RealHurt = 15, FirstProp = 16,
}

/// <summary>When an extra or first result takes place.</summary>
public enum ResultCondition
{
    None = 0, HitPro = 1, HitProCondition = 2, HitMorHpPer = 3, HitWithCrt = 4, OtherResult = 5, AtkTimes = 6,
    TargetDead = 7, WithBuff = 8, SeatRow = 9,
}

/// <summary>The criteria for filtering, sorting and preferring targets.</summary>
public enum ResultTargetCondition { Trigger = 1, BuffId = 2, Job = 3, Prop = 4, Row = 5, Cloumn = 6, Dead = 7, Side = 8, Self = 9 }

/// <summary>DeBuff_Control: must win a roll when it is added. DeBuff_Uncontrol: can only be removed by its own kind of dispel.</summary>
public enum BuffType { None = 0, Buff = 1, Debuff = 2, DeBuff_Control = 3, DeBuff_Uncontrol = 4 }

/// <summary>
/// What a buff does. Mock taunts, Immuno makes immune, Offset is a shield, Absorb prevents damage, Rebound returns it, Seal prevents critical
/// hits, Infect and Breed pass on a buff, and Revise damages or heals over time.
/// </summary>
public enum BuffResultType
{
    PropUp = 1, PropDown = 2, PropCondition = 3, NoAction = 4, Mock = 5, ImmunoBuff = 6, ShareHurt = 7, ExtraHurt = 8,
    OffsetHurt = 9, ImmunoHurt = 10, AbsorbHurt = 11, Infect = 12, ReboundHurt = 13, Seal = 14, ShareEqually = 15, Breed = 16,
    NumberStreng = 17, LayerStreng = 18, BuffCondition = 19, RowCondition = 20, ReviseHp = 21, CrtReduce = 22,
    AttackRestore = 23, ContinueReviseHp = 26,
}

/// <summary>What ends a buff. Hurts ends nothing, so a buff with only this condition stays.</summary>
public enum BuffInvalid { Rounds = 1, Hits = 2, Stack = 3, Hurts = 4 }

/// <summary>What happens when a buff ends.</summary>
public enum BuffEndEvent { None = 0, UseSkill = 1 }
