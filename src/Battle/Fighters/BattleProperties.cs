namespace Toybox.Battle;

/// <summary>A fighter in a fight.</summary>
public sealed partial class BattleProperties
{
    public readonly Fight Fight;
    public readonly FighterBuild build;
    public readonly PropDic prop;
    public readonly BuffControl buffControl;
    public readonly List<FighterSkill> skill = [];
    public readonly TeamSide side;
    /// <summary>0 to 8, from the front row back.</summary>
    public readonly int seatId;
    /// <summary>0 to 4 on the own side, 5 to 9 on the other.</summary>
    public readonly int gamingId;
    public readonly int level;

    /// <summary>The health has reached 0.</summary>
    public bool isDead;
    /// <summary>The death has been announced.</summary>
    public bool isDoDead;

    private readonly List<FighterSkill>?[] triggerSkill = new List<FighterSkill>?[(int)TriggerType.FrontAttack + 1];

    internal BattleProperties(Fight fight, FighterBuild build, TeamSide side, int seatId, int gamingId)
    {
        Fight = fight;
        this.build = build;
        this.side = side;
        this.seatId = seatId;
        this.gamingId = gamingId;
        level = build.Level;
        prop = build.Stats.Copy();
        prop[PropType.Hp] = build.Hp ?? prop[PropType.MaxHp];
        isDead = isDoDead = prop[PropType.Hp] <= 0;
        buffControl = new(this);
        foreach (int id in build.Skills)
            if (fight.Tables.Skill(id) is { } row) CreateSkill(row);
            else fight.ReportProblem($"{build.Name} has the skill {id}, which is no row.");
    }

    public string Name => build.Name;
    public int GetJob() => build.Job;
    public int Row => FieldPlan.Row(seatId);
    public int Column => FieldPlan.Column(seatId);
    public Vector3 Place => Fight.teams[(int)side].PlaceOf(seatId);
    public TempPropDic battleProp => buffControl.prop;

    /// <summary>The fighter's statistics so far.</summary>
    public FighterTotals Totals { get; } = new();

    private void CreateSkill(SkillInfo row)
    {
        var added = new FighterSkill(row);
        skill.Add(added);
        if (row.Type != SkillType.Passive) return;
        foreach (var type in row.TriggerType ?? [])
            if ((uint)type < triggerSkill.Length) (triggerSkill[(int)type] ??= []).Add(added);
    }

    public float GetProp(PropType type) => type == PropType.HpPer ? prop[PropType.Hp] / this[PropType.MaxHp] : prop[type];

    /// <summary>The stat with buffs. For the four main stats, percentages and flat values are added; all others are multiplied.</summary>
    public float this[PropType type]
    {
        get
        {
            var buffs = battleProp;
            if (MainStat(type) is var main and not PropType.None)
                return prop[main] * (1 + buffs[ShareOf(main)]) + buffs[main];
            return GetProp(type) * (1 + buffs[type]);
        }
    }

    /// <summary>The same, including bonuses that apply only to one hit.</summary>
    public float this[PropType type, TempPropDic blow]
    {
        get
        {
            var buffs = battleProp;
            if (MainStat(type) is var main and not PropType.None)
                return prop[main] * (1 + buffs[ShareOf(main)] + blow[ShareOf(main)]) + buffs[main] + blow[main];
            if (type == PropType.FinalHurt) return MathF.Abs(blow[type]);
            return GetProp(type) * (1 + buffs[type] + blow[type]);
        }
    }

    private static PropType MainStat(PropType type) => type switch
    {
        >= PropType.Atk and <= PropType.Speed => type,
        >= PropType.AttackPre and <= PropType.SpeedPre => type - 5,
        _ => PropType.None,
    };

    private static PropType ShareOf(PropType main) => main + 5;

    /// <summary>The skill for this turn; null when the fighter can't act.</summary>
    public SkillInfo? CheckUseSkill()
    {
        if (buffControl.CheckBuffStatus(BuffResultType.NoAction))
        {
            Fight.Note($"log:{Name} 被禁锢 无法行动");
            return null;
        }
        if (buffControl.Taunter() is not null)
        {
            Fight.Note($"log:{Name} 被嘲讽 强制普攻嘲讽者");
            return skill.Find(own => own.Info.Type == SkillType.General)?.Info;
        }
        int round = Fight.curRound - 1;
        if (round < build.SkillOrder.Length && build.SkillOrder[round] is var i && i >= 0 && i < skill.Count) return skill[i].Info;

        FighterSkill? best = null;
        foreach (var own in skill)
            if (own.Cd == 0 && own.Info.Type != SkillType.Passive && (best is null || own.Info.Type > best.Info.Type)) best = own;
        if (best is null) Fight.Note($"log:{Name} 没有可使用的技能");
        return best?.Info;
    }

    internal FighterSkill? OwnSkill(SkillInfo row)
    {
        foreach (var own in skill)
            if (own.Info == row) return own;
        return null;
    }

    internal void OnRoundEnd()
    {
        foreach (var own in skill) own.SettleSkillCd();
        buffControl.OnRoundEnd();
    }

    public override string ToString() => $"{(side == TeamSide.OwnSide ? "own" : "foe")} {gamingId}";
}

/// <summary>A skill of a fighter, with its cooldown.</summary>
public sealed class FighterSkill(SkillInfo info)
{
    public readonly SkillInfo Info = info;

    /// <summary>0 ready, more: rounds to wait, -1 a passive.</summary>
    public int Cd = info.Type == SkillType.Passive ? -1 : 0;

    /// <summary>Uses in this round.</summary>
    internal int roundTimes;

    /// <summary>The value of PlayedSkills when an event last queued this skill.</summary>
    internal int QueuedDuring = -1;

    internal void SettleSkillCd()
    {
        if (Cd > 0) Cd--;
        roundTimes = 0;
    }
}

public sealed class FighterTotals
{
    public float Damage, Healing, Taken;
    public int Kills;
}
