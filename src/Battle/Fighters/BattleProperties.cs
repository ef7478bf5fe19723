namespace Toybox.Battle;

/// <summary>A fighter in a fight.</summary>
public sealed partial class BattleProperties
{
    public readonly Fight Fight;
    public readonly FighterBuild build;
    /// <summary>The stats without buffs, and the current health.</summary>
    public readonly PropDic prop;
    public readonly BuffControl buffControl;
    public readonly List<FighterSkill> skill = [];
    public readonly TeamSide side;
    /// <summary>0 to 8, from the front row back.</summary>
    public readonly int seatId;
    /// <summary>The number of the fighter in the fight: 0 to 4 on the player's side, 5 to 9 on the other.</summary>
    public readonly int gamingId;
    public readonly int level;

    /// <summary>The health has reached 0.</summary>
    public bool isDead;
    /// <summary>The death has been announced.</summary>
    public bool isDoDead;

    /// <summary>The passives by the event that triggers them, a <see cref="TriggerType"/>. FrontAttack is the last event.</summary>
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
        // A fighter without health has died in an earlier fight, so his death isn't announced again.
        isDead = isDoDead = prop[PropType.Hp] <= 0;
        buffControl = new(this);
        foreach (int id in build.Skills)
            if (fight.Tables.Skill(id) is { } row) CreateSkill(row);
            else fight.ReportProblem($"{build.Name} has the skill {id}, which doesn't exist.");
    }

    public string Name => build.Name;
    public int GetJob() => build.Job;
    public int Row => FieldPlan.Row(seatId);
    public int Column => FieldPlan.Column(seatId);
    public Vector3 Place => Fight.teams[(int)side].PlaceOf(seatId);
    /// <summary>The bonuses from buffs.</summary>
    public TempPropDic battleProp => buffControl.prop;

    /// <summary>The fighter's statistics so far.</summary>
    public FighterTotals Totals { get; } = new();

    private void CreateSkill(SkillInfo row)
    {
        var added = new FighterSkill(row);
        skill.Add(added);
        if (row.Type != SkillType.Passive) return;
        foreach (var type in row.TriggerType ?? [])
        {
            // The cell may have a number that no event has.
            if ((int)type < 0 || (int)type >= triggerSkill.Length) continue;
            triggerSkill[(int)type] ??= [];
            triggerSkill[(int)type]!.Add(added);
        }
    }

    /// <summary>The stat without buffs.</summary>
    public float GetProp(PropType type) => type == PropType.HpPer ? prop[PropType.Hp] / this[PropType.MaxHp] : prop[type];

    /// <summary>The stat with buffs. For the four main stats, percentages and flat values are added; all others are multiplied.</summary>
    public float this[PropType type]
    {
        get
        {
            var buffs = battleProp;
            var main = MainStat(type);
            if (main != PropType.None) return prop[main] * (1 + buffs[ShareOf(main)]) + buffs[main];
            return GetProp(type) * (1 + buffs[type]);
        }
    }

    /// <summary>The same, including bonuses that apply only to one hit.</summary>
    public float this[PropType type, TempPropDic hitBonuses]
    {
        get
        {
            var buffs = battleProp;
            var main = MainStat(type);
            if (main != PropType.None)
                return prop[main] * (1 + buffs[ShareOf(main)] + hitBonuses[ShareOf(main)]) + buffs[main] + hitBonuses[main];
            // The damage of the hit is only stored with the hit.
            if (type == PropType.FinalHurt) return MathF.Abs(hitBonuses[type]);
            return GetProp(type) * (1 + buffs[type] + hitBonuses[type]);
        }
    }

    // The percentages of the four main stats follow the stats themselves, in the same order.
    private const int FromMainToShare = PropType.AttackPre - PropType.Atk;

    /// <summary>The main stat that this type or percentage belongs to; None for all other stats.</summary>
    private static PropType MainStat(PropType type) => type switch
    {
        >= PropType.Atk and <= PropType.Speed => type,
        >= PropType.AttackPre and <= PropType.SpeedPre => type - FromMainToShare,
        _ => PropType.None,
    };

    private static PropType ShareOf(PropType main) => main + FromMainToShare;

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
            return skill.Find(candidate => candidate.Info.Type == SkillType.General)?.Info;
        }
        int roundIndex = Fight.curRound - 1;
        if (roundIndex < build.SkillOrder.Length)
        {
            // A number that no skill has means a free choice. A planned skill is used even if its cooldown isn't over.
            int planned = build.SkillOrder[roundIndex];
            if (planned >= 0 && planned < skill.Count) return skill[planned].Info;
        }

        // The strongest type of skill that is ready.
        FighterSkill? best = null;
        foreach (var candidate in skill)
        {
            bool isReady = candidate.Cd == 0 && candidate.Info.Type != SkillType.Passive;
            if (isReady && (best is null || candidate.Info.Type > best.Info.Type)) best = candidate;
        }
        if (best is null) Fight.Note($"log:{Name} 没有可使用的技能");
        return best?.Info;
    }

    internal FighterSkill? FindSkill(SkillInfo row)
    {
        foreach (var candidate in skill)
            if (candidate.Info == row) return candidate;
        return null;
    }

    internal void OnRoundEnd()
    {
        foreach (var each in skill) each.SettleSkillCd();
        buffControl.OnRoundEnd();
    }

    public override string ToString() => $"{(side == TeamSide.OwnSide ? "own" : "foe")} {gamingId}";
}

/// <summary>A skill of a fighter, with its cooldown.</summary>
public sealed class FighterSkill(SkillInfo info)
{
    public readonly SkillInfo Info = info;

    /// <summary>The rounds until the skill is ready; -1 for a passive.</summary>
    public int Cd = info.Type == SkillType.Passive ? -1 : 0;

    /// <summary>Uses in this round.</summary>
    internal int roundTimes;

    /// <summary>The value of <see cref="Fight.PlayedSkills"/> when an event last queued this skill.</summary>
    internal int QueuedDuring = -1;

    /// <summary>Counts down the cooldown at the end of a round.</summary>
    internal void SettleSkillCd()
    {
        if (Cd > 0) Cd--;
        roundTimes = 0;
    }
}

/// <summary>The statistics of a fighter: damage to others, healing, damage taken, and fighters killed.</summary>
public sealed class FighterTotals
{
    public float Damage, Healing, Taken;
    public int Kills;
}
